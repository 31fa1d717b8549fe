/*
 * Answers whether the world can be touched and whether a day can begin, from the game's state, the
 * camera, the menus and two state machines. The answers differ in how strict they are: IsWorldIdle
 * refuses while there are tutorials, while IsInteractive lets a playing one pass. It is registered
 * as the default service for IWorldTouch.
 */
#include "app/game/world_touch.h"
#include "app/game/developer_console.h"
#include "app/game/game_manager.h"
#include "core/constants/menus.h"
#include "services/input_controller.h"
#include "services/service_factory.h"
#include "ui/camera_manager.h"
#include "ui/menu_manager.h"
#include "ui/tutorials.h"
#include "ui/world_buttons.h"

// Tutorials lead the player through the world, so it stays in use while one plays.
static bool IsFree(const std::shared_ptr<FSM>& machine) {
    // A machine that doesn't exist counts as free here, whereas IsWorldIdle needs both.
    return !machine || machine->IsEmpty() || machine->ContainsStateInStack("ActionPlayTutorial");
}

// No menu lies above the world, and the camera rests.
static bool IsWorldOpen() {
    return !MenuManager->HasModal() && GameManager->State() == GameState::WORLD && !CameraManager->IsTweening() &&
           !DeveloperConsole::IsOpen();
}

namespace {

class WorldTouch : public IWorldTouch {
    bool IsWorldIdle() const override {
        return GameManager->State() == GameState::WORLD && !CameraManager->IsTweening() && GameManager->ActionFSM &&
               GameManager->StoryFSM && !GameManager->HasAction() && !Tutorials::HasTutorials() &&
               !MenuManager->GetMenu(GameConst::Menu_ZoneInfoMenu) && !WorldButtons::IsLooksOpen();
    }
    bool CanDayBegin() const override {
        auto state = GameManager->State();
        // In the first two states nothing else is tested.
        return state == GameState::SOCIALPANEL || state == GameState::ADVENTURE || IsWorldIdle();
    }
    bool IsInteractive() const override {
        return IsWorldOpen() && IsFree(GameManager->ActionFSM) && IsFree(GameManager->StoryFSM) &&
               !InputController::Now->TouchingUI;
    }
    bool IsInteractiveUI() const override {
        // Stricter than IsFree, as a playing tutorial blocks it too, but the story's machine and a
        // finger on the UI don't matter.
        return IsWorldOpen() && (!GameManager->ActionFSM || GameManager->ActionFSM->IsEmpty());
    }
};
const DefaultService<IWorldTouch, WorldTouch> usual;
}
