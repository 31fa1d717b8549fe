/*
 * Lets small creatures live in a started world for a long simulated time and checks where they go.
 * A BaseWorldWalker keeps to the tile whose name is its walk zone, and the cases name that tile
 * before or after Init. A Wandering creature drifts around the place where it stood and needs
 * ResumeWandering to begin.
 */
#include "engine/navigation/walker.h"
#include "tests/engine/base/log_lines.h"
#include "tests/world/world_test.h"
#include "world/animals/base_world_walker.h"
#include "world/animals/wandering.h"

namespace {

using engine::Ref, engine::SceneObject, engine::Vector3;

class SmallWalkersTest : public WorldTest {};

TEST_F(SmallWalkersTest, AFrogLivesInItsPartOfTheLand) {
    BeginWorld();
    world->GetTile(4)->name = "Pond";
    Vector3 pond = world->GetTile(4)->position();
    auto frog = SceneObject::Make("Frog")->Add<BaseWorldWalker>();
    frog->SetWalkZone("Pond");
    frog->SetSpeed(1.5f);
    frog->Init();
    Vector3 place = frog->Object().Position();
    float way = 0;
    for (int i = 0; i < 60 * 60; i++) {
        engine::RunFrames(1);
        Vector3 now = frog->Object().Position();
        way += Distance(place, now);
        place = now;
        // The limit holds from the first frame, so the frog must be near the pond at once. The sum
        // of its moves, checked at the end, shows that it does not just sit there.
        ASSERT_LT(Distance(place, pond), 4.5f);
    }
    EXPECT_GT(way, 5);
}

// The scene is loaded while the title is shown.
TEST_F(SmallWalkersTest, AFrogThatWasThereBeforeTheWorldBeginsInItsPartOfTheLand) {
    auto frog = SceneObject::Make("Frog")->Add<BaseWorldWalker>();
    frog->SetWalkZone("Pond");
    frog->Init();
    engine::RunSeconds(10);
    BeginWorld();
    world->GetTile(4)->name = "Pond";
    // Init ran long before the tile had its name, and one frame must be enough to bring the frog
    // over.
    engine::RunFrames(1);
    EXPECT_LT(Distance(frog->Object().Position(), world->GetTile(4)->position()), 4.5f);
}

TEST_F(SmallWalkersTest, AFrogWithoutAPlaceStaysUntilThereIsOne) {
    BeginWorld();
    LogLines log;
    auto frog = SceneObject::Make("Frog")->Add<BaseWorldWalker>();
    frog->Object().SetPosition({3, 0, 3});
    frog->SetWalkZone("Pond");
    frog->Init();
    engine::RunSeconds(20);
    EXPECT_EQ(frog->Object().Position(), Vector3(3, 0, 3));
    EXPECT_EQ(log.Take().at(0), "BaseWorldWalker: no position available for zone Pond");
    // Init is not called again: the frog itself has to try anew after the failure.
    world->GetTile(6)->name = "Pond";
    engine::RunSeconds(20);
    EXPECT_NE(frog->Object().Position(), Vector3(3, 0, 3));
}

TEST_F(SmallWalkersTest, WhatDriftsAboutBeginsWhenItIsToldTo) {
    BeginWorld();
    auto fish = SceneObject::Make("Fish")->Add<Wandering>();
    Vector3 home(5, 1, 5);
    fish->Object().SetPosition(home);
    engine::RunSeconds(30);
    EXPECT_EQ(fish->Object().Position(), home);
    fish->ResumeWandering();
    float farthest = 0;
    for (int i = 0; i < 120 * 60; i++) {
        engine::RunFrames(1);
        Vector3 away = fish->Object().Position() - home;
        ASSERT_EQ(away.y, 0);
        farthest = std::max(farthest, Length(away));
    }
    // The upper bound leaves room for rounding only, and the lower one keeps a fish that hardly
    // moves from passing.
    EXPECT_LE(farthest, fish->WanderRadius + 0.01f);
    EXPECT_GT(farthest, 0.5f);
    fish->PauseWandering();
    Vector3 rest = fish->Object().Position();
    engine::RunSeconds(30);
    EXPECT_EQ(fish->Object().Position(), rest);
}

TEST_F(SmallWalkersTest, WhatMayTurnOnlyALittleTurnsToBothSides) {
    BeginWorld();
    auto fish = SceneObject::Make("Fish")->Add<Wandering>();
    fish->IsClampingRotationY = true;
    fish->WanderRotationYClampMin = -30;
    fish->WanderRotationYClampMax = 30;
    fish->ResumeWandering();
    float left = 0, right = 0;
    for (int i = 0; i < 120 * 60; i++) {
        engine::RunFrames(1);
        // DeltaAngle gives the signed way from 0, so 330 degrees count as -30 and not as a wide
        // turn to the right.
        float turned = engine::DeltaAngle(0, fish->Object().Angles().y);
        left = std::min(left, turned);
        right = std::max(right, turned);
    }
    // Both limits must be kept and also nearly reached.
    EXPECT_NEAR(left, -30, 2);
    EXPECT_NEAR(right, 30, 2);
}

}
