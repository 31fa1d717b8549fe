#pragma once
#include "core/engine.h"

// The screen that tells of a clan. The part of the game with the clans shows it.
class ClanInfoController : public Component {
public:
    // None while it doesn't show.
    static Ref<ClanInfoController> instance();
    void OnCreated() override;
    void OnDestroyed() override;

    // The list of clans comes back, unless the screen belongs to a player.
    virtual void CloseInfo(bool playerPanel) = 0;
};
