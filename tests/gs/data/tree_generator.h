#pragma once
#include "gs/data/value.h"
#include <cstdint>
#include <random>
#include <string>

// Seeded data trees for the tests and benchmarks of gs/data, and two ways to compare trees.

struct TreeShape {
    int Depth = 4;        // containers inside each other, the root included
    int Breadth = 6;      // most entries of one container
    bool OddKeys = false; // empty ones, and ones with dots, brackets, backslashes, a final <<, quotes, letters beyond ASCII
    bool Decimals = true; // MessagePack has none
};

class TreeGenerator {
public:
    explicit TreeGenerator(std::uint32_t seed, TreeShape shape = {}) : _random(seed), _shape(shape) {}

    gs::data::Dictionary Tree() { return MakeDictionary(_shape.Depth); }
    gs::data::Value Leaf();                                                        // null, a boolean, a text or a number of any kind
    std::string Key();                                                             // from a small choice, so that two trees share some
    gs::data::Dictionary Changed(const gs::data::Dictionary& tree, int edits = 3); // a copy with a few differences anywhere

private:
    int Pick(int count) { return int(_random() % std::uint32_t(count)); }
    gs::data::Value Node(int depth);
    gs::data::Dictionary MakeDictionary(int depth);
    gs::data::List MakeList(int depth);
    gs::data::Value Edit(const gs::data::Value& node);

    std::mt19937 _random;
    TreeShape _shape;
};

// A player's state as the game would have it after years: levels, stock, friends, quests. 100,000 leaves make 5 MB of JSON text.
gs::data::Dictionary StateDocument(int leaves = 100'000);

std::string Show(const gs::data::Value& tree);                      // {'a': [null, 'x', 5, 5.0]}
bool Identical(const gs::data::Value& a, const gs::data::Value& b); // also the order of keys and the exact kinds of numbers
