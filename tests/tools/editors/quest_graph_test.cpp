/*
 * Checks where QuestLayout puts the nodes of a directed graph, by row and column, and how the
 * graph keeps both ends of its edges. Small random graphs are laid out twice, by the layout and by
 * a plain recursive walk, and must agree node by node. A long chain of diamonds bounds the work,
 * and a small circle pins down the row and log lines of the cyclic case.
 */
#include "tests/engine/base/log_lines.h"
#include "tests/engine/platform/folders.h"
#include "tools/editors/quests/quest_layout.h"
#include <map>
#include <random>

namespace {
using Graph = DirectedGraph<int>;
using Edges = std::vector<std::pair<int, int>>;

// Nodes are added in rising order, so a number in an edge is both the value and the index of its
// node and must stay below count. Repeated edges are passed on as they are.
Graph Make(int count, const Edges& edges) {
    Graph graph;
    for (int i = 0; i < count; i++) graph.AddNode(i);
    for (auto [from, to] : edges)
        graph.AddDirectedEdge(*graph.Nodes()[std::size_t(from)], *graph.Nodes()[std::size_t(to)]);
    return graph;
}

// What a layout must come to, told by following each way by itself. That takes too long for larger graphs.
class EveryWay {
public:
    // Walks start at the nodes nothing leads to, each root's columns beginning after the widths
    // before it. With a cycle the first node is the one root, and the depth limit ends the walk.
    explicit EveryWay(const Graph& graph) : _deepest(graph.Count() + 1) {
        std::vector<Node*> roots;
        for (auto* node : graph.Nodes())
            if (node->ReverseNeighbors.empty()) roots.push_back(node);
        if (graph.DoesGraphHaveCycle()) roots = {graph.Nodes()[0]};
        int column = 0;
        for (auto* root : roots) {
            int width = Rows(root, 0, 0);
            Columns(root, column, 0);
            column += width;
        }
    }
    std::map<int, NodeLocation> Locations;

private:
    using Node = GraphNode<int>;
    int Rows(Node* node, int depth, int start) {
        int& row = Locations[node->Value].Row;
        // The longest way wins: a node reached at depths 1 and 3 ends in row 3. The row is noted
        // before the limit is tested, so depth _deepest + 1 still counts.
        row = std::max(row, depth);
        if (depth > _deepest) return 0;
        int width = 1, i = 0;
        for (auto* next : node->Neighbors) width = std::max(width, start + Rows(next, depth + 1, i++));
        return width;
    }
    void Columns(Node* node, int column, int depth) {
        int& own = Locations[node->Value].Column;
        own = std::max(own, column);
        if (depth > _deepest) return;
        // The first child shares its parent's column and each further one starts one to the right.
        for (auto* next : node->Neighbors) Columns(next, column++, depth + 1);
    }
    int _deepest;
};

TEST(QuestLayoutTest, EachQuestStandsBelowAllThatLeadToIt) {
    LogLines log;
    std::mt19937 chance(7);
    // The remainder of the raw generator gives the same graphs with every standard library, which
    // a distribution would not promise.
    auto draw = [&](int below) { return int(chance() % unsigned(below)); };
    int withCycles = 0;
    for (int i = 0; i < 1500; i++) {
        int count = 1 + draw(6);
        Edges edges;
        for (int from = 0; from < count; from++)
            for (int to = 0; to < count; to++)
                if (from != to && draw(from < to ? 3 : 14) == 0) edges.emplace_back(from, to);
        auto graph = Make(count, edges);
        withCycles += graph.DoesGraphHaveCycle();
        EveryWay expected(graph);
        QuestLayout layout(graph);
        for (auto* node : graph.Nodes())
            ASSERT_EQ(layout.Locations[node], expected.Locations[node->Value]) << "graph " << i << " " << node->Value;
    }
    // Guards the draw itself: both kinds of graph have to be well represented among the 1500.
    EXPECT_GT(withCycles, 100);
    EXPECT_LT(withCycles, 1400);
}

TEST(QuestLayoutTest, DiamondsInARowCostNoMoreThanTheirEdges) {
    // 200 quests, with more ways through them than anybody could follow.
    Edges edges;
    // top runs from 0 to 195, giving 66 diamonds and 264 edges. Node 199 stays without an edge.
    for (int top = 0; top + 3 < 200; top += 3)
        for (int side : {1, 2}) {
            edges.emplace_back(top, top + side);
            edges.emplace_back(top + side, top + 3);
        }
    auto graph = Make(200, edges);
    EXPECT_FALSE(graph.DoesGraphHaveCycle());
    QuestLayout layout(graph);
    // Each diamond adds two rows, so node 198 stands in row 132.
    int levels = layout.Locations[graph.Nodes()[198]].Row + 1;
    EXPECT_EQ(levels, 133);
    EXPECT_LE(layout.Visits, 2 * (levels + 1) * int(edges.size())) << "once a level, for places and for widths";
}

TEST(QuestLayoutTest, ACircleIsToldOnceForEachPass) {
    LogLines log;
    auto graph = Make(3, {{0, 1}, {1, 0}, {0, 2}, {1, 2}});
    ASSERT_TRUE(graph.DoesGraphHaveCycle());
    QuestLayout layout(graph);
    EXPECT_EQ(log.Take(), (std::vector<std::string>{"Circular dependency in quests!  Row Recursion.",
                                                    "Circular dependency in quests!  Column Recursion."}));
    // Three nodes give a limit of 4, and depth 5 is still noted. Node 1 lies at the odd depths 1,
    // 3 and 5.
    EXPECT_EQ(layout.Locations[graph.Nodes()[1]].Row, 5);
}

TEST(DirectedGraphTest, NodesTakeTheirEdgesAlong) {
    auto graph = Make(3, {{0, 1}, {0, 1}, {1, 2}, {2, 0}});
    auto& first = *graph.Nodes()[0];
    auto& second = *graph.Nodes()[1];
    graph.RemoveDirectedEdge(first, second);
    EXPECT_EQ(graph.GetNeighbors(first).size(), 1u) << "of two edges one is left";
    EXPECT_EQ(second.ReverseNeighbors.size(), 1u);
    // The edge that is left still closes the circle 0, 1, 2, 0.
    EXPECT_TRUE(graph.DoesGraphHaveCycle());
    EXPECT_FALSE(graph.Remove(7));
    EXPECT_TRUE(graph.Remove(1));
    EXPECT_FALSE(graph.Contains(1));
    EXPECT_EQ(graph.Count(), 2);
    EXPECT_TRUE(first.Neighbors.empty());
    EXPECT_FALSE(graph.DoesGraphHaveCycle());
}
}
