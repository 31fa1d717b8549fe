#include "board/level/board_util.h"
#include "board/level/in_game_model.h"
#include "board/model/board_config.h"
#include "board/model/board_game.h"
#include "core/constants/object_names.h"
#include "engine/base/registry.h"
#include "engine/render/camera.h"
#include "engine/render/renderer.h"
#include <map>

namespace {
struct Found {
    Ref<::BoardModel> board;
    Ref<::InGameModel> level;
    Ref<SceneObject> gameBoard, root;
    Vector3 goal;
    // By their class.
    std::map<std::string_view, Ref<Component>> named;
};
constinit Global<Found> found;

Ref<SceneObject> ObjectNamed(Ref<SceneObject>& kept, std::string_view name) {
    if (!kept) kept = engine::FindObject(name, Hidden::Include);
    return kept;
}

// The component of a class that this library knows by name only: on an object of a given name, or the first anywhere.
template <class T> T* Named(std::string_view className, std::string_view objectName = {}) {
    auto& kept = found->named[className];
    if (!kept || kept->Doomed()) {
        kept = nullptr;
        auto* type = engine::Type::Find(className);
        auto object = type && !objectName.empty() ? engine::FindObject(objectName, Hidden::Include) : nullptr;
        if (!type || (!objectName.empty() && !object)) return nullptr;
        for (auto& component : object ? object->Components() : engine::FindComponents<Component>(Hidden::Include))
            if (component->GetType().Is(type->Info())) {
                kept = component;
                break;
            }
    }
    return static_cast<T*>(dynamic_cast<void*>(kept.Get()));
}
engine::Camera* CameraOf(std::string_view objectName) {
    auto object = engine::FindObject(objectName, Hidden::Include);
    return object ? object->Find<engine::Camera>().Get() : nullptr;
}
}

// ---------------------------------------------------------------------- What belongs to the board

BoardModel* BoardUtil::BoardModel() { return found->board.Get(); }
InGameModel* BoardUtil::InGameModel() { return found->level.Get(); }
BoardView* BoardUtil::BoardView() { return Named<::BoardView>("BoardView"); }
InGameView* BoardUtil::InGameView() { return Named<::InGameView>("InGameView"); }
InGameMenuController* BoardUtil::MenuController() { return Named<InGameMenuController>("InGameMenuController"); }
AnimalBoosterMeter* BoardUtil::RoarburstMeter() { return Named<AnimalBoosterMeter>("AnimalBoosterMeter"); }
BoardCameraLocal* BoardUtil::BoardCameraLocal() {
    return Named<::BoardCameraLocal>("BoardCameraLocal", "BoardCameraLocal");
}
CameraShake* BoardUtil::BoardCameraShake() { return Named<CameraShake>("CameraShake", GameConst::UO_BOARDCAMERA); }
AnimalHiRes* BoardUtil::Animal() { return Named<AnimalHiRes>("AnimalHiRes", "BoardAnimal"); }
BoardBackgroundController* BoardUtil::BoardBackground() {
    return Named<BoardBackgroundController>("BoardBackgroundController", "BoardBackground");
}
engine::Camera* BoardUtil::BoardCamera() { return CameraOf(GameConst::UO_BOARDCAMERA); }
engine::Camera* BoardUtil::UICamera() { return CameraOf(GameConst::UO_UICAMERA); }
engine::Camera* BoardUtil::BackCamera() { return CameraOf(GameConst::UO_BACKBOARDCAMERA); }

Ref<SceneObject> BoardUtil::GameBoard() {
    if (!ObjectNamed(found->gameBoard, "Board")) found->gameBoard = SceneObject::Make("Board");
    return found->gameBoard;
}
void BoardUtil::SetGameBoard(Ref<SceneObject> board) { found->gameBoard = board; }
Ref<SceneObject> BoardUtil::BoardRoot() { return ObjectNamed(found->root, "BoardRoot"); }

void BoardUtil::ClearRefs() {
    auto goal = found->goal;
    *found = {};
    found->goal = goal;
}

void BoardUtil::SetBoardModel(::BoardModel& board) {
    ClearRefs();
    found->board = board;
    if (BoardRoot() || ObjectNamed(found->root, "BoardRoot_Temp")) return;
    found->root = SceneObject::Make("BoardRoot_Temp");
}
void BoardUtil::SetInGameModel(::InGameModel& level) {
    if (found->board.Get() != level.MyBoardModel.get()) SetBoardModel(*level.MyBoardModel);
    found->level = level;
}

// ---------------------------------------------------------------------- Cells

// The callback may change the area, or the board.
void BoardUtil::ForAllActive(const std::function<void(int x, int y)>& call) {
    auto* board = BoardModel();
    for (int y = board ? board->ActiveMinY : 0; (board = BoardModel()) && y < board->ActiveMaxY; y++)
        for (int x = board->ActiveMinX; (board = BoardModel()) && x < board->ActiveMaxX; x++) call(x, y);
}
void BoardUtil::ForAll(const std::function<void(int x, int y)>& call) {
    ::BoardModel* board;
    for (int y = 0; (board = BoardModel()) && y < board->TileHeight; y++)
        for (int x = 0; (board = BoardModel()) && x < board->TileWidth; x++) call(x, y);
}

Vector3 BoardUtil::TileCoordToScreenCoord(float x, float y, bool toUICamera) {
    auto board = GameBoard();
    if (!board) return {};
    Vector3 world = board->Position() + Vector3(x, y, 0);
    if (auto* camera = BoardCamera()) {
        Vector3 screen = camera->WorldToScreen(world);
        auto* ui = toUICamera ? UICamera() : nullptr;
        return ui ? ui->ScreenToWorld(screen) - Vector3(0, 0, 1) : screen;
    }
    auto* main = CameraOf(GameConst::EDITOR_CAMERA);
    return main ? main->WorldToScreen(world) : Vector3(world.x, world.y, 0);
}

float BoardUtil::GetSpriteLayerOffset(std::string_view layer) {
    constexpr std::string_view names[] = {"Background",    "GamePieceLast", "GamePieceUnder", "GamePiece",
                                          "GamePieceOver", "Foreground",    "Foreground2",    "Booster"};
    auto place = std::find(std::begin(names), std::end(names), layer);
    return place == std::end(names) ? 0 : -2.5f * float(place - names);
}

// ---------------------------------------------------------------------- The level

float BoardUtil::GetGravity() { return BoardConfig::instance().Gravity * GetGameBoardSpeed(); }
float BoardUtil::GetGameBoardSpeed() {
    auto* board = BoardModel();
    auto& config = BoardConfig::instance();
    bool fast = (board && board->TopState() == ::BoardModel::TopBoardState::GAMEOVER) || IsInfinitePath() ||
                IBoardGame::Get().FastGameplay();
    return std::max(0.1f, fast ? config.FastCascadeSpeed : config.CascadeSpeed);
}
const LevelDefinition* BoardUtil::GetLevelDef() {
    auto* level = InGameModel();
    return level ? level->MyLevelDefinition.get() : nullptr;
}
bool BoardUtil::IsInfinitePath() {
    auto* level = GetLevelDef();
    return level && level->InfinitePath;
}
std::string BoardUtil::GetLevelType() {
    auto* level = GetLevelDef();
    return level ? level->GetLevelType() : "";
}
bool BoardUtil::IsLargeBoard() {
    auto* level = InGameModel();
    return level && level->IsLargeBoard();
}
engine::MaskMode BoardUtil::GetSpriteMaskInteraction(engine::MaskMode wanted) {
    return IsLargeBoard() && !IBoardGame::Get().IsLevelEditorActive() ? wanted : engine::MaskMode::None;
}
Vector3 BoardUtil::GetGoalPos() {
    if (found->goal == Vector3()) found->goal = IBoardGame::Get().GoalImagePosition();
    return found->goal;
}
