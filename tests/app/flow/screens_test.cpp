/*
 * Drives the running game from screen to screen with button presses, pushed menus and player state
 * set directly, and hands what it reaches to Take or Film under a name. Between an action and its
 * picture the engine runs for a fixed time or until a condition holds. What a picture alone can't
 * settle is measured in pixels: IsSeen compares two captures of one scene, and the board test
 * compares pieces with their cells. HUD, camera, configuration and player state are reached
 * through globals, so a change lasts into the later steps of its test.
 */
#include "tests/support/screens_test.h"
#include "app/config/biome_config.h"
#include "app/game/level_flow.h"
#include "app/player/player_state.h"
#include "app/player/state_branch.h"
#include "app/store/player_currency.h"
#include "app/store/redeemable_item.h"
#include "board/level/board_util.h"
#include "board/level/in_game_model.h"
#include "board/model/block_model.h"
#include "board/screens/pregame/pregame_booster_menu_item.h"
#include "board/view/block_view.h"
#include "core/util/board_cameras.h"
#include "engine/animation/film_player.h"
#include "engine/input/input.h"
#include "engine/ui/canvas.h"
#include "gs/data/data.h"
#include "hud/status_menu.h"
#include "hud/title_screen.h"
#include "services/service_manager.h"
#include "ui/camera_manager.h"
#include "ui/reward_cluster.h"
#include "ui/rewards/reward_success_menu_controller.h"
#include "ui/steps/common_steps.h"
#include "ui/transition_manager.h"

namespace {

// Whether a change, which is taken back, makes at least a thousandth of the screen look clearly different.
bool IsSeen(const std::function<void(bool)>& change) {
    // No engine time is run between the two captures, so what differs comes from the change and
    // not from an animation. change(false) has to undo change(true) completely, since the caller
    // goes on with the same scene.
    auto before = engine::CaptureFrame()->ReadPixels();
    change(true);
    auto after = engine::CaptureFrame()->ReadPixels();
    change(false);
    std::size_t different = 0;
    // Each byte counts by itself, and steps of 40 or less are ignored. At 1280 by 720 with four
    // bytes a pixel there are 3,686,400 bytes, so more than 3,686 of them have to differ.
    for (std::size_t i = 0; i < before.size(); i++) different += std::abs(before[i] - after[i]) > 40;
    return different > before.size() / 1000;
}

TEST_F(ScreensTest, BoostersAndTheirStore) {
    ReachWorld();
    engine::RunSeconds(1);
    // All of them are open.
    PlayerState::SetMaxLevelCompleted(20);
    Press(GameConst::Menu_StatusBanner, "Play");
    engine::RunSeconds(1);
    Press(GameConst::Menu_PregameMenu, "Rainbow");
    Press(GameConst::Menu_PregameMenu, "Bomb");
    engine::RunSeconds(1);
    auto boosters = engine::FindComponents<PregameBoosterMenuItem>();
    EXPECT_EQ(std::ranges::count_if(boosters, [](auto& each) { return each->Selected(); }), 2);
    // With 20 levels completed the next one is 21, hence the title expected here.
    Take("boosters", "Level 21");
    // The player has none of these.
    Press(GameConst::Menu_PregameMenu, "Butterfly");
    engine::RunSeconds(1);
    Take("store", "Winged rocket set");
    // The coins go only after the store has opened, so that Buy itself meets the empty purse.
    PlayerState::DebugClearCoinCurrency();
    Press(GameConst::Menu_BoosterStoreMenu, "Buy");
    engine::RunSeconds(1);
    Take("no_coins", "Not enough coins");
}

TEST_F(ScreensTest, FromTheFilmIntoTheWorld) {
    Launch();
    ASSERT_TRUE(engine::RunUntil([] { return IsOpen(GameConst::Menu_MainMenu); }));
    Press(GameConst::Menu_MainMenu, "Play");
    auto film = [] { return engine::FindComponent<engine::FilmPlayer>(); };
    for (float moment : {2.f, 4.9f, 8.6f, 11.8f, 15.8f, 19.5f}) {
        // Waits for the film's own time, so each picture falls just after its moment. The null
        // check lets the wait begin before there is a film player; the moments have to ascend.
        ASSERT_TRUE(engine::RunUntil([=] { return film() && film()->Time() > moment; }, 10));
        // The name keeps whole seconds only: 4.9 gives film_4. Two moments within one second would
        // share a name.
        Take("film_" + std::to_string(int(moment)));
    }
    ASSERT_TRUE(Reach(GameState::WORLD, 10));
    Film("clouds", 12, 0.15f);
    Take("first_scene");
    ASSERT_TRUE(ReadUntil([] { return bool(BoardUtil::InGameModel()); }, 20));
    engine::RunSeconds(4);
    ServiceManager::LevelFlow().OnGameFinished(RoundResultType::win, 1000, 5, 0, true);
    engine::RunSeconds(3.2f);
    Press(GameConst::Menu_PostgameMenu, "Continue");
    Film("white", 12, 0.25f);
    ASSERT_TRUE(ReadUntil([] { return GameManager->HUDState() == HUDState::ALL; }, 10));
    engine::RunSeconds(3);
    Take("world_after_first_win");
}

TEST_F(ScreensTest, FromHomeToTheNextLevel) {
    Launch();
    ASSERT_TRUE(engine::RunUntil([] { return IsOpen(GameConst::Menu_MainMenu); }));
    engine::RunSeconds(3);
    Take("title", "Play");
    GameTest::EnterWorld();
    engine::RunSeconds(1);
    Take("home", "Play");
    Press(GameConst::Menu_StatusBanner, "Play");
    engine::RunFrames(1);
    Film("pregame", 12, 0.05f);
    engine::RunSeconds(1);
    Take("pregame", "Level 01");
    Press(GameConst::Menu_PregameMenu, "Play");
    Film("leaves", 24, 0.1f);
    ASSERT_TRUE(engine::RunUntil([] { return IsOpen(GameConst::Menu_GoalsBanner); }, 10));
    Film("banner", 12, 0.15f);
    ASSERT_TRUE(engine::RunUntil([] { return bool(BoardUtil::InGameModel()); }, 10));
    engine::RunSeconds(4);
    Take("level", "18");
    // Nothing was played here, so the moves left are set by hand, to the same 5 that the reported
    // result carries.
    GameManager->PostGameInfo.MovesRemaining = 5;
    ServiceManager::LevelFlow().OnGameFinished(RoundResultType::win, 1000, 5, 0, true);
    engine::RunSeconds(3);
    Take("win", "8");
    Film("win_end", 24, 0.1f);
    engine::RunSeconds(1);
    EXPECT_EQ(PlayerState::CurrentLevel(), 2);
    Take("next", "Play");
}

// Before each land red, orange and purple pieces have to stand out as before the meadow.
class LandBoardTest : public ScreensTest, public testing::WithParamInterface<int> {};
// Runs once for each index into LevelBackgrounds. The configuration is cut down to that one land,
// a level is started in it, and the finished picture is read at the middle of each piece and near
// the corner of its cell.
TEST_P(LandBoardTest, ItsPiecesStandOut) {
    ReachWorld();
    auto config = BiomeConfig::instance();
    auto land = config->LevelBackgrounds.at(std::size_t(GetParam()));
    land.LevelRange = {{1, 100}};
    // land was taken by value, so it outlives the list replaced here. Its range is now 1 to 100,
    // which takes in level 8, the one that follows the 7 completed below.
    config->LevelBackgrounds = {land};
    std::erase_if(config->Biomes, [&](auto& biome) { return biome.Name != land.Name; });
    EXPECT_EQ(config->Biomes.size(), 1u);
    PlayerState::SetMaxLevelCompleted(7);
    PlayNextLevel();
    ASSERT_TRUE(engine::RunUntil([] { return bool(BoardUtil::InGameModel()); }, 10));
    engine::RunSeconds(5);
    Take("board_" + land.Name);
    // colorAt counts with exactly this size, in rows of 1280 pixels with 719 as the last row. Two
    // frames pass before the capture so that the new size is in it.
    engine::Screen->SetSize(1280, 720);
    engine::RunFrames(2);
    auto pixels = engine::CaptureFrame()->ReadPixels();
    auto colorAt = [&](engine::Vector3 place) {
        auto at = BoardCameras::Board()->WorldToScreen(place);
        // The rows of the picture run against the screen's y, so y is turned over. The place (100,
        // 20) lies in row 699, and its first byte is (699 * 1280 + 100) * 4 = 3,579,280.
        auto* pixel = &pixels[std::size_t((719 - int(at.y)) * 1280 + int(at.x)) * 4];
        return engine::Vector3(pixel[0], pixel[1], pixel[2]);
    };
    std::set<BlockColors> colors;
    for (auto& piece : engine::FindComponents<BlockView>()) {
        if (!piece->Model() || piece->Model()->Type() != BlockTypes::MATCH) continue;
        auto middle = piece->Object().Position();
        auto cell = middle + engine::Vector3(0.46f, 0.4f, 0);
        // The distance runs over red, green and blue together: differences of 40 and 90 in two
        // channels give about 98 and fail, 50 and 90 give about 103 and pass.
        EXPECT_GT(Distance(colorAt(middle), colorAt(cell)), 100) << piece->Model()->ToString();
        colors.insert(piece->Model()->Color);
    }
    // Keeps the loop from passing without having compared anything: five different colors must
    // have been on the board.
    EXPECT_EQ(colors.size(), 5u);
}
INSTANTIATE_TEST_SUITE_P(Lands, LandBoardTest, testing::Range(0, 4));

// Nowhere does the land end, however far a throw leads.
TEST_F(ScreensTest, TheWorldFromAboveAndFromNear) {
    ReachWorld();
    engine::RunSeconds(2);
    auto camera = CameraManager->GetCamera();
    // Takes the picture, then turns the camera's background magenta: if that can be seen, the land
    // has a gap. The usual color is kept from the moment the lambda is made, so each look can put
    // it back.
    auto look = [&, usual = camera->Background](const std::string& name) {
        Take(name);
        EXPECT_FALSE(IsSeen([&](bool isOdd) { camera->Background = isOdd ? engine::Color(1, 0, 1) : usual; })) << name;
    };
    for (auto [height, zoom] : {std::pair("near", 0.f), {"far", 1.f}}) {
        CameraManager->SetZoomLevel(zoom);
        engine::RunSeconds(1);
        look(height);
        for (auto [corner, drag] : {std::pair("_left", "drag 40 20 120 45 0.15"),
                                    {"_right", "drag 120 45 40 20 0.15"},
                                    {"_top", "drag 80 70 80 10 0.15"},
                                    {"_bottom", "drag 80 10 80 70 0.15"}}) {
            auto before = camera->Object().Position();
            // Drags in one direction add up, and the second after each lets the throw run on
            // before the next.
            for (int i = 0; i < 6; i++) {
                engine::Input->Play(drag);
                engine::RunSeconds(1);
            }
            // Without real movement the look below would only check the same place again. The
            // distance counts from where the previous direction left the camera, because before is
            // read anew for each.
            EXPECT_GT(Distance(camera->Object().Position(), before), 3) << height << corner;
            look(height + std::string(corner));
        }
    }
}

TEST_F(ScreensTest, TheWorldTellsThatOnlyOneOfTwoGamesCouldBeKept) {
    using gs::data::Data;
    ReachWorld();
    auto won = Data::Obj("maxLevel", 3, "lifetime", Data::Obj("coins", Data::Obj("b", 50)));
    // The first state stands at level 3 and the second at level 5, and the first isn't kept. The
    // warning awaited below has no other cause in this test.
    EXPECT_FALSE(PlayerState::KeepsOwn(won, Data::Obj("maxLevel", 5), Data::Obj("maxLevel", 3)));
    GameManager->PushState(std::make_shared<ActionSetHUDState>(HUDState::ALL));
    ASSERT_TRUE(engine::RunUntil([] { return IsOpen(GameConst::Menu_WarningPopup); }, 20));
    engine::RunSeconds(1);
    Take("two_devices");
    Press(GameConst::Menu_WarningPopup, "Accept");
    EXPECT_TRUE(engine::RunUntil([] { return ServiceManager::WorldTouch().IsWorldIdle(); }, 20));
}

TEST_F(ScreensTest, WhatCoversTheScreen) {
    ReachWorld();
    engine::RunSeconds(2);
    // Both sizes are 720 high, with a width of about 1.78 and 2.17 times that, so a cover that
    // fits only the narrower screen leaves gaps at the sides of the other.
    for (auto type : {TransitionType::LEAVES, TransitionType::LOGO, TransitionType::CLOUD})
        // They fit themselves to the screen when they begin.
        for (auto [width, height] : {std::pair(1280, 720), std::pair(1560, 720)}) {
            engine::Screen->SetSize(width, height);
            auto take = [&, width = width](const char* moment, bool isClosed = false) {
                engine::RunSeconds(0.25f);
                auto camera = CameraManager->GetCamera();
                // With the camera off the world is gone, so IsSeen tells whether it shows through
                // the cover. The two values have to be opposite: visible while the cover moves,
                // invisible once it is closed.
                EXPECT_NE(IsSeen([&](bool isGone) { camera->SetEnabled(!isGone); }), isClosed)
                    << engine::NameOf(type) << moment << width;
                EXPECT_TRUE(engine::SaveScreenshot(testing::TempDir() + std::string(engine::NameOf(type)) + moment +
                                                   std::to_string(width) + ".png"));
            };
            // As the configuration wants them.
            bool isCloud = type == TransitionType::CLOUD;
            TransitionManager::Begin(type, 0.5f, {}, isCloud ? std::optional(Color(1, 1, 1)) : std::nullopt,
                                     isCloud ? std::optional(Color(0.165f, 0.41f, 0.594f)) : std::nullopt);
            // Begin and End get half a second each, and take runs a quarter before it looks. So
            // the pictures fall halfway through the closing, at its end, and halfway through the
            // opening.
            take("_half_");
            take("_closed_", true);
            TransitionManager::End({}, 0.5f);
            take("_opening_");
            // A quarter of a second of the opening is still left; it has to be over before the
            // next cover begins.
            engine::RunSeconds(0.5f);
        }
    Small();
}

TEST_F(ScreensTest, AroundTheWorld) {
    for (auto* menu : {GameConst::Menu_InboxMenu, GameConst::Menu_Animal_Interact, GameConst::Menu_CustomizationMode})
        Ship("Menus/" + std::string(menu) + ".template", "{}");
    ReachWorld();
    engine::RunSeconds(2);
    auto hud = StatusMenu::instance();
    // The buttons are switched on directly instead of being earned. The scale is set as well,
    // since an active button at scale zero would stay invisible.
    for (auto& button : {hud->CollectionButton, hud->CustomizeButton, hud->InboxButton}) {
        button->SetLocalScale(1);
        button->SetActive(true);
    }
    hud->SetNumNotice(hud->CollectionsNumNotice, true);
    hud->CollectionToolTip->SetActive(true);
    hud->CollectionToolTipText->SetText("The zebra would love a visit!");
    hud->HardModePlayButton->SetActive(true);
    hud->HardModePlayButtonGlow->SetActive(true);
    hud->PlayButtonGlow->SetActive(false);
    Take("hud", "The zebra would love a visit!");
    hud->ShowAnimalUnlockReadyNotification("Lion", [] {});
    engine::RunFrames(1);
    Film("new_animal", 12, 0.12f);

    auto gift = MenuManager->PushMenu(GameConst::Menu_RewardSuccessPopup)->Find<RewardSuccessMenuController>();
    DailyGiftItem item;
    item.Type = PurchaseableItem::Coins;
    item.ItemReceivedAmount = 25;
    item.Icon = engine::Resources->Load<engine::Picture>("Pictures/Rewards/goldCoin");
    gift->Init(item);
    engine::RunSeconds(1);
    Take("gift", "25");
    engine::Screen->SetSize(480, 270);
    engine::RunFrames(2);
    gift->ClosePressed();
    Film("gift_taken", 12, 0.12f);
    engine::RunSeconds(1);

    MenuManager->PushMenu(GameConst::Menu_SettingsMenu);
    engine::RunSeconds(1);
    Take("settings", "Music");
    MenuManager->PopNow(GameConst::Menu_SettingsMenu);
    MenuManager->PushMenu(GameConst::Menu_ConfirmPurchaseMenu);
    engine::RunSeconds(1);
    Take("question", "Buy this?");
    MenuManager->PopNow(GameConst::Menu_ConfirmPurchaseMenu);
    MenuManager->PushMenu(GameConst::Menu_TermsKORPopup);
    engine::RunSeconds(1);
    Take("consent", "I agree");
    MenuManager->PopNow(GameConst::Menu_TermsKORPopup);

    // The long delay keeps the action queue busy while the letterbox is up. Once ClearActions
    // empties the queue, the menu has to go by itself, without a PopNow as for the menus before.
    GameManager->PushState(std::make_shared<ActionDelay>(100));
    MenuManager->PushMenu(GameConst::Menu_LetterBoxingMenu);
    engine::RunSeconds(1);
    EXPECT_TRUE(IsOpen(GameConst::Menu_LetterBoxingMenu));
    Take("letterbox");
    GameManager->ClearActions();
    engine::RunSeconds(1);
    EXPECT_FALSE(IsOpen(GameConst::Menu_LetterBoxingMenu));

    TitleScreen::ReturnToMainMenu();
    engine::RunSeconds(3);
    Take("title_again", "Play");
    Press(GameConst::Menu_MainMenu, "Play");
    engine::RunSeconds(2);

    auto canvas = SceneObject::Make("Rewards")->Add<engine::Canvas>();
    canvas->ReferenceSize = {1280, 720};
    auto cluster = engine::Instantiate("Interface/RewardCluster", &canvas->Object())->Find<RewardCluster>();
    // Rewards of unlike kinds stand side by side. The 30 of the unlimited booster is a time and
    // not a count, which is why "30 min" is looked for.
    cluster->Init(RedeemableItem::Create(
        {{"Coins", 50}, {"Leaves", 3}, {"ROCKET", 2}, {"RainbowSpawnBooster_unlimited", 30}, {"BOMB", 1}}));
    engine::RunSeconds(1);
    Take("rewards", "30 min");
}
}
