/*
 * Lets a level play its own moves and checks the rhythm of breaks, falls and landings, then what a
 * board at rest costs, and that a cascade can be drawn as a film strip. Begin loads the scene and
 * ties the fixture to the board's events. The handlers note when something broke or is due to
 * break, and Watch, called after each frame, compares the views with these notes. In broken,
 * landed and flight, 0 means that nothing is waited for.
 */
#include "board/level/level_player.h"
#include "board/model/match_combo.h"
#include "board/screens/in_game_menu_controller.h"
#include "board/view/block_break_animation.h"
#include "engine/base/work.h"
#include "engine/platform/device.h"
#include "engine/platform/window.h"
#include "engine/render/screen.h"
#include "engine/scene/scenes.h"
#include "tests/board/view/board_scene.h"
#include "tests/support/allocations.h"
#include "tests/support/film_strip.h"
#include <map>

namespace {

// Whole moves of a level that plays itself, watched frame by frame.
class CascadeTest : public FolderTest, public engine::Owner {
protected:
    void Begin(std::uint64_t seed) {
        engine::Time->SetStepped(true);
        // Seeded before the scene is loaded, so that what it draws by chance while it comes up
        // repeats as well.
        engine::Random->Seed(seed);
        engine::LoadScene("Board");
        engine::RunFrames(3);
        board = BoardUtil::BoardModel();
        board->BlockBreakEvent.Register(this, &CascadeTest::OnBreak);
        board->BlocksFallingEvent.Register(this, &CascadeTest::OnFalls);
        board->CascadeFinishedEvent.Register(this, &CascadeTest::OnFinished);
    }

    // The same game, drawn off the screen.
    void BeginDrawn(int width, int height) {
        // SDL reads this when the window opens, so it has to come first.
        setenv("SDL_VIDEODRIVER", "offscreen", 1);
        engine::Device->ScreenWidth = width;
        engine::Device->ScreenHeight = height;
        engine::Window->Open("Test");
        Begin(37);
    }

    void OnBreak(TileModel* tile, BlockModel* block, bool, float delay) {
        double now = engine::Time->GameTime();
        if (landed) {
            // Clears the landing while reading it, so just the first break after a landing is
            // measured and not the others of the same match.
            EXPECT_LE(now - std::exchange(landed, 0), 0.12) << "from a landing to the next break";
        }
        // Keeps the latest break, delays included, since the falls are measured from the last
        // piece that goes.
        broken = std::max(broken, now + double(delay));
        auto* combo = block->DestroyCombo();
        bool isPlain = !combo || combo->type == MatchCombo::MatchTypes::MATCH_3;
        // What flies into a special piece has to arrive first.
        if (!isPlain) flight = 0.2;
        // One number for a cell: (3, 4) becomes 304. Watch builds the same number from the place
        // of an effect to find the entry again.
        if (isPlain && block->Type() == BlockTypes::MATCH)
            bursts[tile->BoardPos.x * 100 + tile->BoardPos.y] = now + double(delay);
    }
    void OnFalls() {
        if (!broken) return;
        // A break at 10.0 must be followed by falls at 10.12, or at 10.32 if a special piece is
        // being made.
        EXPECT_LE(engine::Time->GameTime() - broken - flight, 0.12) << "from a break to the falls";
        broken = flight = 0;
    }
    void OnFinished(int) { finished++; }

    void Watch() {
        Ref<BoardView> view = engine::FindComponent<BoardView>();
        for (auto& piece : engine::FindComponents<BlockView>()) {
            if (!piece->Model() || !piece->MyTileView() || piece->IsBreaking()) continue;
            auto& object = piece->Object();
            auto& last = places[object.Id()];
            float moved = Length(object.Position() - last.second);
            // An object that was spawned anew keeps its id but may start anywhere. With another
            // spawn number the distance is no fall and isn't checked.
            if (piece->IsMoving() && last.first == object.SpawnNumber()) {
                EXPECT_LE(moved, 1 / 3.f);
            }
            last = {object.SpawnNumber(), object.Position()};
            // Its feet, that is the lower edge of its picture, while it is squashed.
            double now = engine::Time->GameTime();
            if (piece->IsMoving()) landings[object.Id()] = now;
            // Looks at a piece in the 0.4 seconds after it stopped. One that never moved has the
            // entry 0, so it is passed over once the game is older than that.
            if (piece->IsMoving() || now > landings[object.Id()] + 0.4) continue;
            // One that was just born still swells and shrinks.
            if (piece->Model()->IsPowerUp()) continue;
            // Measured through the child, which carries the squash. While it gets flatter its
            // lower edge has to stay 0.425 below the middle of the tile.
            float feet = piece->GetChildTransform()->ToWorld({0, -0.425f, 0}).y;
            float floor = piece->MyTileView()->Object().Position().y - 0.425f;
            EXPECT_NEAR(feet, floor, 0.02f);
        }
        if (view->Falls.MovingBlockCount) isFalling = true;
        // A landing is the frame in which the count of moving pieces comes back to 0. Without
        // isFalling, each frame at rest would count as one.
        if (isFalling && !view->Falls.MovingBlockCount) {
            isFalling = false;
            landed = engine::Time->GameTime();
        }
        // Where something broke there is a burst within three frames.
        for (auto& effect : engine::FindComponents<BlockBreakAnimation>()) {
            // Relative to the board, where a cell is one unit wide, so rounding gives the column
            // and the row.
            Vector3 place = effect->Object().Position() - view->Object().Position();
            bursts.erase(int(std::lround(place.x)) * 100 + int(std::lround(place.y)));
        }
        for (auto& [cell, time] : bursts) EXPECT_LE(engine::Time->GameTime(), time + 0.06) << "no burst at " << cell;
    }

    BoardModel* board = nullptr;
    double broken = 0, flight = 0, landed = 0;
    bool isFalling = false;
    int finished = 0;
    std::map<int, std::pair<std::uint32_t, Vector3>> places;
    std::map<int, double> bursts, landings;
};

TEST_F(CascadeTest, PiecesFallWithWeightAndNothingWaits) {
    for (int seed : {37, 4, 34}) {
        Begin(std::uint64_t(seed));
        finished = 0;
        // The limit of frames ends a game that got stuck, and the check after the loop then
        // reports it.
        for (int frame = 0; frame < 1500 && finished < 5; frame++) {
            // Nobody waits for what the player does.
            if (board->MyState() == BoardModel::BoardState::AWAITING_MOVE) landed = 0;
            engine::RunFrames(1);
            Watch();
        }
        EXPECT_EQ(finished, 5);
        // The next seed loads the scene again, and its objects must not be compared with places
        // from this game.
        places.clear();
    }
}

TEST_F(CascadeTest, ALevelAtRestCostsLittle) {
    BeginDrawn(1280, 720);
    // Before its first move. Its menu would come in meanwhile.
    ASSERT_TRUE(engine::RunUntil([&] { return board->MyState() == BoardModel::BoardState::AWAITING_MOVE; }, 5));
    InGameMenuController::instance()->Object().SetActive(false);
    // Meanwhile the board looks for hints, and pictures that just came up are drawn.
    engine::RunFrames(20);
    // Work on other threads would add to the allocations counted below. It is finished twice, as
    // the frame in between may start some more.
    engine::FinishWorkers();
    engine::RunFrames(1);
    engine::FinishWorkers();
    auto before = allocations::Count();
    engine::RunFrames(7);
    EXPECT_EQ(allocations::Count(), before);
    EXPECT_LE(engine::LastDraw().drawCalls, 10);
    // If a move had begun meanwhile, the numbers above would not be those of a board at rest.
    EXPECT_EQ(board->MyState(), BoardModel::BoardState::AWAITING_MOVE);
}

// Two matches, one after the other: each frame tells what happens.
TEST_F(CascadeTest, AFilmStripShowsACascade) {
    BeginDrawn(640, 360);
    // The strip begins with a swap, so that its pictures show the matches and not the wait before
    // them.
    ASSERT_TRUE(engine::RunUntil([&] { return board->MyState() == BoardModel::BoardState::SWAPPING; }, 5));
    std::string path = testing::TempDir() + "cascade.png";
    ASSERT_TRUE(WriteFilmStrip(path, {164, 12, 337, 337}));
    // A strip of one plain colour would compress to far less than this.
    EXPECT_GT(std::filesystem::file_size(path), 100'000u);
}
}
