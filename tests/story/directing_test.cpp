/*
 * Plays short story scripts in a loaded world and checks what they leave there: animals, things,
 * effects and the state of the camera. Tell runs a script until the story state machine is empty
 * and returns the game time that took, which separates commands that hold the story up from those
 * that let it go on. Tests then read the world and the saved player state, which needn't agree.
 */
#include "app/player/player_animals.h"
#include "app/player/player_world.h"
#include "core/constants/shader_values.h"
#include "core/events/global_event.h"
#include "effects/camera_shake.h"
#include "effects/particle_manager.h"
#include "engine/render/material.h"
#include "story/skip_cutscene_button.h"
#include "story/story_script_manager.h"
#include "tests/world/world_test.h"
#include "ui/camera_manager.h"
#include "world/world_animal_animations.h"

namespace {

// Stories direct what is seen in the world. Two spots are marked there.
class DirectingTest : public WorldTest {
protected:
    void SetUp() override {
        BeginWorld();
        engine::SceneObject::Make("Here")->SetPosition(here);
        engine::SceneObject::Make("There")->SetPosition(there);
        // The model may come later than the world itself. Things and effects are hung on the lion
        // below, so no test starts before it.
        ASSERT_TRUE(engine::RunUntil([this] { return bool(world->Animals.GetMapAnimal("Lion")->model); }, 5));
    }
    // Answers for how long the story waits, in seconds.
    static double Tell(const std::string& script) {
        double start = engine::Time->GameTime();
        StoryScriptManager::PlayStory("story", false, script);
        // A script that hangs fails here after ten seconds with its text in the message. EXPECT
        // doesn't abort, so Tell still returns a time.
        EXPECT_TRUE(engine::RunUntil([] { return GameManager->StoryFSM->IsEmpty(); }, 10)) << script;
        return engine::Time->GameTime() - start;
    }
    engine::Ref<engine::SceneObject> Animal() const {
        auto animal = world->Animals.GetWorldAnimal("Zebra");
        return animal ? &animal->Object() : nullptr;
    }
    engine::Ref<engine::SceneObject> Thing(const char* id) const { return world->WorldObjects.GetTempObject(id); }
    const engine::Vector3 here{3, 0, 0}, there{0, 0, 4};
};

TEST_F(DirectingTest, AnimalsComeWalkAndGo) {
    Tell("move_animal Zebra Here true");
    ASSERT_TRUE(Animal());
    EXPECT_TRUE(PlayerState::IsAnimalUnlocked("Zebra"));
    EXPECT_LT(Distance(Animal()->Position(), here), 0.01f);
    EXPECT_EQ(PlayerState::GetAnimalWorldPos("Zebra").pos, here);

    // It goes on walking after its step.
    EXPECT_LT(Tell("walk_animal Zebra There false"), 0.1);
    engine::RunSeconds(10);
    EXPECT_LT(Distance(Animal()->Position(), there), 0.01f);
    // The story didn't wait for this walk, so the saved place is still its start. The run that
    // ends in "true" below does save its goal.
    EXPECT_EQ(PlayerState::GetAnimalWorldPos("Zebra").pos, here) << "the walk isn't remembered";
    Tell("run_animal Zebra Here true\nanimate_animal Zebra W_Tap");
    Tell("run_animal Zebra There true\nanimate_animal Zebra W_Idle_Happy_01");
    EXPECT_EQ(PlayerState::GetAnimalWorldPos("Zebra").pos, there);
    EXPECT_EQ(PlayerState::GetAnimalWorldAnimIdle("Zebra"), "W_Idle_Happy_01");

    // Who walks around a place lives there also after a level, and no longer where it stood.
    Tell("move_animal Zebra Here true\nwalk_animal_around Zebra There 0.5");
    engine::RunSeconds(10);
    for (auto state : {GameState::BOARD, GameState::WORLD}) GameManager->SetState(state);
    engine::RunSeconds(1);
    EXPECT_LT(Distance(Animal()->Position(), there), 1);

    // Nobody has to mind capitals.
    for (bool isThere : {false, true}) {
        // Removing comes first and also locks the zebra, then spawning brings it back and unlocks
        // it. The frame in between lets the removal take effect.
        Tell(isThere ? "spawn_animal zebra Here" : "remove_animal zebra");
        engine::RunFrames(1);
        EXPECT_EQ(bool(Animal()), isThere);
        EXPECT_EQ(PlayerState::IsAnimalUnlocked("Zebra"), isThere);
    }
}

TEST_F(DirectingTest, ThingsHangOnOthersAndAreTakenAway) {
    // The order of the lines matters: the lid needs the box made just before it. A parent may be a
    // spawned thing or an animal, and ".prefab" after the name makes no difference.
    Tell(
        "spawn_obj box pfCrate Here\nspawn_obj_to_parent lid pfCrate.prefab box\nspawn_obj_to_parent hat pfCrate Lion");
    ASSERT_TRUE(Thing("box") && Thing("lid") && Thing("hat"));
    EXPECT_EQ(Thing("lid")->Parent(), Thing("box"));
    EXPECT_EQ(Thing("lid")->Position(), here);
    EXPECT_TRUE(Thing("hat")->Parent()->Find<WorldAnimalAnimations>());

    // What can't be placed doesn't hold the story up, and leaves nothing behind.
    auto before = engine::FindObjects("nowhere", engine::Hidden::Include).size();
    // An unknown place, parent and prefab in turn, then the removal of something that was never
    // made. Hidden objects are counted too, so one that was made and left inactive would show.
    EXPECT_LT(Tell("spawn_obj nowhere pfCrate Nowhere\nspawn_obj_to_parent nowhere pfCrate Nobody"), 1);
    EXPECT_LT(Tell("spawn_obj nowhere NoSuchThing Here\nremove_obj nowhere"), 1);
    engine::RunFrames(2);
    EXPECT_EQ(engine::FindObjects("nowhere", engine::Hidden::Include).size(), before);

    Tell("remove_obj lid");
    engine::RunFrames(1);
    EXPECT_FALSE(Thing("lid"));
    EXPECT_TRUE(Thing("box"));

    // With the story all of them go, and nobody looks for one that went with another.
    Tell("spawn_obj_to_parent lid pfCrate box");
    LogLines log;
    GlobalEvent->StoryCompleted.Invoke("story");
    EXPECT_EQ(log.Take(), std::vector<std::string>());
    EXPECT_FALSE(Thing("lid") || Thing("box") || Thing("hat"));
}

TEST_F(DirectingTest, EffectsAreSeenInTheWorld) {
    engine::SceneObject::Make("Effects")->Add<ParticleManager>();
    Tell("spawn_effect light Mend There\nspawn_effect_to_parent glow Mend Lion\nweather 2 create rain 0");
    // Seen means that the camera draws the layer: an object on layer 3 needs the bit 1 << 3 = 8 in
    // the mask. A missing effect counts as unseen.
    auto isSeen = [](const engine::Ref<engine::SceneObject>& effect) {
        return effect && (CameraManager->GetCamera()->Mask & (1u << effect->Layer()));
    };
    EXPECT_TRUE(isSeen(world->WorldObjects.GetEffectObject("light")));
    EXPECT_TRUE(isSeen(world->WorldObjects.GetEffectObject("glow")));
    auto rain = engine::FindObject("Rain(Clone)");
    EXPECT_TRUE(isSeen(rain));
    EXPECT_EQ(rain->Position(), world->GetTile(2)->position());
    // The reference to the rain turns false once its object is destroyed, so it needn't be
    // searched for again. The 0.2 seconds outlast the 0.1 given to the command.
    Tell("remove_obj light\nweather 2 destroy rain 0.1");
    engine::RunSeconds(0.2f);
    EXPECT_FALSE(world->WorldObjects.GetEffectObject("light"));
    EXPECT_FALSE(rain);
}

TEST_F(DirectingTest, TheStoryWaitsForWhatIsSeen) {
    auto saturation = [] { return engine::GlobalValues->Float(GameConst::SG_FLOAT_WORLD_SATURATION); };
    EXPECT_NEAR(Tell("camera_saturation 0.2 1.5"), 1.5, 0.1);
    EXPECT_FLOAT_EQ(saturation(), 0.2f);
    EXPECT_FLOAT_EQ(PlayerState::GetWorldSaturation(), 0.2f);
    auto place = CameraManager->GetCameraObject()->Position();
    EXPECT_NEAR(Tell("camera_shake 2 0.5"), 2, 0.1);
    engine::RunFrames(2);
    EXPECT_LT(Distance(CameraManager->GetCameraObject()->Position(), place), 0.01f);

    // One that is skipped leaves the next one alone.
    StoryScriptManager::PlayStory("story", false, "camera_shake 1 0.5");
    // The first shake is skipped halfway, with 0.5 seconds left. One second into the second shake
    // that rest has passed, so a leftover end of the first would have stilled the camera by then.
    engine::RunSeconds(0.5f);
    SkipCutsceneButton::StaticSkip();
    engine::RunFrames(2);
    ASSERT_TRUE(GameManager->StoryFSM->IsEmpty());
    StoryScriptManager::PlayStory("story", false, "camera_shake 2 0.5");
    engine::RunSeconds(1);
    EXPECT_GT(Length(CameraManager->GetCameraShake()->Object().LocalPosition()), 0.01f);
    engine::RunSeconds(2);

    float view = CameraManager->GetFOV();
    // The command sets the horizontal angle, while the view kept for comparison comes from GetFOV,
    // so each check uses its own getter.
    Tell("set_fov 70 2");
    EXPECT_NEAR(CameraManager->GetHorizontalFOV(), 70, 0.1f);
    Tell("default_fov");
    EXPECT_NEAR(CameraManager->GetFOV(), view, 0.01f);
    Tell("move_camera_in There 0.1 true");
    EXPECT_TRUE(CameraManager->OnTrack()) << "the next story would lead back to before this one";
}
}
