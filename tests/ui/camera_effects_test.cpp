/*
 * Checks the blurred backdrop behind menus, billboards and the fallback camera on frames drawn
 * offscreen. The fixture builds a camera over a striped picture and remembers its layer mask, so a
 * test can tell by the mask whether the world is drawn and by the contrast between neighbouring
 * pixels whether it is blurred.
 */
#include "engine/platform/app.h"
#include "engine/platform/device.h"
#include "engine/platform/window.h"
#include "engine/render/atlas.h"
#include "engine/render/photo.h"
#include "engine/render/screen.h"
#include "tests/engine/scene/content_folder.h"
#include "tests/support/allocations.h"
#include "tests/support/source_dir.h"
#include "ui/camera/camera_components.h"
#include "ui/camera/camera_effect_controller.h"
#include "ui/camera_effects.h"
#include "ui/menu_manager.h"

namespace {

// A camera over a striped land, drawn without a window.
class CameraEffectsTest : public ContentFolderTest {
protected:
    CameraEffectsTest() {
        // Pictures and materials come from the real content, so the folders must be set before the
        // camera is built from its template.
        engine::Files->SetFolders(SourceDir("/content"), folder + "_kept", folder + "_temporary");
        setenv("SDL_VIDEODRIVER", "offscreen", 1);
        engine::Device->ScreenWidth = 320;
        engine::Device->ScreenHeight = 180;
        engine::Window->Open("Test");
        camera = engine::Instantiate(Template::Read(R"({
            "Camera": {"Layers": ["World"], "Size": 5, "Background": [0, 0, 0, 1]},
            "CameraEffectController": {"BlurMaterialRef": "Materials/Blur", "BlendMaterial": "Materials/Backdrop"},
            "children": [{"layer": "World", "position": [0, 1, 10], "Sprite": {"Image": "Pictures/World/Fence"}, "scale": 4}]
        })",
                                                    "Camera.template"))
                     ->Find<engine::Camera>();
        engine::RunFrames(60);
        // Taken at rest, after sixty frames. Any other mask later on means the world is left out.
        shown = camera->Mask;
    }
    // How much neighbours in a row differ, summed up over the screen.
    static int Sharpness() {
        auto pixels = engine::CaptureFrame()->ReadPixels();
        int sum = 0;
        // Four bytes back lies the same channel of the pixel before, so the stripes add up to a
        // high sum that blurring lowers.
        for (std::size_t i = 4; i < pixels.size(); i++) sum += std::abs(pixels[i] - pixels[i - 4]);
        return sum;
    }
    bool IsWorldDrawn() const { return camera->Mask == shown; }

    engine::Ref<engine::Camera> camera;
    engine::LayerMask shown = 0;
};

TEST_F(CameraEffectsTest, BehindAMenuTheWorldStandsStillAndBlurred) {
    int sharp = Sharpness();
    EXPECT_GT(sharp, 0);
    CameraEffects->ShowBlur(true);
    engine::RunFrames(2);
    // Two frames are enough for the world to be replaced by its picture. The blur gets eight more
    // to develop.
    EXPECT_FALSE(IsWorldDrawn());
    engine::RunFrames(8);
    EXPECT_LT(Sharpness(), sharp * 3 / 4);
    auto before = allocations::Count();
    engine::RunFrames(60);
    // While the menu stays open, sixty frames must not allocate even once.
    EXPECT_EQ(allocations::Count(), before);

    CameraEffects->ShowBlur(false);
    EXPECT_FALSE(IsWorldDrawn()) << "it fades first";
    engine::RunFrames(10);
    EXPECT_TRUE(IsWorldDrawn());
    // The old sharpness has to return to within two percent.
    EXPECT_NEAR(Sharpness(), sharp, sharp / 50);

    // Opened and closed in one frame.
    CameraEffects->ShowBlur(true);
    CameraEffects->ShowBlur(false);
    engine::RunFrames(3);
    // Such a short blur must not leave the world hidden.
    EXPECT_TRUE(IsWorldDrawn());
    EXPECT_TRUE(CameraEffects->HasWorld());

    // Over a screen that hides the world.
    CameraEffects->ShowWorld(false);
    CameraEffects->ShowBlur(true);
    engine::RunFrames(20);
    CameraEffects->ShowBlur(false);
    engine::RunFrames(20);
    // Hiding the world and blurring it are separate: the end of the blur must not bring back a
    // world that ShowWorld(false) took away.
    EXPECT_FALSE(IsWorldDrawn());
    CameraEffects->ShowWorld(true);
    EXPECT_TRUE(IsWorldDrawn());
    EXPECT_EQ(Logged(), "");
}

TEST_F(CameraEffectsTest, WhoeverWakesBehindAMenuFindsTheWorldWhole) {
    CameraEffects->ShowBlur(true);
    engine::RunSeconds(1);
    engine::App->SetPaused(true);
    // Pausing and resuming must not end the blur, which is still up a second later.
    engine::App->SetPaused(false);
    engine::RunSeconds(1);
    EXPECT_FALSE(IsWorldDrawn());
    auto missed = engine::TheAtlas->Missed();
    CameraEffects->ShowBlur(false);
    engine::RunSeconds(1);
    EXPECT_TRUE(IsWorldDrawn());
    // Drawing the world again must find all its pictures in the atlas, so the count of misses may
    // not grow.
    EXPECT_EQ(engine::TheAtlas->Missed(), missed);
}

TEST_F(CameraEffectsTest, ThingsTurnToTheCameraAndOneCameraAlwaysDraws) {
    auto sign = engine::SceneObject::Make("Sign"), tipped = engine::SceneObject::Make("Tipped");
    sign->Add<CameraBillboard>()->SetCamera(camera);
    auto board = tipped->Add<CameraBillboard>();
    board->RestrictY = true;
    board->SetCamera(camera);
    camera->Object().SetPosition({3, 10, -10});
    camera->Object().SetAngles({45, 30, 0});
    engine::RunFrames(1);
    EXPECT_EQ(sign->Rotation(), camera->Object().Rotation());
    // From the camera at (3, 10, -10) the way to the origin is (-3, -10, 10). RestrictY drops the
    // x part, so the board tips but doesn't turn sideways.
    EXPECT_LT(Distance(tipped->Rotation() * Vector3(0, 0, 1), Normalized(Vector3(0, -10, 10))), 1e-4f);

    auto spare = engine::SceneObject::Make("Spare")->Add<engine::Camera>();
    // The spare camera is its own fallback: it goes off while another camera draws and comes on
    // within a frame when that one is disabled.
    spare->Object().Add<VoidCamera>()->Fallback = spare;
    engine::RunFrames(1);
    EXPECT_FALSE(spare->Enabled());
    camera->SetEnabled(false);
    engine::RunFrames(1);
    EXPECT_TRUE(spare->Enabled());
    camera->SetEnabled(true);
    engine::RunFrames(1);
    EXPECT_FALSE(spare->Enabled());
}
}
