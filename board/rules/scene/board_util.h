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

// The way to what belongs to the board of the level in play. Each answers none while there is no such thing, as in a level without views.
namespace BoardUtil {
::BoardModel* BoardModel();
::BoardView* BoardView();
::InGameView* InGameView();
::InGameModel* InGameModel();
InGameMenuController* MenuController();
AnimalBoosterMeter* RoarburstMeter();
Ref<SceneObject> GameBoard(); // "Board"; made when there is none
void SetGameBoard(Ref<SceneObject> board);
Ref<SceneObject> BoardRoot(); // owns all delayed steps of the board
engine::Camera* BoardCamera();
engine::Camera* BackCamera();
::BoardCameraLocal* BoardCameraLocal();
CameraShake* BoardCameraShake();
AnimalHiRes* Animal();
BoardBackgroundController* BoardBackground();

void ClearRefs();
void SetBoardModel(::BoardModel& board);   // the current one from now on. Without a board in the scene its steps run on "BoardRoot_Temp"
void SetInGameModel(::InGameModel& level); // of a level without a view; a new board forgets it

// A later step of a board. It is dropped with the board, and with the root.
template <class F> engine::Tween After(::BoardModel& board, float seconds, F step) {
    auto root = BoardRoot();
    if (!root) return {};
    return engine::After(root, seconds, [board = Ref<::BoardModel>(board), step]() mutable {
        if (board) step();
    });
}

void ForAllActive(const std::function<void(int x, int y)>& call); // of the current board, row by row
void ForAll(const std::function<void(int x, int y)>& call);
Vector3 TileCoordToScreenCoord(float x, float y, bool toUICamera);
float GetSpriteLayerOffset(std::string_view layer);
float GetGravity();
float GetGameBoardSpeed(); // delays are divided by it
bool IsInfinitePath();
const LevelDefinition* GetLevelDef();
std::string GetLevelType();                                         // empty without a level
Vector3 GetGoalPos();                                               // where collected pieces fly to
bool IsLargeBoard();                                                // of several areas
engine::MaskMode GetSpriteMaskInteraction(engine::MaskMode wanted); // on a large board, whose mask hides what lies outside the area
}
