/*
 * Remembers the screen created last; an older one that goes leaves it.
 */
#include "story/tutorials/pack_tabs.h"

static constinit Global<Ref<PackTabs>> open;

Ref<PackTabs> PackTabs::instance() { return *open; }
void PackTabs::OnCreated() { *open = this; }
void PackTabs::OnDestroyed() {
    if (*open == this) *open = nullptr;
}
