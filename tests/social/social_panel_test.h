#pragma once
#include "hud/status_menu.h"
#include "social/social_panel_controller.h"
#include "tests/support/screens_test.h"

// The world of a player who has come as far as the panel with letters, events and friends.
template <class Base> class SocialPanelTestWith : public Base {
protected:
    void Begin() {
        Base::ReachWorld();
        ASSERT_TRUE(
            engine::RunUntil([] { return ServiceManager::WorldTouch().IsWorldIdle() && StatusMenu::instance(); }, 60));
        PlayerState::SetMaxLevelCompleted(6);
        GameManager->SetHUDState(HUDState::NONE);
        GameManager->SetHUDState(HUDState::ALL);
        engine::RunSeconds(0.5f);
        panel = StatusMenu::instance()->SocialPanel;
    }
    Ref<SocialPanelController> panel;
};
