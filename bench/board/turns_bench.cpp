#include "board/level/level_player.h"
#include "board/model/game_resource_manager.h"
#include "board/rules/areas/starting_colors.h"
#include "engine/base/log.h"
#include "engine/base/random.h"
#include "engine/platform/files.h"
#include "engine/scene/frame.h"
#include "tests/support/allocations.h"
#include <benchmark/benchmark.h>

namespace {

std::shared_ptr<LevelDefinition> StartLevel(const std::string& name) {
    engine::ResetEngine();
    engine::Log->SetOutput(false);
    engine::Files->SetFolders(SOURCE_DIR "/content", "", "");
    GameResourceManager::Load();
    engine::Random->Seed(7);
    return LevelDefinition::FromJson(*engine::Files->Read(SOURCE_DIR "/tests/board/levels/" + name + ".json"));
}

// On an open board with six equal colours. A turn is everything from the search for a move until the board has settled.
void PlayTurnsByHint(benchmark::State& state) {
    auto level = StartLevel("open");
    level->RewardScores[2] = 1'000'000'000;
    LevelPlayer player(level, LevelPlayer::Style::HINT);
    bool ended = false;
    player.TurnEndedEvent.Register(engine::Nobody, [&] { ended = true; });
    auto turn = [&] {
        for (ended = false; !ended;)
            if (!player.Playing() || !engine::Schedule->JumpToNext()) return false;
        return true;
    };
    for (int i = 0; i < 100; i++) turn();

    std::int64_t allocated = allocations::Count(), searches = player.Board().Searches();
    for (auto _ : state)
        if (!turn()) return state.SkipWithError("the level has ended");
    auto perTurn = benchmark::Counter::kAvgIterations;
    state.counters["allocations"] = {double(allocations::Count() - allocated), perTurn};
    state.counters["searches"] = {double(player.Board().Searches() - searches), perTurn};
    state.counters["turns"] = {double(state.iterations()), benchmark::Counter::kIsRate};
}
BENCHMARK(PlayTurnsByHint)->Iterations(20'000)->Unit(benchmark::kMicrosecond);

// Ten thousand attempts in one frame.
void ShuffleWithoutHope(benchmark::State& state) {
    auto level = StartLevel("hopeless");
    for (auto _ : state) level->BoardModel->Shuffle();
}
BENCHMARK(ShuffleWithoutHope)->Iterations(1)->Unit(benchmark::kMillisecond);

// The largest board that a level may have, with 65,536 pieces that wait for a colour.
void ColourTheLargestBoard(benchmark::State& state) {
    StartLevel("open");
    for (auto _ : state) {
        auto board = std::make_shared<BoardModel>(256, 256);
        board->ForAllTiles([](TileModel& tile) { tile.AddBlock(NewBlock("any")); });
        board->StartingColors.ReplaceAnyBlocks(*LevelDefinition::DefaultColorRatios());
    }
}
BENCHMARK(ColourTheLargestBoard)->Iterations(1)->Unit(benchmark::kMillisecond);

}
