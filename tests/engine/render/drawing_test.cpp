#include "engine/base/random.h"
#include "engine/base/work.h"
#include "engine/platform/window.h"
#include "engine/render/atlas.h"
#include "engine/render/chip/graphics.h"
#include "engine/render/tweens.h"
#include "engine/scene/template.h"
#include "engine/scene/tweens.h"
#include "tests/engine/render/drawn.h"
#include "tests/support/allocations.h"

#include <GLES3/gl3.h>

using namespace engine;

namespace {
using DrawingTest = DrawnTest;

bool Near(Color a, Color b) { return std::abs(a.r - b.r) + std::abs(a.g - b.g) + std::abs(a.b - b.b) < 0.05f; }
constexpr Color white{1, 1, 1, 1}, red{1, 0, 0, 1}, blue{0, 0, 1, 1};

// A square without a texture.
class Poster : public Renderer {
public:
    Bounds WorldBounds() const override { return {}; }
    void Paint(Painter& painter) override {
        painter.Quad(_material.get(), nullptr,
                     {Corner({-1, -1}, 0, 0), Corner({1, -1}, 1, 0), Corner({1, 1}, 1, 1), Corner({-1, 1}, 0, 1)});
    }
};
const Register<Poster> poster("Poster");

int CountTextures() {
    int count = 0;
    for (GLuint id = 1; id < 100; id++) count += glIsTexture(id);
    return count;
}
}

// 81 cells, pieces of all colours with their own values, and a picture over each: a single draw call. At rest a frame
// allocates nothing.
TEST_F(DrawingTest, ABoardCostsOneDrawCallAndNoMemory) {
    MakeCamera();
    auto look = Material::Make("Piece");
    const char* pieces[] = {"Disc", "Drop", "Leaf"};
    for (int i = 0; i < 81; i++) {
        Vector3 place(float(i % 9) * 0.72f - 2.9f, float(i / 9) * 0.72f - 2.9f);
        MakeSprite("Tile", place, "Background");
        auto piece = MakeSprite(pieces[i % 3], place, "GamePiece");
        piece->SetSharedMaterial(look);
        piece->SetValue("Saturation", float(i % 5) / 10);
        MakeSprite("Panel", place, "Foreground", i % 4);
    }
    // This one is out of sight.
    MakeSprite("Tile", {100, 0}, "UI");
    RunFrames(10);
    EXPECT_EQ(LastDraw().drawCalls, 1);
    constexpr int square = 2, roundPiece = 6;
    EXPECT_EQ(LastDraw().triangles, 81 * (square + roundPiece + square));
    EXPECT_EQ(LastDraw().textures, 1);
    auto before = allocations::Count();
    RunFrame(1.f / 60);
    EXPECT_EQ(allocations::Count(), before);
}

// A white tile stays white up to its edges, whatever lies beside it in the atlas, at any size and after all has moved.
TEST_F(DrawingTest, NeighboursDoNotBleed) {
    MakeCamera()->Background = white;
    Write("Art/Dark.svg", R"(<svg width="64" height="64"><rect width="64" height="64" fill="#000"/></svg>)");
    auto darkest = [&] {
        float green = 1;
        for (Color pixel : Row(360)) green = std::min(green, pixel.g);
        return green;
    };
    for (int i = 0; i < 6; i++)
        MakeSprite(i % 2 ? "Dark" : "Disc", {float(i) - 3, 3})->Object().SetLocalScale(0.3f + 0.1f * float(i));
    auto tile = MakeSprite("Tile", {0.013f, 0.007f});
    for (float scale : {0.37f, 1.f, 2.9f}) {
        tile->Object().SetLocalScale(scale);
        EXPECT_GT(darkest(), 0.99f) << scale;
    }
    TheAtlas->MakeRoom();
    EXPECT_GT(darkest(), 0.99f);
}

// A picture that grows is drawn anew, so its edges stay sharp; one that is gone from the atlas comes back.
TEST_F(DrawingTest, PicturesAreDrawnAtTheSizeTheyShow) {
    MakeCamera()->Background = white;
    Write("Art/Half.svg", R"(<svg width="10" height="10"><rect width="5" height="10" fill="#000"/></svg>)");
    auto half = MakeSprite("Half", {0, 0});
    RunFrames(5);
    // It covers 400 pixels, of which the left half is black.
    half->Object().SetLocalScale(40);
    for (int times = 0; times < 2; times++) {
        EXPECT_TRUE(Near(PixelAt(637, 360), {0, 0, 0, 1}));
        EXPECT_TRUE(Near(PixelAt(643, 360), white));
        half->Object().SetActive(false);
        RunFrames(3);
        TheAtlas->MakeRoom();
        half->Object().SetActive(true);
    }
}

// The first speck of what grows would show as a plain box.
TEST_F(DrawingTest, WhatComesInSmallIsDrawnLarger) {
    MakeCamera();
    auto& disc = MakeSprite("Disc", {0, 0})->Object();
    for (bool wasThere : {false, true}) {
        disc.SetLocalScale(0.01f);
        RunFrames(2);
        auto missed = TheAtlas->Missed();
        disc.SetLocalScale(0.4f);
        RunFrames(1);
        EXPECT_EQ(TheAtlas->Missed(), missed) << wasThere;
        disc.SetActive(false);
        RunFrames(3);
        TheAtlas->MakeRoom();
        disc.SetActive(true);
    }
}

// Two sizes may be equally wide, but not equally high. Once each is drawn, there is nothing left to do.
TEST_F(DrawingTest, EachSizeIsDrawnOnce) {
    MakeCamera();
    Write("Art/Low.svg", R"(<svg width="48" height="24"><rect width="48" height="24" fill="#000"/></svg>)");
    auto low = MakeSprite("Low", {0, 0});
    std::int64_t before = 0;
    // These are 49 by 24 and 49 by 25 pixels.
    for (float scale : {1.015f, 1.025f, 1.015f, 1.025f}) {
        low->Object().SetLocalScale(scale);
        before = allocations::Count();
        for (int i = 0; i < 10; i++) {
            RunFrame(1.f / 60);
            FinishWorkers();
        }
    }
    EXPECT_EQ(allocations::Count(), before);
}

// What nobody sees any more makes room, and the rest moves together without a visible change.
TEST_F(DrawingTest, TheAtlasIsPackedAgain) {
    MakeCamera();
    MakeSprite("Drop", {-5, 0});
    auto leaf = MakeSprite("Leaf", {0, 0});
    for (float scale = 1; scale < 5; scale += 0.5f) {
        leaf->Object().SetLocalScale(scale);
        Row(0);
    }
    auto before = Row(360);
    auto pages = [] { return LayeredTexture::Of(TheAtlas->White().texture)->whole->layers; };
    EXPECT_GT(pages(), 1);
    TheAtlas->MakeRoom();
    EXPECT_EQ(Row(360), before);
    EXPECT_EQ(LastDraw().textures, 1);
    EXPECT_EQ(pages(), 1);
}

// Each needs a page of the atlas for itself. What nobody sees any more makes room, and the rest comes together unseen.
// What isn't solid hides nothing, so it needs no draw call of its own.
TEST_F(DrawingTest, ManyLargePicturesAreDrawnTogether) {
    MakeCamera();
    Write("Art/Square.svg",
          R"(<svg width="100" height="100"><rect width="100" height="100" fill="#0a0" fill-opacity="0.9"/></svg>)");
    std::vector<Ref<Sprite>> squares;
    for (int i = 0; i < 16; i++) {
        squares.push_back(MakeSprite("Square", {float(i) - 8, float(i % 4) - 4}));
        squares.back()->Object().SetLocalScale(5.2f + 0.04f * float(i));
    }
    Row(200);
    EXPECT_GT(LastDraw().textures, 1);
    int textures = CountTextures();
    for (std::size_t i = 0; i < squares.size(); i++) squares[i]->Object().SetActive(i % 4 == 0);
    auto before = Row(200);
    for (int i = 0; i < 400; i++) {
        glEnable(GL_RASTERIZER_DISCARD);
        RunFrames(1);
        glDisable(GL_RASTERIZER_DISCARD);
        if (i % 20 == 0) {
            EXPECT_EQ(Row(200), before) << i;
        }
    }
    EXPECT_EQ(LastDraw().textures, 1);
    EXPECT_EQ(LastDraw().drawCalls, 1);
    EXPECT_LT(CountTextures(), textures);
}

// Pressed buttons, hints and falling leaves do so. Small screens need several pages, too.
TEST_F(DrawingTest, WhatShowsNowAndThenStays) {
    MakeCamera();
    auto leaf = MakeSprite("Leaf", {0, 0});
    Write("Art/Square.svg", R"(<svg width="100" height="100"><rect width="100" height="100" fill="#0a0"/></svg>)");
    for (int i = 0; i < 12; i++) MakeSprite("Square", {0, 0})->Object().SetLocalScale(5.2f + 0.04f * float(i));
    Row(200);
    leaf->Object().SetActive(false);
    glEnable(GL_RASTERIZER_DISCARD);
    RunFrames(60);
    glDisable(GL_RASTERIZER_DISCARD);
    auto missed = TheAtlas->Missed();
    leaf->Object().SetActive(true);
    RunFrames(1);
    EXPECT_EQ(TheAtlas->Missed(), missed);
}

// As somebody looks around in the world.
TEST_F(DrawingTest, WhatComesIntoViewIsThere) {
    auto camera = MakeCamera();
    camera->Orthographic = false;
    camera->Object().SetPosition({0, 0, -20});
    MakeSprite("Leaf", {100, 0});
    glEnable(GL_RASTERIZER_DISCARD);
    for (int i = 0; i < 150 && !LastDraw().pictures; i++) {
        RunFrames(1);
        FinishWorkers();
    }
    // It stays, though others soon need all room.
    RunFrames(40);
    constexpr int side = 500;
    for (int i = 0; i < 60; i++) TheAtlas->Add(side, side, std::vector<std::uint8_t>(side * side * 4).data());
    auto missed = TheAtlas->Missed();
    camera->Object().SetPosition({100, 0, -20});
    RunFrames(1);
    glDisable(GL_RASTERIZER_DISCARD);
    EXPECT_EQ(LastDraw().drawCalls, 1);
    EXPECT_EQ(TheAtlas->Missed(), missed);
}

// As when a phone takes the graphics chip away from an app that rests.
TEST_F(DrawingTest, PicturesComeBackAfterTheChipWasLost) {
    auto camera = MakeCamera();
    camera->Target = RenderTexture::Make(64, 64);
    MakeSprite("Leaf", {0, 0});
    // There is no mask that it could show in.
    MakeSprite("Tile", {0, 0})->Masking = MaskMode::Inside;
    // Nobody shows this one any more when the chip comes back.
    auto drop = MakeSprite("Drop", {0, 0});
    RunFrames(2);
    drop->Object().SetActive(false);
    auto seen = [&] {
        RunFrames(2);
        camera->DrawOnce();
        return camera->Target->ReadPixels();
    };
    auto before = seen();
    Window->Close();
    Window->Open("Test");
    EXPECT_EQ(seen(), before);
}

// Two materials in turns cost two draw calls as long as nothing lies over anything else. Where it does, the order holds.
TEST_F(DrawingTest, WhatLiesApartIsDrawnTogether) {
    Write("Shaders/Night.shader", "vec4 Paint() { return vec4(0.0, 0.0, 1.0, 1.0) * Picture(Uv).a; }");
    MakeCamera();
    auto night = Material::Make("Night");
    std::vector<Ref<Sprite>> tiles;
    for (int i = 0; i < 10; i++) {
        tiles.push_back(MakeSprite("Tile", {float(i) - 4.5f, 0}));
        if (i % 2) tiles.back()->SetSharedMaterial(night);
    }
    RunFrames(3);
    EXPECT_EQ(LastDraw().drawCalls, 2);
    auto colors = [&] {
        std::string found;
        auto row = Row(360);
        for (int i = 0; i < 10; i++) found += Near(row[std::size_t(640 + (i - 5) * 100 + 50)], blue) ? 'b' : 'w';
        return found;
    };
    EXPECT_EQ(colors(), "wbwbwbwbwb");
    // Each covers the place of the one before it, too.
    for (auto& tile : tiles) tile->Size = {2.9f, 0.6f};
    EXPECT_EQ(colors(), "bwbwbwbwbb");
    EXPECT_EQ(LastDraw().drawCalls, 10);
}

TEST_F(DrawingTest, WhatASolidPictureHidesIsNotDrawn) {
    MakeCamera();
    MakeSprite("Disc", {0, 0});
    auto wall = MakeSprite("Tile", {0, 0}, "Default", 1);
    auto triangles = [&](float width, float alpha) {
        wall->Size = {width, 7.2f};
        wall->SetAlpha(alpha);
        RunFrames(10);
        return LastDraw().triangles;
    };
    EXPECT_EQ(triangles(12.8f, 1), 2);
    constexpr int disc = 6;
    EXPECT_EQ(triangles(12.8f, 0.9f), 2 + disc) << "the disc shines through";
    EXPECT_EQ(triangles(12.7f, 1), 2 + disc);
}

namespace {
// Claims to be solid and shows next to nothing, so that what isn't drawn behind it leaves a hole.
class Hole : public Renderer {
public:
    Bounds WorldBounds() const override { return {Object().Position(), {4, 4, 0}}; }
    void Paint(Painter& painter) override {
        auto corner = [&](float x, float y) { return Corner(Object().ToWorld({x, y}), 0, 0); };
        Vertex corners[] = {corner(-2, -2), corner(2, -2), corner(2, 2), corner(-2, 2)};
        painter.Hide(_material.get(), corners);
        painter.Quad(_material.get(), nullptr, {corner(0, 0), corner(0.1f, 0), corner(0.1f, 0.1f), corner(0, 0.1f)});
    }
};
const Register<Hole> hole("Hole");
}

// Neither what its own camera has painted before it, nor what cameras before that one have. What comes later shows.
TEST_F(DrawingTest, WhatASolidPartHidesIsNotDrawn) {
    auto first = MakeCamera(), second = MakeCamera();
    first->Background = blue;
    second->Depth = 1;
    second->Clear = CameraClear::Depth;
    first->Mask = 1;
    second->Mask = 2;
    auto add = [&](float x, int layer, int order) {
        auto tile = MakeSprite("Tile", {x, 0}, "Default", order);
        tile->Object().SetLayer(layer);
        return tile;
    };
    add(-1, 0, 0);
    add(0, 1, 0);
    add(1, 1, 2);
    auto hole = Make("Hole")->Add<Hole>();
    hole->SetSortingOrder(1);
    hole->Object().SetLayer(1);
    struct {
        const char* what;
        std::function<void()> change;
        bool hides;
    } cases[] = {{"solid", [] {}, true},
                 {"half clear", [&] { hole->SetAlpha(0.5f); }, false},
                 {"light",
                  [&] {
                      hole->SetTint({});
                      hole->SetSharedMaterial(Material::Make("Piece", Blend::Add));
                  },
                  false},
                 {"of another shape than its picture", [&] { hole->SetSharedMaterial(Material::Make("Blur")); }, false},
                 {"turned",
                  [&] {
                      hole->SetSharedMaterial(nullptr);
                      hole->Object().SetLocalAngles({0, 0, 45});
                  },
                  false}};
    for (auto& [what, change, hides] : cases) {
        change();
        auto row = Row(340);
        EXPECT_EQ(row[540] == blue, hides) << what << ", before the camera";
        EXPECT_EQ(row[640] == blue, hides) << what << ", before it";
        EXPECT_NE(row[740], blue) << what << ", after it";
    }
}

TEST_F(DrawingTest, CamerasDrawIntoTextures) {
    MakeCamera()->Mask = 1;
    auto photographer = Make("Photographer")->Add<Camera>();
    // The camera draws only on demand.
    photographer->SetEnabled(false);
    photographer->Mask = 2;
    photographer->Size = 1;
    photographer->Background = {0, 0, 0, 0};
    photographer->Target = RenderTexture::Make(64, 64);
    Write(
        "Art/Flag.svg",
        R"(<svg width="200" height="200"><rect width="200" height="100" fill="#f00"/><rect y="100" width="100" height="100" fill="#00f"/></svg>)");
    MakeSprite("Flag", {0, 0, 5})->Object().SetLayer(1);
    // It draws the picture, though no frame has shown it yet.
    photographer->DrawOnce();

    auto pixels = photographer->Target->ReadPixels();
    auto at = [&](int x, int y) {
        return std::vector<int>(&pixels[std::size_t(y * 64 + x) * 4], &pixels[std::size_t(y * 64 + x) * 4] + 4);
    };
    EXPECT_EQ(at(10, 10), (std::vector<int>{255, 0, 0, 255}));
    EXPECT_EQ(at(10, 50), (std::vector<int>{0, 0, 255, 255}));
    EXPECT_EQ(at(50, 50), (std::vector<int>{0, 0, 0, 0}));

    auto photo = Make("Photo")->Add<Sprite>();
    photo->SetImage(Picture::From(photographer->Target));
    photo->Object().SetLocalScale(4);
    EXPECT_TRUE(Near(PixelAt(600, 300), red));
    EXPECT_TRUE(Near(PixelAt(600, 420), blue));
    photographer->Target->Free();
    EXPECT_TRUE(Near(PixelAt(600, 300), {0.4f, 0.65f, 0.6f, 1}));
}

TEST_F(DrawingTest, FadesReachAllThatAnObjectDraws) {
    auto parent = MakeSprite("Disc", {0, 0}), child = MakeSprite("Drop", {0, 0});
    child->Object().SetParent(&parent->Object());
    Fade(&parent->Object(), 0, 0.5f);
    RunSeconds(0.25f);
    EXPECT_NEAR(child->Alpha(), 0.5f, 0.05f);
    Recolor(child, red, 0.5f);
    RunSeconds(0.6f);
    EXPECT_EQ(parent->Alpha(), 0);
    EXPECT_EQ(child->Tint(), red);
}

// The same seeded scene, headless and drawn: cameras call their hooks either way, and pictures that come late change
// nothing.
TEST_F(DrawingTest, DrawnAndHeadlessRunsLogTheSame) {
    auto run = [&](bool drawn) {
        ResetEngine();
        Files->SetFolders(folder, folder + "_kept", folder + "_temporary");
        EXPECT_EQ(drawn && Window->Open("Test"), drawn);
        Time->SetStepped(true);
        Random->Seed(7);
        LogLines lines;
        auto camera = MakeCamera();
        camera->BeforeDraw.Register(Nobody, [](Camera& camera) {
            Log->Info("before " + ToText(camera.WorldToScreen({1, 1}).x));
        });
        camera->AfterDraw.Register(Nobody, [](Camera&) { Log->Info("after at " + ToText(Time->GameTime())); });
        auto disc = MakeSprite("Disc", {0, 0});
        for (int i = 0; i < 20; i++) {
            Move(&disc->Object(), {float(Random->Range(-3, 3)), 0, 0}, 0.1f).Then(disc, [=] {
                Log->Info("at " + ToText(disc->Object().Position().x));
            });
            disc->SetImage(Resources->Load<Picture>(i % 2 ? "Art/Drop" : "Art/Leaf"));
            RunFrame(0.02f);
        }
        return lines.Take();
    };
    auto headless = run(false);
    EXPECT_GT(headless.size(), 40u);
    EXPECT_EQ(run(true), headless);
}

// The screen takes another shape while the game runs.
TEST_F(DrawingTest, TheScreenMayChange) {
    auto camera = MakeCamera();
    MakeSprite("Tile", {0, 0});
    int told = 0;
    Screen->SizeChanged.Register(Nobody, [&] { told++; });
    for (auto [width, height] : {std::pair(2340, 1080), std::pair(800, 600)}) {
        Screen->SetSize(width, height);
        RunFrames(2);
        EXPECT_EQ(camera->PixelSize(), (Vector2{float(width), float(height)}));
        auto row = Row(height / 2);
        EXPECT_EQ(int(row.size()), width);
        EXPECT_TRUE(Near(row[std::size_t(width / 2)], white));
        EXPECT_TRUE(Near(row[std::size_t(width - 1)], {0.4f, 0.65f, 0.6f, 1}));
    }
    EXPECT_EQ(told, 2);
}

// One camera draws a mask into a texture, and all materials read it: as fog over a world is made.
TEST_F(DrawingTest, AMaskThatACameraDrewIsSeenByAllMaterials) {
    Write("Shaders/Ground.shader", R"(
uniform sampler2D _Mask;
vec4 Paint() {
    vec4 color = texture(_Mask, World.xy / 7.2 + 0.5);
#ifdef INVERTED
    color.rgb = 1.0 - color.rgb;
#endif
    return vec4(color.rgb, 1.0);
})");
    MakeCamera()->Mask = 1;
    auto drawer = MakeCamera();
    drawer->Mask = 2;
    drawer->Depth = -1;
    drawer->Background = {0, 0, 1, 1};
    auto mask = drawer->Target = RenderTexture::Make(100, 100);
    auto poster = Make("Poster")->Add<Poster>();
    poster->Object().SetLayer(1);
    poster->SetTint(red);
    auto ground = MakeSprite("Tile", {});
    ground->Size = {7, 7};
    ground->SetSharedMaterial(Material::Make("Ground"));
    GlobalValues->SetTexture("_Mask", mask);
    auto colors = [&] {
        auto row = Row(360);
        return std::pair(row[640], row[400]);
    };
    EXPECT_EQ(colors(), std::pair(red, blue));
    GlobalValues->SetKeyword("INVERTED", true);
    EXPECT_EQ(colors(), std::pair(Color{0, 1, 1, 1}, Color{1, 1, 0, 1}));
    GlobalValues->SetKeyword("INVERTED", false);
    mask = drawer->Target = nullptr;
    drawer->SetEnabled(false);
    // Nobody holds the texture any more.
    EXPECT_EQ(colors(), std::pair(white, white));
}

// Whatever was drawn last: a mask leaves colours switched off.
TEST_F(DrawingTest, TexturesAreClearedAfterAMask) {
    Instantiate(Template::Read(R"({"Canvas": {}, "children": [
        {"UIRect": {"Size": [200, 200]}, "Image": {"Picture": "Art/Disc"}, "UIMask": {"ByShape": true}, "children": [{"UIRect": {}, "Image": {}}]}]})",
                               "Menu.template"));
    auto sheet = RenderTexture::Make(4, 4);
    EXPECT_EQ(sheet->ReadPixels(), std::vector<std::uint8_t>(4 * 4 * 4));
    RunFrames(2);
    sheet->Clear(white);
    EXPECT_EQ(sheet->ReadPixels(), std::vector<std::uint8_t>(4 * 4 * 4, 255));
}

// A texture that cameras drew into gives back all of its memory, whether it is freed by hand or let go.
TEST_F(DrawingTest, TexturesLeaveNothingBehind) {
    auto camera = MakeCamera();
    auto buffers = [] {
        int count = 0;
        for (GLuint id = 1; id < 100; id++) count += glIsFramebuffer(id) + glIsRenderbuffer(id) + glIsTexture(id);
        return count;
    };
    int before = -1;
    for (bool byHand : {false, true, false}) {
        camera->Target = RenderTexture::Make(64, 64);
        camera->DrawOnce();
        if (byHand) camera->Target->Free();
        camera->Target = nullptr;
        if (before < 0) before = buffers();
        EXPECT_EQ(buffers(), before);
    }
}

// What is painted without a texture shows the material's own, or the part of it that offset and scale choose.
TEST_F(DrawingTest, MaterialsBringTheirTexture) {
    MakeCamera();
    auto poster = Make("Poster")->Add<Poster>();
    EXPECT_TRUE(Near(PixelAt(640, 360), white));
    // The upper row is red, the lower one white and blue.
    auto flag = Texture::FromPixels(2, 2, {255, 0, 0, 255, 255, 0, 0, 255, 255, 255, 255, 255, 0, 0, 255, 255});
    flag->Filter = TextureFilter::Point;
    poster->OwnMaterial().SetTexture("_MainTex", flag);
    EXPECT_TRUE(Near(PixelAt(600, 300), red));
    EXPECT_TRUE(Near(PixelAt(600, 420), white));
    EXPECT_TRUE(Near(PixelAt(700, 420), blue));
    poster->OwnMaterial().SetTextureOffset("_MainTex", {0.5f, 0});
    poster->OwnMaterial().SetTextureScale("_MainTex", {0.5f, 0.5f});
    EXPECT_TRUE(Near(PixelAt(600, 300), blue));

    // It moves a texture that the renderer brings itself, too, but not a picture that lies beside others.
    poster->Object().SetActive(false);
    auto view = MakeSprite("Tile", {});
    view->SetSharedMaterial(poster->SharedMaterial());
    EXPECT_TRUE(Near(PixelAt(620, 350), white));
    view->SetImage(Picture::From(flag));
    view->Size = {2, 2};
    EXPECT_TRUE(Near(PixelAt(600, 300), blue));
}
