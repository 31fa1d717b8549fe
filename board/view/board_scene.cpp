/*
 * Finds the parts of the board's scene for code that has no handle to them, and converts between
 * cells, the world and the screen. Most parts are searched anew by name or type at each call, and
 * are null if they aren't there. The board object and the frame of its area are remembered in one
 * shared state instead.
 */
#include "board/view/board_scene.h"
#include "animals/animal_base.h"
#include "board/level/board_util.h"
#include "board/model/board_game.h"
#include "board/view/board_background.h"
#include "board/view/board_camera_local.h"
#include "board/view/board_mask_view.h"
#include "board/view/board_view.h"
#include "core/constants/object_names.h"
#include "core/util/board_cameras.h"
#include "effects/camera_shake.h"
#include "engine/render/camera.h"
#include "engine/render/renderer.h"

namespace {
struct Known {
    Ref<SceneObject> board;
    BoardScene::AreaFrame frame;
};
constinit Global<Known> known;

template <class T> T* On(std::string_view objectName) {
    // Hidden objects count too, so a part is found while it is switched off.
    auto object = engine::FindObject(objectName, Hidden::Include);
    return object ? object->Find<T>().Get() : nullptr;
}
}

// ---------------------------------------------------------------------- Its parts

BoardView* BoardScene::BoardView() { return engine::FindComponent<::BoardView>(Hidden::Include).Get(); }
AnimalBase* BoardScene::Animal() { return On<AnimalBase>("BoardAnimal"); }
BoardBackgroundController* BoardScene::BoardBackground() {
    return On<BoardBackgroundController>(GameConst::UO_BoardBackground);
}
BoardCameraLocal* BoardScene::BoardCameraLocal() { return On<::BoardCameraLocal>(GameConst::UO_BoardCameraMove); }
CameraShake* BoardScene::BoardCameraShake() { return On<CameraShake>(GameConst::UO_BOARDCAMERA); }

Ref<SceneObject> BoardScene::GameBoard() {
    auto& board = known->board;
    // The handle is empty at first and after its object is destroyed. Then the scene is searched,
    // and a new object is made only if that finds none, so that there aren't two boards.
    if (!board) board = engine::FindObject(GameConst::UO_GAMEBOARD, Hidden::Include);
    if (!board) board = SceneObject::Make(GameConst::UO_GAMEBOARD);
    return board;
}
void BoardScene::SetGameBoard(Ref<SceneObject> board) { known->board = board; }

BoardScene::AreaFrame BoardScene::Frame() { return known->frame; }
void BoardScene::SetFrame(const AreaFrame& frame) { known->frame = frame; }

// ---------------------------------------------------------------------- Places and layers

Vector3 BoardScene::PlaceForArea(Vector2Int size, Vector2Int lowest) {
    // Taking off the lowest cell puts an area in the same place wherever it begins. With 8 columns
    // from 0 on, x is -2 - 0 - 1 = -3; with 8 from column 2 on it is -5, and column 2 lies at -3
    // again.
    return {float(size.x - 4) * -0.5f - float(lowest.x) - 1, float(size.y - 1) * -0.5f - float(lowest.y) + Height, 0};
}

Vector3 BoardScene::TileCoordToScreenCoord(float x, float y, bool toUICamera) {
    auto board = GameBoard();
    if (!board) return {};
    Vector3 world = board->Position() + Vector3(x, y, 0);
    if (auto* camera = BoardCameras::Board()) {
        Vector3 screen = camera->WorldToScreen(world);
        auto* ui = toUICamera ? BoardCameras::UI() : nullptr;
        // With the camera of the interface the result is a place in its world, one unit lower in
        // z. Otherwise it is a point on the screen.
        return ui ? ui->ScreenToWorld(screen) - Vector3(0, 0, 1) : screen;
    }
    auto* main = On<engine::Camera>(GameConst::EDITOR_CAMERA);
    // Without any camera the place in the world comes back, with its depth set to 0.
    return main ? main->WorldToScreen(world) : Vector3(world.x, world.y, 0);
}

float BoardScene::GetSpriteLayerOffset(std::string_view layer) {
    constexpr std::string_view names[] = {"Background",    "GamePieceLast", "GamePieceUnder", "GamePiece",
                                          "GamePieceOver", "Foreground",    "Foreground2",    "Booster"};
    auto place = std::find(std::begin(names), std::end(names), layer);
    // Each layer lies 2.5 before the last: "Foreground" has index 5 and gets -12.5. An unknown
    // layer gets 0, like "Background".
    return place == std::end(names) ? 0 : -2.5f * float(place - names);
}

engine::MaskMode BoardScene::GetSpriteMaskInteraction(engine::MaskMode wanted) {
    // Only large boards have a mask to obey, and the level editor shows everything.
    return BoardUtil::IsLargeBoard() && !IBoardGame::Get().IsLevelEditorActive() ? wanted : engine::MaskMode::None;
}
Vector3 BoardScene::GetGoalPos(BlockTypes goal) { return IBoardGame::Get().GoalImagePosition(goal); }
