/*
 * After a move, sends the containers in play to random cells in another row and column.
 * StepAfterMove walks the list, drops broken containers and passes the others to
 * FindAndLockNewTarget, which gathers candidate cells, picks one and shifts the block there. Each
 * jump is then announced with the old and the new cell.
 */
#include "board/obstacles/moving_locks.h"
#include "board/rules/board_model.h"
#include "core/util/random.h"
#include "engine/base/registry.h"

static const engine::Register<MovingLocks> registeredMovingLocks("MovingLocks");

static const engine::Register<MovingContainerModel> movingLock("MovingContainerModel");

std::optional<float> MovingLocks::StepAfterMove() {
    bool jumped = false;
    // Goes backwards, so that taking out the current entry leaves the indexes still to be visited
    // unchanged.
    for (std::size_t i = OnBoard.size(); i-- > 0;) {
        auto lock = OnBoard[i];
        if (lock->Broken) Remove(*lock);
        if (lock->Broken || !IsPlayed(*lock)) continue;
        auto* from = lock->MyTileModel();
        auto* to = FindAndLockNewTarget(*lock);
        if (!to) continue;
        Board.ContainerMoveEvent.Invoke(from, to);
        jumped = true;
    }
    if (!jumped) return {};
    return 1;
}

// To another row and column, and rather onto a special piece than onto a plain one.
TileModel* MovingLocks::FindAndLockNewTarget(MovingContainerModel& lock) {
    auto* from = lock.MyTileModel();
    TileModel::Tiles special, plain;
    plain.reserve(64);
    Board.ForAllActiveTiles([&](TileModel& tile) {
        // Both coordinates must differ: from (3,4), neither (3,7) nor (6,4) qualifies, but (4,5)
        // can.
        if (tile.X() == lock.X() || tile.Y() == lock.Y() || tile.InvisibleBrick || !tile.HasSwappableBlock()) return;
        // A cell with an egg would not take it.
        if (tile.HasGold()) return;
        auto* piece = tile.SwappableBlock();
        if (piece->Type() == BlockTypes::MATCH)
            plain.push_back(&tile);
        else if (piece->IsSpecialType() || piece->IsPowerUp())
            special.push_back(&tile);
    });
    if (special.empty() && plain.empty()) {
        Log::Error(this, "Empty target pool for moving container at {0}", from->ToString());
        return nullptr;
    }
    // With one pool empty there is no choice. With both filled, a draw of 0 to 9 must be below 1.
    bool takesPlain = special.empty();
    if (!special.empty() && !plain.empty())
        takesPlain = engine::Random->Range(0, 10) < MovingContainerModel::SECONDARY_TARGET_CHANCE;
    auto* to = CGUtil::PickRandom(takesPlain ? plain : special);
    to->AddBlock(from->RemoveBlockFromLayer(TileModel::CONTAINER_LAYER));
    Log::Debug(this, "Picked a target to lock: {0}, {1}", to->X(), to->Y());
    return to;
}
