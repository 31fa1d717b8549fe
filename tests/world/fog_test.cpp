/*
 * Checks how fog tiles are grouped into meshes and how they fade, then the line around zones and
 * the walker on a path. Tiles with the same key share a mesh, which is rebuilt only when one of
 * them changes. Fading is done by TileAnim components that raise `trans` to 255 over time and then
 * remove themselves, so the tests let the clock run before they look.
 */
#include "app/config/config_sections.h"
#include "app/config/game_config.h"
#include "tests/world/world_test.h"
#include "world/fog/boundary_mesh.h"
#include "world/fog/spline_controller.h"
#include "world/fog/tile_anim.h"

namespace {

using engine::Ref, engine::Vector3;

class FogTest : public WorldTest {
protected:
    // Keeps the order in which the meshes are listed, which the comparisons rely on.
    std::vector<std::uint32_t> Keys() const {
        std::vector<std::uint32_t> keys;
        for (auto& bucket : world->Render.FogMeshes()) keys.push_back(bucket.bucketKey);
        return keys;
    }
    using Keyed = std::vector<std::uint32_t>;
    static std::size_t Animations() { return engine::FindComponents<TileAnim>().size(); }
};

TEST_F(FogTest, TilesThatLookAlikeAreOneBucket) {
    BeginWorld();
    engine::RunFrames(2);
    auto& tiles = world->GetTiles();
    WorldTile tile;
    EXPECT_EQ(WorldRender::GetTileBucket(tile), 0u);
    tile.flags = TileFlags::Revealed;
    EXPECT_EQ(WorldRender::GetTileBucket(tile), 0x20000u);
    // Chapter 1 is clear, and lit as the present one.
    EXPECT_EQ(Keys(), Keyed{0x2ff7f});
    auto middle = world->Render.FogMeshes()[0].mesh;
    // Seven points for each of 25 tiles make 175.
    EXPECT_EQ(middle->Positions.size(), 7u * 25);
    // One tile more leaves the others alone.
    world->Render.ChangeTile(*tiles[12], [&] { tiles[12]->upgradeState = 9; });
    // The key 9 lacks the 0x20000 of a revealed tile, so the changed tile gets a bucket of its
    // own. The big mesh must remain the very same object and not merely an equal one.
    engine::RunFrames(1);
    EXPECT_EQ(Keys(), (Keyed{9, 0x2ff7f}));
    EXPECT_EQ(world->Render.FogMeshes()[1].mesh, middle);
    EXPECT_EQ(WorldRender::GetColorForFogTile(*tiles[0]), engine::Color(1, 127 / 255.f, 127 / 255.f, 1));
}

TEST_F(FogTest, FogThatLiftsCostsLittle) {
    BeginWorld(13);
    engine::RunFrames(2);
    auto& all = world->GetTiles();
    // One tile in the middle and 6n in ring n make 271 up to the ninth ring, so the tenth has the
    // indexes 271 to 330. The check keeps the iterators below inside the list.
    ASSERT_GT(all.size(), 500u);
    // The sixty of the tenth ring.
    WorldTiles tiles(all.begin() + 271, all.begin() + 331);
    world->Render.FadeOutTiles(tiles, 0.5f);
    // Half a second is 30 frames, so these 29 are all within the fade. The sixty tiles must share
    // one key on their way, beside the one of the rest.
    for (int frame = 0; frame < 29; frame++) {
        engine::RunFrames(1);
        EXPECT_LE(Keys().size(), 2u);
    }
    // One animation serves all sixty tiles, and it removes itself at the end.
    EXPECT_EQ(Animations(), 1u);
    engine::RunSeconds(0.1f);
    EXPECT_EQ(Animations(), 0u);
    for (auto& tile : tiles) EXPECT_EQ(tile->trans, 255);
    // The mask is drawn only when something changes.
    auto meshes = world->Render.FogMeshes()[0].mesh;
    engine::RunFrames(5);
    EXPECT_EQ(world->Render.FogMeshes()[0].mesh, meshes);
}

TEST_F(FogTest, TheFogClearsTileByTile) {
    BeginWorld();
    auto& settings = *GameConfig::instance().Environment;
    settings.FogTileUnlockDuration = 1;
    settings.FogTileUnlockCascadeDelay = 0.1f;
    auto& all = world->GetTiles();
    WorldTiles tiles(all.begin() + 8, all.begin() + 13);
    auto anim = engine::SceneObject::Make("Boundary")->Add<TileAnim>();
    anim->Init(tiles, {}, world);
    // ClearBoundary plays the animation that is entered here.
    world->Render.BoundaryAnim = anim;
    // The last of the five tiles starts after four delays of 0.1 and takes 1 second, which makes
    // 1.4.
    EXPECT_NEAR(world->Render.ClearBoundary(), 1.4f, 1e-4f);
    // At 1.05 seconds the first tile is clear, while the last began at 0.4 and needs until 1.4.
    engine::RunSeconds(1.05f);
    EXPECT_EQ(tiles[0]->trans, 255);
    EXPECT_LT(tiles[4]->trans, 255);
    engine::RunSeconds(0.4f);
    EXPECT_EQ(tiles[4]->trans, 255);
    // 3.35 seconds have gone by and the animation is still there, 0.1 later it is not. It outlives
    // its last tile by about two seconds.
    engine::RunSeconds(1.9f);
    EXPECT_TRUE(anim);
    engine::RunSeconds(0.1f);
    EXPECT_FALSE(anim);
    // With the animation gone there is nothing left to wait for.
    EXPECT_EQ(world->Render.ClearBoundary(), 0);
}

TEST_F(FogTest, AnimationsEndWithTheirTilesAndWithTheWorld) {
    BeginWorld();
    engine::RunFrames(2);
    // A fade without tiles must end at once and not last its 3 seconds.
    world->Render.FadeOutTiles({}, 3);
    engine::RunFrames(1);
    EXPECT_EQ(Animations(), 0u);
    auto tile = world->GetTile(10);
    world->Render.FadeOutTiles({tile}, 2);
    engine::RunSeconds(1);
    // Half of 255 is 127.5.
    EXPECT_EQ(tile->trans, 127) << "half of it, rounded down";
    // Starts a second animation beside the fade, so that the reset has two different ones to end.
    world->Render.UpdateUpgradeStates(true);
    EXPECT_EQ(Animations(), 2u);
    world->Reset(false);
    engine::RunFrames(1);
    EXPECT_EQ(Animations(), 0u);
}

TEST_F(FogTest, ALineRunsAroundZones) {
    BeginWorld();
    auto outline = [&](WorldTiles tiles) {
        auto line = engine::SceneObject::Make("Line")->Add<BoundaryMesh>();
        line->Init(tiles, 1, nullptr);
        engine::RunFrames(1);
        return line;
    };
    auto tile = world->GetTile(3);
    auto line = outline({tile});
    // Around a single tile the points lie about 5 from its centre.
    for (auto& point : line->Points()) EXPECT_NEAR(Distance(point, tile->position()), 5, 0.25f);
    // Between two that lie apart there is only the middle.
    WorldTiles apart{world->GetTile(7), world->GetTile(13)};
    Vector3 middle = (apart[0]->position() + apart[1]->position()) / 2;
    for (auto& point : outline(apart)->Points()) {
        // A point of the outline belongs to the nearer tile or is exactly halfway between the two.
        // Anything else would be a line drawn across the gap.
        float nearest = std::min(Distance(point, apart[0]->position()), Distance(point, apart[1]->position()));
        EXPECT_TRUE(nearest < 5.01f || point == middle);
    }
    line->Close();
    // The second call must neither disturb the closing nor start it again.
    line->Close();
    engine::RunSeconds(0.3f);
    EXPECT_FALSE(line);
}

TEST(SplineControllerTest, WalksAlongItsPath) {
    std::vector<PRTransform> path;
    // Five points, 10 apart, from x = 0 to x = 40.
    for (int i = 0; i < 5; i++) path.push_back({{float(i) * 10, 0, 0}, {}});
    SplineController walker(path);
    EXPECT_TRUE(walker.Head);
    // Moves add up from where the walker stands: 25, back to 15, then on to 39.7, which is just
    // before the end.
    EXPECT_NEAR(walker.Move(25).pos.x, 25, 0.1f);
    EXPECT_NEAR(walker.Move(-10).pos.x, 15, 0.1f);
    EXPECT_NEAR(walker.Move(24.7f).pos.x, 39.7f, 0.1f);
    EXPECT_FALSE(walker.Head || walker.Tail);
    // A step beyond the end stops at the last point.
    EXPECT_EQ(walker.Move(100).pos.x, 40);
    // T counts the points of the path, so 10 is cut to 4, the index of the last one.
    walker.SetT(10);
    EXPECT_TRUE(walker.Tail);
    EXPECT_EQ(walker.GetT(), 4);
    // A place before the start gets the first point, one beside the path the point next to it.
    EXPECT_EQ(walker.GetNearestTransform({-3, 0, 7}).pos, Vector3());
    EXPECT_NEAR(walker.GetNearestTransform({22, 5, 7}).pos.x, 22, 0.5f);
    path[3].pos = path[4].pos = {400, 0, 0};
    SplineController uneven(path);
    // T = 1.97 lies at about x = 19.7, just before the stretch from 20 to 400. Five units on is
    // 24.7, so the step must be measured in length, as equal steps of T would leap far ahead.
    uneven.SetT(1.97f);
    EXPECT_NEAR(uneven.Move(5).pos.x, 24.7f, 0.1f) << "a long stretch begins there";
    // Three points are too few for a path, and the walker then stays at the origin.
    SplineController tooShort({path[0], path[1], path[2]});
    EXPECT_EQ(tooShort.Move(5).pos, Vector3());
}

}
