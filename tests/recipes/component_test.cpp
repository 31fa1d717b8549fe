/*
 * A component sets off a tween when it starts, and a test builds it from a template and measures
 * its height after one and after two seconds.
 */
#include "core/engine.h"
#include "tests/engine/scene/probe.h"

// docs/recipes.md shows the code of this folder.

namespace {

// Lets its object bob up and down.
class Floating : public Component {
public:
    float Height = 0.5f;
    void Describe(Fields& fields) override { ENGINE_FIELDS(Height); }
    void OnStart() override {
        // Height counts from where the object starts: a leaf at 0 with Height 2 swings between 0
        // and 2.
        float top = Object().LocalPosition().y + Height;
        engine::MoveLocalY(&Object(), top, 1).With(Ease::InOutQuad).PingPong(-1);
    }
};
const Register<Floating> floating("Floating");

class ComponentRecipe : public SceneTest {};

TEST_F(ComponentRecipe, FloatsUpAndDown) {
    auto leaf = engine::Instantiate(Template::Read(R"({"Floating": {"Height": 2}})", "Leaf.template"));
    engine::RunFrames(1);
    engine::RunSeconds(1);
    EXPECT_NEAR(leaf->LocalPosition().y, 2, 0.1f);
    engine::RunSeconds(1);
    EXPECT_NEAR(leaf->LocalPosition().y, 0, 0.1f);
}
}
