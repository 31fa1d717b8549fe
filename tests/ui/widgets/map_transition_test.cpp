/*
 * Checks that a map's scroll opens from a flat line to its full size while it turns.
 */
#include "tests/engine/scene/probe.h"
#include "ui/transitions/map_transition_effect.h"

namespace {

struct MapTransitionTest : SceneTest {};

TEST_F(MapTransitionTest, AScrollUnrollsWhileItSpins) {
    auto map = engine::Instantiate(Template::Read(R"({
        "MapTransitionEffect": {"ScrollGroup": "Group", "Scroll": "Group/Scroll", "RotationRevolutions": 0.25},
        "children": [{"name": "Group", "children": [{"name": "Scroll"}]}]})",
                                                  "Map.template"));
    auto group = map->Child("Group"), scroll = group->Child("Scroll");
    EXPECT_EQ(group->LocalScale(), Vector3(1, 0, 0));
    engine::RunSeconds(1.6f);
    EXPECT_EQ(group->LocalScale(), Vector3(1, 1, 1));
    // A quarter turn about x takes (0, 0, 1) to a y of 1 one way and of -1 the other, so the sign
    // tells the direction.
    EXPECT_NEAR((scroll->Rotation() * Vector3(0, 0, 1)).y, 1, 1e-3f) << "backwards";
}
}
