#pragma once
#include "core/engine.h"
#include "engine/base/scheduler.h"
#include <functional>

class BoardModel;
class InGameModel;
class LevelDefinition;

// The way to the level in play, for all that stands around it. Each answers none while there is no such thing. The
// rules ask their own board instead, and what shows the level is found by board/view/board_scene.h.
namespace BoardUtil {
::BoardModel* BoardModel();
::InGameModel* InGameModel();

// Owns all delayed steps of the board.
Ref<SceneObject> BoardRoot();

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
float GetGravity();
float GetGameBoardSpeed();
bool IsInfinitePath();
const LevelDefinition* GetLevelDef();

// Whether it has several areas.
bool IsLargeBoard();
}
