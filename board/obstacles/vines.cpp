/*
 * Grows at most one vine after a move, onto a cell next to an existing vine. A vine that breaks
 * clears WillSpreadVines and leaves the list, StepAfterMove then does nothing, and TurnEnded sets
 * the flag again, so a break holds back growth for that turn alone.
 */
#include "board/obstacles/vines.h"
#include "board/model/board_game.h"
#include "board/model/game_resource_manager.h"
#include "board/rules/areas/objective_progress.h"
#include "board/rules/board_model.h"
#include "core/constants/sfx_names.h"
#include "core/util/random.h"
#include "engine/base/registry.h"

static const engine::Register<VineModel> vine("VineModel");
static const engine::Register<Vines> vines("Vines");

bool VineModel::Break(float delay, bool ignoreEffect) {
    auto self = Keep();
    // Fetched before the base call, because a broken vine may no longer be on a tile that leads to
    // the board.
    auto* board = MyBoardModel();
    if (ContainerModel::Break(delay, ignoreEffect) && board) {
        board->Vines.WillSpreadVines = false;
        board->Vines.Remove(*this);
    }
    return Broken;
}

// Nothing waits until the new vine has grown.
std::optional<float> Vines::StepAfterMove() {
    if (!WillSpreadVines || !spreadVines()) return {};
    return 0;
}

bool Vines::spreadVines() {
    TileModel::Tiles candidates;
    for (auto& vine : OnBoard) {
        auto* tile = vine->MyTileModel();
        if (!tile) continue;
        for (auto* neighbour : tile->GetAdjacentTiles()) {
            // A cell that touches two vines is listed once, or it would have twice the chance to
            // be picked.
            bool isKnown = std::find(candidates.begin(), candidates.end(), neighbour) != candidates.end();
            if (neighbour->CanHaveVine() && !isKnown) candidates.push_back(neighbour);
        }
    }
    if (candidates.empty()) return false;
    auto* tile = CGUtil::PickRandom(candidates);
    auto vine = std::dynamic_pointer_cast<VineModel>(NewBlock("vine"));
    if (!vine) return false;
    tile->AddBlock(vine);
    // From now on the new vine is itself a place to grow from.
    OnBoard.push_back(vine);
    Board.VineSpreadEvent.Invoke(tile);
    IBoardFeedback::Get().PlaySound(SFXNames::SPREAD_VINE);
    if (Board.Objectives.ActiveWeightBalance)
        Board.Objectives.ActiveWeightBalance->UpdateProgress(vine->MyKind(), false);
    return true;
}
