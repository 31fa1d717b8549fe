/*
 * Plays the visuals of single tasks and checks what they show, when, and what they store. The
 * fixture builds a task from a piece of template text, invokes PlayTaskVisualEvent with its id,
 * and listens to the events that come back. Each one is written into a log with the hundredths of
 * a second since Play, so a whole run can be compared as one text. Other tests go through the
 * story machine, the camera, the ground or the particles instead. Task states outlive the object
 * they belong to, so tests that use an id again set its state back first.
 */
#include "app/game/game_manager.h"
#include "core/events/global_event.h"
#include "engine/base/clock.h"
#include "engine/render/particles.h"
#include "story/steps/task_steps.h"
#include "story/story_script_manager.h"
#include "tests/world/world_test.h"
#include "ui/camera_manager.h"
#include "world/scenery/ground.h"
#include "world/task_state_manager.h"
#include "world/tasks/fix_task.h"

namespace {

using engine::Ref, engine::SceneObject, engine::Vector3;

// Tasks of a world that isn't there. What they tell is written down with its time.
class WorldTasksTest : public WorldTest, public engine::Owner {
protected:
    WorldTasksTest() {
        GlobalEvent->WorldTaskChangedEvent.Register(this, &WorldTasksTest::OnChanged);
        GlobalEvent->TaskCameraViewComplete.Register(this, &WorldTasksTest::OnSeen);
    }
    void OnChanged(const std::string& id, WorldTaskTiming timing) {
        Note(id + " " + std::string(engine::NameOf(timing)));
    }
    void OnSeen(const std::string& id) { Note(id + " seen"); }
    // Times are rounded to hundredths of a second of game time, so 0.5 s after Play reads "50: ".
    // Frames that are a little off don't change the text.
    void Note(const std::string& what) {
        long hundredths = std::lround((engine::Time->GameTime() - _start) * 100);
        told += std::to_string(hundredths) + ": " + what + "\n";
    }
    // The fields are spliced into the template's own object, so they must be valid members without
    // a comma at either end. The three children are there for the fields to name: Before, After
    // and Eye.
    Ref<SceneObject> Place(const std::string& fields) {
        auto task = engine::Instantiate(engine::Template::Read(
            "{\"name\": \"Task\", " + fields +
                R"(, "children": [{"name": "Before"}, {"name": "After", "position": [0, 5]}, {"name": "Eye"}]})",
            "Task.template"));
        // Two frames let the task start and show its stored state before a test looks at it.
        engine::RunFrames(2);
        return task;
    }
    // The log and the zero of its times are reset before the event goes out, because OnStart can
    // be noted during the call itself.
    void Play(const std::string& id) {
        told.clear();
        _start = engine::Time->GameTime();
        GlobalEvent->PlayTaskVisualEvent.Invoke(id);
    }
    static bool IsSeen(const Ref<SceneObject>& task, const char* part) { return task->Child(part)->Active(); }
    std::string told;

private:
    double _start = 0;
};

TEST_F(WorldTasksTest, ABrokenThingIsMendedAndStaysSo) {
    const std::string fields = R"("FixTask": {"TaskId": "ch1.gate", "BeforeObject": "Before", "AfterObject": "After"})";
    auto task = Place(fields);
    EXPECT_TRUE(IsSeen(task, "Before"));
    EXPECT_FALSE(IsSeen(task, "After"));
    // A foreign id comes first. The next Play clears the log, so the text below holds the gate's
    // own run alone.
    Play("another");
    Play("ch1.gate");
    engine::RunSeconds(1);
    EXPECT_EQ(told, "0: ch1.gate OnStart\n2: ch1.gate OnTrigger\n50: ch1.gate OnComplete\n50: ch1.gate seen\n");
    EXPECT_FALSE(IsSeen(task, "Before"));
    // A task that is already complete doesn't run again but reports at once that it was seen. A
    // story waiting for that report would otherwise stand still.
    Play("ch1.gate");
    EXPECT_EQ(told, "0: ch1.gate seen\n") << "the story goes on";

    // The new object gets nothing but the same fields, so it can know only from the stored state
    // that it is mended.
    Restart();
    task = Place(fields);
    EXPECT_TRUE(IsSeen(task, "After"));
    EXPECT_FALSE(IsSeen(task, "Before"));
}

// As the empty pot in the morning.
TEST_F(WorldTasksTest, WhatAStoryMendsUnseenIsFoundMended) {
    BeginWorld();
    auto task = Place(R"("FixTask": {"TaskId": "x", "BeforeObject": "Before", "AfterObject": "After"})");
    StoryScriptManager::PlayStory("story", false, "complete_task x");
    ASSERT_TRUE(engine::RunUntil([] { return GameManager->StoryFSM->IsEmpty(); }, 5));
    // The story may end before the picture has changed, so the thing gets up to a second more.
    ASSERT_TRUE(engine::RunUntil([&] { return IsSeen(task, "After"); }, 1));
    EXPECT_FALSE(IsSeen(task, "Before"));
}

TEST_F(WorldTasksTest, EachStepWaitsForTheOneBefore) {
    auto task = Place(R"("FixTask": {"TaskId": "x", "BeforeObject": "Before", "AfterObject": "After",
        "StartWithCamera": "Before", "BeforeAnimationEndDelay": 0.25,
        "BeforeCameraSettings": {"CameraMode": "Custom", "CustomCamera": "Eye", "EndDelay": 0.5},
        "AfterCameraSettings": {"CameraMode": "Auto"}})");
    // The fade is added by its type's name and fetched through its base class, which is enough to
    // set the delay.
    task->Child("Before")->Add(*engine::Type::Find("AnimFade"));
    auto fade = task->Child("Before")->Find<AnimBase>();
    fade->Delay = 1.5f;
    Play("x");
    auto hidden = [&] { return !IsSeen(task, "Before"); };
    // The start is captured when the lambda is made. No frame has run since Play, so it is the
    // same zero as that of the log.
    auto at = [&, start = engine::Time->GameTime()] { return float(engine::Time->GameTime() - start); };
    ASSERT_TRUE(engine::RunUntil(hidden, 9));
    EXPECT_NEAR(at(), 3.75f, 0.02f);
    ASSERT_TRUE(engine::RunUntil([&] { return IsSeen(task, "After"); }, 9));
    EXPECT_NEAR(at(), 4.75f, 0.02f);
    engine::RunSeconds(1);
    // OnTrigger falls together with the new thing's appearance at 4.75 s, one second after the old
    // one went at 3.75 s. Completion and the end of the view follow half a second later.
    EXPECT_EQ(told, "0: x OnStart\n475: x OnTrigger\n525: x OnComplete\n525: x seen\n");
}

// Wide over the bridge, high over the well.
TEST_F(WorldTasksTest, TheCloudOverAMendedThingFitsIt) {
    engine::Instantiate("Board/ParticleManager");
    for (std::string thing : {"Bridge", "Well"}) {
        auto place = engine::Instantiate(engine::Template::Read(
            R"({"template": "World/BrokenPlace", "TaskId": "x", "Broken": "Pictures/World/Broken)" + thing +
                R"(", "Mended": "Pictures/World/Mended)" + thing + "\"}",
            "place"));
        // Both rounds use the id x, and the first leaves it complete. Without this the well would
        // be mended from the start and make no cloud.
        TaskStateManager::SetWorldTaskState("x", TaskState::INCOMPLETE);
        engine::RunFrames(2);
        Play("x");
        ASSERT_TRUE(engine::RunUntil([&] { return IsSeen(place, "After"); }, 9));
        auto mended = place->Child("After")->Find<engine::Sprite>()->WorldBounds();
        Vector3 reach;
        for (auto& puff : engine::FindObject("Mend(Clone)")->Child("Cloud")->Find<engine::Emitter>()->Particles()) {
            // The farthest puff on each axis gives half the cloud's extent, measured from the
            // middle of the mended picture. Twice that over the picture's size must lie between
            // 0.6 and 1.1.
            Vector3 away = puff.position - mended.center;
            reach = {std::max(reach.x, std::abs(away.x)), std::max(reach.y, std::abs(away.y)), 0};
        }
        // The puffs themselves hide the edges.
        EXPECT_NEAR(2 * reach.x / mended.size.x, 0.85f, 0.25f) << thing;
        EXPECT_NEAR(2 * reach.y / mended.size.y, 0.85f, 0.25f) << thing;
        engine::DestroyNow(place);
        // The cloud is found by name alone, so the bridge's has to be gone before the well's is
        // looked for.
        engine::RunSeconds(4);
    }
}

// A story makes its things ahead, hides them, and puts them where they belong when it is told.
TEST_F(WorldTasksTest, LandComesIntoBloomWhereAMendedThingIsSeen) {
    auto ground = SceneObject::Make("Ground");
    // The ground stays inactive until it has its record, so that it doesn't wake up without one.
    ground->SetActive(false);
    auto land = ground->Add<Ground>();
    land->Land = std::make_shared<GroundRecord>();
    ground->SetActive(true);
    auto flower = engine::Instantiate(engine::Template::Read(R"({"MendedThing": {"Radius": 2}})", "flower"));
    flower->SetActive(false);
    engine::RunSeconds(3);
    // This told is a position and hides the fixture's log of the same name. It lies 8 units along
    // x from the origin, far more than the flower's radius of 2, so the two spots can't be
    // restored by one bloom.
    Vector3 made = flower->Position(), told(8, 0, 0);
    flower->SetPosition(told);
    flower->SetActive(true);
    engine::RunSeconds(3);
    EXPECT_TRUE(land->IsRestored(told));
    EXPECT_FALSE(land->IsRestored(made));
    EXPECT_EQ(flower->Position(), told) << "it has hopped";
}

TEST_F(WorldTasksTest, TheCameraFramesAThing) {
    BeginWorld();
    // Nothing is drawn there, so it counts as a box of two units, whose diagonal the offset makes up for.
    Place(R"("AnimTask": {"TaskId": "x", "AnimObject": "Eye",
        "CameraSettings": {"CameraMode": "Auto", "AutoCameraOffset": [0, 0, -16.535898]}})");
    Play("x");
    engine::RunSeconds(1.1f);
    // The box's diagonal is 2 * sqrt(3) = 3.464102, which with the offset's 16.535898 makes 20.
    // The position checked below lies 21 units from the origin: 21 * 0.5 = 10.5 up and 21 *
    // 0.8660254 = 18.186533 along z.
    Vector3 place = CameraManager->GetCameraPosition();
    EXPECT_NEAR(place.x, 0, 1e-4f);
    EXPECT_NEAR(place.y, 10.5f, 1e-4f);
    EXPECT_NEAR(place.z, 18.186533f, 1e-4f);
    // The view is the opposite direction, 30 degrees downward, so the camera looks straight at the
    // origin.
    Vector3 view = CameraManager->GetFixedRotation() * Vector3(0, 0, 1);
    EXPECT_NEAR(view.y, -0.5f, 1e-4f);
    EXPECT_NEAR(view.z, -0.8660254f, 1e-4f);
}

TEST_F(WorldTasksTest, OneThatGoesInTheMiddleStoresNothing) {
    auto task = Place(R"("FixTask": {"TaskId": "x", "TaskStartDelay": 1})");
    Play("x");
    engine::RunSeconds(1.2f);
    // The start delay ended at 1 s and OnTrigger is out, but completion is still to come. The two
    // seconds after this would be ample for it if anything were left running.
    engine::Destroy(task);
    engine::RunSeconds(2);
    EXPECT_EQ(TaskStateManager::GetState("x"), TaskState::INCOMPLETE);
    EXPECT_EQ(told, "0: x OnStart\n100: x OnTrigger\n");
    EXPECT_FALSE(TaskStateManager::IsTaskLoaded("x"));
}

TEST_F(WorldTasksTest, AStoryWaitsForItsTaskButNotForEver) {
    GameManager->Init();
    auto& machine = GameManager->StoryFSM;
    // Measures from the call how long the story machine takes to become empty, to a tenth of a
    // second. The limit of 30 s only keeps a stuck story from hanging the test.
    auto plays = [&](float seconds) {
        auto start = engine::Time->GameTime();
        EXPECT_TRUE(engine::RunUntil([&] { return machine->IsEmpty(); }, 30));
        EXPECT_NEAR(engine::Time->GameTime() - start, seconds, 0.1f);
    };
    // The step is pushed a second before its task exists, so it has to wait for the task to appear
    // and then play it.
    machine->PushState(std::make_shared<ActionPlayTaskVisual>("x"));
    engine::RunSeconds(1);
    auto task = Place(R"("FixTask": {"TaskId": "x", "TaskStartDelay": 3})");
    // The start delay of 3 s and the half second until completion, as in the gate's log, make 3.5.
    plays(3.5f);
    EXPECT_EQ(TaskStateManager::GetState("x"), TaskState::COMPLETE);
    // This one goes in the middle.
    task = Place(R"("FixTask": {"TaskId": "y", "TaskStartDelay": 9})");
    machine->PushState(std::make_shared<ActionPlayTaskVisual>("y"));
    engine::RunSeconds(1);
    engine::Destroy(task);
    // Nothing will report y as seen any more. The step gives up about 5 s after the task went, and
    // y stays incomplete.
    plays(5);
    EXPECT_EQ(TaskStateManager::GetState("y"), TaskState::INCOMPLETE);
}

TEST_F(WorldTasksTest, OtherThingsComeAndGoWithTasks) {
    struct Case {
        const char *first, *second;
        bool isSeen;
    };
    // Task a shows a thing, and later task b hides it.
    const Case cases[] = {{"", "", false}, {"a", "", true}, {"", "b", false}, {"a", "b", false}};
    for (auto& [first, second, isSeen] : cases) {
        for (auto id : {"a", "b"}) TaskStateManager::SetWorldTaskState(id, TaskState::INCOMPLETE);
        for (auto id : {first, second}) TaskStateManager::SetWorldTaskState(id, TaskState::COMPLETE);
        // Before is also what task c shows while it is unmended. The first case still expects it
        // hidden, so an action that waits to show a thing wins over that.
        auto task = Place(R"("FixTask": {"TaskId": "c", "BeforeObject": "Before", "OnTaskCompletedActions": [
            {"TaskId": "a", "Timing": "OnStart", "TargetObj": "Before"},
            {"TaskId": "b", "Action": "HIDE", "Delay": 0.5, "TargetObj": "Before"}]})");
        // Only the two frames in Place have passed, so for a task that was done earlier the half
        // second of delay is not waited for.
        EXPECT_EQ(IsSeen(task, "Before"), isSeen) << first << second;
        engine::DestroyNow(task);
    }
    for (auto id : {"a", "b"}) TaskStateManager::SetWorldTaskState(id, TaskState::INCOMPLETE);
    auto task = Place(R"("FixTask": {"TaskId": "c", "OnTaskCompletedActions": [
        {"TaskId": "a", "Timing": "OnStart", "TargetObj": "Before"},
        {"TaskId": "b", "Action": "HIDE", "Delay": 0.5, "TargetObj": "Before"}]})");
    // The events are invoked by hand and the stored states stay incomplete, so the actions must
    // answer to the event itself and its timing.
    GlobalEvent->WorldTaskChangedEvent.Invoke("a", WorldTaskTiming::OnStart);
    engine::RunFrames(2);
    EXPECT_TRUE(IsSeen(task, "Before"));
    GlobalEvent->WorldTaskChangedEvent.Invoke("b", WorldTaskTiming::OnComplete);
    // The hiding waits 0.5 s after the event: at 0.4 s the thing is still there, and at 0.6 s it
    // is gone.
    engine::RunSeconds(0.4f);
    EXPECT_TRUE(IsSeen(task, "Before"));
    engine::RunSeconds(0.2f);
    EXPECT_FALSE(IsSeen(task, "Before"));
}

}
