/*
 * Checks how a camera converts points between world, screen and viewport, and in which order
 * cameras draw. Each conversion is compared with a position worked out by hand, then taken back to
 * where it began, and also held against the matrices that drawing uses. The z of a screen point is
 * its distance ahead of the camera, negative behind it.
 */
#include "engine/render/camera.h"
#include "engine/render/screen.h"
#include "engine/scene/template.h"
#include "tests/engine/scene/content_folder.h"

using namespace engine;

namespace {

using CameraTest = ContentFolderTest;

void ExpectNear(Vector3 seen, Vector3 wanted) {
    EXPECT_LT(Distance(seen, wanted), 1e-3f) << seen.x << " " << seen.y << " " << seen.z;
}

}

// Both ways, without a display.
TEST_F(CameraTest, ConvertsPoints) {
    Screen->SetSize(1000, 500);
    auto camera = Make("Camera")->Add<Camera>();
    camera->Object().SetPosition({3, 1, -10});
    // Half the height of the view: 10 units fill 500 pixels, so one unit is 50 pixels. The point
    // at x = 8 lies 5 units right of the camera, at 500 + 5 * 50 = 750.
    camera->Size = 5;
    struct Case {
        const char* what;
        std::function<void()> change;
        Vector3 world, screen;
    };
    // The order matters: all cases share one camera, and each change stays in force for those
    // after it.
    std::vector<Case> cases{
        {"orthographic", [] {}, {8, 1, 0}, {750, 250, 10}},
        {"behind", [] {}, {3, 1, -12}, {500, 250, -2}},
        {"turned by a quarter about z",
         [&] {
             camera->Object().SetLocalAngles({0, 0, 90});
         },
         {3, 6, 0},
         {750, 250, 10}},
        {"looking left",
         [&] {
             camera->Object().SetLocalAngles({0, 270, 0});
         },
         {-2, 1, -10},
         {500, 250, 5}},
        {"perspective",
         [&] {
             camera->Object().SetLocalAngles({});
             camera->Orthographic = false;
             // At a distance of 10 the view reaches 10 units up and down, so a unit is 25 pixels:
             // 10 to the right gives 750, 5 up gives 375.
             camera->FieldOfView = 90;
         },
         {13, 6, 0},
         {750, 375, 10}},
        {"perspective, behind", [] {}, {3, 1, -11}, {500, 250, -1}},
        {"in a part of the screen",
         [&] {
             // The right half is 500 pixels square, so 10 units to the right is now its very edge,
             // at 1000.
             camera->Viewport = {0.5f, 0, 0.5f, 1};
         },
         {13, 1, 0},
         {1000, 250, 10}},
        {"into a texture",
         [&] {
             camera->Viewport = {0, 0, 1, 1};
             // The texture's size replaces the screen's, and the point lands in its corner. An
             // aspect of 2 then doubles the width in view, which moves x from 100 to 75.
             camera->Target = RenderTexture::Make(100, 100);
         },
         {13, 11, 0},
         {100, 100, 10}},
        {"with an aspect of its own", [&] { camera->SetAspect(2); }, {13, 11, 0}, {75, 100, 10}},
    };
    for (auto& [what, change, world, screen] : cases) {
        SCOPED_TRACE(what);
        change();
        ExpectNear(camera->WorldToScreen(world), screen);
        ExpectNear(camera->ScreenToWorld(screen), world);
        ExpectNear(camera->ViewportToWorld(camera->WorldToViewport(world)), world);
        ExpectNear(camera->ScreenToViewport(screen), camera->WorldToViewport(world));
        ExpectNear(camera->ViewportToScreen(camera->ScreenToViewport(screen)), screen);
        Ray ray = camera->ScreenToRay(screen.XY());
        // For a direction of length 1 this is the distance from the point to the ray's line, which
        // holds for points behind the camera, too.
        EXPECT_LT(Length(Cross(world - ray.origin, ray.direction)), 1e-4f) << "what lies below a finger";
        Vector3 drawn = (camera->ProjectionMatrix() * camera->ViewMatrix()).Point(world),
                share = camera->WorldToViewport(world);
        // What is drawn lies where it is said to lie.
        ExpectNear({(drawn.x + 1) / 2, (drawn.y + 1) / 2}, {share.x, share.y});
    }

    // What lies at or behind the eye may be asked for, too. What is before it still shows.
    camera->SetAspect(0);
    for (bool orthographic : {true, false})
        for (float near : {-100.f, 0.f, 0.3f}) {
            camera->Orthographic = orthographic;
            // Put into a perspective matrix as it is, -100 would throw a point 0.5 ahead far out
            // of the depth range from -1 to 1.
            camera->Near = near;
            for (float ahead : {0.5f, 20.f, 999.f})
                EXPECT_LE(std::abs(camera->ProjectionMatrix().Point({0, 0, ahead}).z), 1)
                    << orthographic << near << ahead;
        }
}

TEST_F(CameraTest, DrawInTheirOrderWithHooks) {
    Write("Layers.json", R"({"objectLayers": ["Default", "Board", "UI"]})");
    Write("Scenes/Cameras.scene", R"([
        {"name": "late", "Camera": {"Depth": 2, "Layers": ["Board", "UI"]}},
        {"name": "early", "tag": "MainCamera", "Camera": {"Depth": -1}},
        {"name": "off", "Camera": {"enabled": false}},
        {"name": "middle", "Camera": {}}])");
    auto cameras = InstantiateScene(Resources->Load<Template>("Scenes/Cameras"));
    ASSERT_EQ(cameras.size(), 4u);
    EXPECT_EQ(Camera::Main(), cameras[1]->Find<Camera>());
    // One bit for each layer by its place in the list: Board is 1 and UI is 2. A camera that names
    // no layers sees all.
    EXPECT_EQ(cameras[0]->Find<Camera>()->Mask, 0b110u);
    EXPECT_EQ(cameras[3]->Find<Camera>()->Mask, AllLayers);

    std::string order;
    for (auto& object : cameras) {
        auto camera = object->Find<Camera>();
        // The brackets would show it if one camera began before another had ended.
        camera->BeforeDraw.Register(Nobody, [&](Camera& drawn) { order += "(" + drawn.Object().Name(); });
        camera->AfterDraw.Register(Nobody, [&](Camera&) { order += ")"; });
    }
    // Depth decides, not the place in the scene: -1, then 0 for the one that names none, then 2.
    // The disabled one is left out until DrawOnce asks for it.
    RunFrames(1);
    EXPECT_EQ(order, "(early)(middle)(late)");
    cameras[2]->Find<Camera>()->DrawOnce();
    EXPECT_EQ(order, "(early)(middle)(late)(off)");
}
