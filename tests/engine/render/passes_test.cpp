#include "engine/render/chip/graphics.h"
#include "tests/engine/render/drawn.h"

using namespace engine;

namespace {

class PassesTest : public DrawnTest {
protected:
    PassesTest() : DrawnTest(200, 100) {}
    bool Shows(int x, int y, Color wanted) {
        Color seen = PixelAt(x, y);
        return std::abs(seen.r - wanted.r) + std::abs(seen.g - wanted.g) + std::abs(seen.b - wanted.b) < 0.05f;
    }
};
constexpr Color white{1, 1, 1, 1}, red{1, 0, 0, 1}, green{0, 1, 0, 1}, blue{0, 0, 1, 1};
}

// The material gets all that stands in the camera's area, also from cameras before it, and nothing beside. It knows the
// places of the world.
TEST_F(PassesTest, WhatACameraHasDrawnGoesThroughItsMaterial) {
    Write("Shaders/Lamp.shader", R"(
uniform highp vec4 _At;
vec4 Paint() { return distance(World.xy, _At.xy) < 1.0 ? vec4(0, 0, 1, 1) : Picture(Uv).brga; }
)");
    auto behind = MakeCamera(), camera = MakeCamera();
    behind->Background = red;
    camera->Clear = CameraClear::Depth;
    camera->Depth = 1;
    camera->Viewport = {0.5f, 0, 0.5f, 1};
    camera->Object().SetPosition({20, 0, -10});
    camera->Pass = Material::Make("Lamp");
    camera->Pass->SetVector("_At", {23, 3, 0, 0});
    // Either way its view is 10 units wide and high, in perspective one unit ahead.
    camera->Size = 5;
    camera->FieldOfView = 2 * std::atan(5.f) * 180 / Pi;
    for (bool orthographic : {true, false}) {
        camera->Orthographic = orthographic;
        EXPECT_TRUE(Shows(50, 50, red));
        EXPECT_TRUE(Shows(120, 50, green));
        EXPECT_TRUE(Shows(180, 20, blue));
    }
    camera->Pass = nullptr;
    EXPECT_TRUE(Shows(120, 50, red));
}

// What stands in the target is replaced, also by something transparent and by a material that adds.
TEST_F(PassesTest, ATextureIsDrawnOverAllOfATarget) {
    auto half = Texture::FromPixels(2, 1, {255, 0, 0, 255, 0, 0, 0, 0});
    half->Filter = TextureFilter::Point;
    auto target = RenderTexture::Make(4, 1);
    for (auto& through : {std::shared_ptr<Material>(), Material::Make("Sprite", Blend::Add)}) {
        target->Clear(white);
        DrawPass(*half, target.get(), through.get());
        EXPECT_EQ(target->ReadPixels(),
                  (std::vector<std::uint8_t>{255, 0, 0, 255, 255, 0, 0, 255, 0, 0, 0, 0, 0, 0, 0, 0}));
    }
    MakeCamera()->AfterDraw.Register(Nobody, [&](Camera&) { DrawPass(*target, nullptr); });
    EXPECT_TRUE(Shows(50, 50, red));
}

TEST_F(PassesTest, TemporaryTexturesAreUsedAgain) {
    auto first = RenderTexture::Temporary(20, 10);
    RenderTexture* place = first.get();
    GlobalValues->SetTexture("_Mask", first);
    EXPECT_NE(RenderTexture::Temporary(20, 10).get(), place) << "somebody still holds it";
    first->Filter = TextureFilter::Point;
    first = nullptr;
    EXPECT_EQ(GlobalValues->TextureOf("_Mask"), nullptr) << "it belongs to somebody else now";
    EXPECT_NE(RenderTexture::Temporary(10, 20).get(), place);
    EXPECT_NE(RenderTexture::Temporary(20, 10, true).get(), place);

    std::shared_ptr<RenderTexture> both[] = {RenderTexture::Temporary(20, 10), RenderTexture::Temporary(20, 10)};
    EXPECT_TRUE(both[0].get() == place || both[1].get() == place);
    EXPECT_NE(both[0], both[1]);
    EXPECT_EQ(both[0]->Filter, TextureFilter::Smooth);
    EXPECT_EQ(both[1]->Filter, TextureFilter::Smooth);

    both[0]->Free();
    both[0] = nullptr;
    EXPECT_FALSE(RenderTexture::Temporary(20, 10)->Freed());
    // A reset leaves alone what is still held.
    ResetEngine();
    EXPECT_EQ(both[1]->Width(), 20);
}

// An effect costs memory only while it lasts.
TEST_F(PassesTest, TexturesThatNobodyAsksForAreFreed) {
    auto drawn = Texture::FromPixels(1, 1, {255, 0, 0, 255});
    auto newTextures = [&] {
        int before = LastDraw().newTextures;
        DrawPass(*drawn, RenderTexture::Temporary(64, 64).get());
        return LastDraw().newTextures - before;
    };
    EXPECT_EQ(newTextures(), 2);
    RunFrames(50);
    EXPECT_EQ(newTextures(), 0);
    RunFrames(70);
    EXPECT_EQ(newTextures(), 1);
}

// Wherever the camera stands, up is up.
TEST_F(PassesTest, TheSkyLiesBehindEverything) {
    Write("Shaders/Heaven.shader", "vec4 Paint() { return World.y > 0.0 ? vec4(0, 0, 1, 1) : vec4(0); }");
    auto camera = MakeCamera();
    camera->Background = red;
    camera->Orthographic = false;
    camera->Clear = CameraClear::Sky;
    camera->Object().SetPosition({50, -70, -10});
    EXPECT_TRUE(Shows(100, 20, red));
    Sky->Look = Material::Make("Heaven");
    MakeSprite("Tile", {50, -70})->Object().SetLocalScale(2);
    EXPECT_TRUE(Shows(100, 5, blue));
    EXPECT_TRUE(Shows(100, 95, red));
    EXPECT_TRUE(Shows(100, 48, white));
    camera->Object().SetAngles({-60, 0, 0});
    EXPECT_TRUE(Shows(100, 95, blue));
    camera->Clear = CameraClear::Color;
    EXPECT_TRUE(Shows(100, 5, red));
}
