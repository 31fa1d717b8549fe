/*
 * Plays the way around a level with the game's own menus: from the world to the screen before a
 * level, through its end, and back to the world or on to the next level. The last tests look at
 * the transitions that cover the screen in between. Tests reach the world with Begin or
 * ReachWorld, and those about the end of a level use Win or report the result themselves. Time has
 * to run between the steps, since menus slide in, coins fly and states change over several frames.
 * The managers, the player's state and the configuration are shared by all screens, so a test sets
 * them before it opens the screen that reads them.
 */
#include "app/config/game_config.h"
#include "app/game/current_level.h"
#include "app/game/level_flow.h"
#include "app/game/level_rewards.h"
#include "app/game/world_touch.h"
#include "app/player/player_state.h"
#include "app/player/player_tutorials.h"
#include "app/store/inventory_boosters.h"
#include "app/store/player_currency.h"
#include "board/level/board_util.h"
#include "board/rules/board_model.h"
#include "board/screens/in_game_view.h"
#include "board/screens/postgame/postgame_proceed_buttons.h"
#include "board/screens/postgame_menu_controller.h"
#include "board/screens/pregame/pregame_booster_menu_item.h"
#include "board/screens/pregame_menu_controller.h"
#include "core/constants/state_keys.h"
#include "core/constants/times.h"
#include "core/constants/tutorials.h"
#include "engine/base/clock.h"
#include "engine/input/input.h"
#include "engine/physics/body.h"
#include "engine/platform/app.h"
#include "engine/render/text/label.h"
#include "engine/ui/canvas.h"
#include "events/badges/base_event_badge.h"
#include "events/event_menu.h"
#include "services/service_manager.h"
#include "services/social/social_events_manager.h"
#include "story/tutorials/tutorial_manager.h"
#include "tests/support/game_test.h"
#include "ui/camera_manager.h"
#include "ui/icon_and_label_object.h"
#include "ui/resources_hud.h"
#include "ui/transition_manager.h"

namespace {

// The screens before and after a level.
class AroundLevelTest : public GameTest {
protected:
    // The player is in the world, with so many levels behind.
    void Begin(int completed) {
        ReachWorld();
        engine::RunSeconds(1);
        // Set when the world already stands, so it counts for the screens opened from here on and
        // not for the way to the world.
        PlayerState::SetMaxLevelCompleted(completed);
    }
    // The second at the end lets the screen finish opening. Tests that care about the opening
    // itself press Play on their own instead. A failed ASSERT leaves this helper but not the test
    // that called it.
    void OpenPregame() {
        Press(GameConst::Menu_StatusBanner, "Play");
        ASSERT_TRUE(engine::RunUntil([] { return IsOpen(GameConst::Menu_PregameMenu); }, 5));
        engine::RunSeconds(1);
    }
    // Looks among the items that exist right now, so the screen before a level must be open.
    // Otherwise the reference is empty, and callers use it without asking.
    static engine::Ref<PregameBoosterMenuItem> Item(PregameItemType type) {
        for (auto& item : engine::FindComponents<PregameBoosterMenuItem>())
            if (item->ItemType == type) return item;
        return {};
    }
    // A finger on the middle of it, whatever lies above.
    static void Tap(const SceneObject& button) {
        // A canvas seen by a camera has its places in the world, and they must be projected to the
        // screen first. Without a camera they are screen places already.
        auto camera = button.FindAbove<engine::Canvas>()->SeenBy();
        Vector3 place = camera ? camera->WorldToScreen(button.Position()) : button.Position();
        engine::Input->Play("click " + std::to_string(int(place.x)) + " " + std::to_string(int(place.y)));
        engine::RunSeconds(0.3f);
    }
    // Ends the level by reporting a win, without playing it. The caller must have started a level.
    // Afterwards the win screen has just opened, so tests count their seconds from there.
    void Win() {
        ASSERT_TRUE(engine::RunUntil([] { return bool(engine::FindComponent<InGameView>()); }, 5));
        engine::RunSeconds(4);
        auto* board = BoardUtil::BoardModel();
        BlockModel piece(BlockColors::BLUE, BlockTypes::MATCH);
        piece.Set(BlockModel::BlockModifier::COIN);
        // Five pieces with a coin are broken, which adds 5 coins to what the level pays.
        for (int i = 0; i < 5; i++) board->BlockBreakEvent.Invoke(board->GetTile(0, 0), &piece, false, 0);
        ServiceManager::LevelFlow().OnGameFinished(RoundResultType::win, 1000, 0, -1, true);
        ASSERT_TRUE(engine::RunUntil([] { return IsOpen(GameConst::Menu_PostgameMenu); }, 5));
    }
};

TEST_F(AroundLevelTest, TheFirstPressOfPlayCounts) {
    using enum PregameItemType;
    Begin(12);
    // New players have two of each.
    ASSERT_EQ(InventoryManager::GetPregameBoosters(BombSpawnBooster), 2);
    // In the level before.
    InventoryManager::ConsumePregameBooster(RainbowSpawnBooster);
    OpenPregame();
    // The screen sets a stronger gravity while it is open. It has to put back -9.81 when it goes,
    // or everything else would fall about ten times as fast.
    EXPECT_FLOAT_EQ(engine::Physics->Gravity.y, -100);
    Item(BombSpawnBooster)->Tapped();
    EXPECT_TRUE(Item(BombSpawnBooster)->Selected());
    // Play is pressed twice and then Close, all at once. Only the first press may count: of two
    // bombs one is left, not none, and the level still begins.
    Press(GameConst::Menu_PregameMenu, "Play");
    Press(GameConst::Menu_PregameMenu, "Play");
    Press(GameConst::Menu_PregameMenu, "Close");
    EXPECT_FLOAT_EQ(engine::Physics->Gravity.y, -9.81f);
    EXPECT_EQ(InventoryManager::GetPregameBoosters(BombSpawnBooster), 1);
    EXPECT_EQ(GameManager->PregameInventory, (std::vector{PregameBomb, PregameLine}));
    EXPECT_TRUE(InventoryManager::GetPregameUsage(BombSpawnBooster));
    EXPECT_FALSE(InventoryManager::GetPregameUsage(RainbowSpawnBooster)) << "reports would count it for each level";
    ASSERT_TRUE(engine::RunUntil([] { return bool(engine::FindComponent<InGameView>()); }, 5));
    engine::RunSeconds(1);
    // The board's state lies on top of the world's, and each is there once despite the second
    // press.
    EXPECT_EQ(GameManager->WorldFSM->ListStackStates(), (std::vector<std::string>{"StateBoard", "StateWorld"}));
}

TEST_F(AroundLevelTest, PlayIsSeenWhenItCanBePressed) {
    Begin(9);
    Press(GameConst::Menu_StatusBanner, "Play");
    ASSERT_TRUE(engine::RunUntil([] { return IsOpen(GameConst::Menu_PregameMenu); }, 5));
    auto play = PregameMenuController::instance()->PlayButton;
    engine::RunFrames(2);
    // At four fifths of its size the button looks ready, so it has to take a finger from then on,
    // not just when it has stopped growing.
    ASSERT_TRUE(engine::RunUntil([&] { return play->Object().LocalScale().x > 0.8f; }, 1));
    EXPECT_TRUE(play->Interactable());
    Tap(play->Object());
    EXPECT_TRUE(engine::RunUntil([] { return bool(engine::FindComponent<InGameView>()); }, 5));
}

TEST_F(AroundLevelTest, OneLockedBoosterAtATimeTellsItsLevel) {
    using enum PregameItemType;
    Begin(2);
    OpenPregame();
    Ref<SceneObject> last;
    // The first booster comes again at the end, to show that a tip that was closed by another can
    // open once more.
    for (auto type : {RainbowSpawnBooster, BombSpawnBooster, ButterflyMultiplierBooster, RainbowSpawnBooster}) {
        auto tip = Item(type)->TooltipObj;
        Item(type)->Tapped();
        engine::RunSeconds(0.3f);
        EXPECT_TRUE(tip->Active());
        // In the first round there is no earlier tip, so nothing is checked then.
        EXPECT_FALSE(last && last->Active());
        last = tip;
    }
    // The last tip has no successor to close it, so it must go by itself.
    engine::RunSeconds(3);
    EXPECT_FALSE(last->Active());
}

TEST_F(AroundLevelTest, ANewBoosterIsExplainedUntilItIsChosen) {
    Begin(6);
    LocalConfig::instance()->SkipFTUE = false;
    Press(GameConst::Menu_StatusBanner, "Play");
    ASSERT_TRUE(engine::RunUntil([] { return IsOpen(GameConst::Menu_PregameMenu); }, 5));
    // Closed this early, the screen has not yet begun the explanation, which must then not start
    // over the world.
    engine::RunSeconds(0.3f);
    Press(GameConst::Menu_PregameMenu, "Close");
    engine::RunSeconds(1);
    EXPECT_FALSE(TutorialManager::IsPlayingTutorial()) << "nobody could end it";

    for (bool isChosenBefore : {false, true}) {
        SCOPED_TRACE(isChosenBefore);
        // Marks the explanation as not yet seen, so that each round gets it again.
        PlayerState::TutorialCompleted(GameConst::TUTORIAL_PregameRainbow_1, false, false);
        Press(GameConst::Menu_StatusBanner, "Play");
        ASSERT_TRUE(engine::RunUntil([] { return IsOpen(GameConst::Menu_PregameMenu); }, 5));
        engine::RunSeconds(0.1f);
        auto slot = Item(PregameItemType::RainbowSpawnBooster);
        // The booster is chosen before the explanation begins. It must still come, and it must
        // still be possible to end it.
        if (isChosenBefore) slot->Tapped();
        engine::RunSeconds(1);
        auto screen = PregameMenuController::instance();
        EXPECT_TRUE(TutorialManager::IsPlayingTutorial());
        // As long as the explanation lasts there is no way out of the screen but the booster.
        // Close comes back when it is over.
        EXPECT_FALSE(screen->CloseButton->Active());
        MenuManager->ShowWarning("A message", "And what it says");
        engine::RunSeconds(1);
        Tap(MenuManager->GetMenu(GameConst::Menu_WarningPopup)->FindBelow<engine::Button>()->Object());
        EXPECT_FALSE(IsOpen(GameConst::Menu_WarningPopup)) << "the booster lies above it";
        Tap(screen->PlayButton->Object());
        EXPECT_TRUE(TutorialManager::IsPlayingTutorial()) << "Play lies in the dark";
        // Outside an explanation, a tap on a chosen booster gives it up again. Here it must stay
        // chosen in both rounds, including the one where it was chosen before.
        Tap(slot->Object());
        EXPECT_FALSE(TutorialManager::IsPlayingTutorial());
        EXPECT_TRUE(slot->Selected());
        EXPECT_TRUE(screen->CloseButton->Active());
        Press(GameConst::Menu_PregameMenu, "Close");
        engine::RunSeconds(1);
    }
}

TEST_F(AroundLevelTest, NoStoreOpensBelowAnExplanation) {
    using enum PregameItemType;
    Begin(19);
    LocalConfig::instance()->SkipFTUE = false;
    // With none left, a tap on this booster would open the store.
    while (InventoryManager::GetPregameBoosters(RainbowSpawnBooster))
        InventoryManager::ConsumePregameBooster(RainbowSpawnBooster);
    // The moments lie around the start of the explanation, because a tap just before it could open
    // the store below it.
    for (float moment : {0.1f, 0.3f, 0.4f, 0.5f, 0.6f}) {
        SCOPED_TRACE(moment);
        PlayerState::TutorialCompleted(GameConst::TUTORIAL_PregameButterfly_1, false, false);
        Press(GameConst::Menu_StatusBanner, "Play");
        ASSERT_TRUE(engine::RunUntil([] { return IsOpen(GameConst::Menu_PregameMenu); }, 5));
        engine::RunSeconds(moment);
        Tap(Item(RainbowSpawnBooster)->Object());
        engine::RunSeconds(1);
        EXPECT_TRUE(TutorialManager::IsPlayingTutorial());
        EXPECT_FALSE(IsOpen(GameConst::Menu_BoosterStoreMenu));
        // This is the booster being explained, so a tap on it ends the explanation.
        Tap(Item(ButterflyMultiplierBooster)->Object());
        EXPECT_FALSE(TutorialManager::IsPlayingTutorial());
        // Should a store have opened after all, it must not stay for the next round.
        MenuManager->PopNow(GameConst::Menu_BoosterStoreMenu);
        Press(GameConst::Menu_PregameMenu, "Close");
        engine::RunSeconds(1);
    }
}

// It was pressed right before Play.
TEST_F(AroundLevelTest, TheExplanationWaitsUntilAnotherPageIsClosed) {
    Begin(19);
    LocalConfig::instance()->SkipFTUE = false;
    PlayerState::TutorialCompleted(GameConst::TUTORIAL_PregameButterfly_1, false, false);
    Press(GameConst::Menu_StatusBanner, "Play");
    ASSERT_TRUE(engine::RunUntil([] { return IsOpen(GameConst::Menu_PregameMenu); }, 5));
    MenuManager->PushMenu(GameConst::Menu_GameLoopPopup, true);
    // Longer than the explanation takes to begin on a free screen, so its absence is due to the
    // page above.
    engine::RunSeconds(2);
    EXPECT_FALSE(TutorialManager::IsPlayingTutorial());
    MenuManager->PopNow(GameConst::Menu_GameLoopPopup);
    // Once that page has gone the explanation starts on its own, without another press.
    engine::RunSeconds(1);
    EXPECT_TRUE(TutorialManager::IsPlayingTutorial());
}

TEST_F(AroundLevelTest, BoughtBoostersAreCountedOneByOneAndChosen) {
    using enum PregameItemType;
    Begin(19);
    int coins = PlayerState::GetCoinCurrency();
    while (InventoryManager::GetPregameBoosters(RainbowSpawnBooster))
        InventoryManager::ConsumePregameBooster(RainbowSpawnBooster);
    OpenPregame();
    auto item = Item(RainbowSpawnBooster);
    EXPECT_TRUE(item->EmptyState->Active());
    // A booster of which the player has none leads to the store instead of being chosen.
    item->Tapped();
    ASSERT_TRUE(IsOpen(GameConst::Menu_BoosterStoreMenu));
    engine::RunSeconds(0.5f);
    // The second offer has three.
    std::vector<engine::Ref<engine::Button>> offers;
    for (auto& button : MenuManager->GetMenu(GameConst::Menu_BoosterStoreMenu)->FindAllBelow<engine::Button>())
        if (button->Object().Name().starts_with("Buy")) offers.push_back(button);
    ASSERT_EQ(offers.size(), 2u);
    offers[1]->Press();
    Press(GameConst::Menu_ConfirmPurchaseMenu, "Yes");
    std::string seen;
    bool isTaken = true;
    for (int frame = 0; frame < 120; frame++) {
        engine::RunFrames(1);
        auto& count = item->ItemBalance->Text();
        // The text is added when it differs from the end of what was seen. Frames that show 0, 0,
        // 1, 1, 2, 3 thus give "0123", and a count that jumped from 0 to 3 would give "03".
        if (seen.empty() || seen.substr(seen.size() - count.size()) != count) seen += count;
        // From the first one that is counted the booster has to be chosen, and it must stay so in
        // each later frame.
        isTaken &= count == "0" || item->Selected();
    }
    EXPECT_EQ(seen, "0123");
    EXPECT_TRUE(isTaken) << "Play takes them along while they are still counted";
    EXPECT_FALSE(IsOpen(GameConst::Menu_BoosterStoreMenu));
    EXPECT_EQ(PlayerState::GetCoinCurrency(), coins - 150);
    // The statistics count the three pieces, not the one purchase.
    EXPECT_EQ(PlayerState::GetInt("lifetime.boosters.rainbowspawnbooster.p"), 3);
    // The purchase has chosen the booster already, so this tap gives it up.
    item->Tapped();
    EXPECT_FALSE(item->Selected());
}

// A present may arrive while the screen is open.
TEST_F(AroundLevelTest, ABoosterThatCostsNothingNowStaysSoWhenMoreArrive) {
    using enum PregameItemType;
    Begin(19);
    InventoryManager::AddUnlimitedPregameBooster(RainbowSpawnBooster, 30);
    engine::RunSeconds(1.1f);
    OpenPregame();
    auto item = Item(RainbowSpawnBooster);
    // The first round looks at the screen as it opened, the second after two more boosters have
    // arrived. Owning some must not replace the display of the time that is left.
    for (int more : {0, 2}) {
        if (more) InventoryManager::AddPregameBooster(RainbowSpawnBooster, more);
        engine::RunSeconds(2);
        EXPECT_TRUE(item->Selected());
        EXPECT_TRUE(item->TimerState->Active()) << "it says for how long";
    }
    // Its time ends right before Play.
    int owned = InventoryManager::GetPregameBoosters(RainbowSpawnBooster);
    // The booster was chosen while it cost nothing. Play must not take one of the player's own for
    // it, so their number stays the same.
    InventoryManager::RemoveUnlimitedItem("RainbowSpawnBooster");
    Press(GameConst::Menu_PregameMenu, "Play");
    EXPECT_EQ(InventoryManager::GetPregameBoosters(RainbowSpawnBooster), owned);
}

// The page of an event may lie above, with its rewards.
TEST_F(AroundLevelTest, WhatAPageAboveGivesForAWhileIsNotSold) {
    using enum PregameItemType;
    Begin(19);
    OpenPregame();
    MenuManager->PushMenu(GameConst::Menu_GameLoopPopup, true);
    InventoryManager::AddUnlimitedPregameBooster(RainbowSpawnBooster, 30);
    engine::RunSeconds(1.1f);
    MenuManager->PopNow(GameConst::Menu_GameLoopPopup);
    // The screen below has to notice the gift when the page above it goes: the item is chosen and
    // shows its time.
    auto item = Item(RainbowSpawnBooster);
    EXPECT_TRUE(item->Selected());
    EXPECT_TRUE(item->TimerState->Active());
}

TEST_F(AroundLevelTest, AWinPaysOnceAndIsLeftOnOneWay) {
    // Each way says how long after the win something is pressed, which button it is, and which
    // menu has to follow. Without a button nobody presses anything, and without a next menu the
    // way leads straight to the world.
    struct {
        const char* name;
        float pressAfter;
        const char* button;
        const char* next;
    } ways[] = {{"nobody taps", 0, nullptr, GameConst::Menu_NextLevelPost},
                {"an early tap", 0.5f, "Tap", GameConst::Menu_NextLevelPost},
                {"back to the map", 3.5f, "Back", nullptr},
                {"the next level", 4, "Next", GameConst::Menu_PregameMenu}};
    Begin(2);
    // With the five that lay on the board.
    int pay = GameConfig::instance().LevelRewardConfig->DefaultRewards[0].Amount + 5;
    for (auto& way : ways) {
        SCOPED_TRACE(way.name);
        // What was found in a level that was lost then.
        GameManager->CoinsEarnedInLevel = 3;
        // The start of a level has to clear those 3 coins. Otherwise they would be paid with this
        // win, and the player would get pay + 3.
        PlayNextLevel();
        int before = PlayerState::GetCoinCurrency();
        Win();
        // The coins are the player's as soon as the screen is there, before anything is pressed.
        // Whoever ends the game at this point has them.
        EXPECT_EQ(PlayerState::GetCoinCurrency(), before + pay);
        auto screen = engine::FindComponent<PostgameMenuController>();
        EXPECT_EQ(screen->Rewards.at(0)->Label->Text(), std::to_string(pay));
        EXPECT_TRUE(CameraManager->IsLocked());
        engine::RunSeconds(way.pressAfter);
        if (way.button) Press(GameConst::Menu_PostgameMenu, way.button);
        engine::RunSeconds(10);
        // Ten seconds later the sum is still the same, so neither the press nor the way out pays a
        // second time.
        EXPECT_EQ(PlayerState::GetCoinCurrency(), before + pay);
        // At most one of the two menus may be open. The names are compared as pointers, which
        // works because the table and this loop use the same constants.
        for (auto* menu : {GameConst::Menu_NextLevelPost, GameConst::Menu_PregameMenu})
            EXPECT_EQ(IsOpen(menu), menu == way.next) << menu;
        if (way.next == GameConst::Menu_NextLevelPost) Press(way.next, "Back");
        if (way.next == GameConst::Menu_PregameMenu) Press(way.next, "Close");
        ASSERT_TRUE(Reach(GameState::WORLD, 10));
        engine::RunSeconds(2);
        // Whatever the win has locked or queued must be released by now, or the world could not be
        // used. The next round begins from here as well.
        EXPECT_FALSE(GameManager->HasAction());
        EXPECT_FALSE(CameraManager->IsLocked());
        EXPECT_TRUE(CameraEffects->HasWorld());
        EXPECT_FALSE(TransitionManager::HasTransition());
    }
}

TEST_F(AroundLevelTest, WhoTapsOnTheWinScreenDoesNotWait) {
    Begin(2);
    PlayNextLevel();
    Win();
    auto screen = engine::FindComponent<PostgameMenuController>();
    // The place of this row tells whether it can be seen: at 40 it stands in view, and below 0 it
    // is still outside.
    auto& ways = *screen->ProceedButtons->rt;
    // The second of two presses that skip the feast isn't meant for it.
    engine::RunSeconds(0.2f);
    // This tap comes so early that it must not count as leaving, and the buttons appear as they
    // would without it.
    Tap(*MenuManager->GetMenu(GameConst::Menu_PostgameMenu)->Child("Tap"));
    engine::RunSeconds(3.5f);
    EXPECT_EQ(ways.Position().y, 40) << "the buttons are there";
    Press(GameConst::Menu_PostgameMenu, "Tap");
    EXPECT_TRUE(engine::RunUntil([] { return IsOpen(GameConst::Menu_NextLevelPost); }, 1));
    Press(GameConst::Menu_NextLevelPost, "Back");
    ASSERT_TRUE(Reach(GameState::WORLD, 10));
    engine::RunSeconds(2);

    // Nothing comes into view only to leave again.
    PlayNextLevel();
    Win();
    // Late enough for a tap to count, but before the buttons have come.
    engine::RunSeconds(1.5f);
    screen = engine::FindComponent<PostgameMenuController>();
    Press(GameConst::Menu_PostgameMenu, "Tap");
    while (!IsOpen(GameConst::Menu_NextLevelPost)) {
        // Looked at in each frame until the next menu opens, since buttons that slid in for a
        // moment would be missed by a single look at the end.
        ASSERT_LT(screen->ProceedButtons->rt->Position().y, 0);
        engine::RunFrames(1);
    }
}

TEST_F(AroundLevelTest, WhoPressesPlayAndABadgeAtOnceJustPlays) {
    constexpr auto rainbow = PregameItemType::RainbowSpawnBooster;
    HasEvents = true;
    Begin(7);
    ServiceManager::SocialEventsManager().InitScheduledEvents();
    OpenPregame();
    auto badge = MenuManager->GetMenu(GameConst::Menu_PregameMenu)->FindBelow<BaseEventBadge>();
    ASSERT_TRUE(badge);
    while (InventoryManager::GetPregameBoosters(rainbow)) InventoryManager::ConsumePregameBooster(rainbow);
    // The three calls follow each other without a frame between them, as with several fingers.
    // After Play, neither the badge nor the booster, which is used up and would open the store,
    // may open anything.
    PregameMenuController::instance()->PlayButtonPressed();
    badge->OnTap();
    Item(rainbow)->Tapped();
    engine::RunSeconds(0.3f);
    EXPECT_EQ(MenuManager->GetMenuByNameSubStr("EventMenu"), nullptr);
    EXPECT_FALSE(IsOpen(GameConst::Menu_BoosterStoreMenu));
}

// What the badges there lead to lies above that screen.
TEST_F(AroundLevelTest, AMessageCanBeTouchedOverAnyPageBeforeALevel) {
    Begin(12);
    OpenPregame();
    MenuManager->PushMenu(GameConst::Menu_GameLoopPopup);
    engine::RunSeconds(1);
    MenuManager->ShowWarning("A message");
    engine::RunSeconds(1);
    // The tap goes to a place on the screen, so it closes the message only if nothing lies above
    // its button.
    Tap(MenuManager->GetMenu(GameConst::Menu_WarningPopup)->FindBelow<engine::Button>()->Object());
    EXPECT_FALSE(IsOpen(GameConst::Menu_WarningPopup));
}

TEST_F(AroundLevelTest, ALevelWithoutMovesEndsWhateverElseIsTold) {
    Begin(2);
    PlayNextLevel();
    ASSERT_TRUE(engine::RunUntil([] { return bool(InGameView::instance()); }, 5));
    engine::RunSeconds(5);
    InGameView::instance()->OnOutOfShuffles();
    MenuManager->ShowWarning("The disk is full");
    // Two messages are open, that of the level and the one about the disk, and each press of the
    // key closes one. The level has to end all the same and lead to another try.
    for (int message = 0; message < 2; message++) {
        engine::RunSeconds(1.5f);
        engine::Input->Play("key escape");
    }
    EXPECT_TRUE(engine::RunUntil([] { return IsOpen(GameConst::Menu_PregameMenu); }, 10));
}

TEST_F(AroundLevelTest, TheNextLevelOffersItselfWhereThatIsSet) {
    Begin(2);
    GameConfig::instance().AutoPopupPreGame = true;
    PlayNextLevel();
    Win();
    // The way back to the world, which opens no menu by default. With the setting on, the screen
    // for the next level follows by itself.
    engine::FindComponent<PostgameMenuController>()->ReturnToThornvaleButtonPressed();
    EXPECT_TRUE(engine::RunUntil([] { return IsOpen(GameConst::Menu_PregameMenu); }, 10));
}

// An event's badge leads to its menu, whose pages drop what was still to come in the world.
TEST_F(AroundLevelTest, AnEventOverTheWinScreenLeavesTheWayBack) {
    Begin(2);
    PlayNextLevel();
    Win();
    // Empties what waits to be done in the world, as the pages of an event do. The way back must
    // not depend on it.
    EventMenu::ClearActions();
    engine::RunSeconds(1);
    // Opening and closing such a page must not switch to the world or bring back its display,
    // since the win screen is still below.
    for (auto* menu : {GameConst::Menu_VOVMenu, GameConst::Menu_CatwalkMenu}) {
        MenuManager->PushMenu(menu, true);
        MenuManager->PopNow(menu);
        engine::RunSeconds(0.5f);
        EXPECT_EQ(GameManager->State(), GameState::BOARD) << menu;
        EXPECT_EQ(GameManager->HUDState(), HUDState::NONE) << menu;
    }
    engine::FindComponent<PostgameMenuController>()->ContinueButtonPressed();
    EXPECT_TRUE(Reach(GameState::WORLD, 10));
}

// A badge that does nothing but count the medals that reach it, so a test can tell one from none
// or two. Medals fly to where the badge stands.
struct CountingBadge : Component, MedalBadge {
    Vector3 MedalPlace() const override { return Object().Position(); }
    void AnimateMeter() override { medals++; }
    int medals = 0;
};
const engine::Register<CountingBadge> countingBadge("CountingBadge");

TEST_F(AroundLevelTest, AWonMedalReachesEachEventThatGaveIt) {
    Begin(19);
    OpenPregame();
    Press(GameConst::Menu_PregameMenu, "Play");
    Win();
    auto screen = MenuManager->GetMenu(GameConst::Menu_PostgameMenu)->Find<PostgameMenuController>();
    auto holder = screen->Badges.EventBadgeHolder;
    engine::Ref<CountingBadge> badges[] = {holder->AddChild("First")->Add<CountingBadge>(),
                                           holder->AddChild("Second")->Add<CountingBadge>()};
    // The last reward is switched on by hand, as no event has given anything here.
    screen->Rewards.back()->Object().SetActive(true);
    engine::RunSeconds(2.8f);
    EXPECT_EQ(screen->Badges.EventBadgeRT->Position().y, -218) << "two badges have slid in";
    screen->Tapped();
    engine::RunSeconds(0.2f);
    // A medal counts when it arrives, not at the tap: none after 0.2 seconds, one at each badge
    // after 0.4.
    EXPECT_EQ(badges[0]->medals, 0);
    engine::RunSeconds(0.2f);
    for (auto& badge : badges) EXPECT_EQ(badge->medals, 1);
}

// Whoever taps before they have come finds none of them over the next screen.
TEST_F(AroundLevelTest, TheBadgesLeaveWithTheRewards) {
    Begin(19);
    OpenPregame();
    Press(GameConst::Menu_PregameMenu, "Play");
    Win();
    auto screen = MenuManager->GetMenu(GameConst::Menu_PostgameMenu)->Find<PostgameMenuController>();
    auto badges = screen->Badges.EventBadgeRT;
    screen->Badges.EventBadgeHolder->AddChild("Badge");
    engine::RunSeconds(0.3f);
    // The badges have not slid in yet at this point. They come nevertheless, are seen 0.9 seconds
    // later, and have left after 0.8 more.
    screen->Tapped();
    engine::RunSeconds(0.9f);
    EXPECT_LT(badges->Position().y, 0) << "they are seen";
    engine::RunSeconds(0.8f);
    // At 300 they are out of view. For the badges a negative y means seen, the other way round
    // than for the row of buttons on this screen.
    EXPECT_EQ(badges->Position().y, 300);
}

TEST_F(AroundLevelTest, TheBadgesOfTheNextLevelComeWhenTheLastOnesHaveLeft) {
    Begin(19);
    OpenPregame();
    Press(GameConst::Menu_PregameMenu, "Play");
    Win();
    auto won = MenuManager->GetMenu(GameConst::Menu_PostgameMenu)->Find<PostgameMenuController>();
    won->Badges.EventBadgeHolder->AddChild("Badge");
    engine::RunSeconds(2.8f);
    // Called directly, while the badges of the win screen are in view.
    won->NextLevelButtonPressed();
    ASSERT_TRUE(engine::RunUntil([] { return IsOpen(GameConst::Menu_PregameMenu); }, 2));
    auto& next = MenuManager->GetMenu(GameConst::Menu_PregameMenu)->Find<PregameMenuController>()->Badges;
    next.EventBadgeHolder->AddChild("Badge");
    auto isSeen = [](auto& badges) { return badges.EventBadgeRT->Position().y < 0; };
    // Both screens exist for a while. The old badges are still there when the new screen opens, so
    // the new ones have to wait, or the two would lie over each other.
    ASSERT_TRUE(isSeen(won->Badges));
    ASSERT_TRUE(engine::RunUntil([&] { return isSeen(next); }, 5));
    EXPECT_FALSE(isSeen(won->Badges));
}

TEST_F(AroundLevelTest, CoinsFlyToTheirCounter) {
    Begin(2);
    PlayNextLevel();
    Win();
    auto screen = engine::FindComponent<PostgameMenuController>();
    // The coins that fly are copies of this object. They hang below the same parent, and their
    // names begin with its name, which is how the loop finds them.
    Ref<SceneObject> model = screen->GoldRewardFly;
    engine::RunSeconds(1);
    Press(GameConst::Menu_PostgameMenu, "Tap");
    std::vector<Ref<SceneObject>> flown;
    std::vector<int> frames;
    for (int frame = 0; frame < 90; frame++) {
        engine::RunFrames(1);
        for (auto& child : model->Parent()->Children())
            if (child->Name().starts_with(model->Name()) && child->Active() &&
                std::ranges::find(flown, child) == flown.end()) {
                // A coin is noted in the first frame in which it is active, and the search above
                // keeps it from being counted again.
                flown.push_back(child);
                frames.push_back(frame);
            }
    }
    ASSERT_EQ(frames.size(), 6u);
    // Six coins start about six frames apart, so the last one leaves some 30 frames after the
    // first.
    for (size_t i = 1; i < frames.size(); i++) EXPECT_NEAR(frames[i] - frames[i - 1], 6, 1);
    // The label counts down as the coins leave and has to end at nothing.
    EXPECT_EQ(screen->Rewards.at(0)->Label->Text(), "0");
}

// After the first two levels the story waits in the world.
TEST_F(AroundLevelTest, WhoHasWonMayGoOnWhereThereIsALevelToPlay) {
    using enum PostgameProceedButtons::ProceedOption;
    Begin(2);
    int last = GameConfig::MaxPlayableLevel();
    // The level is the one just won. After 2 the story is waiting, and after the last there is
    // none to play, so the player can just return to the world. In between, both ways are offered.
    struct {
        LevelLocation location;
        int level;
        PostgameProceedButtons::ProceedOption option;
    } cases[] = {{LevelLocation::MAIN, 2, Continue},
                 {LevelLocation::MAIN, 3, Both},
                 {LevelLocation::MAIN, last - 1, Both},
                 {LevelLocation::MAIN, last, Continue},
                 {LevelLocation::OUT_OF_LEVELS, 1, Continue}};
    auto buttons = SceneObject::Make("Buttons")->Add<PostgameProceedButtons>();
    for (auto& [location, level, option] : cases) {
        GameManager->PostGameInfo.location = location;
        GameManager->PostGameInfo.level = level;
        EXPECT_EQ(buttons->GetProceedOption(), option) << level;
    }
}

TEST_F(AroundLevelTest, AnAppThatIsNeverClosedBringsWhatBelongsToEachDay) {
    Begin(10);
    GameConfig::instance().CalendarConfig->Enabled = true;
    auto waitForTomorrow = [] {
        // The wall clock counts milliseconds, hence the factor. The game's own time doesn't jump
        // along with it.
        engine::Time->SetWallTime(engine::Time->WallTime() + GameConst::DAY_IN_SECONDS * 1000);
    };
    // The day changes while the app is paused, as on a phone that lay aside overnight, and the
    // game finds out when it resumes.
    auto sleepUntilTomorrow = [&] {
        engine::App->SetPaused(true);
        waitForTomorrow();
        engine::App->SetPaused(false);
    };
    // Collects the gift of the day and waits until the world is at rest again. If the calendar
    // never opens, the test fails here.
    auto take = [] {
        ASSERT_TRUE(engine::RunUntil([] { return IsOpen(GameConst::Menu_CalendarMenu); }, 10));
        engine::RunSeconds(1);
        Press(GameConst::Menu_CalendarMenu, "Today");
        ASSERT_TRUE(engine::RunUntil([] { return ServiceManager::WorldTouch().IsWorldIdle(); }, 20));
        engine::RunSeconds(1);
    };
    sleepUntilTomorrow();
    take();

    // A window is never asleep, and nobody is interrupted in it.
    OpenPregame();
    // The day changes without a pause this time, and with a screen open. The calendar has to wait
    // until that screen is closed.
    waitForTomorrow();
    engine::RunSeconds(3);
    EXPECT_FALSE(IsOpen(GameConst::Menu_CalendarMenu));
    Press(GameConst::Menu_PregameMenu, "Close");
    take();

    // Whoever only goes on to the next level, or tries again, comes by the world for it.
    sleepUntilTomorrow();
    // After level 10 both ways would be offered. While a new day's gift is waiting there is just
    // the one that leads by the world, and once it has been taken the choice is back.
    GameManager->PostGameInfo.location = LevelLocation::MAIN;
    GameManager->PostGameInfo.level = 10;
    auto buttons = SceneObject::Make("Buttons")->Add<PostgameProceedButtons>();
    EXPECT_EQ(buttons->GetProceedOption(), PostgameProceedButtons::ProceedOption::Continue);
    take();
    EXPECT_EQ(buttons->GetProceedOption(), PostgameProceedButtons::ProceedOption::Both);
    OpenPregame();
    Press(GameConst::Menu_PregameMenu, "Play");
    ASSERT_TRUE(engine::RunUntil([] { return bool(engine::FindComponent<InGameView>()); }, 10));
    engine::RunSeconds(4);
    sleepUntilTomorrow();
    // A lost level leads to the world too when a new day has begun, instead of straight to another
    // try.
    ServiceManager::LevelFlow().OnGameFinished(RoundResultType::lose, 0, 0, -1, true);
    take();
    // The first day and the four tomorrows since make 5, so no day was missed or counted twice.
    EXPECT_EQ(PlayerState::GetInt(GameConst::DAY_TRACKER_KEY), 5);

    // A new configuration has come overnight, and the game starts anew: nothing opens below the leaves.
    GameManager->RequestReload();
    waitForTomorrow();
    // Both happen at once, the new start and the new day. The start has to win, and the calendar
    // must wait.
    engine::RunSeconds(0.2f);
    EXPECT_TRUE(TransitionManager::HasTransition());
    EXPECT_FALSE(IsOpen(GameConst::Menu_CalendarMenu));

    // They stay closed meanwhile, and open on the world.
    auto leaves = MenuManager->GetMenu(GameConst::Menu_LeavesTransitionMenu);
    // The prompt is skipped during such a start, and this flag goes off again on the way. The same
    // leaves must still be there then.
    ASSERT_TRUE(engine::RunUntil([] { return !MenuManager->SkipTitleLaunchPrompt; }, 5));
    EXPECT_TRUE(leaves);
    // The reference turns empty when its menu is gone, so this waits for the leaves that closed
    // before the start and not for some later ones.
    EXPECT_TRUE(engine::RunUntil([&] { return !leaves; }, 10));
    EXPECT_TRUE(GameManager->GameStarted());
}

TEST_F(AroundLevelTest, FromTheWinScreenIntoTheNextLevel) {
    Begin(2);
    PlayNextLevel();
    Win();
    // At a second try.
    GameManager->IsReplay = true;
    engine::RunSeconds(2.8f);
    Press(GameConst::Menu_PostgameMenu, "Next");
    engine::RunSeconds(0.4f);
    // The leaf is still counted.
    MenuManager->ShowWarning("A message");
    engine::RunSeconds(2);
    // The message lies above the screens that are changing, and closing it must not bring back the
    // display of coins and the like.
    Press(GameConst::Menu_WarningPopup, "Accept");
    engine::RunSeconds(1);
    EXPECT_TRUE(ResourcesHUD::GetActiveTypes().empty()) << "they would lie over the goals";
    Press(GameConst::Menu_PregameMenu, "Play");
    // The win screen has to be gone too, not merely hidden behind the new board.
    ASSERT_TRUE(engine::RunUntil(
        [] { return engine::FindComponent<InGameView>() && !IsOpen(GameConst::Menu_PostgameMenu); }, 5));
    engine::RunSeconds(3);
    // Two levels were behind the player, the third was won above, so Next leads to the fourth.
    EXPECT_EQ(GameManager->CurrentLevel->Num, 4);
    // The flag belonged to the level before. A level played for the first time must not count as a
    // second try.
    EXPECT_FALSE(GameManager->IsReplay);
    EXPECT_EQ(GameManager->WorldFSM->ListStackStates(), (std::vector<std::string>{"StateBoard", "StateWorld"}));
    EXPECT_TRUE(GameManager->ActionFSM->IsEmpty());
    EXPECT_FALSE(TransitionManager::HasTransition());
    // The board of the level that was won must be gone, or two of them would be at work.
    EXPECT_EQ(engine::FindComponents<InGameView>().size(), 1u);
    EXPECT_TRUE(ResourcesHUD::GetActiveTypes().empty()) << "they would lie over the button that pauses";
}

// ---------------------------------------------------------------------- Transitions

struct Heard : engine::Owner {
    // Each callback adds its word and a space, so the text shows which of them came, how often and
    // in what order.
    TransitionManager::Callback Note(std::string what) {
        return [this, what] { lines += what + " "; };
    }
    std::string lines;
};

TEST_F(AroundLevelTest, TheScreenOpensOnceItIsCovered) {
    ReachWorld();
    engine::RunSeconds(1);
    for (auto type : {TransitionType::LEAVES, TransitionType::FADE, TransitionType::LOGO, TransitionType::CLOUD}) {
        Heard heard;
        TransitionManager::Begin(type, 0.5f, heard.Note("covered"));
        // A second transition can't begin during the first, and the type stays. Its callback still
        // comes, and at once, so that whoever asked for it isn't left waiting.
        TransitionManager::Begin(TransitionType::FADE, 0.5f, heard.Note("refused"));
        EXPECT_EQ(TransitionManager::GetTransitionInfo()->type, type);
        engine::RunSeconds(0.2f);
        // Asked to open after 0.2 seconds, while the screen is still closing for 0.5. The request
        // has to wait: covered comes between 0.4 and 0.6 seconds, open by 1.1.
        TransitionManager::End(heard.Note("open"), 0.5f);
        engine::RunSeconds(0.2f);
        EXPECT_EQ(heard.lines, "refused ");
        engine::RunSeconds(0.2f);
        EXPECT_EQ(heard.lines, "refused covered ");
        EXPECT_TRUE(TransitionManager::HasTransition());
        engine::RunSeconds(0.5f);
        EXPECT_EQ(heard.lines, "refused covered open ");
        EXPECT_FALSE(TransitionManager::HasTransition());
        // With nothing to end, the callback comes at once. Callers may thus end a transition
        // without asking whether there is one.
        TransitionManager::End(heard.Note("none"), 0.5f);
        EXPECT_EQ(heard.lines, "refused covered open none ");
        engine::RunFrames(2);
        // A modal left behind would keep all touches from the game.
        EXPECT_FALSE(MenuManager->HasModal());
    }
}

TEST_F(AroundLevelTest, ATransitionCanBeginWhereAnotherEnds) {
    ReachWorld();
    engine::RunSeconds(1);
    for (auto type : {TransitionType::LEAVES, TransitionType::CLOUD}) {
        Heard heard;
        TransitionManager::Begin(type, 0.5f, heard.Note("covered"));
        // The new transition begins inside the callback of the one that ends. The old one must be
        // finished by then, or the new one would be refused. Closing, opening and closing again
        // take 0.5 seconds each, so all is done after 1.5.
        TransitionManager::End([&] { TransitionManager::Begin(type, 0.5f, heard.Note("again")); }, 0.5f);
        engine::RunSeconds(1.6f);
        EXPECT_EQ(heard.lines, "covered again ");
        // The end of the first must not take away the modal that now belongs to the second.
        EXPECT_TRUE(MenuManager->HasModal());
        TransitionManager::End(heard.Note("open"), 0.5f);
        engine::RunSeconds(0.6f);
        EXPECT_EQ(heard.lines, "covered again open ");
        EXPECT_FALSE(TransitionManager::HasTransition() || MenuManager->HasModal());
    }
}

// As flows do that need no time while the screen is covered.
TEST_F(AroundLevelTest, AScreenThatOpensAtOnceOpensOnce) {
    ReachWorld();
    engine::RunSeconds(1);
    for (auto type : {TransitionType::LEAVES, TransitionType::FADE, TransitionType::LOGO, TransitionType::CLOUD}) {
        Heard heard;
        auto next = [&] { TransitionManager::Begin(type, 0.5f, heard.Note("again")); };
        // The end is asked for inside the callback that reports the cover. If that were handled
        // twice, next would run twice and the text would hold more than one "again".
        TransitionManager::Begin(type, 0.5f, [&] { TransitionManager::End(next, 0.5f); });
        engine::RunSeconds(1.6f);
        EXPECT_EQ(heard.lines, "again ") << engine::NameOf(type);
        TransitionManager::End(heard.Note("open"), 0.5f);
        engine::RunSeconds(0.6f);
        EXPECT_EQ(heard.lines, "again open ") << engine::NameOf(type);
    }
}

// Runs with the name of one transition menu at a time, whose template is then taken out of the
// content.
class WithoutATransitionTest : public AroundLevelTest, public testing::WithParamInterface<const char*> {};

TEST_P(WithoutATransitionTest, TheWayToALevelAndBackIsOpen) {
    // Any file will do: it makes a copy of the content that can lack some.
    Ship("Menus/Mark.template", "{}");
    // The menu's name is also the name of its file. It goes before Begin, so the game never finds
    // it.
    std::filesystem::remove(folder + "/content/Menus/" + GetParam() + ".template");
    Begin(2);
    int missing = 0;
    for (auto type : {TransitionType::LEAVES, TransitionType::FADE, TransitionType::LOGO, TransitionType::CLOUD}) {
        Heard heard;
        TransitionManager::Begin(type, 0.5f, heard.Note("covered"));
        TransitionManager::End(heard.Note("open"), 0.5f);
        // Adds 1 when both callbacks have come before any time has passed. That happens for the
        // type whose menu is missing, while the others need their two halves of 0.5 seconds.
        missing += heard.lines == "covered open ";
        engine::RunSeconds(1.1f);
        EXPECT_EQ(heard.lines, "covered open ") << engine::NameOf(type);
    }
    EXPECT_EQ(missing, 1) << "calls back at once";
    // The callbacks carry the game from screen to screen, so without them it would stand still on
    // the way into the level or back.
    PlayNextLevel();
    Win();
    engine::RunSeconds(3.5f);
    Press(GameConst::Menu_PostgameMenu, "Back");
    ASSERT_TRUE(Reach(GameState::WORLD, 10));
    engine::RunSeconds(2);
    EXPECT_FALSE(GameManager->HasAction());
}
// One menu for each of the four types used above, so that each has its turn to be missing.
INSTANTIATE_TEST_SUITE_P(Menus, WithoutATransitionTest,
                         testing::Values(GameConst::Menu_LeavesTransitionMenu,
                                         GameConst::Menu_FadeToColorTransitionMenu, GameConst::Menu_LogoTransitionMenu,
                                         GameConst::Menu_CloudTransitionMenu));
}
