#pragma once
#include "engine/ui/toggle.h"

// Shows a setting on its switch, if the menu has one.
inline void ShowOn(const engine::Ref<engine::Toggle>& toggle, bool on) {
    if (toggle) toggle->SetSilently(on);
}
