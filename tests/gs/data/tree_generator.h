#pragma once
#include "gs/data/value.h"
#include <cstdint>
#include <random>
#include <string>

// Seeded data trees for the tests and benchmarks of gs/data, and two ways to compare trees.

struct TreeShape {
    // The most containers inside each other, including the root.
    int Depth = 4;

    // The most entries of one container.
    int Breadth = 6;

    // Whether some keys are empty or hold what has a meaning in paths or overlays, quotes or letters beyond ASCII.
    bool OddKeys = false;

    // Whether the odd ones include the empty key, which binary deltas can't name.
    bool EmptyKeys = true;

    // Whether there are decimals, which MessagePack doesn't have.
    bool Decimals = true;
};

class TreeGenerator {
public:
    explicit TreeGenerator(std::uint32_t seed, TreeShape shape = {}) : _random(seed), _shape(shape) {}

    gs::data::Dictionary Tree() { return MakeDictionary(_shape.Depth); }

    // Null, a boolean, a text or a number of any kind.
    gs::data::Value Leaf();

    // A key from a small choice, so that two trees share some.
    std::string Key();

    // A copy of the tree with a few differences anywhere.
    gs::data::Dictionary Changed(const gs::data::Dictionary& tree, int edits = 3);

private:
    int Pick(int count) { return int(_random() % std::uint32_t(count)); }
    gs::data::Value Node(int depth);
    gs::data::Dictionary MakeDictionary(int depth);
    gs::data::List MakeList(int depth);
    gs::data::Value Edit(const gs::data::Value& node);

    std::mt19937 _random;
    TreeShape _shape;
};

// A player's state as the game would have it after years: levels, stock, friends and quests. 100,000 leaves make 5 MB
// of JSON text.
gs::data::Dictionary StateDocument(int leaves = 100'000);

// The tree as a short text, such as {'a': [null, 'x', 5, 5.0]}.
std::string Show(const gs::data::Value& tree);

// Whether two trees are equal in everything, even in the order of keys and the exact kinds of numbers.
bool Identical(const gs::data::Value& a, const gs::data::Value& b);
