/*
 * Checks how obstacles look and behave from the first hit until they are gone, and that views used
 * again start afresh. Most tests build a small board with Plain() and Put(), show it, hit the
 * model and look at the views at chosen moments, often just before and just after a delay ends.
 * The model usually changes at once while the view catches up later, so many checks compare the
 * two in between. Where a test shows several boards in turn, it cleans up and destroys the old
 * view first, or its objects would be found by the next search.
 */
#include "app/config/game_config.h"
#include "board/level/in_game_model.h"
#include "board/obstacles/blankets.h"
#include "board/obstacles/collectibles.h"
#include "board/obstacles/containers.h"
#include "board/obstacles/cover_cannons.h"
#include "board/obstacles/generators.h"
#include "board/obstacles/hiders.h"
#include "board/obstacles/large_obstacles.h"
#include "board/obstacles/popsicles.h"
#include "board/obstacles/timed_blocks.h"
#include "board/rules/areas/loot.h"
#include "board/rules/companion/companion_and_rival.h"
#include "board/view/creatures/gold_projectile.h"
#include "board/view/creatures/parakeet_creature.h"
#include "board/view/layered_block_view.h"
#include "board/view/obstacles/blanket_view.h"
#include "board/view/obstacles/joined_sides.h"
#include "board/view/obstacles/obstacle_sheet.h"
#include "board/view/obstacles/pie_view.h"
#include "board/view/obstacles/popsicle_view.h"
#include "core/events/global_event.h"
#include "effects/particle_manager.h"
#include "engine/base/text.h"
#include "engine/base/work.h"
#include "engine/platform/device.h"
#include "engine/platform/window.h"
#include "engine/render/particles.h"
#include "engine/render/photo.h"
#include "engine/render/picture.h"
#include "engine/render/renderer.h"
#include "engine/render/text/label.h"
#include "tests/board/view/board_scene.h"

namespace {

class ObstacleViewsTest : public BoardSceneTest {
protected:
    // The colours of slices are settings.
    ObstacleViewsTest() { GameConfig::instance(); }

    // A board of red and blue pieces, with what a test puts on it.
    std::shared_ptr<BoardModel> Plain(int width, int height) {
        auto plain = std::make_shared<BoardModel>(width, height);
        // Without spawners no new pieces come in. The two colours alternate, so no neighbours
        // match and the board stays as it was drawn.
        plain->ForAllTiles([](TileModel& tile) {
            tile.RemoveSpawners();
            tile.AddBlock(NewBlock((tile.X() + tile.Y()) % 2 ? "red" : "blue"));
        });
        return plain;
    }
    // A stationary obstacle takes the place of the piece, which is removed first; obstacles on
    // other layers share the cell with it.
    static void Put(TileModel* tile, std::string_view name) {
        auto block = NewBlock(name);
        if (block->TileLayer == TileModel::STATIONARY_LAYER) tile->RemoveBlockFromLayer(TileModel::SWAP_LAYER);
        tile->AddBlock(block);
    }
    // Gives an empty text when the cell has no view on that layer.
    std::string PictureAt(int x, int y, int layer) {
        auto shown = ViewAt(x, y, layer);
        return shown ? shown->GetSpriteRenderer()->Image()->Name() : "";
    }
    // Counts hidden components too, so those kept in pools are part of the sum.
    static std::size_t Objects() { return engine::FindComponents<Component>(engine::Hidden::Include).size(); }
};

TEST_F(ObstacleViewsTest, MossAndSnowJoinWithTheirNeighbours) {
    // The picture's name ends in a mask of the open sides: left 1, top 2, right 4, bottom 8. All
    // four open give 15; a neighbour above and one to the right give 15 - 2 - 4 = 9.
    for (auto [name, layer, picture] : {std::tuple("rocks_1", int(TileModel::STATIONARY_LAYER), "MossSides"),
                                        std::tuple("cocoon_1", int(TileModel::CONTAINER_LAYER), "SnowSides")}) {
        auto plain = Plain(5, 3);
        for (auto [x, y] : {std::pair(0, 0), {1, 0}, {0, 1}, {3, 0}, {3, 2}, {4, 2}}) Put(plain->GetTile(x, y), name);
        // Row 2 lies outside the area in play, but its cells must join already: (4, 2) has a
        // neighbour on the left, so 15 - 1 = 14.
        plain->SetActiveBoardArea(0, 5, 0, 2);
        Show(plain);
        // Both picture names have nine letters before the number.
        auto mask = [&](int x, int y) { return PictureAt(x, y, layer).substr(9); };
        EXPECT_EQ(mask(3, 0), "15") << picture << ", alone";
        EXPECT_EQ(mask(4, 2), "14") << picture << ", with a neighbour in an area to come";
        EXPECT_EQ(mask(0, 0), "9") << picture << ", with neighbours above and to the right";
        // Beyond the edge of the board there is no tile, so null has to count as no neighbour.
        auto corners = [&](TileModel* near) { return near && near->GetBlockFromLayer(layer); };
        // The cells above and to the right are filled but (1, 1) between them is empty, which
        // leaves one inner corner, at the top right.
        EXPECT_EQ(JoinedSides::InnerCorners(*board->GetTile(0, 0), 9, corners), 2);

        // The break is due after 0.3 s. At 0.25 s the neighbour still joins; at 0.6 s its right
        // side is open, 9 + 4 = 13.
        board->GetTile(1, 0)->BreakObstacleOnLayer(layer, 0.3f);
        engine::RunSeconds(0.25f);
        EXPECT_EQ(mask(0, 0), "9") << "it still lies there";
        engine::RunSeconds(0.35f);
        EXPECT_EQ(mask(0, 0), "13");
        EXPECT_EQ(PictureAt(1, 0, layer), "");

        // The animal comes up on (0, 1), the last neighbour of (0, 0), so the top opens as well:
        // 13 + 2 = 15.
        auto hippo = std::make_shared<HippoModel>();
        hippo->BoardPos = {0, 1};
        hippo->SetFacing(Direction::DOWN);
        board->LargeObstacles.AddLargeObstacleAt(0, 1, hippo, true);
        board->HippoBreakEvent.Invoke({board->GetTile(0, 1)});
        EXPECT_EQ(mask(0, 0), "15") << "an animal came up beside it";

        // As in the level editor.
        Put(board->GetTile(4, 0), name);
        // Refreshing one tile has to update its neighbours too: (3, 0) closes its right side, 15 -
        // 4 = 11, and opens it again when the other is removed.
        view->RefreshTile({4, 0});
        EXPECT_EQ(mask(3, 0), "11");
        board->GetTile(4, 0)->RemoveBlockFromLayer(layer);
        view->RefreshTile({4, 0});
        EXPECT_EQ(mask(3, 0), "15");
        view->OnCleanUpBoard();
        engine::DestroyNow(&view->Object());
    }
}

// Each in its own stuff: nothing is just gone.
TEST_F(ObstacleViewsTest, WhatBreaksThrowsOffSplinters) {
    struct {
        const char *obstacle, *splinters;
    } cases[] = {{"waffle_1", "Reed"},         {"vine_1", "Leaf"},
                 {"ice_cage_1", "Ice"},        {"moving_cage_1", "Bar"},
                 {"covercannon_up", "Bolt"},   {"mobile_metal_rock_1", "Bolt"},
                 {"blue_wildbox", "Splinter"}, {"red_stationary_color_block", "Splinter"}};
    for (auto [obstacle, splinters] : cases) {
        auto plain = Plain(3, 3);
        Put(plain->GetTile(1, 1), obstacle);
        // The obstacles lie on different layers, so the layer is taken from a fresh block of the
        // same name.
        int layer = NewBlock(obstacle)->TileLayer;
        Show(plain);
        // Four hits are enough for each of these; once the block is gone, the rest do nothing.
        for (int hit = 0; hit < 4; hit++) {
            auto* block = board->GetTile(1, 1)->GetBlockFromLayer(layer);
            // Breaking can take the block off its tile, and Keep() holds it alive until the call
            // returns.
            if (block) block->Keep()->Break(0, false);
        }
        std::string thrown;
        // Emitters may live for a short time only, so the names are gathered in every frame and
        // not once at the end.
        for (int frame = 0; frame < 40; frame++) {
            engine::RunFrames(1);
            for (auto& emitter : engine::FindComponents<engine::Emitter>())
                for (auto& picture : emitter->Images) thrown += picture->Name() + " ";
        }
        EXPECT_NE(thrown.find(splinters), thrown.npos) << obstacle;
        view->OnCleanUpBoard();
        engine::DestroyNow(&view->Object());
        // Lets the splinters vanish, or they would be counted for the next obstacle.
        engine::RunSeconds(2);
    }
}

// What fills it are hits by colours; a board that is shown again shows them.
TEST_F(ObstacleViewsTest, APieShowsItsSlicesUntilItBursts) {
    auto plain = Plain(3, 3);
    Put(plain->GetTile(1, 1), "colored_pie_4");
    Show(plain);
    auto& pie = static_cast<ColoredPieModel&>(*board->GetTile(1, 1)->GetBlockFromLayer(TileModel::STATIONARY_LAYER));
    // The pie leaves the board when it bursts, while the reference to it is still in use.
    auto keep = pie.Keep();
    // Gives the picture of the pie and the number of slices that are switched on; empty slices
    // exist but are inactive.
    auto slices = [&] {
        auto shown = ViewAt(1, 1, TileModel::STATIONARY_LAYER);
        int filled = 0;
        for (auto& slice : engine::FindComponents<ColoredPieSliceView>()) filled += slice->Object().ActiveInTree();
        return std::pair(shown ? shown->GetSpriteRenderer()->Image()->Name() : "", filled);
    };
    pie.BreakForColor(BlockColors::RED, {0, 0}, 0);
    pie.BreakForColor(BlockColors::BLUE, {0, 0}, 0);
    engine::RunSeconds(0.5f);
    EXPECT_EQ(slices(), std::pair(std::string("Pie4"), 2));
    // The views are thrown away and built again from the model, so the two filled slices can only
    // come from what the pie itself remembers.
    view->OnCleanUpBoard();
    view->PopulateBoard();
    EXPECT_EQ(slices(), std::pair(std::string("Pie4"), 2));
    // Two more colours fill all four slices, yet the pie stays until its event is called.
    pie.BreakForColor(BlockColors::GREEN, {0, 0}, 0);
    pie.BreakForColor(BlockColors::ORANGE, {0, 0}, 0);
    engine::RunSeconds(0.5f);
    EXPECT_EQ(slices().second, 4) << "it is full, but has not burst";
    pie.ExplodeEvent();
    // The slices remain for about 2 s after the event: all four at 1.9 s, none at 2.1 s.
    engine::RunSeconds(1.9f);
    EXPECT_EQ(slices().second, 4);
    engine::RunSeconds(0.2f);
    EXPECT_EQ(slices().second, 0);
}

TEST_F(ObstacleViewsTest, AWellThrowsAndEachCellShowsItsPiece) {
    // The flight must end in the same state with and without effects, since the pieces become
    // visible at its end.
    for (bool particles : {true, false}) {
        ParticleManager::SetAllowParticles(particles);
        auto plain = Plain(5, 5);
        Put(plain->GetTile(2, 2), "generator_rocket");
        Show(plain);
        auto& well =
            static_cast<GeneratorModel&>(*board->GetTile(2, 2)->GetBlockFromLayer(TileModel::STATIONARY_LAYER));
        // Each break is due after 0.1 s and fills the well by one picture, seen at 0.2 s.
        for (const char* picture : {"WellRocket1", "WellRocket2", "WellRocket3"}) {
            well.Break(0.1f, false);
            engine::RunSeconds(0.2f);
            EXPECT_EQ(PictureAt(2, 2, TileModel::STATIONARY_LAYER), picture);
        }
        // The loot has to be set up before the well drops anything; the drop is queued, and the
        // queue puts the rockets on the board.
        board->Loot.SetUp();
        ASSERT_TRUE(well.DropLoot());
        board->Loot.ProcessLootQueue();
        engine::RunSeconds(0.5f);
        // Nobody has to wait for the flight.
        std::vector<Vector2Int> rockets;
        // The model holds the three rockets while they are still flying, so play can go on.
        board->ForAllTiles([&](TileModel& tile) {
            if (tile.SwappableBlock() && tile.SwappableBlock()->Type() == BlockTypes::ROCKET)
                rockets.push_back(tile.BoardPos);
        });
        ASSERT_EQ(rockets.size(), 3u);
        auto last = ViewAt(rockets[2].x, rockets[2].y);
        EXPECT_EQ(last->GetAlpha(), 0) << "it has not landed";
        // A piece that starts to slide before its rocket has landed must show at once, or an
        // invisible piece would move across the board.
        last->SlideTo(last->Object().Position() + Vector3(1, 0), 0.2f);
        engine::RunSeconds(0.1f);
        EXPECT_EQ(last->GetAlpha(), 1) << "what moves is seen";
        engine::RunSeconds(2.5f);
        // When all has landed, no view may be left without a model, half faded, or bound to a
        // block that its cell doesn't hold.
        for (auto& shown : engine::FindComponents<BlockView>()) {
            ASSERT_TRUE(shown->Model());
            EXPECT_EQ(shown->GetAlpha(), 1);
            EXPECT_EQ(shown->Model().get(),
                      board->GetTile(shown->X(), shown->Y())->GetBlockFromLayer(shown->Model()->TileLayer));
        }
        view->OnCleanUpBoard();
        engine::DestroyNow(&view->Object());
    }
    ParticleManager::SetAllowParticles(true);
}

TEST_F(ObstacleViewsTest, AShoeFliesToTheCompanion) {
    for (bool particles : {true, false}) {
        ParticleManager::SetAllowParticles(particles);
        auto plain = Plain(5, 3);
        Put(plain->GetTile(4, 2), "red_shoe");
        Show(plain);
        // The shoe needs a target: the companion stands at index 1 of the path, which is the cell
        // (1, 0).
        board->Walkers.CompanionModeActive = true;
        board->Walkers.CurrentPathForFocalPoint = {{0, 0}, {1, 0}};
        board->Walkers.CompanionIndex = 1;
        int received = 0;
        board->ShoeReceivedEvent.Register(engine::Nobody, [&] { received++; });
        auto* tile = board->GetTile(4, 2);
        // Keeps the shoe alive through the break and the flight.
        auto shoe = tile->SwappableBlock()->Keep();
        board->BreakBlockEvent(*shoe, false, 0);
        // The shoe arrives between 1.15 s and 1.25 s, and with effects off the wait is just as
        // long, so the rules see the same timing.
        engine::RunSeconds(1.15f);
        EXPECT_EQ(received, 0);
        engine::RunSeconds(0.1f);
        EXPECT_EQ(received, 1) << (particles ? "with effects" : "without effects");
        view->OnCleanUpBoard();
        EXPECT_EQ(engine::FindComponents<BlockView>().size(), 0u) << "nothing stays behind";
        engine::DestroyNow(&view->Object());
    }
    ParticleManager::SetAllowParticles(true);
}

TEST_F(ObstacleViewsTest, AToyOrABirdComesOutOfTheIce) {
    InGameModel level;
    level.TotalFocalPoints = 2;
    BoardUtil::SetInGameModel(level);
    // Collects a popsicle on a new board and returns its view 0.3 s later, in the middle of the
    // flight. The caller has to destroy the board's view before the next call.
    auto collect = [&](bool withBird) {
        auto plain = Plain(3, 3);
        Put(plain->GetTile(1, 1), "popsicle");
        Show(plain);
        auto toy = ViewAt(1, 1, TileModel::POPSICLE_LAYER);
        auto& popsicle = dynamic_cast<PopsicleView&>(*toy);
        // The bird has to be handed over before the collecting starts, which then lets it fly in
        // place of the toy.
        if (withBird) popsicle.AnimalLoaded(engine::Instantiate(Load("Board/Creatures/Bird")));
        popsicle.MyPopsicleModel()->Collect();
        engine::RunSeconds(0.3f);
        return toy;
    };
    auto first = collect(false);
    EXPECT_EQ(first->GetSpriteRenderer()->Masks(), engine::MaskMode::None) << "it leaves the area in play";
    // A toy in flight is drawn above those that started earlier. The first one is destroyed on its
    // way, and the next must get the same order again, as if none were flying.
    int order = first->GetSpriteSortingOrder();
    // The player leaves while it flies.
    engine::DestroyNow(&first->Object());
    // The toy goes first and the board after it, as when a level is closed halfway through the
    // flight.
    engine::DestroyNow(&view->Object());
    auto second = collect(false);
    EXPECT_EQ(second->GetSpriteSortingOrder(), order) << "none flies before it";
    engine::RunSeconds(1);
    // A view without a model has been given back.
    EXPECT_FALSE(second->Model());
    engine::DestroyNow(&view->Object());

    auto third = collect(true);
    // The creature has left the board and flies by itself, while the view it came from is already
    // invisible.
    auto bird = dynamic_cast<PopsicleView&>(*third).MyCreature;
    EXPECT_TRUE(bird && bird->IsFreeFromBoard);
    EXPECT_EQ(third->GetAlpha(), 0);
    engine::RunSeconds(3);
    // The reference turns false once the bird has been destroyed.
    EXPECT_FALSE(bird);
    EXPECT_FALSE(third->Model());
}

TEST_F(ObstacleViewsTest, AnEggFliesOffWhenItsSnowIsGone) {
    auto plain = Plain(3, 3);
    // The egg lies under the snow on the same cell, and breaking the snow sets it free.
    plain->GetTile(1, 1)->SetGold(std::make_shared<GoldModel>());
    Put(plain->GetTile(1, 1), "cocoon_1");
    Show(plain);
    int hatched = 0;
    GlobalEvent->PenguinHatched.Register(engine::Nobody, [&] { hatched++; });
    // The snow breaks after 0.2 s; at 1 s one egg is in the air, at 2 s it has arrived and was
    // counted once.
    board->GetTile(1, 1)->BreakObstacleOnLayer(TileModel::CONTAINER_LAYER, 0.2f);
    engine::RunSeconds(1);
    EXPECT_EQ(engine::FindComponents<GoldProjectile>().size(), 1u);
    engine::RunSeconds(1);
    EXPECT_EQ(hatched, 1);
    EXPECT_TRUE(engine::FindComponents<GoldProjectile>().empty());
    // The listener refers to a local variable, and the global event outlives this test.
    GlobalEvent->PenguinHatched.Clear();
}

TEST_F(ObstacleViewsTest, ABlanketRollsUpOnceItHasWhatItWants) {
    auto plain = Plain(3, 5);
    Goal goal;
    goal.BlockType = BlockTypes::MATCH;
    goal.Color = BlockColors::RED;
    goal.Value = 2;
    // Covers columns 0 and 1 and rows 0 to 4, ten cells, and wants two red pieces.
    plain->Blankets.OnBoard.push_back(std::make_shared<BlanketModel>(*plain, 0, 0, 2, 5, goal));
    auto blanket = plain->Blankets.OnBoard[0];
    Show(plain);
    auto shown = engine::FindComponents<BlanketView>().at(0);
    EXPECT_EQ(shown->MainTransform->ChildCount(), 10) << "one piece of cloth for each cell";
    BlockModel red(BlockColors::RED, BlockTypes::MATCH);
    // The blanket is told directly of a broken red piece, without a tile; the label then shows
    // what is still wanted, 2 - 1 = 1.
    blanket->HandleBlockBreak(nullptr, &red, false, 0);
    engine::RunSeconds(0.1f);
    EXPECT_EQ(shown->GoalText->Text(), "1");
    blanket->HandleBlockBreak(nullptr, &red, false, 0);
    // Read right after the last wanted piece, before the blanket has begun to move.
    float highest = shown->MaskTransform->LocalPosition().y;
    // It shakes for the first 0.5 s without sinking, has rolled down more than three units at 1.08
    // s and is gone at 1.18 s.
    engine::RunSeconds(0.5f);
    EXPECT_EQ(shown->MaskTransform->LocalPosition().y, highest) << "it only shakes";
    engine::RunSeconds(0.58f);
    EXPECT_LT(shown->MaskTransform->LocalPosition().y, highest - 3);
    engine::RunSeconds(0.1f);
    EXPECT_FALSE(shown);
}

TEST_F(ObstacleViewsTest, AChestLetsOutWhatItHidesAndRaisesItsNeighbours) {
    auto plain = Plain(3, 3);
    auto chest = std::static_pointer_cast<WildboxModel>(NewBlock("red_wildbox_2"));
    // Set before the chest goes onto the board, so that the content is known when it opens.
    chest->HiddenBlock = NewBlock("green");
    plain->GetTile(1, 1)->AddBlock(chest);
    Show(plain);
    // A rainbow takes the cell diagonally next to the chest, to show that it is passed over when
    // the neighbours are raised.
    board->GetTile(0, 0)->AddBlock(NewBlock("rainbow"));
    chest->Break(0.2f, false);
    // The neighbour is raised when the delay of 0.2 s has passed, not when the break is called.
    EXPECT_EQ(board->GetTile(0, 1)->SwappableBlock()->Count(), 1);
    engine::RunSeconds(0.3f);
    EXPECT_EQ(board->GetTile(0, 1)->SwappableBlock()->Count(), 2);
    EXPECT_EQ(board->GetTile(0, 0)->SwappableBlock()->Count(), 1) << "a rainbow counts once";
    // The third break opens the chest. Each of the three raises the neighbour by one, so it ends
    // at 1 + 3 = 4.
    chest->Break(0, false);
    chest->Break(0.2f, false);
    engine::RunSeconds(0.1f);
    // The hidden block gets its view as soon as the chest opens, so the cell is never empty, but
    // it stays invisible until the delay is over.
    EXPECT_EQ(ViewAt(1, 1)->Model(), chest->HiddenBlock) << "it has its place";
    EXPECT_EQ(ViewAt(1, 1)->GetAlpha(), 0) << "but isn't out yet";
    engine::RunSeconds(0.3f);
    EXPECT_EQ(ViewAt(1, 1)->GetAlpha(), 1);
    EXPECT_EQ(board->GetTile(0, 1)->SwappableBlock()->Count(), 4);
}

TEST_F(ObstacleViewsTest, AChestThatIsHitTwiceAtOnceStandsUprightAfterwards) {
    auto chest = NewBlock("red_wildbox_3");
    auto shown = Spawn(*chest);
    // The second hit comes 0.05 s after the first, while the chest still rocks. A movement that
    // took the tilted pose as its rest would leave the chest leaning.
    for (int hit = 0; hit < 2; hit++) {
        chest->Break(0, false);
        engine::RunSeconds(0.05f);
    }
    engine::RunSeconds(0.5f);
    EXPECT_LT(Length(shown->GetChildTransform()->LocalAngles()), 0.01f);
}

TEST_F(ObstacleViewsTest, AGiftShowsWhatWasInItWhenItIsHit) {
    auto plain = Plain(3, 3);
    for (int x : {0, 1}) Put(plain->GetTile(x, 1), "red_mystery_box");
    Put(plain->GetTile(2, 1), "rocks_2");
    // The gifts draw from two pools, one for a reward and one for a penalty. Each pool has a
    // single entry, so the draw is certain: green from the first, moss from the second.
    plain->Loot.HasLootPools = true;
    plain->Loot.RewardPoolId = 0;
    plain->Loot.PenaltyPoolId = 1;
    for (auto name : {"green", "rocks_2"})
        plain->Loot.LootPools.push_back(std::make_shared<BlockTable>(BlockTable{{NewBlock(name), 1}}));
    Show(plain);
    auto gift = ViewAt(0, 1);
    // The break is due after 0.5 s. At 0.4 s the new piece is on the cell but unseen and the gift
    // still has its view; at 0.6 s they have changed roles.
    board->GetTile(0, 1)->SwappableBlock()->Break(0.5f, false);
    engine::RunSeconds(0.4f);
    EXPECT_TRUE(gift->Model());
    EXPECT_EQ(ViewAt(0, 1)->Model().get(), board->GetTile(0, 1)->SwappableBlock()) << "it has its place";
    EXPECT_EQ(ViewAt(0, 1)->GetAlpha(), 0) << "but isn't out yet";
    engine::RunSeconds(0.2f);
    EXPECT_FALSE(gift->Model());
    EXPECT_EQ(ViewAt(0, 1)->GetAlpha(), 1);

    // Moss that comes out joins with that beside it.
    auto before = PictureAt(2, 1, TileModel::STATIONARY_LAYER);
    // Opens the second gift at (1, 1) without a break. The moss at (2, 1) gets a neighbour on its
    // left and must change its picture in the same call, as no time runs in between.
    dynamic_cast<MysteryBoxModel&>(*board->GetTile(1, 1)->SwappableBlock()).TriggerEffect();
    EXPECT_NE(PictureAt(2, 1, TileModel::STATIONARY_LAYER), before);
}

// Hints and shuffles raise a piece over the others.
TEST_F(ObstacleViewsTest, APieceTakesItsNumbersAlong) {
    auto gift = NewBlock("red_mystery_box"), raised = NewBlock("red");
    raised->SetCount(3);
    raised->Set(BlockModel::BlockModifier::PLUS2);
    // Between them the two pieces carry the parts that are easily forgotten: the picture on a
    // gift, the count and the sign for extra moves.
    for (auto& block : {gift, raised}) {
        auto shown = Spawn(*block);
        for (auto layer : {"Foreground", "GamePiece"}) {
            // Goes up and back down again: parts left behind on either way would be drawn under or
            // over other pieces.
            shown->SetSpriteSortingLayer(layer);
            for (auto& part : shown->Object().FindAllBelow<engine::Renderer>()) {
                // Parts that are switched off aren't seen, so they need not follow.
                if (!part->Enabled()) continue;
                EXPECT_EQ(part->SortingLayer(), layer) << part->Object().Name();
            }
        }
        // It fades where it falls through a hole of the board.
        shown->SetAlpha(0);
        for (auto& part : shown->Object().FindAllBelow<engine::Renderer>()) {
            if (!part->Enabled()) continue;
            EXPECT_EQ(part->Alpha(), 0) << part->Object().Name();
        }
    }
    // Counts above 9 share the highest picture.
    raised->SetCount(12);
    auto badge = Spawn(*raised)->Object().FindBelow<CountObj>();
    auto number = badge->Object().Find<engine::Sprite>()->Image();
    EXPECT_EQ(number ? number->Name() : "", "Count9") << "there are no higher ones";
}

// What a view has added to itself must not pile up in its pool.
TEST_F(ObstacleViewsTest, UsedAgainAndAgainNothingGrows) {
    for (auto name : {"rocks_3",         "cocoon_2",
                      "box_3",           "metal_rock_5",
                      "statue_2",        "flan_3",
                      "magic_hat",       "colored_pie_5",
                      "red_mini_amulet", "generator_rainbow",
                      "covercannon_up",  "block_hider",
                      "red_wildbox_3",   "cage_2",
                      "vine_2",          "ice_cage_3",
                      "moving_cage_2",   "gateway",
                      "popsicle",        "drop",
                      "red_mystery_box", "grass",
                      "waffle_3",        "ice_2"}) {
        // Both limits are taken after the fourth use, when the pools are filled, and compared
        // after the last.
        std::size_t first = 0, live = 0;
        for (int use = 0; use < 50; use++) {
            auto block = NewBlock(name);
            auto shown = Spawn(*block);
            // Every second use also starts a break and is given back one frame later, so the
            // effect is cut off halfway and has to be undone by the view.
            if (auto* layered = dynamic_cast<LayeredBlockView*>(shown.Get()))
                if (use % 2) layered->Break(0.01f);
            engine::RunFrames(1);
            shown->DespawnBlock();
            // The first four uses include two with a break, so what a break puts into the pools is
            // part of the limit.
            if (use == 3) {
                engine::RunSeconds(4);
                first = Objects();
                live = engine::Schedule->Live();
            }
        }
        // Waits as long as before the first count, so both are taken at rest.
        engine::RunSeconds(4);
        EXPECT_LE(Objects(), first) << name;
        EXPECT_LE(engine::Schedule->Live(), live) << name;
    }
}

// Of each obstacle, every hit changes at least a twentieth of what is seen of its cell.
TEST_F(ObstacleViewsTest, EachHitIsSeen) {
    constexpr int width = 1280, height = 720, cell = 72;
    setenv("SDL_VIDEODRIVER", "offscreen", 1);
    engine::Device->ScreenWidth = width;
    engine::Device->ScreenHeight = height;
    engine::Window->Open("Test");
    // The sheet brings its own scene; the one the tests start with would be in the picture too.
    engine::DestroyNow(root);
    engine::InstantiateScene(Load("Scenes/ObstacleSheet"));
    // Pictures are made by workers and taken over in later frames, which can ask for more, so one
    // round isn't enough.
    for (int round = 0; round < 3; round++) {
        engine::RunFrames(10);
        engine::FinishWorkers();
    }
    auto picture = engine::CaptureFrame();
    ASSERT_TRUE(picture);
    auto pixels = picture->ReadPixels();
    // Compares two cells of the same picture pixel by pixel and gives the share that differs by
    // more than 60 over red, green and blue. At 72 by 72 pixels, 0.05 means at least 260 of 5184.
    auto changed = [&](Vector2Int first, Vector2Int second) {
        int different = 0;
        for (int y = 0; y < cell; y++)
            for (int x = 0; x < cell; x++) {
                // Four bytes make up a pixel, row after row.
                auto at = [&](Vector2Int from) { return std::size_t(((from.y + y) * width + from.x + x) * 4); };
                int difference = 0;
                for (std::size_t i = 0; i < 3; i++)
                    difference += std::abs(pixels[at(first) + i] - pixels[at(second) + i]);
                different += difference > 60;
            }
        return float(different) / float(cell * cell);
    };
    // "red+cage_2" has taken one hit less than "red+cage_1", and "well" one less than "well:1".
    struct State {
        std::string name;
        int hits = 0;
        Vector2Int place;
    };
    auto& rows = engine::FindComponents<ObstacleSheet>().at(0)->Rows;
    int pairs = 0;
    for (std::size_t row = 0; row < rows.size(); row++) {
        State before;
        auto cells = engine::Split(rows[row], ' ');
        for (std::size_t column = 0; column < cells.size(); column++) {
            State now{std::string(cells[column])};
            // The sheet is centred: a row of 16 names is 1152 pixels wide and starts at (1280 -
            // 1152) / 2 = 64. The sizes are cast to int first, because an unsigned difference
            // would wrap round for a sheet wider than the picture.
            now.place = {int(width - int(cells.size()) * cell) / 2 + int(column) * cell,
                         int(height - int(rows.size()) * cell) / 2 + int(row) * cell};
            // A dot leaves a gap but keeps the state before it, so states on both sides of a gap
            // are still compared.
            if (now.name == ".") continue;
            // A name of one or two letters has no room for a sign and a digit behind it.
            char sign = now.name.size() > 2 ? now.name[now.name.size() - 2] : ' ';
            if (sign == ':' || sign == '_') {
                // After '_' stands what is left, so it counts backwards: "_2" gives -2 and "_1"
                // gives -1, one more. After ':' stand the hits taken, and a bare name has 0. There
                // is room for one digit.
                now.hits = (sign == ':' ? 1 : -1) * (now.name.back() - '0');
                now.name.resize(now.name.size() - 2);
            }
            // Only direct successors in the row are compared, so the sheet has to list the states
            // of an obstacle in the order of their hits.
            if (now.name == before.name && now.hits == before.hits + 1) {
                EXPECT_GE(changed(before.place, now.place), 0.05f) << cells[column];
                pairs++;
            }
            before = now;
        }
    }
    // An empty sheet, or names that no longer pair up, would pass the loop without a single
    // comparison.
    EXPECT_GT(pairs, 30);
}
}
