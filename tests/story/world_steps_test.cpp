/*
 * Runs single world steps by pushing them as game states on a world that has come to rest, then
 * checks the world's tiles, the camera or the particles they leave. Several checks follow the push
 * without running a frame, so those steps have to do their work within the push itself.
 */
#include "app/config/config_sections.h"
#include "effects/booster_icon_effect.h"
#include "engine/render/particles.h"
#include "hud/status_menu.h"
#include "story/flow/world_steps.h"
#include "tests/support/game_test.h"
#include "ui/camera_manager.h"
#include "world/steps/view_steps.h"
#include "world/world_manager.h"

namespace {

// Steps that change the world in which the player stands.
class WorldStepsTest : public GameTest {
protected:
    void SetUp() override {
        PlayerState::SetMaxLevelCompleted(3);
        ReachWorld();
        ASSERT_TRUE(engine::RunUntil([] { return ServiceManager::WorldTouch().IsWorldIdle(); }, 20));
    }
    template <class Step, class... Args> static void Run(Args... args) {
        GameManager->PushState(std::make_shared<Step>(args...));
    }
    static WorldState& State() { return GameManager->CurrentWorld->State; }
    static std::size_t ClearTiles() { return State().GetTiles(TileFlags::Revealed).size(); }
};

TEST_F(WorldStepsTest, AWorldThatIsMadeAnewIsThePlayersAtOnce) {
    auto clear = ClearTiles();
    ASSERT_GT(clear, 0u);
    auto before = StatusMenu::instance();
    Run<ActionReloadGame>();
    ASSERT_TRUE(engine::RunUntil([] { return !GameManager->HasAction(); }, 3));
    // The reference to the old menu turns false once that menu is destroyed, which shows that the
    // world was really rebuilt and not just kept.
    EXPECT_FALSE(before);
    EXPECT_EQ(ClearTiles(), clear);
    engine::RunSeconds(1);
    PlayNextLevel();
    EXPECT_TRUE(Reach(GameState::BOARD, 10));
}

TEST_F(WorldStepsTest, TilesAreOpenedInTheirOrder) {
    // Starting from 0 lets the step work out the right index itself, which then serves as the
    // measure for the wrong ones.
    State().SetUnlockIndex(0);
    Run<ActionVerifyTileOrder>();
    int next = State().GetUnlockIndex();
    EXPECT_GT(next, 0);
    // One too far, one too short and one already right: if next is 4, then 5, 3 and 4 must all end
    // at 4.
    for (int wrong : {next + 1, next - 1, next}) {
        SCOPED_TRACE(wrong - next);
        State().SetUnlockIndex(wrong);
        Run<ActionVerifyTileOrder>();
        EXPECT_EQ(State().GetUnlockIndex(), next);
    }
    auto tile = State().GetNextTile();
    ASSERT_FALSE(tile->IsRevealed());
    Run<ActionRevealTile>(std::to_string(tile->index));
    EXPECT_TRUE(tile->IsRevealed());
}

TEST_F(WorldStepsTest, ASkippedMoveLeadsTheCameraToItsEnd) {
    auto target = CameraManager->GetCameraPosition() + Vector3(2, -3, 1);
    // Set before the step runs, so the move given 4.f to complete is over at once, at its target.
    GameManager->CutsceneDidSkip = true;
    Run<ActionCameraMoveIn>(target, CameraManager->GetFixedRotation(), 4.f);
    EXPECT_FALSE(GameManager->HasAction());
    EXPECT_LT(Distance(CameraManager->GetCameraPosition(), target), 0.01f);
}

TEST_F(WorldStepsTest, TheLastLeafArrivesInTime) {
    GameConfig::instance().UI->WorldLeafFlySpawnRate = 0.25f;
    Run<ActionWorldLeafFly>(GameManager->WorldRoot, 5, 2.f);
    auto way = engine::FindComponent<ParticleGravitateToPoint2D>();
    ASSERT_TRUE(way);
    auto leaves = way->Object().Find<engine::Emitter>();
    // Five leaves 0.25 apart: the last starts after 4 * 0.25 = 1, which leaves 2 - 1 = 1 of the
    // whole time for its flight.
    EXPECT_EQ(leaves->StartLife, engine::Amount(1));
    EXPECT_EQ(leaves->Bursts.at(0).cycles, 5);
}
}
