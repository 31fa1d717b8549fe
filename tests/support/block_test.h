#pragma once
#include "tests/support/board_test.h"

// A test of single blocks: there is an empty board with a cell for them, and breaks are counted.
class BlockTest : public BoardTest {
protected:
    std::shared_ptr<BoardModel> board = std::make_shared<BoardModel>(5, 5);
    TileModel& tile = *board->GetTile(2, 2);
    int reported = 0;

    BlockTest() { board->BlockBreakEvent.Register(this, &BlockTest::OnBreak); }
    void OnBreak(TileModel*, BlockModel*, bool, float) { reported++; }
};
