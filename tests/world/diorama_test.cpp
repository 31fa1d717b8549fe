/*
 * Checks the land and its standing pictures first without a window, then the whole diorama as it
 * is drawn. DrawnDioramaTest opens an offscreen window of 320 by 180 and loads the scene, after
 * which its tests read pixels, count textures and draw calls, or play drags. Those tests depend on
 * frames of a sixtieth of a second and on the two frames that the constructor has already run.
 */
#include "effects/standing_picture.h"
#include "engine/animation/animator.h"
#include "engine/input/input.h"
#include "engine/physics/colliders.h"
#include "engine/platform/device.h"
#include "engine/platform/window.h"
#include "engine/render/atlas.h"
#include "engine/render/camera.h"
#include "engine/render/material.h"
#include "engine/render/photo.h"
#include "engine/render/screen.h"
#include "engine/scene/added_scene.h"
#include "engine/scene/scenes.h"
#include "tests/engine/scene/content_folder.h"
#include "tests/support/source_dir.h"
#include "world/scenery/ground.h"

#include <GLES3/gl3.h>

namespace {

class DioramaTest : public ContentFolderTest {};

TEST_F(DioramaTest, TheLandKnowsItsShapesAndGrowsInBloom) {
    auto land = std::make_shared<GroundRecord>();
    land->Area = {-10, -10, 20, 20};
    // A stream along x = -5 that reaches 1 to each side: x = -5.8 is 0.8 away and wet, x = -3.7 is
    // 1.3 away and dry.
    land->Water = {{{-5, -9, 1}, {-5, 9, 1}}};
    land->Restored = {{{0, 0, 3}}};
    // A hill around (5, 5) with radius 4 and height 1. The origin is about 7.1 away from its top
    // and stays flat.
    land->Hills = {{5, 5, 4, 1}};
    auto ground = SceneObject::Make("Ground");
    // The land must be set before the component starts, so the object sleeps until then.
    ground->SetActive(false);
    auto shape = ground->Add<Ground>();
    shape->Land = land;
    ground->SetActive(true);

    EXPECT_TRUE(shape->IsWater({-5.8f, 0, 3}));
    EXPECT_FALSE(shape->IsWater({-3.7f, 0, 3}));
    EXPECT_FLOAT_EQ(shape->HeightAt({5, 0, 5}), 1);
    EXPECT_EQ(shape->HeightAt({0, 0, 0}), 0);
    EXPECT_NEAR(shape->WorldBounds().size.y, 1, 0.01f);
    // What is mended brings the land around it into bloom, and takes nothing back.
    Vector3 well(2, 0, 6);
    EXPECT_TRUE(shape->IsRestored({0, 0, 2.5f}));
    EXPECT_FALSE(shape->IsRestored(well));
    // The smaller radius at the end must not shrink what 2 has reached. The point at z = 7.5 is
    // 1.5 from the well, inside 2 but outside 1, and the one at 8.5 is 2.5 away.
    for (float radius : {0.5f, 2.f, 1.f}) shape->Restore(well, radius);
    EXPECT_TRUE(shape->IsRestored({2, 0, 7.5f}));
    EXPECT_TRUE(shape->IsRestored({0, 0, 2.5f}));
    EXPECT_FALSE(shape->IsRestored({2, 0, 8.5f}));
    EXPECT_EQ(Logged(), "");
}

// Each camera sees the pictures of its layer upright, also when it tilts. Their shadows stay on the ground.
TEST_F(DioramaTest, PicturesStandParallelToTheScreen) {
    // Reads the real content, but writes into the folders of the test.
    engine::Files->SetFolders(SourceDir("/content"), folder + "_kept", folder + "_temporary");
    // The mask has a single bit, so this camera draws nothing but the given layer.
    auto look = [](const char* layer, Vector3 angles) {
        auto camera = SceneObject::Make("Camera")->Add<engine::Camera>();
        camera->Mask = engine::LayerMask(1) << engine::Layers->Object(layer);
        camera->Object().SetAngles(angles);
        return camera;
    };
    auto world = look("World", {30, 180, 0}), dialog = look("DialogScene", {10, 170, 0});
    auto place = [](const char* layer) {
        auto oak = engine::Instantiate(
            Template::Read(R"({"template": "World/Thing", "Picture": "Pictures/World/Oak"})", "Oak.template"));
        oak->SetLayerBelow(engine::Layers->Object(layer));
        return oak;
    };
    auto oak = place("World"), other = place("DialogScene");
    // Only the world's camera tilts further in the second round. The picture on the other layer
    // has to stay with its own camera.
    for (Vector3 angles : {Vector3(30, 180, 0), Vector3(45, 180, 0)}) {
        world->Object().SetAngles(angles);
        engine::RunFrames(1);
        EXPECT_EQ(oak->Rotation(), world->Object().Rotation());
        EXPECT_EQ(other->Rotation(), dialog->Object().Rotation());
        auto shadow = oak->Child("Shadow");
        // A corner of the shadow's own plane. If the shadow turned with the picture, this point
        // would leave the ground.
        EXPECT_NEAR(shadow->ToWorld(Vector3(1, 1, 0)).y, 0, 1e-4f) << "flat";
    }
    EXPECT_NEAR(place("UI")->Child("Shadow")->ToWorld(Vector3(1, 1, 0)).y, 0, 1e-4f) << "nobody has seen it yet";
    // The copy already brings a shadow as its child. Making another one on waking would give two.
    EXPECT_EQ(engine::Copy(oak)->ChildCount(), 1) << "one shadow";
}

// Captures the world for a menu that opens over it: on its way to the screen it is blurred through smaller textures.
class Blurred {
public:
    // Both callbacks keep a pointer to this object, so it must live as long as the camera draws.
    // While Material is null they do nothing and the camera draws straight to its own target.
    explicit Blurred(engine::Camera& camera) {
        camera.BeforeDraw.Register(engine::Nobody, [this](engine::Camera& camera) {
            if (!Material) return;
            // Three quarters of each side are enough for a picture that gets blurred: 320 by 180
            // becomes 240 by 135.
            auto [width, height] = camera.PixelSize();
            camera.Target = RenderTexture::Temporary(int(width) * 3 / 4, int(height) * 3 / 4, true);
        });
        camera.AfterDraw.Register(engine::Nobody, [this](engine::Camera& camera) {
            if (!Material) return;
            // Takes the picture and clears the camera's target in one step, so that the camera is
            // left as it was found.
            auto drawn = std::exchange(camera.Target, nullptr);
            // A third of each side again, 80 by 45 for the test's window. Both names share one
            // texture for a moment, until the next statement gives the second its own.
            auto from = RenderTexture::Temporary(drawn->Width() / 3, drawn->Height() / 3), to = from;
            to = RenderTexture::Temporary(from->Width(), from->Height());
            engine::DrawPass(*drawn, from.get());
            // A texture can't be read and written in one pass, so the two take turns. After each
            // swap the latest result is in `from`, also at the end, when it goes to the screen.
            for (float spread : {0.5f, 1.f, 1.f, 1.5f}) {
                Material->SetFloat("_Spread", spread);
                engine::DrawPass(*from, to.get(), Material.get());
                std::swap(from, to);
            }
            engine::DrawPass(*from, nullptr);
        });
    }
    std::shared_ptr<engine::Material> Material;

private:
    using RenderTexture = engine::RenderTexture;
};

class DrawnDioramaTest : public DioramaTest {
protected:
    // The folders, the driver and the size of the screen must be set before the window opens. The
    // offscreen driver of SDL needs no display, and the 1 overrides a driver that the environment
    // names.
    DrawnDioramaTest() {
        engine::Files->SetFolders(SourceDir("/content"), folder + "_kept", folder + "_temporary");
        setenv("SDL_VIDEODRIVER", "offscreen", 1);
        engine::Device->ScreenWidth = 320;
        engine::Device->ScreenHeight = 180;
        engine::Window->Open("Test");
        engine::LoadScene("Diorama");
        // It comes at the end of the first frame and is drawn in the second.
        engine::RunFrames(2);
    }

    // How much neighbours in a row differ, summed up over the screen.
    static int Sharpness() {
        // A pixel has four bytes, so each is compared with the same channel of the pixel before
        // it. The first pixel of a row meets the last one of the row above, which is the same in
        // each measurement. Blurring brings neighbours closer and lowers the sum.
        auto frame = engine::CaptureFrame();
        auto pixels = frame->ReadPixels();
        int sum = 0;
        for (std::size_t i = 4; i < pixels.size(); i++) sum += std::abs(pixels[i] - pixels[i - 4]);
        return sum;
    }
};

// The present scene plays on while another comes and goes, which takes all of its memory along.
TEST_F(DrawnDioramaTest, ItComesBesideALevelAndGoesWithoutATrace) {
    engine::LoadScene("Look");
    engine::RunFrames(60);
    auto lion = engine::FindObject("Lion")->Find<engine::Animator>();
    // Lets go of what is merely cached before it counts, or textures kept for later would look
    // like a leak. OpenGL is asked about each name below 5000, and glIsTexture gives 1 for those
    // in use.
    auto count = [] {
        engine::Resources->ReleaseUnused();
        engine::TheAtlas->MakeRoom();
        engine::RunFrames(2);
        std::size_t objects = 0, textures = 0;
        for (auto& root : engine::RootObjects())
            objects += root->FindAllBelow<Component>(engine::Self::Include, engine::Hidden::Include).size();
        for (unsigned id = 1; id < 5000; id++) textures += glIsTexture(id);
        return std::pair(objects, textures);
    };
    auto before = count();
    float position = lion->StatePosition();
    // The position is a share of the state, so times the length it gives seconds. One frame must
    // move the lion by a sixtieth, neither stopping nor jumping while the other scene loads.
    auto goesOn = [&] {
        float step = lion->StatePosition() - std::exchange(position, lion->StatePosition());
        EXPECT_NEAR(step * lion->StateLength(), 1.f / 60, 1e-4f);
    };
    auto diorama = engine::AddScene("Diorama");
    EXPECT_FALSE(diorama->Done());
    // Done() adds 0 while the scene is loading and 1 afterwards, so the loop waits for it and then
    // watches on until thirty such frames are counted.
    for (int after = 0; after < 30; after += diorama->Done()) {
        engine::RunFrames(1);
        goesOn();
    }
    EXPECT_GT(count().first, before.first + 300);
    // A weak pointer doesn't hold the mesh, so its expiry after the unloading shows that nobody
    // else does either.
    std::weak_ptr<engine::Mesh> land = engine::FindComponent<Ground>()->SharedMesh;
    EXPECT_FALSE(land.expired());
    // Counting has run two frames that goesOn hasn't seen, so its starting point is taken anew.
    position = lion->StatePosition();
    diorama->Unload();
    engine::RunFrames(1);
    goesOn();
    EXPECT_EQ(count(), before);
    EXPECT_TRUE(land.expired());
}

TEST_F(DrawnDioramaTest, ABlurTakesNoNewTexturesAndLeavesNothingBehind) {
    // With the two frames of the constructor this makes one second.
    engine::RunFrames(58);
    engine::Camera& camera = *engine::Camera::Main();
    int sharp = Sharpness();
    Blurred blurred(camera);
    blurred.Material = engine::Material::Make("Blur");
    // The first blurred frame has to make its textures. From the next one on the same ones must be
    // used again, through ten seconds.
    engine::RunFrames(1);
    EXPECT_GT(engine::LastDraw().newTextures, 0);
    int newTextures = 0;
    for (int frame = 0; frame < 600; frame++) {
        engine::RunFrames(1);
        newTextures += engine::LastDraw().newTextures;
    }
    EXPECT_EQ(newTextures, 0);
    EXPECT_LT(Sharpness(), sharp / 2);
    // Without a material the callbacks step aside, and the sharpness must return to within a
    // fiftieth of what it was.
    blurred.Material = nullptr;
    // Water and butterflies have moved meanwhile.
    EXPECT_NEAR(Sharpness(), sharp, sharp / 50);
    EXPECT_EQ(camera.Target, nullptr);
}

// The meadow's colours go by the height in the picture, however small that is.
TEST_F(DrawnDioramaTest, AThumbnailHasTheColoursOfTheScreen) {
    engine::Camera& camera = *engine::Camera::Main();
    // Draws the scene once into a texture of the given size and returns the colour of one spot in
    // it.
    auto meadow = [&](int width, int height) {
        camera.Target = engine::RenderTexture::Make(width, height);
        camera.DrawOnce();
        // The spot is in the middle row, an eighteenth from the left: row 45 and column 8 at 160
        // by 90, row 90 and column 17 at 320 by 180. So both sizes are read at nearly the same
        // place of the scene.
        auto pixels = camera.Target->ReadPixels();
        // Bare ground at the left.
        auto* pixel = &pixels[std::size_t(height / 2 * width + width / 18) * 4];
        return Vector3(pixel[0], pixel[1], pixel[2]);
    };
    EXPECT_LT(Distance(meadow(160, 90), meadow(320, 180)), 5) << "of 255";
}

// Ten seconds of drags and zooms, from as near to as far as it goes.
TEST_F(DrawnDioramaTest, TheLandStaysUnderTheFingerAndNoPictureIsMissing) {
    // A copy of the counts from the last frame of the constructor, so that what the first picture
    // cost is included in the sums.
    auto counts = engine::LastDraw();
    int triangles = counts.triangles, pictures = counts.pictures, drawCalls = counts.drawCalls;
    std::uint32_t missed = engine::TheAtlas->Missed();
    engine::RunFrames(1);
    // If something had come in late, the second picture would have more triangles than the first.
    EXPECT_EQ(engine::LastDraw().triangles, triangles) << "the first picture was whole";
    // Writes one line for each notch with a pause of 0.03 seconds after it, so that the zoom is
    // spread over frames. The sign of the steps gives the direction.
    auto wheel = [](int steps) {
        std::string lines;
        for (int i = 0; i < std::abs(steps); i++) lines += steps < 0 ? "wheel -1\nwait 0.03\n" : "wheel 1\nwait 0.03\n";
        return lines;
    };
    engine::Input->Play("drag 100 75 210 50 1\n" + wheel(5) + "drag 250 40 75 60 0.7\ndrag 150 100 165 75 1\n" +
                        wheel(-9) + "drag 50 20 150 30 1.2\ndrag 160 50 150 60 1\n" + wheel(6) +
                        "wait 1\ndrag 160 100 180 90 1\n" + wheel(-3) + "drag 160 50 130 45 1.5\n");
    auto camera = engine::Camera::Main();
    // The start values lie outside the expected range, so the first frame replaces both distances.
    float farthest = 0, nearest = 100, slip = 0;
    Vector3 held;
    for (int frame = 0; frame < 600; frame++) {
        engine::RunFrames(1);
        counts = engine::LastDraw();
        // New pictures are summed up over the whole run, while draw calls are limited for the
        // worst single frame.
        pictures += counts.pictures;
        drawCalls = std::max(drawCalls, counts.drawCalls);
        // In a view that dips by 30 degrees the height is half the distance, since the sine is
        // 0.5. The limits of 12 and 26 are thus heights of 6 and 13.
        float distance = camera->Object().Position().y * 2;
        nearest = std::min(nearest, distance);
        farthest = std::max(farthest, distance);
        // Comes after the distances, because the wheel also zooms while no finger is down.
        if (engine::Input->Touches().empty()) continue;
        auto& touch = engine::Input->Touches()[0];
        // Remembers the point of the land under the finger when the touch begins. From then on its
        // place on the screen must follow the finger, and the largest gap between them is kept as
        // the slip.
        if (touch.phase == engine::TouchPhase::Began)
            held = engine::FirstHit(camera->ScreenToRay(touch.position))->point;
        slip = std::max(slip, engine::Distance(camera->WorldToScreen(held).XY(), touch.position));
    }
    EXPECT_FALSE(engine::Input->Playing());
    EXPECT_EQ(engine::TheAtlas->Missed(), missed);
    EXPECT_LE(pictures, 150);
    EXPECT_LE(drawCalls, 10);
    EXPECT_NEAR(nearest, 12, 0.01f);
    EXPECT_NEAR(farthest, 26, 0.01f);
    EXPECT_LT(slip, 0.1f) << "in pixels";
    EXPECT_EQ(Logged(), "");
}
}
