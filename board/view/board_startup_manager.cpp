/*
 * Moves a level's start forward by one step per call, and runs the action of the step it reaches.
 * The step and the component in charge are shared by all callers; a new component begins again at
 * the first step.
 */
#include "board/view/board_startup_manager.h"
#include "board/model/board_game.h"
#include "core/log/log.h"
#include <cmath>

static constinit Global<Ref<BoardStartupManager>> current;
static constinit Global<BoardStartupState> currentState;

BoardStartupState BoardStartupManager::GetState() { return *currentState; }

void BoardStartupManager::OnCreated() {
    *current = this;
    *currentState = BoardStartupState::WAIT_DEPENDENCIES;
    _loadStart = engine::Time->RealTime();
}

void BoardStartupManager::AdvanceState() {
    // Boards without a start, such as those of the editor, are led by whoever shows them.
    if (!*current || IBoardGame::Get().IsLevelEditorActive() || IsPlayable()) return;
    *currentState = BoardStartupState(int(*currentState) + 1);
    double seconds = engine::Time->RealTime() - (*current)->_loadStart;
    Log::Info(current->Get(), "{0} after {1} s", engine::NameOf(*currentState), std::round(seconds * 100) / 100);
    (*current)->Enter(*currentState);
}
