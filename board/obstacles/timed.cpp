// Gateways that bring pieces in, pieces that count the player's moves, and animals that emerge.
#include "board/level/board_util.h"
#include "board/level/in_game_model.h"
#include "board/obstacles/hippo_mode.h"
#include "board/obstacles/timed_blocks.h"
#include "board/rules/board_model.h"

void BoardModel::initGatewayData() { Gateways.clear(); }
bool BoardModel::TriggerGatewayWarps() {
    bool warped = false;
    // The |= evaluates WarpIn on each gateway, even after one has warped; a short-circuiting "or"
    // would skip the rest.
    for (std::size_t i = Gateways.size(); i-- > 0;) warped |= Gateways[i]->WarpIn();
    if (warped) maxDelay = 0.5f;
    return warped;
}
void BoardModel::DeactivateGateways() { Gateways.clear(); }

void BoardModel::InitTimedBlockManagerData() { TimedBlocks.clear(); }
void BoardModel::OnTimedBlockSpawned(TimedBlockModel* block) {
    // The list shares ownership, so a block stays alive until a pass of TickAllTimedBlocks drops
    // it or the list is cleared.
    if (block) TimedBlocks.push_back(std::static_pointer_cast<TimedBlockModel>(block->Keep()));
}
void BoardModel::TickAllTimedBlocks() {
    for (std::size_t i = TimedBlocks.size(); i-- > 0;) {
        auto block = TimedBlocks[i];
        // Tested before ticking, so a block that has run out is dropped and not ticked again.
        if (block->StepsToTrigger < 1)
            TimedBlocks.erase(TimedBlocks.begin() + std::ptrdiff_t(i));
        else if (block->TimerActive)
            block->TimerTick();
        else
            // it came during this move
            block->TimerActive = true;
    }
}
void BoardModel::OnTimeExpire(BlockModel& block) {
    // Other kinds of block are left as they are.
    if (block.Type() == BlockTypes::MYSTERY_BOX) UnboxMystery(block, false);
}

bool BoardModel::hippoAction() {
    auto* level = BoardUtil::InGameModel();
    // A missing level does not stop the animals; only a large board with its focal goals complete
    // does.
    if (!HippoModeMgr || (level && level->IsLargeBoard() && level->AreFocalGoalsComplete())) return false;
    return HippoModeMgr->AnimalStep(*this);
}
