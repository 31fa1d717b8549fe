#include "story/animal_steps.h"
#include "core/util/safe_call.h"
#include "engine/base/registry.h"
#include "ui/status_menu.h"

static const engine::Register<ActionAnimalUnlockNotification> unlockNotification("ActionAnimalUnlockNotification");

void ActionAnimalUnlockNotification::OnEnter() {
    auto hud = StatusMenu::instance();
    if (!hud) return ExitState();
    hud->ShowAnimalUnlockReadyNotification(_animalName, CGUtil::SafeAction(this, [this] { ExitState(); }));
}

// Nobody else would end it when the HUD is gone.
void ActionAnimalUnlockNotification::OnUpdate() {
    if (!StatusMenu::instance()) ExitState();
}
