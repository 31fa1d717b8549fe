/*
 * Checks each frame for the double tap that changes the stage, then matches the menu to stage and
 * world state.
 */
#include "ui/dev/dev_menu.h"
#include "app/game/game_manager.h"
#include "services/input_controller.h"

static const Register<DevMenu> registered("DevMenu");

void DevMenu::Describe(Fields& fields) { ENGINE_FIELDS(BoardMenu); }

void DevMenu::OnCreated() {
    if (BoardMenu) BoardMenu->SetActive(*DebugStage == DEBUG_FPSANDBOARD);
}

void DevMenu::OnUpdate() {
    bool isOnBoard = GameManager->GetWorldStateName() == "StateBoard";
    auto& touch = *InputController::Now;
    // Positions are shares of the screen, with y growing upwards. Off the board the stages go 0,
    // 2, 0, as 1 is skipped.
    if (touch.DoubleTap && touch.DoubleTapPos.x < 0.2f && touch.DoubleTapPos.y > 0.8f) {
        *DebugStage = (*DebugStage + 1) % 3;
        // Elsewhere there is nothing to show of the board.
        if (*DebugStage == DEBUG_FPSANDBOARD && !isOnBoard) *DebugStage = DEBUG_BOTHOFF;
    }
    bool isShown = isOnBoard && *DebugStage == DEBUG_FPSANDBOARD;
    if (BoardMenu && BoardMenu->Active() != isShown) BoardMenu->SetActive(isShown);
}
