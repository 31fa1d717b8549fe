/*
 * Puts a second camera picture on screens of three sizes and checks the size the picture gets.
 */
#include "engine/render/camera.h"
#include "engine/render/screen.h"
#include "tests/engine/scene/probe.h"
#include "ui/camera/world_camera_multi_res.h"

namespace {

class WorldCameraMultiResTest : public SceneTest {};

TEST_F(WorldCameraMultiResTest, ThePictureIsAShareOfTheScreenAndNeverHuge) {
    // Four fifths of each side, but at most 2048: 1280 gives 1024, while 4000 by 3000 would give
    // 3200 by 2400 and ends as a square.
    struct {
        int width, height, pictureWidth, pictureHeight;
    } screens[] = {{1280, 720, 1024, 576}, {2560, 1440, 2048, 1152}, {4000, 3000, 2048, 2048}};
    for (auto& screen : screens) {
        engine::Screen->SetSize(screen.width, screen.height);
        engine::RunFrames(1);
        auto camera = SceneObject::Make("camera");
        // Inactive until RenderCamera is set, so that the component doesn't start without it.
        camera->SetActive(false);
        auto small = camera->Add<WorldCameraMultiRes>();
        small->RenderCamera = camera->Add<engine::Camera>();
        camera->SetActive(true);
        ASSERT_TRUE(small->Picture());
        EXPECT_EQ(small->Picture()->Width(), screen.pictureWidth);
        EXPECT_EQ(small->Picture()->Height(), screen.pictureHeight);
        engine::Destroy(camera);
    }
}
}
