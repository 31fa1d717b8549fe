#pragma once
#include "core/engine.h"

// Stands on the root of a menu and says how it lives with the others on the stack. A menu without one takes all defaults.
class OzmMenuProperty : public Component {
public:
    void Describe(Fields& fields) override;

    // Stays usable below other menus, unless one of them is modal.
    bool Resident = false;

    // Stays usable even below a modal menu.
    bool NonMaskable = false;

    // Makes the menus below it unusable.
    bool Modal = false;

    // The menu below still counts as the top one.
    bool Passive = false;

    // What lies behind the menu gets dark, or blurred.
    bool DimBackground = false, BlurBackground = false;
};
