#pragma once
#include "app/game/game_manager.h"
#include "core/flow/fsm.h"

// The small bar that tells of downloads may show itself from now on.
struct ActionEnableProgressBar : FSMBase {
    void OnEnter() override;
};
