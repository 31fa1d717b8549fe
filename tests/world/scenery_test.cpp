/*
 * Checks the parts that dress the land and its texts: ground shadows, bobbing objects, merged
 * meshes, particle attractors, and the outline and gradient of letters. No world is started; a
 * case builds its own SceneObjects, fills the component's fields and reads positions, colours or
 * counts back. The text effects need no frames, as they work directly on the vertices that Letter
 * makes up.
 */
#include "effects/blob_shadow.h"
#include "engine/base/clock.h"
#include "engine/render/mesh.h"
#include "engine/render/particles.h"
#include "engine/render/text/label.h"
#include "tests/engine/platform/folders.h"
#include "tests/support/allocations.h"
#include "tests/support/source_dir.h"
#include "ui/widgets/text_components.h"
#include "world/scenery/oscillate_objects.h"
#include "world/scenery_mesh_combiner.h"

namespace {
class SceneryTest : public FolderTest {
protected:
    SceneryTest() { engine::Files->SetFolders(SourceDir("/content"), testing::TempDir() + "kept", testing::TempDir()); }
};

TEST_F(SceneryTest, AShadowShrinksAsItsOwnerRises) {
    auto figure = SceneObject::Make("Figure"), body = figure->AddChild("Body");
    // The figure is off while the shadow gets its Attachment, so the component first wakes with
    // the field already set.
    figure->SetActive(false);
    auto shadow = figure->Add<BlobShadow>();
    shadow->Attachment = body;
    figure->SetActive(true);
    engine::RunFrames(1);
    auto shown = body->Child("ShadowRoot")->Child(0)->Child(0);
    // The size is 1 - height / 3, held between 0 and 1, so 1.5 gives 0.5. The first entry spells
    // out std::pair because bare braces name no type.
    for (auto [height, size] : {std::pair(0.f, 1.f), {1.5f, 0.5f}, {3.f, 0.f}, {-1.f, 1.f}}) {
        body->SetPosition({0, height, 0});
        engine::RunFrames(2);
        EXPECT_FLOAT_EQ(shown->LocalScale().x, size) << height;
        EXPECT_NEAR(shown->Position().y, 0, 1e-5f);
    }
    // The shadow hangs below the moving body, and here it is looked at after each single frame: a
    // correction that came one frame late would show as 0.1.
    for (int i = 0; i < 10; i++) {
        body->SetPosition({0, 0.1f * float(i), 0});
        engine::RunFrames(1);
        EXPECT_NEAR(shown->Position().y, 0, 1e-5f) << "it stays on the ground at an even pace, too";
    }
    shadow->UseWorldHeight = true;
    shadow->WorldHeight = -2;
    engine::RunFrames(1);
    EXPECT_NEAR(shown->Position().y, -2, 1e-5f);
}

TEST_F(SceneryTest, ASlowCasterKeepsItsShadow) {
    auto root = SceneObject::Make("Root"), caster = SceneObject::Make("Caster"), shadow = root->AddChild("Shadow");
    auto control = root->Add<BlobShadowController>();
    control->BlobShadow = shadow;
    control->ShadowCaster = caster;
    control->ShadowSprite = shadow->Add<engine::Sprite>();
    control->LightDirection = BlobShadowController::Direction::Y;
    engine::RunFrames(2);
    for (int i = 1; i <= 100; i++) {
        caster->SetPosition({0.005f * float(i), 0.25f, 0});
        engine::RunFrames(1);
    }
    // Steps of 0.005 must add up, even if one alone is too small to matter. The tolerance lets the
    // shadow trail by two steps, 0.01, and no more. The height of 0.25 takes the same amount off
    // the scale.
    EXPECT_NEAR(shadow->Position().x, 0.5f, 0.011f);
    EXPECT_EQ(shadow->Position().y, 0);
    EXPECT_FLOAT_EQ(shadow->LocalScale().x, 0.75f);
    caster->SetActive(false);
    engine::RunFrames(1);
    EXPECT_FALSE(control->ShadowSprite->Enabled());
}

TEST_F(SceneryTest, ThingsBobOneAfterAnother) {
    auto root = SceneObject::Make("Root"), first = root->AddChild("First"), second = root->AddChild("Second");
    second->SetLocalPosition({5, 0, 0});
    auto wave = root->Add<OscillateObjects>();
    wave->ObjectTransforms = {first, nullptr, second};
    wave->Amplitude = 1;
    engine::RunFrames(2);
    double phase = engine::Time->GameTime() * 2 * double(engine::Pi);
    // One full swing takes a second: at 0.25 the phase is pi / 2 and z is at the amplitude. The
    // null entry is passed over, and second, at index 2, runs just 0.1 radians ahead.
    EXPECT_NEAR(first->LocalPosition().z, float(std::sin(phase)), 1e-4f);
    EXPECT_NEAR(second->LocalPosition().z, float(std::sin(phase + 0.1)), 1e-4f);
    EXPECT_EQ(second->LocalPosition().x, 5);
    wave->StopOscillation();
    float rest = first->LocalPosition().z;
    engine::RunFrames(5);
    EXPECT_EQ(first->LocalPosition().z, rest);
}

TEST_F(SceneryTest, SceneryBecomesAMeshForEachMaterial) {
    auto material = std::make_shared<engine::Material>(), other = std::make_shared<engine::Material>();
    auto triangle = std::make_shared<engine::Mesh>();
    triangle->Positions = {{0, 0}, {1, 0}, {0, 1}};
    triangle->Triangles = {{0, 1, 2}};
    auto root = SceneObject::Make("Mill");
    root->SetPosition({3, 0, 0});
    root->AddChild("Smoke_Effects");
    auto scenery = root->AddChild("Wheel");
    for (int i = 0; i < 3; i++) {
        auto mesh = scenery->AddChild("Part")->Add<engine::MeshView>();
        mesh->SharedMesh = triangle;
        // The first part alone gets other, and the merged meshes come in the order in which the
        // materials are met. So merged[1] holds the two parts with material, 2 * 3 = 6 corners.
        mesh->SetSharedMaterial(i ? material : other);
    }
    auto combiner = root->Add<SceneryMeshCombiner>();
    for (int i = 0; i < 2; i++) combiner->Combine();
    combiner->ShowAnimatedMesh(false);
    engine::RunFrames(1);
    EXPECT_FALSE(scenery->Active());
    auto merged = root->Child("Mill_rtcmb")->FindAllBelow<engine::MeshView>();
    ASSERT_EQ(merged.size(), 2u);
    EXPECT_EQ(merged[1]->SharedMesh->Positions.size(), 6u);
    // The triangle's centre at 0.5 plus the root's 3 gives 3.5, so the root's place must count
    // exactly once.
    EXPECT_NEAR(merged[0]->WorldBounds().center.x, 3.5f, 1e-4f);
    // Smoke_Effects, Wheel and Mill_rtcmb: combining twice must not leave a second merged child.
    EXPECT_EQ(root->ChildCount(), 3);
    combiner->ShowAnimatedMesh(true);
    EXPECT_TRUE(scenery->Active());
}

TEST_F(SceneryTest, FiftyAttractorsAndShadowsAllocateNothing) {
    auto startup = R"({"TestSceneStartup": {}})", figure = R"({
        "BlobShadow": {"Attachment": "Body"},
        "OscillateObjects": {"ObjectTransforms": ["Body"], "Y": true, "Z": false},
        "children": [
            {"name": "Body"},
            {
                "name": "Way",
                "Emitter": {"Images": ["Pictures/Effects/Star"], "Looping": true, "Rate": 20, "Life": 0.5},
                "ParticleGravitateToPoint2D": {"DestPoint": [6, 2, -1]}
            },
            {
                "name": "Spiral",
                "Emitter": {"Images": ["Pictures/Effects/Star"], "Looping": true, "Rate": 20, "Life": 0.5},
                "ParticleSpiral": {"DestinationTransform": "../Body"}
            },
            {
                "name": "ToTheCorner",
                "Emitter": {"Images": ["Pictures/Effects/Star"], "Looping": true, "Rate": 20, "Life": 0.5},
                "ParticleGravitateToPoint": {}
            }
        ]
    })";
    engine::Instantiate(Template::Read(R"({"tag": "MainCamera", "Camera": {}})", "camera"));
    engine::Instantiate(Template::Read(startup, "startup"));
    auto from = Template::Read(figure, "figure");
    for (int i = 0; i < 50; i++) engine::Instantiate(from);
    // At 20 particles a second that live for 0.5, about 10 are alive at once in each emitter.
    // Three seconds get past that growth, so what is counted afterwards is the steady state.
    engine::RunSeconds(3);
    EXPECT_EQ(engine::FindComponents<engine::Emitter>().size(), 150u);
    auto before = allocations::Count();
    engine::RunSeconds(1);
    EXPECT_EQ(allocations::Count(), before);
}

// ---------------------------------------------------------------------- Texts

std::vector<engine::Vertex> Letter() {
    std::vector<engine::Vertex> corners(6);
    // Corners 0, 1 and 5 are at the top, and 2, 3 and 4 at the bottom. Each x is different, so a
    // corner can be told by its place.
    for (std::size_t i = 0; i < 6; i++) corners[i].position = {float(i), i < 2 || i == 5 ? 1.f : 0.f, 0};
    return corners;
}

TEST_F(SceneryTest, AnOutlineLiesBelowItsText) {
    auto outline = SceneObject::Make("Text")->Add<ThickOutline>();
    outline->glintEffect = true;
    outline->glintVertex = 5;
    outline->glintWidth = 1;
    outline->glintColor = {1, 0, 0, 1};
    auto vertices = Letter();
    outline->Change(vertices);
    // Eight shifted copies of the six corners come first and the text itself last, from 48 on, so
    // that it is drawn over them. In the first copy corner 0 moves from (0, 1) to (3, 4).
    ASSERT_EQ(vertices.size(), 54u);
    EXPECT_EQ(vertices[0].position, engine::Vector3(3, 4, 0));
    EXPECT_EQ(vertices[48].position, engine::Vector3(0, 1, 0));
    std::string tinted;
    for (std::size_t i = 48; i < 54; i++) tinted += vertices[i].color == engine::Packed({1, 0, 0, 1}) ? "x" : "-";
    // A width of 1 around corner 5 takes in 4 and, past the end, 0.
    EXPECT_EQ(tinted, "x---xx");
}

TEST_F(SceneryTest, AGradientRunsOverTheWholeText) {
    auto gradient = SceneObject::Make("Text")->Add<TextGradient>();
    auto vertices = Letter();
    gradient->Change(vertices);
    EXPECT_EQ(vertices[0].color, engine::Packed({1, 1, 1, 1}));
    EXPECT_EQ(vertices[3].color, engine::Packed({0, 0, 0, 1}));
}
}
