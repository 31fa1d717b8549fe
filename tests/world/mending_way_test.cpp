/*
 * Plays through a mending with real button presses, ends the app and starts it again, and checks
 * that the bridge, the lion's place and the price have outlasted it. The steps build on each
 * other: the leaf has to be there before the journal opens, and the story has to be over before
 * the restart.
 */
#include "app/player/player_state.h"
#include "app/store/player_currency.h"
#include "hud/status_menu.h"
#include "tests/support/game_test.h"
#include "world/stream_loader.h"
#include "world/task_state_manager.h"
#include "world/world_animal_animations.h"
#include "world/world_manager.h"

namespace {

// The whole way from the journal to a mended place.
class MendingWayTest : public GameTest {
protected:
    static bool WaitForHUD() {
        return engine::RunUntil([] { return ServiceManager::WorldTouch().IsWorldIdle() && StatusMenu::instance(); },
                                60);
    }
    static WorldAnimalAnimations& Lion() { return *GameManager->CurrentWorld->Animals.GetWorldAnimal("Lion"); }
    static bool IsBridgeWhole() {
        auto bridge = engine::FindObject("Bridge");
        return bridge->Child("After")->Active() && !bridge->Child("Before")->Active();
    }
};

TEST_F(MendingWayTest, WhatLeavesHaveMendedStaysSo) {
    ReachWorld();
    ASSERT_TRUE(WaitForHUD());
    PlayerState::AddLeaves(1);
    Press(GameConst::Menu_StatusBanner, "Journal");
    engine::RunSeconds(1);
    EXPECT_FALSE(IsBridgeWhole());
    Press(GameConst::Menu_AdventureMenu, "Begin");
    engine::RunSeconds(1);
    EXPECT_EQ(GameManager->HUDState(), HUDState::NONE);
    // Waits for both: the bridge may be whole while the story is still going on, and only its end
    // leaves the world in a state to restart from.
    ASSERT_TRUE(ReadUntil([] { return IsBridgeWhole() && GameManager->StoryFSM->IsEmpty(); }, 30));
    EXPECT_TRUE(IsBridgeWhole());
    Lion().StayAtLocation(StreamLoader::GetLocator("LionMeadow", true), "", true);

    // A run of zero frames ends the app without playing on. What is true after BeginAnew must
    // therefore come from the saved state.
    engine::App->Run({.Headless = true, .Frames = 0});
    BeginAnew();
    ReachWorld();
    ASSERT_TRUE(WaitForHUD());
    EXPECT_TRUE(IsBridgeWhole());
    EXPECT_LT(engine::Distance(Lion().Object().Position(), StreamLoader::GetLocator("LionMeadow", true).pos), 0.5f);
    // It is paid for when the journal opens again.
    Press(GameConst::Menu_StatusBanner, "Journal");
    engine::RunSeconds(1);
    EXPECT_EQ(PlayerState::GetLeavesBalance(), 0);
}

} // namespace
