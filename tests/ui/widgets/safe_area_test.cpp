/*
 * Checks that a stretched panel keeps to the safe area at its left and right but not above and
 * below, and follows when that area changes.
 */
#include "engine/platform/device.h"
#include "engine/ui/canvas.h"
#include "tests/engine/scene/probe.h"
#include "ui/widgets/safe_area_scale.h"

namespace {

class SafeAreaTest : public SceneTest {};

TEST_F(SafeAreaTest, PanelsKeepClearOfTheNotchOnEitherSide) {
    engine::Device->ScreenWidth = 2400;
    engine::Device->ScreenHeight = 1080;
    engine::Device->SetSafeArea(engine::Rect{88, 20, 2312, 1040});
    auto canvas = SceneObject::Make("Canvas");
    canvas->Add<engine::Canvas>();
    auto panel = engine::Instantiate(
        Template::Read(R"({"UIRect": {"Anchor": "Stretch"}, "SafeAreaScale": {}})", "Panel.template"), canvas);
    auto rect = panel->Find<engine::UIRect>();
    // The notch takes 88 of 2400, which is 0.0367 of the width. The 20 at the bottom are left out
    // on purpose of the full height.
    EXPECT_NEAR(rect->AnchorMin().x, 0.0367f, 1e-4f);
    EXPECT_EQ(rect->AnchorMin().y, 0);
    EXPECT_EQ(rect->AnchorMax(), Vector2(1, 1));
    EXPECT_EQ(rect->Size(), Vector2(2312, 1080)) << "always the full height";

    engine::Device->SetSafeArea(engine::Rect{0, 20, 2312, 1040});
    engine::RunFrames(1);
    EXPECT_EQ(rect->AnchorMin(), Vector2(0, 0));
    // Now the right side is cut: 2312 of 2400 are 0.9633.
    EXPECT_NEAR(rect->AnchorMax().x, 0.9633f, 1e-4f);
}
}
