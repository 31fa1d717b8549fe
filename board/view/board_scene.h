#pragma once
#include "core/engine.h"
#include <string_view>

class AnimalBoosterMeter;
class AnimalHiRes;
class BoardBackgroundController;
class BoardCameraLocal;
class BoardView;
class CameraShake;
class InGameMenuController;
class InGameView;
namespace engine {
enum class MaskMode;
}

// What stands on the screen of the level in play. Each part is none while it isn't there. The cameras stand in
// core/util/board_cameras.h.
namespace BoardScene {
::BoardView* BoardView();
::InGameView* InGameView();
InGameMenuController* MenuController();
AnimalBoosterMeter* RoarburstMeter();
AnimalHiRes* Animal();
BoardBackgroundController* BoardBackground();
::BoardCameraLocal* BoardCameraLocal();
CameraShake* BoardCameraShake();

// It is named "Board", and made when there is none.
Ref<SceneObject> GameBoard();
void SetGameBoard(Ref<SceneObject> board);

Vector3 TileCoordToScreenCoord(float x, float y, bool toUICamera);
float GetSpriteLayerOffset(std::string_view layer);

// On a large board a mask hides what lies outside the area.
engine::MaskMode GetSpriteMaskInteraction(engine::MaskMode wanted);

// Where collected pieces fly to.
Vector3 GetGoalPos();
}
