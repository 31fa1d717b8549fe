/*
 * Checks pieces that leave their places for a moment: knocked by impact waves, flying across the
 * board or flying to a goal counter. For the waves, Watch samples how far each picture is pushed
 * off its tile and keeps the peak in strength, which Knocks turns into a text map to compare with
 * the expected one. The flights are looked at while under way and after landing, for layers,
 * copies and leftovers.
 */
#include "board/model/board_config.h"
#include "core/constants/layers.h"
#include "engine/render/layers.h"
#include "engine/render/renderer.h"
#include "tests/board/view/board_scene.h"
#include <cmath>

namespace {

class FlightsAndWavesTest : public BoardSceneTest {
protected:
    // Which cells have been knocked so far, row by row from the top: the strongest as 9, none as ".".
    std::string Knocks() {
        // A cell is '#' when its peak is above zero and '.' otherwise, with a space between rows,
        // so a 5 by 5 board gives 25 cells and 4 spaces.
        std::string text;
        for (int y = board->TileHeight - 1; y >= 0; y--) {
            for (int x = 0; x < board->TileWidth; x++) text += strength[{x, y}] > 0 ? '#' : '.';
            if (y) text += ' ';
        }
        return text;
    }
    // Runs frame by frame, because a knock swings out and back and would be missed by a single
    // look at the end. Only the largest offset of each cell is kept.
    void Watch(float seconds) {
        for (float time = 0; time < seconds; time += 1 / 60.f) {
            engine::RunFrames(1);
            view->ForAllTiles(
                [&](TileView& tile) {
                    auto piece = tile.GetSwappableBlock();
                    Vector3 aside = piece->GetChildTransform()->Position() - tile.Object().Position();
                    auto& most = strength[{tile.X(), tile.Y()}];
                    most = std::max(most, std::hypot(aside.x, aside.y));
                    // Rounding noise must not count as a knock.
                    if (most < 0.001f) most = 0;
                },
                true);
        }
    }
    struct Less {
        bool operator()(Vector2Int a, Vector2Int b) const { return a.x != b.x ? a.x < b.x : a.y < b.y; }
    };
    std::map<Vector2Int, float, Less> strength;
};

TEST_F(FlightsAndWavesTest, WavesKnockThePiecesInTheirReach) {
    // The curve starts and ends at 0 and peaks halfway, so a knocked piece is displaced in between
    // and ends where it began.
    BoardConfig::instance().BlockRainbowImpactTranslateAnimationCurve = engine::Curve({{0, 0}, {0.5f, 1}, {1, 0}});
    struct Case {
        const char* name;
        std::function<void(BoardView&)> wave;
        const char* knocked;
    };
    BoardImpact even{.amount = 0.2f, .duration = 0.2f, .range = 2}, fading = even;
    fading.inverseSqrt = true;
    const Case cases[] = {
        {"around",
         [&](auto& view) {
             // The eight neighbours move, with diagonals at a distance of about 1.41. The centre
             // and the cells at a distance of exactly 2, such as (2, 4), stay still.
             view.OnBoardImpact({2, 2}, even);
         },
         "..... .###. .#.#. .###. ....."},
        {"no range",
         [&](auto& view) {
             view.OnBoardImpact({2, 2}, {.amount = 1, .duration = 0.2f});
         },
         "..... ..... ..... ..... ....."},
        {"even",
         [&](auto& view) {
             // Row y = 3 is the second group of the text: the start cell x = 2 and its neighbour x
             // = 3 are knocked, which makes two cells for a range of 2.
             view.singleDirectionImpact({2, 3}, {1, 0}, even);
         },
         "..... ..##. ..... ..... ....."},
        {"fading",
         [&](auto& view) {
             // With inverseSqrt the start cell stays still and only x = 3 moves.
             view.singleDirectionImpact({2, 3}, {1, 0}, fading);
         },
         "..... ...#. ..... ..... ....."},
        {"to nowhere",
         [&](auto& view) {
             view.singleDirectionImpact({2, 3}, {}, fading);
         },
         "..... ..... ..... ..... ....."},
        {"cross",
         [&](auto& view) {
             view.BoosterCrossImpact({2, 2}, 0.05f, 0, 0);
         },
         "##### ##### ##.## ##### #####"},
    };
    for (auto& [name, wave, knocked] : cases) {
        SCOPED_TRACE(name);
        strength.clear();
        // The board of the case before is removed first, so that its pieces are gone before new
        // ones are shown.
        if (view) engine::DestroyNow(&view->Object());
        Show(DrawnBoard("rgrgr gbgbg rgrgr gbgbg rgrgr"));
        wave(*view);
        Watch(1);
        EXPECT_EQ(Knocks(), knocked);
    }
}

TEST_F(FlightsAndWavesTest, APieceFliesInFrontOfTheBoardAndIsAPieceAgainWhenItLands) {
    Show(DrawnBoard("rg gr"));
    auto piece = ViewAt(0, 0);
    Vector3 from = piece->Object().Position(), to = ViewAt(1, 1)->Object().Position();
    std::string layer = piece->GetSpriteSortingLayer();
    int arrivals = 0;
    BoardView::FlyBlockOnBoard(
        &piece->Object(), from, to, 1, 0.5f, Ease::Linear, [&] { arrivals++; }, false);
    // The flight takes 0.5 s: this look comes at half of it, the next one at 0.55 s, just after
    // landing.
    engine::RunSeconds(0.25f);
    EXPECT_EQ(piece->GetSpriteSortingLayer(), "Foreground");
    EXPECT_EQ(piece->Object().Layer(), engine::Layers->Object(GameConst::UL_UI));
    EXPECT_EQ(arrivals, 0);
    engine::RunSeconds(0.3f);
    EXPECT_EQ(arrivals, 1);
    EXPECT_EQ(piece->GetSpriteSortingLayer(), layer);
    EXPECT_EQ(piece->Object().Layer(), engine::Layers->Object(GameConst::UL_BOARD));
    EXPECT_EQ(piece->Object().Position().XY(), to.XY());
}

// Nothing of it has a colour.
bool IsShadow(const Ref<SceneObject>& object) {
    // The tint is compared with its alpha set to 1, so a half transparent black still counts.
    // Disabled sprites are ignored.
    return std::ranges::all_of(object->FindAllBelow<engine::Sprite>(Self::Include), [](auto& part) {
        return !part->Enabled() || part->Tint().WithAlpha(1) == Color(0, 0, 0, 1);
    });
}

// A copy of each goal flies, mostly with a shadow, and leaves nothing behind.
TEST_F(FlightsAndWavesTest, CollectedPiecesFlyToTheirCounter) {
    Show(DrawnBoard("rg gr"));
    struct Case {
        const char *goal, *flies;
        std::size_t copies;
    };
    for (auto [goal, flies, copies] : {Case{"red", "red", 2},
                                       {"rocks_3", "rocks", 2},
                                       {"web_builder_2", "web_builder", 2},
                                       {"flower", "flower_goal", 2},
                                       {"magic_hat", "magic_hat_goal", 1},
                                       {"fruit_basket", "fruitbasket_can", 2}}) {
        SCOPED_TRACE(goal);
        std::string name = std::string(flies) + "(Clone)";
        auto before = engine::FindObjects(name, Hidden::Include).size();
        BoardView::FlyBlockToGoal(goal, {0, 0}, {8, 6}, 1, 12);
        auto flying = engine::FindObjects(name, Hidden::Include);
        EXPECT_EQ(flying.size(), before + copies);
        // One copy is in colour and the others are shadows, so the magic hat with its single copy
        // has none.
        EXPECT_EQ(std::size_t(std::ranges::count_if(flying, IsShadow)), copies - 1);
        engine::RunSeconds(1.3f);
        EXPECT_EQ(engine::FindObjects(name, Hidden::Include).size(), before);
    }
    BoardView::FlyBlockToGoal("nothing", {}, {}, 1, 12);
}
}
