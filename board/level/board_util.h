#pragma once
#include "core/engine.h"
#include "engine/base/scheduler.h"
#include <functional>
#include <memory>
#include <string_view>

class AnimalBoosterMeter;
class AnimalHiRes;
class BoardBackgroundController;
class BoardCameraLocal;
class BoardModel;
class BoardView;
class CameraShake;
class InGameMenuController;
class InGameModel;
class InGameView;
class LevelDefinition;
namespace engine {
class Camera;
enum class MaskMode;
}

// The way to what belongs to the board of the level in play. Each answers none while there is no such thing, as in a
// level without views.
namespace BoardUtil {
::BoardModel* BoardModel();
::BoardView* BoardView();
::InGameView* InGameView();
::InGameModel* InGameModel();
InGameMenuController* MenuController();
AnimalBoosterMeter* RoarburstMeter();
// It is named "Board", and made when there is none.
Ref<SceneObject> GameBoard();
void SetGameBoard(Ref<SceneObject> board);
// Owns all delayed steps of the board.
Ref<SceneObject> BoardRoot();
engine::Camera* BoardCamera();
engine::Camera* BackCamera();
// Draws the menu around the board. It sees the same part of the world as the board's camera.
engine::Camera* UICamera();
::BoardCameraLocal* BoardCameraLocal();
CameraShake* BoardCameraShake();
AnimalHiRes* Animal();
BoardBackgroundController* BoardBackground();

void ClearRefs();
// The current one from now on, without a level. If the scene has no board its steps run on "BoardRoot_Temp".
void SetBoardModel(::BoardModel& board);
// The level in play, and its board with it.
void SetInGameModel(::InGameModel& level);

// A later step of a board, whose end it doesn't outlive. It is dropped with the root, too.
template <class F> engine::Tween After(::BoardModel& board, float seconds, F step) {
    auto root = BoardRoot();
    if (!root) return {};
    return engine::After(Ref<::BoardModel>(board), seconds, [root, step]() mutable {
        if (root) step();
    });
}

// These go through the current board row by row.
void ForAllActive(const std::function<void(int x, int y)>& call);
void ForAll(const std::function<void(int x, int y)>& call);
Vector3 TileCoordToScreenCoord(float x, float y, bool toUICamera);
float GetSpriteLayerOffset(std::string_view layer);
float GetGravity();
// The board's delays are divided by it.
float GetGameBoardSpeed();
bool IsInfinitePath();
const LevelDefinition* GetLevelDef();
// It is empty without a level.
std::string GetLevelType();
// Where collected pieces fly to.
Vector3 GetGoalPos();
// Whether it has several areas.
bool IsLargeBoard();
// On a large board a mask hides what lies outside the area.
engine::MaskMode GetSpriteMaskInteraction(engine::MaskMode wanted);
}
