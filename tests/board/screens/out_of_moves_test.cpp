/*
 * Drives the menu that opens when a level runs out of moves, and checks what it sells, gives away
 * and reports. The fixture's Enter brings a player with given coins, losses and server config onto
 * a board and runs the moves out, so a test that uses it starts with the menu open. From there a
 * test plays on, quits or closes, and RunOut opens the menu once more. Results are read from the
 * player's state, the level model and a recording analytics service that Enter installs. Services
 * and events that put something at stake are set before Enter, so they are in place when the menu
 * opens.
 */
#include "app/config/animals/animal_config.h"
#include "app/config/game_config.h"
#include "app/game/current_level.h"
#include "app/game/difficulty_aids.h"
#include "app/game/streak_events.h"
#include "app/player/player_state.h"
#include "app/store/player_currency.h"
#include "board/level/board_util.h"
#include "board/level/in_game_model.h"
#include "board/powers/animals/animal_hi_res.h"
#include "board/powers/animals/board_animal_animations.h"
#include "board/powers/boosters/animal_booster_meter.h"
#include "board/powers/boosters/booster_controller.h"
#include "board/rules/board_model.h"
#include "board/rules/companion/companion_and_rival.h"
#include "board/screens/accept_decline_controller.h"
#include "board/screens/board_steps.h"
#include "board/screens/hud/moves_view.h"
#include "board/screens/in_game_menu_controller.h"
#include "board/screens/in_game_view.h"
#include "board/screens/level_items.h"
#include "board/screens/out_of_moves/oom_help.h"
#include "board/screens/out_of_moves/oom_items.h"
#include "board/screens/out_of_moves/oom_price.h"
#include "board/screens/out_of_moves_controller.h"
#include "board/view/board_startup_manager.h"
#include "core/constants/state_keys.h"
#include "core/events/global_event.h"
#include "engine/animation/animator.h"
#include "engine/input/input.h"
#include "engine/render/text/label.h"
#include "engine/ui/image.h"
#include "gs/data/json.h"
#include "services/analytics.h"
#include "services/social/social_events_manager.h"
#include "tests/support/mouse_test.h"

using BoardState = BoardModel::BoardState;
using TopBoardState = BoardModel::TopBoardState;

namespace {

// Keeps what analytics is told, in order, so a test can compare the whole list and thereby notice
// a round that is reported twice. An empty list means that no round has ended yet.
class Reports : public IAnalytics {
public:
    void RoundEnd(const RoundReport& round) override {
        results.emplace_back(engine::NameOf(round.result));
        movesLeft = round.movesLeft;
    }
    // Adds up, so a purchase reported twice would show as 10 rather than 5.
    void MovesPurchased(int count) override { moves += count; }
    std::vector<std::string> results;
    // Minus one marks that no round has ended, since 0 is a real number of moves left.
    int moves = 0, movesLeft = -1;
};

// A level in which the player has no moves left.
class OutOfMovesTest : public MouseTest {
protected:
    // The order matters. The config arrives before the board state is pushed, so the level starts
    // under it, and the coins and losses are set before RunOut, so the menu opens with them. The
    // loss at hand comes on top of lossesBefore: with 2, the menu treats it as the third in a row.
    void Enter(int coins, int lossesBefore = 0, std::string_view config = "{}") {
        ReachWorld();
        client->ReceiveConfig(gs::data::JSON::Parse<gs::data::Dictionary>(config));
        // Twenty completed levels keep the player out of the free offer for the first level, and
        // the tiers in the configs below ask for level 20.
        PlayerState::SetMaxLevelCompleted(20);
        GameManager->CurrentLevel = std::make_shared<CurrentLevel>("mt_4", 4, LevelLocation::MAIN);
        GameManager->WorldFSM->PushState(std::make_shared<StateBoard>());
        AwaitBoard();
        hud = InGameMenuController::instance();
        heard = std::make_shared<Reports>();
        ServiceManager::SetAnalytics(heard);
        SetCoins(coins);
        PlayerState::SetValue(GameConst::CONSECUTIVE_REAL_LOSSES, lossesBefore);
        RunOut();
    }
    // Waits in two steps: first for a model whose startup is still running, then for the end of
    // that startup. Asking for a playable board alone could be answered before the new one has
    // begun. The helpers that assert return void because ASSERT_TRUE leaves its function with a
    // plain return.
    void AwaitBoard() {
        ASSERT_TRUE(engine::RunUntil([] { return BoardUtil::InGameModel() && !BoardStartupManager::IsPlayable(); }, 9));
        ASSERT_TRUE(engine::RunUntil([] { return BoardStartupManager::IsPlayable(); }, 20));
        level = BoardUtil::InGameModel();
    }
    // Brings about the end of the moves without playing them: the board is closed to input, the
    // count set to 0 and the event sent by hand. It can be called again after moves were bought,
    // and returns with the menu open.
    void RunOut() {
        level->MyBoardModel->SetTopState(TopBoardState::UNPLAYABLE);
        level->MyMovesModel->DebugSetMovesLeft(0);
        level->MyMovesModel->TriggerOutOfMovesEvent();
        ASSERT_TRUE(engine::RunUntil([] { return IsOpen(GameConst::Menu_OutOfMovesMenu); }, 5));
        engine::RunSeconds(0.5f);
    }
    // Takes the offer with the PlayOn button, so the player needs enough coins for it. The extra
    // second lets things settle before the next step.
    void PlayOn() {
        Press(GameConst::Menu_OutOfMovesMenu, "PlayOn");
        ASSERT_TRUE(engine::RunUntil([&] { return IsPlayable(); }, 3));
        engine::RunSeconds(1);
    }
    void Pause() {
        hud->PauseButton->Press();
        ASSERT_TRUE(engine::RunUntil([] { return IsOpen(GameConst::Menu_SettingsInGameMenu); }, 3));
    }
    void PlayOnAndPause() {
        PlayOn();
        Pause();
    }
    void PlayOnAndQuit() {
        PlayOn();
        Quit();
    }
    // Takes the player's own way, through the settings to the quit menu. It returns right after
    // the last press, without waiting for the level to end, so a test can still do something while
    // the player is leaving.
    void Quit() {
        Pause();
        Press(GameConst::Menu_SettingsInGameMenu, "Quit");
        ASSERT_TRUE(engine::RunUntil([] { return IsOpen(GameConst::Menu_QuitMenu); }, 3));
        engine::RunSeconds(0.5f);
        Press(GameConst::Menu_QuitMenu, "Quit");
    }
    // Sets the balance instead of adding to it: the old coins are cleared first. For 0 there is
    // nothing to add.
    static void SetCoins(int coins) {
        PlayerState::DebugClearCoinCurrency();
        if (coins > 0) PlayerState::AddCoinCurrency(coins, false);
    }
    // Looked up on each call rather than kept, because a test may close the menu and open it
    // again. Call it while the menu is there.
    static Ref<OutOfMovesController> Menu() {
        return MenuManager->GetMenu(GameConst::Menu_OutOfMovesMenu)->Find<OutOfMovesController>();
    }
    // Both states count. The board may be open to the player again while its own state isn't
    // waiting for a move yet.
    bool IsPlayable() const {
        return level->MyBoardModel->TopState() == TopBoardState::PLAYABLE &&
               level->MyBoardModel->MyState() == BoardState::AWAITING_MOVE;
    }
    std::string ShownMoves() const { return hud->MovesPanelLandscape->MovesLabel->Text(); }
    // Joins the names of the groups that are active, so comparing with one name also proves that
    // the other four are hidden. Two groups at once would give something like "BuyRetry".
    static std::string Group() {
        auto menu = Menu();
        std::string shown;
        for (auto& group : {menu->NormalButtons, menu->CloseButtons, menu->RetryButtons, menu->FirstLevelButtons,
                            menu->HardlevelUnstuckerButtons})
            if (group->Active()) shown += group->Name();
        return shown;
    }

    // Turns false when the model is gone, which a test uses to see that the old board has been
    // left. AwaitBoard sets it anew.
    Ref<InGameModel> level;
    Ref<InGameMenuController> hud;
    std::shared_ptr<Reports> heard;
};

// The plain offer: 240 coins less 100 leave 140, and five moves are added to none. The lion is
// followed from the menu back to its place in the level.
TEST_F(OutOfMovesTest, BoughtMovesCostTheirPriceOnceAndTheLevelGoesOn) {
    Enter(240);
    auto animal = hud->GetBoardAnimal();
    ASSERT_TRUE(animal);
    auto home = animal->Parent();
    EXPECT_EQ(home, Menu()->AnimalLocator) << "the lion has come along";
    EXPECT_EQ(animal->Find<AnimalHiRes>()->Anim()->State(), "GB_Defeat_Left_Intro_01") << "and stays sad";
    EXPECT_EQ(Group(), "Buy");
    Press(GameConst::Menu_OutOfMovesMenu, "PlayOn");
    // The second PlayOn and the Close come while the first purchase is being carried out. Neither
    // may count: the coins fall once, and no lost round is reported.
    Press(GameConst::Menu_OutOfMovesMenu, "PlayOn");
    Press(GameConst::Menu_OutOfMovesMenu, "Close");
    EXPECT_EQ(PlayerState::GetCoinCurrency(), 140);
    EXPECT_TRUE(engine::RunUntil([] { return !IsOpen(GameConst::Menu_OutOfMovesMenu); }, 0.6f));
    // The menu is gone before play goes on, so for a short while there is neither a menu nor a
    // board that takes a move.
    EXPECT_FALSE(IsPlayable());
    ASSERT_TRUE(engine::RunUntil([&] { return IsPlayable(); }, 3));
    EXPECT_EQ(ShownMoves(), "5");
    EXPECT_EQ(level->MyMovesModel->MovesLeft(), 5);
    EXPECT_EQ(heard->moves, 5);
    EXPECT_EQ(DesperationManager::MoreMovesCount(), 1);
    // The loss is taken back by the purchase. A refused purchase leaves this count at 1, as a test
    // below shows.
    EXPECT_EQ(PlayerState::GetInt(GameConst::CONSECUTIVE_REAL_LOSSES), 0);
    engine::RunSeconds(0.5f);
    EXPECT_FALSE(IsOpen(GameConst::Menu_OutOfMovesMenu));
    // The reference must still hold, which shows that the same animal was moved back and not
    // replaced by a new one.
    ASSERT_TRUE(animal);
    EXPECT_EQ(animal->Parent(), hud->AnimalLocator);
    EXPECT_TRUE(heard->results.empty());
}

// The first purchase uses up all 100 coins, so the second five moves can't have been paid for.
// Only then is the player made a beginner, by setting the completed levels to 0.
TEST_F(OutOfMovesTest, InTheFirstLevelEverybodyPlaysOnForFree) {
    Enter(100);
    Press(GameConst::Menu_OutOfMovesMenu, "PlayOn");
    ASSERT_TRUE(engine::RunUntil([&] { return IsPlayable(); }, 3));
    engine::RunSeconds(1);
    PlayerState::SetMaxLevelCompleted(0);
    RunOut();
    EXPECT_EQ(Group(), "FirstLevel");
    // A beginner gets no way to close the menu, just the free offer.
    EXPECT_FALSE(Menu()->CloseButton->Object().Active());
    Press(GameConst::Menu_OutOfMovesMenu, "PlayOnFirstLevel");
    ASSERT_TRUE(engine::RunUntil([&] { return IsPlayable(); }, 3));
    EXPECT_EQ(level->MyMovesModel->MovesLeft(), 5);
    EXPECT_EQ(PlayerState::GetInt(GameConst::CONSECUTIVE_REAL_LOSSES), 0);
}

TEST_F(OutOfMovesTest, ARefusedPurchaseLeavesAllAsItWas) {
    Enter(100);
    // The menu opened with 100 coins and shows its offer. One coin is taken away afterwards, so
    // the refusal has to come from the purchase itself and not from the choice of group.
    SetCoins(99);
    Press(GameConst::Menu_OutOfMovesMenu, "PlayOn");
    EXPECT_EQ(PlayerState::GetCoinCurrency(), 99);
    EXPECT_EQ(PlayerState::GetInt(GameConst::CONSECUTIVE_REAL_LOSSES), 1);
    EXPECT_EQ(PlayerState::GetInt(GameConst::CONSECUTIVE_LOSSES), 1);
    // The moves panel must go on following the model after a refusal. The same menu then sells the
    // moves once there are 100 coins again.
    EXPECT_FALSE(hud->MovesPanelLandscape->DisableAutoUpdate);
    SetCoins(100);
    Press(GameConst::Menu_OutOfMovesMenu, "PlayOn");
    EXPECT_EQ(PlayerState::GetCoinCurrency(), 0);
}

// One row of the price table: the coins and config the player enters with, the price and group the
// menu shows, and the coins left after pressing. An empty price means that none is compared.
struct PriceCase {
    int coins;
    const char* config;
    const char *shown, *group;
    int left;

    // GoogleTest finds this by its name and uses it to describe the parameter. Without it a
    // failure would show the raw bytes of the struct.
    friend void PrintTo(const PriceCase& price, std::ostream* out) { *out << price.group << " with " << price.coins; }
};
class PriceOfMovesTest : public OutOfMovesTest, public testing::WithParamInterface<PriceCase> {};

TEST_P(PriceOfMovesTest, WhatIsShownIsPaid) {
    auto& [coins, config, shown, group, left] = GetParam();
    Enter(coins, 0, config);
    EXPECT_EQ(Group(), group);
    auto menu = Menu();
    // The price can stand in one of two labels. The dynamic one is read if it is active, otherwise
    // the ordinary one, so the text compared is the one on show.
    auto first = menu->OOMPrice->_coinDynamicLabelArray[0];
    auto& price = first->Object().Active() ? *first : *menu->OOMPrice->_coinLabelArray[0];
    // Looks at the first character, so "" skips the comparison. The rows with "Retry" use that, as
    // there is nothing to buy.
    if (*shown) {
        EXPECT_EQ(price.Text(), shown);
    }
    // Calls the handler directly because the rows with "Retry" have no offer to press. There it
    // must not take anything: 79 coins stay 79.
    menu->PlayOnPressed();
    EXPECT_EQ(PlayerState::GetCoinCurrency(), left);
}

// With 80 coins the first price drops from 100 to 80 and leaves 0. With 79 even that is too much,
// and the menu offers another try instead.
constexpr auto lowFirstPrice =
    R"({"DesperationTiers": {"DynamicFirstTier": true, "PrefailLowLimit": 90, "BelowLowerLimit": 80}})";
// The lower first price would apply here as well, but the bundle goes before it: 150 is shown, and
// 200 coins become 50. One loss is enough for the offer, and the present one counts.
constexpr auto bundle = R"({
    "DesperationTiers": {"DynamicFirstTier": true, "PrefailLowLimit": 300, "BelowLowerLimit": 80},
    "OutOfMovesOffers": {"Enabled": true, "MinConsecutiveLosses": 1, "Offers": [{"ID": 1, "Cost": 150, "BundleItems": [
        {"Type": "Moves", "ItemReceivedAmount": 5}, {"Type": "BombBooster", "ItemReceivedAmount": 1}]}]}})";
// Cheap at 10 coins, yet without moves the player couldn't play on. The offer is passed over and
// the usual 100 is asked.
constexpr auto bundleWithoutMoves =
    R"({"OutOfMovesOffers": {"Enabled": true, "MinConsecutiveLosses": 1, "Offers": [
        {"ID": 1, "Cost": 10, "BundleItems": [{"Type": "BombBooster", "ItemReceivedAmount": 1}]}]}})";
// What a server can write wrongly.
constexpr auto stepWithoutMoves =
    R"({"DesperationTiers": {"Active": true, "LevelReq": 20, "Rewards": [
        {"Id": "tier", "Resource": "Coins", "Cost": 150, "Items": [{"Id": "PlayOnBombItem", "Count": 2}]}]}})";
// This step does contain moves, but one of its items is unknown. The whole step is dropped rather
// than sold in part, so the price is 100 and not 150.
constexpr auto stepOfALaterVersion =
    R"({"DesperationTiers": {"Active": true, "LevelReq": 20, "Rewards": [
        {"Id": "tier", "Resource": "Coins", "Cost": 150, "Items": [{"Id": "moves", "Count": 5}, {"Id": "Balloon", "Count": 1}]}]}})";
// The exchange itself gives a bomb in place of moves. No moves can be sold then, so even a player
// with 200 coins sees "Retry" and keeps them all.
constexpr auto boosterForMoves = R"({"AddMovesExchange": {"Items": [{"Id": "BOMB", "Count": 1}]}})";
// A price below zero would pay the player for the purchase. It is ignored, and 200 coins become
// 100 as without a config.
constexpr auto negativeFirstPrice =
    R"({"DesperationTiers": {"DynamicFirstTier": true, "PrefailLowLimit": 900, "BelowLowerLimit": -80}})";
INSTANTIATE_TEST_SUITE_P(All, PriceOfMovesTest,
                         testing::Values(PriceCase{240, "{}", "100", "Buy", 140},
                                         PriceCase{80, lowFirstPrice, "80", "Buy", 0},
                                         PriceCase{79, lowFirstPrice, "", "Retry", 79},
                                         PriceCase{200, bundle, "150", "Buy", 50},
                                         PriceCase{200, bundleWithoutMoves, "100", "Buy", 100},
                                         PriceCase{200, stepWithoutMoves, "100", "Buy", 100},
                                         PriceCase{200, stepOfALaterVersion, "100", "Buy", 100},
                                         PriceCase{200, boosterForMoves, "", "Retry", 200},
                                         PriceCase{200, negativeFirstPrice, "100", "Buy", 100}));

// The 80 coins pay for the first moves. With 80 again in the same try the next moves are out of
// reach, but after a restart the same 80 are enough, so the reduced price belongs to the try and
// not to the player.
TEST_F(OutOfMovesTest, EachTryBeginsWithTheLowerFirstPrice) {
    Enter(80, 0, lowFirstPrice);
    PlayOn();
    SetCoins(80);
    RunOut();
    EXPECT_EQ(Group(), "Retry") << "the next moves cost more";
    for (int i = 0; i < 2; i++) Press(GameConst::Menu_OutOfMovesMenu, "Close");
    ASSERT_TRUE(engine::RunUntil([] { return IsOpen(GameConst::Menu_PregameMenu); }, 10));
    engine::RunSeconds(1);
    Press(GameConst::Menu_PregameMenu, "Play");
    // Waits until the old model is gone. Otherwise AwaitBoard could take hold of the level that is
    // being left.
    ASSERT_TRUE(engine::RunUntil([&] { return !level; }, 10));
    AwaitBoard();
    RunOut();
    EXPECT_EQ(Group(), "Buy");
}

// The amount in the model and the number on the button part ways for a moment. The bomb belongs to
// the player at once, while the number waits until the booster has flown to its button.
TEST_F(OutOfMovesTest, ABoosterThatComesWithTheMovesIsCountedWhenItArrives) {
    Enter(200, 0, bundle);
    auto button = BoosterController::instance()->GetView(BoosterType::BOMB);
    int before = button->model()->Amount();
    std::string shown = button->AmountText->Text();
    Press(GameConst::Menu_OutOfMovesMenu, "PlayOn");
    EXPECT_EQ(button->model()->Amount(), before + 1);
    // After one second the number is still the old one. After five in all it has caught up with
    // the model.
    engine::RunSeconds(1);
    EXPECT_EQ(button->AmountText->Text(), shown);
    engine::RunSeconds(4);
    EXPECT_EQ(button->AmountText->Text(), std::to_string(before + 1));
    // The next ones are bought on their own, and fly from the store again.
    EXPECT_TRUE(button->AutoUpdate);
    EXPECT_FALSE(button->OutOfMovesExtraReward);
}

// The tier costs 150 of 200 coins and brings two bombs along with its moves. They must lie on the
// board by the time the player can move.
TEST_F(OutOfMovesTest, PiecesThatComeWithTheMovesAreOnTheBoardWhenItGoesOn) {
    Enter(
        200, 0,
        R"({"DesperationTiers": {"Active": true, "LevelReq": 20, "Rewards": [{"Id": "tier", "Resource": "Coins", "Cost": 150,
        "Items": [{"Id": "moves", "Count": 5}, {"Id": "PlayOnBombItem", "Count": 2}]}]}})");
    auto bombs = [&] {
        int count = 0;
        level->MyBoardModel->ForAllActiveTiles([&](TileModel& tile) {
            // A tile may have no block to swap, so that is asked before its type. The condition
            // adds 1 or 0.
            count += tile.SwappableBlock() && tile.SwappableBlock()->Type() == BlockTypes::BOMB_BREAKER;
        });
        return count;
    };
    int before = bombs();
    // The numbers are totals since the start: two bombs after the first purchase and four after
    // the second. Coins are set back to 200 each time, so both purchases leave 50.
    for (int bought : {2, 4}) {
        Press(GameConst::Menu_OutOfMovesMenu, "PlayOn");
        EXPECT_EQ(PlayerState::GetCoinCurrency(), 50);
        ASSERT_TRUE(engine::RunUntil([&] { return IsPlayable(); }, 9));
        EXPECT_EQ(bombs(), before + bought);
        engine::RunSeconds(1);
        SetCoins(200);
        RunOut();
    }
}

// Two losses before and the present one make three, which is tier 1 of the help. It is free, as
// the player has no coins.
TEST_F(OutOfMovesTest, TheThirdLossInARowBringsHelp) {
    Enter(0, 2);
    EXPECT_EQ(Menu()->OOMHelp->CurrentUnstuckerTier(), 1);
    EXPECT_EQ(Group(), "Help");
    int thrown = 0;
    GlobalEvent->UnstuckerTriggered.Register(engine::Nobody, [&] { thrown++; });
    auto* meter = AnimalBoosterMeter::instance();
    BlockModel piece(BlockColors::ORANGE, BlockTypes::MATCH);
    // Breaks one orange piece by sending the event, which puts 1 into the animal's meter. The
    // throw that comes with the help must not use up that charge.
    level->MyBoardModel->BlockBreakEvent.Invoke(nullptr, &piece, false, 0);
    engine::RunSeconds(1);
    std::string charge = meter->FillAmountText->Text();
    EXPECT_TRUE(charge.starts_with("1/")) << charge;
    Press(GameConst::Menu_OutOfMovesMenu, "TakeHelp");
    // The three moves are there right after the press, though the board stays closed until the
    // animal has thrown.
    EXPECT_EQ(level->MyMovesModel->MovesLeft(), 3);
    ASSERT_TRUE(engine::RunUntil([&] { return thrown == 1; }, 5));
    EXPECT_FALSE(IsPlayable()) << "the animal throws first";
    ASSERT_TRUE(engine::RunUntil([&] { return IsPlayable(); }, 20));
    EXPECT_FALSE(IsOpen(GameConst::Menu_OutOfMovesMenu));
    EXPECT_EQ(meter->FillAmountText->Text(), charge) << "what the player has gathered stays";

    level->MyLevelDefinition->InfinitePath = true;
    // A new OOMHelp is asked after the definition has changed, with the losses still counted. Tier
    // 0 means no help.
    auto next = SceneObject::Make("Next")->Add<OOMHelp>();
    EXPECT_EQ(next->CurrentUnstuckerTier(), 0) << "on the path without end nobody is stuck";
}

TEST_F(OutOfMovesTest, WithoutAnyHelpForALossMovesAreSoldAsUsual) {
    Enter(200);
    // Returns to the board first, so that the menu can open anew with other conditions. Of 200
    // coins 100 are left, enough for the next offer.
    PlayOn();
    // With the tiers gone, three losses in a row find no help to give. The menu must then fall
    // back to selling and not stay empty.
    UnstuckerConfig::instance()->UnstuckerTierStats.clear();
    PlayerState::SetValue(GameConst::CONSECUTIVE_REAL_LOSSES, 2);
    RunOut();
    EXPECT_EQ(Group(), "Buy");
}

// It throws what its meter gives at least, whatever the help promises.
TEST_F(OutOfMovesTest, EachAnimalWithAPowerHelps) {
    Launch();
    for (auto& animal : AnimalConfig::instance()->AnimalList) {
        if (!animal.AdditiveRoarburst) continue;
        // The larger of the two numbers counts: an output of 2 with an override of 3 means 3
        // thrown. The cast is needed because std::max wants both arguments of one type.
        int thrown = std::max(int(animal.AdditiveRoarburst->Output.size()), animal.AdditiveRoarburst->NumOverride);
        for (auto& tier : UnstuckerConfig::instance()->UnstuckerTierStats) {
            auto* reward = tier.GetReward(animal.Name);
            // A tier without a reward for this animal counts as 0, so a forgotten entry fails here
            // as well.
            EXPECT_GE(reward ? reward->GetRewardAmount() : 0, thrown) << animal.Name << ", " << tier.Name;
        }
    }
}

TEST_F(OutOfMovesTest, TheHelpOfAnAnimalWithSnowballsShowsThem) {
    Enter(100);
    Press(GameConst::Menu_OutOfMovesMenu, "PlayOn");
    ASSERT_TRUE(engine::RunUntil([&] { return IsPlayable(); }, 3));
    engine::RunSeconds(1);
    // Changes the first animal of the config, and does so before the menu opens again, so that the
    // help is shown with the new power.
    auto& power = *AnimalConfig::instance()->AnimalList.front().AdditiveRoarburst;
    power.Type = AdditiveRoarburstConfig::AdditiveRoarburstType::SNOWBALL;
    power.Output.clear();
    PlayerState::SetValue(GameConst::CONSECUTIVE_REAL_LOSSES, 2);
    RunOut();
    auto shown = Menu()->OOMHelp->HardlevelUnstuckerRoarburstReward;
    // Active in the tree means that its parents are active as well, so the picture can really be
    // seen.
    EXPECT_TRUE(shown->Object().ActiveInTree());
    EXPECT_EQ(shown->GetPicture(), engine::Resources->Load<engine::Picture>("Pictures/Pieces/SnowballPile"));
}

// ---------------------------------------------------------------------- What is missing

TEST_F(OutOfMovesTest, EachGoalShowsWhatIsMissing) {
    Enter(0);
    auto& items = *Menu()->OOMItems;
    // Makes a goal of which a part is done. With 12 wanted and 5 done, the menu should show 7.
    auto make = [&](int wanted, int done) {
        auto goal = std::make_shared<GoalTrackerModel>(
            *level, Goal{.Color = BlockColors::BLUE, .BlockType = BlockTypes::MATCH, .Value = wanted}, 0);
        goal->SetProgress(done, 0);
        return goal;
    };
    // Reads the items from left to right: "met" where a checkmark is active, otherwise the number
    // still missing. Hidden items are left out.
    auto shown = [&] {
        std::string text;
        for (auto& item : items.PieceItems) {
            if (!item->Object().Active()) continue;
            text += item->Checkmark->Object().Active() ? "met " : item->AmountLabel->Text() + " ";
        }
        return text;
    };
    EXPECT_TRUE(items.InitTopPanelItems({make(12, 5), make(3, 3), make(8, 0)}, false));
    EXPECT_EQ(shown(), "7 met 8 ");
    items.ShowCross(true);
    EXPECT_EQ(shown().find("met"), std::string::npos) << "it would be lost";
    items.ShowCross(false);
    EXPECT_EQ(shown(), "7 met 8 ");
    // Five goals are given, but the panel shows the first four.
    EXPECT_TRUE(items.InitTopPanelItems({make(1, 0), make(2, 0), make(3, 0), make(4, 0), make(5, 0)}, false));
    EXPECT_EQ(shown(), "1 2 3 4 ");
    EXPECT_TRUE(items.InitTopPanelItems({make(1, 0), make(2, 0)}, true));
    EXPECT_EQ(shown(), "met ") << "on a way only the steps count, and this board has none";
    // Without goals the call returns false and the whole panel is hidden, so no empty frame
    // remains.
    EXPECT_FALSE(items.InitTopPanelItems({}, false));
    EXPECT_FALSE(items.Object().Active());
}

// ---------------------------------------------------------------------- Leaving

class Stakes : public ISocialEventsManager {
public:
    // Two things at stake, one with a picture and one without, so the menu has to cope with a
    // missing picture. Once isOver is set there is nothing to lose.
    std::vector<PrefailData> GetPrefailData() const override {
        if (isOver) return {};
        return {{engine::Resources->Load<engine::Picture>("Pictures/Rewards/Trophy"), 3}, {nullptr, 5}};
    }
    bool isOver = false;
};

TEST_F(OutOfMovesTest, WithSomethingAtStakeTheFirstPressOnlyWarns) {
    const DefaultService<ISocialEventsManager, Stakes> events;
    Enter(0);
    auto losses = MenuManager->GetMenu(GameConst::Menu_OutOfMovesMenu)->Child("Screen/Losses");
    EXPECT_FALSE(losses->Active());
    Press(GameConst::Menu_OutOfMovesMenu, "Close");
    EXPECT_TRUE(losses->Active());
    // Gives a loss time to be reported, if the first press had wrongly caused one.
    engine::RunSeconds(2);
    EXPECT_TRUE(heard->results.empty());
    Press(GameConst::Menu_OutOfMovesMenu, "Close");
    // One press more than needed. The list must still hold a single "lose".
    Press(GameConst::Menu_OutOfMovesMenu, "Close");
    engine::RunSeconds(4);
    EXPECT_EQ(heard->results, std::vector<std::string>{"lose"});
}

// The menu has been open over night.
TEST_F(OutOfMovesTest, NobodyIsWarnedOfAnEventThatHasEndedMeanwhile) {
    const DefaultService<ISocialEventsManager, Stakes> events;
    Enter(0);
    // The event ends after the menu has opened, so the stakes must be asked for when Close is
    // pressed. A single press then leaves. The cast throws if another service is in place.
    dynamic_cast<Stakes&>(ServiceManager::SocialEventsManager()).isOver = true;
    Press(GameConst::Menu_OutOfMovesMenu, "Close");
    engine::RunSeconds(4);
    EXPECT_EQ(heard->results, std::vector<std::string>{"lose"});
}

// A row of wins is at stake, too, once it brings something into each level.
TEST_F(OutOfMovesTest, WhoWouldLoseARowOfWinsIsWarned) {
    struct Row : IStreakEvent {
        // A bonus for the next level is what makes the row worth a warning. One bomb is enough.
        std::vector<std::shared_ptr<RedeemableItem>> GetInLevelBonuses() const override {
            return {RedeemableItem::Create("PregameBomb", 1)};
        }
    } row;
    StreakEvents->SlowAndSteady = row;
    Enter(0);
    auto losses = MenuManager->GetMenu(GameConst::Menu_OutOfMovesMenu)->Child("Screen/Losses");
    Press(GameConst::Menu_OutOfMovesMenu, "Close");
    engine::RunSeconds(2);
    EXPECT_TRUE(losses && losses->Active());
    EXPECT_TRUE(heard->results.empty());
}

// The key must do the same as the Close button: the first press shows what would be lost, and the
// second ends the round once.
TEST_F(OutOfMovesTest, TheBackKeyWarnsOnceAndThenLeaves) {
    const DefaultService<ISocialEventsManager, Stakes> events;
    Enter(0);
    auto losses = MenuManager->GetMenu(GameConst::Menu_OutOfMovesMenu)->Child("Screen/Losses");
    engine::RunSeconds(1);
    engine::Input->Play("key escape");
    engine::RunSeconds(0.5f);
    EXPECT_TRUE(losses->Active());
    EXPECT_TRUE(heard->results.empty());
    engine::Input->Play("key escape");
    engine::RunSeconds(4);
    EXPECT_EQ(heard->results, std::vector<std::string>{"lose"});
}

// An event asks before a level is left.
struct Asking : ISocialEventsManager {
    // Returning true tells the caller that the question has been taken over. Both answers are
    // kept, so leaving waits until a test calls one of them.
    bool WarnOnGameEnd(const Answer& accept, const Answer& decline) override {
        answers.emplace_back(accept, decline);
        return true;
    }
    std::vector<std::pair<Answer, Answer>> answers;
};

TEST_F(OutOfMovesTest, WhoLeavesIsAskedByAnEventFirst) {
    const DefaultService<ISocialEventsManager, Asking> events;
    Enter(100);
    auto& answers = dynamic_cast<Asking&>(ServiceManager::SocialEventsManager()).answers;
    PlayOnAndQuit();
    engine::RunSeconds(2);
    ASSERT_EQ(answers.size(), 1u);
    EXPECT_TRUE(heard->results.empty());
    // The first answer means staying: the quit menu closes and the level goes on. Quitting again
    // asks a second time, and there the second answer lets the player go.
    answers[0].first();
    ASSERT_TRUE(engine::RunUntil([&] { return IsPlayable() && !IsOpen(GameConst::Menu_QuitMenu); }, 3));
    engine::RunSeconds(1);
    Quit();
    ASSERT_EQ(answers.size(), 2u);
    answers[1].second();
    engine::RunSeconds(8);
    EXPECT_EQ(heard->results, std::vector<std::string>{"quit"});
}

// Uses the real popup, where the test above calls the answers itself. "PlayOn" must lead to the
// first answer given to Init and "Close" to the second.
TEST_F(OutOfMovesTest, AnEventHearsWhetherThePlayerStays) {
    ReachWorld();
    std::string answers;
    // Its question comes while the player is asked whether to leave, and must lie above that.
    ASSERT_TRUE(MenuManager->PushMenu(GameConst::Menu_QuitMenu));
    for (auto button : {"PlayOn", "Close"}) {
        auto popup = MenuManager->PushMenu("WarnEventInProgressPopup");
        ASSERT_TRUE(popup);
        popup->Find<AcceptDeclineController>()->Init([&] { answers += "stays "; }, [&] { answers += "leaves "; },
                                                     "Leave now?");
        engine::RunSeconds(1);
        // Clicks at the button's place on the screen instead of calling it. A popup lying below
        // the quit menu wouldn't get the click.
        for (auto& each : popup->FindAllBelow<engine::Button>())
            if (each->Object().Name() == button) engine::Input->Play("click " + Text(PlaceOf(*each)));
        engine::RunSeconds(0.5f);
        EXPECT_FALSE(IsOpen("WarnEventInProgressPopup")) << button;
    }
    EXPECT_EQ(answers, "stays leaves ");
}

// The parameter says whether the goals are met while the level is being left.
class QuitTest : public OutOfMovesTest, public testing::WithParamInterface<bool> {};

TEST_P(QuitTest, WhoMeetsTheLastGoalWhileQuittingHasWon) {
    bool meetsGoals = GetParam();
    Enter(100);
    PlayOnAndQuit();
    // Comes after Quit has been pressed and must not call it off: without the goals the round
    // still ends as "quit".
    Press(GameConst::Menu_QuitMenu, "Continue");
    // Holds on to the moves model, so that it can still be read after the level has been taken
    // down.
    std::shared_ptr<MovesModel> moves = level->MyMovesModel;
    if (meetsGoals) {
        for (auto& goal : level->GoalTrackers) goal->SetProgress(goal->MyGoal.Value, 0);
        level->HandleGoalsMet();
    }
    engine::RunSeconds(8);
    EXPECT_EQ(heard->results, std::vector<std::string>{meetsGoals ? "win" : "quit"});
    EXPECT_EQ(heard->movesLeft, 5);
    EXPECT_EQ(moves->MovesLeft(), 5) << "no celebration behind the win screen";
    EXPECT_EQ(IsOpen(GameConst::Menu_PostgameMenu), meetsGoals);
    EXPECT_EQ(GameManager->State() == GameState::WORLD, !meetsGoals);
}
INSTANTIATE_TEST_SUITE_P(All, QuitTest, testing::Bool());

TEST_F(OutOfMovesTest, WhoQuitsAWonLevelBeforeTheBoardRestsIsPaidForItsOwnMoves) {
    Enter(100);
    // A number planted to be overwritten. If it were kept, the win would be paid for 10 moves
    // instead of the 5 bought here.
    GameManager->PostGameInfo.MovesRemaining = 10; // those of the level before
    PlayOnAndQuit();
    // The goals are met but HandleGoalsMet isn't called, unlike in the test above. The win has to
    // be noticed on the way out.
    for (auto& goal : level->GoalTrackers) goal->SetProgress(goal->MyGoal.Value, 0);
    engine::RunSeconds(8);
    EXPECT_TRUE(GameManager->PostGameInfo.wonGame);
    EXPECT_EQ(GameManager->PostGameInfo.MovesRemaining, 5);
}

// The last cascade may still run when somebody quits.
TEST_F(OutOfMovesTest, MovesThatRunOutWhileQuittingAskNothing) {
    Enter(100);
    PlayOnAndQuit();
    // Sends the event by hand after the player has quit. It must neither open the menu nor turn
    // the "quit" into a "lose".
    level->MyMovesModel->TriggerOutOfMovesEvent();
    engine::RunSeconds(8);
    EXPECT_EQ(heard->results, std::vector<std::string>{"quit"});
    EXPECT_FALSE(IsOpen(GameConst::Menu_OutOfMovesMenu));
    EXPECT_EQ(GameManager->State(), GameState::WORLD);
}

TEST_F(OutOfMovesTest, OpenSettingsGiveWayWhenTheMovesRunOut) {
    Enter(100);
    PlayOnAndPause();
    // Plenty of coins, so that the price of the second moves doesn't matter here.
    SetCoins(1000);
    // Two menus now lie over the board, the settings and a question on top. Running out of moves
    // must clear both away.
    ASSERT_TRUE(MenuManager->PushMenu(GameConst::Menu_WarnEventInProgressPopup));
    RunOut();
    EXPECT_FALSE(IsOpen(GameConst::Menu_SettingsInGameMenu));
    EXPECT_FALSE(IsOpen(GameConst::Menu_WarnEventInProgressPopup)) << "nobody leaves any more";
    Press(GameConst::Menu_OutOfMovesMenu, "PlayOn");
    ASSERT_TRUE(engine::RunUntil([&] { return IsPlayable(); }, 3));
    engine::RunSeconds(1);
    // The button was used to open the settings that were then closed from outside. It must work
    // again afterwards.
    EXPECT_TRUE(hud->PauseButton->Interactable());
    hud->PauseButton->Press();
    EXPECT_TRUE(engine::RunUntil([] { return IsOpen(GameConst::Menu_SettingsInGameMenu); }, 3));
}

TEST_F(OutOfMovesTest, ALevelWhoseTimeIsOverSellsNoMoves) {
    Enter(100);
    // Ends the level as lost while the menu is open. The menu must be closed as soon as the call
    // returns, hence no waiting before the check.
    InGameView::instance()->CompleteGame(false, false);
    EXPECT_FALSE(IsOpen(GameConst::Menu_OutOfMovesMenu));
    EXPECT_TRUE(Reach(GameState::WORLD, 10));
    EXPECT_EQ(heard->results, std::vector<std::string>{"lose"});
}

// The last pieces may reach the meter while the menu is open already.
TEST_F(OutOfMovesTest, AnAnimalGetsReadyToThrowWhenItIsBack) {
    Enter(5000);
    auto* animal = AnimalHiRes::OnBoard();
    auto moves = animal->BoardAnimation();
    // Asks the animal to get ready while it sits in the menu. It stays sad there, and the booster
    // it will throw exists but is hidden.
    moves->WindUpAdditiveRoarburst(true);
    engine::RunSeconds(0.5f);
    EXPECT_EQ(animal->Anim()->State(), "GB_Defeat_Left_Intro_01");
    ASSERT_FALSE(moves->AdditiveBoosters.empty());
    auto held = moves->AdditiveBoosters.front();
    EXPECT_FALSE(held->Active());
    PlayOn();
    engine::RunSeconds(2);
    // Back on the board the wind-up is made good: the same booster appears in full size, and the
    // animal holds it ready.
    EXPECT_TRUE(held->Active());
    EXPECT_EQ(held->LocalScale().x, 1);
    EXPECT_EQ(animal->Anim()->State(), "GB_BoosterThrow_Idle_Left_01");
}

TEST_F(OutOfMovesTest, FewMovesTakeARivalBackFromItsFlag) {
    Enter(0, 2);
    auto& walkers = level->MyBoardModel->Walkers;
    walkers.MyCompanionMode = BoardModel::CompanionMode::RACE;
    // The rival is made to have reached its exit. When three moves arrive, the level must no
    // longer count as out of moves.
    walkers.RivalModeActive = walkers.RivalExitReached = true;
    ASSERT_TRUE(MovesItem(3).Redeem(true));
    EXPECT_FALSE(level->MyMovesModel->IsOutOfMoves());
    // Back to no moves, so that the help is taken from the same position as by a player.
    level->MyMovesModel->DebugSetMovesLeft(0);
    Press(GameConst::Menu_OutOfMovesMenu, "TakeHelp");
    ASSERT_TRUE(engine::RunUntil([] { return !IsOpen(GameConst::Menu_OutOfMovesMenu); }, 5));
    EXPECT_EQ(hud->MainAnimator->State(1), "NormalMovesAnim") << "the panel counts the moves of the hare";
}

// The rival has reached its exit and nothing else is at stake, so one press on Close ends the
// round as lost and leads to the menu before a level.
TEST_F(OutOfMovesTest, ARaceThatTheRivalHasWonEnds) {
    Enter(100);
    level->MyBoardModel->Walkers.RivalExitReached = true;
    Press(GameConst::Menu_OutOfMovesMenu, "Close");
    ASSERT_TRUE(engine::RunUntil([] { return IsOpen(GameConst::Menu_PregameMenu); }, 12));
    EXPECT_EQ(heard->results, std::vector<std::string>{"lose"});
}
}
