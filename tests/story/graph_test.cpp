/*
 * Checks how graphs of chapters, tasks, stories and events, written as JSON, lead the player on.
 * Enter takes the graph of events first and the chapters after it; BeIdle gives a waiting story
 * its turn, and Told names the stories told since it was last asked. Node states are kept by GUID
 * and outlive a graph, so tests set them by hand to stand for earlier play, and loops must set
 * them anew in each round.
 */
#include "app/store/player_currency.h"
#include "core/constants/menus.h"
#include "engine/platform/preferences.h"
#include "story/task_finder.h"
#include "tests/story/story_test.h"
#include "ui/menu_manager.h"
#include "world/task_state_manager.h"
#include "world/world_task.h"

namespace {

struct PlaceOfTask : WorldTask {};
// Registered under this name, the type can be named in the text of a template, as the test of the
// finder does.
const engine::Register<PlaceOfTask> placeOfTask("PlaceOfTask");

class GraphTest : public StoryTest {
protected:
    // Keeps the order of the list, so comparing the result checks the order as well as the
    // members.
    static std::string Names(const std::vector<TaskNode*>& tasks) {
        std::string names;
        for (auto* task : tasks) names += task->NodeName + " ";
        return names;
    }
    // The result is dereferenced unchecked, so the id must belong to a task of the entered graphs.
    static TaskNode& Task(std::string_view id) { return *StoryUtil::GetTask(id); }

    // What the player does in the list of tasks.
    static void Finish(std::string_view id) {
        // Tells one story at most. That is enough for A and C, which have none, but B has a chain
        // of two and would stay active after this.
        Task(id).PlayNextStory();
        Task(id).SetComplete();
    }
};

// D waits for B and C, which both follow A.
constexpr auto diamond = R"([
    {"ChapterNode": "Chapter", "GUID": "ch", "Chapter": 1, "Next": ["Opening"], "Tasks": ["A"], "Rewards": [{"Id": "Coins", "Count": 50}]},
    {"StoryNode": "Opening", "GUID": "opening", "StoryCommands": "set opened", "Next": ["More"]},
    {"StoryNode": "More", "GUID": "more", "StoryCommands": "set more"},
    {"TaskNode": "D", "GUID": "d", "TaskId": "d", "Cost": 4, "Place": [600, 0]},
    {"TaskNode": "A", "GUID": "a", "TaskId": "a", "Cost": 1, "Place": [100, 40], "Next": ["B", "C"]},
    {"TaskNode": "B", "GUID": "b", "TaskId": "b", "Cost": 2, "Place": [300, 10], "Next": ["D"], "Story": ["AfterB"]},
    {"TaskNode": "C", "GUID": "c", "TaskId": "c", "Cost": 3, "Place": [260, 5], "Next": ["D"]},
    {"StoryNode": "AfterB", "GUID": "b1", "StoryCommands": "delay 1", "Next": ["LaterB"]},
    {"StoryNode": "LaterB", "GUID": "b2", "StoryCommands": "delay 1"}
])";
// The opening has the same name as the one in the first chapter but its own GUID: names are looked
// up within a graph, while GUIDs must differ across all of them.
constexpr auto nextChapter = R"([
    {"ChapterNode": "Chapter", "GUID": "ch2", "Chapter": 2, "Next": ["Opening"], "Tasks": ["E"]},
    {"StoryNode": "Opening", "GUID": "opening2", "StoryCommands": "set second"},
    {"TaskNode": "E", "GUID": "e", "TaskId": "e"}
])";

TEST_F(GraphTest, TasksOpenWhenAllBeforeThemAreDone) {
    Enter({"[]", diamond, nextChapter});
    auto& graph = *StoryUtil::CurrentGraph();
    // The costs add up: 4 + 1 + 2 + 3 = 10.
    EXPECT_EQ(graph.GetChapterNode()->TotalCost, 10);
    // Sorted by the first number of Place: A at 100, C at 260, B at 300, D at 600. The file has
    // them as D, A, B, C, and GetTaskIds below keeps that order.
    EXPECT_EQ(Names(graph.GetAllTasks()), "A C B D ");
    EXPECT_EQ(Names(graph.GetActiveTasks()), "A ");
    EXPECT_FALSE(StoryUtil::IsFirstTaskComplete(1));
    Finish("a");
    EXPECT_TRUE(StoryUtil::IsFirstTaskComplete(1));
    EXPECT_EQ(Names(graph.GetActiveTasks()), "B C ");
    // One task of four is done.
    EXPECT_EQ(StoryUtil::GetChapterProgress(), 0.25f);
    Finish("c");
    EXPECT_EQ(Names(graph.GetActiveTasks()), "B ");

    // B is done, but its second story is still to be told. D is open all the same, since it is reached through C.
    Task("b").PlayNextStory();
    EXPECT_TRUE(Task("b").IsActive());
    // AfterB is a delay of one second, so it has ended by now and b1 is told, while LaterB is
    // still to come.
    engine::RunSeconds(1.1f);
    EXPECT_EQ(Told(), "b1 ");
    Task("b").SetComplete();
    EXPECT_EQ(Names(graph.GetActiveTasks()), "B D ");
    EXPECT_TRUE(Task("d").HasStoryDependency());
    // SetComplete alone isn't enough for B to count as complete. The next line stands for telling
    // LaterB, and only then does B leave the active tasks.
    EXPECT_FALSE(StoryUtil::IsTaskComplete("b"));
    BaseNode::SetNodeState("b2", NodeState::COMPLETE);
    EXPECT_TRUE(StoryUtil::IsTaskComplete("b"));
    EXPECT_EQ(Names(graph.GetActiveTasks()), "D ");
    // -1 asks for the tasks of all chapters, a positive number for those of one.
    EXPECT_EQ(StoryUtil::GetTaskIds(-1), (std::vector<std::string>{"d", "a", "b", "c", "e"}));
    EXPECT_EQ(StoryUtil::GetTaskIds(2), std::vector<std::string>{"e"});
}

TEST_F(GraphTest, TheChaptersEndPaysOnceAndOpensTheNextOne) {
    Enter({"[]", diamond, nextChapter});
    // One idle moment tells one story, even where Next links two of them.
    BeIdle();
    EXPECT_EQ(Told(), "opening ");
    BeIdle();
    EXPECT_EQ(Told(), "more ");
    BeIdle();
    EXPECT_EQ(Told(), "") << "now the player must do something";
    for (auto guid : {"a", "b", "c", "d", "b1", "b2"}) BaseNode::SetNodeState(guid, NodeState::COMPLETE);
    int coins = PlayerState::GetCoinCurrency();
    // The states were set behind the story's back, so an event is pushed to make it look at the
    // chapter again at the next idle moment.
    GameManager->CurrentWorld->Story.PushIdleEvent(NodeEventType::EVENT_RESUME);
    BeIdle();
    engine::RunSeconds(5);
    EXPECT_EQ(PlayerState::GetCoinCurrency(), coins + 50);
    EXPECT_EQ(PlayerState::GetInt("pch1"), 2);
    // The new chapter must have reached the stored preferences too, not just the player state in
    // memory.
    EXPECT_EQ(engine::Preferences->Number("pch1"), 2);
    EXPECT_EQ(StoryUtil::GetCurrentChapterNum(), 2);
    BeIdle();
    EXPECT_EQ(Told(), "opening2 ");
    // One more idle moment after the new opening, to see that the reward isn't paid again.
    BeIdle();
    EXPECT_EQ(PlayerState::GetCoinCurrency(), coins + 50);
}

TEST_F(GraphTest, AChapterWhoseFileNamesAnotherNumberPaysAndEnds) {
    for (std::string number : {"0", "2"}) {
        SCOPED_TRACE(number);
        // The round before has moved the player on to chapter 2, so each one starts from 1 again.
        StoryUtil::SetPlayerChapter(1);
        std::string chapter = diamond;
        // The digit is the 12th character of the text searched for, hence the offset of 11.
        // Whether the file then says 0 or 2, the player goes from 1 to 2, since the place in the
        // list counts and not the number in the file.
        chapter.replace(chapter.find("\"Chapter\": 1") + 11, 1, number);
        Enter({"[]", chapter, nextChapter});
        for (auto guid : {"opening", "more", "a", "b", "c", "d", "b1", "b2"})
            BaseNode::SetNodeState(guid, NodeState::COMPLETE);
        int coins = PlayerState::GetCoinCurrency();
        BeIdle();
        engine::RunSeconds(5);
        EXPECT_EQ(StoryUtil::GetPlayerChapter(), 2);
        EXPECT_EQ(PlayerState::GetCoinCurrency(), coins + 50);
    }
}

// The phone lay there, with the rewards open or just before, while the player went on elsewhere.
TEST_F(GraphTest, AChapterThatAnotherDeviceHasEndedIsNotEndedTwice) {
    MenuManager->Init();
    // In the first round the rewards are already open when the chapter changes. In the second it
    // changes before the idle moment, so they must not open at all. Neither may pay.
    for (bool isShown : {true, false}) {
        SCOPED_TRACE(isShown);
        StoryUtil::SetPlayerChapter(1);
        Enter({"[]", diamond, nextChapter});
        for (auto guid : {"opening", "more", "a", "b", "c", "d", "b1", "b2"})
            BaseNode::SetNodeState(guid, NodeState::COMPLETE);
        int coins = PlayerState::GetCoinCurrency();
        if (isShown) BeIdle();
        EXPECT_EQ(bool(MenuManager->GetMenu(GameConst::Menu_RewardsMenu)), isShown);
        // Stands for the progress that arrives from the other device.
        StoryUtil::SetPlayerChapter(2);
        if (!isShown) BeIdle();
        // Closes the rewards if they are open. The seconds after it give a late payment time to
        // show in the coins.
        MenuManager->PopAll();
        engine::RunSeconds(5);
        EXPECT_EQ(StoryUtil::GetPlayerChapter(), 2);
        EXPECT_EQ(StoryUtil::GetCurrentChapterNum(), 2);
        EXPECT_EQ(PlayerState::GetCoinCurrency(), coins);
    }
}

// A story that can't be told must not stop those after it, and one of instant steps has its last word.
TEST_F(GraphTest, NoStoryLeavesThePlayerInAWorldWithoutButtons) {
    // Builds a chapter around the given opening script. Its task has a chain of two stories, the
    // last of which ends with the buttons shown.
    auto opening = [](const std::string& script) {
        return R"([{"ChapterNode": "Chapter", "GUID": "ch", "Chapter": 1, "Next": ["Opening"], "Tasks": ["A"]},
                   {"StoryNode": "Opening", "GUID": "opening", "StoryCommands": ")" +
               script + R"("},
                   {"TaskNode": "A", "GUID": "a", "Story": ["First"]},
                   {"StoryNode": "First", "GUID": "first", "StoryCommands": "set first", "Next": ["Then"]},
                   {"StoryNode": "Then", "GUID": "then", "StoryCommands": "show_hud true"}])";
    };
    // An empty script, a misspelt command, and one made of instant steps. The doubled backslash
    // reaches the JSON as \n and becomes a line break there.
    for (std::string script : {"", "shw_hud true", "set seen\\nshow_hud true"}) {
        GameManager->SetHUDState(HUDState::ALL);
        // First counts as told and Then doesn't, so Then is still due in each round, though the
        // round before has told it.
        BaseNode::SetNodeState("first", NodeState::COMPLETE);
        BaseNode::SetNodeState("then", NodeState::INACTIVE);
        Enter({"[]", opening(script)});
        BeIdle();
        EXPECT_EQ(GameManager->HUDState(), HUDState::ALL) << script;
        BeIdle();
        EXPECT_EQ(GameManager->HUDState(), HUDState::ALL) << script;
        EXPECT_EQ(BaseNode::GetNodeState("then"), NodeState::COMPLETE) << script;
        GameManager->CurrentWorld->Shutdown();
    }
}

// Otherwise its task would never be done, and its chapter never end.
TEST_F(GraphTest, NoTaskWaitsForAStoryThatCannotBeTold) {
    Enter({"[]", R"([{"TaskNode": "A", "GUID": "a", "TaskId": "a", "Story": ["Misspelt"]},
                     {"StoryNode": "Misspelt", "GUID": "x", "StoryCommands": "shw_hud true", "Next": ["Then"]},
                     {"StoryNode": "Then", "GUID": "then", "StoryCommands": "show_hud true"}])"});
    // PlayNextStory passes over the misspelt story and tells the one behind it, which is why it
    // still returns true.
    EXPECT_TRUE(Task("a").PlayNextStory());
    EXPECT_EQ(Told(), "then ");
    Task("a").SetComplete();
    // The chapter is complete even though x stays untold: a story that can't be played doesn't
    // hold its task back.
    EXPECT_TRUE(StoryUtil::CurrentGraph()->IsChapterComplete());
    EXPECT_EQ(BaseNode::GetNodeState("x"), NodeState::INACTIVE) << "it is told once somebody has mended it";
}

TEST_F(GraphTest, StoriesFollowAWonLevelAndAStartedTask) {
    // Cheer may repeat and so is told after each win. Hint lacks that mark, and its second part
    // follows at a later idle moment.
    constexpr auto events = R"([
        {"EventNode": "Win", "GUID": "w", "GameEvent": "EVENT_WIN_GAME", "Story": ["Cheer"]},
        {"StoryNode": "Cheer", "GUID": "cheer", "CanRepeat": true, "StoryCommands": "set cheer"},
        {"EventNode": "Task", "GUID": "t", "GameEvent": "EVENT_POST_TASK", "Story": ["Hint"]},
        {"StoryNode": "Hint", "GUID": "hint", "StoryCommands": "set hint", "Next": ["Hint2"]},
        {"StoryNode": "Hint2", "GUID": "hint2", "StoryCommands": "set hint"}
    ])";
    constexpr auto chapter = R"([{"ChapterNode": "C", "GUID": "c", "Chapter": 1, "Tasks": ["A"]},
                                 {"TaskNode": "A", "GUID": "a"}])";
    Enter({events, chapter});
    BeIdle();
    // Fires the event, allows one idle moment and returns what was told in it.
    auto after = [&](OzmEvent<>& event) {
        event.Invoke();
        BeIdle();
        return Told();
    };
    // The same event comes after lost levels too, so what was won decides whether the story is
    // told.
    GameManager->PostGameInfo.wonGame = false;
    EXPECT_EQ(after(GlobalEvent->LevelComplete), "");
    GameManager->PostGameInfo.wonGame = true;
    for (int i = 0; i < 2; i++) EXPECT_EQ(after(GlobalEvent->LevelComplete), "cheer ");
    EXPECT_EQ(after(GlobalEvent->TaskPlayed), "hint ");
    BeIdle();
    EXPECT_EQ(Told(), "hint2 ") << "the chain goes on by itself";
}

// An older version has told both in one.
TEST_F(GraphTest, WhoKnowsTheSecondPartOfAStoryIsNotToldTheFirst) {
    Enter({"[]", diamond});
    EXPECT_EQ(Task("b").GetNextStory()->NodeName, "AfterB");
    BaseNode::SetNodeState("b2", NodeState::COMPLETE);
    // b1 was never set. The completed story behind it is enough for the chain to have nothing left
    // to tell.
    EXPECT_FALSE(Task("b").GetNextStory());
}

// The same for what opens a chapter. Its land lies free as before.
TEST_F(GraphTest, WhoKnowsTheSecondPartOfAnOpeningIsNotToldTheFirst) {
    Enter({"[]", diamond});
    BaseNode::SetNodeState("more", NodeState::COMPLETE);
    // The chapter counts as cleared through More alone, though Opening itself was never marked as
    // told.
    EXPECT_EQ(StoryUtil::GetClearedChapter(), 1);
    BeIdle();
    EXPECT_EQ(Told(), "");
}

// A newer version has added it. The next task waits until it is told.
TEST_F(GraphTest, ADoneTaskTellsWhatIsNew) {
    for (std::string kind : {"TaskNode", "AutoTaskNode"}) {
        SCOPED_TRACE(kind);
        std::string chapter = diamond;
        // The text searched for includes the name B, so only that node changes its kind. The 8
        // letters of TaskNode are replaced, and the quote before them stays.
        chapter.replace(chapter.find("TaskNode\": \"B\""), 8, kind);
        Enter({"[]", chapter});
        // The first round has told b2, so it must be made new again for the second.
        BaseNode::SetNodeState("b2", NodeState::INACTIVE);
        for (auto guid : {"opening", "more", "a", "b", "b1", "c"}) BaseNode::SetNodeState(guid, NodeState::COMPLETE);
        BeIdle();
        // LaterB is a delay of one second. Two seconds let it end, and only then may D be the
        // active task.
        engine::RunSeconds(2);
        EXPECT_EQ(Told(), "b2 ");
        EXPECT_EQ(Names(StoryUtil::GetActiveTasks()), "D ");
        GameManager->CurrentWorld->Shutdown();
    }
}

TEST_F(GraphTest, WhatIsChosenCountsOnceItIsSaved) {
    using enum TaskState;
    TaskStateManager::SetWorldTaskState("door", CHOICE0);
    TaskStateManager::SetSelection("door", CHOICE2);
    // GetState prefers a pending selection, while GetWorldTaskState knows only what is saved.
    // Completing the task below turns the first into the second.
    EXPECT_EQ(TaskStateManager::GetState("door"), CHOICE2);
    EXPECT_EQ(TaskStateManager::GetWorldTaskState("door"), CHOICE0);
    Enter({"[]", R"([{"TaskNode": "Door", "GUID": "g", "TaskId": "door"}])"});
    Task("door").SetComplete();
    EXPECT_EQ(TaskStateManager::GetWorldTaskState("door"), CHOICE2);
    TaskStateManager::SetWorldTaskState("door", CHOICE1);
    // Completing the task has used up the selection, so saving again must not bring CHOICE2 back
    // over CHOICE1.
    TaskStateManager::SaveSelection("door");
    EXPECT_EQ(TaskStateManager::GetState("door"), CHOICE1) << "nothing was pending";
    TaskStateManager::SetTaskChoicePurchased("ch7_chooserecords", 1);
    EXPECT_TRUE(PlayerState::GetBool("main.choice_purchased.ch7_chooserecords.1"));
    EXPECT_EQ(TaskStateManager::GetState(""), INCOMPLETE);
}

TEST_F(GraphTest, ThePlacesOfTasksAreFoundByTheirIds) {
    auto well = engine::Template::Read(R"({"PlaceOfTask": {"TaskId": "well"}})", "Well");
    // Both copies carry the same id. Destroying the second must not take away the entry under
    // which the first is found.
    auto first = engine::Instantiate(well), second = engine::Instantiate(well);
    engine::Destroy(second);
    engine::RunFrames(1);
    EXPECT_TRUE(TaskStateManager::IsTaskLoaded("well")) << "the first one is still there";
    auto finder = engine::SceneObject::Make("Finder")->Add<TaskFinder>();
    finder->SetHideDelay(1.5f);
    finder->HideTaskObject("well");
    // Hiding waits for the delay of 1.5 seconds: at 1.4 the object is still active, at 1.6 it is
    // gone. Showing doesn't wait for it and needs just a few frames.
    engine::RunSeconds(1.4f);
    EXPECT_TRUE(first->Active());
    engine::RunSeconds(0.2f);
    EXPECT_FALSE(first->Active());
    finder->ShowTaskObject("well");
    engine::RunFrames(2);
    EXPECT_TRUE(first->Active());
    finder->ShowTaskObject("nothing");
    engine::RunFrames(2);
    EXPECT_EQ(Logged(), "Couldn't find task: nothing\n");
    engine::Destroy(first);
    engine::RunFrames(1);
    EXPECT_FALSE(TaskStateManager::IsTaskLoaded("well"));
}

TEST_F(GraphTest, MistakesInGraphsAreNamed) {
    Enter({R"([{"StoryNode": "A", "GUID": "x", "Next": ["B"], "Colour": 1},
  {"StoryNode": "C"}, {"Story": "D"},
  {"StoryNode": "E", "GUID": "e", "Next": ["F"]}, {"StoryNode": "F", "GUID": "f", "Next": ["E"]}])",
           R"([{"StoryNode": "A", "GUID": "x"}])"});
    std::string log = Logged();
    for (auto line :
         {"graph:1: StoryNode has no field 'Colour'", "graph:1: there is no node 'B'", "graph:2: the node has no GUID",
          "graph:2: a node begins with its class and name", "graph:3: 'E' leads back to 'F'",
          "Duplicate GUID found in graph 1-0 (x)", "Duplicate story GUID detected. Game will not run."})
        EXPECT_NE(log.find(line), std::string::npos) << line << "\nin\n" << log;
    EXPECT_EQ(BaseNode::CreateGUID().size(), 22u);
}
}
