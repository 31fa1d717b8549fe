#pragma once
#include "core/engine.h"

// The steps of a level from its loading to the first move.
ENGINE_ENUM(BoardStartupState, WAIT_DEPENDENCIES, LOAD_AND_POPULATE, FINISH_LOADING, PREVIEW_BOARD, GOALS_BANNER,
            PRE_TUTORIAL, WAIT_SETTLE, PRE_GAME_GIFTS, WIN_STREAK_EVENT, SHOW_TUTORIAL, POST_TUTORIAL, PLAY_BOARD)

// Leads a level through its start, one step after the other. A step begins with its action, and ends when somebody calls
// AdvanceState: this component, which looks each frame at what it waits for, a delayed call, or the part of the game
// that has finished its own share, such as the view of the board or the banner with the goals.
//     if (panels.empty()) BoardStartupManager::AdvanceState();
// The next action runs inside that call. The state outlives the level; the next level begins anew.
class BoardStartupManager : public Component {
public:
    // Does nothing once the level is played, and while a level is being made.
    static void AdvanceState();
    static BoardStartupState GetState();
    static bool IsPlayable() { return GetState() == BoardStartupState::PLAY_BOARD; }

    void OnCreated() override;

protected:
    // Each step begins here: see LevelStart (board/screens/level_start.h).
    virtual void Enter(BoardStartupState state) = 0;

private:
    // When the level began to load, in seconds of real time.
    double _loadStart = 0;
};
