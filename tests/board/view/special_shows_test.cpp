#include "board/level/board_util.h"
#include "board/model/game_resource_manager.h"
#include "board/powers/effects/game_piece_effect.h"
#include "board/powers/effects/tendril_effect.h"
#include "board/rules/board_model.h"
#include "board/view/board_view.h"
#include "board/view/tile_view.h"
#include "engine/platform/device.h"
#include "engine/platform/window.h"
#include "engine/scene/scenes.h"
#include "tests/engine/platform/folders.h"
#include "tests/support/film_strip.h"
#include <cmath>
#include <set>

namespace {

// What players see when special pieces go off, in a level as it ships.
class SpecialShowsTest : public FolderTest, public engine::Owner {
protected:
    SpecialShowsTest() {
        setenv("SDL_VIDEODRIVER", "offscreen", 1);
        engine::Device->ScreenWidth = 640;
        engine::Device->ScreenHeight = 360;
        engine::Window->Open("Test");
    }
    void Begin(std::uint64_t seed) {
        engine::Time->SetStepped(true);
        engine::Random->Seed(seed);
        engine::LoadScene("SpecialPieces");
        engine::RunFrames(3);
        board = BoardUtil::BoardModel();
        engine::RunUntil(
            [&] {
                return board->MyState() == BoardModel::BoardState::AWAITING_MOVE &&
                       board->TopState() == BoardModel::TopBoardState::PLAYABLE;
            },
            20);
        // Nothing else shall go off.
        board->ForAllTiles([this](TileModel& tile) {
            if (tile.HasSwappableBlock() && tile.SwappableBlock()->IsPowerUp()) Put(ColorThatFits(tile), tile.BoardPos);
        });
    }
    // None of its neighbours has it.
    static std::string_view ColorThatFits(const TileModel& tile) {
        for (auto color : {BlockColors::BLUE, BlockColors::RED, BlockColors::GREEN, BlockColors::ORANGE}) {
            bool isTaken = false;
            for (auto* beside : tile.GetAdjacentTiles())
                isTaken |= beside->SwappableBlock() && beside->SwappableBlock()->Color == color;
            if (isTaken) continue;
            if (color == BlockColors::BLUE) return "blue";
            if (color == BlockColors::RED) return "red";
            return color == BlockColors::GREEN ? "green" : "orange";
        }
        return "purple";
    }
    void Put(std::string_view name, Vector2Int cell) {
        auto* tile = board->GetTile(cell);
        tile->RemoveBlock();
        tile->AddBlock(NewBlock(name));
        BoardUtil::BoardView()->GetTile(cell.x, cell.y, true)->UpdateTileWithSwappableBlock();
    }
    void Place(std::string_view first, std::string_view second) {
        Put(first, {4, 4});
        Put(second, {5, 4});
        engine::RunFrames(10);
    }
    BoardModel* board = nullptr;
};

TEST_F(SpecialShowsTest, AFilmStripShowsEach) {
    struct {
        const char *name, *first, *second;
        int frames;
    } shows[] = {
        {"line", "any_row_breaker", "red", 8},
        {"two_lines", "any_row_breaker", "any_column_breaker", 9},
        {"line_and_bomb", "any_row_breaker", "any_bomb_breaker", 24},
        {"two_bombs", "any_bomb_breaker", "any_bomb_breaker", 18},
        {"rocket", "any_rocket", "red", 18},
        {"rocket_and_line", "any_rocket", "any_row_breaker", 18},
        {"rainbow", "rainbow", "red", 27},
        {"rainbow_and_line", "rainbow", "any_row_breaker", 36},
        {"two_rainbows", "rainbow", "rainbow", 21},
    };
    for (auto& [name, first, second, frames] : shows) {
        Begin(37);
        Place(first, second);
        board->Swap(4, 4, 5, 4);
        auto path = testing::TempDir() + name + ".png";
        ASSERT_TRUE(WriteFilmStrip(path, {164, 12, 337, 337}, frames, 0.1f, 6));
        EXPECT_GT(std::filesystem::file_size(path), 100'000u);
    }
}

TEST_F(SpecialShowsTest, ARocketLandsWhenItsTargetBreaks) {
    Begin(37);
    Place("any_rocket", "red");
    TileModel* target = nullptr;
    double breaksAt = 0;
    board->BlockBreakEvent.Register(this, [&](TileModel* tile, BlockModel*, bool, float delay) {
        // Its neighbours break at once.
        if (delay > 1) target = tile;
        if (delay > 1) breaksAt = engine::Time->GameTime() + double(delay);
    });
    board->Swap(4, 4, 5, 4);
    ASSERT_TRUE(engine::RunUntil([&] { return target && engine::Time->GameTime() >= breaksAt - 0.001; }, 5));
    auto rocket = engine::FindObject("ButterflyScale");
    ASSERT_TRUE(rocket);
    auto cell = BoardUtil::BoardView()->GetTile(target->X(), target->Y(), true);
    Vector3 way = rocket->Position() - cell->Object().Position();
    EXPECT_LT(std::hypot(way.x, way.y), 0.25f) << "at most a frame away";
    engine::RunSeconds(0.6f);
    EXPECT_FALSE(rocket);
}

TEST_F(SpecialShowsTest, ARainbowReachesEachPieceAndTakesItsTendrilsBack) {
    Begin(37);
    Place("rainbow", "red");
    std::size_t targets = 0;
    float breaksAfter = 0;
    board->RainbowActivatedEvent.Register(
        this, [&](TileModel*, const std::vector<BoardEvents::RainbowBlockBreakData>& pieces, float) {
            targets = pieces.size();
            breaksAfter = pieces.front().breakDelay;
        });
    board->Swap(4, 4, 5, 4);
    ASSERT_TRUE(engine::RunUntil([&] { return targets > 0; }, 1));
    std::set<int> seen;
    for (float time = 0; time < breaksAfter; time += 1 / 60.f) {
        for (auto& tendril : engine::FindComponents<TendrilEffect>()) seen.insert(tendril->Object().Id());
        engine::RunFrames(1);
    }
    EXPECT_EQ(seen.size(), targets);
    EXPECT_TRUE(engine::FindComponents<TendrilEffect>().empty()) << "they let go before the pieces break";
    engine::RunSeconds(1.5f);
    EXPECT_TRUE(engine::FindComponents<GamePieceEffectController>().empty());
}
}
