#pragma once
#include "gs/data/value.h"
#include <cstdint>
#include <random>
#include <string>

// Seeded data trees for the tests and benchmarks of gs/data, and two ways to compare trees.

struct TreeShape {
    // containers inside each other, the root included
    int Depth = 4;
    // most entries of one container
    int Breadth = 6;
    // empty ones, and ones with dots, brackets, backslashes, a final <<, quotes, letters beyond ASCII
    bool OddKeys = false;
    // MessagePack has none
    bool Decimals = true;
};

class TreeGenerator {
public:
    explicit TreeGenerator(std::uint32_t seed, TreeShape shape = {}) : _random(seed), _shape(shape) {}

    gs::data::Dictionary Tree() { return MakeDictionary(_shape.Depth); }
    // null, a boolean, a text or a number of any kind
    gs::data::Value Leaf();
    // from a small choice, so that two trees share some
    std::string Key();
    // a copy with a few differences anywhere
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

// A player's state as the game would have it after years: levels, stock, friends, quests. 100,000 leaves make 5 MB of
// JSON text.
gs::data::Dictionary StateDocument(int leaves = 100'000);

// {'a': [null, 'x', 5, 5.0]}
std::string Show(const gs::data::Value& tree);
// also the order of keys and the exact kinds of numbers
bool Identical(const gs::data::Value& a, const gs::data::Value& b);
