/*
 * Checks small widgets and behaviours one at a time: challenge nodes, signs, popups, chest
 * rewards, a timer, a talking bed and the free camera. Each test makes its object, drives it
 * through its own methods, events or reported touches, and steps the engine to moments just before
 * and after something should happen. Where more than the object is needed, the game is launched or
 * the world is reached first. Several tests use one object for a row of cases, so a case also
 * shows that the one before it left nothing behind.
 */
#include "animals/animal_challenge_node.h"
#include "animals/collection/safari_booster_info_controller.h"
#include "animals/collection/safari_detail_controller.h"
#include "app/config/animals/animal_config.h"
#include "app/config/quality_config.h"
#include "app/player/player_animals.h"
#include "app/store/redeemable_item.h"
#include "board/model/game_resource_manager.h"
#include "core/events/global_event.h"
#include "engine/input/input.h"
#include "engine/platform/device.h"
#include "engine/render/camera.h"
#include "engine/render/screen.h"
#include "engine/render/text/label.h"
#include "engine/ui/canvas.h"
#include "engine/ui/image.h"
#include "services/input_controller.h"
#include "story/dialogue/tap_animal_flavor_text.h"
#include "tests/support/game_test.h"
#include "ui/camera/free_cameras.h"
#include "ui/camera_manager.h"
#include "ui/chest_reward_controller.h"
#include "ui/world_timer_menu_controller.h"
#include "world/world_manager.h"

namespace {

struct SmallPartsTest : GameTest {};

TEST_F(SmallPartsTest, AThingThatBouncesAlwaysComesBackToItsPlace) {
    auto thing =
        engine::Instantiate(Template::Read(R"({"position": [1, 2, 3], "angles": [0, 0, 10], "Bounce": {}})", "T"));
    for (int i = 0; i < 5; i++) {
        engine::RunSeconds(0.37f);
        // Makes sure that the thing is away from its place when it is hidden. Without this the
        // check after it would also pass for a thing that never moved.
        EXPECT_NE(thing->Position().y, 2);
        thing->SetActive(false);
        EXPECT_EQ(thing->Position(), Vector3(1, 2, 3));
        EXPECT_NEAR(thing->LocalAngles().z, 10, 1e-4f);
        thing->SetActive(true);
    }
}

TEST_F(SmallPartsTest, AChallengeIsDoneOrNextOrLocked) {
    Launch();
    // They bring the grey, soon after the title.
    ASSERT_TRUE(engine::RunUntil([] { return GameResourceManager::instance(); }, 5));
    auto canvas = SceneObject::Make("Canvas");
    canvas->Add<engine::Canvas>();
    for (int num = 1; num <= 3; num++) {
        auto node = engine::Instantiate("Interface/ChallengeNode", canvas)->Find<AnimalChallengeNode>();
        // The third argument is the challenge that is next. With 2, number 1 is done, number 2 can
        // be played and number 3 is locked.
        node->Init(num, AnimalConfig::Find("Lion"), 2, "pfLion.prefab", 0, {});
        EXPECT_EQ(node->DoneButton->Active(), num == 1);
        EXPECT_EQ(node->BackerActive->Active() && node->PlayButton->Active(), num == 2);
        EXPECT_EQ(node->LockedButton->Active(), num == 3);
        // The camera comes on when the animal is there and goes off again about a second later;
        // the image goes on showing what was drawn.
        ASSERT_TRUE(engine::RunUntil([&] { return node->RTCam->Enabled(); }, 5));
        EXPECT_EQ(node->AnimalImage->SharedMaterial() != nullptr, num == 3) << "grey";
        engine::RunSeconds(1.1f);
        EXPECT_FALSE(node->RTCam->Enabled());
        if (num == 3) {
            // The locked node is opened: within three seconds the grey material has to go and the
            // tint has to be plain white again.
            node->AnimatePlay();
            engine::RunSeconds(3);
            EXPECT_EQ(node->AnimalImage->SharedMaterial(), nullptr);
            EXPECT_EQ(node->AnimalImage->Tint(), Color(1, 1, 1, 1));
        }
        node->ClearTexture();
    }
}

// Whoever opens the list after a win calls for both at once.
TEST_F(SmallPartsTest, AChallengeOpensInColourAlsoBeforeItsAnimalHasCome) {
    Launch();
    ASSERT_TRUE(engine::RunUntil([] { return IsOpen(GameConst::Menu_MainMenu); }));
    auto canvas = SceneObject::Make("Canvas");
    canvas->Add<engine::Canvas>();
    auto node = engine::Instantiate("Interface/ChallengeNode", canvas)->Find<AnimalChallengeNode>();
    node->Init(2, AnimalConfig::Find("Lion"), 2, "pfLion.prefab", 0, {});
    // The camera is still off, so the animal hasn't come, and AnimatePlay is called in just this
    // state. The colour must win although the picture arrives after the call.
    EXPECT_FALSE(node->RTCam->Enabled());
    node->AnimatePlay();
    ASSERT_TRUE(engine::RunUntil([&] { return node->RTCam->Enabled(); }, 5));
    engine::RunSeconds(3);
    EXPECT_TRUE(node->AnimalImage->Source);
    EXPECT_EQ(node->AnimalImage->SharedMaterial(), nullptr);
    EXPECT_EQ(node->AnimalImage->Tint(), Color(1, 1, 1, 1));

    node->LoadIcon("pfLion.prefab", false, "", 0);
    ASSERT_TRUE(engine::RunUntil([&] { return node->RTCam->Enabled(); }, 5));
    // No frame runs between this call and the check, so ClearTexture has to switch the camera off
    // itself, even in the middle of drawing.
    node->ClearTexture();
    EXPECT_FALSE(node->RTCam->Enabled()) << "it would draw over the screen";
}

TEST_F(SmallPartsTest, ASignStaysNearItsAnimal) {
    auto sign = engine::Instantiate("Interface/PowerSign")->Find<SafariBoosterInfoController>();
    struct {
        float x, sign, arrow;
    } cases[] = {{40, 0, 144}, {100, 30, 240}, {-100, -30, -240}};
    // Near the middle the panel stays at 0 and the arrow alone points to the animal. At 100 the
    // panel follows by 30 and the arrow stands at 240, and -100 mirrors both.
    for (auto& [x, place, arrow] : cases) {
        sign->Init({x, 5}, "3", "animal_lion", false);
        EXPECT_EQ(sign->ThisPanel->Position(), Vector2(place, 25));
        EXPECT_EQ(sign->Arrow->Position().x, arrow);
        // The sign has to be seen after one second and be gone after three. The next case calls
        // Init on the hidden sign, which must bring it back with a full time of its own.
        engine::RunSeconds(1);
        EXPECT_TRUE(sign->Object().Active()) << x;
        engine::RunSeconds(2);
        EXPECT_FALSE(sign->Object().Active());
    }
}

// The player looks at the next animal while the popup of the last one is still open.
TEST_F(SmallPartsTest, EachAnimalIsOfferedForItsWholeTime) {
    MenuManager->Init();
    for (auto* animal : {"Lion", "Zebra"}) {
        auto popup = MenuManager->PushMenu("SafariDetail", true);
        popup->Find<SafariDetailController>()->InitFavorite(animal);
        // The popup is open after 5 seconds and closed after 7. The lion's time runs out during
        // the zebra's 5 seconds, so a timer left over from the lion would close the zebra's popup
        // too early.
        engine::RunSeconds(5);
        EXPECT_TRUE(IsOpen("SafariDetail")) << animal;
    }
    engine::RunSeconds(2);
    EXPECT_FALSE(IsOpen("SafariDetail"));
}

TEST_F(SmallPartsTest, RewardsOutOfAChestVanishOneAfterTheOther) {
    std::vector<Ref<ChestRewardController>> rewards;
    for (int i = 0; i < 3; i++) {
        rewards.push_back(engine::Instantiate("Interface/ChestReward")->Find<ChestRewardController>());
        // The second argument is the place in the row, and the wait before a reward vanishes grows
        // with it.
        rewards[std::size_t(i)]->Init(RedeemableItem::Create("Coins", 1), i);
        rewards[std::size_t(i)]->AnimateReward({}, {4, 0, 0}, 1, 0.1f);
    }
    engine::RunSeconds(0.2f);
    // Both ends of the way have a height of 0, so any height comes from the curve between them.
    EXPECT_GT(rewards[0]->Object().Position().y, 0.2f) << "in an arc";
    engine::RunSeconds(0.3f);
    for (auto& reward : rewards) reward->DismissReward();
    for (int gone = 1; gone <= 3; gone++) {
        // The looks fall at 0.08, 0.13 and 0.18 seconds after the dismissal, and exactly one more
        // reward must be gone each time. Larger steps could pass over two of them at once.
        engine::RunSeconds(gone == 1 ? 0.08f : 0.05f);
        EXPECT_EQ(std::ranges::count_if(rewards, [](auto& reward) { return !reward; }), gone);
    }
}

TEST_F(SmallPartsTest, AClockOfTheWorldCountsDown) {
    auto clock = engine::Instantiate("Menus/WorldTimerMenu")->Find<WorldTimerMenuController>();
    struct {
        std::int64_t seconds;
        const char *first, *next;
    } cases[] = {{3600, "1:00:00", "59:59"}, {5, "00:05", "00:04"}, {0, "00:00", "00:00"}};
    for (auto& [seconds, first, next] : cases) {
        clock->InitTimer(seconds);
        EXPECT_EQ(clock->TimerLabel->Text(), first);
        // One Tick stands for one second, so no time has to pass. The hour disappears below 3600
        // seconds, and a clock at 0 stays there instead of going below.
        GlobalEvent->Tick.Invoke();
        EXPECT_EQ(clock->TimerLabel->Text(), next);
    }
}

// The lion's bed talks once the first chapter is over.
TEST_F(SmallPartsTest, ABedSaysSomethingWhenItIsTapped) {
    ReachWorld();
    ASSERT_TRUE(engine::RunUntil([] { return ServiceManager::WorldTouch().IsWorldIdle(); }, 60));
    engine::RunSeconds(1);
    auto bed = SceneObject::Make("Bed")->Add<TapAnimalFlavorText>();
    bed->Animal = "Lion";
    // The bed is tapped four times and each of the first three has one reason to keep silent: the
    // chapter, an open menu, and the lion in front. Each reason is removed before the next tap, so
    // the last one has to open the talk.
    bed->Chapter = 1;
    bed->OnTouchUp();
    EXPECT_FALSE(IsOpen("StoryIntro"));
    bed->Chapter = 0;
    MenuManager->PushMenu(GameConst::Menu_CustomizationMode);
    bed->OnTouchUp();
    EXPECT_FALSE(IsOpen("StoryIntro")) << "the buttons around the world would come back over Looks";
    MenuManager->PopNow(GameConst::Menu_CustomizationMode);
    // A point one unit above the lion's position is turned into a share of the view, which is the
    // form that TapPos takes here.
    auto lion = GameManager->CurrentWorld->Animals.GetMapAnimal("Lion")->model->Position() + Vector3(0, 1, 0);
    Vector3 place = CameraManager->GetCamera()->WorldToViewport(lion);
    InputController::Now->TapPos = {place.x, place.y};
    bed->OnTouchUp();
    EXPECT_FALSE(IsOpen("StoryIntro")) << "the lion before it was meant";
    InputController::Now->TapPos = {};
    bed->OnTouchUp();
    EXPECT_TRUE(IsOpen("StoryIntro"));
}

TEST_F(SmallPartsTest, ThumbSticksFlyTheFreeCamera) {
    engine::Device->IsMobile = true;
    auto rig = engine::Instantiate("Prefabs/WorldCamera");
    auto camera = rig->Child("FreeCamera")->Find<ControllableCamera>();
    camera->Object().SetActive(true);
    engine::RunFrames(2);
    // Touches are given as shares of the screen and multiplied here, so the test doesn't depend on
    // the screen's size.
    float width = float(engine::Screen->Width()), height = float(engine::Screen->Height());
    auto touch = [&](int finger, engine::TouchPhase phase, float x, float y) {
        engine::Input->ReportTouch(finger, phase, {x * width, y * height});
        engine::RunFrames(1);
    };
    using enum engine::TouchPhase;
    Vector3 start = camera->Object().Position();
    touch(1, Began, 0.2f, 0.2f);
    EXPECT_TRUE(camera->VCPadL->Active());
    // Putting the finger down shows the pad but is no movement yet; only the way from this first
    // point steers.
    EXPECT_EQ(camera->Object().Position(), start);
    touch(1, Moved, 0.2f, 0.3f);
    float flown = engine::Length(camera->Object().Position() - start);
    // One frame runs with the finger moved, so this is the way of a single frame: a tenth of the
    // screen's height gives 0.2 of TranslationVelocity.
    EXPECT_NEAR(flown, 0.2f * camera->TranslationVelocity, 1e-3f);
    touch(1, Ended, 0.2f, 0.3f);
    EXPECT_FALSE(camera->VCPadL->Active());
    // A finger that comes from elsewhere steers nothing.
    start = camera->Object().Position();
    touch(2, Began, 0.5f, 0.9f);
    // The finger ends where the pad was touched before. What counts is where it came down, and
    // that was in the middle.
    touch(2, Moved, 0.2f, 0.2f);
    EXPECT_EQ(camera->Object().Position(), start);
}
}
