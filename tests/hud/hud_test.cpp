/*
 * Tests the bars around the world: which buttons they show, what a press on them opens, how
 * notices and counters behave, and how purchases and gifts change the balance. Begin() ships small
 * templates for the screens that the bars lead to, waits for an idle world and stores the status
 * menu in hud, so settings that the start depends on are made before it. Most tests then change
 * the player's state directly, let game time pass and read the buttons, the open menus or the
 * queue of actions. The waits are part of the checks, since many of them concern presses that come
 * too early or twice.
 */
#include "app/config/game_config.h"
#include "app/player/mail.h"
#include "app/player/player_animals.h"
#include "app/player/player_state.h"
#include "app/player/player_tutorials.h"
#include "app/player/social_friend.h"
#include "app/store/coin_currency.h"
#include "app/store/inventory_boosters.h"
#include "app/store/inventory_cosmetics.h"
#include "app/store/player_currency.h"
#include "core/constants/tutorials.h"
#include "core/events/global_event.h"
#include "engine/input/input.h"
#include "events/badges/base_event_badge.h"
#include "hud/status_menu.h"
#include "services/social/mail_service.h"
#include "services/social/social_events_manager.h"
#include "social/social_panel_controller.h"
#include "story/steps/animal_menu_steps.h"
#include "tests/support/fifty_visits.h"
#include "tests/support/screens_test.h"
#include "ui/booster_store_menu.h"
#include "ui/button_animation.h"
#include "ui/camera_effects.h"
#include "ui/camera_manager.h"
#include "ui/novelty.h"
#include "ui/resources_hud.h"
#include "ui/rewards/reward_success_menu_controller.h"
#include "ui/tutorials.h"
#include "world/choices/customization_mode_menu.h"
#include "world/task_state_manager.h"

namespace {

// A mailbox that holds whatever the test puts into it. Each letter has a default friend as its
// sender.
struct Letters : IMailService {
    std::vector<std::shared_ptr<Mail>> Mailbox() const override { return letters; }
    std::optional<SocialFriend> GetSenderFromMail(const Mail&) const override { return SocialFriend(); }
    std::vector<std::shared_ptr<Mail>> letters;
};

// The bars around the world.
class HUDTest : public GameTest {
protected:
    // All screens are there that the HUD can lead to.
    void Begin() {
        for (auto* menu :
             {GameConst::Menu_InboxMenu, GameConst::Menu_Animal_Interact, GameConst::Menu_CustomizationMode})
            Ship("Menus/" + std::string(menu) + ".template", R"({"CanvasGroup": {}})");
        // A menu with nothing in it but the modal property, used to see how the bars react to any
        // such menu.
        Ship("Menus/Modal.template", R"({"CanvasGroup": {}, "OzmMenuProperty": {"Modal": true}})");
        ReachWorld();
        engine::RunUntil([] { return ServiceManager::WorldTouch().IsWorldIdle() && StatusMenu::instance(); }, 60);
        engine::RunSeconds(0.5f);
        hud = StatusMenu::instance();
    }
    // Lists the active buttons in a fixed order, each name followed by a space. It asks for the
    // button's own flag, so a button counts as shown even while its group is transparent.
    std::string Shown() const {
        std::string names;
        for (auto& button : {hud->SettingsButton, hud->PlayButton, hud->CollectionButton, hud->InboxButton})
            if (button->Active()) names += button->Name() + " ";
        return names;
    }
    // Asks for the current instance on each call, while hud keeps the one that Begin() found.
    static ResourcesHUD& Bar() { return *StatusMenu::instance()->ResourcesHUD; }
    engine::Ref<StatusMenu> hud;
};

TEST_F(HUDTest, EachStateShowsItsButtons) {
    auto mail = std::make_shared<Letters>();
    // One letter that isn't redeemed yet is what brings the inbox button up. Redeeming it at the
    // end of the test takes the button away again.
    mail->letters.push_back(std::make_shared<Mail>());
    ServiceManager::SetMail(mail);
    Begin();
    PlayerState::TutorialCompleted(GameConst::TUTORIAL_WashFTUE_2, true, false);
    // The hand for new players points at the play button as long as that is there.
    auto& hand = *hud->PlayButtonTutorialArrow;
    hud->PointAtPlayButton();
    struct {
        HUDState state;
        std::string buttons;
    } cases[] = {{HUDState::NONE, ""},
                 {HUDState::TOP, "Settings "},
                 {HUDState::BOTTOM, "Play Collection Inbox "},
                 {HUDState::ALL, "Settings Play Collection Inbox "}};
    for (auto& [state, buttons] : cases) {
        SCOPED_TRACE(std::string(engine::NameOf(state)));
        GameManager->SetHUDState(state);
        engine::RunSeconds(0.2f);
        EXPECT_EQ(Shown(), buttons);
        MenuManager->PushMenu("Modal");
        engine::RunSeconds(0.2f);
        EXPECT_EQ(Shown(), "");
        MenuManager->PopNow("Modal");
        // A single frame has to be enough for the buttons to return after the modal menu.
        engine::RunFrames(1);
        EXPECT_EQ(Shown(), buttons);
        EXPECT_EQ(hand.ActiveInTree(), hud->PlayButton->Active());
    }
    mail->letters[0]->IsRedeemed = true;
    // The change to the letter was made behind the bars' back, so they are told to look again.
    hud->Animate();
    engine::RunSeconds(0.2f);
    EXPECT_FALSE(hud->InboxButton->Active());
}

TEST_F(HUDTest, NoButtonFlashesUpBetweenTwoMenus) {
    Begin();
    GameManager->SetHUDState(HUDState::ALL);
    auto expectNoFlash = [&](const char* after) {
        for (int frame = 0; frame < 12; frame++) {
            // Two frames run with no menu open, then the next menu comes. In all twelve frames the
            // buttons must be either inactive or in a group with alpha 0.
            if (frame == 2) MenuManager->PushMenu("Modal");
            engine::RunFrames(1);
            ASSERT_TRUE(Shown().empty() || hud->GroupCanvas->Alpha == 0) << "frame " << frame << " after " << after;
        }
    };
    MenuManager->PushMenu("Modal");
    engine::RunSeconds(0.5f);
    MenuManager->PopNow("Modal");
    expectNoFlash("a menu");
    // Removes the menu that the check above has pushed, so that the second case begins without
    // one.
    MenuManager->PopNow("Modal");
    GameManager->SetHUDState(HUDState::NONE);
    engine::RunSeconds(0.5f);
    GameManager->SetHUDState(HUDState::ALL);
    expectNoFlash("a story");
}

using LooksTest = ScreensTest;
TEST_F(LooksTest, OfMendedPlacesCanBeChangedLater) {
    ReachWorld();
    ASSERT_TRUE(
        engine::RunUntil([] { return ServiceManager::WorldTouch().IsWorldIdle() && StatusMenu::instance(); }, 60));
    auto hud = StatusMenu::instance();
    hud->Animate();
    // With no mended place to change there is no such button. A task that stands at one of its
    // choices makes it appear.
    EXPECT_FALSE(hud->CustomizeButton->Active());
    TaskStateManager::SetWorldTaskState("ch1_liamdoor", TaskState::CHOICE0);
    hud->Animate();
    EXPECT_TRUE(hud->CustomizeButton->Active());

    // A few words tell of it. The press leads to such a place.
    LocalConfig::instance()->SkipFTUE = false;
    ASSERT_TRUE(engine::RunUntil([] { return Tutorials::IsPlayingTutorial(); }, 5));
    engine::RunSeconds(2);
    Take("hud_looks_tutorial");
    engine::RunSeconds(0.2f);
    hud->CustomizePressed();
    engine::RunSeconds(2);
    ASSERT_TRUE(IsOpen(GameConst::Menu_CustomizationMode));
    Take("hud_looks");
    auto node = MenuManager->GetMenu(GameConst::Menu_CustomizationMode)->FindBelow<CustomizationNode>();
    ASSERT_TRUE(node);
    auto place = node->Object().Find<engine::UIRect>();
    // The way from the middle of the screen to the node. It must be less than half of the middle's
    // own distance from the edge: on a canvas 800 wide the middle is at 400, so the node may be up
    // to 200 away.
    Vector2 middle = place->ParentRect()->Size() / 2, way = place->Position() - middle;
    EXPECT_LT(std::abs(way.x), middle.x / 2);
    EXPECT_LT(std::abs(way.y), middle.y / 2);
}

TEST_F(HUDTest, WhoHasFoundTheLooksIsNotLedThere) {
    Begin();
    TaskStateManager::SetWorldTaskState("ch1_liamdoor", TaskState::CHOICE0);
    hud->Animate();
    // The player finds the button without help while lessons are still skipped. When they are
    // allowed below, three seconds must pass without the lesson.
    hud->CustomizePressed();
    MenuManager->PopNow(GameConst::Menu_CustomizationMode);
    LocalConfig::instance()->SkipFTUE = false;
    Novelty::BeginReturn();
    EXPECT_FALSE(engine::RunUntil([] { return Tutorials::IsPlayingTutorial(); }, 3));
    EXPECT_TRUE(hud->CustomizeButton->Active());
}

TEST_F(HUDTest, OnlyOnePressOfPlayCounts) {
    Begin();
    hud->PlayButtonPressed();
    hud->PlayButtonPressed();
    // Both presses come before any frame runs, and only one action may result from them.
    EXPECT_EQ(GameManager->ActionFSM->ListStackStates().size(), 1u);
    ASSERT_TRUE(engine::RunUntil([] { return IsOpen(GameConst::Menu_PregameMenu); }, 5));
    engine::RunSeconds(1);
    Press(GameConst::Menu_PregameMenu, "Close");
    ASSERT_TRUE(engine::RunUntil([] { return ServiceManager::WorldTouch().IsWorldIdle(); }, 5));
    EXPECT_TRUE(hud->PlayButton->Active());

    // After the last level there is none to play.
    PlayerState::SetMaxLevelCompleted(GameConfig::MaxPlayableLevel());
    hud->Animate();
    EXPECT_TRUE(hud->PlayButtonDisabled->Active());
    EXPECT_EQ(hud->PlayButtonText->Text(), std::to_string(GameConfig::MaxPlayableLevel()));
    engine::RunSeconds(0.3f);
    hud->PlayButtonPressed();
    engine::RunSeconds(1);
    EXPECT_FALSE(IsOpen(GameConst::Menu_PregameMenu));
    Press(GameConst::Menu_EndOfContentPopup, "Okay");
    engine::RunSeconds(1);
    EXPECT_TRUE(ServiceManager::WorldTouch().IsWorldIdle());
}

TEST_F(HUDTest, OfTwoButtonsOnlyTheFirstOpensSomething) {
    // Must be set before Begin(), which starts the game.
    HasEvents = true;
    Begin();
    PlayerState::SetMaxLevelCompleted(7);
    ServiceManager::SocialEventsManager().InitScheduledEvents();
    auto harvest = engine::FindComponent<BaseEventBadge>();
    ASSERT_TRUE(harvest);
    // Five buttons are pressed with no frame in between. Only this first one may open something,
    // the others must find the bars busy.
    hud->CustomizePressed();
    harvest->OnTap();
    Bar().LeavesPressed();
    hud->SocialPanel->EventsPressed();
    hud->SettingsPressed();
    // The other badges ask this.
    EXPECT_TRUE(hud->EventBadgePressed());
    engine::RunSeconds(1);
    EXPECT_TRUE(hud->EventBadgePressed()) << "as long as Looks is open";
    EXPECT_TRUE(IsOpen(GameConst::Menu_CustomizationMode) && GameManager->ActionFSM->IsEmpty());
    EXPECT_EQ(GameManager->State(), GameState::WORLD);

    // Nor does a link.
    client->Links.CheckHandlers("zk/interact/Lion");
    for (bool pause : {true, false}) engine::App->SetPaused(pause);
    EXPECT_TRUE(GameManager->ActionFSM->IsEmpty());
    EXPECT_FALSE(client->Links.GetUrl().empty()) << "it waits";
}

TEST_F(HUDTest, TwoNewAnimalsAreAnnouncedOneAfterTheOther) {
    Begin();
    PlayerState::TutorialCompleted(GameConst::TUTORIAL_WashFTUE_2, true, false);
    hud->Animate();
    for (auto* animal : {"Lion", "Zebra"}) PlayerState::UnlockAnimalCollection(animal);
    ASSERT_TRUE(engine::RunUntil([] { return GameManager->HasAction(); }, 2));
    // Both notices are queued at once and play in turn. While they do, a blocker keeps clicks
    // away; about 3.5 seconds after the first begins, both are over and the world reacts again.
    EXPECT_EQ(GameManager->ActionFSM->ListStackStates().size(), 2u);
    engine::RunSeconds(0.5f);
    EXPECT_TRUE(hud->NoClickBlocker->Active());
    engine::RunSeconds(3);
    EXPECT_TRUE(GameManager->ActionFSM->IsEmpty() && GameManager->StoryFSM->IsEmpty());
    EXPECT_FALSE(hud->NoClickBlocker->Active());
    EXPECT_TRUE(ServiceManager::WorldTouch().IsInteractive());
    EXPECT_TRUE(hud->CollectionsNumNotice->Object().ActiveInTree());

    // Nobody knows of him before he joins.
    PlayerState::UnlockAnimal("Trickster");
    // The animal itself is unlocked first here. For the two above, the entry in the album was
    // enough to announce them.
    PlayerState::UnlockAnimalCollection("Trickster");
    EXPECT_TRUE(engine::RunUntil([] { return GameManager->HasAction(); }, 2));
}

TEST_F(HUDTest, ClothesThatALinkBringsCallToTheAlbum) {
    Begin();
    PlayerState::TutorialCompleted(GameConst::TUTORIAL_WashFTUE_2, true, false);
    hud->Animate();
    EXPECT_FALSE(hud->CollectionsNumNotice->Object().ActiveInTree());
    InventoryManager::UnlockOutfit(38);
    engine::RunSeconds(2);
    EXPECT_TRUE(hud->CollectionsNumNotice->Object().ActiveInTree());
    // The press alone clears the mark for new clothes, even before the album has been looked at.
    hud->CollectionButton->Find<engine::Button>()->Press();
    EXPECT_FALSE(InventoryManager::HasNewOutfitUnlock()) << "until it is opened";
}

TEST_F(HUDTest, APressDoesNothingWhileAnAnimalIsAnnounced) {
    Begin();
    // The place is taken once, before the notice appears, so both presses hit the same pixel.
    Vector3 play = CameraManager->GetUICamera()->WorldToScreen(hud->PlayButton->Position());
    auto press = [&] {
        engine::Input->Play("click " + std::to_string(int(play.x)) + " " + std::to_string(int(play.y)));
    };
    GameManager->PushState(std::make_shared<ActionAnimalUnlockNotification>("Lion"));
    engine::RunSeconds(0.5f);
    press();
    engine::RunSeconds(2);
    // The press during the notice is lost: 2.5 seconds after the start nothing is waiting. The
    // same press works as soon as the notice is over.
    EXPECT_FALSE(GameManager->HasAction()) << "nor is it kept";
    press();
    EXPECT_TRUE(engine::RunUntil([] { return IsOpen(GameConst::Menu_PregameMenu); }, 0.5f));
}

TEST_F(HUDTest, ANoticeEndsWithTheBarsThatShowIt) {
    Begin();
    GameManager->PushState(std::make_shared<ActionAnimalUnlockNotification>("Lion"));
    engine::RunSeconds(0.5f);
    EXPECT_TRUE(GameManager->HasAction());
    // As when the world is loaded anew.
    MenuManager->PopNow(GameConst::Menu_StatusBanner);
    MenuManager->PushMenu(GameConst::Menu_StatusBanner, true);
    // The notice belonged to the bars that are gone. It has to end with them, or the game would go
    // on counting it as a running action.
    engine::RunFrames(2);
    EXPECT_FALSE(GameManager->HasAction());
}

TEST_F(HUDTest, ATapOnACounterDoesNotReachTheWorldBehindIt) {
    Begin();
    for (auto& icon : {Bar().CoinIcon, Bar().LeavesIcon}) {
        Vector3 pixel = CameraManager->GetUICamera()->WorldToScreen(icon->Object().Position());
        // Something on the canvas lies under each icon and receives the tap, so the tap stops
        // there.
        EXPECT_FALSE(engine::Pointer->ElementsAt(pixel.XY()).empty()) << icon->Object().Parent()->Name();
    }
}

TEST_F(HUDTest, ACounterStaysWhenItIsPressed) {
    Begin();
    Bar().CoinPanel->Object().Find<ButtonAnimation>()->OnPointerDown({});
    engine::RunSeconds(0.3f);
    // The pressed counter may change its size a little, but it must not shrink away.
    EXPECT_GT(Bar().CoinPanel->Object().LocalScale().x, 0.8f);
}

TEST_F(HUDTest, CoinsCountUpToTheBalance) {
    Begin();
    auto set = [](int coins) {
        // Coins are kept in two parts, chosen by the first argument. Emptying one makes the
        // balance exactly the number given.
        CoinCurrency::Set(true, 0);
        CoinCurrency::Set(false, coins);
        Bar().UpdateAllText();
    };
    struct {
        int coins;
        float width;
    } widths[] = {{99, 60}, {100, 80}, {1000, 100}};
    // The panel widens in steps with the text: 60 for two digits, 80 for three and 100 for four
    // with their comma.
    for (auto& [coins, width] : widths) {
        set(coins);
        EXPECT_EQ(Bar().CoinPanel->Size().x, width) << coins;
    }
    set(1120);
    ResourcesHUD::PauseCoinUpdate();
    // While updates are paused, the balance grows to 1,200 but the text stays at 1,120.
    PlayerState::AddCoinCurrency(80, false);
    engine::RunSeconds(1);
    EXPECT_EQ(Bar().CoinsText->Text(), "1,120");
    ResourcesHUD::ResumeCoinUpdate();
    engine::RunSeconds(0.25f);
    auto shown = Bar().CoinsText->Text();
    // After a quarter of a second the text is about halfway, 1,120 + 40 = 1,160, so the whole way
    // takes about half a second. The texts are compared as strings, which works because they are
    // equally long.
    EXPECT_GT(shown, "1,150");
    EXPECT_LT(shown, "1,170");
    engine::RunSeconds(0.3f);
    EXPECT_EQ(Bar().CoinsText->Text(), "1,200");
}

TEST_F(HUDTest, AMessageLeavesTheBalancesToWhatHasChangedBelowIt) {
    Begin();
    // Opens a message, lets something change below it, closes the message and returns how many
    // balances are shown then.
    auto read = [](auto happens) {
        MenuManager->ShowWarning("Something happens below.");
        engine::RunSeconds(1);
        happens();
        Press(GameConst::Menu_WarningPopup, "Accept");
        engine::RunSeconds(0.5f);
        return ResourcesHUD::GetActiveTypes().size();
    };
    ResourcesHUD::ShowTypes({ResourceType::Coins});
    // One balance was shown when the message opened, and two are asked for while it is open.
    // Closing it must leave the two, not bring back the one.
    EXPECT_EQ(read([] { ResourcesHUD::ShowAll(true); }), 2u) << "an offer has closed";
    auto beginStory = [] {
        GameManager->SetHUDState(HUDState::NONE);
        ResourcesHUD::ShowAll(false);
    };
    // The same the other way round: a story that hides the balances during the message must find
    // them still hidden afterwards.
    EXPECT_EQ(read(beginStory), 0u);
}

TEST_F(HUDTest, ABoosterCostsItsPriceAndNoCoinLess) {
    Begin();
    InventoryExchange offer{"Offer", ResourceType::Coins, 60, {{"RainbowSpawnBooster", 1}}};
    // One coin too few, and exactly enough.
    for (int coins : {59, 60}) {
        SCOPED_TRACE(coins);
        CoinCurrency::Set(true, 0);
        CoinCurrency::Set(false, coins);
        int before = InventoryManager::GetPregameBoosters(PregameItemType::RainbowSpawnBooster);
        auto store = MenuManager->PushMenu(GameConst::Menu_BoosterStoreMenu, true)->Find<BoosterStoreMenu>();
        // The callback refers to the local store, so it has to run within this pass of the loop.
        store->Init({offer}, [&](int) { store->Close(); });
        engine::RunSeconds(0.5f);
        Press(GameConst::Menu_BoosterStoreMenu, "Buy");
        engine::RunSeconds(0.5f);
        if (coins < 60) {
            EXPECT_TRUE(IsOpen(GameConst::Menu_OutOfCoinsMenu));
            Press(GameConst::Menu_OutOfCoinsMenu, "Accept");
            // The store is still open after the message about missing coins and has to be closed
            // by hand. No action may be left then.
            store->Close();
            engine::RunSeconds(0.5f);
            EXPECT_FALSE(GameManager->HasAction());
            continue;
        }
        // Whoever thinks again can still buy.
        Press(GameConst::Menu_ConfirmPurchaseMenu, "No");
        engine::RunSeconds(0.5f);
        Press(GameConst::Menu_BoosterStoreMenu, "Buy");
        Press(GameConst::Menu_ConfirmPurchaseMenu, "Yes");
        engine::RunSeconds(0.5f);
        EXPECT_EQ(PlayerState::GetCoinCurrency(), 0);
        // Declining has cost nothing: one purchase later the 60 coins are gone and one booster has
        // been added.
        EXPECT_EQ(InventoryManager::GetPregameBoosters(PregameItemType::RainbowSpawnBooster), before + 1);
        EXPECT_FALSE(IsOpen(GameConst::Menu_BoosterStoreMenu) || IsOpen(GameConst::Menu_ConfirmPurchaseMenu));
    }
}

TEST_F(HUDTest, ThreePressesTakeOneGift) {
    Begin();
    int coins = PlayerState::GetCoinCurrency();
    DailyGiftItem gift;
    gift.Type = PurchaseableItem::Coins;
    gift.ItemReceivedAmount = 3;
    auto popup = MenuManager->PushMenu(GameConst::Menu_RewardSuccessPopup, true)->Find<RewardSuccessMenuController>();
    popup->Init(gift);
    EXPECT_EQ(popup->AmountLabel->Text(), "3");
    engine::RunSeconds(0.5f);
    // The presses come 0.3 seconds apart while the popup is still closing, which it is even after
    // the third. Only one may count: the balance grows by 3, not by 9.
    for (int press = 0; press < 3; press++) {
        popup->ClosePressed();
        engine::RunSeconds(0.3f);
    }
    EXPECT_TRUE(IsOpen(GameConst::Menu_RewardSuccessPopup));
    engine::RunSeconds(1);
    EXPECT_FALSE(IsOpen(GameConst::Menu_RewardSuccessPopup));
    EXPECT_EQ(PlayerState::GetCoinCurrency(), coins + 3);

    // A gift without anything in it can be closed, too.
    popup = MenuManager->PushMenu(GameConst::Menu_RewardSuccessPopup, true)->Find<RewardSuccessMenuController>();
    // With nothing to hand over, the popup closes within the press itself, without a frame in
    // between.
    popup->Init({});
    popup->ClosePressed();
    EXPECT_FALSE(IsOpen(GameConst::Menu_RewardSuccessPopup));
}

TEST_F(HUDTest, SettingsGiveTheWorldBack) {
    Begin();
    hud->SettingsPressed();
    ASSERT_TRUE(IsOpen(GameConst::Menu_SettingsMenu));
    // The state changes with the press, but the world is idle again only after the menu has
    // closed.
    EXPECT_EQ(GameManager->State(), GameState::SETTINGS);
    engine::RunSeconds(0.5f);
    Press(GameConst::Menu_SettingsMenu, "Close");
    engine::RunSeconds(0.5f);
    EXPECT_TRUE(ServiceManager::WorldTouch().IsWorldIdle());
    EXPECT_TRUE(ServiceManager::WorldTouch().IsInteractive());
    EXPECT_EQ(Shown(), "Settings Play ");
}

TEST_F(HUDTest, TheBackKeyAsksOnceOnTheTitle) {
    // Starts at the title without entering the world, so the stack holds only the title and the
    // question.
    Launch();
    ASSERT_TRUE(engine::RunUntil([] { return IsOpen(GameConst::Menu_MainMenu); }));
    for (int press = 0; press < 2; press++) {
        engine::Input->Play("key escape");
        engine::RunSeconds(0.1f);
        EXPECT_TRUE(IsOpen(GameConst::Menu_WarningPopup));
        // A second press must neither add another question nor close the one that has just opened.
        EXPECT_EQ(MenuManager->GetMenuStack().size(), 2u);
    }
    Press(GameConst::Menu_WarningPopup, "Decline");
    engine::RunSeconds(0.5f);
    Press(GameConst::Menu_MainMenu, "Play");
    EXPECT_TRUE(Reach(GameState::WORLD));
}

TEST_F(HUDTest, FiftyVisitsToTheTitleLeaveNothingBehind) {
    Begin();
    RepeatFiftyTimes([this] {
        hud->OnReturnToMainMenuPressed();
        ASSERT_TRUE(IsOpen(GameConst::Menu_MainMenu));
        engine::RunSeconds(1);
        // On the title none of the bars' buttons may be active, in each of the rounds.
        EXPECT_EQ(Shown(), "");
        Press(GameConst::Menu_MainMenu, "Play");
        ASSERT_TRUE(engine::RunUntil([] { return ServiceManager::WorldTouch().IsWorldIdle(); }, 10));
        engine::RunSeconds(3);
    });
}

TEST_F(HUDTest, FiftyBlurredMenusLeaveNothingBehind) {
    Begin();
    RepeatFiftyTimes([this] {
        hud->SettingsPressed();
        engine::RunSeconds(0.5f);
        EXPECT_TRUE(MenuManager->HasBlur());
        // While the blur is shown the effects hold no world. It has to be back a second after
        // closing, or the next round would begin without it.
        EXPECT_FALSE(CameraEffects->HasWorld());
        Press(GameConst::Menu_SettingsMenu, "Close");
        engine::RunSeconds(1);
        EXPECT_TRUE(CameraEffects->HasWorld());
    });
}
}
