#pragma once
#include "core/engine.h"

ENGINE_ENUM(InboxTabType, INVITES, ADMIN)

// A tab of the inbox. Each fills itself in OnEnabled and clears itself in OnDisabled.
class InboxTab : public Component {
public:
    void Describe(Fields& fields) override { fields("TabType", TabType); }
    InboxTabType TabType = InboxTabType::INVITES;
};

// What holds the tabs. It stands on the root of its menu.
class InboxPanel : public Component {
public:
    void Describe(Fields& fields) override { fields("Close", &InboxPanel::Close); }

    // The menu goes, and the player has the world back.
    void Close();
};
