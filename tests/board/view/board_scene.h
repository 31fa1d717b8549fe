/*
 * Gives tests of views a board built from the templates, with a clock that is stepped by hand. The
 * constructor makes the root, the resource manager and the particle manager. Show hangs a
 * BoardView below that root and fills it, and ViewAt reads from it, so Show has to come first;
 * Spawn needs just the manager.
 */
#pragma once
#include "board/level/board_util.h"
#include "board/model/board_config.h"
#include "board/model/game_resource_manager.h"
#include "board/view/board_view.h"
#include "board/view/tile_view.h"
#include "tests/engine/base/log_lines.h"
#include "tests/engine/platform/folders.h"
#include "tests/support/drawn_board.h"

// A board with its views, without a level around it. No display is needed.
class BoardSceneTest : public FolderTest {
protected:
    BoardSceneTest() {
        // Steps of time and a fixed seed make a run repeat, so tests can name exact moments.
        engine::Time->SetStepped(true);
        engine::Random->Seed(1);
        root = SceneObject::Make("BoardRoot");
        manager = engine::Instantiate(Load("Board/GameResources"), root)->Find<GameResourceManager>();
        engine::Instantiate(Load("Board/ParticleManager"), root);
        engine::RunFrames(2);
    }
    static std::shared_ptr<Template> Load(const char* path) { return engine::Resources->Load<Template>(path); }

    void Show(std::shared_ptr<BoardModel> shown) {
        board = std::move(shown);
        board->SetTopState(BoardModel::TopBoardState::PLAYABLE);
        view = root->AddChild("Board")->Add<BoardView>();
        view->InitFromBoardModel(*board);
        // Tiles are made from the model and pieces are put on tiles, hence this order.
        view->SetupTiles();
        view->PopulateBoard();
    }
    Ref<BlockView> ViewAt(int x, int y, int layer = 0) { return view->GetTile(x, y, true)->GetBlockForLayer(layer); }

    // A view of its own, on no cell.
    Ref<BlockView> Spawn(BlockModel& block) {
        auto made = manager->SpawnGameObjectWithModel(block)->Find<BlockView>();
        made->InitFromBlockModel(block);
        return made;
    }

    Ref<SceneObject> root;
    Ref<GameResourceManager> manager;
    std::shared_ptr<BoardModel> board;
    Ref<BoardView> view;
};
