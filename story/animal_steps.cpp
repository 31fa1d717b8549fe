/*
 * Puts up the HUD's notice for one animal and holds the flow here until its callback arrives;
 * without a HUD the step ends at once.
 */
#include "story/animal_steps.h"
#include "core/util/safe_call.h"
#include "engine/base/registry.h"
#include "ui/status_menu.h"

static const engine::Register<ActionAnimalUnlockNotification> unlockNotification("ActionAnimalUnlockNotification");

void ActionAnimalUnlockNotification::OnEnter() {
    _hud = StatusMenu::instance();
    if (!_hud) return ExitState();
    _hud->ShowAnimalUnlockReadyNotification(_animalName, CGUtil::SafeAction(this, [this] { ExitState(); }));
}

// Nobody else would end it when that HUD is gone.
void ActionAnimalUnlockNotification::OnUpdate() {
    if (!_hud) ExitState();
}
