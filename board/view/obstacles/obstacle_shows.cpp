/*
 * Plays a list of short shows, one after another, on a board that is already there. OnStart adds
 * to the model what the shows need, fills the view again and then makes the list. Next begins a
 * show and sets the timer for the one after it, until the list is at its end. The shows share one
 * board, so what one of them changes is still there for the next.
 */
#include "board/view/obstacles/obstacle_shows.h"
#include "board/level/spawner_model.h"
#include "board/model/board_game.h"
#include "board/model/game_resource_manager.h"
#include "board/obstacles/collectibles.h"
#include "board/obstacles/hippo_mode.h"
#include "board/obstacles/popsicles.h"
#include "board/obstacles/web_builders.h"
#include "board/view/board_view.h"
#include "board/view/obstacles/popsicle_view.h"
#include "board/view/shows/companion_path.h"
#include "board/view/shows/nice_spawns.h"
#include "board/view/tile_view.h"
#include "engine/render/text/label.h"

static const Register<ObstacleShows> registered("ObstacleShows");

void ObstacleShows::Describe(Fields& fields) { ENGINE_FIELDS(Title); }

namespace {
// Some things are seen only while a level is made.
struct Editor : IBoardGame {
    // Set for the show of the cloud's way, and left in place until this component is destroyed.
    bool IsLevelEditorActive() const override { return true; }
};

// What the sheet can't name: hidden eggs, spawners with favours, the places of animals, and the way of a cloud.
void Furnish(BoardModel& board) {
    auto animals = std::make_shared<HippoModeManager>();
    HippoModeAnimalManager hippos(BlockTypes::HIPPO, 1, 1);
    hippos.NumberedSpawnerMode = true;
    hippos.AddAnimalSpawn({{1, 1}, BlockTypes::HIPPO, Direction::DOWN});
    hippos.AddAnimalSpawn({{7, 1}, BlockTypes::HIPPO, Direction::LEFT});
    animals->AddAnimalManager(hippos);
    board.HippoModeMgr = animals;
    board.WebBuilders.ObstacleCarrierPath = {{3, 0}, {4, 0}, {5, 0}, {5, 1}, {5, 2}};
    board.ForAllTiles([&](TileModel& tile) {
        // Gold goes under what spreads, so that there is a hidden goal to hint at.
        auto* cover = tile.ContainerBlock();
        if (cover && cover->Type() == BlockTypes::SPREADABLE) tile.SetGold(std::make_shared<GoldModel>(true));
        // Spawners go to the top row alone, and every third column is left out: of nine columns,
        // 0, 1, 3, 4, 6 and 7 get one.
        if (tile.Y() + 1 < board.TileHeight || tile.X() % 3 == 2) return;
        auto spawner = std::make_shared<SpawnerModel>();
        spawner->AddPassiveSpawn(BlockTypes::ROCKET);
        tile.SetSpawnerTop(spawner);
    });
}
}

void ObstacleShows::OnStart() {
    // The board view must exist below this object by now. Without it no show is made.
    _view = Object().FindBelow<BoardView>();
    if (!_view) return;
    Furnish(*_view->MyBoardModel());
    // The model was changed after the view was first filled, so the view is filled again.
    _view->PopulateBoard();
    _shows = MakeShows();
    Next();
}
// The board game is set for the whole program, so the Editor would otherwise outlive this
// component.
void ObstacleShows::OnDestroyed() { IBoardGame::Set(nullptr); }

std::vector<ObstacleShows::Show> ObstacleShows::MakeShows() {
    // Two of the shows keep this reference, so the model has to live as long as they can be begun.
    auto& board = *_view->MyBoardModel();
    return {{"Hidden goals", 3.5f, [this] { _view->CompanionPath.HighlightGoal(3, 0, true); }},
            {"Favours that will come", 3.5f, [this] { _view->NiceSpawns.ShowNiceSpawnEffect(); }},
            {"They have come", 1.5f, [&board] { board.NiceSpawnQueueClearedEvent.Invoke(); }},
            {"A snail hatches", 1.5f,
             [&board] {
                 auto* cell = board.GetTile(3, 1);
                 // The block is put on the cell before the event is raised, so that those who hear
                 // it find it there.
                 cell->AddBlock(NewBlock("spider"));
                 board.CarrierHatchEvent.Invoke(cell);
             }},
            {"A bird comes out of the ice", 3.5f, [this] { FreeBird(); }},
            {"Where animals emerge", 2.5f, [this] { _view->DrawHippoSpawners(); }},
            {"The way of a cloud", 2.5f,
             [this] {
                 IBoardGame::Set(std::make_shared<Editor>());
                 _view->DrawObstacleCarrierPath();
             }},
            {"Layer by layer", 5, [this] { StepThroughLayers(); }}};
}

void ObstacleShows::Next() {
    if (_next >= _shows.size()) return;
    // _next moves on before the show begins. The reference stays good because the list isn't
    // changed once it is made.
    auto& show = _shows[_next++];
    if (Title) Title->SetText(show.title);
    show.begin();
    // The time runs from the beginning of the show and doesn't wait for its animations.
    After(show.seconds, [this] { Next(); });
}

void ObstacleShows::StepThroughLayers() {
    constexpr float pause = 0.5f;
    _view->ToggleVisibleLayers(true);
    // Sets its own next call while the index is below 9, and so ends by itself. Ten calls half a
    // second apart would take 4.5 seconds, which fits into the five of this show.
    if (_view->GetVisibleLayerIndex() < 9) After(pause, [this] { StepThroughLayers(); });
}

void ObstacleShows::FreeBird() {
    _view->ForAllTiles(
        [](TileView& tile) {
            auto toy = tile.GetBlockForLayer(TileModel::POPSICLE_LAYER);
            // Tiles without a popsicle give null here. A popsicle that has its bird already is
            // left alone.
            auto* popsicle = dynamic_cast<PopsicleView*>(toy.Get());
            if (!popsicle || popsicle->MyCreature) return;
            // The bird has to be there before Collect: the view then frees it, where it would
            // otherwise send the toy itself to the goal.
            popsicle->AnimalLoaded(engine::Instantiate("Board/Creatures/Bird"));
            popsicle->MyPopsicleModel()->Collect();
        },
        true);
}
