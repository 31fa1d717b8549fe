#pragma once
#include <algorithm>
#include <memory>
#include <unordered_map>
#include <vector>

template <class T> struct GraphNode;

// Nodes of a graph, in the order in which they came.
template <class T> struct NodeList : std::vector<GraphNode<T>*> {
    using std::vector<GraphNode<T>*>::vector;

    // Null when no node has the value.
    GraphNode<T>* FindByValue(const T& value) const {
        auto found = std::ranges::find_if(*this, [&](auto* node) { return node->Value == value; });
        return found == this->end() ? nullptr : *found;
    }
};

// A value, and where its edges lead.
template <class T> struct Node {
    explicit Node(T value) : Value(std::move(value)) {}
    T Value;
    NodeList<T> Neighbors;
};

// It also knows where edges come from.
template <class T> struct GraphNode : Node<T> {
    using Node<T>::Node;
    NodeList<T> ReverseNeighbors;
};

// Values and the ways from one to another. Two nodes can have several edges.
//     DirectedGraph<std::string> graph;
//     graph.AddDirectedEdge(graph.AddNode("a"), graph.AddNode("b"));
template <class T> class DirectedGraph {
public:
    using Node = GraphNode<T>;
    using Owned = std::unique_ptr<Node>;

    explicit DirectedGraph(std::vector<Owned> nodes = {}) {
        for (auto& node : nodes) AddNode(std::move(node));
    }

    Node& AddNode(Owned node) {
        _nodes.push_back(node.get());
        _owned.push_back(std::move(node));
        return *_nodes.back();
    }
    Node& AddNode(T value) { return AddNode(std::make_unique<Node>(std::move(value))); }

    void AddDirectedEdge(Node& from, Node& to) {
        from.Neighbors.push_back(&to);
        to.ReverseNeighbors.push_back(&from);
    }

    // Only the first, where there are several.
    void RemoveDirectedEdge(Node& from, Node& to) {
        EraseFirst(from.Neighbors, &to);
        EraseFirst(to.ReverseNeighbors, &from);
    }

    const NodeList<T>& GetNeighbors(const Node& node) const { return node.Neighbors; }
    bool Contains(const T& value) const { return _nodes.FindByValue(value); }

    // The first node with the value goes, with all its edges. False when there is none.
    bool Remove(const T& value) {
        auto* gone = _nodes.FindByValue(value);
        if (!gone) return false;
        for (auto* node : _nodes) {
            std::erase(node->Neighbors, gone);
            std::erase(node->ReverseNeighbors, gone);
        }
        EraseFirst(_nodes, gone);
        std::erase_if(_owned, [gone](auto& node) { return node.get() == gone; });
        return true;
    }

    const NodeList<T>& Nodes() const { return _nodes; }
    int Count() const { return int(_nodes.size()); }

    bool DoesGraphHaveCycle() const {
        // Nodes without a way into them go first, and each takes its edges along. What is in a cycle never goes.
        std::unordered_map<const Node*, std::size_t> waysInto;
        std::vector<const Node*> gone;
        for (auto* node : _nodes) {
            waysInto[node] = node->ReverseNeighbors.size();
            if (node->ReverseNeighbors.empty()) gone.push_back(node);
        }
        for (std::size_t i = 0; i < gone.size(); i++)
            for (auto* next : gone[i]->Neighbors)
                if (--waysInto[next] == 0) gone.push_back(next);
        return gone.size() < _nodes.size();
    }

private:
    static void EraseFirst(NodeList<T>& nodes, Node* node) {
        auto found = std::ranges::find(nodes, node);
        if (found != nodes.end()) nodes.erase(found);
    }

    NodeList<T> _nodes;
    std::vector<Owned> _owned;
};
