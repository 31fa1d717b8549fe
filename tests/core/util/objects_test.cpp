/*
 * Checks the helpers for scene objects: searching and walking trees, setting layers, spawning from
 * templates, playing clips, measuring bounds and loading resources. The fixture gives each test
 * the same small tree, and the tests change, hide or destroy parts of it and look at what the
 * helpers return and log. Much of it is about edges: null or destroyed references, objects that
 * vanish during a walk, names that don't exist. Files are written before they are loaded, since a
 * failed load can be remembered.
 */
#include "core/pools/persistent_resources.h"
#include "core/util/clan_utils.h"
#include "core/util/components/markers.h"
#include "core/util/display.h"
#include "core/util/ftue_resource_util.h"
#include "core/util/objects.h"
#include "core/util/spawn.h"
#include "engine/animation/animator.h"
#include "engine/input/picks.h"
#include "engine/render/mesh.h"
#include "engine/render/text/label.h"
#include "tests/engine/scene/content_folder.h"

using CGUtil::Object, engine::BoxCollider, engine::Vector3;

namespace {

// A root with the children A and B, and A1 below A.
class ObjectsTest : public ContentFolderTest {
protected:
    // A reference that is null or whose object was destroyed is written as "-".
    static std::string Names(const std::vector<Object>& objects) {
        std::string names;
        for (auto& object : objects) names += (object ? object->Name() : "-") + " ";
        return names;
    }
    // Members are initialised in this order, and each parent has to exist before its children. A
    // comes before B among the children, which the expected orders rely on.
    Object root = Make("Root"), a = Make("A", root), b = Make("B", root), a1 = Make("A1", a);
};

TEST_F(ObjectsTest, SearchesGoUpAndDown) {
    a1->SetTag("Goal");
    // This hides A1 as well, yet the searches that start from the root still find both.
    a->SetActive(false);
    EXPECT_EQ(CGUtil::FindChildRecursive(root, "A1"), a1);
    EXPECT_EQ(CGUtil::FindChildByTag(root, "Goal"), a1);
    // The object where a search starts is not a candidate itself, neither downwards nor upwards.
    EXPECT_FALSE(CGUtil::FindChildRecursive(root, "Root"));
    EXPECT_FALSE(CGUtil::FindChildRecursive({}, "A"));
    EXPECT_EQ(CGUtil::FindParentByName(a1, "Root"), root);
    EXPECT_FALSE(CGUtil::FindParentByName(a1, "A1"));
    // Without the exact match, the "1" within the child's name "A1" is enough.
    EXPECT_TRUE(CGUtil::HasPropertyAttached(a, "1", false));
    EXPECT_FALSE(CGUtil::HasPropertyAttached(a, "1", true));
    // Level by level: both children come before the grandchild.
    EXPECT_EQ(Names(CGUtil::GetAllChildrenRecursive(root)), "A B A1 ");
    EXPECT_EQ(CGUtil::FindOrCreateObject("B"), b);
    // The old A is hidden.
    EXPECT_NE(CGUtil::FindOrCreateObject("A"), a);

    auto box = root->Add<BoxCollider>();
    EXPECT_EQ(CGUtil::FindComponentInParents<BoxCollider>(a1), box);
    // The root's own collider doesn't count here, though the search among children below does take
    // it in.
    EXPECT_FALSE(CGUtil::FindComponentInParents<BoxCollider>(root));
    EXPECT_EQ(CGUtil::FindComponentOnObject<BoxCollider>("Root"), box);
    EXPECT_EQ(CGUtil::GetInterfacesInChildren<BoxCollider>(root).size(), 1u);
    EXPECT_FALSE(CGUtil::GetInterface<BoxCollider>({}));
}

TEST_F(ObjectsTest, WalksVisitEveryObjectOnceWhateverHappensToIt) {
    std::vector<Object> met;
    CGUtil::ForAllChildren(root, [&](Object each) { met.push_back(each); });
    // Deepest first, so a callback may destroy what it gets without losing children still to be
    // visited. The root is left out.
    EXPECT_EQ(Names(met), "A1 A B ");

    met.clear();
    CGUtil::ForObjectAndChildren(root, [&](Object each) {
        met.push_back(each);
        // B lies behind the walk, and A before it.
        if (each != a1) return;
        // A1 has to leave A first, or it would be destroyed along with it.
        each->SetParent(b);
        engine::Destroy(a);
    });
    // A was destroyed before its turn and is skipped. A1 now sits below B but was met already, so
    // it doesn't come again.
    EXPECT_EQ(Names(met), "A1 B Root ");

    CGUtil::DestroyChildren(root);
    // The root goes too, not just its children. It counts as destroyed at once, and a frame later
    // every reference is empty.
    EXPECT_TRUE(CGUtil::IsNullOrDestroyed(root));
    engine::RunFrames(1);
    EXPECT_EQ(Names({root, b, a1}), "- - - ");
}

TEST_F(ObjectsTest, LayersAndOrderOfWholeTrees) {
    Write("Layers.json", R"({"objectLayers": ["Default", "UI", "Board"], "sortingLayers": ["Default", "Front"]})");
    int ui = engine::Layers->Object("UI"), board = engine::Layers->Object("Board");
    a->SetLayer(ui);
    // The third argument limits the change to objects on that layer: A is on "UI" and keeps it,
    // but A1 below it is still reached.
    CGUtil::SetLayerAll(root, "Board", "Default");
    EXPECT_EQ((std::vector{root->Layer(), a->Layer(), a1->Layer()}), (std::vector{board, ui, board}));
    CGUtil::ReplaceLayerAll(root, ui, board);
    EXPECT_EQ(a->Layer(), board);
    // An unknown name is logged and changes nothing.
    CGUtil::SetLayerAll(root, "Nowhere");
    EXPECT_EQ(a->Layer(), board);
    EXPECT_EQ(Logged(), "There is no layer called Nowhere\n");

    auto sprite = a1->Add<engine::Sprite>();
    CGUtil::SetRenderOrderAll(root, "Front");
    EXPECT_EQ(sprite->SortingLayer(), "Front");
}

TEST_F(ObjectsTest, WhatIsGoneIsLeftAlone) {
    auto label = b->Add<engine::Label>();
    CGUtil::SetText(label, "5");
    EXPECT_EQ(label->Text(), "5");
    // The label goes with its object, so both references are stale from here on. The helpers have
    // to bear that, and null as well, without logging.
    engine::Destroy(b);
    CGUtil::SetText(label, "6");
    CGUtil::SetActive(label, false);
    CGUtil::SetActive(b, false);
    CGUtil::ResetTransformLocal(b);
    CGUtil::SetLayerAll(b, 0);
    CGUtil::PlayAnimScaled({}, "Idle", 1);
    EXPECT_EQ(CGUtil::GetAnimDuration({}, "Idle"), 0);
    EXPECT_EQ(Logged(), "");
}

TEST_F(ObjectsTest, SpawnsFromTemplatesOnly) {
    Write("Menus/Sub/Panel.template", R"({"position": [1, 2, 3], "BoxCollider": {}})");
    Write("Menus/Notes.txt", "");
    // A given position replaces the template's (1, 2, 3), while a spawn below a parent keeps it as
    // the local position. Both objects are named after the whole path.
    auto placed = CGUtil::SpawnFromPrefab("Menus/Sub/Panel", Vector3(4, 5, 6), {});
    auto child = CGUtil::SpawnFromPrefab("Menus/Sub/Panel", a);
    EXPECT_EQ(placed->Name(), "Menus/Sub/Panel");
    EXPECT_EQ(placed->Position(), Vector3(4, 5, 6));
    EXPECT_EQ(child->Name(), "Menus/Sub/Panel");
    EXPECT_EQ(child->Parent(), a);
    EXPECT_EQ(child->LocalPosition(), Vector3(1, 2, 3));
    EXPECT_TRUE(CGUtil::Spawn<BoxCollider>("Menus/Sub/Panel"));
    EXPECT_EQ(CGUtil::FindResourceRecursive("Menus", "Panel"),
              engine::Resources->Load<engine::Template>("Menus/Sub/Panel"));
    // The search looks in folders below the given one; a template directly inside it isn't found.
    EXPECT_EQ(CGUtil::FindResourceRecursive("Menus/Sub", "Panel"), nullptr);

    // A template without the wanted component may be spawned before that is noticed, so the number
    // of roots shows whether it was removed again.
    auto before = engine::RootObjects().size();
    // No object stays behind.
    EXPECT_FALSE(CGUtil::Spawn<engine::Label>("Menus/Sub/Panel"));
    EXPECT_FALSE(CGUtil::Spawn<BoxCollider>("Menus/Notes"));
    EXPECT_FALSE(CGUtil::SpawnFromPrefab("", a));
    EXPECT_EQ(engine::RootObjects().size(), before);
}

TEST_F(ObjectsTest, ClipsPlayAtTheSpeedThatTheirTimeNeeds) {
    Write("Hop.controller", R"({"states": {"Jump": {"clip": {"length": 2}}, "Rest": {}}})");
    auto animator = a->Add<engine::Animator>();
    EXPECT_EQ(CGUtil::GetAnimDuration(animator, "Jump"), 0);
    animator->SetController(engine::Resources->Load<engine::Controller>("Hop"));
    // Throws away what was logged so far, so that the check after the loop covers just the playing
    // of clips.
    Logged();
    // Clips are looked up by their own name, which need not be that of the state, "Jump".
    auto name = animator->GetController()->Clips()[0]->Name;
    EXPECT_EQ(CGUtil::GetAnimationClipFromAnimator(animator, name)->Length, 2);
    // The speed is the clip's length divided by the wanted time: 2 / 0.5 = 4. A time of 0 would
    // divide by zero, so it plays at speed 1, as does an unknown clip.
    for (auto [clip, duration, speed] :
         {std::tuple(name.c_str(), 0.5f, 4.f), {name.c_str(), 0.f, 1.f}, {"Nothing", 0.5f, 1.f}}) {
        CGUtil::PlayAnimScaled(animator, clip, duration);
        EXPECT_EQ(animator->Speed, speed) << clip << " " << duration;
    }
    EXPECT_EQ(Logged(), "");
    EXPECT_FALSE(CGUtil::GetAnimationClipFromAnimator(animator, "Nothing"));
    EXPECT_EQ(Logged(), "Animator A does not contain an animation clip named Nothing. Make sure you aren't mistaking "
                        "this for the state\n");
}

TEST_F(ObjectsTest, BoundsTakeInWhatIsDrawnOrHit) {
    root->SetPosition({5, 0, 0});
    // With nothing drawn or hit, the result is a box of 2 by 2 by 2 around the object's position.
    EXPECT_EQ(CGUtil::GetObjectBounds(root), (engine::Bounds{{5, 0, 0}, {2, 2, 2}}));
    a->SetPosition({7, 1, 0});
    a->Add<BoxCollider>()->Size = {2, 4};
    auto mesh = std::make_shared<engine::Mesh>();
    mesh->Positions = {{0, 0, 0}, {1, 1, 1}};
    // B moved along with the root, so it is put back at the origin to keep the numbers below
    // simple.
    b->SetPosition({0, 0, 0});
    b->Add<engine::MeshView>()->SharedMesh = mesh;
    // The collider spans x 6 to 8 and y -1 to 3, and the mesh spans 0 to 1 on each axis. Together
    // that is x 0 to 8, y -1 to 3 and z 0 to 1. The default box of the root no longer plays a
    // part.
    EXPECT_EQ(CGUtil::GetObjectBounds(root), (engine::Bounds{{4, 1, 0.5f}, {8, 4, 1}}));
}

TEST_F(ObjectsTest, MaterialsShowPartsOfTextures) {
    // Four by two pixels of four bytes each make 32.
    auto texture = engine::Texture::FromPixels(4, 2, std::vector<std::uint8_t>(32));
    auto part = engine::Picture::From(texture, {1, 1, 2, 1});
    auto view = a->Add<engine::MeshView>();
    CGUtil::AssignSpriteToMeshRenderer(view, part);
    view->SetSharedMaterial(std::make_shared<engine::Material>());
    CGUtil::AssignSpriteToMeshRenderer(view, part, "_NoSuch");
    EXPECT_EQ(Logged(), "No material attached to A\nMaterial doesn't have property _NoSuch\n");
    CGUtil::AssignSpriteToMeshRenderer(view, part);
    EXPECT_EQ(view->OwnMaterial().TextureOf("_MainTex"), texture);
    // The part begins at pixel (1, 1) and is 2 by 1 large, so the offset is (1/4, 1/2) and the
    // scale (2/4, 1/2).
    EXPECT_EQ(view->OwnMaterial().TextureOffset("_MainTex"), (engine::Vector2{0.25f, 0.5f}));
    EXPECT_EQ(view->OwnMaterial().TextureScale("_MainTex"), (engine::Vector2{0.5f, 0.5f}));
}

TEST_F(ObjectsTest, ResourcesStayUntilMemoryIsLow) {
    Write("Late.template", "{}");
    engine::Files->SetFolders(folder + "_kept", folder + "_kept", folder + "_temporary");
    EXPECT_EQ(PersistentResources::Load("Late"), nullptr);
    engine::Files->SetFolders(folder, folder + "_kept", folder + "_temporary");
    // The file can be reached now, but the earlier miss is remembered until UnRefAll.
    EXPECT_EQ(PersistentResources::Load("Late"), nullptr);
    PersistentResources::UnRefAll();

    // A weak pointer doesn't keep the template alive, so it shows whether PersistentResources
    // still does.
    std::weak_ptr<engine::Template> seen = PersistentResources::Load("Late");
    engine::Resources->ReleaseUnused();
    EXPECT_FALSE(seen.expired());
    // The name is held as a template, and asking for another type gives null instead of a wrong
    // cast.
    EXPECT_EQ(PersistentResources::Load<engine::Text>("Late"), nullptr);
    PersistentResources::UnRefAll();
    engine::Resources->ReleaseUnused();
    EXPECT_TRUE(seen.expired());
}

TEST_F(ObjectsTest, BadgesAreFoundAmongTheResourcesOnly) {
    for (auto name : {"badgeFrog", "badgeLion"})
        Write("Textures/ClanBadges/" + std::string(name) + ".svg", R"(<svg width="9" height="9"/>)");
    Write("Textures/Secret.svg", R"(<svg width="9" height="9"/>)");
    // An empty name and "BadgeIcon" both lead to the same default badge.
    for (auto [asked, found] : {std::pair("badgeLion", "badgeLion"), {"", "badgeFrog"}, {"BadgeIcon", "badgeFrog"}})
        EXPECT_EQ(ClanUtils::LoadBadge(asked)->FileName(), found);
    // Secret.svg does exist one folder up, so null here means that the path was refused, not that
    // a file was lacking. An unknown badge gets no default and no message.
    for (auto asked : {"../Secret", "..\\Secret", "/etc/passwd", "badgeWolf"})
        EXPECT_EQ(ClanUtils::LoadBadge(asked), nullptr) << asked;
    EXPECT_EQ(Logged(), "");
}

class Rock : public engine::Owner {
public:
    virtual ~Rock() = default;
    virtual void Describe(engine::Fields& fields) { ENGINE_FIELDS(Hits); }
    int Hits = 0, Hidden = 0;
};
class MovingRock : public Rock {
public:
    void Describe(engine::Fields& fields) override {
        // The inherited fields come first; without this call the derived type would lose "Hits".
        Rock::Describe(fields);
        ENGINE_FIELDS(Hidden, Name);
    }
    std::string Name;
};
const engine::Register<Rock> rock("Rock");
const engine::Register<MovingRock> movingRock("MovingRock");
// A mark ties a field of one type to a title. "Hidden" gets none, so it should not turn up
// although MovingRock describes it.
const LevelEditorVisible hits(typeid(Rock), "Hits", "Hits left"), name(typeid(MovingRock), "Name", "");

TEST_F(ObjectsTest, MarksKeepObjectsAndNameProperties) {
    a1->Add<DoNotDestroyThisOnLoad>();
    EXPECT_TRUE(a1->Persistent());
    MovingRock moving;
    moving.Hits = 3;
    auto lines = LevelEditorVisible::Of(*engine::Type::Of<MovingRock>());
    // The mark on the base type's "Hits" holds for the derived type too, beside its own "Name".
    ASSERT_EQ(lines.size(), 2u);
    EXPECT_EQ(lines[0].Text(&moving), "Hits left: 3");
    EXPECT_EQ(LevelEditorVisible::Of(*engine::Type::Of<Rock>()).size(), 1u);
}
}
