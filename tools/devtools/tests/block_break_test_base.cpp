/*
 * Runs a test on a board of its own and decides how it ends. The listener for breaks is registered
 * before setupTest, so that breaks during the setup count as well, and each one is noted in
 * _broken. OnUpdate then looks for a verdict each frame, and fails the test once nothing is
 * pending.
 */
#include "tools/devtools/tests/block_break_test_base.h"
#include "board/level/board_util.h"
#include "board/level/files/level_json.h"
#include "engine/base/json.h"

bool IsAnythingPending() { return engine::Schedule->IsBusy(BoardUtil::BoardModel()); }

void BlockBreakTestBase::OnCreated() {
    _board = BoardModel::CreateSimpleBoard(9);
    _board->BlockBreakEvent.Register(this, &BlockBreakTestBase::OnBlockBreak);
    setupTest();
}
void BlockBreakTestBase::OnDestroyed() { _board = nullptr; }

void BlockBreakTestBase::OnUpdate() {
    if (HasVerdict()) return;
    // Asked before the check for rest, so that a test whose last break also ends all movement
    // still passes.
    if (checkIfTestPassed()) return Pass();
    // Another board that the test made may rest earlier.
    if (IsAnythingPending() || engine::Schedule->IsBusy(_board.get())) return;
    std::string reason = "the board came to rest after " + std::to_string(_broken.size()) + " breaks";
    if (auto details = Details(); !details.empty()) reason += ", " + details;
    Fail(reason);
}

void BlockBreakTestBase::OnBlockBreak(TileModel* tile, BlockModel* block, bool, float delay) {
    // Copied now, since the piece may change or go after the event.
    _broken.push_back(
        {tile->BoardPos, block->Type(), block->Color, delay, block->Has(BlockModel::BlockModifier::PLUS2)});
}

BlockPtr BlockBreakTestBase::Place(std::string_view blockname, const TestUtil::Cells& cells) {
    BlockPtr block;
    for (auto cell : cells) block = TestUtil::CreateBlockFromName(_board.get(), cell.x, cell.y, blockname);
    return block;
}
void BlockBreakTestBase::PlaceOnRow(std::string_view blockname, int y) {
    for (int x = 0; x < _board->TileWidth; x++) Place(blockname, {{x, y}});
}
BlockPtr BlockBreakTestBase::PlaceAsStored(std::string_view blockname, Vector2Int cell) {
    JsonWriter writer;
    // The piece is made without a board, so only the one read back from the text gets into the
    // cell.
    TestUtil::CreateBlockFromName(nullptr, 0, 0, blockname)->ToJson(writer);
    auto json = engine::Json::Parse(writer.Text(), blockname);
    auto block = BlockModel::FromJsonData(&json);
    At(cell.x, cell.y).AddBlock(block);
    return block;
}

BlockBreakTestBase::HitCount BlockBreakTestBase::CountHits(BlockModel& block) {
    // Shared with the listener, so the count stays valid however long either of them lives.
    auto count = std::make_shared<int>();
    block.Events->BreakEvent.Register(this, [count](float) { ++*count; });
    return count;
}

void BlockBreakTestBase::ForceBreak(Vector2Int cell) { _board->BreakBlock(cell.x, cell.y, 0, {.fromMatch = true}); }
