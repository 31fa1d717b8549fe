/*
 * Checks how materials are read from files, shared between renderers and turned into the values
 * that a shader reads. The files are written into the content folder by the tests themselves.
 * Where painted values matter, a renderer paints straight into a DrawList and the test reads the
 * vertices, so no window is opened. Values set on a renderer stay apart from the material, and
 * several tests rest on that difference.
 */
#include "engine/render/draw_list.h"
#include "engine/render/material.h"
#include "engine/render/renderer.h"
#include "engine/scene/template.h"
#include "engine/ui/image.h"
#include "tests/engine/scene/content_folder.h"
#include <set>

using namespace engine;

namespace {
using MaterialTest = ContentFolderTest;
}

TEST_F(MaterialTest, IsReadFromAFile) {
    // The uniforms declare which properties a material may set. One of them carries a precision
    // and a comment, which must not hide its name.
    Write("Shaders/Clouds.shader", "uniform vec4 _Color1;\nuniform highp float _Blend; // from 0 to 1\nuniform "
                                   "sampler2D _AltTex;\nvec4 Paint() { return Tint; }");
    // The size and the wrapping of the texture come from this file, as the checks for 20 and
    // Repeat show.
    Write("Art/Sky.svg", R"(<svg width="20" height="10" data-wrap="repeat"/>)");
    // Here the texture is an object with a scale; the faulty material below uses the short form, a
    // bare path.
    Write("Art/Clouds.material", R"({"shader": "Clouds", "blend": "Add", "keywords": ["SOFT"],
        "values": {"_Color1": [0.5, 1, 0, 1], "_Blend": 0.25},
        "textures": {"_AltTex": {"texture": "Art/Sky", "scale": [4, 2]}}})");
    auto clouds = Resources->Load<Material>("Art/Clouds");
    ASSERT_TRUE(clouds);
    EXPECT_EQ(clouds->Name(), "Clouds");
    EXPECT_EQ(clouds->Blending(), Blend::Add);
    EXPECT_EQ(clouds->ColorOf("_Color1"), (Color{0.5f, 1, 0, 1}));
    EXPECT_EQ(clouds->Float("_Blend"), 0.25f);
    EXPECT_EQ(clouds->TextureOf("_AltTex")->Width(), 20);
    EXPECT_EQ(clouds->TextureOf("_AltTex")->Wrap, TextureWrap::Repeat);
    EXPECT_EQ(clouds->TextureScale("_AltTex"), (Vector2{4, 2}));
    EXPECT_TRUE(clouds->Keyword("SOFT"));
    EXPECT_TRUE(clouds->Has("_Blend"));
    EXPECT_FALSE(clouds->Has("_Alpha"));
    EXPECT_EQ(Logged(), "");

    // Each mistake stands on a line of its own, so that the numbers 2, 3 and 4 in the log can be
    // told apart.
    Write("Art/Odd.material", "{\"shader\": \"Clouds\",\n\"blend\": \"Glow\",\n\"values\": {\"_Color2\": "
                              "1},\n\"textures\": {\"_AltTex\": \"Art/Se\"}}");
    Files->SetFolders(folder + "/.", folder + "_kept", folder + "_temporary");
    // Mistakes are logged, but the material still loads.
    EXPECT_TRUE(Resources->Load<Material>("Art/Odd"));
    EXPECT_EQ(Logged(), "content/Art/Odd.material:2: there is no blending 'Glow'\n"
                        "content/Art/Odd.material:3: the shader Clouds has no property '_Color2'\n"
                        "content/Art/Odd.material:4: there is no .svg .png .jpg file 'Art/Se'\n");
}

// A renderer's own copy changes no other, and its own values need no copy.
TEST_F(MaterialTest, IsSharedUntilARendererWantsItsOwn) {
    auto piece = Material::Make("Piece");
    piece->SetFloat("_Alpha", 1);
    auto first = Make("first")->Add<Sprite>(), second = Make("second")->Add<Sprite>();
    first->SetSharedMaterial(piece);
    second->SetSharedMaterial(piece);
    // A value of the renderer must leave the pointer to the material alone, or the two sprites
    // would stop sharing it.
    first->SetValue("Flash", 0.5f);
    EXPECT_EQ(first->SharedMaterial(), second->SharedMaterial());
    EXPECT_EQ(first->Value("Flash"), 0.5f);
    EXPECT_EQ(second->Value("Flash"), 0);

    // The pointer is weak so that the test itself doesn't keep the material alive, which would
    // spoil the last check.
    std::weak_ptr<Material> own = first->SharedMaterial();
    // This is where the sprite gets a copy: its alpha becomes 0.5, while the second sprite still
    // reads 1 from the original.
    first->OwnMaterial().SetFloat("_Alpha", 0.5f);
    own = first->SharedMaterial();
    // Asking again gives the same copy, not a copy of the copy.
    EXPECT_EQ(&first->OwnMaterial(), own.lock().get());
    EXPECT_EQ(own.lock()->Name(), "Piece (Instance)");
    EXPECT_EQ(second->SharedMaterial()->Float("_Alpha"), 1);

    // Copies start with the look of the original, not with a hold on it.
    auto copy = Copy(&first->Object())->Find<Sprite>();
    // If the copied sprite still shared the material, this would turn the 0.5 of the first one
    // into 0.
    copy->OwnMaterial().SetFloat("_Alpha", 0);
    EXPECT_EQ(first->SharedMaterial()->Float("_Alpha"), 0.5f);
    Destroy(&first->Object());
    Destroy(&copy->Object());
    RunFrames(1);
    EXPECT_TRUE(own.expired());
}

// A pooled piece changes its material again and again. Each reads the values that it knows by name, wherever its shader
// has them.
TEST_F(MaterialTest, OwnValuesOutliveAMaterial) {
    // The order of the own values decides their slots: Ice has Frost in slot 0 and Flash in slot
    // 1, while Piece reads Flash from slot 2.
    Write("Shaders/Ice.shader", "own float Frost;\nown float Flash;\nvec4 Paint() { return Tint; }");
    auto piece = Material::Make("Piece"), ice = Material::Make("Ice");
    auto sprite =
        Instantiate(Template::Read(R"({"Sprite": {"Values": {"Flash": 0.5}}})", "Piece.template"))->Find<Sprite>();
    sprite->SetImage(Picture::From(Texture::FromPixels(1, 1, {0, 0, 0, 0})));
    // The value is set before there is a material that knows it.
    sprite->SetValue("Frost", 0.25f);
    // Paints the sprite with the material and returns the four values of its fourth corner. The at
    // call throws if fewer corners were painted.
    auto painted = [&](std::shared_ptr<Material> material) {
        sprite->SetSharedMaterial(std::move(material));
        DrawList list;
        list.Begin(nullptr, {}, {0, 0, 9, 9});
        sprite->Paint(list);
        auto& values = list.vertices.at(3).values;
        return std::vector<float>(values, values + 4);
    };
    // Piece doesn't know Frost, so the 0.25 shows up nowhere.
    EXPECT_EQ(painted(piece), (std::vector<float>{0, 0, 0.5f, 0}));
    EXPECT_EQ(painted(ice), (std::vector<float>{0.25f, 0.5f, 0, 0}));
    // Without a material no value has a slot, but the sprite must remember them for the next one.
    EXPECT_EQ(painted(nullptr), (std::vector<float>{0, 0, 0, 0}));
    // Set while no material is there, and seen in slot 2 as soon as Piece is back.
    sprite->SetValue("Flash", 1);
    EXPECT_EQ(painted(piece), (std::vector<float>{0, 0, 1, 0}));
    EXPECT_EQ(sprite->Value("Frost"), 0.25f);
}

// What sticks to a picture moves with it, from the place that the renderer names.
TEST_F(MaterialTest, AShaderLearnsThePlaceInAPicture) {
    // Here Frost takes slot 0, PlaceX slot 1 and PlaceY slot 2.
    Write("Shaders/Mud.shader",
          "own float Frost;\nown float PlaceX;\nown float PlaceY;\nvec4 Paint() { return Tint; }");
    auto picture = Picture::From(Texture::FromPixels(1, 1, {0, 0, 0, 0}), {0, 0, 400, 200});
    auto sprite = SceneObject::Make("Paw")->Add<Sprite>();
    sprite->SetImage(picture);
    // A stretched picture has the same places as before.
    auto image = SceneObject::Make("Portrait")->Add<Image>();
    image->SetPicture(picture);
    image->Object().Find<UIRect>()->SetSize({60, 90});
    for (Renderer* each : {static_cast<Renderer*>(sprite.Get()), static_cast<Renderer*>(image.Get())}) {
        // The picture of 400 by 200 pixels reaches 2 units to each side and 1 up and down. Around
        // a PlaceX of 10 and a PlaceY of 0 that gives 8 and 12, -1 and 1. Neither the position nor
        // the size of 60 by 90 enters.
        each->SetValue("PlaceX", 10);
        each->SetSharedMaterial(Material::Make("Mud"));
        each->Object().SetPosition({50, 50});
        DrawList list;
        list.Begin(nullptr, {}, {0, 0, 9, 9});
        each->Paint(list);
        // A set, so it doesn't matter in which order the corners come or whether triangles repeat
        // them.
        std::set<std::vector<float>> corners;
        for (auto& corner : list.vertices) corners.emplace(corner.values, corner.values + 4);
        EXPECT_EQ(corners, (std::set<std::vector<float>>{{0, 8, -1, 0}, {0, 8, 1, 0}, {0, 12, -1, 0}, {0, 12, 1, 0}}));
    }
}

TEST_F(MaterialTest, GlobalTexturesAreHeldWeakly) {
    auto material = Material::Make("Sprite");
    auto texture = Texture::FromPixels(1, 1, {255, 0, 0, 255}), other = Texture::FromPixels(1, 1, {0, 0, 0, 0});
    GlobalValues->SetTexture("_Fog", texture);
    material->SetTexture("_Fog", other);
    EXPECT_EQ(GlobalValues->TextureOf("_Fog"), texture);
    // These were the test's own holds. The global texture goes with its one, while the material
    // keeps the other alive.
    texture = other = nullptr;
    EXPECT_FALSE(GlobalValues->TextureOf("_Fog"));
    EXPECT_TRUE(material->TextureOf("_Fog"));
    EXPECT_FALSE(Texture::FromPixels(2, 2, {1, 2, 3}));
}
