// The colours that the player has chosen for the board.
#include "app/game/game_manager.h"
#include "app/player/player_settings.h"
#include "engine/render/material.h"

void GameFlow::InitColorBlind() {
    int mode = PlayerState::ColorBlindMode();
    engine::GlobalValues->SetKeyword("COLOR_BLIND_PROTANOPIA", mode == 1);
    engine::GlobalValues->SetKeyword("COLOR_BLIND_DEUTERANOPIA", mode == 2);
}
