#pragma once
#include "core/log/log.h"
#include "tools/editors/quests/directed_graph.h"

// The place of a quest in the picture of the graph.
struct NodeLocation {
    int Row = 0, Column = 0;
    bool operator==(const NodeLocation&) const = default;
};

// Gives the nodes of a graph their places: each stands below all that lead to it, and what a node leads to stands side
// by side. It goes level by level, so each edge counts once in a level, however many ways there are.
//     QuestLayout layout(graph);
//     layout.Locations[node].Row
template <class T> class QuestLayout {
public:
    using Node = GraphNode<T>;

    explicit QuestLayout(const DirectedGraph<T>& graph) : _count(graph.Count()) {
        Roots(graph);
        FindWidths(graph);
        int column = 0;
        for (auto* root : _roots) {
            Place(root, column);
            column += WidthBelow(root, 0);
        }
    }

    std::unordered_map<const Node*, NodeLocation> Locations;

    // How many edges it has followed.
    int Visits = 0;

private:
    // Longer ways than that only lead round in a circle.
    int Deepest() const { return _count + 1; }

    void Roots(const DirectedGraph<T>& graph) {
        for (auto* node : graph.Nodes()) {
            Locations[node] = {};
            if (node->ReverseNeighbors.empty()) _roots.push_back(node);
        }
        if (graph.DoesGraphHaveCycle()) _roots = {graph.Nodes().front()};
    }

    // How many columns a node takes that begins in one of its parent's.
    int WidthBelow(const Node* node, int start) {
        return node->Neighbors.empty() ? 1 : std::max(1, start + _widths[node]);
    }

    // The widest of what each node leads to, from the lowest level up. It ends early when nothing changes any more.
    void FindWidths(const DirectedGraph<T>& graph) {
        bool hasChanged = true;
        for (int level = Deepest(); level > 0 && hasChanged; level--) {
            auto widths = _widths;
            hasChanged = false;
            for (auto* node : graph.Nodes()) {
                int widest = 0;
                for (int i = 0; i < int(node->Neighbors.size()); i++)
                    widest = std::max(widest, WidthBelow(node->Neighbors[std::size_t(i)], i));
                Visits += int(node->Neighbors.size());
                hasChanged |= std::exchange(widths[node], widest) != widest;
            }
            _widths = std::move(widths);
        }
    }

    void Place(const Node* root, int column) {
        // The nodes of a level, with the largest column in which a way leads to each.
        std::unordered_map<const Node*, int> level{{root, column}};
        for (int row = 0; !level.empty(); row++) {
            std::unordered_map<const Node*, int> next;
            for (auto [node, farthest] : level) {
                auto& place = Locations[node];
                place = {std::max(place.Row, row), std::max(place.Column, farthest)};
                if (row > Deepest()) continue;
                for (auto* below : node->Neighbors) {
                    int& largest = next[below];
                    largest = std::max(largest, farthest++);
                    Visits++;
                }
            }
            if (row > Deepest()) {
                Log::Warning("QuestGraph", "Circular dependency in quests!  Row Recursion.");
                Log::Warning("QuestGraph", "Circular dependency in quests!  Column Recursion.");
            }
            level = std::move(next);
        }
    }

    int _count;
    std::vector<const Node*> _roots;
    std::unordered_map<const Node*, int> _widths;
};
