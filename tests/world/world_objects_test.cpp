/*
 * Checks the things that the story leaves in the world: that they are saved, come back after a
 * restart, load only near the camera and go when they should, and that older progress is brought
 * up to date. Things are made by actions on the StoryFSM. PlayerState keeps their records and
 * world->WorldObjects the live objects, and many checks compare the two. Loading takes frames, so
 * Leave and Wait run the engine until the actions or the assets are done.
 */
#include "app/config/world/story_graph.h"
#include "app/flow/first_play_steps.h"
#include "app/player/player_animals.h"
#include "app/player/player_world.h"
#include "app/player/story_progress.h"
#include "app/store/player_currency.h"
#include "core/events/global_event.h"
#include "core/flow/fsm_manager.h"
#include "engine/render/renderer.h"
#include "services/asset_manager.h"
#include "services/input_controller.h"
#include "story/steps/object_steps.h"
#include "tests/world/world_test.h"
#include "ui/camera_manager.h"
#include "world/objects/persisted_object.h"
#include "world/places/world_crate.h"
#include "world/task_state_manager.h"
#include "world/world_object_visual.h"

namespace {

using engine::Ref, engine::SceneObject, engine::Vector3;

class WorldObjectsTest : public WorldTest {
protected:
    // Makes a spot with a name built from the id, lets the story spawn a crate there and runs
    // until the action is over, 10 s at most. With persist the crate also gets a record in
    // PlayerState; without it, it lives only as long as its story.
    void Leave(const std::string& id, Vector3 place, bool persist = true) {
        SceneObject::Make("Spot " + id)->SetPosition(place);
        if (persist)
            GameManager->StoryFSM->PushState(std::make_shared<ActionSpawnPersistedObject>(id, "pfCrate", "Spot " + id));
        else
            GameManager->StoryFSM->PushState(std::make_shared<ActionSpawnObject>(id, "pfCrate", "Spot " + id));
        ASSERT_TRUE(engine::RunUntil([] { return GameManager->StoryFSM->IsEmpty(); }, 10));
    }
    // For things that come without an action of the story, such as those restored from records.
    // The two frames after the load let them take their place in the scene.
    void Wait() {
        engine::RunUntil([] { return !ServiceManager::AssetManager().IsBusy(); }, 10);
        engine::RunFrames(2);
    }
};

// The story was left in the middle, and begins anew.
TEST_F(WorldObjectsTest, TheGardenIsDryUntilTheRainIsToldToItsEnd) {
    BeginWorld();
    // Runs the patch and tells whether the record has survived it. As the patch may remove the
    // record, rain has to be called before each question.
    auto isGreen = [] {
        FSMManager::CreateFSM()->PushState(std::make_shared<ActionPatchProgression>());
        return PlayerState::GetWorldObject("AfterRain").has_value();
    };
    auto rain = [] { PlayerState::SaveWorldObject({.id = "AfterRain", .prefabName = "pfAfterRain"}); };
    StoryUtil::SetPlayerChapter(4);
    rain();
    EXPECT_FALSE(isGreen());
    auto graph = GameManager->WorldEntry().StoryGraphs[4];
    // Only this one story is completed, so it alone decides whether the garden may stay green.
    for (auto* story : graph->GetAllNodes<StoryNode>())
        if (story->NodeName == "RainAtLast") story->SetComplete();
    rain();
    EXPECT_TRUE(isGreen());
}

// Whoever heard of the stolen soup before the pot could be empty doesn't see it steam.
TEST_F(WorldObjectsTest, TheSoupIsGoneForOldPlayersToo) {
    BeginWorld();
    auto isGone = [] {
        FSMManager::CreateFSM()->PushState(std::make_shared<ActionPatchProgression>());
        return TaskStateManager::GetState("clue_soup") == TaskState::COMPLETE;
    };
    // The gong alone doesn't take the soup away. GetNextStory gives what is still to be done after
    // it, so the loop below ends when nothing is left, and only then the clue is complete.
    auto* gong = StoryUtil::GetTask("ch5_gong");
    ASSERT_TRUE(gong);
    gong->SetComplete();
    EXPECT_FALSE(isGone()) << "the story is still to come";
    while (auto* story = gong->GetNextStory()) story->SetComplete();
    EXPECT_TRUE(isGone());
}

// Else the journal waits for the first task again, and has no way out.
TEST_F(WorldObjectsTest, WhatIsNewInAPassedChapterIsDone) {
    BeginWorld();
    // It stands behind the title while the player looks at that.
    auto place = engine::Instantiate(engine::Template::Read(
        R"({"template": "World/BrokenPlace", "TaskId": "ch1_savethornvale", "Broken": "Pictures/World/BrokenBridge",
            "Mended": "Pictures/World/MendedBridge"})",
        "place"));
    engine::RunFrames(2);
    ASSERT_FALSE(place->Child("After")->Active());
    // Chapter 1 is passed by this, though its task was never done. The patch has to complete the
    // task in the story and in TaskStateManager, and the place that is already standing has to
    // change without being made anew.
    StoryUtil::SetPlayerChapter(2);
    FSMManager::CreateFSM()->PushState(std::make_shared<ActionPatchProgression>());
    EXPECT_TRUE(StoryUtil::IsTaskComplete("ch1_savethornvale"));
    EXPECT_EQ(TaskStateManager::GetState("ch1_savethornvale"), TaskState::COMPLETE);
    EXPECT_TRUE(place->Child("After")->Active());
    EXPECT_FALSE(StoryUtil::IsTaskComplete("ch2_lionbed")) << "this chapter is still to be played";
}

// Here a cutscene has left it, and the game was closed since.
TEST_F(WorldObjectsTest, AnAnimalThatStaysHasTheLightAndTheFogOfTheWorld) {
    // The record is there before the world begins, so the animal is restored from it and no story
    // action prepares it.
    PlayerState::SaveWorldObject({.id = "guest", .prefabName = "pfTortoiseMap.prefab"});
    BeginWorld();
    Wait();
    auto guest = world->WorldObjects.GetById("guest");
    ASSERT_TRUE(guest);
    // One part without a shared material would be drawn differently from the rest of the animal,
    // so each is checked and named.
    for (auto& part : guest->FindAllBelow<engine::Sprite>())
        EXPECT_TRUE(part->SharedMaterial()) << part->Object().Name();
}

TEST_F(WorldObjectsTest, OfTwoCratesTheOneThatWasOpenedIsGoneForGood) {
    BeginWorld();
    Leave("first.crate", {1, 0, 2});
    Leave("second.crate", {5, 0, 2});
    auto second = world->WorldObjects.GetById("second.crate");
    // The object itself is there before its prefab. The first child shows that the crate has been
    // loaded into it.
    ASSERT_TRUE(second && second->Child(0));
    EXPECT_EQ(second->Child(0)->Position(), Vector3(5, 0, 2));
    EXPECT_EQ(PlayerState::GetWorldObject("second.crate")->lightingType, ObjectLightingType::ENVIRONMENT)
        << "films leave out the animals' layer";
    PlayerState::UnlockAnimal("Lion");
    world->Animals.SpawnAnimals();
    engine::RunSeconds(1);
    // Touches the second crate as if the finger had moved by the given distance, and runs 9 s. A
    // distance of 0.02 is already a drag and opens nothing, 0 is a tap.
    auto open = [&](float drag) {
        InputController::Now->MoveDist = drag;
        second->FindBelow<LootCrate>()->OnTouchUp();
        engine::RunSeconds(9);
    };
    open(0.02f);
    EXPECT_TRUE(second) << "the map was dragged";
    // Taken before the crate is opened, since the camera must be back at just this view
    // afterwards.
    Vector3 view = CameraManager->GetCameraPosition();
    EXPECT_EQ(PlayerState::GetCoinCurrency(), 0);
    open(0);
    EXPECT_TRUE(second) << "the coins have just been counted";
    // Only now, 10 s after the tap, the crate has gone and its 6 coins are there.
    engine::RunSeconds(1);
    EXPECT_FALSE(second);
    EXPECT_EQ(PlayerState::GetCoinCurrency(), 6);
    EXPECT_EQ(CameraManager->GetCameraPosition(), view);
    EXPECT_TRUE(CameraManager->OnTrack()) << "the next way back would lead to the crate";

    Restart();
    BeginWorld();
    Wait();
    // The opened crate has lost its record too, so the restart can't bring it back.
    EXPECT_FALSE(world->WorldObjects.GetById("second.crate"));
    auto first = world->WorldObjects.GetById("first.crate");
    ASSERT_TRUE(first && first->Child(0));
    EXPECT_EQ(first->Position(), Vector3(1, 0, 2));
    // A thing can also be found by its kind: pfCrate answers to Crate, and the case of the letters
    // matters.
    EXPECT_EQ(world->WorldObjects.Get("Crate"), first);
    EXPECT_FALSE(world->WorldObjects.Get("crate"));
    // Another with that id takes its place.
    Leave("first.crate", {9, 0, 9});
    // The record was replaced, not added: the second crate's went when it was opened, and the
    // first keeps one for its id.
    EXPECT_EQ(PlayerState::GetWorldObjects().size(), 1u);
    EXPECT_EQ(world->WorldObjects.GetById("first.crate")->Position(), Vector3(9, 0, 9));
}

TEST_F(WorldObjectsTest, ACrateThatAnotherDeviceHasOpenedIsEmpty) {
    BeginWorld();
    Leave("crate", {1, 0, 2});
    auto crate = world->WorldObjects.GetById("crate");
    // Only the record goes, and the object still stands there. The touch must look at the record
    // first, then remove the crate without paying for it.
    PlayerState::RemoveWorldObjectById("crate");
    crate->FindBelow<LootCrate>()->OnTouchUp();
    engine::RunFrames(1);
    EXPECT_FALSE(crate);
    EXPECT_TRUE(GameManager->ActionFSM->IsEmpty()) << "no coins fly";
    EXPECT_EQ(PlayerState::GetCoinCurrency(), 0);
}

TEST_F(WorldObjectsTest, ThingsFarAwayAreNotLoaded) {
    BeginWorld();
    PersistedObjectModel model;
    model.id = "far";
    model.prefabName = "pfCrate.prefab";
    model.position = {900, 0, 0};
    PlayerState::SaveWorldObject(model);
    auto object = world->WorldObjects.AddObject(model);
    // Moves the object to a distance from the point the camera looks at. The frame before Wait is
    // needed for the object to notice and ask for its prefab, as until then the assets aren't busy
    // and Wait would return early.
    auto isLoadedAt = [&](float distance) {
        object->Object().SetPosition(CameraManager->GetZoomFloor() + Vector3(distance, 0, 0));
        engine::RunFrames(1);
        Wait();
        return object->Object().ChildCount() > 0;
    };
    // The same distance of 60 gives both answers: a thing loads somewhere between 49 and 60, but
    // goes only between 60 and 66. So one near the border isn't loaded and dropped again and
    // again.
    EXPECT_FALSE(isLoadedAt(60));
    EXPECT_TRUE(isLoadedAt(49));
    EXPECT_TRUE(isLoadedAt(60));
    EXPECT_FALSE(isLoadedAt(66));
    // Its record went while it was away.
    PlayerState::RemoveWorldObjectById("far");
    // Coming near would load it now, but without a record the object itself has to go.
    object->Object().SetPosition(CameraManager->GetZoomFloor());
    engine::RunFrames(1);
    Wait();
    EXPECT_FALSE(object);
}

TEST_F(WorldObjectsTest, WhatBelongsToAStoryGoesWithIt) {
    BeginWorld();
    Leave("prop", {3, 0, 0}, false);
    Ref<SceneObject> prop = world->WorldObjects.GetTempObject("prop");
    ASSERT_TRUE(prop && prop->Active());
    EXPECT_TRUE(PlayerState::GetWorldObjects().empty());
    // The prop goes with the end of any story, whatever its name, and a frame later it is gone.
    GlobalEvent->StoryCompleted.Invoke("any");
    engine::RunFrames(1);
    EXPECT_FALSE(prop);
}

TEST_F(WorldObjectsTest, AThingLooksAsFarAsThePlayerHasCome) {
    PlayerState::SetWorldObjectProgress("Tower", 1);
    auto tower = engine::Instantiate(engine::Template::Read(R"({"name": "Tower",
        "WorldObjectVisual": {"ModelStates": ["A", "B"]}, "children": [{"name": "A"}, {"name": "B"}]})",
                                                            "Tower.template"));
    // The progress was saved under this name, and it is what links the object to it.
    tower->SetName("Tower");
    auto visual = tower->Find<WorldObjectVisual>();
    struct Case {
        int progress;
        bool a, b;
    };
    // There are two looks, so 2 and 7 lie past the last one and hide both, as -1 does. But -2
    // shows the first look, like 0.
    for (auto [progress, a, b] : {Case{0, true, false},
                                  {1, false, true},
                                  {2, false, false},
                                  {7, false, false},
                                  {-1, false, false},
                                  {-2, true, false}}) {
        visual->UpdateModel(progress);
        EXPECT_EQ(tower->Child("A")->Active(), a) << progress;
        EXPECT_EQ(tower->Child("B")->Active(), b) << progress;
    }
    // The last case has left A showing, so B can only come from the saved progress of 1.
    visual->UpdateModelWithProgress();
    EXPECT_TRUE(tower->Child("B")->Active());
}

// They are asked for as soon as the place is there, and come a little later.
TEST_F(WorldObjectsTest, ParakeetsDontComeToALookThatHasPassed) {
    auto nest = engine::Instantiate(engine::Template::Read(R"({"ParakeetChallengeVisual": {"ModelStates": ["A", "B"],
        "Loc1": "A", "Loc2": "B"}, "children": [{"name": "A"}, {"name": "B"}]})",
                                                           "Nest.template"));
    // Progress 0 is told twice and must bring two birds, not four. Then 0 is followed by 1 before
    // anything has loaded: the birds of the first look have to go, and those on their way must not
    // come, which leaves only the children A and B.
    for (auto [progress, birds] : {std::pair(0, 2u), {1, 0u}}) {
        for (int told : {0, progress}) nest->Find<WorldObjectVisual>()->UpdateModel(told);
        Wait();
        EXPECT_EQ(nest->ChildCount(), 2 + birds) << progress;
    }
}

}
