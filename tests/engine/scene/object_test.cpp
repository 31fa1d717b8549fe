/*
 * Tests how scene objects and their components are found, how children are ordered, what a new
 * parent does to a pose, how tweens move objects, and how one use of a pooled object is told from
 * the next. Searches answer in the order of creation, whatever was renamed or tagged later.
 * Positions worked out by hand are compared through ExpectNear, which allows for rounding;
 * EXPECT_EQ on vectors asks for exact values.
 */
#include "engine/scene/build.h"
#include "engine/scene/spawn.h"
#include "engine/scene/tweens.h"
#include "tests/engine/scene/probe.h"
#include <cmath>
#include <unordered_set>

using namespace engine;

namespace {

// An interface that is no owner itself.
class Tickable {
public:
    virtual ~Tickable() = default;
    int ticks = 7;
};
// Tickable is the second base, so its part has another address than the Component part. A search
// must convert the pointer, and ticks reading 7 shows that it did.
class Clockwork : public Probe, public Tickable {};
const Register<Clockwork> clockwork("Clockwork");

class Objects : public SceneTest {};

void ExpectNear(Vector3 a, Vector3 b, const char* what) {
    EXPECT_LT(Length(a - b), 1e-4f) << what << ": " << a.x << " " << a.y << " " << a.z << " not " << b.x << " " << b.y
                                    << " " << b.z;
}

TEST_F(Objects, AreFoundOverAllScenes) {
    auto a = Make("A"), second = Make("A"), b = Make("B", second), deep = Make("C", b);
    auto slash = Make("A/B");
    EXPECT_EQ(FindObject("A"), a);
    // An exact name comes first.
    EXPECT_EQ(FindObject("A/B"), slash);
    Destroy(slash);
    // The destroyed object is skipped though no frame has run since, so the name is now read as a
    // path. The first A has no child B, and the search goes on to the second.
    EXPECT_EQ(FindObject("A/B"), b);
    EXPECT_EQ(FindObject("A/B/C"), deep);
    EXPECT_EQ(FindObject("B/C"), deep);
    // A path names direct children step by step, so A/C fails with B in between. It need not begin
    // at a root, as B/C shows.
    EXPECT_FALSE(FindObject("A/C") || FindObject("") || FindObject("/"));
    b->SetActive(false);
    EXPECT_FALSE(FindObject("C"));
    EXPECT_EQ(FindObject("C", Hidden::Include), deep);
    a->SetName("Z");
    second->SetName("Y");
    // It is renamed last, but was made before the next one.
    deep->SetName("A");
    auto newest = Make("A");
    EXPECT_EQ(FindObjects("A", Hidden::Include), (std::vector{deep, newest}));
    second->SetTag("tile");
    a->SetTag("tile");
    EXPECT_EQ(FindTagged("tile"), (std::vector{a, second}));
    a->SetTag("");
    EXPECT_EQ(FindTagged("tile"), std::vector{second});

    // Many names, some of them equal, still in the order in which they were made.
    std::vector<Ref<SceneObject>> sevens;
    for (int i = 0; i < 5000; i++)
        if (auto made = Make("n" + std::to_string(i % 1000)); i % 1000 == 7) sevens.push_back(made);
    EXPECT_EQ(FindObjects("n7"), sevens);
}

TEST_F(Objects, ComponentsAreFoundByBaseClassAndInterface) {
    auto top = Make("top"), left = Make("left", top), right = Make("right", top), deep = Make("deep", left);
    auto plain = left->Add<Probe>();
    auto clock = deep->Add<Clockwork>();
    auto hidden = right->Add<Clockwork>();
    right->SetActive(false);
    Ref<Tickable> tickable = top->FindBelow<Tickable>();
    ASSERT_TRUE(tickable);
    EXPECT_EQ(tickable->ticks, 7);
    // The compiler turns the Clockwork pointer into a Tickable pointer before it compares the two.
    EXPECT_EQ(tickable.Get(), clock.Get());
    EXPECT_EQ(top->FindInChildren<Probe>(), plain);
    // Only direct children count here: deep is a grandchild, and right is hidden.
    EXPECT_FALSE(top->FindInChildren<Tickable>());
    EXPECT_EQ(top->FindInChildren<Clockwork>(Hidden::Include), hidden);
    EXPECT_EQ(top->FindAllBelow<Probe>().size(), 2u);
    EXPECT_EQ(top->FindAllBelow<Probe>(Self::Include, Hidden::Include).size(), 3u);
    EXPECT_EQ(left->FindBelow<Probe>(Self::Skip), clock);
    EXPECT_EQ(deep->FindAbove<Probe>(Self::Skip), plain);
    EXPECT_EQ(deep->FindAbove<Probe>(), clock);
    EXPECT_FALSE(top->Find<Probe>() || top->FindAbove<Component>());
    EXPECT_EQ(FindComponent<Tickable>(), tickable);
    EXPECT_EQ(FindComponents<Tickable>(Hidden::Include).size(), 2u);
    EXPECT_EQ(FindComponent<Component>(), plain);
    Destroy(deep);
    RunFrame(0.01f);
    // A handle to the interface ends together with the component behind it, once a frame has
    // carried out the Destroy.
    EXPECT_FALSE(tickable);
}

TEST_F(Objects, ChildrenHaveAnOrderAndNeverACircle) {
    auto top = Make("top");
    auto a = Make("a", top), b = Make("b", top);
    Make("c", top);
    auto d = Make("d", top);
    // Names are one letter long, so the length of the text so far is the index of the next child.
    auto order = [&] {
        std::string names;
        for (auto& child : top->Children()) {
            EXPECT_EQ(child->SiblingIndex(), int(names.size()));
            EXPECT_EQ(top->Child(int(names.size())), child);
            names += child->Name();
        }
        return names;
    };
    a->SetSiblingIndex(99);
    EXPECT_EQ(order(), "bcda");
    a->SetSiblingIndex(1);
    EXPECT_EQ(order(), "bacd");
    // It is no longer counted, though it is still there.
    Destroy(b);
    d->SetSiblingIndex(0);
    EXPECT_EQ(order(), "dac");
    // Without a new parent it keeps its place.
    a->SetParent(top);
    EXPECT_EQ(order(), "dac");
    EXPECT_FALSE(top->Child(3) || top->Child(-1));
    // Neither call may take effect: a is a child of top, and nothing can be its own parent.
    top->SetParent(a);
    top->SetParent(top);
    EXPECT_FALSE(top->Parent());
    a->SetParent(nullptr);
    EXPECT_EQ(order(), "dc");
    auto twin = Make("c", top);
    auto inner = Make("x", twin);
    // It is found though the first c has no x.
    EXPECT_EQ(top->Child("c/x"), inner);
}

TEST_F(Objects, ANewParentKeepsWhatItIsAskedTo) {
    auto parent = Make("parent"), middle = Make("middle", parent), child = Make("child");
    parent->SetPosition({1, 2, 3});
    parent->SetAngles({0, 0, 90});
    parent->SetLocalScale({2, 4, 1});
    middle->SetLocalAngles({10, 20, 30});
    for (Keep keep : {Keep::WorldPose, Keep::LocalValues, Keep::WorldScale}) {
        child->SetParent(nullptr, Keep::LocalValues);
        child->SetPosition({5, 6, 7});
        child->SetAngles({0, 0, 90});
        child->SetLocalScale({1, 2, 3});
        child->SetParent(parent, keep);
        const char* what = keep == Keep::WorldPose     ? "world pose"
                           : keep == Keep::LocalValues ? "local values"
                                                       : "world scale";
        if (keep == Keep::LocalValues) {
            ExpectNear(child->LocalPosition(), {5, 6, 7}, what);
            ExpectNear(child->LocalScale(), {1, 2, 3}, what);
            // (5, 6, 7) scaled by (2, 4, 1) is (10, 24, 7). The quarter turn makes it (-24, 10,
            // 7), and the parent's place (1, 2, 3) is added.
            ExpectNear(child->Position(), {1 - 24, 2 + 10, 10}, what);
            // After a quarter turn, its x axis lies along the parent's y axis.
            ExpectNear(child->WorldScale(), {4, 4, 3}, what);
            ExpectNear(child->Angles(), {0, 0, 180}, what);
        } else {
            ExpectNear(child->WorldScale(), {1, 2, 3}, what);
            // Keep::WorldPose leaves the child where it was, while Keep::WorldScale puts it at the
            // parent's origin.
            ExpectNear(child->Position(), keep == Keep::WorldPose ? Vector3{5, 6, 7} : parent->Position(), what);
            ExpectNear(child->Angles(), {0, 0, 90}, what);
        }
    }
    child->SetParent(middle);
    child->SetPosition({-1, -2, -3});
    child->SetAngles({30, 40, 50});
    ExpectNear(child->Position(), {-1, -2, -3}, "deep position");
    ExpectNear(child->Angles(), {30, 40, 50}, "deep angles");
    ExpectNear(child->ToLocal(child->ToWorld({1, 2, 3})), {1, 2, 3}, "there and back");
    // What was read before follows a move.
    parent->SetPosition({2, 2, 3});
    ExpectNear(child->Position(), {0, -2, -3}, "after the parent moved");

    SceneObject* aside = build::Object("aside", nullptr);
    SceneObject* part = build::Object("part", aside);
    part->SetLocalPosition({1, 0, 0});
    ExpectNear(part->Position(), {1, 0, 0}, "aside");
    build::Enter(*aside, parent);
    // The position read above, without a parent, no longer holds. (1, 0, 0) is scaled to (2, 0,
    // 0), turned to (0, 2, 0) and moved by (2, 2, 3).
    ExpectNear(part->Position(), {2, 4, 3}, "in the scene");
}

TEST_F(Objects, ZeroScalesNeverYieldNaN) {
    // Going from world to local values means dividing by the parent's scale, which is zero on at
    // least one axis in each case. The zero quaternion set below has no length to normalize by.
    for (Vector3 scale : {Vector3{0, 0, 0}, {0, 1, 1}, {1, 0, 1}, {2, 2, 0}}) {
        auto parent = Make("parent"), child = Make("child");
        parent->SetAngles({10, 20, 30});
        parent->SetPosition({1, 1, 1});
        parent->SetLocalScale(scale);
        child->SetPosition({3, 2, 1});
        child->SetParent(parent);
        child->SetPosition({3, 2, 1});
        child->SetRotation({0, 0, 0, 0});
        for (Vector3 v : {child->Position(), child->LocalPosition(), child->WorldScale(), child->LocalScale(),
                          child->Angles(), child->ToLocal({4, 4, 4})})
            EXPECT_TRUE(std::isfinite(v.x) && std::isfinite(v.y) && std::isfinite(v.z));
        // When a window opens, all is in place.
        parent->SetLocalScale(1);
        // Where the other axes are 1, growing to 1 gives back the place that was set. With (2, 2,
        // 0), x and y were halved to fit the parent, so the child ends up elsewhere and is
        // compared only with itself.
        Vector3 place = scale == Vector3{2, 2, 0} ? child->Position() : Vector3{3, 2, 1};
        ExpectNear(child->Position(), place, "grown");
        child->SetParent(nullptr);
    }
}

TEST_F(Objects, AnglesAreReadBackAsSet) {
    auto object = Make("o");
    // Angles come back as the triple that was set, brought into the range from 0 up to 360. 120
    // about x stays 120, though the same rotation could be read as another triple. -1e-9 plus 360
    // would round to 360 in a float, so that case must give 0.
    struct {
        Vector3 set, read;
    } cases[] = {{{0, 0, -90}, {0, 0, 270}},
                 {{120, 10, 20}, {120, 10, 20}},
                 {{360, 720, 0}, {0, 0, 0}},
                 {{0, 0, -1e-9f}, {0, 0, 0}}};
    for (auto& [set, read] : cases) {
        object->SetLocalAngles(set);
        EXPECT_EQ(object->LocalAngles(), read);
        // Goes under an unturned parent in one round and out again in the next; the angles must
        // survive both.
        object->SetParent(object->Parent() ? nullptr : Make("not turned"));
        EXPECT_EQ(object->LocalAngles(), read);
    }
}

TEST_F(Objects, TweensMoveThem) {
    auto parent = Make("parent"), object = Make("o", parent);
    parent->SetPosition({10, 0, 0});
    object->SetLocalAngles({0, 0, 350});
    // The target is in world space. With the parent at x = 10 it is (2, 2, 0) locally, so x and y
    // are 1 half way.
    Move(object, {12, 2, 0}, 1);
    // It was created later and so has the last word on z.
    MoveLocalZ(object, 5, 1);
    ScaleX(object, 3, 1);
    TurnLocalZ(object, 10, 1);
    RunSeconds(0.5f);
    ExpectNear(object->LocalPosition(), {1, 1, 2.5f}, "half way");
    ExpectNear(object->LocalScale(), {2, 1, 1}, "half grown");
    // It turns the shorter way.
    EXPECT_LT(std::abs(DeltaAngle(object->LocalAngles().z, 0)), 0.01f);
    RunSeconds(0.55f);
    EXPECT_EQ(object->LocalPosition(), Vector3(2, 2, 5));
    EXPECT_EQ(object->LocalAngles(), Vector3(0, 0, 10));

    object->SetLocalAngles({0, 0, 0});
    float turned = 0, last = 0;
    TurnAround(object, {0, 0, 1}, 720, 1);
    for (int i = 0; i < 61; i++) {
        RunFrames(1);
        // The object turns about 12 degrees a frame, so the signed shorter difference is the real
        // turn. The sum can count both rounds, though the angle itself starts over at 360.
        turned += DeltaAngle(last, object->Angles().z);
        last = object->Angles().z;
    }
    EXPECT_NEAR(turned, 720, 0.1f);
}

TEST_F(Objects, ASpawnRefMeansOneUseOfAPooledObject) {
    auto probe = Probed("p");
    SpawnRef<Probe> use = probe, copy = use;
    SpawnRef<SceneObject> object = &probe->Object();
    EXPECT_TRUE(use && object && use == copy);
    // It also works as a handle to a base class.
    EXPECT_EQ(Ref<Component>(use), Ref<Component>(probe));
    std::unordered_set<SpawnRef<Probe>> uses{use, copy};
    EXPECT_EQ(uses.size(), 1u);
    // Begins a new use of the same object: the spawn handles end, while the plain Ref goes on.
    probe->Object().RaiseSpawnNumber();
    EXPECT_FALSE(use || object || Ref<Probe>(use));
    EXPECT_THROW(use->Poke(), std::logic_error);
    EXPECT_TRUE(use == copy && probe);
    EXPECT_TRUE(SpawnRef<Probe>(probe) != use);
    // Equality and hash do not change when a use ends, so the set still finds its old entry. probe
    // converts to a handle of the new use, which is not in the set.
    EXPECT_TRUE(uses.contains(use) && !uses.contains(probe));
}
}
