#pragma once
#include "app/game/game_manager.h"
#include "core/flow/fsm.h"

// Steps of the flows between title, world and level whose part of the game does not exist yet. They stand in their
// place in the chains and end at once.
struct EmptyStep : FSMBase {
    void OnEnter() override { ExitState(); }
};

// After a level.
struct ActionRazirevizezEventBanner : EmptyStep {};
struct ActionRazirevizezEventRewards : EmptyStep {};
struct ActionRazirevizezEventPostgame : EmptyStep {};

// The small bar that tells of downloads may show itself from now on.
struct ActionEnableProgressBar : FSMBase {
    void OnEnter() override;
};
