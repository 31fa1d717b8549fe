#pragma once
#include "tools/editors/quests/directed_graph.h"
#include "tools/editors/quests/object_map_list.h"

namespace engine {
class Button;
class Image;
class Label;
class UIRect;
}

// A quest in the graph: its name, and how far the player of this device is with it.
class GraphMapElement : public ObjectMapElementBase {
public:
    static constexpr auto UNLOCK_KEY = "unlock.eval";
    void Describe(Fields& fields) override;
    void OnCreated() override;
    void initInternal() override;

    // The formula that unlocks it, if it has one.
    std::optional<std::string> Unlock() const;

    // Where edges end and begin, from the middle of the box.
    Vector2 TopConnector() const { return {0, Height() / 2}; }
    Vector2 BottomConnector() const { return {0, -Height() / 2}; }
    float Width() const;
    float Height() const;

    OzmEvent<Ref<GraphMapElement>> SelectedEvent;

private:
    void ShowState(std::optional<int> state);
    Ref<engine::UIRect> _rect;
    Ref<engine::Label> _id, _state;
    Ref<engine::Button> _button;
    Ref<engine::Image> _dot;

    // Is shown instead of the plate as long as no player can have the quest.
    Ref<SceneObject> _plate, _outline;
    Color _lockedColor, _openColor, _doneColor;
};

// Draws which quest opens which: a box for each, and a line to every quest whose unlocking names it.
class QuestGraph : public Component {
public:
    void Describe(Fields& fields) override;
    void OnEnabled() override { refreshGraph(); }
    void OnUpdate() override;

    // Shows these quests. Later edits show at the next refresh, which each opening of the view brings.
    void Init(const gs::data::Dictionary& quests);

    // Told with the id of the quest whose box was pressed.
    OzmEvent<std::string> QuestSelectedEvent;

    bool DoesGraphHaveCycle = false;
    float MinZoom = 0.1f, MaxZoom = 10;

    using Box = Ref<GraphMapElement>;
    using Graph = DirectedGraph<Box>;
    static Graph buildGraph(const std::vector<Box>& boxes);

private:
    void refreshGraph();
    Box add(const std::string& id, const gs::data::Dictionary& context);
    void DrawGrid(const Graph& graph);
    void AddEdge(const Box& from, const Box& to);
    void Zoom(float scale);
    void ShowWhole();

    float _borderColumn = 10, _borderRow = 10, _spacingRow = 70, _spacingColumn = 50;
    std::shared_ptr<Template> _elementTemplate, _edgeTemplate;
    Ref<engine::UIRect> _content;
    gs::data::Dictionary _context;
    std::vector<Box> _elements;
    std::vector<Ref<SceneObject>> _edges;
};
