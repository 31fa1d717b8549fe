/*
 * Casts rays through small scenes and compares what they hit, and how far away, with values worked
 * out by hand or by a slower search. The fixture turns the list of hits into one line of text and
 * holds the single nearest hit against it, so one expected string covers order, distance and both
 * calls. The later tests ask more directly: on a mesh that changes after its first hit, on a tree
 * of triangles without a scene, and under a count of allocations. No frame runs in between, so
 * each change to a scene has to show in the very next ray.
 */
#include "engine/base/random.h"
#include "engine/geometry/triangle_tree.h"
#include "engine/physics/colliders.h"
#include "engine/render/mesh.h"
#include "engine/scene/template.h"
#include "tests/engine/scene/content_folder.h"
#include "tests/support/allocations.h"

using namespace engine;

namespace {

class CollidersTest : public ContentFolderTest {
protected:
    // What a ray hits, as "Near 2, Far 5".
    static std::string Along(Vector3 from, Vector3 direction, float length = Endless, LayerMask mask = AllLayers) {
        std::vector<RayHit> hits;
        ListHits({from, direction}, hits, length, mask);
        std::string text;
        for (auto& hit : hits) {
            text += (text.empty() ? "" : ", ") + hit.collider->Object().Name() + " " + ShortNumber(hit.distance);
            // This holds for directions of length 1, as in the cases here. The zero direction has
            // no hits to check.
            EXPECT_LT(Distance(hit.point, from + direction * hit.distance), 1e-4f);
        }
        // The short way to the nearest hit has to agree with the head of the sorted list, and give
        // nothing where the list is empty.
        auto first = FirstHit({from, direction}, length, mask);
        EXPECT_EQ(first ? first->collider : nullptr, hits.empty() ? nullptr : hits[0].collider);
        return text;
    }
    // Two digits are kept, so the side of Ball met at x 0.9, at 8 - √(1 - 0.81) = 7.564, reads
    // "7.6", and 15.5 reads "16".
    static std::string ShortNumber(float number) {
        char text[16];
        std::snprintf(text, sizeof text, "%.2g", double(number));
        return text;
    }
};

TEST_F(CollidersTest, ARayHitsWhatIsInItsWayTheNearestFirst) {
    Write("Layers.json", R"({"objectLayers": ["Default", "World"], "sortingLayers": ["Default"]})");
    // One of its triangles lacks a corner.
    Write("Sail.record", R"({"Mesh": {"Positions": [[0, 0], [0, 1], [1, 0]], "Triangles": [[0, 1, 2, 0, 1, 7]]}})");
    // The four objects at z 2 would come first in each line if they were hit: a box shrunk to a
    // point, one shrunk to a line, a disabled sphere and a mesh collider without a mesh. Card is
    // flat in one direction only and still counts. Box is turned, so its long side lies along x
    // and its offset brings it to z 3.5 to 4.5.
    auto scene = Instantiate(Template::Read(R"({
        "name": "Scene",
        "children": [
            {"name": "Ball", "position": [0, 0, 8], "scale": [1, 2, 1], "SphereCollider": {"Radius": 0.5}},
            {"name": "Card", "position": [0, 0, 3], "scale": [2, 2, 0], "BoxCollider": {}},
            {"name": "Box", "position": [0, 0, 5], "angles": [0, 90, 0], "BoxCollider": {"Size": [1, 1, 4], "Offset": [1, 0, 0]}},
            {"name": "Sail", "position": [0, -1, 9], "layer": "World", "scale": 2,
             "MeshCollider": {"Mesh": "Sail"}},
            {"name": "Around", "SphereCollider": {"Radius": 1}},
            {"name": "Gone", "position": [0, 0, 2], "scale": 0, "BoxCollider": {}},
            {"name": "Thin", "position": [0, 0, 2], "scale": [1, 0, 0], "BoxCollider": {}},
            {"name": "Off", "position": [0, 0, 2], "SphereCollider": {"enabled": false}},
            {"name": "Shapeless", "position": [0, 0, 2], "MeshCollider": {}}
        ]
    })",
                                            "Scene.template"));
    Vector3 ahead(0, 0, 1);
    struct Case {
        Vector3 from, direction;
        const char* hits;
    };
    // At x 0.9 the ray still meets Sail, whose slanted edge passes x 1 at this height; at 1.5 only
    // Box is wide enough. Seen from z 20, the far side of Ball and Sail both lie at z 9, and Ball
    // is expected first. Around is met only from there, as the rays from the origin start within
    // it.
    for (auto [from, direction, hits] :
         std::initializer_list<Case>{{{0, 0, 0}, ahead, "Card 3, Box 3.5, Ball 7, Sail 9"},
                                     {{0.9f, 0, 0}, ahead, "Card 3, Box 3.5, Ball 7.6, Sail 9"},
                                     {{1.5f, 0, 0}, ahead, "Box 3.5"},
                                     {{0, 0, 20}, -ahead, "Ball 11, Sail 11, Box 16, Card 17, Around 19"},
                                     // Neither what it starts in nor what lies behind it.
                                     {{0, 0, 8}, ahead, "Sail 1"},
                                     {{0, 5, 8}, {0, -1, 0}, "Ball 4"},
                                     {{0, 0, 0}, {}, ""}})
        EXPECT_EQ(Along(from, direction), hits) << from.x << " " << from.z;
    // Ball, 7 away, lies beyond the length of 5.
    EXPECT_EQ(Along({}, ahead, 5), "Card 3, Box 3.5");
    EXPECT_EQ(Along({}, ahead, 100, MaskOf({"World"})), "Sail 9");
    // Rays have to pass over a destroyed and an inactive object at once, before the next frame.
    Destroy(scene->Child("Card"));
    scene->Child("Box")->SetActive(false);
    EXPECT_EQ(Along({}, ahead), "Ball 7, Sail 9");
    // A sphere stays round under an uneven scale and takes the largest: 0.5 times 2 is a radius of
    // 1, so the bounds measure 2 each way.
    EXPECT_EQ(scene->Child("Ball")->Find<Collider>()->WorldBounds(), (Bounds{{0, 0, 8}, {2, 2, 2}}));
    // The missing corner, the scales of zero and the collider without a mesh are passed over
    // without a word in the log.
    EXPECT_EQ(Logged(), "");
}

// Painting and walking on a mesh need to know where on it they are.
TEST_F(CollidersTest, AMeshTellsItsTextureCoordinateAlsoAfterAChange) {
    auto object = SceneObject::Make("Floor");
    auto view = object->Add<MeshView>();
    // The collider is given no mesh, so what it hits is the one that the view beside it shows.
    object->Add<MeshCollider>();
    object->SetPosition({10, 0, 0});
    object->SetLocalScale({4, 1, 2});
    auto& mesh = view->OwnMesh();
    mesh.Positions = {{0, 0, 0}, {0, 0, 1}, {1, 0, 1}, {1, 0, 0}};
    mesh.Uvs = {{0, 0}, {0, 1}, {1, 1}, {1, 0}};
    mesh.Triangles = {{0, 1, 2, 0, 2, 3}};
    // In the mesh's own space this is x (13 - 10) / 4 = 0.75 and z 0.5 / 2 = 0.25, in the second
    // triangle. The texture coordinates equal x and z there.
    auto hit = FirstHit({{13, 5, 0.5f}, {0, -1, 0}});
    ASSERT_TRUE(hit);
    EXPECT_NEAR(hit->uv.x, 0.75f, 1e-5f);
    EXPECT_NEAR(hit->uv.y, 0.25f, 1e-5f);
    // Nothing tells the collider of the change. A tree kept from the first ray would still answer
    // 5 instead of 5 - 3 = 2.
    for (auto& place : view->OwnMesh().Positions) place.y = 3;
    EXPECT_FLOAT_EQ(FirstHit({{13, 5, 0.5f}, {0, -1, 0}})->distance, 2);
}

// The tree finds what a look at each triangle finds, and no ray slips through a closed surface.
TEST_F(CollidersTest, ATreeOfTrianglesMissesNone) {
    constexpr int side = 40;
    std::vector<Vector3> positions;
    std::vector<std::vector<int>> triangles(1);
    for (int z = 0; z <= side; z++)
        for (int x = 0; x <= side; x++) {
            positions.push_back({float(x), 6 * Noise(float(x) / 7, float(z) / 7), float(z)});
            // The first row and column only add corners; a square needs a neighbour on both sides.
            if (!x || !z) continue;
            // With 41 corners in a row, x 1 and z 1 give corner 42 and before 1, and so the
            // triangles 0, 41, 42 and 0, 42, 1.
            int corner = z * (side + 1) + x, before = corner - side - 1;
            for (int each : {before - 1, corner - 1, corner, before - 1, corner, before}) triangles[0].push_back(each);
        }
    TriangleTree tree(positions, triangles);
    RandomSource chance;
    // A fixed seed gives the same rays in every run.
    chance.Seed(5);
    auto draw = [&](float low, float high) { return chance.Range(low, high); };
    for (int i = 0; i < 300; i++) {
        Vector3 from(draw(-5, 45), draw(8, 30), draw(-5, 45));
        // Half of them meet a corner exactly.
        Vector3 aim = positions[std::size_t(draw(0, float(positions.size() - 1)))];
        if (i % 2) aim += Vector3(draw(0, 0.9f), 0, draw(0, 0.9f));
        Ray ray{from, Normalized(aim - from)};
        // 1000 lies far beyond the field and stands for no hit. The loop hands the same nearest to
        // a tree for each single triangle, so Find may only replace it by something nearer.
        TriangleTree::Hit nearest{1000, {}, {}}, found = nearest;
        for (std::size_t at = 0; at < triangles[0].size(); at += 3) {
            std::vector<std::vector<int>> one{{triangles[0][at], triangles[0][at + 1], triangles[0][at + 2]}};
            TriangleTree(positions, one).Find(ray, nearest);
        }
        bool isHit = tree.Find(ray, found);
        EXPECT_EQ(isHit, nearest.distance < 1000);
        EXPECT_NEAR(found.distance, nearest.distance, 1e-4f);
        // Six triangles meet in an inner corner, and rounding must not let a ray pass between
        // them. On the rim, or with a shifted aim, a miss is allowed.
        bool isInside = i % 2 == 0 && aim.x > 0 && aim.z > 0 && aim.x < side && aim.z < side;
        EXPECT_TRUE(isHit || !isInside) << aim.x << " " << aim.z;
    }
}

TEST_F(CollidersTest, RaysAllocateNothing) {
    for (int i = 0; i < 50; i++) {
        auto object = SceneObject::Make("Ball");
        object->SetPosition({float(i % 5), 0, float(i)});
        object->Add<SphereCollider>();
    }
    std::vector<RayHit> hits;
    Ray ray{{0, 0, -5}, {0, 0, 1}};
    // The first call may make the vector grow. Each later one has to reuse its room and replace
    // its contents, since adding to them would allocate again.
    ListHits(ray, hits);
    // Every fifth ball stands at x 0, and 50 / 5 are 10. The next column is one unit aside and
    // must not be hit.
    EXPECT_EQ(hits.size(), 10u);
    auto before = allocations::Count();
    for (int i = 0; i < 100; i++) {
        ListHits(ray, hits);
        FirstHit(ray);
    }
    EXPECT_EQ(allocations::Count(), before);
}
}
