#include "board/obstacles/timed_blocks.h"
#include "board/rules/board_model.h"
#include "core/log/assert.h"
#include "engine/base/registry.h"
#include <charconv>

static const engine::Register<MysteryBoxModel> mysteryBox("MysteryBoxModel");
static const engine::Register<GatewayModel> gateway("GatewayModel");

void TimedBlockModel::Describe(engine::Fields& fields) {
    BlockModel::Describe(fields);
    fields("StepsToTrigger", StepsToTrigger);
}

void TimedBlockModel::TimerTick() {
    Assert::That(StepsToTrigger > 0, "The timed block should have been destroyed already!");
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
    bool whole = read.ec == std::errc() && read.ptr == end;
    Assert::That(whole, "Invalid argument in timer property token!");
    return whole ? steps : 0;
}

bool MysteryBoxModel::Break(float delay, bool ignoreEffect) {
    auto self = Keep();
    bool fresh = !Broken;
    if (BlockModel::Break(delay, ignoreEffect) && fresh)
        if (auto* board = MyBoardModel()) board->UnboxMystery(*this, true);
    return Broken;
}
void MysteryBoxModel::TriggerEffect() {
    if (auto* board = MyBoardModel()) board->UnboxMystery(*this, false);
}

GatewayModel::GatewayModel() {
    _type = BlockTypes::GATEWAY;
    SetBreakable(false);
}

bool GatewayModel::Break(float, bool) {
    auto* tile = MyTileModel();
    if (auto* piece = tile ? tile->SwappableBlock() : nullptr) piece->Break(0, false);
    return false;
}

bool GatewayModel::WarpIn() {
    auto* board = MyBoardModel();
    auto* tile = board ? MyTileModel() : nullptr;
    if (!tile || !tile->IsOpenForWarpIn()) return false;
    auto block = BoardModel::SelectRandomLoot(PowerupSpawns.get(), *board->ColorRatios, BlockColors::NONE);
    if (!block) return false;
    tile->WarpInBlockFromGateway(block);
    return true;
}
