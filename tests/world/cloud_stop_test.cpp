/*
 * Follows the text in the clouds at the end of the content: hidden at first, shown by the event or
 * by the player's progress, and gone when the clouds are dismissed. The checks go by game time,
 * since the text fades and moves with the camera.
 */
#include "core/events/global_event.h"
#include "core/util/objects.h"
#include "engine/render/text/label.h"
#include "tests/support/screens_test.h"
#include "ui/camera_manager.h"
#include "world/fog/cloud_stop_view.h"

namespace {
class CloudStopTest : public ScreensTest {};

TEST_F(CloudStopTest, AtTheEndTheCloudsSayThatThereIsMoreToCome) {
    ReachWorld();
    auto clouds = engine::FindComponent<CloudStopView>();
    engine::RunSeconds(2);
    EXPECT_FALSE(clouds->ComingSoonText->Object().ActiveInTree());
    GlobalEvent->ReachedEndOfContent.Invoke();
    EXPECT_TRUE(clouds->ComingSoonText->Object().ActiveInTree());

    // The text stays in the middle of the view.
    Vector3 place = CameraManager->GetAimedCameraPosition({6, 0, -22}, 9);
    CameraManager->TeleportTo(place, CameraManager->GetCameraRotation(place.y));
    engine::RunSeconds(2);
    EXPECT_NEAR(engine::Camera::Main()->WorldToViewport(clouds->ComingSoonText->Object().Position()).x, 0.5f, 0.05f);

    // It fades out, and in again when it is asked for meanwhile.
    clouds->ShowComingSoonText(false);
    // A quarter of a second stops the fade on its way. The end of the old fade must not hide the
    // text after it was asked for again.
    engine::RunSeconds(0.25f);
    clouds->ShowComingSoonText(true);
    engine::RunSeconds(1);
    EXPECT_EQ(clouds->ComingSoonText->Alpha(), 1);
    EXPECT_TRUE(clouds->ComingSoonText->Object().Active());
    clouds->DismissClouds();
    // The clouds destroy themselves after leaving, which turns the reference false.
    engine::RunSeconds(4.5f);
    EXPECT_FALSE(clouds);
}

TEST_F(CloudStopTest, WhoHasComeThereReadsItInEachGame) {
    Launch();
    ASSERT_TRUE(engine::RunUntil([] { return IsOpen(GameConst::Menu_MainMenu); }));
    // Set before the world is entered, so the text must come from the progress alone, without the
    // event.
    PlayerState::SetMaxLevelCompleted(GameConfig::MaxPlayableLevel());
    EnterWorld();
    auto& text = engine::FindComponent<CloudStopView>()->ComingSoonText->Object();
    EXPECT_TRUE(text.ActiveInTree());
    EXPECT_NEAR(engine::Camera::Main()->WorldToViewport(text.Position()).x, 0.5f, 0.05f);

    // Stories take the buttons away, and it with them.
    GameManager->SetHUDState(HUDState::NONE);
    // Hiding is given a second, but the return is checked at once.
    engine::RunSeconds(1);
    EXPECT_FALSE(text.ActiveInTree());
    GameManager->SetHUDState(HUDState::ALL);
    EXPECT_TRUE(text.ActiveInTree());
}
}
