/*
 * Shows the quests as boxes on a grid, with lines for what unlocks what. All drawing goes through
 * refreshGraph: it destroys the old boxes and edges, makes a box for each quest, lets buildGraph
 * find the edges in the unlock formulas, and hands the graph to DrawGrid, which takes rows and
 * columns from QuestLayout. ShowWhole then scales the content to fit, and the wheel changes that
 * scale later. A press on a box travels through its SelectedEvent to the QuestSelectedEvent of the
 * graph, as an id.
 */
#include "tools/editors/quests/quest_graph.h"
#include "app/player/state_key.h"
#include "app/rewards/achievement_data.h"
#include "engine/base/text.h"
#include "engine/input/input.h"
#include "engine/render/text/label.h"
#include "engine/ui/controls.h"
#include "gs/data/data.h"
#include "services/qubo_client.h"
#include "services/service_manager.h"
#include "tools/editors/quests/quest_layout.h"
#include "tools/editors/quests/quest_popups.h"
#include <set>

static const Register<GraphMapElement> graphMapElement("GraphMapElement");
static const Register<QuestGraph> questGraph("QuestGraph");

using gs::data::Data, gs::data::Dictionary, gs::data::Value;

// ---------------------------------------------------------------------- A box

void GraphMapElement::Describe(Fields& fields) {
    ObjectMapElementBase::Describe(fields);
    fields("IdText", _id);
    fields("StateText", _state);
    fields("Button", _button);
    fields("Dot", _dot);
    fields("Plate", _plate);
    fields("Outline", _outline);
    fields("LockedColor", _lockedColor);
    fields("OpenColor", _openColor);
    fields("DoneColor", _doneColor);
}

void GraphMapElement::OnCreated() {
    _rect = Object().Find<engine::UIRect>();
    if (_button) _button->Clicked.Register(this, [this] { SelectedEvent.Invoke(this); });
}

std::optional<std::string> GraphMapElement::Unlock() const {
    // None without a record or a usable value. To buildGraph such a quest has nothing that leads
    // to it.
    return Context ? gs::data::TryConvert<std::string>(Data::Opt<Value>(Context, UNLOCK_KEY)) : std::nullopt;
}
float GraphMapElement::Width() const { return _rect ? _rect->Size().x : 0; }
float GraphMapElement::Height() const { return _rect ? _rect->Size().y : 0; }

// A name shrinks until it fits. What is too long even then ends in dots.
static void ShowName(engine::Label& label, const std::string& name) {
    // Measures at the smallest size the label may shrink to, so a name is cut only when shrinking
    // alone can't make it fit.
    auto smallest = label.Style();
    smallest.size = smallest.fitFrom;
    auto shown = name;
    // Each pass cuts the original name, not the last attempt, so there is only one ellipsis.
    // "wins_4" is tried whole, then as "wins_…", then as "wins…". At least one character stays.
    for (int left = engine::CountCharacters(name) - 1; left > 0; left--) {
        if (engine::PreferredSize(shown, smallest).x <= label.TextBox().width) break;
        shown = std::string(engine::FirstCharacters(name, left)) + "…";
    }
    label.SetText(shown);
}

void GraphMapElement::initInternal() {
    if (_id) ShowName(*_id, Id);
    auto player = ServiceManager::QuboClient().State();
    // Without a player the state label keeps what the template says.
    if (!_state || !player) return;
    ShowState(gs::data::TryConvert<int>(Data::Opt<Value>(player, StateKey("quests", Id, "state"))));
}

void GraphMapElement::ShowState(std::optional<int> state) {
    // A missing state is coloured like a locked one, and only the text and the outline tell them
    // apart. A number that the enum has no name for is shown as the number.
    auto known = state ? AchievementState(*state) : AchievementState::Locked;
    std::string name(engine::NameOf(known));
    if (!state)
        name = "(Unsaved)";
    else if (name.empty())
        name = std::to_string(*state);
    _state->SetText(name);
    if (_plate) _plate->SetActive(state.has_value());
    if (_outline) _outline->SetActive(!state);
    if (!_dot) return;
    // The last tint that applies wins. The check for done uses the order of the enum:
    // AbleToComplete and whatever follows it count as done.
    _dot->SetTint(_openColor);
    if (known == AchievementState::Locked) _dot->SetTint(_lockedColor);
    if (known >= AchievementState::AbleToComplete) _dot->SetTint(_doneColor);
}

// ---------------------------------------------------------------------- The view

void QuestGraph::Describe(Fields& fields) {
    fields("BorderColumn", _borderColumn);
    fields("BorderRow", _borderRow);
    fields("SpacingRow", _spacingRow);
    fields("SpacingColumn", _spacingColumn);
    ENGINE_FIELDS(MinZoom, MaxZoom);
    fields("ElementTemplate", _elementTemplate);
    fields("EdgeTemplate", _edgeTemplate);
    fields("Content", _content);
}

void QuestGraph::Init(const Dictionary& quests) {
    _context = quests;
    refreshGraph();
}

void QuestGraph::Zoom(float scale) {
    // Both the wheel and ShowWhole come through here, so a very large graph stops shrinking at
    // MinZoom even if it doesn't fit yet.
    if (_content) _content->Object().SetLocalScale(std::clamp(scale, MinZoom, MaxZoom));
}
void QuestGraph::OnUpdate() {
    // A step of the wheel.
    constexpr float step = 0.1f;
    float wheel = engine::Input->MouseWheel();
    if (_content && wheel != 0) Zoom(_content->Object().LocalScale().x + wheel * step);
}

void QuestGraph::refreshGraph() {
    // The exchange empties the member before anything is destroyed, so no old entries are left for
    // the new drawing. Objects that are already gone are skipped.
    for (auto& edge : std::exchange(_edges, {}))
        if (edge) engine::Destroy(edge);
    for (auto& box : std::exchange(_elements, {}))
        if (box) engine::Destroy(&box->Object());
    if (!_context) return;
    for (auto [id, quest] : _context) add(std::string(id), quest.AsDictionary());
    // DrawGrid takes its cell size from the first box, so it needs at least one.
    if (_elements.empty()) return;
    auto graph = buildGraph(_elements);
    DoesGraphHaveCycle = graph.DoesGraphHaveCycle();
    // A circle is reported, but the graph is still drawn. QuestLayout limits how deep it follows
    // the edges, so it comes to an end.
    if (DoesGraphHaveCycle) {
        Log::Warning(this, "Circular dependency in quests!");
        QuestPopupUtil::OpenConfirmation("Error", "Your quests have a circular dependency!  Please remove the cycle.",
                                         "Ok");
    }
    DrawGrid(graph);
    ShowWhole();
}

QuestGraph::Box QuestGraph::add(const std::string& id, const Dictionary& context) {
    auto object = _content ? engine::Instantiate(_elementTemplate, &_content->Object()) : nullptr;
    auto box = object ? object->Find<GraphMapElement>() : nullptr;
    if (!box) return {};
    box->Init(id, context);
    box->SelectedEvent.Register(this, [this](const Box& selected) { QuestSelectedEvent.Invoke(selected->Id); });
    _elements.push_back(box);
    return box;
}

QuestGraph::Graph QuestGraph::buildGraph(const std::vector<Box>& boxes) {
    Graph graph;
    // All nodes must be in the graph before the edges, since a formula can name a quest that comes
    // later.
    for (auto& box : boxes) graph.AddNode(box);
    for (auto* to : graph.Nodes()) {
        auto unlock = to->Value->Unlock();
        if (!unlock) continue;
        // An edge runs from the quest whose id occurs in the formula to the quest that has the
        // formula. A quest that names itself gets no edge, which would otherwise be a circle.
        for (auto* from : graph.Nodes())
            if (from != to && unlock->find(from->Value->Id) != unlock->npos) graph.AddDirectedEdge(*from, *to);
    }
    return graph;
}

// ---------------------------------------------------------------------- Drawing

void QuestGraph::DrawGrid(const Graph& graph) {
    QuestLayout layout(graph);
    // The first box stands for all, as they share one template.
    Vector2 cell(_elements[0]->Width() + _spacingColumn, _elements[0]->Height() + _spacingRow);
    std::set<std::pair<int, int>> taken;
    int rows = 1, columns = 1;
    for (auto* node : graph.Nodes()) {
        auto [row, column] = layout.Locations[node];
        // Two quests can get the same place. Then one moves on in its row.
        while (!taken.emplace(row, column).second) column++;
        rows = std::max(rows, row + 1);
        columns = std::max(columns, column + 1);
        // Places the middle of the box in the middle of its cell; y is negative because rows go
        // down. With boxes 100 wide, a spacing of 50 and a border of 10, column 2 lies at 10 + 150
        // * 2.5 = 385.
        node->Value->Object().Find<engine::UIRect>()->SetPosition(
            {_borderColumn + cell.x * (float(column) + 0.5f), -(_borderRow + cell.y * (float(row) + 0.5f))});
    }
    _content->SetSize({cell.x * float(columns) + 2 * _borderColumn, cell.y * float(rows) + 2 * _borderRow});
    // Edges come after the loop above, because AddEdge reads the final positions of both boxes.
    for (auto* node : graph.Nodes())
        for (auto* next : node->Neighbors) AddEdge(node->Value, next->Value);
}

void QuestGraph::AddEdge(const Box& from, const Box& to) {
    auto placeOf = [](const Box& box) { return box->Object().Find<engine::UIRect>()->Position(); };
    auto start = placeOf(from) + from->BottomConnector(), way = placeOf(to) + to->TopConnector() - start;
    auto edge = engine::Instantiate(_edgeTemplate, &_content->Object());
    auto rect = edge ? edge->Find<engine::UIRect>() : nullptr;
    if (!rect) return Log::Warning(this, "Edge prefab is null.");
    constexpr float thickness = 10, degrees = 57.29578f;
    // With the pivot in the middle of the left end, the line starts at the upper box and turns
    // around that point. For a box straight below at a row spacing of 70, the way is (0, -70):
    // length 70, angle -90 degrees.
    rect->SetPivot({0, 0.5f});
    rect->SetSize({std::hypot(way.x, way.y), thickness});
    rect->SetPosition(start);
    edge->SetLocalAngles({0, 0, std::atan2(way.y, way.x) * degrees});
    // Behind the boxes.
    edge->SetSiblingIndex(0);
    _edges.push_back(edge);
}

void QuestGraph::ShowWhole() {
    auto view = _content->ParentRect();
    if (!view) return;
    auto room = view->Size(), size = _content->Size();
    // The tighter direction decides, and a small graph isn't enlarged. A view of 800 by 600 and
    // content of 1600 by 900 give min(1, 0.5, 0.67) = 0.5.
    Zoom(std::min({1.f, room.x / size.x, room.y / size.y}));
    _content->SetPosition({});
}
