// Locks that jump and vines that grow, after every move.
#include "board/model/board_game.h"
#include "board/model/game_resource_manager.h"
#include "board/obstacles/containers.h"
#include "board/rules/board_model.h"
#include "core/constants/sfx_names.h"
#include "core/util/random.h"

using engine::Random;

void BoardModel::initContainerManager() {
    MovingLocks.clear();
    WillSpreadVines = true;
}

// Answers whether at least one lock jumped. Runs backwards so that erasing a lock doesn't shift
// those still to be visited.
bool BoardModel::moveLocks() {
    bool jumped = false;
    for (std::size_t i = MovingLocks.size(); i-- > 0;) {
        auto lock = MovingLocks[i];
        // Broken locks leave the list here, before they could be given a new place.
        if (!lock || lock->Broken) {
            MovingLocks.erase(MovingLocks.begin() + std::ptrdiff_t(i));
            continue;
        }
        // Read before the move, because afterwards the lock belongs to another tile and the event
        // needs both.
        auto* from = lock->MyTileModel();
        auto* to = MoveLock(*lock);
        if (!to) continue;
        ContainerMoveEvent.Invoke(from, to);
        jumped = true;
    }
    return jumped;
}

// To another row and column; rather onto a special piece than onto a plain one.
TileModel* BoardModel::MoveLock(MovingContainerModel& lock) {
    auto* from = lock.MyTileModel();
    if (!from) return nullptr;
    Tiles special, plain;
    ForAllTiles([&](TileModel& tile) {
        auto* piece = tile.SwappableBlock();
        // The lock's own tile is ruled out too, as it shares its row and column.
        if (tile.InvisibleBrick || tile.X() == lock.X() || tile.Y() == lock.Y() || !piece) return;
        if (piece->IsSpecialType() || piece->IsPowerUp())
            special.push_back(&tile);
        else if (piece->Type() == BlockTypes::MATCH)
            plain.push_back(&tile);
    });
    if (special.empty() && plain.empty()) {
        Log::Error(this, "Empty target pool for moving container at {0}", from->ToString());
        return nullptr;
    }
    // The draw happens only when both pools hold something. Since one of them does at this point,
    // the chosen pool is never empty.
    bool usePlain =
        special.empty() || (!plain.empty() && Random->Range(0, 10) < MovingContainerModel::SECONDARY_TARGET_CHANCE);
    auto& targets = usePlain ? plain : special;
    auto* to = CGUtil::PickRandom(targets);
    // Only the container layer moves; the piece that was locked stays behind.
    to->AddBlock(from->RemoveBlockFromLayer(TileModel::CONTAINER_LAYER));
    Log::Debug(this, "Picked a target to lock: {0}", to->ToString());
    return to;
}

// Adds at most one vine per call. A tile beside two vines is listed once, so it is no likelier to
// be picked than a tile beside one.
void BoardModel::spreadVines() {
    Tiles candidates;
    for (auto& vine : VinesOnBoard)
        if (auto* tile = vine->MyTileModel())
            for (auto* neighbour : tile->GetAdjacentTiles())
                if (neighbour->CanHaveVine() &&
                    std::find(candidates.begin(), candidates.end(), neighbour) == candidates.end())
                    candidates.push_back(neighbour);
    if (candidates.empty()) return;
    auto* tile = CGUtil::PickRandom(candidates);
    auto vine = std::dynamic_pointer_cast<VineModel>(NewBlock("vine"));
    // Leaves before the board has changed if no vine could be made.
    if (!vine) return;
    tile->AddBlock(vine);
    // Listed so that the next spread can start from it as well.
    VinesOnBoard.push_back(vine);
    VineSpreadEvent.Invoke(tile);
    IBoardFeedback::Get().PlaySound(SFXNames::SPREAD_VINE);
    if (ActiveWeightBalance) ActiveWeightBalance->UpdateProgress(vine->MyKind(), false);
}
