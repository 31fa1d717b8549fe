#include "board/level/level_player.h"
#include "board/model/game_resource_manager.h"
#include "board/view/block_view.h"
#include "board/view/board_view.h"
#include "engine/base/log.h"
#include "engine/base/random.h"
#include "engine/platform/files.h"
#include "engine/scene/frame.h"
#include "tests/support/source_dir.h"
#include <benchmark/benchmark.h>
#include <ctime>

namespace {

// Of this thread alone, so that other programs don't count.
double Milliseconds() {
    timespec time{};
    clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
    return double(time.tv_sec) * 1e3 + double(time.tv_nsec) / 1e6;
}

// Two hundred turns on an open board with six colours, with all their views, but undrawn. What counts is the worst
// frame, so that drawing has the rest of a sixtieth of a second, and that pieces come out of their pool.
void PlayTurnsWithViews(benchmark::State& state) {
    engine::ResetEngine();
    engine::Log->SetOutput(false);
    engine::Files->SetFolders(SourceDir("/content"), "", "");
    engine::Random->Seed(7);
    auto root = SceneObject::Make("BoardRoot");
    engine::Instantiate(engine::Resources->Load<Template>("Board/GameResources"), root);
    engine::Instantiate(engine::Resources->Load<Template>("Board/ParticleManager"), root);
    engine::RunFrames(2);
    auto level = LevelDefinition::FromJson(*engine::Files->Read(SourceDir("/tests/board/levels/open.json")));
    level->RewardScores[2] = 1'000'000'000;
    auto game = std::make_shared<InGameModel>();
    game->InitFromBoardModel(level->BoardModel, level);
    auto& board = *level->BoardModel;
    board.SetTopState(BoardModel::TopBoardState::PLAYABLE);
    auto view = root->AddChild("Board")->Add<BoardView>();
    view->InitFromBoardModel(board);
    view->SetupTiles();
    view->PopulateBoard();
    LevelPlayer player(*game, LevelPlayer::Style::HINT);
    int turns = 0;
    bool hasShuffled = false;
    player.TurnEndedEvent.Register(engine::Nobody, [&] { turns++; });
    board.ShuffleBoardEvent.Register(engine::Nobody, [&](auto*) { hasShuffled = true; });
    board.StartBoard();

    auto views = [] { return engine::FindComponents<BlockView>(engine::Hidden::Include).size(); };
    double worst = 0;
    std::size_t viewsBefore = 0;
    for (auto _ : state)
        while (turns < 200) {
            if (turns == 100 && !viewsBefore) viewsBefore = views();
            hasShuffled = false;
            double start = Milliseconds();
            engine::RunFrame(1 / 60.f);
            if (turns > 0 && !hasShuffled) worst = std::max(worst, Milliseconds() - start);
        }
    state.counters["worst frame in ms"] = worst;
    state.counters["new views in 100 turns"] = double(views() - viewsBefore);
    engine::ResetEngine();
}
BENCHMARK(PlayTurnsWithViews)->Iterations(1)->Unit(benchmark::kMillisecond);
}
