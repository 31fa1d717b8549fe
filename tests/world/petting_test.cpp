/*
 * Checks the presents that animals and places give: when a coin appears, how the tutorials point
 * at it, what a touch pays, how long the pause lasts and which boosters can be drawn.
 * EnterQuietWorld brings the game to an idle map; the tests then mend places, spawn the lion, set
 * level or chapter and move the wall clock. A pause runs on that clock, while flights, menus and
 * tutorials run on game time, so PassHours and RunSeconds can't replace each other. The coins a
 * player owns and the coins on screen are compared separately, because the display follows later.
 */
#include "app/config/animals/animal_config.h"
#include "app/config/local_config.h"
#include "app/config/world/petting_drips_config.h"
#include "app/player/player_tutorials.h"
#include "app/player/story_progress.h"
#include "app/store/player_currency.h"
#include "app/store/redeemable_item.h"
#include "core/constants/tutorials.h"
#include "core/events/global_event.h"
#include "engine/input/input.h"
#include "gs/data/data.h"
#include "hud/status_menu.h"
#include "services/time_manager.h"
#include "tests/support/allocations.h"
#include "tests/support/game_test.h"
#include "ui/camera_manager.h"
#include "ui/menu_manager.h"
#include "ui/novelty.h"
#include "ui/resources_hud.h"
#include "ui/steps/common_steps.h"
#include "ui/steps/menu_steps.h"
#include "world/animals/base_world_walker.h"
#include "world/petting/ftue_petting_drips.h"
#include "world/petting/petting_drip_controller.h"
#include "world/petting/petting_drip_location.h"
#include "world/petting/petting_drips_extensions.h"
#include "world/petting/petting_drips_system.h"
#include "world/task_state_manager.h"
#include "world/world_animal_animations.h"
#include "world/world_manager.h"

namespace {

// Presents of animals and places, in the whole game.
class PettingTest : public GameTest {
protected:
    void EnterQuietWorld() {
        ReachWorld();
        ASSERT_TRUE(
            engine::RunUntil([] { return ServiceManager::WorldTouch().IsWorldIdle() && StatusMenu::instance(); }));
        // Far enough for all presents.
        PlayerState::SetMaxLevelCompleted(10);
    }
    static PettingDripLocation& Place(const char* name) {
        return *engine::FindObject(name)->Find<PettingDripLocation>();
    }
    // The names of the places whose coin is out now. An empty list means that none offers a
    // present, and tests compare with Names() for that.
    static std::vector<std::string> PlacesWithCoin() {
        std::vector<std::string> names;
        for (auto& place : engine::FindComponents<PettingDripLocation>())
            if (place->Coin) names.push_back(place->Object().Name());
        return names;
    }
    static void Mend(const char* task) { TaskStateManager::SetWorldTaskState(task, TaskState::COMPLETE); }
    // Until somebody, or a place, gives again.
    static int PauseOf(PettingDripType type) {
        return PettingDripsConfig::instance()->GetReward(type)->cooldownInHours;
    }
    // An hour has 3,600,000 ms. The LL keeps the product in 64 bits: the 720 hours used below make
    // 2,592,000,000 ms, too much for a 32-bit int. Negative hours turn the clock back.
    static void PassHours(int hours) { engine::Time->SetWallTime(engine::Time->WallTime() + hours * 3'600'000LL); }
    static bool IsMapFree() { return !CameraManager->IsLocked() && !StatusMenu::instance()->AreButtonsLocked(); }
    // Reads the text on screen, which lags behind PlayerState::GetCoinCurrency until a gift has
    // been shown.
    static std::string ShownCoins() { return StatusMenu::instance()->ResourcesHUD->CoinsText->Text(); }
    using Names = std::vector<std::string>;

    // A finger on something that this camera sees.
    static void Tap(const engine::Camera& camera, Vector3 place) {
        Vector3 pixel = camera.WorldToScreen(place);
        engine::Input->Play("click " + std::to_string(int(pixel.x)) + " " + std::to_string(int(pixel.y)));
        engine::RunFrames(5);
    }
};

// Below the dark nobody could look for the coin.
TEST_F(PettingTest, WhoLooksElsewhereIsToldOfTheCoinAnotherTime) {
    EnterQuietWorld();
    LocalConfig::instance()->SkipFTUE = false;
    PlayerState::SetMaxLevelCompleted(3);
    Mend("ch1_liamheal");
    // Two ways for the camera to leave: a closing menu frees it, or the player opens the looks.
    // The second round also needs the tutorial to start anew, so the first may only have put it
    // off.
    for (bool isInLooks : {false, true}) {
        SCOPED_TRACE(isInLooks);
        Novelty::BeginReturn();
        ASSERT_TRUE(engine::RunUntil(&FTUEPettingDrips::IsRunning, 10));
        if (isInLooks) {
            StatusMenu::instance()->CustomizePressed();
            engine::RunSeconds(0.3f);
        } else {
            // As a menu does that is closed.
            CameraManager->Lock(false);
        }
        CameraManager->MoveAbove({30, 0, 30}, 1, 0.3f);
        // Longer than the move of 0.3 s, so the camera has left the coin before the looks are
        // closed.
        engine::RunSeconds(0.4f);
        if (isInLooks) Press(GameConst::Menu_CustomizationMode, "Close");
        engine::RunSeconds(3);
        EXPECT_FALSE(IsOpen(GameConst::TUTORIAL_PettingDripsLocationsFTUE));
        EXPECT_TRUE(IsMapFree());
    }
}

TEST_F(PettingTest, TheFirstCoinIsToldOfAndOthersFollow) {
    EnterQuietWorld();
    LocalConfig::instance()->SkipFTUE = false;
    // The bridge isn't the place of which the tutorial tells.
    Mend("ch1_savethornvale");
    engine::RunSeconds(3);
    EXPECT_EQ(PlacesWithCoin(), Names());
    // Nor is it told of before its level.
    PlayerState::SetMaxLevelCompleted(1);
    Mend("ch1_liamheal");
    engine::RunSeconds(3);
    EXPECT_EQ(PlacesWithCoin(), Names());
    PlayerState::SetMaxLevelCompleted(3);
    Novelty::BeginReturn();
    ASSERT_TRUE(engine::RunUntil([] { return IsOpen(GameConst::TUTORIAL_PettingDripsLocationsFTUE); }, 10));
    EXPECT_FALSE(IsMapFree());
    // Now and then the lion or a frog would look for a way.
    GameManager->CurrentWorld->Animals.GetWorldAnimal("Lion")->StayAtLocation(nullptr, "", false, true);
    for (auto& walker : engine::FindComponents<BaseWorldWalker>()) walker->SetEnabled(false);
    engine::RunSeconds(5);
    // Taken after five seconds, so that the opening of the panel doesn't count.
    auto allocated = allocations::Count();
    engine::RunSeconds(1);
    EXPECT_LT(allocations::Count() - allocated, 10) << "only the coin turns round now and then";
    int coins = PlayerState::GetCoinCurrency();
    int gift = PettingDripsConfig::instance()->GetReward(PettingDripType::Locations)->amount;
    // The tutorial shows the coin with a camera of its own. Touches on it have to be worked out
    // with this one, not with the world's camera.
    auto& camera = *engine::FindObject("PettingDripsCamera")->Find<engine::Camera>();
    MenuManager->ShowWarning("A message");
    engine::RunSeconds(1);
    EXPECT_FALSE(camera.Object().Active()) << "a message lies in front of the coin";
    MenuManager->PopNow(GameConst::Menu_WarningPopup);
    engine::RunFrames(2);
    Tap(camera, engine::FindObject("Bridge")->Position());
    EXPECT_FALSE(IsMapFree()) << "only the coin can be touched";
    Tap(camera, Place("Well").Coin->Position());
    EXPECT_TRUE(IsMapFree());
    EXPECT_EQ(PlayerState::GetCoinCurrency(), coins + gift);
    // The touch pays at once, but the display waits for the reward to be shown. That gap is what
    // makes the restart below safe for the player's gift.
    EXPECT_EQ(ShownCoins(), std::to_string(coins)) << "the gift is still to be seen";
    ASSERT_TRUE(engine::RunUntil([] { return IsOpen(GameConst::Menu_RewardsMenu); }, 5));

    // Killed with the reward on screen, the player has it, and the pause holds.
    engine::App->Run({.Headless = true, .Frames = 0});
    BeginAnew();
    EnterQuietWorld();
    EXPECT_EQ(PlayerState::GetCoinCurrency(), coins + gift);
    engine::RunSeconds(4);
    EXPECT_EQ(PlacesWithCoin(), Names());
    // One hour more than the pause, because at its exact end the present isn't free yet.
    PassHours(PauseOf(PettingDripType::Locations) + 1);
    engine::RunSeconds(2);
    ASSERT_EQ(PlacesWithCoin().size(), 1u);

    // After a reload the new world has one, too.
    PlayerState::SetMaxLevelCompleted(3);
    // The reference turns empty when the old world is destroyed. Without it the wait could end at
    // once, on the coin of the world that is about to go.
    Ref<SceneObject> old = engine::FindObject("Well");
    GameManager->RequestReload();
    auto isBack = [&] { return !old && PlacesWithCoin().size() == 1 && ServiceManager::WorldTouch().IsWorldIdle(); };
    ASSERT_TRUE(engine::RunUntil(isBack, 30));
    auto& place = Place(PlacesWithCoin()[0].c_str());
    // The tutorial is over and its camera with it, so the world's camera has to be brought above
    // the coin before the touch.
    CameraManager->MoveAbove(place.Object().Position(), 0.2f, 0.5f);
    engine::RunSeconds(1);
    Tap(*CameraManager->GetCamera(), place.Coin->Position());
    EXPECT_EQ(PlacesWithCoin(), Names());
    // Two gifts in all: 100 coins and a gift of 20 would make 140 here. The display reaches the
    // same number only after the reward menu is closed.
    EXPECT_EQ(PlayerState::GetCoinCurrency(), coins + 2 * gift);
    ASSERT_TRUE(engine::RunUntil([] { return IsOpen(GameConst::Menu_RewardsMenu); }, 5));
    MenuManager->PopNow(GameConst::Menu_RewardsMenu);
    engine::RunSeconds(1);
    EXPECT_EQ(ShownCoins(), std::to_string(coins + 2 * gift));
}

TEST_F(PettingTest, WithoutItsAnimalTheTutorialLeavesTheMapFree) {
    EnterQuietWorld();
    StoryUtil::SetPlayerChapter(2);
    auto& animals = GameManager->CurrentWorld->Animals;
    // Brings a lion and starts the tutorial for it. Tutorials are allowed only until this one
    // runs; then they are skipped again, so that no further one begins while the test breaks this
    // one off. It can be called again because a tutorial that was broken off stays open.
    auto meet = [&] {
        animals.SpawnAnimal(AnimalConfig::instance()->GetAnimal(AnimalConfig::LION), {}, {}, false);
        LocalConfig::instance()->SkipFTUE = false;
        engine::RunSeconds(1);
        Novelty::BeginReturn();
        EXPECT_TRUE(engine::RunUntil([] { return FTUEPettingDrips::IsRunning(); }, 10));
        LocalConfig::instance()->SkipFTUE = true;
        EXPECT_FALSE(IsMapFree());
    };
    // It goes before the panel comes.
    auto hand = StatusMenu::instance()->PlayButtonTutorialArrow;
    // Lets the hand point at the play button first. The tutorial must hide it while it runs and
    // bring it back when it ends early.
    StatusMenu::instance()->PointAtPlayButton();
    meet();
    EXPECT_FALSE(hand->Active()) << "one that points is enough";
    // No time has passed since the tutorial began, so its panel isn't there yet and must not come
    // later.
    animals.DespawnAnimal(AnimalConfig::LION);
    engine::RunSeconds(1);
    EXPECT_FALSE(IsOpen(GameConst::TUTORIAL_PettingDripsCharactersFTUE));
    EXPECT_TRUE(IsMapFree());
    EXPECT_TRUE(hand->Active());

    // The panel is taken away: the animal goes on.
    meet();
    engine::RunSeconds(1);
    MenuManager->PopNow(GameConst::TUTORIAL_PettingDripsCharactersFTUE);
    engine::RunSeconds(4);
    EXPECT_TRUE(IsMapFree());
    // Closing the panel has to release the animal as well as the map, or the lion would stand
    // still for good.
    EXPECT_FALSE(animals.GetWorldAnimal(AnimalConfig::LION)->IsBusy());

    // Something else opens.
    meet();
    engine::RunSeconds(1);
    GameManager->PushState(std::make_shared<ActionMenu>(GameConst::Menu_SettingsMenu, GameStateGroup::NONE));
    // The panel has to give way to the other menu by itself. The map is free only after that menu
    // is closed, too.
    engine::RunSeconds(1);
    EXPECT_FALSE(IsOpen(GameConst::TUTORIAL_PettingDripsCharactersFTUE));
    EXPECT_TRUE(IsOpen(GameConst::Menu_SettingsMenu));
    MenuManager->PopNow(GameConst::Menu_SettingsMenu);
    engine::RunSeconds(4);
    EXPECT_TRUE(IsMapFree());

    // It goes while the panel points at it.
    meet();
    engine::RunSeconds(1);
    EXPECT_TRUE(IsOpen(GameConst::TUTORIAL_PettingDripsCharactersFTUE));
    animals.DespawnAnimal(AnimalConfig::LION);
    // Three frames must be enough here: the panel can't go on pointing at an animal that has gone.
    engine::RunFrames(3);
    EXPECT_FALSE(IsOpen(GameConst::TUTORIAL_PettingDripsCharactersFTUE));
    EXPECT_TRUE(IsMapFree());
    EXPECT_TRUE(hand->Active());
    // Breaking off doesn't count as having seen it, so the player gets the tutorial another time.
    EXPECT_FALSE(PlayerState::IsTutorialCompleted(GameConst::TUTORIAL_PettingDripsCharactersFTUE));
}

// The player has taken the first coin before the tutorial could point at it.
TEST_F(PettingTest, APlaceWithoutAPresentDoesNotHoldUpTheLion) {
    EnterQuietWorld();
    Mend("ch1_liamheal");
    auto drip = PettingDripsExtensions::AddPettingDripScript(engine::SceneObject::Make("Somewhere"),
                                                             PettingDripType::Locations);
    // Begins the pause for places through an object made just for this. No frame runs between
    // mending and this call, so the tutorial for places finds no present and the one for the lion
    // has to take its turn.
    PettingDripsExtensions::SetPettingCooldown(*drip, PettingDripType::Locations);
    StoryUtil::SetPlayerChapter(2);
    GameManager->CurrentWorld->Animals.SpawnAnimal(AnimalConfig::instance()->GetAnimal(AnimalConfig::LION), {}, {},
                                                   false);
    LocalConfig::instance()->SkipFTUE = false;
    Novelty::BeginReturn();
    EXPECT_TRUE(engine::RunUntil([] { return IsOpen(GameConst::TUTORIAL_PettingDripsCharactersFTUE); }, 5));
}

TEST_F(PettingTest, PausesEndOnlyWhenTheyAreOver) {
    EnterQuietWorld();
    auto drip = PettingDripsExtensions::AddPettingDripScript(engine::SceneObject::Make("Somebody"),
                                                             PettingDripType::Characters);
    EXPECT_TRUE(drip->CheckCooldown());
    PettingDripsExtensions::SetPettingCooldown(*drip, PettingDripType::Characters);
    auto start = drip->cooldownStart;
    EXPECT_EQ(start.Ticks, DefaultServerTime::GetServerDate().Ticks);
    int pause = PauseOf(PettingDripType::Characters);
    // Exactly the length of the pause is still too early; one second more, the 1000 ms below, ends
    // it. Asking in between must not move the start.
    PassHours(pause);
    EXPECT_FALSE(drip->CheckCooldown());
    EXPECT_EQ(drip->cooldownStart.Ticks, start.Ticks);
    engine::Time->SetWallTime(engine::Time->WallTime() + 1000);
    EXPECT_TRUE(drip->CheckCooldown());

    // A clock that was ahead once keeps nothing away.
    PassHours(24 * 30);
    // The pause is set 720 hours ahead and the clock then turned back. It must still last only its
    // own length from now, not 720 hours more, even though the stored "due" entry is damaged.
    PettingDripsExtensions::SetPettingCooldown(*drip, PettingDripType::Characters);
    PassHours(-24 * 30);
    PlayerState::SetValue("due.Characters_petting_drip", gs::data::Data::Obj("of", "damaged"));
    EXPECT_FALSE(drip->CheckCooldown());
    PassHours(pause + 1);
    EXPECT_TRUE(drip->CheckCooldown());

    // What can't be read counts as never.
    PlayerState::SetValue("Characters_petting_drip", "24.12.2026 10:00:00");
    // Drops what is remembered in memory, so that the next question has to read the stored text.
    // As that can't be understood, the start becomes 0 and the present is free.
    PettingDripsExtensions::cooldowns->clear();
    EXPECT_TRUE(drip->CheckCooldown());
    EXPECT_EQ(drip->cooldownStart.Ticks, 0);
}

// The coin takes more than a second to fly.
TEST_F(PettingTest, APresentIsShownInTheQuietWorldOnly) {
    EnterQuietWorld();
    // With the tutorial marked as done, a mended place simply offers its coin.
    PlayerState::TutorialCompleted(GameConst::TUTORIAL_PettingDripsLocationsFTUE, true, false);
    Mend("ch1_liamheal");
    // What happens while the coin flies. The looks and an event disturb the quiet world, so the
    // reward menu stays away; news from the server doesn't, so it comes.
    std::pair<const char*, std::function<void()>> cases[] = {
        {"Looks", [] { MenuManager->PushMenu(GameConst::Menu_CustomizationMode, true); }},
        {"an event", [] { GameManager->PushState(std::make_shared<ActionDelay>(2)); }},
        {"news", [this] { client->ReceiveConfig(gs::data::Dictionary::New()); }}};
    for (auto& [what, happens] : cases) {
        SCOPED_TRACE(what);
        ASSERT_TRUE(engine::RunUntil([] { return !PlacesWithCoin().empty(); }, 5));
        Place(PlacesWithCoin()[0].c_str()).PettingDrip();
        // The coin is still in the air after 0.3 s, so each case strikes during the flight. The
        // 2.5 s below leave time for it to land and for the menu to open.
        engine::RunSeconds(0.3f);
        happens();
        bool isShown = engine::RunUntil([] { return IsOpen(GameConst::Menu_RewardsMenu); }, 2.5f);
        EXPECT_EQ(isShown, what == std::string_view("news"));
        MenuManager->PopNow(isShown ? GameConst::Menu_RewardsMenu : GameConst::Menu_CustomizationMode);
        engine::RunSeconds(1);
        // Without the menu the display must have caught up by itself, or the gift would be paid
        // but not seen.
        EXPECT_TRUE(isShown || ShownCoins() == std::to_string(PlayerState::GetCoinCurrency()));
        // Ends the pause, so that the next case finds a coin again.
        PassHours(PauseOf(PettingDripType::Locations) + 1);
    }
}

TEST_F(PettingTest, BoostersAreThoseThatThePlayerCanUse) {
    EnterQuietWorld();
    PlayerState::SetMaxLevelCompleted(0);
    // Draws 60 times and keeps each kind once. If four kinds are equally likely, the chance that
    // one is missing is about one in ten million. Comparing whole sets also catches a kind that
    // shouldn't be there.
    auto drawn = [](PettingRewardType type) {
        std::set<std::string> names;
        for (int i = 0; i < 60; i++) names.insert(PettingDripsSystem::GetBoosterReward(type, 1)->Type());
        return names;
    };
    using Drawn = std::set<std::string>;
    using enum PettingRewardType;
    // Nothing yet: the first of all.
    EXPECT_EQ(drawn(PregameBoosters), (Drawn{"ROCKET"}));
    PlayerState::SetMaxLevelCompleted(7);
    EXPECT_EQ(drawn(InGameBoosters), (Drawn{"ROCKET"}));
    EXPECT_EQ(drawn(AllBoosters), (Drawn{"ROCKET", "RainbowSpawnBooster"}));
    PlayerState::SetMaxLevelCompleted(12);
    // From level 7 to level 12 one booster of each sort is added: SWAP_PIECE for use in the game
    // and BombSpawnBooster for use before it.
    EXPECT_EQ(drawn(AllBoosters), (Drawn{"ROCKET", "SWAP_PIECE", "RainbowSpawnBooster", "BombSpawnBooster"}));
}
}
