#pragma once
#include "core/records/rewards.h"
#include "engine/base/enum.h"
#include "engine/base/math.h"
#include "engine/scene/resources.h"
#include <optional>

namespace engine {
class Picture;
struct Json;
}
class StoryGraph;
class StoryNode;
class TaskNode;
struct StoryEntry;

// INACTIVE until something of the node has happened.
ENGINE_ENUM(NodeState, INACTIVE, ACTIVE, COMPLETE)

// After which events a story follows. The values are flags.
ENGINE_ENUM(NodeEventType, EVENT_NULL, EVENT_RESUME, EVENT_WIN_GAME, EVENT_POST_TASK = 4)

// A part of a story graph. The graph never changes; how far the player is with a node lies in the player's state, under
// the GUID. What plays a node stands in story_player.cpp.
class BaseNode : public engine::Record {
public:
    // A new identity: 22 characters that links and file names can hold.
    static std::string CreateGUID();

    static void SetNodeState(std::string_view guid, NodeState state);
    static NodeState GetNodeState(std::string_view guid);

    // The name that its graph knows it by.
    std::string NodeName;

    // Progress is stored under it: never change one.
    std::string GUID;

    // Where it stands when the graph is drawn. Tasks count from left to right, in columns 256 wide, and then by y.
    engine::Vector2 Place;

    virtual void SetComplete() { SetNodeState(GUID, NodeState::COMPLETE); }
    void SetActive() { SetNodeState(GUID, NodeState::ACTIVE); }
    virtual bool IsComplete() const { return GetNodeState(GUID) == NodeState::COMPLETE; }
    bool IsActive() const { return GetNodeState(GUID) == NodeState::ACTIVE; }

    // Where an output leads, in the order in which it is written. Each class of nodes has one input, so all that lead
    // here are simply the inputs.
    std::vector<BaseNode*> GetOutputs(std::string_view port) const;
    const std::vector<BaseNode*>& GetInputs() const { return _inputs; }

    // The first of them. Null without any.
    BaseNode* GetOutput(std::string_view port) const;
    BaseNode* GetNext() const { return GetOutput("Next"); }

    // Something before it must be complete first: a task, a story or a check.
    bool HasDependency() const { return HasOtherDependency(nullptr); }
    bool HasOtherDependency(const BaseNode* owner) const;

    // The first story of its chain that is not complete, or null. Whoever knows a later one knows those before it, too:
    // an older version may have told them as one. The stories that open a chapter begin at its port Next.
    StoryNode* GetNextStory(std::string_view port = "Story") const;

    // Itself and all that it leads to, depth first. What is reached twice comes twice.
    std::vector<BaseNode*> GetNodeAndChildren();

    StoryGraph* Graph() const { return _graph; }
    void Describe(engine::Fields& fields) override;

private:
    friend class StoryGraph;

    // Whether there is a way to the other one. Each node leads to itself.
    bool LeadsTo(const BaseNode* node) const;

    struct Output {
        std::string port;
        BaseNode* node;
    };
    std::vector<Output> _outputs;
    std::vector<BaseNode*> _inputs;
    StoryGraph* _graph = nullptr;
};

// What others wait for until it is complete.
class FlowNode : public BaseNode {};

// A place of the chapter's land that the player is told about.
struct ChapterPOI {
    std::string Name;
    std::shared_ptr<engine::Picture> Icon;
    std::string WorldLocatorName;
    void Describe(engine::Fields& fields);
};

// Each graph of a chapter has one. Its output Next leads to the opening story, Tasks to the first tasks.
class ChapterNode : public BaseNode {
public:
    int Chapter = 0;
    std::string Name;

    // Terms: the title, and what is said at the chapter's end.
    std::string LocKey, FinishLocKey;

    // For tasks without a picture of their own.
    std::string ImageName;

    std::shared_ptr<engine::Picture> AnimalIcon;

    // The object that runs around the chapter's land.
    std::string ZoneSpline;

    std::vector<ChapterPOI> PointsOfInterest;
    std::optional<std::vector<SerializedRedeemableItem>> Rewards;

    // Leaves for all its tasks, as authored.
    int TotalCost = 0;
    void AdjustTotalCost(int addCost) { TotalCost += addCost; }

    void Describe(engine::Fields& fields) override;
};

// Something that the player mends for leaves. Outputs: Next, Story, StateNode.
class TaskNode : public FlowNode {
public:
    std::string Name, LocKey;

    // In leaves. Ask GetCost, which knows the experiments.
    int Cost = 0;

    std::shared_ptr<engine::Picture> TaskIcon;

    // The place in the world that it mends.
    std::string TaskId;

    int GetCost() const;

    // It is done, and all its stories have been told.
    bool IsCompleteAll() const { return IsComplete() && !GetNextStory(); }

    // A task before it still has a story to tell.
    bool HasStoryDependency() const;

    // Starts the task, or goes on with it. False when nothing is left to tell.
    bool PlayNextStory();

    // Also keeps what the player has chosen for it.
    void SetComplete() override;

    class StateCheckNode* GetStateNode() const;
    void ApplyStateCheck() const;
    void Describe(engine::Fields& fields) override;
};

// A task that goes on by itself.
class AutoTaskNode : public TaskNode {
public:
    bool AutoComplete = true;
    void Describe(engine::Fields& fields) override;
};

// One of several nodes that together are one task.
class MultiTaskNode : public TaskNode {
public:
    int Part = 1, TotalParts = 1;
    void Describe(engine::Fields& fields) override;
};

// A story, written here or in the chapter's list of stories. Output: Next.
class StoryNode : public FlowNode {
public:
    // It is told again whenever its turn comes.
    bool CanRepeat = false;

    std::string StoryCommands;

    // An entry of the chapter's list, whose script counts instead.
    std::string SelectedStoryGUID;

    // Tells the first story from here on that is not complete. False when there is none, or none that can be played.
    bool Play();

    const StoryEntry* GetStoryEntry() const;
    const std::string& GetCommands() const;
    bool IsComplete() const override { return _hasNothingToTell || (!CanRepeat && BaseNode::IsComplete()); }
    bool IsCompleteNoRepeat() const { return BaseNode::IsComplete(); }
    void Describe(engine::Fields& fields) override;

private:
    // Its script was found to hold no command. Tasks and chapters don't wait for it, and the next start tries it again.
    bool _hasNothingToTell = false;
};

// Brings the world into the state that a task wants.
class StateCheckNode : public FlowNode {
public:
    std::string StoryCommands;
    void ApplyStateChanges() const;
    void Describe(engine::Fields& fields) override;
};

// Stories that follow an event. Output: Story.
class EventNode : public BaseNode {
public:
    NodeEventType GameEvent = NodeEventType::EVENT_NULL;
    void Describe(engine::Fields& fields) override;
};

// A note at another node.
class MarkerNode : public BaseNode {
public:
    std::string Note;

    // The name of the node.
    std::string Ref;

    void Describe(engine::Fields& fields) override;
};

// The stories and tasks of a chapter, in a .graph file: a list of nodes, each with its class and name, its fields, and
// for each output the names of the nodes that it leads to. A link that closes a circle is left out, with an error.
//     {"TaskNode": "HealLion", "GUID": "...", "Cost": 1, "TaskId": "ch1_liamheal", "Next": ["MendDoor"]}
class StoryGraph : public engine::Asset {
public:
    static std::shared_ptr<StoryGraph> Read(const engine::Json& nodes, std::string_view file);

    // Null for a graph without one.
    ChapterNode* GetChapterNode() const { return _chapterNode; }

    // Tells the chapter's next story. False when the player must do something first.
    bool Play();

    // Those that the player can do now. None before the chapter is released.
    std::vector<TaskNode*> GetActiveTasks() const;

    // From left to right.
    std::vector<TaskNode*> GetAllTasks() const;

    bool IsChapterComplete() const;

    // The opening stories with all that they lead to.
    std::vector<BaseNode*> GetAllStartupNodes() const;

    MarkerNode* GetMarker(std::string_view note) const;
    BaseNode* FindByGUID(std::string_view guid) const;

    // Those of one class, in the order of the file.
    template <class T = BaseNode> std::vector<T*> GetAllNodes() const {
        std::vector<T*> found;
        for (auto& node : _nodes)
            if (auto* wanted = dynamic_cast<T*>(node.get())) found.push_back(wanted);
        return found;
    }

private:
    void Connect(const engine::Json& nodes, std::string_view file);
    std::vector<std::shared_ptr<BaseNode>> _nodes;
    ChapterNode* _chapterNode = nullptr;
};
