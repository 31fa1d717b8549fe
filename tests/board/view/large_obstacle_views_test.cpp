/*
 * Checks the views of obstacles that cover several cells: animals that rise from the water, fruit
 * baskets and amulets. Place puts a model on the board and announces it through the tile's event,
 * which brings up the view; the tests then hit the model and watch the view follow, with delays
 * taken into account. Several tests repeat this on one board, because a view that is used again
 * must not keep anything of its last use.
 */
#include "board/obstacles/collectibles.h"
#include "board/obstacles/hippo_mode.h"
#include "board/obstacles/large_obstacles.h"
#include "board/view/creatures/river_animals.h"
#include "board/view/obstacles/basket_and_amulet.h"
#include "board/view/obstacles/gold_view.h"
#include "board/view/obstacles/river_animal_views.h"
#include "core/events/global_event.h"
#include "engine/animation/animator.h"
#include "engine/render/renderer.h"
#include "tests/board/view/board_scene.h"

namespace {

class LargeObstacleViewsTest : public BoardSceneTest {
protected:
    // Position and facing are set before the board and the view hear of the obstacle. The view
    // appears in answer to ReplaceBlockEvent on the stationary layer, so tests can fetch it with
    // ViewAt as soon as this returns.
    template <class Model> std::shared_ptr<Model> Place(int x, int y, Direction facing = Direction::DOWN) {
        auto obstacle = std::make_shared<Model>();
        obstacle->BoardPos = {x, y};
        obstacle->SetFacing(facing);
        board->LargeObstacles.AddLargeObstacleAt(x, y, obstacle, false);
        board->GetTile(x, y)->Events.Invoke(&TileEvents::ReplaceBlockEvent, TileModel::STATIONARY_LAYER, obstacle.get(),
                                            0);
        return obstacle;
    }
    static int Frogs() { return int(engine::FindComponents<HippoFrogCreature>(Hidden::Include).size()); }
    // Counts hidden components too, so that a growing number reveals objects left behind by a use.
    static std::size_t Objects() { return engine::FindComponents<Component>(Hidden::Include).size(); }
    static constexpr const char* Grass = "rgrgrg gbgbgb rgrgrg gbgbgb rgrgrg gbgbgb";
};

// A hippo has six frogs. Two hits leave 4 with 2 collected, three more leave 1 with 5 collected,
// and the sixth leaves none while the count stays at 5.
TEST_F(LargeObstacleViewsTest, EachHitSendsAFrogToTheGoals) {
    Show(DrawnBoard(Grass));
    int collected = 0;
    GlobalEvent->FrogCollected.Register(engine::Nobody, [&](auto&) { collected++; });
    std::size_t objects = 0;
    for (int use = 0; use < 3; use++) {
        SCOPED_TRACE(use);
        collected = 0;
        auto hippo = Place<HippoModel>(2, 2);
        ASSERT_TRUE(engine::RunUntil([] { return Frogs() == 6; }, 5));
        engine::RunSeconds(4);
        GlobalEvent->MovesPurchased.Invoke();
        engine::RunFrames(1);
        for (auto& frog : engine::FindComponents<HippoFrogCreature>())
            EXPECT_EQ(frog->MyAnimator->State(), "PlayOnAnim");
        // Fetched before the last hit, as the tile no longer leads to this view afterwards
        // although its farewell is still playing.
        auto view = ViewAt(2, 2, TileModel::STATIONARY_LAYER);
        hippo->Break(0, false);
        hippo->Break(0.3f, false);
        engine::RunSeconds(2);
        EXPECT_EQ(Frogs(), 4);
        EXPECT_EQ(collected, 2);
        for (int i = 0; i < 3; i++) hippo->Break(0, false);
        engine::RunSeconds(2);
        EXPECT_EQ(Frogs(), 1);
        // Kept for the same reason: its states are read after the view has left the tile.
        auto animator = dynamic_cast<HippoView&>(*view).MyCreature->MyAnimator;
        // The board adds a second to the delay of the last hit.
        hippo->Break(0.2f, false);
        EXPECT_FALSE(ViewAt(2, 2, TileModel::STATIONARY_LAYER)) << "another may come up here at once";
        // At 0.15 s, still within the delay of 0.2 s, the animal is eating; at 0.25 s it is
        // already going under.
        engine::RunSeconds(0.15f);
        EXPECT_EQ(animator->State(), "Eat");
        engine::RunSeconds(0.1f);
        EXPECT_EQ(animator->State(), "Submerge");
        engine::RunSeconds(4);
        EXPECT_EQ(Frogs(), 0);
        EXPECT_EQ(collected, 5) << "the last one is not told";
        EXPECT_FALSE(view->Model());
        // Taken after the second use, when whatever is kept for later use exists already. A third
        // use must then end with the same number.
        if (use == 1) objects = Objects();
    }
    EXPECT_EQ(Objects(), objects);
    // The handler refers to a local variable, so it must not stay registered beyond this test.
    GlobalEvent->FrogCollected.Clear();
}

TEST_F(LargeObstacleViewsTest, WhatAnAnimalComesUpOverGoesUnder) {
    auto drawn = DrawnBoard(Grass);
    // The four cells from (2, 2) to (3, 3) that the hippo will cover get different things: a stack
    // of blocks, a cannon, a vine, and gold on a cell without a piece.
    for (auto* name : {"cage_2", "conveyor_up", "ice_3", "grass"}) drawn->GetTile(2, 2)->AddBlock(NewBlock(name));
    drawn->GetTile(3, 2)->AddBlock(NewBlock("covercannon_right_3"));
    drawn->GetTile(2, 3)->AddBlock(NewBlock("vine"));
    drawn->GetTile(3, 3)->RemoveBlock();
    drawn->GetTile(3, 3)->SetGold(std::make_shared<GoldModel>());
    drawn->HippoModeMgr = std::make_shared<HippoModeManager>();
    drawn->HippoModeMgr->MaxOnBoard = 1;
    HippoModeAnimalManager hippos(BlockTypes::HIPPO, 1, 1);
    hippos.AddAnimalSpawn({{2, 2}, BlockTypes::HIPPO, Direction::DOWN});
    drawn->HippoModeMgr->AddAnimalManager(hippos);
    Show(drawn);
    // Makes sure that there is something to be hidden; otherwise the checks below would pass
    // without proving anything.
    ASSERT_TRUE(ViewAt(3, 2, TileModel::STATIONARY_LAYER) && view->GetTile(3, 3, true)->MyGold);
    // It reaches into the next area.
    board->ActiveMaxX = 3;
    // With ActiveMaxX at 3 the last active column is x = 2, so the hippo lies half outside. What
    // it covers at x = 3 has to vanish as well.
    ASSERT_TRUE(board->HippoModeMgr->AnimalStep(*board));
    engine::RunSeconds(1);
    EXPECT_FALSE(view->GetTile(3, 3, true)->MyGold);
    for (auto& shown : engine::FindComponents<BlockView>()) {
        auto& block = *shown->Model();
        // Integer division makes this true for the coordinates 2 and 3 only, which are the hippo's
        // cells.
        bool isUnderIt = block.X() / 2 == 1 && block.Y() / 2 == 1;
        EXPECT_TRUE(!isUnderIt || block.Type() == BlockTypes::HIPPO) << block.ToString() << " is still to be seen";
    }
}

// The figure has to lie on the cells that the board gives the animal, whichever way it looks.
TEST_F(LargeObstacleViewsTest, AnimalsLieOnTheirCells) {
    // Takes the middle of the box around all cells: from (4, 4) to (5, 5) it is (4.5, 4.5).
    auto middleOf = [](const LargeObstacleModel& animal) {
        Vector2Int low = animal.Locations[0], high = low;
        for (auto cell : animal.Locations) {
            low = {std::min(low.x, cell.x), std::min(low.y, cell.y)};
            high = {std::max(high.x, cell.x), std::max(high.y, cell.y)};
        }
        return (Vector3(low) + Vector3(high)) * 0.5f;
    };
    // The type_identity argument only carries the model's type, which lets one lambda serve all
    // five animals.
    auto check = [&]<class Model>(std::type_identity<Model>) {
        for (auto facing : {Direction::UP, Direction::DOWN, Direction::LEFT, Direction::RIGHT}) {
            Show(DrawnBoard("rgrgrgrg gbgbgbgb rgrgrgrg gbgbgbgb rgrgrgrg gbgbgbgb rgrgrgrg gbgbgbgb"));
            auto animal = Place<Model>(4, 4, facing);
            ASSERT_TRUE(engine::RunUntil([] { return Frogs() > 0; }, 5));
            // The frogs are there before the figure has settled, so it gets time to reach its
            // final place.
            engine::RunSeconds(3);
            auto water = dynamic_cast<HippoView&>(*ViewAt(4, 4, TileModel::STATIONARY_LAYER))
                             .MyCreature->Object()
                             .Child("Figure/Water");
            auto bounds = water->Find<engine::Sprite>()->WorldBounds();
            // The bounds are in world coordinates; subtracting the board's position gives cell
            // units as used by middleOf.
            Vector3 middle = bounds.center - view->Object().Position();
            EXPECT_NEAR(middle.x, middleOf(*animal).x, 0.02f) << animal->ToString() << int(facing);
            EXPECT_NEAR(middle.y, middleOf(*animal).y, 0.02f) << animal->ToString() << int(facing);
            view->OnCleanUpBoard();
            engine::DestroyNow(&view->Object());
        }
    };
    check(std::type_identity<HippoModel>());
    check(std::type_identity<CrocModel>());
    check(std::type_identity<CrocMirrorModel>());
    check(std::type_identity<SmallSnakeModel>());
    check(std::type_identity<LargeSnakeModel>());
}

TEST_F(LargeObstacleViewsTest, ABasketOrAnAmuletFromThePoolBeginsWithWhatTheModelHolds) {
    Show(DrawnBoard(Grass));
    // Basket and amulet share EightPartsView, so counting active petals serves both.
    auto shown = [&] {
        int count = 0;
        for (auto& part : dynamic_cast<EightPartsView&>(*ViewAt(1, 1, TileModel::STATIONARY_LAYER)).Petals)
            count += part->Active();
        return count;
    };
    Ref<BlockView> firstView;
    for (int use = 0; use < 2; use++) {
        SCOPED_TRACE(use);
        auto basket = Place<FruitBasketModel>(1, 1);
        auto view = ViewAt(1, 1, TileModel::STATIONARY_LAYER);
        // The second basket must get the very view of the first one, or the test would not cover a
        // reused view.
        EXPECT_TRUE(!use || view == firstView);
        firstView = view;
        for (int left = 8; left > 0; left--) {
            EXPECT_EQ(shown(), left);
            if (left == 5) {
                // Its area was left and is played again.
                view->MyTileView()->SetInactive(true, 0.15f, true);
                engine::RunSeconds(0.5f);
                view->MyTileView()->SetActive(true);
                engine::RunSeconds(0.5f);
                // Coming back must not restore the three fruits already taken: 8 - 3 = 5.
                EXPECT_EQ(shown(), left);
            }
            basket->Break(0, false);
            engine::RunFrames(2);
        }
        engine::RunSeconds(1);
        EXPECT_FALSE(view->Model());
    }
    for (int use = 0; use < 2; use++) {
        SCOPED_TRACE(use);
        // The amulet counts the other way: it starts with none lit and gains one with each hit. At
        // eight it still stands, until ExplodeEvent takes it off its tile.
        auto amulet = Place<LargeAmuletModel>(1, 1);
        for (int lit = 0; lit < 8; lit++) {
            EXPECT_EQ(shown(), lit);
            amulet->Break(0, false);
            engine::RunFrames(2);
        }
        EXPECT_EQ(shown(), 8);
        amulet->ExplodeEvent();
        EXPECT_FALSE(ViewAt(1, 1, TileModel::STATIONARY_LAYER));
        engine::RunSeconds(4);
    }
    EXPECT_TRUE(engine::FindComponents<LargeAmuletView>().empty());
}

TEST_F(LargeObstacleViewsTest, TheLastFruitOfABasketFliesOffFromItsPlace) {
    Show(DrawnBoard(Grass));
    auto basket = Place<FruitBasketModel>(1, 1);
    // Petals[0] is the one that remains longest. Its place is noted while it is surely there, and
    // z is dropped because the flight is expected to start at z = 0.
    Vector3 fruit = dynamic_cast<EightPartsView&>(*ViewAt(1, 1, TileModel::STATIONARY_LAYER)).Petals[0]->Position();
    fruit.z = 0;
    for (int hit = 0; hit < 7; hit++) basket->Break(0, false);
    engine::RunFrames(2);
    // Seven hits leave one fruit, and this one takes it after 0.5 s. At 0.4 s its place must still
    // be found; at 0.6 s it is gone and so is the place.
    basket->Break(0.5f, false);
    engine::RunSeconds(0.4f);
    Vector3 start;
    int order = 0;
    ASSERT_TRUE(view->FindFlightStart(*basket, start, order));
    EXPECT_LT(Length(start - fruit), 1e-4f);
    engine::RunSeconds(0.2f);
    EXPECT_FALSE(view->FindFlightStart(*basket, start, order)) << "one that is seen after the last has no place left";
}

TEST_F(LargeObstacleViewsTest, ABubbleTakesTheHit) {
    Show(DrawnBoard(Grass));
    auto hippo = Place<HippoModel>(2, 2, Direction::UP);
    hippo->AddBubble();
    auto& view = dynamic_cast<HippoView&>(*ViewAt(2, 2, TileModel::STATIONARY_LAYER));
    ASSERT_TRUE(view.BubbleObj);
    EXPECT_LT(Length(view.BubbleObj->LocalPosition() - Vector3(-1, -0.9f, 0)), 1e-4f);
    // A reference of its own, which turns false when the object is destroyed.
    auto bubble = view.BubbleObj;
    // The bubble lasts until the delay of 0.5 s is over: it is there at 0.4 s and gone at 0.7 s.
    // The hippo still has all six breaks, so the hit went no further.
    hippo->Break(0.5f, false);
    engine::RunSeconds(0.4f);
    EXPECT_TRUE(bubble) << "the rocket is still on its way";
    engine::RunSeconds(0.3f);
    EXPECT_FALSE(bubble);
    EXPECT_EQ(hippo->Breaks, 6);
}
}
