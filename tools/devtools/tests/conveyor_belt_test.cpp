/*
 * Checks that a move shifts what lies on conveyor belts. Lay puts belts and their pieces onto a
 * board, and Move then makes the match that counts as the move. This happens on two boards, the
 * usual one with two loops and a small one with a straight belt. Three flags gather what has been
 * seen, and the test passes once all are set.
 */
#include "board/obstacles/conveyors.h"
#include "tools/devtools/tests/block_break_test_base.h"

namespace {

// After a move, all that lies on a belt has gone on by one cell: on two loops that turn opposite ways, and on a straight
// belt that leads from its end back to its start.
class ConveyorBeltTest : public BlockBreakTestBase {
    using Type = ConveyorModel::ConveyorType;
    struct Belt {
        Vector2Int Cell;
        Type Way;
        Vector2Int Next;
        const char* Piece;
    };

    static void Lay(BoardModel& board, std::initializer_list<Belt> belts) {
        for (auto& belt : belts) {
            auto conveyor = std::make_shared<ConveyorModel>(belt.Way, belt.Next.x, belt.Next.y);
            board.GetTile(belt.Cell)->SetBlockOnLayer(conveyor, TileModel::CONVEYOR_LAYER);
            TestUtil::CreateBlockFromName(&board, belt.Cell.x, belt.Cell.y, belt.Piece);
            board.Conveyors.ConveyorBelts.push_back(conveyor);
        }
    }
    static void Move(BoardModel& board, const TestUtil::Cells& yellow, Vector2Int from, Vector2Int to) {
        for (auto cell : yellow) TestUtil::CreateBlockFromName(&board, cell.x, cell.y, "yellow");
        // Only now, when all belts are in the list.
        board.Conveyors.InitConveyorSystem();
        board.Swap(from.x, from.y, to.x, to.y);
    }

    void setupTest() override {
        _board->ConveyorShiftEvent.Register(this, [this](auto&) { _hasShifted = true; });
        Lay(*_board, {{{0, 0}, Type::LEFT_UP, {0, 1}, "green"},
                      {{0, 1}, Type::UP_RIGHT, {1, 1}, "yellow"},
                      {{1, 1}, Type::RIGHT_DOWN, {1, 0}, "orange"},
                      {{1, 0}, Type::DOWN_LEFT, {0, 0}, "purple"},
                      {{8, 0}, Type::RIGHT_UP, {8, 1}, "green_shoe"},
                      {{8, 1}, Type::UP_LEFT, {7, 1}, "orange_shoe"},
                      {{7, 1}, Type::LEFT_DOWN, {7, 0}, "purple_shoe"},
                      {{7, 0}, Type::DOWN_RIGHT, {8, 0}, "flan_1"}});
        // The swap moves the yellow piece down from (3, 3) to (3, 2), onto those at (3, 1) and (3,
        // 0). Column 3 is off both loops, so the match takes nothing from them.
        Move(*_board, {{3, 3}, {3, 1}, {3, 0}}, {3, 3}, {3, 2});

        _smallBoard = BoardModel::CreateSimpleBoard(3);
        Lay(*_smallBoard, {{{0, 0}, Type::RIGHT, {1, 0}, "red"},
                           {{1, 0}, Type::RIGHT, {2, 0}, "blue"},
                           {{2, 0}, Type::RIGHT, {0, 0}, "green"}});
        // The yellow piece at (1, 0) takes the place of the blue one on the belt, and the match is
        // the whole of column 1. Red at (0, 0) is the piece to watch, which goes on to (1, 0).
        Move(*_smallBoard, {{1, 0}, {1, 1}, {2, 2}}, {1, 2}, {2, 2});
    }
    void OnDestroyed() override {
        _smallBoard = nullptr;
        BlockBreakTestBase::OnDestroyed();
    }

    static BlockModel::Kind At(const BoardModel& board, int x, int y) {
        auto* piece = board.GetSwappableBlock(x, y);
        return piece ? piece->MyKind() : BlockModel::Kind();
    }
    // Green, laid at (0, 0), has to turn up at (0, 1). For the second loop only the flan is looked
    // at, which goes from (7, 0) to (8, 0).
    bool checkIfTestPassed() override {
        using enum BlockColors;
        auto holds = [this](int x, int y, BlockColors color) { return At(*_board, x, y).Color == color; };
        // What comes in later may match, and so each is noted when it is seen.
        _loopsHaveTurned |= holds(0, 0, PURPLE) && holds(0, 1, GREEN) && holds(1, 1, YELLOW) && holds(1, 0, ORANGE) &&
                            At(*_board, 8, 0).Type == BlockTypes::FLAN;
        _lineHasMoved |= At(*_smallBoard, 1, 0).Color == RED;
        return _hasShifted && _loopsHaveTurned && _lineHasMoved;
    }
    std::string Details() const override {
        return std::string(_loopsHaveTurned ? "with" : "without") + " a turn of the loops and " +
               (_lineHasMoved ? "with" : "without") + " a step of the line";
    }

    std::shared_ptr<BoardModel> _smallBoard;
    bool _hasShifted = false, _loopsHaveTurned = false, _lineHasMoved = false;
};
const Register<ConveyorBeltTest> registered("ConveyorBeltTest");
}
