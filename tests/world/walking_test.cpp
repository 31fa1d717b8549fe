/*
 * Loads the Diorama scene and sends its Walker to random places, past a tree and to tapped points,
 * while it checks the ground below him, the order of painting and the answer to input. The fixture
 * loads the scene, runs a few frames and only then looks up the walker that the tests share. GoTo
 * sets a goal or refuses it, and as long as IsWalking holds, each frame brings him a step further.
 */
#include "engine/animation/animator.h"
#include "engine/input/input.h"
#include "engine/navigation/walker.h"
#include "engine/render/scene_painter.h"
#include "engine/scene/scenes.h"
#include "tests/engine/scene/content_folder.h"
#include "tests/support/source_dir.h"
#include "world/scenery/ground.h"

namespace {

// The lion of the diorama.
class WalkingTest : public ContentFolderTest {
protected:
    WalkingTest() {
        // The folders have to be set before LoadScene, which reads the scene from the content.
        engine::Files->SetFolders(SourceDir("/content"), folder + "_kept", folder + "_temporary");
        engine::LoadScene("Diorama");
        // A worker surveys the land.
        engine::RunFrames(3);
        lion = engine::FindComponent<engine::Walker>();
    }
    Vector3 Place() const { return lion->Object().Position(); }
    void Walk() {
        engine::RunUntil([&] { return !lion->IsWalking(); });
    }
    Ref<engine::Walker> lion;
};

TEST_F(WalkingTest, TheLionGoesAnywhereButIntoWaterAndThings) {
    auto ground = engine::FindComponent<Ground>();
    Vector3 well = engine::FindObject("Well")->Position();
    // A fixed seed gives the same 300 places in each run, so the counts at the end can be compared
    // with fixed numbers.
    engine::Random->Seed(3);
    int complete = 0, across = 0;
    for (int i = 0; i < 300; i++) {
        Vector3 wanted(engine::Random->Range(-20.f, 20.f), 0, engine::Random->Range(-8.f, 13.f));
        if (!lion->GoTo(wanted)) continue;
        // Places left of x = -7 lie across the broken bridge, and there a way counts when it is
        // not complete. Elsewhere it counts when it is. For x = -10 and no complete way, false !=
        // true adds 1 to across; for x = 2 and a complete way, true != false adds 1 to complete.
        bool isAcross = wanted.x < -7;
        (isAcross ? across : complete) += lion->WayComplete() != isAcross;
        while (lion->IsWalking()) {
            Vector3 before = Place();
            engine::RunFrame(0.05f);
            // A frame of 0.05 s allows the way at full Speed and a tenth more: at a Speed of 2
            // that is 0.11.
            ASSERT_LE(Distance(before, Place()), lion->Speed * 0.05f * 1.1f) << "a jump";
            ASSERT_FALSE(ground->IsWater(Place(), 0.4f));
            ASSERT_GT(Distance(Place(), well), 1.2f);
            ASSERT_NEAR(Place().y, ground->HeightAt(Place()), 0.05f);
        }
        // He is measured against Target rather than the wanted place, which he can't reach if the
        // way is not complete.
        EXPECT_LE(Distance(Place(), lion->Target()), lion->StoppingDistance);
    }
    EXPECT_GT(complete, 100);
    EXPECT_GT(across, 50) << "the bridge is broken";
    // Land that is hidden for a while comes back as it was.
    ground->Object().SetActive(false);
    EXPECT_FALSE(lion->GoTo({2, 0, 4}));
    ground->Object().SetActive(true);
    EXPECT_TRUE(lion->GoTo({2, 0, 4}));
    EXPECT_EQ(Logged(), "");
}

// Writes down that its object was painted.
class Footprint : public engine::Renderer {
public:
    // The bounds are a mere point without size, so the painter can sort only by where the object
    // stands.
    engine::Bounds WorldBounds() const override { return {Object().Position(), {}}; }
    void Paint(engine::Painter&) override { journal->Write(Object().Name()); }
};
const Register<Footprint> footprint("Footprint");

// He is painted before a tree as long as he is behind it, up to the frame in which he passes its foot.
TEST_F(WalkingTest, TheLionPassesATree) {
    auto camera = engine::Camera::Main();
    int layer = engine::Layers->Object("World");
    camera->Mask = engine::LayerMask(1) << layer;
    // The lion's mark is a child of the lion and moves with him, while the tree's has no parent
    // and stays.
    auto mark = [&](const char* name, Ref<SceneObject> parent, Vector3 place) {
        auto made = SceneObject::Make(name, parent);
        made->SetPosition(place);
        made->SetLayer(layer);
        made->Add<Footprint>();
    };
    Vector3 tree(1.5f, 0, 3);
    mark("lion", &lion->Object(), Place());
    mark("tree", {}, tree);
    engine::ScenePainter painter;
    engine::DrawList list;
    int behind = 0, before = 0;
    // The first goal lies behind the tree, whose z is 3, and the second leads past its foot to the
    // other side.
    for (float target : {1.8f, 4.5f}) {
        ASSERT_TRUE(lion->GoTo({2.8f, 0, target}));
        while (lion->IsWalking()) {
            engine::RunFrame(1.f / 60);
            // This close to the foot either order will do.
            if (std::abs(Place().z - tree.z) < 0.01f) continue;
            // What was written before is thrown away, so that the journal holds one painting only.
            journal->Take();
            list.Begin(camera.Get(), {}, {0, 0, 100, 100});
            painter.Paint(list, camera.Get());
            bool isBehind = Place().z < tree.z;
            EXPECT_EQ(journal->Take(), isBehind ? "lion, tree" : "tree, lion") << Place().z;
            (isBehind ? behind : before)++;
        }
    }
    // Both orders must have been seen in more than 30 frames, half a second each, or the test
    // would prove little.
    EXPECT_GT(std::min(behind, before), 30);
}

TEST_F(WalkingTest, TheLionGoesWhereOneTaps) {
    // Gives a place in the world as the screen coordinates that Input's Play reads as text.
    auto pointAt = [](Vector3 place) {
        Vector3 point = engine::Camera::Main()->WorldToScreen(place);
        return engine::ToText(point.x) + " " + engine::ToText(point.y);
    };
    Vector3 left(6, 0, 5), right(0.5f, 0, 6);
    left.y = engine::FindComponent<Ground>()->HeightAt(left);
    engine::Input->Play("drag " + pointAt(left) + " " + pointAt(right) + " 0.1");
    engine::RunFrames(20);
    EXPECT_FALSE(lion->IsWalking()) << "that was a drag";
    // The first tap sends him to the left, where a negative x scale mirrors him, and the second to
    // the right, where he isn't mirrored.
    for (Vector3 place : {left, right}) {
        engine::Input->Play("click " + pointAt(place));
        engine::RunFrames(30);
        EXPECT_NEAR(Distance(lion->Target(), place), 0, 0.1f);
        // He looks where he goes, and steps.
        EXPECT_EQ(lion->Object().LocalScale().x < 0, place == left);
        EXPECT_EQ(lion->Object().Find<engine::Animator>()->State(), "Walk");
        Walk();
    }
    engine::RunFrames(30);
    EXPECT_EQ(lion->Object().Find<engine::Animator>()->State(), "Idle");
}
}
