/*
 * Answers questions about the story from three sources: the graphs that the current world tells
 * from, the world entry's list of graphs by chapter, and the player's saved chapter. CurrentGraph
 * and CurrentGlobalGraph give null without a world, and their callers here turn that into an empty
 * answer. Chapters asked for by number are read from the world entry, so they needn't be the one
 * being told. AdvanceChapter compares the saved chapter with the told graph before it counts up,
 * then has the world set its graph again.
 */
#include "world/story_util.h"
#include "app/config/game_config.h"
#include "app/config/world/world_config.h"
#include "app/game/game_manager.h"
#include "app/store/player_currency.h"
#include "core/log/log.h"
#include "world/world_manager.h"
#include <unordered_set>

namespace StoryUtil {

StoryGraph* CurrentGraph() {
    auto world = GameManager->CurrentWorld;
    return world ? world->Story.GetGraph() : nullptr;
}
StoryGraph* CurrentGlobalGraph() {
    auto world = GameManager->CurrentWorld;
    return world ? world->Story.GetGlobalGraph() : nullptr;
}

// Takes null as well, so callers can pass on a failed lookup and get false.
static bool IsReleased(const ChapterNode* node) { return node && node->Chapter <= GameConfig::MaxChapter(); }

ChapterNode* GetChapterNode() {
    auto* graph = CurrentGraph();
    return graph ? graph->GetChapterNode() : nullptr;
}
ChapterNode* GetChapterNode(int chapter) {
    auto& graphs = GameManager->WorldEntry().StoryGraphs;
    // The chapter is the index in the list, and an entry may be null: chapter 3 needs at least
    // four entries and a graph in the fourth.
    bool isThere = chapter >= 0 && std::size_t(chapter) < graphs.size() && graphs[std::size_t(chapter)];
    auto* node = isThere ? graphs[std::size_t(chapter)]->GetChapterNode() : nullptr;
    return IsReleased(node) ? node : nullptr;
}
int GetCurrentChapterNum() {
    auto* node = GetChapterNode();
    return node ? node->Chapter : 0;
}

int GetClearedChapter() {
    int chapter = GetPlayerChapter();
    auto* node = GetChapterNode();
    auto* opening = node ? node->GetNextStory("Next") : nullptr;
    // While the chapter's next step is still its opening story, its land isn't reached yet, so a
    // player in chapter 5 gets 4. Once something else comes next, the answer is 5.
    if (opening && opening == node->GetNext()) chapter--;
    return GameManager->ClampChapter(chapter);
}

bool IsPlayerChapterTold() {
    auto* told = CurrentGraph();
    auto& graphs = GameManager->WorldEntry().StoryGraphs;
    auto chapter = std::size_t(GetPlayerChapter());
    // The graphs are compared by address. Without a told graph the answer is true, so
    // AdvanceChapter still counts up; a told graph that isn't the one at the player's chapter
    // gives false.
    return !told || (chapter < graphs.size() && graphs[chapter].get() == told);
}
void AdvanceChapter() {
    // If the saved chapter has already moved on, counting again would skip one: with chapter 4
    // told and 5 saved, it stays 5. SetGraph comes last, after the saved chapter has its new
    // value.
    if (IsPlayerChapterTold()) SetPlayerChapter(GetPlayerChapter() + 1);
    if (auto world = GameManager->CurrentWorld) world->Story.SetGraph();
}

BaseNode* GetNodeByGUID(std::string_view guid) {
    for (auto* graph : {CurrentGraph(), CurrentGlobalGraph()})
        if (auto* node = graph ? graph->FindByGUID(guid) : nullptr) return node;
    return nullptr;
}
void SetComplete(std::string_view nodeGuid) {
    if (auto* node = GetNodeByGUID(nodeGuid)) node->SetComplete();
}

std::vector<TaskNode*> GetActiveTasks() {
    auto* graph = CurrentGraph();
    return graph ? graph->GetActiveTasks() : std::vector<TaskNode*>();
}
TaskNode* GetCurrentTask() {
    auto tasks = GetActiveTasks();
    return tasks.empty() ? nullptr : tasks.front();
}
bool IsTaskAffordable() {
    int leaves = PlayerState::GetLeavesBalance();
    // A cost equal to the balance is affordable. Without active tasks the answer is false.
    return std::ranges::any_of(GetActiveTasks(), [&](TaskNode* task) { return task->GetCost() <= leaves; });
}

std::vector<std::string> GetTaskIds(int chapterFilter) {
    std::vector<std::string> ids;
    auto graphs = WorldConfig::GetWorldEntry(0).StoryGraphs;
    for (std::size_t i = 0; i < graphs.size(); i++) {
        // The index in the list is the chapter, so a filter of 2 takes only the third graph. A
        // filter that fits no graph leaves the result empty.
        if (!graphs[i] || (chapterFilter != -1 && chapterFilter != int(i))) continue;
        for (auto* task : graphs[i]->GetAllNodes<TaskNode>()) ids.push_back(task->TaskId);
    }
    return ids;
}
float GetChapterProgress() {
    // This also guards the next line: a chapter node can only come from a graph, so CurrentGraph()
    // isn't null after it.
    if (!IsReleased(GetChapterNode())) return 0;
    auto tasks = CurrentGraph()->GetAllNodes<TaskNode>();
    auto complete = std::ranges::count_if(tasks, &TaskNode::IsComplete);
    // The casts keep the fraction, so 3 of 4 tasks give 0.75 and not 0. A chapter without tasks
    // gives 0 instead of dividing by zero.
    return tasks.empty() ? 0 : float(complete) / float(tasks.size());
}

EventNode* GetEventNode(NodeEventType event) {
    auto* graph = CurrentGlobalGraph();
    auto nodes = graph ? graph->GetAllNodes<EventNode>() : std::vector<EventNode*>();
    // If several nodes answer to the same event, the first in the graph's order is taken.
    auto node = std::ranges::find(nodes, event, &EventNode::GameEvent);
    return node == nodes.end() ? nullptr : *node;
}
bool IsFirstTaskComplete(int chapter) {
    auto* node = GetChapterNode(chapter);
    // The output may be missing or lead to another kind of node. The cast then gives null, and the
    // answer is false.
    auto* task = node ? dynamic_cast<TaskNode*>(node->GetOutput("Tasks")) : nullptr;
    return task && task->IsComplete();
}

bool CheckDuplicateNodes() {
    bool isGood = true;
    // One set serves nodes and stories alike, so a story that shares its GUID with a node is found
    // too. It holds views, not copies, so the GUIDs must not change while the check runs.
    std::unordered_set<std::string_view> guids;
    // Marks the result as failed but lets the loops go on, so that one run reports all faults,
    // null entries included.
    auto complain = [&](const std::string& text) {
        Log::Error("StoryUtil", text);
        isGood = false;
    };
    auto& world = GameManager->WorldEntry();
    for (std::size_t i = 0; i < world.StoryGraphs.size(); i++) {
        auto& graph = world.StoryGraphs[i];
        if (!graph) {
            complain("NULL StoryGraph entry found. Check WorldConfig.");
            continue;
        }
        auto nodes = graph->GetAllNodes();
        for (std::size_t j = 0; j < nodes.size(); j++)
            if (!guids.insert(nodes[j]->GUID).second)
                complain(
                    gs::data::Format("Duplicate GUID found in graph {0}-{1} ({2})", int(i), int(j), nodes[j]->GUID));
    }
    for (auto& chapter : world.StoryConfigs) {
        if (!chapter) {
            complain("NULL StoryConfig entry found. Check WorldConfig.");
            continue;
        }
        for (auto& story : chapter->Stories)
            if (!guids.insert(story.GUID).second)
                complain(gs::data::Format("Duplicate GUID found in story {0})", story.Name));
    }
    return isGood;
}
}
