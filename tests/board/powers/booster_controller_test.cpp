/*
 * Drives the booster controller and the booster models directly, without taps on the board, and
 * checks what is allowed, what is paid and when. Most cases begin a level, add to the inventory,
 * select through the button's view and then use the booster on a tile; payment shows in the
 * amount, the inventory and the lifetime counters. The player's state and GameManager are shared
 * by model and test, so the order in which levels, coins and tutorials are set decides the
 * results.
 */
#include "app/config/game_config.h"
#include "app/game/current_level.h"
#include "app/player/player_state.h"
#include "app/store/inventory_boosters.h"
#include "app/store/player_currency.h"
#include "board/level/board_util.h"
#include "board/model/board_game.h"
#include "board/model/game_resource_manager.h"
#include "board/powers/boosters/booster_controller.h"
#include "board/rules/turn/swap_switch.h"
#include "board/screens/board_steps.h"
#include "board/view/board_startup_manager.h"
#include "core/constants/object_names.h"
#include "engine/audio/audio.h"
#include "tests/support/game_test.h"
#include "ui/tutorials.h"

using BoardState = BoardModel::BoardState;

namespace {
// Boosters in a level that nobody plays.
class BoosterControllerTest : public GameTest {
protected:
    // Enters the level by pushing the board's state, without any menu. Progress and CurrentLevel
    // have to be set before that push. Afterwards no booster is owned, so the tests can expect
    // exact amounts from what they add themselves.
    void Begin() {
        ReachWorld();
        PlayerState::SetMaxLevelCompleted(30);
        GameManager->NeverEnd = true;
        GameManager->CurrentLevel = std::make_shared<CurrentLevel>("mt_1", 1, LevelLocation::MAIN);
        GameManager->WorldFSM->PushState(std::make_shared<StateBoard>());
        ASSERT_TRUE(engine::RunUntil(
            [] {
                return BoardStartupManager::GetState() == BoardStartupState::POST_TUTORIAL ||
                       BoardStartupManager::IsPlayable();
            },
            30));
        engine::RunSeconds(1);
        boosters = BoosterController::instance();
        board = BoardUtil::BoardModel();
        ASSERT_TRUE(boosters && boosters->IsReady && board && board->MyState() == BoardState::AWAITING_MOVE);
        // What comes with the level that unlocks it.
        for (auto& each : boosters->GetAllGameBoosters())
            while (each->Amount() > 0) each->ConsumeOne();
    }
    void Select(BoosterType type) {
        boosters->GetView(type)->OnPressed();
        ASSERT_TRUE(boosters->SelectedBooster && boosters->SelectedBooster->Type() == type);
    }
    // Reads the lifetime counter of uses, which is kept apart from the inventory. A tutorial's
    // booster raises it too, though it takes nothing from the inventory.
    static int Used(BoosterType type) {
        return PlayerState::GetInt(InventoryManager::LifetimeKey(engine::NameOf(type), "u"));
    }
    void AwaitMove() {
        ASSERT_TRUE(engine::RunUntil([this] { return board->MyState() == BoardState::AWAITING_MOVE; }, 30));
        engine::RunSeconds(0.6f);
    }
    Ref<BoosterController> boosters;
    Ref<BoardModel> board;
};

TEST_F(BoosterControllerTest, ATutorialsBoosterComesFirstAndEachIsPaidForOnce) {
    Begin();
    InventoryManager::AddPowerups(BoosterType::BOMB, 2);
    auto* bomb = boosters->GetGameBooster(BoosterType::BOMB);
    // The tutorial's one comes on top: 2 owned and 1 lent make 3. The first use brings the amount
    // to 2 and leaves the inventory at 2; the second takes from the inventory, and 1 is left.
    bomb->SetHasTutorialInventory(true);
    EXPECT_EQ(bomb->Amount(), 3);
    Select(BoosterType::BOMB);
    EXPECT_FALSE(SwapSwitch::IsOn());
    boosters->UseBoosterOnBlock(board->GetTile(4, 4));
    EXPECT_FALSE(boosters->CanUseBooster());
    EXPECT_EQ(bomb->Amount(), 2) << "at once, whatever happens to the game then";
    EXPECT_EQ(InventoryManager::GetPowerups(BoosterType::BOMB), 2);
    EXPECT_EQ(Used(BoosterType::BOMB), 1);
    AwaitMove();
    Select(BoosterType::BOMB);
    EXPECT_TRUE(boosters->CanUseBooster());
    boosters->UseBoosterOnBlock(board->GetTile(4, 4));
    engine::RunSeconds(1.1f);
    EXPECT_EQ(bomb->Amount(), 1);
    EXPECT_EQ(Used(BoosterType::BOMB), 2);
}

TEST_F(BoosterControllerTest, TwoPiecesChangePlacesAndAreConsumedAtOnce) {
    Begin();
    InventoryManager::AddPowerups(BoosterType::SWAP_PIECE, 1);
    Select(BoosterType::SWAP_PIECE);
    // Both pieces are held here, so they can still be compared after they have left their tiles. A
    // piece swapped with itself changes nothing and leaves the booster chosen; the real swap pays
    // before it has finished playing.
    auto a = board->GetTile(0, 0)->KeepPiece(), b = board->GetTile(4, 4)->KeepPiece();
    boosters->UseSwapPieceBooster(a.get(), a.get());
    EXPECT_TRUE(boosters->SelectedBooster);
    boosters->UseSwapPieceBooster(a.get(), b.get());
    EXPECT_EQ(board->GetTile(4, 4)->KeepPiece(), a);
    EXPECT_EQ(InventoryManager::GetPowerups(BoosterType::SWAP_PIECE), 0);
    EXPECT_FALSE(boosters->SelectedBooster);
    AwaitMove();
}

TEST_F(BoosterControllerTest, WhereABoosterMayBeUsed) {
    Begin();
    auto* tile = board->GetTile(4, 4);
    auto can = [&](BoosterType type) { return boosters->canUseBoosterOnTile(type, tile); };
    EXPECT_FALSE(boosters->canUseBoosterOnTile(BoosterType::BOMB, nullptr));
    EXPECT_TRUE(can(BoosterType::ROCKET) && can(BoosterType::RAINBOW) && can(BoosterType::BOMB));
    EXPECT_FALSE(can(BoosterType::ROARBURST_METER));
    // The cage shuts out the rainbow but not the rocket.
    tile->AddBlock(NewBlock("cage_1"));
    EXPECT_TRUE(can(BoosterType::ROCKET));
    EXPECT_FALSE(can(BoosterType::RAINBOW));
    tile->RemoveAllBlocks();
    tile->AddBlock(NewBlock("rainbow"));
    EXPECT_FALSE(can(BoosterType::ROCKET));
    tile->RemoveAllBlocks();
    EXPECT_FALSE(can(BoosterType::ROCKET) || can(BoosterType::RAINBOW));
    std::string takenByRainbow;
    // Writes one digit for each piece, in this order, so a failure shows at a glance which one
    // differs. The tile is emptied after each, or the next would lie on top of it.
    for (auto name : {"red", "red_shoe", "any_rocket", "rainbow", "red_mystery_box", "red_wildbox", "cross_breaker"}) {
        tile->AddBlock(NewBlock(name));
        takenByRainbow += can(BoosterType::RAINBOW) ? '1' : '0';
        tile->RemoveAllBlocks();
    }
    EXPECT_EQ(takenByRainbow, "1111000") << "of the last three it would hit that one alone";
    tile->AddBlock(NewBlock("rocks_2"));
    EXPECT_TRUE(can(BoosterType::ROCKET));
    tile->IsInteractionDisabled = true;
    EXPECT_FALSE(can(BoosterType::BOMB));
}

TEST_F(BoosterControllerTest, WhatIsRefusedIsHeardAndCostsNothing) {
    Begin();
    engine::Audio->Recording = true;
    auto* tile = board->GetTile(4, 4);
    tile->RemoveAllBlocks();
    tile->AddBlock(NewBlock("colored_pie_3"));
    for (auto type : {BoosterType::ROCKET, BoosterType::RAINBOW}) {
        InventoryManager::AddPowerups(type, 1);
        Select(type);
        // Cleared after the selection, so that sounds of the button don't count.
        engine::Audio->Played.clear();
        boosters->UseBoosterOnBlock(tile);
        engine::RunSeconds(1.1f);
        EXPECT_EQ(std::ranges::count(engine::Audio->Played, "Sounds/InvalidSwap", &engine::PlayedSound::path), 1);
        EXPECT_TRUE(boosters->SelectedBooster) << "it stays chosen";
        EXPECT_EQ(InventoryManager::GetPowerups(type), 1);
    }
}

TEST_F(BoosterControllerTest, AfterALessonTheyCanBeUsedAtOnce) {
    Begin();
    auto canPress = [&] {
        engine::RunSeconds(1);
        return boosters->GetView(BoosterType::ROCKET)->PowerupToggle->Interactable();
    };
    ASSERT_TRUE(canPress());
    Tutorials::instance()->PlayTutorial(GameConst::LEVEL_1_MOVES_FTUE, false, false);
    EXPECT_FALSE(canPress());
    Tutorials::EndCurrentTutorial();
    EXPECT_TRUE(canPress()) << "before the next move";
}

TEST_F(BoosterControllerTest, TheButtonsFollowTheNextBoardOfALongWay) {
    Begin();
    // Stands in for the board that follows on the same way. It is made known first and is busy
    // when the start is reported, so the controller must take both the new board and its state;
    // selecting works again once it awaits a move and is playable.
    BoardModel next(5, 5);
    BoardUtil::SetBoardModel(next);
    next.SetMyState(BoardState::REDUCING);
    IBoardGame::Get().InfinitePathBoardStarted();
    EXPECT_EQ(boosters->Board, &next);
    EXPECT_FALSE(boosters->CanSelectBooster());
    next.SetMyState(BoardState::AWAITING_MOVE);
    next.SetTopState(BoardModel::TopBoardState::PLAYABLE);
    EXPECT_TRUE(boosters->CanSelectBooster());
}

TEST_F(BoosterControllerTest, KindsAreUnlockedAwardedAndSold) {
    ReachWorld();
    // Without what new players are given.
    PlayerState::DebugClearCoinCurrency();
    while (InventoryManager::GetPowerups(BoosterType::BOMB)) InventoryManager::ConsumePowerup(BoosterType::BOMB);
    BoosterGameModel bomb({BoosterType::BOMB, 12, {"BOMB", 2}}), hidden({BoosterType::CROSS, -1, {"CROSS", 2}});
    // What new players are given doesn't count here.
    while (bomb.Amount()) InventoryManager::ConsumePowerup(BoosterType::BOMB);
    PlayerState::DebugClearCoinCurrency();
    auto enter = [](int number, LevelLocation location) {
        GameManager->CurrentLevel = std::make_shared<CurrentLevel>("mt_1", number, location);
    };
    // The award comes once: at level 11 the bomb is locked and the amount stays 0, at 12 it
    // becomes 2, and at 13 it is still 2. A kind with -1 as its level stays locked throughout.
    for (int level = 11; level <= 13; level++) {
        enter(level, LevelLocation::MAIN);
        PlayerState::SetMaxLevelCompleted(level - 1);
        EXPECT_EQ(bomb.IsUnlocked(), level >= 12);
        EXPECT_FALSE(hidden.IsUnlocked());
        bomb.tryGiveOneTimeAward();
        EXPECT_EQ(bomb.Amount(), level >= 12 ? 2 : 0);
    }
    PlayerState::SetMaxLevelCompleted(11);
    // Level 12 would be enough on the main way, but not in a habitat. A tutorial's booster unlocks
    // the kind even there.
    enter(12, LevelLocation::HABITAT);
    EXPECT_FALSE(bomb.IsUnlocked());
    bomb.SetHasTutorialInventory(true);
    EXPECT_TRUE(bomb.IsUnlocked());
    bomb.SetHasTutorialInventory(false);

    EXPECT_FALSE(bomb.TryToPurchase());
    PlayerState::AddCoinCurrency(bomb.Cost(), false);
    EXPECT_TRUE(bomb.TryToPurchase());
    // The award's 2 and a pack of 3 make 5. The counter of bought ones holds just the 3, as the
    // award wasn't a purchase.
    EXPECT_EQ(bomb.Amount(), 5);
    EXPECT_EQ(PlayerState::GetCoinCurrency(), 0);
    EXPECT_EQ(PlayerState::GetInt("lifetime.boosters.bomb.p"), 3);

    // This version doesn't know the award.
    PregameBoosterDefinition{PregameItemType::PregameLine, 10, {"Balloon", 1}}.tryGiveOneTimeAward();
    PregameBoosterDefinition line{PregameItemType::PregameLine, 10, {"Coins", 7}};
    // Here the 10 is met once the current level is set to 9. The second 9 tries the award again,
    // and the coins must stay at 7 instead of reaching 14.
    for (int level : {8, 9, 9}) {
        PlayerState::SetCurrentLevel(level);
        EXPECT_EQ(line.IsUnlocked(), level == 9);
        line.tryGiveOneTimeAward();
    }
    EXPECT_EQ(PlayerState::GetCoinCurrency(), 7);

    // A test board opens even the kind with level -1 and shows 99 of it, though none were added.
    GameManager->IsTestBoard = true;
    EXPECT_TRUE(hidden.IsUnlocked());
    EXPECT_EQ(hidden.Amount(), 99);
}
}
