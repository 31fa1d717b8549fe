/*
 * Checks that the views keep up with obstacles, characters and paths that change without a move of
 * the player. A test draws a board, puts blocks on its model and shows it; then it changes the
 * model, invokes the board event that announces the change, lets time run and compares the views
 * with the cells. The order matters: the model is changed before its event, and views are looked
 * up by cell and layer, so a view that did not follow its block is found in the wrong place.
 */
#include "board/model/board_game.h"
#include "board/obstacles/adjacent_builders.h"
#include "board/obstacles/moving_locks.h"
#include "board/obstacles/zoom_clouds.h"
#include "board/rules/board_model.h"
#include "board/rules/companion/companion_and_rival.h"
#include "board/view/board_character_utils.h"
#include "board/view/obstacles/cloud_views.h"
#include "board/view/shows/cloud_show.h"
#include "board/view/shows/companion_path.h"
#include "engine/render/picture.h"
#include "engine/render/renderer.h"
#include "tests/board/view/board_scene.h"

namespace {

// Obstacles that act by themselves, as they are seen.
class ObstacleMovesTest : public BoardSceneTest {
protected:
    static constexpr const char* Pieces = "rgrgrg gbgbgb rgrgrg gbgbgb rgrgrg";
    // Clouds lie on the builder layer; snow and cages share the container layer.
    static constexpr int Clouds = TileModel::OBSTACLE_BUILDER_LAYER, Around = TileModel::CONTAINER_LAYER;

    // A board with some blocks over its pieces.
    void ShowWith(std::initializer_list<std::pair<Vector2Int, const char*>> blocks) {
        auto drawn = DrawnBoard(Pieces);
        // The blocks go onto the model before Show(), so the views are built with them and no
        // event is needed.
        for (auto& [cell, name] : blocks) drawn->GetTile(cell)->AddBlock(NewBlock(name));
        Show(drawn);
    }
    // A cloud that is hidden has height 0, one that has fully appeared has height 1.
    float HeightOf(int x, int y) { return ViewAt(x, y, Clouds)->GetChildTransform()->LocalScale().y; }
};

TEST_F(ObstacleMovesTest, ALargeCloudThrowsTheOthersOntoTheirCells) {
    for (bool hasTemplate : {true, false}) {
        SCOPED_TRACE(hasTemplate);
        ShowWith({{{1, 1}, "adjacent_builder"}, {{3, 3}, "zoomcloud"}, {{5, 4}, "web_builder_2"}});
        // The show begins with hidden clouds; the three heights add up to 0 only when none of them
        // sticks out.
        view->CloudShow.HideActiveClouds();
        EXPECT_EQ(HeightOf(1, 1) + HeightOf(3, 3) + HeightOf(5, 4), 0);
        // Clouds outside the area wait for theirs.
        board->ActiveMaxX = 5;
        // With no pool there is no template for the thrown clouds. HighlightClouds() then returns
        // 0 and the clouds stand at full height at once.
        if (!hasTemplate) manager->GamePiecePool.reset();
        float seconds = view->CloudShow.HighlightClouds(false);
        EXPECT_FLOAT_EQ(seconds, hasTemplate ? 1.9f : 0);
        if (hasTemplate) {
            // The show lasts 1.9 s: at 1.85 s the cloud is still hidden, at 1.95 s it is there.
            engine::RunSeconds(1.85f);
            EXPECT_EQ(HeightOf(1, 1), 0);
            engine::RunSeconds(0.1f);
        }
        EXPECT_EQ(HeightOf(1, 1) * HeightOf(3, 3), 1);
        // The column limit is exclusive: with ActiveMaxX at 5, the cloud in column 5 stays hidden.
        EXPECT_EQ(HeightOf(5, 4), 0);
        // A second call finds no cloud left to show in the area, so it takes no time.
        EXPECT_EQ(view->CloudShow.HighlightClouds(false), 0);
        // The round without a pool comes last, since it has taken the pool from the manager.
        if (!hasTemplate) return;
        engine::RunSeconds(1);
        EXPECT_EQ(engine::FindComponents<CloudView>().size(), 3u) << "nothing of the show is left";
        view->OnCleanUpBoard();
        engine::DestroyNow(&view->Object());
    }
}

// The view of what moves belongs to its new cell from the first moment on.
TEST_F(ObstacleMovesTest, ViewsFollowWhatWalks) {
    ShowWith({{{1, 1}, "web_builder_2"}, {{2, 0}, "cocoon_1"}, {{3, 3}, "moving_cage"}, {{4, 1}, "zoomcloud"}});
    // The snow at (2, 0) lies right below (2, 1), where new snow will appear, so its picture tells
    // when the two join.
    auto edge = [&] { return ViewAt(2, 0, Around)->GetSpriteRenderer()->Image(); };
    auto alone = edge();
    // Moves the block in the model and remembers its view while that is still at the old cell. The
    // caller then invokes the event and runs the returned check, which expects the same view at
    // the new cell at once and in its middle after the given time.
    auto move = [&](Vector2Int from, Vector2Int to, int layer) {
        board->GetTile(to)->AddBlock(board->GetTile(from)->RemoveBlockFromLayer(layer));
        auto walker = ViewAt(from.x, from.y, layer);
        // Captured by value, because the check runs after move() has returned.
        auto check = [=, this](float seconds) {
            EXPECT_EQ(ViewAt(to.x, to.y, layer), walker);
            EXPECT_FALSE(ViewAt(from.x, from.y, layer));
            engine::RunSeconds(seconds);
            Vector3 place = walker->Object().LocalPosition();
            EXPECT_LT(Length(place), 1e-3f) << place.x << " " << place.y << " " << place.z;
        };
        return check;
    };
    auto cloud = move({1, 1}, {2, 1}, Clouds);
    // The snow is due after 0.5 s. At 0.6 s it has begun but its neighbour still has its old edge;
    // at 1.1 s it has full size and the two are joined.
    SpreadingObstacleModel::Wrap(*board->GetTile(2, 1), 0.5f);
    board->CarrierMoveEvent.Invoke(board->GetTile(1, 1), board->GetTile(2, 1), Clouds, true);
    auto snow = ViewAt(2, 1, Around);
    ASSERT_TRUE(snow);
    EXPECT_EQ(snow->Object().LocalScale().x, 0) << "the cloud has to come first";
    cloud(0.6f);
    EXPECT_EQ(edge(), alone) << "that beside it still ends there";
    engine::RunSeconds(0.5f);
    EXPECT_NE(edge(), alone);
    EXPECT_EQ(snow->Object().LocalScale().x, 1);

    auto cage = move({3, 3}, {0, 4}, Around);
    board->ContainerMoveEvent.Invoke(board->GetTile(3, 3), board->GetTile(0, 4));
    cage(1.1f);

    auto dashing = move({4, 1}, {4, 4}, Clouds);
    dynamic_cast<ZoomCloudModel*>(board->GetTile(4, 4)->BuilderBlock())->ZoomEvent.Invoke(board->GetTile(4, 4));
    dashing(1.1f);
}

TEST_F(ObstacleMovesTest, TheSnowOfADashingCloudIsOnePiece) {
    ShowWith({{{1, 1}, "cocoon_1"}, {{2, 1}, "cocoon_1"}, {{3, 1}, "cocoon_1"}});
    // Row 1 has had its snow from the start and serves as the pattern: the three cells made one by
    // one in row 3 must end up with the same left, middle and right pictures.
    for (int x = 1; x < 4; x++) board->GetTile(x, 3)->AddIceFromZoomCloud(x);
    engine::RunSeconds(1);
    auto picture = [this](int x, int y) { return ViewAt(x, y, Around)->GetSpriteRenderer()->Image(); };
    for (int x = 1; x < 4; x++) EXPECT_EQ(picture(x, 3), picture(x, 1)) << x;
}

TEST_F(ObstacleMovesTest, ACloudShowsTheTurnsThatAreLeft) {
    ShowWith({{{2, 2}, "adjacent_builder"}});
    auto* model = dynamic_cast<AdjacentBuilderModel*>(board->GetTile(2, 2)->BuilderBlock());
    auto& cloud = dynamic_cast<AdjacentBuilderView&>(*ViewAt(2, 2, Clouds));
    auto light = cloud.CloudLayerFront->Image();
    float size = cloud.Object().LocalScale().x;
    // The cloud must differ from its first look and size after either turn, not just after the
    // last.
    for (int turn = 0; turn < 2; turn++) {
        model->Tick();
        engine::RunSeconds(0.5f);
        EXPECT_NE(cloud.CloudLayerFront->Image(), light);
        EXPECT_GT(cloud.Object().LocalScale().x, size);
    }
    model->Build();
    board->AdjacentBuildEvent.Invoke(board->AdjacentBuilders.OnBoard);
    // Keep() gives a shared pointer to the model, which the event needs in place of the raw one.
    board->AdjacentBuildEvent.Invoke({std::static_pointer_cast<AdjacentBuilderModel>(model->Keep())});
    engine::RunSeconds(1.1f);
    // Snow lands on the four cells that share a side with the cloud at (2, 2), not on the diagonal
    // ones.
    for (auto cell : {Vector2Int(1, 2), Vector2Int(3, 2), Vector2Int(2, 1), Vector2Int(2, 3)})
        EXPECT_TRUE(ViewAt(cell.x, cell.y, Around)) << cell.x << " " << cell.y;
    // Building ends the countdown: 2.6 s after the event the cloud has its first picture again.
    engine::RunSeconds(1.5f);
    EXPECT_EQ(cloud.CloudLayerFront->Image(), light);
}

TEST_F(ObstacleMovesTest, OnlyWhoeverMakesALevelSeesTheWaysOfClouds) {
    struct Editor : IBoardGame {
        bool IsLevelEditorActive() const override { return true; }
    };
    for (bool isMade : {false, true}) {
        // Has to be set before the board is shown, because whether a waypoint gets a view is
        // settled while the views are made.
        IBoardGame::Set(isMade ? std::make_shared<Editor>() : nullptr);
        ShowWith({{{1, 1}, "waypoint_up"}});
        EXPECT_EQ(bool(ViewAt(1, 1, TileModel::WAY_POINT_LAYER)), isMade);
    }
    // The game is shared by all tests, so the editor must not stay set.
    IBoardGame::Set(nullptr);
}

TEST_F(ObstacleMovesTest, WaysJoinTheirCells) {
    auto drawn = DrawnBoard(Pieces);
    // The picture of a cell follows from its neighbours on the path: (1, 0) is entered from the
    // left and left upwards, hence "left_top"; (1, 2) is entered from below and left to the right,
    // hence "right_bottom".
    drawn->Walkers.CompanionPath = {{0, 0}, {1, 0}, {1, 1}, {1, 2}, {2, 2}};
    for (auto cell : drawn->Walkers.CompanionPath) drawn->GetTile(cell)->IsCompanionPathTile = true;
    // A cell that is on the path but not marked shows nothing, and the cells beside it still turn
    // towards it.
    drawn->GetTile(1, 1)->IsCompanionPathTile = false;
    Show(drawn);
    auto shown = [&](int x, int y) {
        auto way = view->GetTile(x, y, true)->CompanionTile;
        return way ? way->GetSpriteRenderer()->Image() : nullptr;
    };
    EXPECT_EQ(shown(0, 0), manager->LoadSprite("dirt_way_right_end"));
    EXPECT_EQ(shown(1, 0), manager->LoadSprite("dirt_way_left_top"));
    EXPECT_FALSE(shown(1, 1)) << "it is no part of the way";
    EXPECT_EQ(shown(1, 2), manager->LoadSprite("dirt_way_right_bottom"));
    EXPECT_EQ(shown(2, 2), manager->LoadSprite("dirt_way_left_end"));
    // Filling the board a second time must reuse or replace the flag, not add another.
    view->PopulateBoard();
    auto flag = view->GetTile(2, 2, true)->Object().Child("CheckeredFlag(Clone)");
    ASSERT_TRUE(flag);
    EXPECT_EQ(engine::FindObjects("CheckeredFlag(Clone)").size(), 1u);
    Vector3 stand = flag->LocalPosition();
    // The flag jumps more than one unit high within 0.5 s and is back on its exact place and at
    // full size by 1.5 s.
    view->CompanionPath.AnimateCheckeredFlag();
    engine::RunSeconds(0.5f);
    EXPECT_GT(flag->LocalPosition().y, stand.y + 1);
    engine::RunSeconds(1);
    EXPECT_EQ(flag->LocalPosition(), stand);
    EXPECT_EQ(flag->LocalScale().x, 1);
}

TEST_F(ObstacleMovesTest, ACharacterAndThePieceInItsWayChangePlaces) {
    ShowWith({{{1, 1}, "companion"}});
    auto first = view->GetTile(1, 1, true), second = view->GetTile(2, 1, true);
    auto character = first->GetCompanionBlock();
    auto piece = second->GetSwappableBlock();
    ASSERT_TRUE(character && piece);
    // With true as third argument the move is refused and both views stay where they were.
    BoardCharacterUtils::MoveBlock(first, second, true, 0.5f);
    EXPECT_TRUE(first->GetCompanionBlock() == character && second->GetSwappableBlock() == piece) << "it is blocked";
    // The cell of the character also holds a piece of its own, which has to go before the other
    // piece can take its place.
    first->RemoveSwappableBlock(0);
    board->GetTile(1, 1)->SetSwappableBlock(board->GetTile(2, 1)->RemoveBlock());
    BoardCharacterUtils::MoveBlock(first, second, false, 0.5f);
    EXPECT_TRUE(second->GetCompanionBlock() == character && first->GetSwappableBlock() == piece);
    engine::RunSeconds(0.6f);
    EXPECT_EQ(piece->Object().LocalPosition().x, 0);
    EXPECT_EQ(piece->GetChildTransform()->LocalScale().x, 1);

    // The next step may begin before the last one is over.
    for (int x : {2, 3}) {
        // Only 80 percent of a step passes before the next call, so the step from 3 to 4 starts
        // while the one from 2 to 3 is under way.
        board->AdvanceCompanionEvent.Invoke({}, {{x, 1}, {x + 1, 1}});
        engine::RunSeconds(BoardConfig::instance().CompanionMoveSeconds * 0.8f);
    }
    engine::RunSeconds(1);
    // Being cut short must not leave the character between cells or owned by a cell it has passed.
    EXPECT_EQ(character->MyTileView(), view->GetTile(4, 1, true));
    EXPECT_EQ(character->GetChildTransform()->LocalPosition().x, 0);
}

TEST_F(ObstacleMovesTest, LayersFadeOneAfterTheOther) {
    ShowWith({{{1, 1}, "cage_1"}, {{2, 2}, "ice_1"}});
    // One sign for the cage, the piece and the ice, in this order; '#' is fully visible.
    auto alphas = [&] {
        std::string text;
        for (auto& each : {ViewAt(1, 1, Around), ViewAt(1, 1), ViewAt(2, 2, TileModel::ICE_LAYER)})
            text += each->GetAlpha() == 1 ? '#' : '.';
        return text;
    };
    std::string seen;
    for (int step = 0; step < 10; step++) {
        view->ToggleVisibleLayers(true);
        seen += alphas() + " ";
    }
    // The cage goes with the second call, the piece with the fourth and the ice with the sixth;
    // calls after that change nothing here.
    EXPECT_EQ(seen, "### .## .## ..# ..# ... ... ... ... ... ");
    EXPECT_EQ(view->GetVisibleLayerIndex(), 9);
    view->SetVisibleLayerIndex(0);
    view->ToggleVisibleLayers(false);
    EXPECT_EQ(alphas(), "###");
}
}
