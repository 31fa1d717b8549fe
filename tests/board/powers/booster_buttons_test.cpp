/*
 * Presses booster buttons, the shop and the animal itself, then checks what the player reads, may
 * press and has left. A press or an event starts something, RunSeconds or RunUntil lets it play,
 * and the expectations read the inventory, the labels, the selection and the board's state.
 * Buttons and shop share one inventory, so the cases fill it after the level has begun and compare
 * with the number owned just before. The last case charges the meter through the board's break
 * event instead of real matches.
 */
#include "app/config/animals/animal_config.h"
#include "app/player/player_animals.h"
#include "app/store/player_currency.h"
#include "board/model/game_resource_manager.h"
#include "board/powers/animals/animal_hi_res.h"
#include "board/powers/boosters/animal_booster_meter.h"
#include "board/powers/boosters/powerup_purchase_controller.h"
#include "board/screens/in_game_menu_controller.h"
#include "board/view/board_scene.h"
#include "core/events/global_event.h"
#include "effects/booster_icon_effect.h"
#include "engine/input/input.h"
#include "engine/render/text/label.h"
#include "engine/ui/canvas.h"
#include "gs/data/json.h"
#include "tests/board/powers/boosters_test.h"

using BoardState = BoardModel::BoardState;

namespace {
// What players press and see beside the board of a level.
class BoosterButtonsTest : public BoostersTest {
protected:
    // Leaves exactly this number in the inventory, whatever the level gave before. Zero ends with
    // the emptying and adds nothing.
    void SetRockets(int count) {
        while (InventoryManager::GetPowerups(BoosterType::ROCKET) > 0)
            InventoryManager::ConsumePowerup(BoosterType::ROCKET);
        if (count) InventoryManager::AddPowerups(BoosterType::ROCKET, count);
    }
    std::string Count() { return rocket->AmountText->Text(); }
    bool IsUsable() { return rocket->PowerupToggle->Interactable(); }
};

// Follows one purchase from the empty button to the usable one. The label lags behind the sale and
// goes up one by one, and the button stays locked well after the third has been counted.
TEST_F(BoosterButtonsTest, BoughtOnesAreCountedUpWhileTheyArrive) {
    Begin();
    SetRockets(0);
    EXPECT_EQ(Count(), "");
    EXPECT_TRUE(rocket->PlusButton->Active());
    rocket->OnPressed();
    EXPECT_FALSE(rocket->IsSelected());
    auto menu = MenuManager->GetMenu(GameConst::Menu_PowerupPurchaseMenu);
    ASSERT_TRUE(menu);
    EXPECT_EQ(board->TopState(), BoardModel::TopBoardState::UNPLAYABLE);
    auto shop = menu->Find<PowerupPurchaseController>();

    // Without coins nothing is sold, and what is given later shows at once.
    PlayerState::DebugClearCoinCurrency();
    shop->PurchasePressed();
    engine::RunSeconds(0.1f);
    SetRockets(1);
    EXPECT_EQ(Count(), "1");
    SetRockets(0);

    PlayerState::AddCoinCurrency(1000, false);
    shop->PurchasePressed();
    // One thing flies for the whole purchase, not one for each rocket, and it heads for the
    // button's own place.
    auto ways = engine::FindComponents<ParticleGravitateToPoint2D>();
    ASSERT_EQ(ways.size(), 1u);
    EXPECT_EQ(ways[0]->DestPoint, rocket->Object().Position());
    struct Moment {
        float seconds;
        const char* count;
        bool isUsable;
    };
    float now = 0;
    // The times count from the purchase, so a step runs the difference to the one before: 0.8
    // seconds, then 0.1, then 0.2. Neighbouring rows bracket a change: the 1 appears between 0.8
    // and 0.9, and the button opens between 2.9 and 3.1.
    for (auto [seconds, count, isUsable] : {Moment{0.8f, "", false},
                                            {0.9f, "1", false},
                                            {1.1f, "2", false},
                                            {1.3f, "3", false},
                                            {2.9f, "3", false},
                                            {3.1f, "3", true}}) {
        engine::RunSeconds(seconds - now);
        now = seconds;
        EXPECT_EQ(Count(), count) << seconds;
        EXPECT_EQ(IsUsable(), isUsable) << seconds;
    }
    EXPECT_FALSE(MenuManager->GetMenu(GameConst::Menu_PowerupPurchaseMenu));
    EXPECT_EQ(board->TopState(), BoardModel::TopBoardState::PLAYABLE);
}

// This booster is spent by a tap on the animal while its button is chosen. A tap before the choice
// and one after the use both leave the number alone.
TEST_F(BoosterButtonsTest, TheHoneyPotIsForTheLion) {
    Begin();
    InventoryManager::AddPowerups(BoosterType::ROARBURST_METER, 1);
    int owned = InventoryManager::GetPowerups(BoosterType::ROARBURST_METER);
    auto pot = boosters->GetView(BoosterType::ROARBURST_METER);
    auto hud = InGameMenuController::instance();
    int fired = 0;
    GlobalEvent->RoarburstMeterTriggered.Register(engine::Nobody, [&] { fired++; });
    // The place is worked out anew for each tap, since the animal may have moved. It goes from the
    // world to the screen through the camera that sees the menu's canvas, and is cut to whole
    // pixels for the text command.
    auto tapLion = [&] {
        auto place = hud->MainCanvas->SeenBy()->WorldToScreen(BoardScene::Animal()->Spine()->Position());
        engine::Input->Play("click " + std::to_string(int(place.x)) + " " + std::to_string(int(place.y)));
        engine::RunSeconds(0.5f);
    };
    tapLion();
    EXPECT_EQ(InventoryManager::GetPowerups(BoosterType::ROARBURST_METER), owned) << "nothing was chosen";
    pot->OnPressed();
    engine::RunSeconds(0.5f);
    // Its canvas lies on a layer that a camera of the level draws, and it is before the board.
    auto dark = hud->PowerupBackerCanvas;
    EXPECT_TRUE(dark->Object().ActiveInTree());
    ASSERT_TRUE(dark->SeenBy());
    // The mask holds one bit for each layer. Shifting it right by the layer's number brings that
    // bit to the lowest place: a mask of 32 and layer 5 give 1.
    EXPECT_TRUE(dark->SeenBy()->Mask >> dark->Object().Layer() & 1);
    // A visitor has thrown its presents.
    hud->ShowPowerupBacker(false, false);
    tapLion();
    EXPECT_EQ(InventoryManager::GetPowerups(BoosterType::ROARBURST_METER), owned - 1);
    EXPECT_FALSE(pot->IsSelected());
    ASSERT_TRUE(engine::RunUntil([&] { return fired == 1; }, 5));
    ASSERT_TRUE(engine::RunUntil(
        [&] { return board->MyState() == BoardState::AWAITING_MOVE && boosters->CanSelectBooster(); }, 20));
    engine::RunSeconds(0.5f);
    EXPECT_FALSE(dark->Object().ActiveInTree());
    tapLion();
    EXPECT_EQ(InventoryManager::GetPowerups(BoosterType::ROARBURST_METER), owned - 1);
    // Another booster is for the board, which gets light again.
    for (auto type : {BoosterType::ROARBURST_METER, BoosterType::BOMB}) {
        InventoryManager::AddPowerups(type, 1);
        boosters->GetView(type)->OnPressed();
        engine::RunSeconds(0.5f);
        // The first round chooses the meter, and the dark comes. The second presses the bomb while
        // the meter is still chosen, and the dark must go.
        EXPECT_EQ(dark->Object().ActiveInTree(), type == BoosterType::ROARBURST_METER);
    }
}

TEST_F(BoosterButtonsTest, AnAnimalWithoutAMeterLeavesTheHoneyPot) {
    ReachWorld();
    PlayerState::SetCurrentAnimal("GirlParakeet");
    Enter("mt_3");
    InventoryManager::AddPowerups(BoosterType::ROARBURST_METER, 1);
    int owned = InventoryManager::GetPowerups(BoosterType::ROARBURST_METER);
    auto pot = boosters->GetView(BoosterType::ROARBURST_METER);
    pot->OnPressed();
    ASSERT_TRUE(pot->IsSelected());
    // Called directly instead of tapping the animal. The button could be chosen, but with this
    // animal the use takes nothing.
    boosters->RoarburstMeterBoosterUsed();
    EXPECT_EQ(InventoryManager::GetPowerups(BoosterType::ROARBURST_METER), owned);
}

TEST_F(BoosterButtonsTest, OneBoosterIsChosenAtATime) {
    Begin();
    for (auto type : {BoosterType::BOMB, BoosterType::CROSS}) InventoryManager::AddPowerups(type, 1);
    auto bomb = boosters->GetView(BoosterType::BOMB), cross = boosters->GetView(BoosterType::CROSS);
    bomb->OnPressed();
    cross->OnPressed();
    EXPECT_FALSE(bomb->IsSelected() || bomb->PowerupToggle->On());
    ASSERT_TRUE(boosters->SelectedBooster);
    EXPECT_EQ(boosters->SelectedBooster->Type(), BoosterType::CROSS);
    // A press lets go of what another device has used up.
    SetRockets(1);
    // Chosen while one is owned, then emptied behind its back: the second press ends the choice
    // and doesn't open the shop.
    rocket->OnPressed();
    SetRockets(0);
    rocket->OnPressed();
    EXPECT_FALSE(rocket->IsSelected() || MenuManager->GetMenu(GameConst::Menu_PowerupPurchaseMenu));
    cross->OnPressed();
    // Instead of this one the shop opens.
    rocket->OnPressed();
    EXPECT_FALSE(cross->IsSelected() || boosters->SelectedBooster);
    EXPECT_TRUE(MenuManager->GetMenu(GameConst::Menu_PowerupPurchaseMenu));
}

TEST_F(BoosterButtonsTest, AKindThatTheServerWritesWronglyHasNoButton) {
    ReachWorld();
    // The bare 5 stands where an object should be. It must be skipped without harm to the entries
    // before and after it. The config arrives before the level is entered, so the buttons there
    // follow it.
    client->ReceiveConfig(gs::data::JSON::Parse<gs::data::Dictionary>(
        R"({"Boosters": [{"_type": "ROCKET", "_unlockAtLevel": 6}, 5, {"_type": "BOMB", "_unlockAtLevel": 13}]})"));
    Enter("mt_3");
    EXPECT_FALSE(boosters->GetView(BoosterType::SWAP_PIECE));
    int rockets = 0;
    for (auto& button : engine::FindComponents<PowerupMenuObject>()) rockets += button->Type() == BoosterType::ROCKET;
    EXPECT_EQ(rockets, 1);
    EXPECT_TRUE(boosters->GetView(BoosterType::BOMB));
}

TEST_F(BoosterButtonsTest, EachBoosterCanBeUsedTwiceInALevel) {
    Begin();
    // So many of them may meet the goals.
    GameManager->NeverEnd = true;
    for (auto type : {BoosterType::ROCKET, BoosterType::BOMB, BoosterType::CROSS, BoosterType::RAINBOW}) {
        InventoryManager::AddPowerups(type, 2);
        for (int use = 0; use < 2; use++) {
            int before = InventoryManager::GetPowerups(type);
            Use(type);
            engine::RunSeconds(1.2f);
            EXPECT_EQ(InventoryManager::GetPowerups(type), before - 1) << engine::NameOf(type) << use;
        }
    }
}

TEST_F(BoosterButtonsTest, TheAnimalThrowsItsPiecesWhenTheMeterIsFull) {
    Begin();
    auto* meter = AnimalBoosterMeter::instance();
    ASSERT_TRUE(meter);
    auto text = [&] { return meter->FillAmountText->Text(); };
    int needed = AnimalConfig::Find("Lion")->AdditiveRoarburst->FillNum;
    std::string all = "/" + std::to_string(needed);
    EXPECT_EQ(text(), "0" + all);
    auto piece = std::make_shared<BlockModel>(BlockColors::ORANGE, BlockTypes::MATCH);
    auto other = std::make_shared<BlockModel>(BlockColors::BLUE, BlockTypes::MATCH);
    // Reports breaks to whoever listens without breaking anything, so the board stays as it is
    // while the meter charges. One block can thus be reported many times.
    auto count = [&](BlockModel& block, int times) {
        for (int i = 0; i < times; i++) board->BlockBreakEvent.Invoke(board->GetTile(0, 0), &block, false, 0);
    };
    count(*other, 5);
    // A paw charges with any colour.
    other->Set(BlockModel::BlockModifier::METER);
    count(*other, 5);
    // The five plain blue pieces gave nothing and the five paws gave 5, so this brings the meter
    // to needed - 1. The 3 that follow overshoot by 2, and the label must still stop at the full
    // number.
    count(*piece, needed - 6);
    EXPECT_FALSE(meter->IsFull());
    count(*piece, 3);
    EXPECT_TRUE(meter->IsFull());
    engine::RunSeconds(1);
    EXPECT_EQ(text(), std::to_string(needed) + all);

    auto special = [&] {
        int found = 0;
        board->ForAllActiveTiles([&](TileModel& tile) {
            auto* block = tile.SwappableBlock();
            found += block && (block->Type() == BlockTypes::BOMB_BREAKER || block->Type() == BlockTypes::ROW_BREAKER);
        });
        return found;
    };
    int before = special();
    meter->SpawnPowerUps(AnimalBoosterMeter::MeterOnly, AnimalBoosterMeter::MeterOnly);
    EXPECT_EQ(board->TopState(), BoardModel::TopBoardState::UNPLAYABLE);
    engine::RunSeconds(2.1f);
    EXPECT_FALSE(meter->IsFull());
    ASSERT_TRUE(engine::RunUntil([&] { return board->MyState() == BoardState::AWAITING_MOVE; }, 10));
    EXPECT_GE(special(), before + 2);
    EXPECT_EQ(board->TopState(), BoardModel::TopBoardState::PLAYABLE);
    EXPECT_EQ(text(), "0" + all);

    // It stands ready, and throws while the last pieces still fly to the meter.
    count(*piece, needed - 1);
    engine::RunSeconds(3);
    // The first needed - 1 have had 3 seconds to land. This one fills the meter but is still on
    // its way when the throw begins, and its landing must not lift the emptied label to 1.
    count(*piece, 1);
    meter->SpawnPowerUps(AnimalBoosterMeter::MeterOnly, AnimalBoosterMeter::MeterOnly);
    engine::RunSeconds(1);
    EXPECT_EQ(text(), "0" + all) << "they count once";
}
}
