/*
 * Counts moves on timed pieces and sets off their effect when the count runs out. StepAfterMove
 * first lists the mystery boxes that are in play but not yet known, then goes through the list and
 * ticks the active ones. A tick lowers StepsToTrigger or, on the last step, calls TriggerEffect.
 * For a mystery box both that and a break end in the board's UnboxMystery, where the flag tells a
 * box broken in time from one that ran out.
 */
#include "board/obstacles/timed_blocks.h"
#include "board/rules/areas/loot.h"
#include "board/rules/board_model.h"
#include "core/log/assert.h"
#include "core/util/components/markers.h"
#include "engine/base/registry.h"
#include <charconv>

static const engine::Register<MysteryBoxModel> mysteryBox("MysteryBoxModel");
static const engine::Register<TimedBlocks> timedBlocks("TimedBlocks");

static const LevelEditorVisible movesToGo(typeid(TimedBlockModel), "StepsToTrigger", "Moves to go");

void TimedBlockModel::Describe(engine::Fields& fields) {
    BlockModel::Describe(fields);
    ENGINE_FIELDS(StepsToTrigger);
}

void TimedBlockModel::TimerTick() {
    Assert::That(StepsToTrigger > 0, "The timed block should have been destroyed already!");
    // The last step triggers instead of counting: from 3, two ticks lead to 2 and 1 with an event
    // each, and the third calls TriggerEffect while the counter stays at 1.
    if (StepsToTrigger <= 1) return TriggerEffect();
    StepsToTrigger--;
    TimerTickEvent.Invoke();
}

int TimedBlockModel::GetTimeTickNumber(std::string_view token) {
    auto dash = token.find('-');
    if (dash == token.npos) return 0;
    int steps = 0;
    auto* end = token.data() + token.size();
    auto read = std::from_chars(token.data() + dash + 1, end, steps);
    // The number has to reach the end of the token: "timed-5x" parses a 5 but stops at the x, so
    // it counts as invalid and gives 0. A token without a dash gives 0 with no assertion.
    bool whole = read.ec == std::errc() && read.ptr == end;
    Assert::That(whole, "Invalid argument in timer property token!");
    return whole ? steps : 0;
}

MysteryBoxModel::MysteryBoxModel() {
    _type = BlockTypes::MYSTERY_BOX;
    _pointValue = GameConst::POINTVAL_MYSTERY;
}

bool MysteryBoxModel::Break(float delay, bool ignoreEffect) {
    auto self = Keep();
    // Taken before the base call, so that breaking a box that is already broken doesn't unbox it
    // twice.
    bool fresh = !Broken;
    BlockModel::Break(delay, ignoreEffect);
    auto* board = MyBoardModel();
    if (Broken && fresh && board) board->Loot.UnboxMystery(*this, true, delay);
    return Broken;
}
void MysteryBoxModel::TriggerEffect() {
    if (auto* board = MyBoardModel()) board->Loot.UnboxMystery(*this, false, 0);
}

void TimedBlocks::TakeUp(TileModel& tile) {
    MechanicOf::TakeUp(tile);
    auto* timed = dynamic_cast<TimedBlockModel*>(tile.SwappableBlock());
    if (timed) timed->TimerActive = true;
}

void TimedBlocks::StartArea() {
    SetUp();
    Board.ForAllActiveTiles([this](TileModel& tile) { TakeUp(tile); });
}

void TimedBlocks::OnTimedBlockSpawned(TimedBlockModel* block) {
    if (block) OnBoard.push_back(std::static_pointer_cast<TimedBlockModel>(block->Keep()));
}

std::optional<float> TimedBlocks::StepAfterMove() {
    // Not only spawners bring them: some were hidden, or came through a gateway.
    Board.ForAllActiveTiles([this](const TileModel& tile) {
        auto* piece = tile.SwappableBlock();
        auto* box = piece && piece->Type() == BlockTypes::MYSTERY_BOX ? tile.GetMysterBox() : nullptr;
        // A box added here is still inactive, so the loop below just switches it on: with 5 steps
        // it holds 5 after this move and 4 after the next.
        if (box && !box->TimerActive &&
            std::ranges::find(OnBoard, box, &std::shared_ptr<TimedBlockModel>::get) == OnBoard.end())
            OnTimedBlockSpawned(box);
    });
    if (OnBoard.empty()) return {};
    // A box whose time is up takes itself off the list.
    for (std::size_t i = OnBoard.size(); i-- > 0;) {
        // A copy of the pointer, which keeps the piece alive if its tick drops it from the list.
        auto block = OnBoard[i];
        if (block->StepsToTrigger < 1)
            OnBoard.erase(OnBoard.begin() + std::ptrdiff_t(i));
        else if (block->TimerActive)
            block->TimerTick();
        else
            block->TimerActive = true;
    }
    return 0;
}
