/*
 * Brings a test to a playable board and spends boosters there through their menu buttons. Begin
 * goes by way of the world to a level, Enter pushes the board state and waits until a move is
 * awaited, and Find fills the references that Use works with, so Use needs one of the first two
 * before it.
 */
#pragma once
#include "app/game/current_level.h"
#include "app/player/player_state.h"
#include "app/store/inventory_boosters.h"
#include "board/level/board_util.h"
#include "board/level/in_game_model.h"
#include "board/powers/boosters/booster_controller.h"
#include "board/screens/board_steps.h"
#include "board/screens/in_game_menu_controller.h"
#include "board/view/board_startup_manager.h"
#include "tests/support/game_test.h"

// A level of the game in which players have all boosters.
class BoostersTest : public GameTest {
protected:
    void Begin(const char* level = "mt_3") {
        ReachWorld();
        Enter(level);
    }
    void Enter(const char* level) {
        PlayerState::SetMaxLevelCompleted(30);
        GameManager->CurrentLevel = std::make_shared<CurrentLevel>(level, 3, LevelLocation::MAIN);
        GameManager->WorldFSM->PushState(std::make_shared<StateBoard>());
        ASSERT_TRUE(engine::RunUntil([] { return BoardStartupManager::IsPlayable(); }, 30));
        engine::RunSeconds(2);
        Find();
        ASSERT_TRUE(rocket && board && board->MyState() == BoardModel::BoardState::AWAITING_MOVE);
    }
    // Without a controller the rocket stays null, which the assertion at the end of Enter reports.
    void Find() {
        boosters = BoosterController::instance();
        board = BoardUtil::BoardModel();
        rocket = boosters ? boosters->GetView(BoosterType::ROCKET) : nullptr;
    }

    // As a finger does: first the button, then a cell.
    void Use(BoosterType type, Vector2Int cell = {4, 5}) {
        // Adds one only when none is owned: a stock of 0 becomes 1, a stock of 3 stays 3.
        if (!InventoryManager::GetPowerups(type)) InventoryManager::AddPowerups(type, 1);
        auto button = boosters->GetView(type);
        ASSERT_TRUE(
            engine::RunUntil([&] { return button->PowerupToggle->Interactable() && boosters->CanSelectBooster(); }, 30))
            << engine::NameOf(type) << " can't be used";
        button->OnPressed();
        ASSERT_TRUE(button->IsSelected()) << engine::NameOf(type);
        boosters->UseBoosterOnBlock(board->GetTile(cell));
    }
    Ref<BoosterController> boosters;
    Ref<PowerupMenuObject> rocket;
    Ref<BoardModel> board;
};
