/*
 * Reads the graph of a chapter from a .graph file and answers which tasks, stories and markers it
 * holds and which tasks are open. Read() first makes the nodes and then connects them by name,
 * because a node may name one that comes later in the file. The graph owns its nodes, which refer
 * to each other by plain pointers along named ports such as "Next" and "Tasks". Progress isn't
 * kept in the graph but in PlayerState, under the GUID of the node. Connections that would close a
 * circle are refused, and the recursive walks rely on that.
 */
#include "app/config/world/story_graph.h"
#include "app/config/config_sections.h"
#include "app/config/game_config.h"
#include "app/config/world/world_config.h"
#include "app/player/player_state.h"
#include "app/player/state_key.h"
#include "core/constants/state_keys.h"
#include "core/log/log.h"
#include "engine/base/log.h"
#include "engine/base/record.h"
#include "engine/render/picture.h"
#include "gs/data/numeric_utils.h"
#include <random>

// ReadNode finds a class by the name given here, which is the first key of a node in the file. A
// new kind of node needs such a line too, and a renamed one breaks the files that use it.
static const engine::Register<ChapterNode> chapterNode("ChapterNode");
static const engine::Register<TaskNode> taskNode("TaskNode");
static const engine::Register<AutoTaskNode> autoTaskNode("AutoTaskNode");
static const engine::Register<MultiTaskNode> multiTaskNode("MultiTaskNode");
static const engine::Register<StoryNode> storyNode("StoryNode");
static const engine::Register<StateCheckNode> stateCheckNode("StateCheckNode");
static const engine::Register<EventNode> eventNode("EventNode");
static const engine::Register<MarkerNode> markerNode("MarkerNode");

// ---------------------------------------------------------------------- What a file says of a node

void BaseNode::Describe(engine::Fields& fields) { ENGINE_FIELDS(GUID, Place); }
void ChapterPOI::Describe(engine::Fields& fields) { ENGINE_FIELDS(Name, Icon, WorldLocatorName); }
void ChapterNode::Describe(engine::Fields& fields) {
    BaseNode::Describe(fields);
    ENGINE_FIELDS(Chapter, Name, LocKey, FinishLocKey, ImageName, AnimalIcon, ZoneSpline, PointsOfInterest, Rewards);
}
void TaskNode::Describe(engine::Fields& fields) {
    FlowNode::Describe(fields);
    ENGINE_FIELDS(Name, LocKey, Cost, TaskIcon, TaskId);
}
void AutoTaskNode::Describe(engine::Fields& fields) {
    TaskNode::Describe(fields);
    ENGINE_FIELDS(AutoComplete);
}
void MultiTaskNode::Describe(engine::Fields& fields) {
    TaskNode::Describe(fields);
    ENGINE_FIELDS(Part, TotalParts);
}
void StoryNode::Describe(engine::Fields& fields) {
    FlowNode::Describe(fields);
    ENGINE_FIELDS(CanRepeat, StoryCommands, SelectedStoryGUID);
}
void StateCheckNode::Describe(engine::Fields& fields) {
    FlowNode::Describe(fields);
    ENGINE_FIELDS(StoryCommands);
}
void EventNode::Describe(engine::Fields& fields) {
    BaseNode::Describe(fields);
    ENGINE_FIELDS(GameEvent);
}
void MarkerNode::Describe(engine::Fields& fields) {
    BaseNode::Describe(fields);
    ENGINE_FIELDS(Note, Ref);
}

// ---------------------------------------------------------------------- Nodes

std::string BaseNode::CreateGUID() {
    std::random_device random;
    std::string bytes(16, '\0');
    for (char& byte : bytes) byte = char(random());
    // 16 bytes are 128 bits, and at 6 bits a character they need 22 characters. Base64 may fill up
    // to 24 with padding, which is cut off here.
    return gs::util::Base64URLSafe::Encode(bytes).substr(0, 22);
}

// The key is made from the GUID alone, so a node can be renamed or moved without losing progress,
// but not given another GUID.
static std::string StateKeyOf(std::string_view guid) {
    return StateKey(GameConst::PLAYER_STORY_PREFIX, "ns_" + std::string(guid));
}
void BaseNode::SetNodeState(std::string_view guid, NodeState state) {
    // Stored as a number, so the values of NodeState have to keep their meaning.
    PlayerState::SetValue(StateKeyOf(guid), int(state));
}
NodeState BaseNode::GetNodeState(std::string_view guid) { return NodeState(PlayerState::GetInt(StateKeyOf(guid))); }

std::vector<BaseNode*> BaseNode::GetOutputs(std::string_view port) const {
    std::vector<BaseNode*> nodes;
    for (auto& output : _outputs)
        if (output.port == port) nodes.push_back(output.node);
    return nodes;
}
BaseNode* BaseNode::GetOutput(std::string_view port) const {
    auto output = std::ranges::find(_outputs, port, &Output::port);
    return output == _outputs.end() ? nullptr : output->node;
}
bool BaseNode::HasOtherDependency(const BaseNode* owner) const {
    return std::ranges::any_of(_inputs, [&](const BaseNode* node) {
        // Inputs that aren't FlowNodes don't hold a node back, and neither does the owner, from
        // which the caller comes.
        return node != owner && dynamic_cast<const FlowNode*>(node) && !node->IsComplete();
    });
}
// Follows the chain of stories and answers the first open one after the last that is complete.
// With A open, B complete, C and D open, it is C: B resets what A had set. Null when the chain
// ends with a complete story or has none.
StoryNode* BaseNode::GetNextStory(std::string_view port) const {
    StoryNode* first = nullptr;
    auto* story = dynamic_cast<StoryNode*>(GetOutput(port));
    for (; story; story = dynamic_cast<StoryNode*>(story->GetNext())) {
        if (story->IsComplete())
            first = nullptr;
        else if (!first)
            first = story;
    }
    return first;
}
// Depth first, and without removing duplicates: if A leads to B and C, and both lead to D, the
// result is A, B, D, C, D. It ends because the graph has no circles.
std::vector<BaseNode*> BaseNode::GetNodeAndChildren() {
    std::vector<BaseNode*> nodes{this};
    for (auto& output : _outputs) {
        auto below = output.node->GetNodeAndChildren();
        nodes.insert(nodes.end(), below.begin(), below.end());
    }
    return nodes;
}

bool BaseNode::LeadsTo(const BaseNode* node) const {
    std::vector<const BaseNode*> reached{this};
    // The list is also the queue and grows during the loop, hence the index instead of iterators.
    // It begins with this node, so a node leads to itself.
    for (std::size_t i = 0; i < reached.size(); i++)
        for (auto& output : reached[i]->_outputs)
            if (!std::ranges::count(reached, output.node)) reached.push_back(output.node);
    return std::ranges::count(reached, node) > 0;
}

int TaskNode::GetCost() const { return GameConfig::instance().AbTests->TasksCostOneLeaf ? 1 : Cost; }
bool TaskNode::HasStoryDependency() const {
    // True while a task before this one has a story that is still to be told, even if that task
    // itself is complete.
    return std::ranges::any_of(GetInputs(), [](const BaseNode* node) {
        auto* task = dynamic_cast<const TaskNode*>(node);
        return task && task->GetNextStory();
    });
}
StateCheckNode* TaskNode::GetStateNode() const { return dynamic_cast<StateCheckNode*>(GetOutput("StateNode")); }
void TaskNode::ApplyStateCheck() const {
    if (auto* check = GetStateNode()) check->ApplyStateChanges();
}

const StoryEntry* StoryNode::GetStoryEntry() const {
    auto config = WorldConfig::instance();
    // Null without a selected story or without a WorldConfig; GetCommands then takes the commands
    // written in the node itself.
    return SelectedStoryGUID.empty() || !config ? nullptr : config->GetStoryByGuid(SelectedStoryGUID);
}
const std::string& StoryNode::GetCommands() const {
    auto* entry = GetStoryEntry();
    return entry ? entry->GetStoryCommands() : StoryCommands;
}

// ---------------------------------------------------------------------- The graph

std::vector<TaskNode*> StoryGraph::GetActiveTasks() const {
    std::vector<TaskNode*> active;
    // Chapters above MaxChapter have no open tasks, even if their graph is there.
    if (!_chapterNode || _chapterNode->Chapter > GameConfig::MaxChapter()) return active;
    auto first = _chapterNode->GetOutputs("Tasks");
    if (first.empty()) Log::Error("StoryGraph", "No task nodes are set.");
    // Goes through complete tasks along "Next" and stops at the first incomplete one on each way.
    // The lambda gets itself as an argument, since it has no name to call itself by. Where two
    // complete tasks lead to the same open one, the check with count keeps it from being listed
    // twice.
    auto visit = [&](auto& self, BaseNode* node) -> void {
        auto* task = dynamic_cast<TaskNode*>(node);
        if (!task) return;
        if (task->IsCompleteAll()) {
            for (auto* next : task->GetOutputs("Next")) self(self, next);
        } else if (!task->HasDependency() && !std::ranges::count(active, task)) {
            active.push_back(task);
        }
    };
    for (auto* node : first) visit(visit, node);
    return active;
}

std::vector<TaskNode*> StoryGraph::GetAllTasks() const {
    auto tasks = GetAllNodes<TaskNode>();
    // Sorts by columns 256 wide, then by height. A task at x 300, y 100 gets 65535 + 100 = 65635,
    // and one at x 500, y 40 gets 65575 and comes first, though it is further right. One at x 200,
    // y 900 gets 900 and precedes both.
    auto order = [](const TaskNode* task) { return int(task->Place.x) / 256 * 65535 + int(task->Place.y); };
    std::ranges::stable_sort(tasks, {}, order);
    return tasks;
}
bool StoryGraph::IsChapterComplete() const {
    // Also true for a graph without tasks.
    return std::ranges::all_of(GetAllNodes<TaskNode>(), &TaskNode::IsCompleteAll);
}
std::vector<BaseNode*> StoryGraph::GetAllStartupNodes() const {
    std::vector<BaseNode*> nodes;
    if (!_chapterNode) return nodes;
    for (auto* opening : _chapterNode->GetOutputs("Next")) {
        // A node that can be reached in several ways appears several times here.
        auto below = opening->GetNodeAndChildren();
        nodes.insert(nodes.end(), below.begin(), below.end());
    }
    return nodes;
}
MarkerNode* StoryGraph::GetMarker(std::string_view note) const {
    auto markers = GetAllNodes<MarkerNode>();
    auto marker = std::ranges::find(markers, note, &MarkerNode::Note);
    return marker == markers.end() ? nullptr : *marker;
}
BaseNode* StoryGraph::FindByGUID(std::string_view guid) const {
    auto node = std::ranges::find(
        _nodes, guid, [](auto& node) -> auto& { return node->GUID; });
    return node == _nodes.end() ? nullptr : node->get();
}

// ---------------------------------------------------------------------- Reading

static constexpr std::string_view ports[] = {"Next", "Tasks", "Story", "StateNode"};

static void Complain(const engine::Json& at, std::string_view file, const std::string& text) {
    engine::Log->Error(std::string(file) + ":" + std::to_string(at.line) + ": " + text);
}

// The class comes first, with the name of the node. Null when there is no such class.
static std::shared_ptr<BaseNode> ReadNode(const engine::Json& json, std::string_view file) {
    // Keys and items run in parallel: the first key is the class and its item the name, and the
    // rest are fields and ports.
    auto* type = json.keys.empty() ? nullptr : engine::Type::Find(json.keys[0]);
    std::shared_ptr<BaseNode> node(type ? type->MakeAs<BaseNode>() : nullptr);
    if (!node) {
        Complain(json, file, "a node begins with its class and name");
        return nullptr;
    }
    node->NodeName = json.items[0].text;
    for (std::size_t i = 1; i < json.keys.size(); i++) {
        // Ports name other nodes, which may not have been read yet. Connect deals with them.
        if (std::ranges::count(ports, json.keys[i])) continue;
        if (auto* field = type->FindField(json.keys[i]))
            ReadValue(field->In(node.get()), *field->kind, json.items[i], file, engine::UnknownKeys::Report);
        else
            Complain(json.items[i], file, json.keys[0] + " has no field '" + json.keys[i] + "'");
    }
    // Reported, but the node stays in the graph, so that others can still connect to it.
    if (node->GUID.empty())
        Complain(json, file, "the node has no GUID, so nobody can get past it. A new one: " + BaseNode::CreateGUID());
    return node;
}

void StoryGraph::Connect(const engine::Json& nodes, std::string_view file) {
    for (auto& json : nodes.items) {
        // Takes the first node of that name, so names have to be unique within a file.
        auto byName = [&](std::string_view name) {
            auto node = std::ranges::find(
                _nodes, name, [](auto& node) -> auto& { return node->NodeName; });
            return node == _nodes.end() ? nullptr : node->get();
        };
        auto* from = json.items.empty() ? nullptr : byName(json.items[0].text);
        // ReadNode has already complained about a node that it couldn't make.
        if (!from) continue;
        for (std::size_t i = 1; i < json.keys.size(); i++) {
            if (!std::ranges::count(ports, json.keys[i])) continue;
            for (auto& name : json.items[i].items) {
                // If this node can already be reached from the target, the new connection would
                // close a circle. With A to B and B to C in place, C to A is refused. Which
                // connection is dropped thus depends on the order in the file. A node that names
                // itself is refused as well.
                auto* to = byName(name.text);
                if (!to) {
                    Complain(name, file, "there is no node '" + name.text + "'");
                } else if (to->LeadsTo(from)) {
                    Complain(name, file, "'" + name.text + "' leads back to '" + from->NodeName + "'");
                } else {
                    // Both ends are recorded together: the walks use the outputs, and the checks
                    // for dependencies use the inputs. Outputs keep the order of the file, which
                    // decides what GetOutput finds first.
                    from->_outputs.push_back({json.keys[i], to});
                    to->_inputs.push_back(from);
                }
            }
        }
    }
}

std::shared_ptr<StoryGraph> StoryGraph::Read(const engine::Json& nodes, std::string_view file) {
    auto graph = std::make_shared<StoryGraph>();
    for (auto& json : nodes.items)
        if (auto node = ReadNode(json, file)) {
            // A plain pointer back, because the graph owns the node; a shared one would keep both
            // alive for good.
            node->_graph = graph.get();
            graph->_nodes.push_back(std::move(node));
        }
    graph->Connect(nodes, file);
    auto chapters = graph->GetAllNodes<ChapterNode>();
    // A graph without a chapter is still returned. It has no active tasks and no startup nodes,
    // but its nodes can be found.
    if (chapters.empty()) return graph;
    graph->_chapterNode = chapters.front();
    // Adds up Cost as the file gives it, not GetCost, which depends on a test that may be running.
    for (auto* task : graph->GetAllNodes<TaskNode>()) graph->_chapterNode->AdjustTotalCost(task->Cost);
    return graph;
}

static std::shared_ptr<engine::Asset> ReadGraph(std::string bytes, std::string_view file) {
    return StoryGraph::Read(engine::Json::Parse(bytes, file), file);
}
// Makes ReadGraph the loader for assets of type StoryGraph with the ending ".graph".
static const engine::AssetLoader graphs(typeid(StoryGraph), ".graph", ReadGraph);
