/*
 * Loads levels one after the other into the board scene and saves a picture of each. GenerateShots
 * stores the list and changes global settings, and loadNextLevel starts a scene. OnUpdate then
 * waits until the board is at rest or the time is up, and TakePicture saves the file and either
 * loads the next level or goes back to the editor. The settings are shared with the whole game, so
 * each way out must pass through End, which resets them.
 */
#include "tools/editors/delta/screenshot_director.h"
#include "app/config/local_config.h"
#include "app/game/game_manager.h"
#include "board/level/board_util.h"
#include "board/rules/areas/starting_colors.h"
#include "board/rules/board_model.h"
#include "board/screens/in_game_root.h"
#include "board/screens/in_game_view.h"
#include "board/view/board_background.h"
#include "board/view/board_mask_view.h"
#include "board/view/board_scene.h"
#include "board/view/board_view.h"
#include "board/view/tile_view.h"
#include "core/util/board_cameras.h"
#include "engine/base/random.h"
#include "engine/platform/files.h"
#include "engine/platform/services.h"
#include "engine/render/camera.h"
#include "engine/render/photo.h"
#include "engine/scene/scenes.h"
#include "services/service_factory.h"
#include "tools/devtools/cheat_console.h"
#include "tools/editors/level/editor_util.h"
#include "tools/editors/playtest/test_board.h"

static const Register<ScreenshotDirector> registered("ScreenshotDirector");
static const DefaultService<IScreenshotDirector, ScreenshotDirector> usual("ScreenshotDirector");

using TopState = BoardModel::TopBoardState;

// Also compared with the running scene in OnUpdate, which ends the run if the names differ.
static constexpr auto BOARD_SCENE = "TestGameBoardScene";

void ScreenshotDirector::Describe(Fields& fields) {
    fields("OpenScreenshotsFolder", &ScreenshotDirector::OpenScreenshotsFolder);
    fields("createScreenshotsFolder", &ScreenshotDirector::createScreenshotsFolder);
}

// ---------------------------------------------------------------------- Files

std::string ScreenshotDirector::getPath() { return engine::Files->Temporary() + "/Screenshots/"; }
void ScreenshotDirector::createScreenshotsFolder() { LevelEditorUtil::RecreateFolder(getPath()); }
void ScreenshotDirector::OpenScreenshotsFolder() { engine::Services->Browser->Open(getPath()); }

std::string ScreenshotDirector::getNextFileName(const std::string& path) {
    auto dot = path.rfind('.');
    std::string free = path;
    // The number is always put into the original path: "a.png", then "a(1).png", then "a(2).png".
    // The path needs a dot, or substr throws as soon as the name is taken.
    for (int number = 1; engine::Files->Exists(free); number++)
        free = path.substr(0, dot) + "(" + std::to_string(number) + ")" + path.substr(dot);
    return free;
}

// ---------------------------------------------------------------------- From level to level

void ScreenshotDirector::GenerateShots(std::vector<ScreenshotLevel> levels) {
    // Must come first: loadNextLevel reads the first entry unchecked, and the pictures of an
    // earlier run would be deleted for nothing.
    if (levels.empty()) return;
    createScreenshotsFolder();
    _levels = std::move(levels);
    _currentLevel = 0;
    _isRunning = true;
    // Taken before loadNextLevel sets its own seed, so that End can put back the former state.
    _chanceBefore = engine::Random->State();
    // Levels that differ in a cell shall differ in that cell alone.
    *StartingColors::GoByCell = true;
    // What is explained would cover the board.
    _skippedTutorials = std::exchange(LocalConfig::instance()->SkipFTUE, true);
    // Clouds of later areas would wait for their show.
    GameManager->IsReplay = true;
    loadNextLevel();
}

void ScreenshotDirector::loadNextLevel() {
    constexpr std::uint64_t seed = 1;
    // Each level starts from the same seed, so that chance doesn't make the pictures before and
    // after differ.
    engine::Random->Seed(seed);
    auto& level = *_levels[_currentLevel].Level;
    InGameRoot::SetCurrentLevelSelection(std::make_shared<CachedLevel>(level.Name(), level.GetJson().value_or("")));
    GameManager->SetState(GameState::BOARD);
    // Must be noted before loading. OnUpdate does nothing until the number differs, and so never
    // takes the old scene for the new one.
    _sceneBefore = engine::SceneNumber();
    _loadStartTime = engine::Time->GameTime();
    _wasLoading = true;
    // Without the scene OnUpdate would wait forever, with the settings still changed.
    if (!engine::LoadScene(BOARD_SCENE)) End();
}

void ScreenshotDirector::End() {
    _isRunning = false;
    _levels.clear();
    *StartingColors::GoByCell = false;
    LocalConfig::instance()->SkipFTUE = _skippedTutorials;
    GameManager->IsReplay = false;
    engine::Random->SetState(_chanceBefore);
}

void ScreenshotDirector::OnUpdate() {
    // The first condition matters in normal play, when no pictures are wanted. The second lasts
    // until the new scene is there.
    if (!_isRunning || engine::SceneNumber() == _sceneBefore) return;
    // Somebody went back to the editor.
    if (engine::SceneName() != BOARD_SCENE) return End();
    // May still be null in the first frames of the scene, so each use below checks it.
    auto* board = BoardUtil::BoardModel();
    // The start of the level sets it free when all is in its place.
    if (board && std::exchange(_wasLoading, false)) board->SetTopState(TopState::UNPLAYABLE);
    for (auto cover : {"RevealPlane", "DebugPanel"})
        if (auto object = engine::FindObject(cover)) object->SetActive(false);
    if (board) fitLongLevel(*board);
    bool isReady =
        board && board->MyState() == BoardModel::BoardState::AWAITING_MOVE && board->TopState() != TopState::UNPLAYABLE;
    // A board that never comes to rest, or never appears, is photographed as it is after this
    // time, so one level can't hold up the others.
    bool isLate = engine::Time->GameTime() - _loadStartTime > SCREENSHOT_TIMEOUT_SECONDS;
    if (!isReady && !isLate) return;
    if (board) UncoverLongLevel(*board);
    CheatConsole::SetIsOpen(false);
    // Started once for each level: the routine goes on at the end of this frame, and there either
    // loadNextLevel or End makes OnUpdate wait again.
    Start(&ScreenshotDirector::TakePicture);
}

engine::Routine ScreenshotDirector::TakePicture() {
    // Only then is the frame drawn completely, with the covers gone and the camera in place.
    co_await engine::EndOfFrame();
    // A reference into the list that End clears, so it must not be used after that call.
    auto& shot = _levels[_currentLevel];
    auto path = getNextFileName(getPath() + shot.Level->Name() + shot.FileSuffix + ".png");
    // A picture that can't be saved is only logged, and the run goes on with the next level.
    if (!engine::SaveScreenshot(path)) Log::Error(this, "There is no picture to write to {0}", path);
    _currentLevel++;
    if (_currentLevel < _levels.size()) {
        loadNextLevel();
        co_return;
    }
    // Comes before the return, so the editor starts with the settings restored.
    End();
    auto bench = engine::FindObject("TestSceneManager");
    if (auto manager = bench ? bench->Find<TestBoardManager>() : nullptr) manager->ReturnToLevelEditor();
}

// ---------------------------------------------------------------------- Long boards

namespace {
// One direction is enough: 9 by 10 cells are long, 9 by 9 are not.
constexpr int isLong = 10;

// Where the corners of the board stand in the world: the middle of its first cell, and of its last.
struct Corners {
    Vector3 first, last, middle;
};
std::optional<Corners> CornersOf(const BoardModel& board) {
    int width = board.TileWidth, height = board.TileHeight;
    auto* view = BoardScene::BoardView();
    if (!view || width < 1 || height < 1 || (width < isLong && height < isLong)) return {};
    auto first = view->GetTile(0, 0, true), last = view->GetTile(width - 1, height - 1, true);
    // Halves are rounded down: with 10 columns this is column 5, half a cell beyond the true
    // middle.
    auto middle = view->GetTile(width / 2, height / 2, true);
    if (!first || !last || !middle) return {};
    return Corners{first->Object().Position(), last->Object().Position(), middle->Object().Position()};
}
}

void ScreenshotDirector::fitLongLevel(const BoardModel& board) {
    constexpr float roomAcross = 5, roomUp = 10, nearer = 100;
    auto* camera = BoardCameras::Board();
    auto* stage = InGameView::instance();
    auto corners = CornersOf(board);
    // Boards that aren't long have no corners here, so their camera stays as the game set it.
    if (!camera || !stage || !corners) return;
    stage->IsForceShowingAllTiles = true;
    auto size = corners->last - corners->first;
    // Size is half the height that the camera sees. With corners 8 apart across and 19 up, and an
    // aspect of 0.5, the width needs (8 + 5) / 0.5 = 26 and the height 19 + 10 = 29. The larger
    // counts, so the size is 14.5. As OnUpdate repeats this in every frame, it is computed from
    // the corners and never from the former size.
    camera->Size = std::max((size.x + roomAcross) / camera->Aspect(), size.y + roomUp) * 0.5f;
    camera->Object().SetPosition(corners->middle - Vector3(0, 0, nearer));
}

void ScreenshotDirector::UncoverLongLevel(const BoardModel& board) {
    auto corners = CornersOf(board);
    if (!corners) return;
    // The menu would lie over the ends.
    if (auto* menu = BoardCameras::UI()) menu->SetEnabled(false);
    // Needs the camera that fitLongLevel has set, so it comes after it.
    if (auto* background = BoardScene::BoardBackground()) background->ScaleToView();
    auto root = InGameRoot::instance();
    if (!BoardUtil::IsLargeBoard() || !root) return;
    // Only the first area would show.
    constexpr Vector3 cell(1, 1, 0);
    // The corners are middles of cells, so the mask begins one cell before the first and is two
    // larger. With cells one unit wide and middles from 0 to 9, it reaches from -1 to 10, half a
    // cell beyond the edges.
    if (root->BoardMask)
        root->BoardMask->CreateExternalBorderMask(corners->first - cell, corners->last - corners->first + cell * 2);
    if (root->ExternalBorderT) root->ExternalBorderT->SetActive(false);
}
