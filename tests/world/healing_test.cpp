/*
 * Lets vines, a pond, the fog map, the great tree, puffs, critters and beds change, and checks
 * what they show at set moments. The fixtures build the scene; a test then sets off a change by a
 * call, an event or a story state, usually steps through some time, and reads materials, children
 * or animator states back. Waits add up within a test, so the time of a check depends on the waits
 * before it. Where a look is compared with an earlier one, the earlier one is recorded before the
 * change begins.
 */
#include "core/events/global_event.h"
#include "engine/animation/animator.h"
#include "engine/platform/window.h"
#include "engine/render/camera.h"
#include "engine/render/material.h"
#include "engine/render/mesh.h"
#include "story/steps/land_steps.h"
#include "tests/engine/base/log_lines.h"
#include "tests/engine/platform/folders.h"
#include "tests/world/world_test.h"
#include "world/animals/base_world_walker.h"
#include "world/fog/fog_mask_blur.h"
#include "world/healing/clear_pond_controller.h"
#include "world/healing/clear_vine_controller.h"
#include "world/healing/poof_effect_locator.h"
#include "world/healing/tree_of_life_healing.h"
#include "world/scenery/butterfly.h"
#include "world/task_state_manager.h"

namespace {
using engine::Ref, engine::SceneObject, engine::Vector3;

// ---------------------------------------------------------------------- Vines

class VinesTest : public FolderTest {
protected:
    VinesTest() {
        engine::Time->SetStepped(true);
        // The object is off while its five vines and the material are put in, so that switching it
        // on meets the finished set. The controller itself was added earlier, by the field
        // initialiser.
        vines->SetActive(false);
        for (int i = 0; i < 5; i++) Add(ClearVineController::VINE_SHADER_NAME);
        controller->VineMaterial = engine::Material::Make(ClearVineController::VINE_SHADER_NAME);
        vines->SetActive(true);
    }
    Ref<engine::MeshView> Add(std::string_view shader) {
        auto mesh = vines->AddChild("Vine")->Add<engine::MeshView>();
        mesh->SetSharedMaterial(engine::Material::Make(shader));
        // Kept in the same order as meshes, since LooksAsBefore compares the two lists index by
        // index.
        before.push_back(mesh->SharedMaterial());
        meshes.push_back(mesh);
        return mesh;
    }
    int Seen() const {
        // Counts by each vine's own switch. A vine below a switched-off parent still counts, which
        // TheObjectItselfCanVanish relies on.
        return int(std::ranges::count_if(meshes, [](auto& mesh) { return mesh->Object().Active(); }));
    }
    // Compares pointers, not values: a copy of the material with equal settings counts as a
    // different look. So it turns false as soon as one vine wears another material, and true again
    // only when the very same object is back.
    bool LooksAsBefore() const {
        for (std::size_t i = 0; i < meshes.size(); i++)
            if (meshes[i]->SharedMaterial() != before[i]) return false;
        return true;
    }
    // Reads whatever material the vine wears now, so it follows the vine when its material is
    // exchanged during the dissolve.
    float CutOff(int vine) const { return meshes[std::size_t(vine)]->SharedMaterial()->Float("_CutOff"); }

    // Has to stand above controller, whose initialiser adds the component to it.
    Ref<SceneObject> vines = SceneObject::Make("Vines");
    Ref<ClearVineController> controller = vines->Add<ClearVineController>();
    std::vector<Ref<engine::MeshView>> meshes;
    std::vector<std::shared_ptr<engine::Material>> before;
};

TEST_F(VinesTest, VinesDissolveOneAfterTheOther) {
    controller->ClearVines();
    // The checks fall at 1.08 s, 1.28 s, 3.35 s and 3.45 s after the call. The first vine is
    // untouched at 1.08 s and dissolving at 1.28 s, while the second hasn't begun.
    engine::RunSeconds(1.08f);
    EXPECT_EQ(CutOff(0), 0);
    engine::RunSeconds(0.2f);
    EXPECT_GT(CutOff(0), 0);
    EXPECT_EQ(CutOff(1), 0);
    engine::RunSeconds(2.07f);
    EXPECT_EQ(Seen(), 1) << "after 3.35 s only the last one is left";
    engine::RunSeconds(0.1f);
    EXPECT_EQ(Seen(), 0);
    // The vines are hidden by now, yet they must have their own materials back, so that they look
    // right if they are shown again.
    EXPECT_TRUE(LooksAsBefore());
}

TEST_F(VinesTest, WhoIsSwitchedOffHalfWayLooksAsBefore) {
    controller->ClearVines();
    engine::RunSeconds(2);
    EXPECT_FALSE(LooksAsBefore());
    vines->SetActive(false);
    EXPECT_TRUE(LooksAsBefore());
    vines->SetActive(true);
    // Three more seconds would show a dissolve that went on after the interruption. All five vines
    // are still there, so switching off ends it for good.
    engine::RunSeconds(3);
    EXPECT_EQ(Seen(), 5);
}

// What has no colour that could fade goes at once, and here all else with it. That waits below it, as it was.
TEST_F(VinesTest, TheObjectItselfCanVanish) {
    for (int i = 0; i < 3; i++) Add("Ledge");
    // This mesh sits on the parent itself and isn't entered in meshes. That's why 5 vines and 3
    // ledges give 8 below, and why hiding it takes the parent away.
    vines->Add<engine::MeshView>()->SetSharedMaterial(engine::Material::Make("Ledge"));
    controller->ClearVines();
    // No time passes after the call, so the parent has to be off by the time ClearVines returns.
    EXPECT_FALSE(vines->Active());
    EXPECT_TRUE(LooksAsBefore());
    EXPECT_EQ(Seen(), 8);
}

// ---------------------------------------------------------------------- Places of the world

class HealingTest : public WorldTest {
protected:
    static int Frogs() { return int(engine::FindObjects("PfFrog(Clone)").size()); }
    static int HoppingFrogs() { return int(engine::FindObjects("PfFrogWander(Clone)").size()); }
    static bool IsSeen(std::string_view name) { return bool(engine::FindObject(name)); }
};

TEST_F(HealingTest, ThePondHasItsFrogsOnceHoweverOftenItIsShownClean) {
    BeginWorld();
    world->GetTile(4)->name = "FrogMeadow";
    auto pond = engine::Instantiate("World/Pond")->FindBelow<ClearPondController>();
    engine::RunSeconds(1);
    EXPECT_TRUE(IsSeen("OldJetty"));
    // The second round is the point of the test: frogs added afresh each time would make 8 and 4
    // instead of 4 and 2.
    for (int i = 0; i < 2; i++) {
        pond->ShowFixed();
        engine::RunSeconds(1);
        EXPECT_EQ(Frogs(), 4);
        EXPECT_EQ(HoppingFrogs(), 2);
    }
    EXPECT_FALSE(IsSeen("OldJetty"));
    EXPECT_TRUE(IsSeen("Jetty"));
}

TEST_F(HealingTest, TheMapOfTheFogIsDrawnOnceAFrameAndOnlyWhenItChanges) {
    // SDL reads this when its video part starts, so it has to be set before the window opens. With
    // it no display is needed.
    setenv("SDL_VIDEODRIVER", "offscreen", 1);
    engine::Window->Open("Test");
    BeginWorld();
    auto map = engine::Instantiate("Prefabs/FogMask")->FindBelow<FogMaskBlur>();
    // Lets the drawing that belongs to the start go by before the counter is attached.
    engine::RunSeconds(1);
    int drawn = 0;
    map->Object().Find<engine::Camera>()->AfterDraw.Register(engine::Nobody, [&](engine::Camera&) { drawn++; });
    // Two requests without a frame between them must melt into one drawing, and the 100 frames
    // after it must add none.
    map->RenderSingleFrame();
    map->RenderSingleFrame();
    engine::RunFrames(100);
    EXPECT_EQ(drawn, 1);
}

TEST_F(HealingTest, TheGreatTreeHealsTwiceInOneRun) {
    BeginWorld();
    auto tree = engine::Instantiate("World/pfGreatTree");
    engine::RunSeconds(1);
    auto wood = tree->Child("Tree")->Find<engine::Renderer>();
    for (int step : {1, 2}) {
        // Read anew in each round. In the second it is the value that the first step left, so that
        // step has to stop short of 1 for the second to raise it further.
        float before = wood->SharedMaterial()->Float("_saturation");
        GameManager->StoryFSM->PushState(std::make_shared<ActionUpdateTreeOfLife>(step));
        engine::RunSeconds(4.5f);
        EXPECT_GT(wood->SharedMaterial()->Float("_saturation"), before) << step;
    }
    EXPECT_EQ(wood->SharedMaterial()->Float("_saturation"), 1);
}

TEST_F(HealingTest, AnUnknownKindOfPuffIsTheLargeOne) {
    engine::Instantiate("Board/ParticleManager");
    using Type = PoofEffectLocator::PoofEffectType;
    // Gives the name and width of the first effect that a puff makes, or an empty name and 0 if it
    // makes none. Two kinds count as the same when both parts agree.
    auto puff = [](Type type) {
        auto place = SceneObject::Make("Place")->Add<PoofEffectLocator>();
        place->Type = type;
        place->Poof();
        auto effects = place->Object().Children();
        return effects.empty() ? std::pair(std::string(), 0.f)
                               : std::pair(effects.front()->Name(), effects.front()->LocalScale().x);
    };
    for (int type = 0; type <= int(Type::Long); type++)
        EXPECT_EQ(puff(Type(type)) == puff(Type(9)), Type(type) == Type::Large) << type;
}

// ---------------------------------------------------------------------- Small lives

class CritterTest : public FolderTest {
protected:
    CritterTest() { engine::Time->SetStepped(true); }
};

TEST_F(CritterTest, ACritterRestsBetweenTwoAnimations) {
    auto rabbit = engine::Instantiate(engine::Resources->Load<engine::Template>("World/pfButterfly"));
    auto critter = rabbit->Find<AnimatedObjectController>();
    engine::CancelTweens(rabbit);
    critter->Interval = 5;
    critter->AnimationMode = AnimatedObjectController::AnimatedObjectWanderMode::Stale;
    critter->PlayAnimation();
    auto wings = rabbit->FindBelow<engine::Animator>();
    // Sets a known state after the critter's own start, so that the later change to Stale can only
    // come from the critter.
    wings->Play("Wander");
    // The rest of 5 s and the clip of 2 s make 7 s. The checks lie on both sides of it, at 6.9 s
    // and 7.1 s.
    engine::RunSeconds(6.9f);
    EXPECT_EQ(wings->State(), "Wander");
    engine::RunSeconds(0.2f);
    EXPECT_EQ(wings->State(), "Stale") << "after 5 s and the 2 s of the clip";
}

TEST_F(CritterTest, AButterflyCirclesAroundItsPlace) {
    auto butterfly = engine::Instantiate(engine::Resources->Load<engine::Template>("World/pfButterfly"));
    auto critter = butterfly->Find<ButterflyCritterController>();
    for (int i = 0; i < 20; i++) {
        // Twenty samples spread over one interval. The distance is taken from the parent's origin
        // and must stay at half of RangeMultiplier, within 0.01.
        engine::RunSeconds(critter->Interval / 20);
        EXPECT_NEAR(Length(butterfly->LocalPosition()), critter->RangeMultiplier / 2, 0.01f);
    }
}

// ---------------------------------------------------------------------- Beside a place with several looks

class BesideAChoiceTest : public WorldTest {
protected:
    // The number of the thing that is seen, or 0.
    static int Seen(const Ref<SceneObject>& beds) {
        auto all = beds->Children();
        for (std::size_t i = 0; i < all.size(); i++)
            if (all[i]->Active()) return int(i) + 1;
        return 0;
    }
};

TEST_F(BesideAChoiceTest, ABedFitsTheLookThatThePlayerLooksAt) {
    struct {
        TaskState state;
        int seen, afterSelection;
    } cases[] = {{TaskState::INCOMPLETE, 0, 3}, {TaskState::CHOICE1, 2, 3}, {TaskState::COMPLETE, 1, 1}};
    // The state is set before the beds are made, so they have to read it by themselves; the events
    // come later. The choice 2 counts from zero and means Rose, which Seen calls 3. A completed
    // task keeps Oak, number 1, whatever is selected.
    for (auto& [state, seen, afterSelection] : cases) {
        TaskStateManager::SetWorldTaskState("gate", state);
        auto beds = engine::Instantiate(engine::Template::Read(R"({
            "TaskBasedEnableObject": {"TaskID": "gate", "Choice1Object": "Oak", "Choice2Object": "Blue", "Choice3Object": "Rose"},
            "children": [{"name": "Oak"}, {"name": "Blue"}, {"name": "Rose"}]
        })",
                                                               "Beds.template"));
        EXPECT_EQ(Seen(beds), seen) << engine::NameOf(state);
        GlobalEvent->ChoiceSelectedEvent.Invoke("fence", 0);
        GlobalEvent->ChoiceSelectedEvent.Invoke("gate", 2);
        EXPECT_EQ(Seen(beds), afterSelection) << engine::NameOf(state);
        engine::Destroy(beds);
    }
}
}
