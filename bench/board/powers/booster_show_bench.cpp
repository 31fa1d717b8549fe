/*
 * Measures a frame of the rainbow booster's show, both its update and the painting of its draw
 * lists. The scene is loaded and played until the board awaits a move, then red pieces are laid
 * out and the booster is applied. Measuring starts only when the charged pieces are there.
 */
#include "bench/engine/screen.h"
#include "board/level/board_util.h"
#include "board/model/game_resource_manager.h"
#include "board/rules/board_model.h"
#include "board/rules/boosters/boosters.h"
#include "board/view/board_scene.h"
#include "board/view/board_view.h"
#include "board/view/tile_view.h"
#include "engine/base/random.h"
#include "engine/base/work.h"
#include "engine/render/camera.h"
#include "engine/render/scene_painter.h"
#include "engine/scene/frame.h"
#include "engine/scene/scenes.h"

namespace {

// All that we do in a frame in which the rainbow's animal hops among 30 charged pieces, but for the graphics driver.
void RainbowShow(benchmark::State& state) {
    OpenScreen("content");
    engine::Random->Seed(37);
    engine::LoadScene("SpecialPieces");
    engine::RunFrames(3);
    auto* board = BoardUtil::BoardModel();
    engine::RunUntil([&] { return board->MyState() == BoardModel::BoardState::AWAITING_MOVE; }, 20);
    engine::RunSeconds(3);
    for (int i = 0; i < 30; i++) {
        // Every second cell, counted along rows of nine: i = 5 gives cell 10, which is x = 1 and y
        // = 1, and i = 29 gives x = 4 and y = 6.
        auto* tile = board->GetTile(i * 2 % 9, i * 2 / 9);
        tile->RemoveBlock();
        tile->AddBlock(NewBlock("red"));
        // The pieces were exchanged in the model directly, so the view of the tile is updated
        // here.
        BoardScene::BoardView()->GetTile(tile->X(), tile->Y(), true)->UpdateTileWithSwappableBlock();
    }
    board->Boosters.ApplyBoosterAt(*board->GetTile(0, 0), BoosterType::RAINBOW);
    std::vector<engine::Ref<engine::Camera>> cameras = engine::Camera::All();
    auto charged = [] { return engine::FindObjects("Charged(Clone)").size(); };
    engine::RunUntil([&] { return charged() >= 30; }, 9);
    engine::RunSeconds(5);
    engine::FinishWorkers();
    // Shows in the report how many charged pieces the measured frames began with.
    state.counters["charged"] = double(charged());
    // The frame itself draws nothing, since it is painted below.
    for (auto& camera : cameras) camera->SetEnabled(false);
    engine::ScenePainter painter;
    engine::DrawList list;
    for (auto _ : state) {
        engine::RunFrame(1.f / 60);
        for (auto& camera : cameras) {
            // The list begins anew for each camera, with that camera's own matrices.
            list.Begin(camera.Get(), camera->ProjectionMatrix() * camera->ViewMatrix(), {0, 0, 1280, 720});
            painter.Paint(list, camera.Get());
        }
    }
    CloseScreen();
}
BENCHMARK(RainbowShow)->Iterations(60)->Unit(benchmark::kMicrosecond);
}
