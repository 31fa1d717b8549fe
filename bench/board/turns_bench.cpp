#include "board/level/level_player.h"
#include "board/model/game_resource_manager.h"
#include "board/obstacles/blankets.h"
#include "board/obstacles/conveyors.h"
#include "board/obstacles/large_obstacles.h"
#include "board/rules/areas/starting_colors.h"
#include "board/rules/turn/match_finder.h"
#include "engine/base/log.h"
#include "engine/base/random.h"
#include "engine/platform/files.h"
#include "engine/scene/frame.h"
#include "tests/support/allocations.h"
#include "tests/support/source_dir.h"
#include <benchmark/benchmark.h>

namespace {

std::shared_ptr<LevelDefinition> ReadLevel(const std::string& path) {
    return LevelDefinition::FromJson(*engine::Files->Read(SourceDir("/") + path + ".json"));
}

std::shared_ptr<LevelDefinition> StartLevel(const std::string& path) {
    engine::ResetEngine();
    engine::Log->SetOutput(false);
    engine::Files->SetFolders(SourceDir("/content"), "", "");
    GameResourceManager::Load();
    engine::Random->Seed(7);
    return ReadLevel(path);
}

// Leaves only pieces on the board, one on each cell.
void ClearObstacles(BoardModel& board) {
    board.ForAllTiles([](TileModel& tile) {
        tile.RemoveAllBlocks();
        tile.SetBlanket(false);
        tile.AddBlock(NewBlock("any"));
    });
    board.Blankets.OnBoard.clear();
    board.Conveyors.ConveyorBelts.clear();
    board.LargeObstacles.OnBoard.clear();
}

// A turn is everything from the search for a move until the board has settled. A level that ends is played again.
void PlayTurnsByHint(benchmark::State& state, const char* path, void (*prepare)(BoardModel& board) = nullptr) {
    auto level = StartLevel(path);
    std::unique_ptr<LevelPlayer> player;
    bool ended = false;
    auto start = [&] {
        level->RewardScores[2] = 1'000'000'000;
        if (prepare) prepare(*level->BoardModel);
        player = std::make_unique<LevelPlayer>(level, LevelPlayer::Style::HINT);
        player->TurnEndedEvent.Register(engine::Nobody, [&] { ended = true; });
        while (player->Board().TopState() == BoardModel::TopBoardState::LOADING && engine::Schedule->JumpToNext()) {
        }
    };
    start();
    std::int64_t allocations = 0, searches = 0;
    for (auto _ : state) {
        if (!player->Playing()) {
            state.PauseTiming();
            player = nullptr;
            level = ReadLevel(path);
            start();
            state.ResumeTiming();
        }
        std::int64_t allocated = allocations::Count(), searched = player->Board().Matches().Searches();
        for (ended = false; !ended && player->Playing();) engine::Schedule->JumpToNext();
        allocations += allocations::Count() - allocated;
        searches += player->Board().Matches().Searches() - searched;
    }
    auto perTurn = benchmark::Counter::kAvgIterations;
    state.counters["allocations"] = {double(allocations), perTurn};
    state.counters["searches"] = {double(searches), perTurn};
    state.counters["turns"] = {double(state.iterations()), benchmark::Counter::kIsRate};
}
// An open board with six equal colours, and one with all obstacles. The latter has more cells and fewer colours, so it
// is measured without them, too.
BENCHMARK_CAPTURE(PlayTurnsByHint, open, "tests/board/levels/open")->Iterations(20'000)->Unit(benchmark::kMicrosecond);
BENCHMARK_CAPTURE(PlayTurnsByHint, obstacles, "content/JsonCompressed/ob_18")
    ->Iterations(20'000)
    ->Unit(benchmark::kMicrosecond);
BENCHMARK_CAPTURE(PlayTurnsByHint, without_obstacles, "content/JsonCompressed/ob_18", ClearObstacles)
    ->Iterations(20'000)
    ->Unit(benchmark::kMicrosecond);

// Ten thousand attempts in one frame.
void ShuffleWithoutHope(benchmark::State& state) {
    auto level = StartLevel("tests/board/levels/hopeless");
    for (auto _ : state) level->BoardModel->Shuffle();
}
BENCHMARK(ShuffleWithoutHope)->Iterations(1)->Unit(benchmark::kMillisecond);

// The largest board that a level may have, with 65,536 pieces that wait for a colour.
void ColourTheLargestBoard(benchmark::State& state) {
    StartLevel("tests/board/levels/open");
    for (auto _ : state) {
        auto board = std::make_shared<BoardModel>(256, 256);
        board->ForAllTiles([](TileModel& tile) { tile.AddBlock(NewBlock("any")); });
        board->StartingColors.ReplaceAnyBlocks(*LevelDefinition::DefaultColorRatios());
    }
}
BENCHMARK(ColourTheLargestBoard)->Iterations(1)->Unit(benchmark::kMillisecond);

}
