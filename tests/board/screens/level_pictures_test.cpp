/*
 * Plays levels inside the running game, writes pictures and film strips of them and checks the
 * state behind what is seen. Each test goes through Enter, which starts the board, waits until it
 * can be played and fills the shared level and menu. The tests then drive the models directly or
 * press menu buttons, let game time pass, and only after that take a picture or compare values.
 * Where a test seeds the random generator, it does so before Enter, so that the setup of the board
 * is covered too.
 */
#include "app/game/current_level.h"
#include "app/game/difficulty_aids.h"
#include "app/player/player_state.h"
#include "app/store/inventory_boosters.h"
#include "app/store/player_currency.h"
#include "board/level/board_util.h"
#include "board/level/in_game_model.h"
#include "board/powers/animals/board_animal_animations.h"
#include "board/powers/boosters/booster_controller.h"
#include "board/powers/boosters/powerup_menu_object.h"
#include "board/powers/pokes/animal_poke.h"
#include "board/rules/board_model.h"
#include "board/rules/companion/companion_and_rival.h"
#include "board/screens/board_steps.h"
#include "board/screens/in_game_menu_controller.h"
#include "board/screens/in_game_view.h"
#include "board/screens/postgame/next_level_post.h"
#include "board/view/board_startup_manager.h"
#include "core/constants/state_keys.h"
#include "core/text/localizer.h"
#include "core/util/board_cameras.h"
#include "engine/base/work.h"
#include "engine/render/text/label.h"
#include "engine/ui/image.h"
#include "gs/data/json.h"
#include "tests/support/allocations.h"
#include "tests/support/screens_test.h"

namespace {

// A level in play, drawn.
class LevelPicturesTest : public ScreensTest {
protected:
    // The file and the number need not match: ob_8 is played as level 9 and ob_9 once as level 15.
    // The player's progress is set to number - 1, so the level entered is the next one to be won.
    // Without a film name the start is not filmed.
    void Enter(const char* file, int number, const char* film = nullptr) {
        ReachWorld();
        PlayerState::SetMaxLevelCompleted(number - 1);
        GameManager->CurrentLevel = std::make_shared<CurrentLevel>(file, number, LevelLocation::MAIN);
        GameManager->WorldFSM->PushState(std::make_shared<StateBoard>());
        // Stops in the short time when the model exists but the board cannot be played yet.
        // Waiting for IsPlayable straight away would leave nothing of the start to film.
        ASSERT_TRUE(engine::RunUntil([] { return BoardUtil::InGameModel() && !BoardStartupManager::IsPlayable(); }, 9));
        if (film) Film(film, 24, 0.1f);
        ASSERT_TRUE(engine::RunUntil([] { return BoardStartupManager::IsPlayable(); }, 20));
        level = BoardUtil::InGameModel();
        menu = InGameMenuController::instance();
        engine::RunSeconds(3);
    }
    // Corners 0 and 2 lie diagonally opposite, so they are enough for an upright rectangle.
    // Corners at (100, 50) and (300, 90) give {100, 50, 200, 40}.
    static engine::Rect OnScreen(const engine::UIRect& element) {
        engine::Vector3 corners[4];
        element.WorldCorners(corners);
        auto* camera = BoardCameras::UI();
        auto low = camera->WorldToScreen(corners[0]), high = camera->WorldToScreen(corners[2]);
        return {low.x, low.y, high.x - low.x, high.y - low.y};
    }
    // A part of the large screen.
    static void FilmPart(const std::string& name, engine::Rect part, int frames, float apart) {
        // The part is measured on a screen of 1280 by 720, so this size has to be in force for a
        // frame before filming. A strip that cannot be written fails by EXPECT, which still lets
        // Small() run.
        engine::Screen->SetSize(1280, 720);
        engine::RunFrames(1);
        EXPECT_TRUE(WriteFilmStrip(testing::TempDir() + name + ".png", part, frames, apart, 3));
        Small();
    }
    // Both are set by Enter once the board can be played; use neither before that.
    engine::Ref<InGameModel> level;
    engine::Ref<InGameMenuController> menu;
};

TEST_F(LevelPicturesTest, ALevelFromItsStartToItsEnd) {
    engine::Random->Seed(3);
    Enter("mt_4", 4, "level_start");
    Take("level_rest");
    engine::Screen->SetSize(1280, 720);
    engine::RunFrames(3);
    // Its pictures are drawn anew for another size.
    level->MyBoardModel->DisableHintSystem();
    engine::RunFrames(40);
    engine::FinishWorkers();
    engine::RunFrames(2);
    // Nine frames of a resting board must not allocate anything. The frames and FinishWorkers
    // above let the work that follows the resize end first, or its allocations would be counted
    // here.
    auto before = allocations::Count();
    engine::RunFrames(9);
    EXPECT_EQ(allocations::Count(), before);
    level->MyMovesModel->DebugSetMovesLeft(4);
    // The events are raised by hand as two steps down, 5 to 4 and 4 to 3, so that the display
    // reacts without a move being played.
    level->MyMovesModel->TriggerMovesLeftChanged(5, 4);
    level->MyMovesModel->TriggerMovesLeftChanged(4, 3);
    engine::RunSeconds(1);
    Take("level_few_moves");
    menu->AnimateWordPopup(8);
    engine::RunSeconds(0.6f);
    Take("level_praise");
    auto animal = menu->GetBoardAnimal()->FindBelow<BoardAnimalAnimations>();
    animal->WindUpAdditiveRoarburst(true);
    // The next line takes the first booster, so the test has to stop here if the wind-up brought
    // none.
    ASSERT_FALSE(animal->AdditiveBoosters.empty());
    auto held = animal->AdditiveBoosters.front();
    menu->PausePressed();
    engine::RunSeconds(1);
    Take("level_pause");
    Press(GameConst::Menu_SettingsInGameMenu, "Quit");
    engine::RunSeconds(2.5f);
    Take("quit");
    EXPECT_FALSE(held->Active()) << "the animal is in the menu";
    Press(GameConst::Menu_QuitMenu, "Continue");
    engine::RunSeconds(1);
    EXPECT_TRUE(held->Active());
    EXPECT_TRUE(animal->GetBool("UsingAdditive")) << "it is still about to throw";
}

TEST_F(LevelPicturesTest, TheNextStepSaysWhatWaitsInTheWorld) {
    Enter("mt_9", 9);
    auto rocket = BoosterController::instance()->GetView(BoosterType::ROCKET);
    // The stock has to be empty, because only then does pressing the rocket lead to the purchase
    // menu that is closed below.
    while (InventoryManager::GetPowerups(BoosterType::ROCKET) > 0)
        InventoryManager::ConsumePowerup(BoosterType::ROCKET);
    rocket->OnPressed();
    engine::RunSeconds(1);
    Take("level_shop");
    Press(GameConst::Menu_PowerupPurchaseMenu, "Close");
    engine::RunSeconds(1);
    InGameView::instance()->CompleteGame(true, true);
    ASSERT_TRUE(engine::RunUntil([] { return IsOpen(GameConst::Menu_NextLevelPost); }, 12));
    engine::RunSeconds(1);
    Take("next_step");
    auto popup = MenuManager->GetMenu(GameConst::Menu_NextLevelPost)->Find<NextLevelPost>();
    EXPECT_EQ(popup->ContinueText->Text(), Localizer::Key("tap_task_1"));
    // The text depends on the player's leaves. Init runs again after they are cleared, and the
    // popup then shows tap_task_3 instead of tap_task_1.
    PlayerState::DebugClearLeaves();
    popup->Init();
    Take("next_step_other", Localizer::Key("tap_task_3"));
}

// Each group of buttons, and how the level goes on.
TEST_F(LevelPicturesTest, WhoHasNoMovesSeesWhatIsMissing) {
    Enter("mt_4", 4);
    // Stages one loss with an exact purse. Coins are cleared before they are added, so what an
    // earlier step left over does not count.
    auto open = [this](const char* name, int coins, int losses, const char* offer) {
        PlayerState::DebugClearCoinCurrency();
        if (coins > 0) PlayerState::AddCoinCurrency(coins, false);
        // The loss being staged is the last of the row, so one less is stored: for losses of 3 the
        // value is 2.
        PlayerState::SetValue(GameConst::CONSECUTIVE_REAL_LOSSES, losses - 1);
        level->MyBoardModel->SetTopState(BoardModel::TopBoardState::UNPLAYABLE);
        level->MyMovesModel->DebugSetMovesLeft(0);
        level->MyMovesModel->TriggerOutOfMovesEvent();
        engine::RunSeconds(2.5f);
        Take(name, offer);
    };
    // The film also lets the time pass in which the purchase takes effect, so moves and coins are
    // compared after it.
    auto goOn = [this](const char* button, const char* film, int frames, float apart, int moves, int coins) {
        Press(GameConst::Menu_OutOfMovesMenu, button);
        Film(film, frames, apart);
        EXPECT_EQ(level->MyMovesModel->MovesLeft(), moves) << film;
        EXPECT_EQ(PlayerState::GetCoinCurrency(), coins) << film;
    };
    open("out_of_moves", 240, 1, "100");
    // The price of 100 leaves 140 of the 240 coins and brings five moves.
    goOn("PlayOn", "out_of_moves_bought", 24, 0.1f, 5, 140);
    PlayerState::SetMaxLevelCompleted(20);
    open("out_of_moves_help", 240, 3, "For you:");
    // Help after the third loss is free: the 240 coins stay and three moves are added to none.
    goOn("TakeHelp", "out_of_moves_helped", 36, 0.15f, 3, 240);
    // 40 coins do not reach the price of 100, so the menu speaks of another try. It is popped by
    // hand afterwards, since no button is pressed that would close it.
    open("out_of_moves_retry", 40, 1, "Try again");
    MenuManager->PopNow(GameConst::Menu_OutOfMovesMenu);
    auto tune = [this](const char* config) {
        client->ReceiveConfig(gs::data::JSON::Parse<gs::data::Dictionary>(config));
    };
    tune(R"({"DesperationTiers": {"DynamicFirstTier": true, "PrefailLowLimit": 90, "BelowLowerLimit": 80}})");
    DesperationManager::Reset();
    // 85 coins lie under the PrefailLowLimit of 90, so the price shown is the 80 of
    // BelowLowerLimit, which the player can pay.
    open("out_of_moves_first_price", 85, 1, "80");
    MenuManager->PopNow(GameConst::Menu_OutOfMovesMenu);
    tune(R"({"OutOfMovesOffers": {"Enabled": true, "MinConsecutiveLosses": 1, "Offers": [{"ID": 1, "Cost": 150,
        "BundleItems": [{"Type": "Moves", "ItemReceivedAmount": 15}, {"Type": "BombBooster", "ItemReceivedAmount": 2},
                        {"Type": "RainbowBooster", "ItemReceivedAmount": 1}]}]}})");
    open("out_of_moves_bundle", 240, 1, "150");
    // The bundle costs 150, which leaves 90 of 240 coins, and its 15 moves take the place of the
    // usual five.
    goOn("PlayOn", "out_of_moves_bundle_bought", 36, 0.1f, 15, 90);
}

TEST_F(LevelPicturesTest, InTheFirstLevelMoreMovesAreAPresent) {
    Enter("mt_1", 1);
    // Kept to show that the five moves cost nothing here.
    int coins = PlayerState::GetCoinCurrency();
    level->MyMovesModel->DebugSetMovesLeft(0);
    level->MyMovesModel->TriggerOutOfMovesEvent();
    engine::RunSeconds(2.5f);
    Take("out_of_moves_first", "more moves");
    Press(GameConst::Menu_OutOfMovesMenu, "PlayOnFirstLevel");
    engine::RunSeconds(2);
    EXPECT_EQ(level->MyMovesModel->MovesLeft(), 5);
    EXPECT_EQ(PlayerState::GetCoinCurrency(), coins);
}

TEST_F(LevelPicturesTest, TheMovesThatAreLeftRainOntoTheBoard) {
    engine::Random->Seed(3);
    Enter("mt_4", 4);
    level->MyMovesModel->DebugSetMovesLeft(8);
    // Each goal is set to its full value without play, and HandleGoalsMet then starts the ending
    // that uses up the eight moves.
    for (auto& goal : level->GoalTrackers) goal->SetProgress(goal->MyGoal.Value, 0);
    level->HandleGoalsMet();
    Film("fanfare", 60, 0.15f);
    EXPECT_EQ(level->MyMovesModel->MovesLeft(), 0);
    EXPECT_GT(level->MyScoreModel->Score(), 0);
}

// Nobody has to guess what stands behind a panel or beyond an edge.
TEST_F(LevelPicturesTest, NoPanelCoversACellAndNoTextLeavesItsBox) {
    Enter("ob_9", 9);
    // Also what the animal says.
    auto poke = engine::FindComponent<AnimalPoke>();
    poke->Poke();
    // The bubble is filled before the loops below, so that its text is measured with the other
    // labels.
    poke->SpeechBubble()->SetupSpeechBubble({.state = AnimalPokeState::Success, .rewardAmount = 50});
    auto* board = BoardCameras::Board();
    // The shapes run from 4:3 over 16:9 to a screen more than twice as wide as high. The edges of
    // the cells are worked out again for each, as they move with the size.
    for (auto [width, height] : {std::pair(1280, 720), std::pair(2340, 1080), std::pair(1024, 768)}) {
        engine::Screen->SetSize(width, height);
        engine::RunFrames(3);
        auto low = board->WorldToScreen({-4, 195.5f, 0}), high = board->WorldToScreen({5, 204.5f, 0});
        for (auto& image : menu->MainCanvas->Object().FindAllBelow<engine::Image>()) {
            auto place = OnScreen(*image->Object().Find<engine::UIRect>());
            // Only the sides count: an image must end left of the cells or begin right of them,
            // and touching the edge is allowed.
            bool isBeside = place.x + place.width <= low.x || place.x >= high.x;
            EXPECT_TRUE(isBeside) << image->Object().Name() << " covers cells at " << width;
            bool isInside = place.x >= 0 && place.y >= 0 && place.x + place.width <= float(width) &&
                            place.y + place.height <= float(height);
            EXPECT_TRUE(isInside) << image->Object().Name() << " is cut at " << width;
        }
        for (auto& label : menu->MainCanvas->Object().FindAllBelow<engine::Label>()) {
            auto box = label->Object().Find<engine::UIRect>()->Size();
            auto size = label->Layout().size;
            // One unit of slack allows for rounding: a box 200 wide accepts a text 201 wide, but
            // not 202.
            EXPECT_TRUE(size.x <= box.x + 1 && size.y <= box.y + 1) << label->Text();
        }
    }
}

// In level 9 it walks around a corner, with pieces, a rock and a pit in its way.
TEST_F(LevelPicturesTest, TheTortoiseWalksToItsFlag) {
    constexpr engine::Rect lowerRows{420, 380, 590, 240};
    engine::Random->Seed(5);
    Enter("ob_8", 9);
    auto& board = *level->MyBoardModel;
    int turn = 0;
    // Some steps are lost to what stands in its way, so these are more than it needs.
    for (int steps : {3, 2, 3, 0, 4, 4}) {
        // Each broken shoe is worth a step, 16 over the six turns; the fourth turn breaks none.
        // The two calls after the loop end the turn without a real swap.
        for (int i = 0; i < steps; i++) board.Walkers.BreakShoe();
        board.Walkers.NotifyRivalOfSwap();
        board.ReduceMatches(nullptr, false);
        FilmPart("tortoise_turn_" + std::to_string(turn++), lowerRows, 24, 0.1f);
        engine::RunSeconds(2);
    }
    EXPECT_TRUE(board.Walkers.CompanionExitReached);
    Take("tortoise_rest");
}

TEST_F(LevelPicturesTest, TheHareRunsAndIsFrozen) {
    constexpr engine::Rect itsWay{340, 120, 680, 180};
    engine::Random->Seed(5);
    Enter("ob_9", 15);
    auto& board = *level->MyBoardModel;
    // Ends a turn without a swap and films it, then compares the hare's place, so the film's time
    // has passed before the check.
    auto turn = [&](const std::string& name, int place) {
        board.Walkers.NotifyRivalOfSwap();
        board.ReduceMatches(nullptr, false);
        FilmPart(name, itsWay, 12, 0.15f);
        EXPECT_EQ(board.Walkers.RivalIndex, place) << name;
    };
    // The hare does not move on each turn: after four turns it has reached place 2.
    for (int i = 0; int place : {0, 1, 1, 2}) turn("hare_turn_" + std::to_string(i++), place);
    Take("hare_rest");
    InGameView::instance()->AddMoreMoves(4);
    FilmPart("hare_freeze", {0, 0, 700, 400}, 24, 0.18f);
    Take("hare_frozen");
    // The four added moves have frozen it, so it stays at 2 for three turns and goes on to 3 and 4
    // after that.
    for (int i = 0; int place : {2, 2, 2, 3, 4}) turn("hare_thaw_" + std::to_string(i++), place);
}
}
