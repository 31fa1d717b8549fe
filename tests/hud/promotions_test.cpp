/*
 * Sends promotions through the whole game and checks that the player gets out of them again. In
 * most tests a wrapper around the game's client hands one made-up event to the next trigger; the
 * test then clicks the event's popup and checks the trigger's callback, the event's completions,
 * and that input and camera are free. Further fixtures do the same around a level, where the way
 * out is found with mouse clicks. The last one runs the game against a backend inside the test,
 * fed with copies of the promotion files. Offer() has to come before whatever raises the trigger,
 * because an event is handed out once.
 */
#include "app/game/level_flow.h"
#include "app/player/player_state.h"
#include "app/store/inventory_boosters.h"
#include "app/store/player_currency.h"
#include "app/store/player_rewards.h"
#include "app/store/redeemable_item.h"
#include "backend/backend.h"
#include "board/powers/boosters/booster_controller.h"
#include "board/powers/boosters/powerup_menu_object.h"
#include "board/powers/boosters/powerup_purchase_controller.h"
#include "board/screens/in_game_view.h"
#include "board/view/board_startup_manager.h"
#include "core/constants/tutorials.h"
#include "core/text/script_localization.h"
#include "engine/input/input.h"
#include "engine/platform/services.h"
#include "engine/platform/window.h"
#include "engine/render/photo.h"
#include "engine/render/screen.h"
#include "engine/ui/canvas.h"
#include "engine/ui/ui_rect.h"
#include "gs/data/data.h"
#include "gs/data/json.h"
#include "hud/gs_customer_relationship_manager.h"
#include "hud/status_menu.h"
#include "hud/title_screen.h"
#include "services/client/fake_gs_factory.h"
#include "services/crm.h"
#include "services/environment.h"
#include "services/service_manager.h"
#include "services/social/social_events_manager.h"
#include "social/social_panel_controller.h"
#include "tests/support/mouse_test.h"
#include "ui/camera_manager.h"
#include "ui/rewards_menu.h"
#include "ui/steps/transition_steps.h"
#include "ui/transition_manager.h"
#include "ui/tutorials.h"

namespace {

using gs::data::Dictionary, gs::data::JSON;

// Speaks of popups and not of badges: while a badge waits at the edge this is false and
// IsBadgeShown() is true.
bool IsShown() { return ServiceManager::CRM().IsPopupShown(); }

// Whoever buys something, or is given it, sees what it is.
void SeeRewards() {
    // If the menu doesn't come, the assertion leaves this helper before Tap() is called on
    // nothing.
    ASSERT_TRUE(engine::RunUntil([] { return bool(engine::FindComponent<RewardsMenu>()); }, 3));
    engine::RunSeconds(2);
    engine::FindComponent<RewardsMenu>()->Tap();
    EXPECT_TRUE(engine::RunUntil([] { return !engine::FindComponent<RewardsMenu>(); }, 5));
}

// The game's client, with a promotion for the next trigger.
class PromotingClient : public QuboClientInterface {
public:
    // State, configuration, persistence and commits go on to the wrapped client, so what a
    // promotion sells or gives lands in the same saved game that the tests read.
    explicit PromotingClient(engine::Ref<LocalClient> client) : _client(client) {}
    bool IsInitialized() const override { return true; }
    bool IsGSInitialized() const override { return true; }
    Dictionary State() const override { return _client->State(); }
    Dictionary Config() const override { return _client->Config(); }
    IPersistableMap* Persistence() override { return _client->Persistence(); }
    void UpdateServer() override { _client->UpdateServer(); }
    bool Commit() override { return _client->Commit(); }
    // The trigger's name is ignored, so whichever trigger comes first gets the event. The exchange
    // leaves null behind, and later triggers find nothing until the next Offer().
    std::shared_ptr<gs::crm::CustomerRelationshipEvent> CheckForCRMEvent(std::string_view) override {
        return std::exchange(Promotion, nullptr);
    }
    std::shared_ptr<gs::crm::CustomerRelationshipEvent> Promotion;

private:
    engine::Ref<LocalClient> _client;
};

// Promotions that a test makes up, in the whole game.
class PromotionTest : public MouseTest {
protected:
    // The wrapper takes the client's place once the world is idle. Until then promoting is null,
    // so Offer() and Show() can't be used before this.
    void Begin() {
        ReachWorld();
        ASSERT_TRUE(engine::RunUntil([] { return ServiceManager::WorldTouch().IsWorldIdle(); }, 60));
        PlayerState::SetMaxLevelCompleted(20);
        promoting = std::make_shared<PromotingClient>(client);
        ServiceManager::SetQuboClient(promoting);
    }

    // The next trigger brings a promotion.
    void Offer(std::string type, const char* data, bool isBroken = false) {
        popup = std::make_shared<FakePopup>(nullptr, "click");
        // A width of 0 makes a popup that can't be shown, which has to end at once instead of
        // holding up the game.
        popup->Width = isBroken ? 0 : 100;
        popup->Height = 100;
        event = std::make_shared<FakeCustomerRelationshipEvent>(popup, std::move(type), JSON::Parse<Dictionary>(data));
        // The test shares the event with the client, so its completions can still be read after
        // the client has given it away.
        promoting->Promotion = event;
    }
    // One comes now. Counts how often the trigger's callback does.
    void Show(std::string type, const char* data, bool isBroken = false) {
        // Counting starts anew with every Show(), so ExpectOver() judges just the latest
        // promotion.
        called = 0;
        Offer(std::move(type), data, isBroken);
        // True is expected even for a popup that turns out to be broken: the trigger did find a
        // promotion, and the callback still has to come.
        EXPECT_TRUE(ServiceManager::CRM().CheckTrigger("map_ready", [this] { called++; }));
    }
    void ExpectOver(int completions) {
        // Half a second lets the popup close. After that the callback must have come exactly once,
        // since a missing one would leave its caller waiting and a second one would make it go on
        // twice.
        engine::RunSeconds(0.5f);
        EXPECT_EQ(called, 1);
        EXPECT_EQ(event->Completions, completions);
        EXPECT_FALSE(IsShown() || IsOpen(GameConst::Menu_InputBlocker) || CameraManager->IsLocked());
    }
    int called = 0;
    std::shared_ptr<PromotingClient> promoting;
    std::shared_ptr<FakePopup> popup;
    std::shared_ptr<FakeCustomerRelationshipEvent> event;
};

TEST_F(PromotionTest, EndsOnceWhateverItAsksFor) {
    Begin();
    struct {
        const char *type, *data, *button;
        // How often the event is to be marked as completed. A sale that is refused or a popup that
        // is closed gives 0. A deep link of an unknown type still gives 1, while an unknown type
        // of the event itself gives 0.
        int completions;
    } cases[] = {
        {"deep_link", R"({"type": "world"})", "ok", 1},
        {"deep_link", R"({"type": "world"})", "close", 0},
        {"deep_link", R"({"type": "web_url", "link": "https://example.org"})", "click", 1},
        {"deep_link", R"({"type": "web_url", "link": "file:///etc/passwd"})", "click", 1},
        {"deep_link", R"({"type": "facebook_connect"})", "ok", 1},
        {"deep_link", R"({"type": "fire_trigger", "trigger": "none"})", "ok", 1},
        {"deep_link", R"({"type": "store_powerup", "subtype": "ROCKET", "amount": 0, "price": 50})", "ok", 0},
        {"deep_link", R"({"type": "store_powerup", "subtype": "ROCKET", "amount": -2, "price": 50})", "ok", 0},
        {"deep_link", R"({"type": "store_powerup", "subtype": "Nothing", "amount": 1, "price": 50})", "ok", 0},
        {"deep_link", R"({"type": "store_powerup", "subtype": "ROCKET", "amount": 1, "price": {}})", "ok", 0},
        {"deep_link", R"({"type": "gift_item", "subtype": "ROCKET", "amount": "abc"})", "ok", 1},
        {"deep_link", R"({"type": "gift_item", "subtype": "ROCKET", "amount": 1441})", "ok", 1},
        {"deep_link", R"({"type": "gift_multiple_items"})", "ok", 1},
        {"deep_link", R"({"type": "odd"})", "ok", 1},
        {"deep_link", "{}", "ok", 1},
        {"more_games", R"({"g1": {"link": "https://example.org/g1"}})", "g1", 1},
        {"more_games", R"({"g1": {}})", "g1", 0},
        {"sale", "{}", "ok", 0},
        {"odd", "{}", "ok", 0},
    };
    int coins = PlayerState::GetCoinCurrency();
    // Drops the calls made on the way into the world, so the links compared below come from the
    // table alone.
    engine::Services->Calls.clear();
    for (auto [type, data, button, completions] : cases) {
        SCOPED_TRACE(std::string(type) + data + button);
        Show(type, data);
        // The caller has to wait as long as the popup is open, and meanwhile neither the world nor
        // the camera may react to the mouse.
        EXPECT_EQ(called, 0);
        EXPECT_TRUE(IsShown() && IsOpen(GameConst::Menu_InputBlocker) && CameraManager->IsLocked());
        engine::RunSeconds(0.2f);
        popup->click(button);
        ExpectOver(completions);
    }
    // Holds for the whole table: bad amounts, an unknown item and a price that isn't a number must
    // leave the coins as they were.
    EXPECT_EQ(PlayerState::GetCoinCurrency(), coins);
    std::string opened;
    for (auto& call : engine::Services->Calls)
        if (call.starts_with("Browser")) opened += call + "\n";
    // Two links in the order of their rows. The file link and the entry without a link are clicked
    // as well but must open nothing.
    EXPECT_EQ(opened, "Browser.Open https://example.org\nBrowser.Open https://example.org/g1\n");

    // What can't be shown ends at once.
    Show("sale", R"({"package": "a"})");
    // Nobody clicks here. The empty sale in the table opens a popup and waits, but this one, which
    // names a package, has to be over by itself.
    ExpectOver(0);
    Show("deep_link", "{}", true);
    ExpectOver(0);
    struct Unseen : FakePopup {
        using FakePopup::FakePopup;
        // Has a proper size but nothing to draw, so this is a different reason for not being shown
        // than the width of 0 above.
        bool hasDisplayObject() const override { return false; }
    };
    // Does by hand what Show() does, because the popup has to be exchanged between the offer and
    // the trigger.
    called = 0;
    Offer("deep_link", "{}");
    event->Shown = std::make_shared<Unseen>(nullptr, "click");
    event->Shown->Width = event->Shown->Height = 100;
    ServiceManager::CRM().CheckTrigger("map_ready", [this] { called++; });
    // No game time passes before this check, so the callback must come from within CheckTrigger()
    // itself.
    EXPECT_TRUE(called == 1 && !IsShown());

    // Other ways to end.
    Show("deep_link", "{}");
    engine::Input->Play("key escape");
    ExpectOver(0);
    Show("deep_link", "{}");
    // Loading can still fail after the popup is on the screen, and the player must not be left
    // behind the input blocker then.
    popup->PopupLoadFailed.Invoke({});
    ExpectOver(0);
    Show("deep_link", "{}");
    engine::Device->Reachability = engine::Reachability::None;
    EXPECT_TRUE(engine::RunUntil([] { return !IsShown(); }, 3)) << "the network is looked at now and then";
    ExpectOver(0);
}

TEST_F(PromotionTest, EachPartOfTheTestsQueueEndsOnce) {
    Begin();
    auto next = FakeGSFactory::CreatePopupEventQueue();
    int count = 0, leaves = PlayerState::GetLeavesBalance();
    for (; next; next = next->NextEvent, count++) {
        SCOPED_TRACE(JSON::Stringify(next->TestData));
        called = 0;
        // Hands over the links of the chain one by one, each with its own count, so a part that
        // ends twice or not at all is found by its traced data.
        promoting->Promotion = next;
        EXPECT_TRUE(ServiceManager::CRM().CheckTrigger("map_ready", [this] { called++; }));
        engine::RunSeconds(0.2f);
        // Not every part has to open a popup. A badge is put away below instead, because one that
        // stays would keep the next part from being shown.
        if (IsShown()) next->Shown->click("click");
        ServiceManager::CRM().HideBadge();
        engine::RunSeconds(0.5f);
        EXPECT_EQ(called, 1);
        EXPECT_FALSE(IsShown() || IsOpen(GameConst::Menu_InputBlocker));
    }
    EXPECT_EQ(count, 20);
    // The sum over the whole queue: its gifts together are worth 50 leaves, and a part that paid
    // twice would show up here.
    EXPECT_EQ(PlayerState::GetLeavesBalance(), leaves + 50);
    // The short queue has two events: the second must exist to be asked for its follower, and that
    // follower must be null.
    EXPECT_FALSE(FakeGSFactory::CreatePopupEventQueue(false)->NextEvent->NextEvent);
}

TEST_F(PromotionTest, SellsOnlyForCoinsThatAreThere) {
    Begin();
    constexpr auto offer = R"({"type": "store_powerup", "subtype": "ROCKET", "amount": 3, "price": 50})";
    auto rocket = RedeemableItem::Create("ROCKET", 1);
    int rockets = rocket->Balance();
    // Sets the purse to exactly 99 coins whatever the player had. The first sale at 50 leaves 49,
    // so the second is one coin short and must change neither coins nor rockets.
    PlayerState::ConsumeByType(ResourceType::Coins, PlayerState::GetCoinCurrency());
    PlayerState::AddGameBonus(RedeemableItem::Create("Coins", 99), "test", false);
    Show("deep_link", offer);
    popup->click("ok");
    ExpectOver(1);
    EXPECT_EQ(PlayerState::GetCoinCurrency(), 49);
    EXPECT_EQ(rocket->Balance(), rockets + 3);
    // The rewards have to be closed first, or the second offer would come up with their menu still
    // open.
    SeeRewards();
    Show("deep_link", offer);
    popup->click("ok");
    ExpectOver(0);
    EXPECT_EQ(PlayerState::GetCoinCurrency(), 49);
    EXPECT_EQ(rocket->Balance(), rockets + 3);
    EXPECT_TRUE(IsOpen(GameConst::Menu_OutOfCoinsMenu));
    // The key that closes this menu leaves what comes next.
    engine::RunSeconds(1);
    // Offer() is enough here, because closing the menu raises the trigger itself. One key press
    // must close the menu but not the popup that follows it.
    Offer("deep_link", offer);
    engine::Input->Play("key escape");
    engine::RunSeconds(1);
    EXPECT_TRUE(IsShown());
    popup->click("close");
}

TEST_F(PromotionTest, OneThatFollowsAMenuLeadsOnAsWell) {
    Begin();
    engine::RunSeconds(1);
    StatusMenu::instance()->SettingsPressed();
    engine::RunSeconds(1);
    // Waits in the client until the settings are closed, which is what triggers it.
    Offer("deep_link", R"({"type": "inbox"})");
    Press(GameConst::Menu_SettingsMenu, "Close");
    engine::RunSeconds(1);
    ASSERT_TRUE(IsShown());
    popup->click("ok");
    engine::RunSeconds(1);
    EXPECT_EQ(GameManager->State(), GameState::SOCIALPANEL);
    // The same below a message, which is read next.
    auto panel = StatusMenu::instance()->SocialPanel;
    // Closes the panel that the first promotion has opened, so the check after the message can't
    // be met by a panel still standing open.
    panel->AnimateMainPanel(false);
    engine::RunSeconds(1);
    MenuManager->ShowWarning("", "");
    Show("deep_link", R"({"type": "inbox"})");
    popup->click("ok");
    engine::RunSeconds(1);
    // The inbox was asked for while the message was open. It must neither get lost nor need a
    // second click once the message is accepted.
    Press(GameConst::Menu_WarningPopup, "Accept");
    engine::RunSeconds(1);
    EXPECT_TRUE(panel->MainPanel->ActiveInTree());
    panel->AnimateMainPanel(false);
    engine::RunSeconds(1);
    Show("deep_link", R"({"type": "settings"})");
    popup->click("ok");
    engine::RunSeconds(1);
    ASSERT_TRUE(IsOpen("SettingsMenu"));
    EXPECT_FALSE(ServiceManager::WorldTouch().IsWorldIdle()) << "a reward would open below it";
}

// Such as that of another profile.
TEST_F(PromotionTest, NoneStaysOverTheTitleOfTheNextPlayer) {
    Begin();
    Show("deep_link", R"({"type": "world"})");
    // The popup is open and unanswered when the game returns to its start. It has to go with the
    // old player and must not count as completed.
    ReturnToSplash();
    ASSERT_TRUE(engine::RunUntil([] { return IsOpen(GameConst::Menu_MainMenu); }, 20));
    EXPECT_FALSE(IsShown());
    EXPECT_EQ(event->Completions, 0);
}

TEST_F(PromotionTest, OneThatComesWhenTheGameBeginsAnewBelowAMessageCanBeClosed) {
    Begin();
    MenuManager->ShowWarning("", "");
    // No story is due.
    GameManager->ForgetIdleEvent();
    Offer("deep_link", R"({"type": "world"})");
    // The message is deliberately left open, so the restart happens below it and the new title has
    // to bring the promotion by itself.
    ReturnToSplash();
    ASSERT_TRUE(engine::RunUntil([] { return IsOpen(GameConst::Menu_MainMenu); }, 20));
    ASSERT_TRUE(engine::RunUntil(&IsShown, 5));
    popup->click("close");
    engine::RunSeconds(1);
    // A blocker left over from before the restart would go on swallowing input although no popup
    // is to be seen.
    EXPECT_FALSE(engine::FindObject(GameConst::Menu_InputBlocker));
}

TEST_F(PromotionTest, APopupStaysInTheMiddleOfAWindowWhoseSizeChanges) {
    Begin();
    Show("deep_link", "{}");
    // Half of what the popup leaves free: (1280 - 100) / 2 is 590. After the change it is (1920 -
    // 100) / 2 = 910 across and (1080 - 100) / 2 = 490 down.
    EXPECT_EQ(popup->X, 590);
    engine::Device->ScreenWidth = 1920;
    engine::Device->ScreenHeight = 1080;
    engine::RunFrames(2);
    EXPECT_EQ(popup->X, 910);
    EXPECT_EQ(popup->Y, 490);
    popup->click("close");
    ExpectOver(0);
}

TEST_F(PromotionTest, ABadgeWaitsAtTheEdge) {
    Begin();
    Show("map_badge", R"({"type": "offer"})");
    // A badge doesn't hold up the game, so the callback comes at once although the badge stays.
    EXPECT_EQ(called, 1);
    EXPECT_TRUE(ServiceManager::CRM().IsBadgeShown() && !IsShown());
    // The next Show() puts a new popup into the member, so the badge has to be remembered to be
    // clicked later.
    auto badge = popup;
    Show("deep_link", "{}");
    EXPECT_EQ(called, 1) << "there is one already";
    badge->click("click");
    EXPECT_FALSE(ServiceManager::CRM().IsBadgeShown());
    Show("map_badge", R"({"type": "offer"})");
    MenuManager->PushMenu(GameConst::Menu_SettingsMenu, true);
    EXPECT_FALSE(ServiceManager::CRM().IsBadgeShown());
    Show("map_badge", R"({"type": "offer"})");
    Tutorials::instance()->PlayTutorial(GameConst::TUTORIAL_PlayButton_2, false, false);
    EXPECT_FALSE(ServiceManager::CRM().IsBadgeShown()) << "a lesson shows only what it is about";
    // Offered before the return, because the title raises its trigger as it appears.
    Offer("map_badge", R"({"type": "offer"})");
    TitleScreen::ReturnToMainMenu();
    engine::RunFrames(2);
    EXPECT_TRUE(ServiceManager::CRM().IsBadgeShown()) << "the title can show one from its first moment on";
    ServiceManager::CRM().HideBadge();
}

TEST_F(PromotionTest, ABadgeIsBackAfterThePanelOfFriendsAndClans) {
    Begin();
    auto panel = StatusMenu::instance()->SocialPanel;
    // The same button opens the panel and closes it. The badge is offered in between, so that
    // closing has to bring it up.
    panel->MessagesButtonPressed();
    engine::RunSeconds(1);
    ASSERT_EQ(GameManager->State(), GameState::SOCIALPANEL);
    Offer("map_badge", R"({"type": "offer"})");
    panel->MessagesButtonPressed();
    engine::RunSeconds(1);
    EXPECT_TRUE(ServiceManager::CRM().IsBadgeShown());
    ServiceManager::CRM().HideBadge();
}

TEST_F(PromotionTest, ABadgeCoversNoOther) {
    Begin();
    Show("map_badge", R"({"type": "offer"})");
    // Gives the badge a size close to that of its neighbours; the frames run in the loop let it
    // find its place with this size.
    popup->Width = 72;
    popup->Height = 76;
    auto buttons = StatusMenu::instance();
    // What the album has to say hangs above the journal's button.
    auto hint = buttons->CollectionToolTip;
    hint->SetActive(true);
    // Brings the hint to its full size, or the badge might pass just because there is little to
    // cover.
    hint->SetLocalScale(1);
    std::vector<engine::Ref<engine::UIRect>> others{buttons->AdventureButton->Find<engine::UIRect>(),
                                                    hint->Find<engine::UIRect>()};
    // With every further badge in the row the promotion's badge may have to move, so all
    // neighbours are checked again after each one.
    for (int count = 1; count <= 5; count++) {
        auto badge = buttons->EventBadgesRightAligned->AddChild("Badge")->Add<engine::UIRect>();
        badge->SetSizeDelta({72, 72});
        others.push_back(badge);
        engine::RunFrames(3);
        auto camera = badge->GetCanvas()->SeenBy();
        // The popup's Y counts down from the top, but places on the screen count up from the
        // bottom. At a height of 720, a Y of 100 becomes 620.
        float top = float(engine::Screen->Height() - popup->Y);
        for (auto& other : others)
            for (float y : {top, top - 38, top - 76}) {
                // Tests three places on the middle line of the badge, 36 being half of its width
                // of 72: the upper edge, the middle 38 below it and the lower edge at 76.
                engine::Vector2 place(float(popup->X) + 36, y);
                EXPECT_FALSE(other->Contains(place, camera)) << count << " " << other->Object().Name();
            }
    }
    // Its promotion ends with it.
    popup->click("click");
    EXPECT_FALSE(ServiceManager::CRM().IsBadgeShown());
}

// Promotions that come around a level, and a player who has nothing but a mouse.
class PromotionAroundLevelTest : public PromotionTest {
protected:
    void EnterLevel() {
        PlayNextLevel();
        ASSERT_TRUE(engine::RunUntil([] { return BoardStartupManager::IsPlayable(); }, 30));
        engine::RunSeconds(1);
    }
    // An idle world isn't enough, since a menu that the player has to leave could still be open
    // over it.
    static bool IsHome() { return ServiceManager::WorldTouch().IsWorldIdle() && !MenuManager->HasNonResidentMenu(); }

    // Clicks whatever leads out of the menus that are open, until the player is there.
    static bool ClickHome(bool (*isThere)() = &IsHome) {
        // Pairs of a menu and the name of a button that leads out of it. Some menus are listed
        // twice, because the button to press depends on what they show at the moment.
        constexpr std::pair<std::string_view, std::string_view> ways[] = {
            {GameConst::Menu_OutOfCoinsMenu, "Accept"},
            {"SettingsMenu", "Close"},
            {"SettingsInGameMenu", "Resume"},
            {GameConst::Menu_RewardsMenu, "Continue"},
            {GameConst::Menu_RewardsMenu, "Tap"},
            {GameConst::Menu_PregameMenu, "Close"},
            {GameConst::Menu_PostgameMenu, "Continue"},
            {GameConst::Menu_PostgameMenu, "Back"},
            {GameConst::Menu_PowerupPurchaseMenu, "Close"},
        };
        // Every round takes at least half a second, so a player who is stuck is given up after 30
        // seconds of game time or more.
        for (int tries = 0; tries < 60; tries++) {
            if (isThere()) return true;
            // Passes a dialog with a click low in the middle of the window, as heights count from
            // the bottom here.
            if (ZkDialogBox::Find()) engine::Input->Play("click 640 90");
            for (auto [menu, name] : ways) {
                // Looked up anew for each pair, because the click before may have closed this menu
                // or opened it.
                auto open = MenuManager->GetMenu(menu);
                if (!open) continue;
                for (auto& button : open->FindAllBelow<engine::Button>())
                    if (button->Object().Name() == name) engine::Input->Play("click " + Text(PlaceOf(*button)));
                engine::RunSeconds(0.5f);
            }
            engine::RunSeconds(0.5f);
        }
        return false;
    }
    // One that gives, one that sells and one that opens a menu. They leave the player in different
    // menus, and ClickHome() has to find the way out of each.
    static constexpr const char* asked[] = {
        R"({"type": "gift_item", "subtype": "ROCKET", "amount": 1})",
        R"({"type": "store_powerup", "subtype": "ROCKET", "amount": 3, "price": 50000})",
        R"({"type": "settings"})",
    };
};

TEST_F(PromotionAroundLevelTest, WhoeverAcceptsOneAfterALevelFindsTheWayBack) {
    Begin();
    for (auto data : asked)
        for (auto result : {RoundResultType::lose, RoundResultType::win, RoundResultType::quit})
            for (float patience : {0.f, 0.1f, 2.f}) {
                SCOPED_TRACE(std::string(data) + std::string(engine::NameOf(result)) + std::to_string(patience));
                // Three promotions, three results and three waits make 27 rounds. Each starts from
                // the same progress, so a round that was won doesn't change the next.
                PlayerState::SetMaxLevelCompleted(12);
                EnterLevel();
                engine::Destroy(engine::FindComponent<InGameView>());
                Offer("deep_link", data);
                // Whoever leaves a level does so under leaves.
                if (result != RoundResultType::win) {
                    TransitionManager::Begin(TransitionType::LEAVES, 0.1f, {});
                    engine::RunSeconds(0.2f);
                }
                // The round isn't played to its end: its result is reported directly, which raises
                // the trigger that takes the offer made above.
                ServiceManager::LevelFlow().OnGameFinished(result, 100, 3, -1, true);
                ASSERT_TRUE(IsShown());
                // Accepting at once, after 0.1 and after 2 seconds meets the change of screens at
                // different moments, and none of them may leave the player stuck.
                engine::RunSeconds(patience);
                popup->click("ok");
                engine::RunSeconds(1);
                EXPECT_FALSE(TransitionManager::HasTransition()) << "nobody sees what to press";
                ASSERT_TRUE(ClickHome()) << GameManager->TopActionName();
            }
}

// A booster is wanted, and there are too few coins.
TEST_F(PromotionAroundLevelTest, WhoeverAcceptsOneInALevelPlaysOn) {
    Begin();
    PlayerState::SetMaxLevelCompleted(12);
    PlayerState::ConsumeByType(ResourceType::Coins, PlayerState::GetCoinCurrency());
    EnterLevel();
    for (auto data : asked) {
        SCOPED_TRACE(data);
        ASSERT_TRUE(engine::RunUntil([] { return IsAwaitingMove(); }, 30));
        // Needed in every pass, since the gift of the first one adds a rocket. With a rocket in
        // stock, pressing the booster would use it instead of offering to buy more.
        while (InventoryManager::GetPowerups(BoosterType::ROCKET) > 0)
            InventoryManager::ConsumePowerup(BoosterType::ROCKET);
        BoosterController::instance()->GetView(BoosterType::ROCKET)->OnPressed();
        engine::RunSeconds(1);
        Offer("deep_link", data);
        // The purse is empty, so the purchase fails, and that is what triggers the promotion in
        // the middle of a level.
        engine::FindComponent<PowerupPurchaseController>()->PurchasePressed();
        ASSERT_TRUE(IsShown());
        engine::RunSeconds(1);
        popup->click("ok");
        engine::RunSeconds(1);
        // Being there means something else than after a level: the board awaits a move and no menu
        // is left over it.
        EXPECT_TRUE(ClickHome([] { return IsAwaitingMove() && !MenuManager->HasNonResidentMenu(); }));
    }
}

// What the stand-in server offers to players.
class ShippedPromotionsTest : public GameTest {
protected:
    ShippedPromotionsTest() {
        // Works on copies in the test's own folder, so the backend finds its files below one root
        // and the sources stay untouched.
        for (std::string name : {"/promotions.json", "/downloads/promotions"}) {
            std::filesystem::create_directories(folder + "/backend/downloads");
            std::filesystem::copy(SourceDir("/backend") + name, folder + "/backend" + name,
                                  std::filesystem::copy_options::recursive);
        }
        // The backend reads the game's clock, so both agree on the time even when the test moves
        // it on by steps.
        world = std::make_unique<backend::Backend>(
            backend::Backend::Options{folder + "/backend", [] { return engine::Time->WallTime(); }});
        StartServer([this](const backend::HttpQuestion& question) {
            // Notes every address that the game asks for, so a test can tell later which pictures
            // were fetched.
            asked += question.target + " ";
            return world->Answer(question);
        });
    }
    void ReachTitle() {
        if (std::getenv("PROMOTION_PICTURES")) {
            // Has to be set before the window opens, because SDL chooses its video driver when
            // video starts. Without the variable for pictures no window is opened here.
            setenv("SDL_VIDEODRIVER", "offscreen", 1);
            engine::Window->Open("Test");
        }
        engine::Time->SetStepped(true);
        auto environment = CreateLocalhostConfig();
        environment->GSAddress = Url() + "/gs/";
        environment->CrmAddress = Url();
        environment->AnalyticsAddress = "";
        environment->HasCompanion = false;
        // The addresses must be in place before the scene is loaded, or the start would not ask
        // the server of this test.
        ServiceManager::SetEnvironment(environment);
        ASSERT_TRUE(engine::LoadScene("GameMain"));
        ASSERT_TRUE(engine::RunUntil([] { return IsOpen(GameConst::Menu_MainMenu); }, 30));
    }
    // Shows what is drawn to whoever asks for it.
    void Photograph(const std::string& name) {
        if (const char* pictures = std::getenv("PROMOTION_PICTURES"))
            engine::SaveScreenshot(std::string(pictures) + "/" + name + ".png");
    }

    // Clicks a place of a popup, in units at a screen height of 720 from the popup's corner.
    void Click(int x, int y) {
        // The popup's size in the same units as x and y. In a window of 1280 by 720 the scale is
        // 1, so (500, 450) lies at 200 + 500 = 700 across and 80 + 450 = 530 down, which is played
        // as a height of 190 from the bottom.
        constexpr int width = 880, height = 560;
        int screenWidth = engine::Screen->Width(), screenHeight = engine::Screen->Height();
        double scale = screenHeight / 720.;
        int left = int((screenWidth - width * scale) / 2 + x * scale),
            top = int((screenHeight - height * scale) / 2 + y * scale);
        engine::Input->Play("click " + std::to_string(left) + " " + std::to_string(screenHeight - top));
        engine::RunSeconds(0.5f);
    }
    std::unique_ptr<backend::Backend> world;
    std::string asked;
};

TEST_F(ShippedPromotionsTest, GreetSellAndGive) {
    ReachTitle();
    // As long as the later wait for the news may take, so a promotion for a new player would have
    // had its chance to appear.
    engine::RunSeconds(6);
    EXPECT_FALSE(IsShown()) << "the player is new";
    // One completed level is what makes the player no longer new; the second start below then
    // brings the news.
    PlayerState::SetMaxLevelCompleted(1);
    engine::RunSeconds(2);
    engine::App->Run({.Headless = true, .Frames = 0});
    BeginAnew();

    ReachTitle();
    ASSERT_TRUE(engine::RunUntil([] { return IsShown(); }, 6));
    engine::RunSeconds(1);
    Photograph("news");
    engine::Input->Play("key escape");
    engine::RunSeconds(1);
    // The key that closes the news must not reach the title as well and bring up its warning.
    EXPECT_FALSE(IsShown() || IsOpen(GameConst::Menu_WarningPopup));

    EnterWorld();
    ASSERT_TRUE(engine::RunUntil([] { return ServiceManager::WorldTouch().IsWorldIdle(); }, 60));
    // The nest would introduce itself.
    GameConfig::instance().Events->Collection.Events.clear();
    // Loads again after the list has been emptied, so the manager doesn't keep the events it had
    // read before.
    ServiceManager::SocialEventsManager().LoadData();
    PlayerState::SetMaxLevelCompleted(20);
    auto& promotions = ServiceManager::CRM();
    promotions.CheckTrigger("map_ready", {});
    ASSERT_TRUE(promotions.IsBadgeShown());
    engine::RunSeconds(1);
    Photograph("badge");
    promotions.HideBadge();
    // Six rockets are enough to make the offer pointless. They are used up again below, because
    // the sale needs a player who still gets it.
    InventoryManager::AddPowerups(BoosterType::ROCKET, 6);
    engine::RunFrames(1);
    EXPECT_FALSE(promotions.CheckTrigger("map_ready", {})) << "who has so many needs none";
    for (int i = 0; i < 6; i++) InventoryManager::ConsumePowerup(BoosterType::ROCKET);
    engine::RunFrames(1);
    int rockets = RedeemableItem::Create("ROCKET", 1)->Balance();
    // Makes sure that the price of 50 can be paid, whatever the player has earned so far.
    PlayerState::AddGameBonus(RedeemableItem::Create("Coins", 60), "test", false);
    int coins = PlayerState::GetCoinCurrency();
    // Raises the trigger by its name, in place of a click on the badge that was put away above.
    promotions.CheckTrigger("map_badge_click_offer", {});
    ASSERT_TRUE(IsShown());
    engine::RunSeconds(1);
    Photograph("offer");
    Click(500, 450);
    EXPECT_FALSE(IsShown());
    // The price and amount are those of the copied promotion files, so a change there has to be
    // followed here.
    EXPECT_EQ(PlayerState::GetCoinCurrency(), coins - 50);
    EXPECT_EQ(RedeemableItem::Create("ROCKET", 1)->Balance(), rockets + 3);
    EXPECT_FALSE(promotions.CheckTrigger("map_ready", {})) << "the badge goes with the offer";
    SeeRewards();

    promotions.CheckTrigger("back_to_map", {});
    ASSERT_TRUE(IsShown());
    engine::RunSeconds(1);
    Photograph("gift");
    // Read before the click, because the gift is added as soon as it is accepted and the rewards
    // menu just shows it.
    int bombs = RedeemableItem::Create("BOMB", 1)->Balance();
    Click(500, 450);
    EXPECT_EQ(RedeemableItem::Create("BOMB", 1)->Balance(), bombs + 1);
    EXPECT_TRUE(IsOpen("RewardsMenu"));

    // A change of language has to make the game fetch the pictures again, which shows in the
    // addresses noted by the server.
    ScriptLocalization::SetCurrentLanguage("German");
    engine::RunSeconds(3);
    EXPECT_NE(asked.find("/promotions/de/news.png"), asked.npos) << "the others come in the new language";
}
}
