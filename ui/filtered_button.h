#pragma once
#include "engine/ui/control.h"

// A button in a list that developers search by name, and whether the search leaves it out.
struct FilteredButton {
    engine::Ref<engine::Button> btn;
    bool filtered = false;
};
