/*
 * Pushes single steps of the event, reward and story flow onto the game's state machine and checks
 * what they leave behind. The main measure is a snapshot of HUD, counters, state group and reload
 * lock, taken before a step and compared once it has ended. Steps are tried without their menu,
 * with a menu that something else closes, and with the player's own presses. They work on global
 * managers, so a step that fails to restore something would disturb whatever runs next.
 */
#include "app/config/game_config.h"
#include "app/player/player_flags.h"
#include "app/store/player_currency.h"
#include "app/store/redeemable_item.h"
#include "core/events/global_event.h"
#include "events/collection/collection_nest.h"
#include "events/steps/collection_steps.h"
#include "events/steps/event_steps.h"
#include "services/crm.h"
#include "story/flow/after_level_steps.h"
#include "story/flow/promotion_steps.h"
#include "story/tutorials/ftue_talking_panel.h"
#include "story/tutorials/story_dialog_step.h"
#include "tests/support/game_test.h"
#include "ui/camera_manager.h"
#include "ui/resources_hud.h"
#include "ui/steps/reward_steps.h"

namespace {

// Says yes to both introduction and rewards, so that a step cannot end early because the event has
// nothing to show. It keeps what SetIntroSeen was told.
struct OpenEvent : ISocialEvent {
    bool seen = false;
    bool CanShowIntro() const override { return true; }
    bool CanShowRewards() const override { return true; }
    void SetIntroSeen(bool isSeen) override { seen = isSeen; }
};

// A promotion for those who have won all levels. It is never dismissed.
struct SilentCrm : ICrm {
    // Claims to have taken the trigger but never calls the callback, so whoever waits for the
    // promotion to end has to give up by itself. Other triggers go to the base class.
    bool CheckTrigger(std::string_view trigger, const std::function<void()>& callback) override {
        return trigger == "end_of_content" || ICrm::CheckTrigger(trigger, callback);
    }
};

class EventStepsTest : public GameTest {
protected:
    void EnterQuietWorld() {
        ReachWorld();
        ASSERT_TRUE(engine::RunUntil([] { return ServiceManager::WorldTouch().IsWorldIdle(); }));
    }
    // Collects what steps change while they run. As a tuple it can be compared in one go, so a new
    // member here is checked in the tests that compare snapshots.
    static std::tuple<HUDState, std::vector<ResourceType>, GameStateGroup, bool> Around() {
        return {GameManager->HUDState(), ResourcesHUD::GetActiveTypes(), GameManager->StateGroup,
                GameManager->PauseReload};
    }
    static std::vector<std::shared_ptr<RedeemableItem>> Coins() { return {RedeemableItem::Create("Coins", 5)}; }
};

TEST_F(EventStepsTest, WithoutItsMenuAStepLeavesAllAsItWas) {
    EnterQuietWorld();
    auto event = std::make_shared<OpenEvent>();
    std::shared_ptr<FSMBase> steps[] = {
        std::make_shared<ActionEventIntroMenu>(event, "NoSuchMenu"),
        std::make_shared<ActionEventRewardsMenu>(event, "NoSuchMenu"),
        std::make_shared<ActionIntroEventLoop>(true),
        std::make_shared<ActionEndOfContentCheck>(),
        // There is no such event.
        std::make_shared<ActionEndOfContentEventMenu>(true, false),
        std::make_shared<ActionCollectionEventIntro>(CollectionTier(), true),
        std::make_shared<ActionSuperSized>(),
        std::make_shared<ActionStoryDialog>("Lion", "congratulations", "NoSuchPanel"),
        // Nothing to show.
        std::make_shared<ActionRewardsMenu>(RewardsToShow()),
        std::make_shared<ActionVOVRewardsMenu>(std::vector<std::shared_ptr<RedeemableItem>>()),
    };
    // Taken once for all steps, so a change that a step leaves behind also fails the comparison
    // for those after it. The first name reported is the one to look at.
    auto before = Around();
    for (auto& step : steps) {
        GameManager->PushState(step);
        engine::RunFrames(3);
        EXPECT_TRUE(GameManager->ActionFSM->IsEmpty()) << step->Name();
        EXPECT_EQ(Around(), before) << step->Name();
    }
    // The introduction counts as seen even though its menu could not be opened.
    EXPECT_TRUE(event->seen);
}

TEST_F(EventStepsTest, CountersAreHiddenWhileFindsOfTheMineAreShown) {
    // A bare canvas is enough for the menu to open. It has to be supplied before the world is
    // entered.
    Ship("Menus/VOVRewardsMenu.template", R"({"Canvas": {}})");
    EnterQuietWorld();
    auto before = Around();
    // If no counters were shown to begin with, finding none during the step would prove nothing.
    ASSERT_FALSE(ResourcesHUD::GetActiveTypes().empty());
    GameManager->PushState(std::make_shared<ActionVOVRewardsMenu>(Coins()));
    EXPECT_TRUE(ResourcesHUD::GetActiveTypes().empty());
    EXPECT_EQ(GameManager->StateGroup, GameStateGroup::WORLD);
    MenuManager->PopMenu(GameConst::Menu_VOVRewardsMenu);
    EXPECT_EQ(Around(), before);
}

TEST_F(EventStepsTest, AnAnimalSaysSomethingUntilItWasRead) {
    EnterQuietWorld();
    int heard = 0;
    // The listener belongs to nobody, so it is taken off by hand at the end. It refers to a local
    // variable, which must not be used after the test.
    auto listener = GlobalEvent->StoryNextCompleteEvent.Register(engine::Nobody, [&] { heard++; });
    GameManager->PushState(std::make_shared<ActionStoryDialog>("Zebra", "congratulations", "", "ch1_liamheal"));
    ASSERT_TRUE(IsOpen("StoryIntro"));
    auto talk = MenuManager->GetMenu("StoryIntro")->Find<FTUETalkingPanel>();
    EXPECT_TRUE(talk->NewTaskObj->Active());
    engine::RunSeconds(0.3f);
    // This press comes while the animal has only just begun and must not close the panel, not even
    // three seconds later. Only the second press ends the step, and the event is heard once.
    talk->PanelPressed();
    engine::RunSeconds(3);
    EXPECT_TRUE(IsOpen("StoryIntro"));
    talk->PanelPressed();
    EXPECT_TRUE(engine::RunUntil([] { return GameManager->ActionFSM->IsEmpty(); }, 2));
    EXPECT_FALSE(IsOpen("StoryIntro"));
    EXPECT_EQ(heard, 1);
    GlobalEvent->StoryNextCompleteEvent.UnRegister(listener);
}

TEST_F(EventStepsTest, APromotionWithoutAnEndHoldsTheEndOfTheContentForTwoSeconds) {
    EnterQuietWorld();
    ServiceManager::SetCRM(std::make_shared<SilentCrm>());
    auto open = [] {
        GameManager->PushState(std::make_shared<ActionEndOfContentMenu>(true));
        engine::RunSeconds(0.5f);
        EXPECT_TRUE(CameraManager->IsLocked());
        EXPECT_EQ(GameManager->State(), GameState::WARNING);
    };
    open();
    Press(GameConst::Menu_EndOfContentPopup, "Okay");
    // The two checks lie on either side of the two seconds: at 1.9 the step still waits for the
    // promotion, and at 2.1 it has given up and freed the world and the camera.
    engine::RunSeconds(1.9f);
    EXPECT_EQ(GameManager->TopActionName(), "ActionEndOfContentCheck");
    engine::RunSeconds(0.2f);
    EXPECT_NE(GameManager->TopActionName(), "ActionEndOfContentCheck");
    EXPECT_TRUE(ServiceManager::WorldTouch().IsWorldIdle());
    EXPECT_FALSE(CameraManager->IsLocked());

    // Somebody else takes the popup away.
    open();
    // Without the press on Okay there is no wait for the promotion. Two frames are enough for the
    // world to be idle and the camera free.
    MenuManager->PopNow(GameConst::Menu_EndOfContentPopup);
    engine::RunFrames(2);
    EXPECT_TRUE(ServiceManager::WorldTouch().IsWorldIdle());
    EXPECT_FALSE(CameraManager->IsLocked());
}

TEST_F(EventStepsTest, TheFirstLoginBringsItsGiftsBeforeThePlayerReadsOfThem) {
    EnterQuietWorld();
    int coins = PlayerState::GetCoinCurrency();
    auto login = [](bool isFirst) {
        LoginResult result{.Status = ResponseCode::Ok, .WasFirstTimeRedemption = isFirst};
        GameManager->PushState(std::make_shared<ActionLoginRewards>(result, false));
        EXPECT_TRUE(IsOpen(GameConst::Menu_WarningPopup));
        // Only a first login holds back a reload while its message is open, as only then gifts are
        // handed out.
        EXPECT_EQ(GameManager->PauseReload, isFirst);
    };
    login(true);
    // The coins are already there while the message is still open, so closing it in an unusual way
    // cannot lose them.
    EXPECT_EQ(PlayerState::GetCoinCurrency(), coins + 50);
    EXPECT_TRUE(PlayerState::HasReceivedSocialBenefit());
    // Somebody else closes the message.
    MenuManager->PopNow(GameConst::Menu_WarningPopup);
    EXPECT_TRUE(GameManager->ActionFSM->IsEmpty());
    EXPECT_FALSE(GameManager->PauseReload);

    login(false);
    Press(GameConst::Menu_WarningPopup, "Accept");
    EXPECT_TRUE(engine::RunUntil([] { return GameManager->ActionFSM->IsEmpty(); }, 2));
    // Still 50 more than at the start and not 100, as the second login is not a first one and pays
    // nothing.
    EXPECT_EQ(PlayerState::GetCoinCurrency(), coins + 50);
}
}
