/*
 * Checks the poses of an object on two kinds of arc, at chosen moments and after the end. Frames
 * of 0.125 s make the times exact, and a first frame of length 0 starts the movement without using
 * any of it. The object begins at depth 7 and scale 2, which shows what a movement leaves alone.
 */
#include "effects/flights/arc_movements.h"
#include "engine/scene/frame.h"
#include "engine/scene/object.h"
#include <gtest/gtest.h>

namespace {

using engine::Vector3;

class ArcMovementsTest : public testing::Test {
protected:
    ArcMovementsTest() {
        engine::ResetEngine();
        object = engine::SceneObject::Make("Leaf");
        object->SetPosition({0, 0, 7});
        object->SetLocalScale(2);
    }
    ~ArcMovementsTest() override { engine::ResetEngine(); }
    void ExpectPose(Vector3 position, Vector3 scale, float degrees) {
        EXPECT_LT(Length(object->Position() - position), 1e-3f) << object->Position().x << " " << object->Position().y;
        EXPECT_LT(Length(object->LocalScale() - scale), 1e-3f)
            << object->LocalScale().x << " " << object->LocalScale().y;
        // The remainder folds full turns away, so 360 counts as 0.
        EXPECT_NEAR(std::remainder(object->Angles().z, 360), degrees, 1e-2f);
    }
    engine::Ref<engine::SceneObject> object;
};

TEST_F(ArcMovementsTest, AKickRocksAndSquashesOnItsWayUpAndOver) {
    ArcMovements::Kick(object, {10, 20, 0}, {14, 28, 0}, 0.5f, 8);
    engine::RunFrames(1, 0);
    // An eighth of the way is done.
    engine::RunFrames(8, 0.125f);
    // One of eight seconds has passed. The place fits x = 10 + 4 sin(π/16) = 10.7804 and y = 21 +
    // 3 sin(π/8) = 22.1481. The depth stays 7 although both ends were given with 0.
    ExpectPose({10.7804f, 22.1481f, 7}, {0.5788f, 1.8038f, 1}, 21.2132f);
    // Half of it is done.
    engine::RunFrames(24, 0.125f);
    ExpectPose({12.8284f, 27, 7}, {1.5f, 1.5f, 1}, 0);
    // Nine seconds in all, one more than needed. The kick ends at scale 1, not at the 2 it found.
    engine::RunFrames(40, 0.125f);
    ExpectPose({14, 28, 7}, {1, 1, 1}, 0);
}

TEST_F(ArcMovementsTest, AHorizontalArcLeavesSizeAndTurn) {
    object->SetAngles({0, 0, 40});
    ArcMovements::Horizontal(object, {10, 20, 0}, {14, 28, 0}, 1);
    engine::RunFrames(1, 0);
    engine::RunFrames(4, 0.125f);
    // Halfway, y fits 20 + 8 sin(π/4) = 25.6569, while x lies 5 to the left of the midpoint 12.
    ExpectPose({7, 25.6569f, 7}, {2, 2, 2}, 40);
    engine::RunFrames(8, 0.125f);
    ExpectPose({14, 28, 7}, {2, 2, 2}, 40);
}
}
