#pragma once
#include "core/constants/piece_kinds.h"
#include "core/engine.h"
#include "core/util/vector2_int.h"
#include <string_view>

class AnimalBase;
class BoardBackgroundController;
class BoardCameraLocal;
class BoardMaskView;
class BoardView;
class CameraShake;
namespace engine {
enum class MaskMode;
}

// What stands on the screen of the level in play, as far as the board's view knows it. Each part is none while it isn't
// there. What stands higher is found by its own class, such as InGameView::instance(). The cameras stand in
// core/util/board_cameras.h.
namespace BoardScene {
::BoardView* BoardView();

// The player's animal beside the board.
AnimalBase* Animal();
BoardBackgroundController* BoardBackground();
::BoardCameraLocal* BoardCameraLocal();
CameraShake* BoardCameraShake();

// It is named "Board", and made when there is none.
Ref<SceneObject> GameBoard();
void SetGameBoard(Ref<SceneObject> board);

// The frame around an area, and what covers the rest of a large board. The root of the level brings them.
struct AreaFrame {
    Ref<SceneObject> Border;
    Ref<BoardMaskView> Mask;
};
AreaFrame Frame();
void SetFrame(const AreaFrame& frame);

// All boards stand so far above the world that no other camera sees them.
constexpr float Height = 200;

// The middle of every area that is played.
constexpr Vector2 Middle{1, Height + 0.5f};

// Where the board has to stand so that an area lies there. Its lowest cell counts from that of the board.
Vector3 PlaceForArea(Vector2Int size, Vector2Int lowest = {0, 0});

Vector3 TileCoordToScreenCoord(float x, float y, bool toUICamera);
float GetSpriteLayerOffset(std::string_view layer);

// On a large board a mask hides what lies outside the area.
engine::MaskMode GetSpriteMaskInteraction(engine::MaskMode wanted);

// Where the level counts what it wants of that type, which is where it flies to.
Vector3 GetGoalPos(BlockTypes goal);
}
