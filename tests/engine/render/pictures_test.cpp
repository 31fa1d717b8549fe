#include "engine/platform/app.h"
#include "engine/render/atlas.h"
#include "engine/render/chip/graphics.h"
#include "engine/render/draw_ahead.h"
#include "engine/render/drawable.h"
#include "engine/render/mesh.h"
#include "tests/engine/render/drawn.h"
#include "tests/support/allocations.h"

using namespace engine;

namespace {

// Triangles of its own, as meshes have them.
class Pyramid : public Renderer {
public:
    bool HidesByDepth() const override { return true; }
    Bounds WorldBounds() const override { return {Object().Position(), {3, 3, 3}}; }
    void Paint(Painter& painter) override {
        Vertex corners[5];
        constexpr Vector3 places[] = {{-1, -1, -1}, {1, -1, -1}, {1, -1, 1}, {-1, -1, 1}, {0, 1, 0}};
        constexpr std::uint32_t colors[] = {0xff4045ee, 0xffe8932f, 0xff3cb84f, 0xff16c9fb, 0xffffffff};
        for (int i = 0; i < 5; i++) corners[i] = {Object().ToWorld(places[i]), 0, 0, colors[i]};
        constexpr std::uint16_t indices[] = {0, 1, 4, 1, 2, 4, 2, 3, 4, 3, 0, 4, 0, 1, 2, 0, 2, 3};
        painter.Triangles(_material.get(), nullptr, corners, indices);
    }
};
const Register<Pyramid> pyramid("Pyramid");

// A window of its own into a canvas: a round shape, and an upright rectangle inside it.
class Porthole : public Component, public Drawable {
public:
    std::optional<DrawPlace> Place() const override { return DrawPlace{}; }
    void Paint(Painter& painter) override {
        auto& disc = *Image;
        float size = 200;
        auto on = painter.Prepare(disc, size / disc.Size().x);
        if (!on.texture) return;
        auto quad = [&](float x, float y, float width, float height, std::uint32_t color, bool textured) {
            painter.Quad(nullptr, textured ? on.texture : nullptr,
                         {{{x, y}, on.left, on.bottom, color},
                          {{x + width, y}, on.right, on.bottom, color},
                          {{x + width, y + height}, on.right, on.top, color},
                          {{x, y + height}, on.left, on.top, color}});
        };
        painter.BeginMask();
        quad(1040, 40, size, size, 0xffffffff, true);
        painter.EndMask();
        quad(1000, 0, 280, 280, 0xff5c4430, false);
        painter.BeginMask();
        quad(1060, 100, 160, 80, 0xffffffff, false);
        painter.EndMask();
        quad(1040, 40, size, size, 0xffffffff, true);
        painter.PopMask();
        quad(1130, 0, 20, 280, 0xff16c9fb, false);
        painter.PopMask();
        quad(1260, 0, 20, 280, 0xff16c9fb, false);
    }
    std::shared_ptr<Picture> Image;
};
const Register<Porthole> porthole("Porthole");

using PicturesTest = DrawnTest;

}

// Every layer over the one before it, whatever the order in the tree; groups, orders and distances inside one layer.
TEST_F(PicturesTest, Layers) {
    MakeCamera();
    const char* pictures[] = {"Disc", "Drop", "Leaf"};
    for (int i = 11; i >= 0; i--) MakeSprite(pictures[i % 3], {-5.5f + float(i) * 0.45f, 2.6f}, Layers->SortingName(i));

    // Sorted by order, the first lies on top.
    for (int i = 0; i < 3; i++) MakeSprite(pictures[i], {0.9f + float(i) * 0.4f, 2.6f}, "GamePiece", -i);
    // Sorted by distance, the first lies on top.
    for (int i = 0; i < 3; i++) MakeSprite(pictures[i], {2.9f + float(i) * 0.4f, 2.6f, float(i)});
    // Sorted by place in the tree, the last lies on top.
    for (int i = 0; i < 3; i++) MakeSprite(pictures[i], {4.9f + float(i) * 0.4f, 2.6f});

    // Two groups: what lies in the front one is over all of the other, whatever its own layer.
    auto back = Make("back"), front = Make("front");
    back->Add<SortingGroup>();
    front->Add<SortingGroup>()->SortingOrder = 1;
    for (int i = 0; i < 3; i++) MakeSprite("Disc", {-5.5f + float(i) * 0.6f, 1}, "UI", i)->Object().SetParent(back);
    for (int i = 0; i < 3; i++)
        MakeSprite("Drop", {-5.2f + float(i) * 0.6f, 0.7f}, "Default", -i)->Object().SetParent(front);

    // A nine-part panel at three sizes, flips, a turn, fading, sizes.
    Vector2 sizes[] = {{0.96f, 0.96f}, {2.4f, 0.96f}, {1.2f, 1.8f}, {0.5f, 0.5f}};
    for (int i = 0; i < 4; i++) MakeSprite("Panel", {-1.8f + float(i) * 2, 0.8f})->Size = sizes[i];
    for (int i = 0; i < 4; i++) {
        auto leaf = MakeSprite("Leaf", {-5.5f + float(i) * 1.1f, -1});
        leaf->FlipX = i & 1;
        leaf->FlipY = i & 2;
    }
    for (int i = 0; i < 5; i++) {
        auto drop = MakeSprite("Drop", {-0.8f + float(i) * 1.2f, -1});
        drop->Object().SetLocalAngles({0, 0, float(i) * 36});
        drop->SetAlpha(1 - float(i) * 0.2f);
    }
    for (int i = 0; i < 6; i++)
        MakeSprite("Disc", {-5.5f + float(i) * (0.4f + 0.16f * float(i)), -2.6f})
            ->Object()
            .SetLocalScale(0.2f + 0.3f * float(i));
    // The tiles stand side by side without a seam.
    for (int i = 0; i < 6; i++) MakeSprite("Tile", {3 + float(i) * 0.32f, -2.6f})->Object().SetLocalScale(0.5f);
    ExpectPicture("Layers");
}

TEST_F(PicturesTest, Looks) {
    Write("Shaders/Stripes.shader", R"(
uniform vec4 _Color1;
uniform float _Width;
uniform vec4 _Glow;
vec4 Paint() {
    vec4 color = Picture(Uv) * Tint;
    if (fract(World.x / _Width) < 0.5) color.rgb = _Color1.rgb * color.a;
#ifdef GLOW
    color += _Glow * color.a;
#endif
    return color;
})");
    Write("Art/Stripes.material",
          R"({"shader": "Stripes", "keywords": ["GLOW"], "values": {"_Color1": [1, 1, 1, 1], "_Width": 0.2}})");
    MakeCamera();
    // Pieces of one shared material, each with values of its own.
    auto piece = Material::Make("Piece");
    struct Look {
        const char* value;
        float amount;
    };
    Look looks[] = {{"Saturation", 0},    {"Saturation", -1}, {"Saturation", 0.5f}, {"Brightness", -0.4f},
                    {"Brightness", 0.4f}, {"Flash", 0.5f},    {"Flash", 1}};
    for (int i = 0; i < 7; i++) {
        auto sprite = MakeSprite(i % 2 ? "Drop" : "Disc", {-5.8f + float(i) * 1.1f, 2.9f});
        sprite->SetSharedMaterial(piece);
        sprite->SetValue(looks[i].value, looks[i].amount);
    }
    // Ways to blend, over two grounds.
    auto ground = MakeSprite("Tile", {3.4f, 2.9f}, "Background");
    ground->Size = {2.2f, 0.6f};
    ground->SetTint({0.5f, 0.3f, 0.5f, 1});
    for (int i = 0; i < 4; i++)
        MakeSprite("Leaf", {2.4f + float(i), 2.9f}, "GamePiece")->SetSharedMaterial(Material::Make("Sprite", Blend(i)));

    // A shader of the game's own, with a property, a keyword and a global value.
    GlobalValues->SetColor("_Glow", {0.3f, 0, 0, 0});
    auto stripes = Resources->Load<Material>("Art/Stripes");
    for (int i = 0; i < 3; i++) MakeSprite("Drop", {-5.8f + float(i) * 1.1f, 1.6f})->SetSharedMaterial(stripes);
    FindObjects("Drop").back()->Find<Sprite>()->OwnMaterial().SetKeyword("GLOW", false);

    // Sprite masks: a disc that shows one sprite inside, cuts another, and leaves the third alone; a second one that
    // reaches other orders only.
    auto mask = Make("mask", {})->Add<SpriteMask>();
    mask->Image = Resources->Load<Picture>("Art/Disc");
    mask->Object().SetPosition({-1.5f, 0.9f});
    mask->Object().SetLocalScale(1.5f);
    mask->ToOrder = 9;
    MaskMode modes[] = {MaskMode::Inside, MaskMode::Outside, MaskMode::None};
    for (int i = 0; i < 3; i++) {
        auto sprite = MakeSprite("Panel", {-1.5f + (i == 2 ? 1.8f : 0), 0.9f}, "GamePiece", i);
        sprite->Size = {i == 1 ? 2.f : 1.4f, i == 1 ? 0.5f : 1.8f};
        sprite->Masking = modes[i];
        sprite->SetTint(i == 1 ? Color{1, 0.6f, 0.2f, 1} : Color());
    }
    auto high = Make("high", {})->Add<SpriteMask>();
    high->Image = Resources->Load<Picture>("Art/Leaf");
    high->Object().SetPosition({2.6f, 0.9f});
    high->FromOrder = 10;
    auto leaf = MakeSprite("Tile", {2.6f, 0.9f}, "GamePiece", 10);
    leaf->Size = {2, 2};
    leaf->Masking = MaskMode::Inside;

    // Solid things in perspective, before a ground of sprites; they hide each other by depth.
    auto world = Make("World")->Add<Camera>();
    world->Object().SetPosition({0, 102, -6});
    world->Object().SetLocalAngles({15, 0, 0});
    world->Orthographic = false;
    world->FieldOfView = 50;
    world->Viewport = {0, 0, 0.6f, 0.5f};
    world->Background = {0.2f, 0.3f, 0.35f, 1};
    world->Depth = 1;
    for (int i = 0; i < 3; i++) {
        auto solid = Make("solid")->Add<Pyramid>();
        solid->Object().SetPosition({float(i) * 0.9f - 1, 100, float(2 - i)});
        solid->Object().SetLocalAngles({0, float(i) * 30, 0});
        MakeSprite("Leaf", {float(i) * 2 - 2.5f, 99, float(i)}, "Default", -1)->Object().SetLocalAngles({90, 0, 0});
    }

    auto window = Make("window")->Add<Porthole>();
    window->Image = Resources->Load<Picture>("Art/Disc");
    // The window decides whether it is drawn.
    MakeSprite("Disc", {0, 0})->Object().SetParent(window->Object());
    ExpectPicture("Looks");
}

// Rays of light may cross the whole screen and far more. Drawn as large as that they would fill a phone's memory.
TEST_F(PicturesTest, WhatIsMuchLargerThanTheScreenIsDrawnCoarser) {
    MakeCamera();
    auto panel = Resources->Load<Picture>("Art/Panel");
    constexpr float hugeScale = 200;
    TheAtlas->Exact = true;
    TheAtlas->Prepare(*panel, hugeScale);
    TheAtlas->FinishWork();
    auto drawn = TheAtlas->Prepare(*panel, hugeScale);
    TheAtlas->Exact = false;
    ASSERT_TRUE(drawn.texture);
    int width = drawn.texture->Width(), height = drawn.texture->Height();
    EXPECT_LE(width * height, 5 * 1280 * 720);
    EXPECT_NEAR(float(width) / float(height), panel->Size().x / panel->Size().y, 0.01f);
}

// A picture file that is a texture of its own, such as mist, is large. A worker draws it as soon as it was asked for.
TEST_F(PicturesTest, NoFrameWaitsForATextureThatWasAskedForBefore) {
    MakeCamera();
    auto mist = Make("mist")->Add<MeshView>();
    mist->OwnMesh().Positions = {{-1, -1}, {1, -1}, {0, 1}};
    mist->OwnMesh().Triangles = {{0, 1, 2}};
    mist->Image = Resources->Load<Texture>("Art/Panel");
    RunFrames(1);
    EXPECT_EQ(LastDraw().newTextures, 1);
    EXPECT_EQ(TheGraphics->awaited, 0);
}

// What is drawn ahead can be more than one frame has time for.
TEST_F(PicturesTest, ManyLargePicturesComeInSeveralFrames) {
    MakeCamera();
    auto panel = Resources->Load<Picture>("Art/Panel");
    std::vector<WantedPicture> wanted;
    for (float width : {900.f, 920.f, 940.f, 960.f, 980.f, 1000.f})
        wanted.push_back({panel.get(), width / panel->Size().x});
    auto ahead = TheAtlas->DrawAhead(wanted, {panel});
    int frames = 0, pictures = 0;
    while (!ahead->Done() && frames < 10) {
        RunFrames(1);
        frames++;
        pictures += LastDraw().pictures;
        EXPECT_LT(LastDraw().pictures, 4);
    }
    EXPECT_TRUE(ahead->Done());
    EXPECT_EQ(pictures, 6);
}

// Whichever frame was the last one.
TEST_F(PicturesTest, WhatIsDrawnAheadTakesNoRoomAsleep) {
    MakeCamera();
    auto panel = Resources->Load<Picture>("Art/Panel");
    auto ahead = TheAtlas->DrawAhead({{panel.get(), 1}}, {panel});
    constexpr int sleeps = 10;
    int pictures = 0;
    for (int frames = 0; frames < sleeps * 11; frames++) {
        if (frames % 11 == 0) {
            App->SetPaused(true);
            App->SetPaused(false);
        }
        RunFrames(1);
        pictures += LastDraw().pictures;
    }
    EXPECT_EQ(pictures, sleeps) << "each time it is drawn again";
}

// Each tree of a wood has a size of its own. On a phone, a drawing for each takes 200 MB.
TEST_F(PicturesTest, AWoodIsDrawnAheadInOneSize) {
    MakeCamera();
    auto wood = Make("wood");
    for (int i = 0; i < 20; i++) {
        auto tree = MakeSprite("Leaf", {});
        tree->Object().SetParent(wood);
        tree->Object().SetLocalScale(0.5f + 0.03f * float(i));
    }
    wood->SetActive(false);
    auto ahead = DrawAhead({Template::From(wood)});
    int pictures = 0;
    for (int frames = 0; !ahead->Done() && frames < 10; frames++) {
        RunFrames(1);
        pictures += LastDraw().pictures;
    }
    EXPECT_EQ(pictures, 1);
}

// A film comes nearer to a tree of 700 pixels by a pixel in some frames.
TEST_F(PicturesTest, WhatGrowsSlowlyIsNotDrawnForEachPixel) {
    MakeCamera();
    auto tree = MakeSprite("Leaf", {});
    int pictures = 0;
    for (float scale : {9.f, 5.f})
        for (int i = 0; i < 300; i++) {
            tree->Object().SetLocalScale(scale + float(i) / 600);
            RunFrames(1);
            if (scale < 6) pictures += LastDraw().pictures;
        }
    EXPECT_LT(pictures, 6);
}

TEST_F(PicturesTest, NoFrameWaitsForAPictureThatFindsNoMemory) {
    MakeCamera();
    auto panel = Resources->Load<Picture>("Art/Panel");
    Logged();
    allocations::Limit(500'000);
    auto ahead = TheAtlas->DrawAhead({{panel.get(), 1000 / panel->Size().x}}, {panel});
    TheAtlas->FinishWork();
    allocations::Limit();
    EXPECT_TRUE(ahead->Done());
    EXPECT_EQ(Logged(), "The picture 'Art/Panel' can't be drawn\n");
}
