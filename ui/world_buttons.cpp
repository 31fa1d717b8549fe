/*
 * Keeps the current WorldButtons for instance() to hand out, and answers whether buttons are
 * locked or a press is being handled, from its own flags together with what the menu manager
 * knows.
 */
#include "ui/world_buttons.h"
#include "core/constants/menus.h"
#include "ui/menu_manager.h"

static constinit Global<Ref<WorldButtons>> current;

Ref<WorldButtons> WorldButtons::instance() { return *current; }
bool WorldButtons::IsLooksOpen() { return bool(MenuManager->GetMenu(GameConst::Menu_CustomizationMode)); }
bool WorldButtons::AreButtonsLocked() const { return _buttonsLocked || MenuManager->ProfileSwitchInProgress; }
bool WorldButtons::WasButtonPressed() const { return _buttonPressed || _eventBadgePressed || IsLooksOpen(); }

void WorldButtons::OnCreated() { *current = this; }
void WorldButtons::OnDestroyed() {
    // After a reload the next one may be there already.
    if (*current == this) *current = nullptr;
}
