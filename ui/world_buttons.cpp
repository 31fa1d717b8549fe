#include "ui/world_buttons.h"

static constinit Global<Ref<WorldButtons>> current;

Ref<WorldButtons> WorldButtons::instance() { return *current; }
void WorldButtons::OnCreated() { *current = this; }
void WorldButtons::OnDestroyed() {
    // After a reload the next one may be there already.
    if (*current == this) *current = nullptr;
}
