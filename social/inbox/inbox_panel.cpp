#include "social/inbox/inbox_panel.h"
#include "ui/menu_manager.h"
#include "ui/steps/common_steps.h"

static const Register<InboxPanel> registered("InboxPanel");

void InboxPanel::Close() {
    Chain<ActionShowResourcesHUD>(true);
    Chain<ActionSetGameState>(GameState::WORLD);
    Chain<ActionSetHUDState>(HUDState::ALL);
    GameManager->ActionFSM->PushChain();
    MenuManager->PopMenu(&Object());
}
