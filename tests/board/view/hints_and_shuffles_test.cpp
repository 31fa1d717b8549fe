/*
 * Checks that pictures and model agree when pieces are shuffled or hinted at. The model changes
 * first and the views take over the new pieces at once, while their pictures still travel, so the
 * tests compare models right away and positions only after the time allowed. Hints are started and
 * ended through HintSwapEvent, where a null hint means that none is shown any more.
 */
#include "app/config/game_config.h"
#include "board/rules/hints/hint.h"
#include "board/view/shows/hints_and_shuffles.h"
#include "engine/render/renderer.h"
#include "tests/board/view/board_scene.h"
#include "tests/support/drawn_board.h"

namespace {

class ShownBoardTest : public BoardSceneTest {};

TEST_F(ShownBoardTest, ShuffledPiecesBelongToTheirCellsAtOnceAndArriveInTime) {
    Show(DrawnBoard("rgbrgbrg brgbrgbr gbrgbrgb rgbrgbrg"));
    board->Shuffle();
    auto check = [&](bool hasArrived) {
        for (int x = 0; x < board->ActiveMaxX; x++)
            for (int y = 0; y < board->ActiveMaxY; y++) {
                auto piece = ViewAt(x, y);
                ASSERT_TRUE(piece);
                EXPECT_EQ(piece->Model().get(), board->GetTile(x, y)->SwappableBlock());
                // Straight after the shuffle only the link between view and model has to hold, as
                // the pictures are still on their way.
                if (!hasArrived) continue;
                Vector3 place = view->GetTile(x, y, true)->Object().Position();
                EXPECT_NEAR(Distance(Vector2(piece->Object().Position().x, piece->Object().Position().y),
                                     Vector2(place.x, place.y)),
                            0, 1e-3f);
            }
    };
    check(false);
    engine::RunSeconds(2.4f);
    check(true);
}

TEST_F(ShownBoardTest, TheElephantsShuffleTellsWhenItIsOver) {
    Show(DrawnBoard("rgb brg gbr"));
    // The model is swapped beforehand; the show only gets the two tiles concerned and returns how
    // long it will take.
    TileModel::SwapPieces(*board->GetTile(0, 0), *board->GetTile(2, 2));
    float time = view->ShuffleShow.ElephantRoarburstShuffleBoard({board->GetTile(0, 0), board->GetTile(2, 2)});
    EXPECT_FLOAT_EQ(time, 1.4f);
    engine::RunSeconds(time);
    for (int at : {0, 2}) {
        auto piece = ViewAt(at, at);
        EXPECT_EQ(piece->Model().get(), board->GetTile(at, at)->SwappableBlock());
        EXPECT_NEAR(piece->Object().Position().x, float(at), 1e-3f);
        EXPECT_NEAR(piece->GetChildTransform()->LocalAngles().z, 0, 1e-3f);
    }
}

TEST_F(ShownBoardTest, AHintLeansTowardsItsSwapUntilTheNextOne) {
    GameConfig::CreateInstance();
    Show(DrawnBoard("rgrg brbr rgrg"));
    Hint hint({{0, 0}, {1, 0}}, {}, Hint::RANDOM_MATCH, {0, 0}, {1, 0});
    board->HintSwapEvent.Invoke(&hint);
    engine::RunSeconds(1);
    // The sprite moves while the object of its piece stays, so their distance in x is the lean:
    // positive means to the right.
    auto lean = [&](int x) {
        return ViewAt(x, 0)->GetSpriteRenderer()->Object().Position().x - ViewAt(x, 0)->Object().Position().x;
    };
    EXPECT_GT(lean(0), 0.01f);
    EXPECT_NEAR(lean(1), 0, 1e-4f);
    auto frames = [] { return engine::FindObjects("Hint(Clone)").size(); };
    EXPECT_GT(frames(), 0u);
    board->HintSwapEvent.Invoke(nullptr);
    EXPECT_NEAR(lean(0), 0, 1e-4f);
    EXPECT_EQ(ViewAt(0, 0)->GetSpriteSortingLayer(), "GamePiece");
    // The sprite is back at once, but the frames are only counted after another frame has run.
    engine::RunFrames(1);
    EXPECT_EQ(frames(), 0u);

    // Whoever taps a piece wakes it, and may move another one at once.
    board->HintSwapEvent.Invoke(&hint);
    ViewAt(0, 0)->Jiggle(1.2f, 0.1f, 0.5f, 0);
    board->HintSwapEvent.Invoke(nullptr);
    engine::RunSeconds(1);
    EXPECT_EQ(ViewAt(0, 0)->GetSpriteSortingLayer(), "GamePiece");

    // A move ends it, a refused one as well.
    for (auto [to, isValid] : {std::pair(Vector2Int(0, 0), false), {Vector2Int(1, 1), true}}) {
        // Set anew in each round so that the swap is judged as a player's move. Swapping (1, 0)
        // with (0, 0) makes no match and is refused; with (1, 1) the bottom row becomes r r r g,
        // which is one.
        board->SetMyState(BoardModel::BoardState::AWAITING_MOVE);
        board->HintSwapEvent.Invoke(&hint);
        engine::RunFrames(1);
        EXPECT_GT(frames(), 0u);
        EXPECT_EQ(board->Swap(1, 0, to.x, to.y), isValid);
        engine::RunFrames(1);
        EXPECT_EQ(frames(), 0u) << isValid;
        engine::RunSeconds(1);
    }
}
}
