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

// The colours of the six pieces, as somebody sees them to whom red and green look alike: some are hardly different. With
// the filter each differs from all others, also where the picture comes out of a texture or passes a material.
TEST_F(PassesTest, ColorsThatLookAlikeCanBeToldApart) {
    using Matrix = std::array<Vector3, 3>;
    constexpr Color pieces[] = {{0.933f, 0.271f, 0.251f, 1}, {0.184f, 0.576f, 0.91f, 1},  {0.31f, 0.722f, 0.235f, 1},
                                {0.984f, 0.541f, 0.118f, 1}, {0.635f, 0.294f, 0.878f, 1}, {0.984f, 0.788f, 0.086f, 1}};
    auto camera = MakeCamera();
    for (int i = 0; i < 6; i++) {
        auto tile = MakeSprite("Tile", {float(i) * 0.6f - 1.5f, 0});
        tile->Object().SetLocalScale(0.5f);
        tile->SetTint(pieces[i]);
    }
    auto drawn = [&] {
        auto row = Row(50);
        std::vector<Color> colors;
        for (int i = 0; i < 6; i++)
            colors.push_back(row[std::size_t(camera->WorldToScreen({float(i) * 0.6f - 1.5f, 0}).x)]);
        return colors;
    };
    // In CIE L*a*b* two colours that are 5 apart hardly differ, and 20 are plain to see.
    auto perceived = [](const Matrix& eye, Color color) {
        Vector3 light{std::pow(color.r, 2.2f), std::pow(color.g, 2.2f), std::pow(color.b, 2.2f)};
        auto part = [&](int i) { return std::clamp(Dot(eye[std::size_t(i)], light), 0.f, 1.f); };
        Vector3 seen{part(0), part(1), part(2)};
        auto x = std::cbrt(Dot({0.434f, 0.376f, 0.19f}, seen)), y = std::cbrt(Dot({0.213f, 0.715f, 0.072f}, seen));
        auto z = std::cbrt(Dot({0.018f, 0.109f, 0.873f}, seen));
        return Vector3(116 * y, 500 * (x - y), 200 * (y - z));
    };
    auto closest = [&](const std::vector<Color>& colors, const Matrix& eye) {
        float least = 1000;
        for (Color one : colors)
            for (Color other : colors)
                if (!(one == other)) least = std::min(least, Distance(perceived(eye, one), perceived(eye, other)));
        return least;
    };
    struct {
        const char* filter;
        Matrix eye;
    } cases[] = {
        {"COLOR_BLIND_PROTANOPIA", {{{0.152f, 1.053f, -0.205f}, {0.115f, 0.786f, 0.099f}, {-0.004f, -0.048f, 1.052f}}}},
        {"COLOR_BLIND_DEUTERANOPIA",
         {{{0.367f, 0.861f, -0.228f}, {0.28f, 0.673f, 0.047f}, {-0.012f, 0.043f, 0.969f}}}}};
    auto plain = drawn();
    for (auto& [filter, eye] : cases) {
        EXPECT_LT(closest(plain, eye), 8) << filter;
        GlobalValues->SetKeyword(filter, true);
        auto filtered = drawn();
        EXPECT_GT(closest(filtered, eye), 22) << filter;
        camera->Pass = Material::Make("Sprite");
        EXPECT_EQ(drawn(), filtered) << "once is enough";
        camera->Pass = nullptr;
        GlobalValues->SetKeyword(filter, false);
        EXPECT_EQ(drawn(), plain);
    }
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
