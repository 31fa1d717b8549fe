/*
 * Drives a test through a queue of stages, one step a frame, and plays a walking obstacle through
 * three of them. The front stage acts on one frame and is checked from the next one on, and an
 * empty queue means that the test has passed. The stages share one board, so each starts from what
 * the one before has left.
 */
#include "tools/devtools/tests/multi_stage_test.h"
#include "board/obstacles/web_builders.h"
#include "tools/devtools/tests/block_break_test_base.h"

void MultiStageTest::OnUpdate() {
    if (HasVerdict()) return;
    if (_stages.empty()) return Pass();
    auto& stage = _stages.front();
    // `exchange` gives the old flag, so the action runs once and its check waits for the next
    // frame.
    if (!std::exchange(_isInProgress, true)) {
        Log::Info(this, ">>>Starting {0}", stage.Name);
        return stage.Action();
    }
    if (stage.Check()) {
        Log::Info(this, "{0} complete. Advancing to next stage", stage.Name);
        // `stage` refers into the queue and is dead after this, so its name is logged first.
        _stages.pop_front();
        _isInProgress = false;
    } else if (!IsAnythingPending()) {
        // With nothing pending the check can't come true any more, so the test needn't wait for
        // its time limit.
        Fail("the board came to rest in " + stage.Name);
    }
}

namespace {

// A cloud walks after a move and leaves snow behind. It can be broken, and so can its snow, by a match beside it.
class ObstacleSpreaderIntegrationTest : public MultiStageTest {
    void setupTest() override {
        _board = BoardModel::CreateSimpleBoard(6);
        Place("web_builder_1", {{3, 3}});
        Place("waypoint_left", {{3, 3}});
        _board->InitBoardInGame();
        _board->WebBuilders.NeedMoveObstacleSources = true;
        createStage(
            "testObstacleSpread",
            [this] {
                // Yellow lies at x 0, 1 and 3, and the swap of 2 and 3 closes the row.
                SwapFor({{0, 0}, {1, 0}, {3, 0}}, {2, 0}, {3, 0});
            },
            [this] { return CountSnow() > 0; });
        createStage(
            "testBreakSource", [this] { _board->WebBuilders.OnBoard.front()->Break(0, false); },
            [this] { return _board->WebBuilders.OnBoard.empty(); });
        createStage(
            "testSpreadEradication",
            [this] {
                // Counted when the stage acts and not when it is created, as there is no snow yet
                // at that time.
                _snowBefore = CountSnow();
                _board->AbandonTurn();
                // Yellow at x 1, 3 and 4 of row 4 becomes 2, 3 and 4.
                SwapFor({{3, 4}, {4, 4}, {1, 4}}, {1, 4}, {2, 4});
            },
            [this] { return CountSnow() < _snowBefore; });
    }
    void OnDestroyed() override { _board = nullptr; }

    void Place(std::string_view piece, const TestUtil::Cells& cells) {
        for (auto cell : cells) TestUtil::CreateBlockFromName(_board.get(), cell.x, cell.y, piece);
    }
    void SwapFor(const TestUtil::Cells& yellow, Vector2Int from, Vector2Int to) {
        Place("yellow", yellow);
        _board->Swap(from.x, from.y, to.x, to.y);
        _board->FinishStep();
    }
    int CountSnow() const {
        int cells = 0;
        _board->ForAllTiles([&](TileModel& tile) { cells += tile.HasSpreadable(); });
        return cells;
    }

    std::shared_ptr<BoardModel> _board;
    int _snowBefore = 0;
};
const Register<ObstacleSpreaderIntegrationTest> registered("ObstacleSpreaderIntegrationTest");
}
