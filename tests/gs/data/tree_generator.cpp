/*
 * Grows random trees from a seed, changes copies of them, builds a large document shaped like real
 * data, and writes and compares trees for the tests. Dictionaries and lists get their entries from
 * Node, which either goes one level deeper or ends in a leaf. The draws come from one generator in
 * sequence, so adding, dropping or moving a draw changes everything that is grown after it.
 */
#include "tests/gs/data/tree_generator.h"
#include "gs/data/data.h"
#include "gs/data/format.h"
#include <limits>

using namespace gs::data;

std::string TreeGenerator::Key() {
    static const char* const plain[] = {"a", "b", "c", "coins", "items", "a_longer_name_than_fits", "x1", "Z"};
    static const char* const odd[] = {"",   "a.b",  ".",   "a[2", "[",     "]",   "a\\b",
                                      "\\", "a.\\", "a<<", "<<",  "b\\<<", "\"'", "\xC3\xA9t\xC3\xA9",
                                      "2",  " ",    "-",   "-x",  "=y",    "\\=", "+"};
    // Without odd keys the second draw is skipped. With them, about half of the keys are still
    // plain.
    if (!_shape.OddKeys || Pick(2)) return plain[Pick(std::size(plain))];
    // The empty key has to stay first in its list, since leaving it out means starting at place 1.
    int first = _shape.EmptyKeys ? 0 : 1;
    return odd[first + Pick(int(std::size(odd)) - first)];
}

Value TreeGenerator::Leaf() {
    // Gives -2 to 4. So few values make equal leaves in different places likely, and the draw
    // happens even for the cases that don't use it.
    int small = Pick(7) - 2;
    // Decimals are the default branch, reached only by a draw of 20. A new kind of leaf therefore
    // needs a number before it and both counts raised by one.
    switch (Pick(_shape.Decimals ? 21 : 20)) {
    case 0: return nullptr;
    case 1: return Pick(2) == 0;
    case 2: return std::int8_t(small);
    case 3: return std::uint8_t(std::abs(small));
    case 4: return std::int16_t(small * 1000);
    case 5: return std::uint16_t(Pick(65536));
    case 6: return small;
    case 7: return std::uint32_t(_random());
    case 8: return std::int64_t(small);
    case 9: return std::int64_t(std::uint64_t(_random()) << 32 | _random());
    // This is a time in milliseconds.
    case 10: return 1'700'000'000'000 + std::int64_t(Pick(1'000'000));
    case 11: return std::uint64_t(std::abs(small));
    // These lie above the largest int64, so they show whether a number is kept as unsigned.
    case 12: return std::numeric_limits<std::uint64_t>::max() - std::uint64_t(Pick(3));
    case 13: return float(small) / 2;
    case 14: return double(small);
    case 15: return double(small) + 0.1;
    // Spreads numbers over a wide range of exponents. A draw is below 2^32 and the exponent at
    // most 299, so the result stays below 2^331 and can't overflow.
    case 16: return std::ldexp(double(_random()), Pick(600) - 300);
    // A text that looks like a number and must still remain a text.
    case 17: return std::to_string(small);
    case 18: return "a text that is too long to lie in its value, number " + std::to_string(Pick(3));
    case 19: return Key();
    default: return Decimal{small * 25, 2};
    }
}

Value TreeGenerator::Node(int depth) {
    // With no depth left it is always a leaf. Otherwise two in five become dictionaries, one a
    // list and two leaves.
    int pick = depth > 0 ? Pick(5) : 4;
    if (pick < 2) return MakeDictionary(depth);
    return pick == 2 ? Value(MakeList(depth)) : Leaf();
}

// A depth of 4 allows this dictionary and three containers inside it: the entries are made with
// depth 3, and at depth 0 Node gives leaves only.
Dictionary TreeGenerator::MakeDictionary(int depth) {
    Dictionary made = Dictionary::New();
    for (int count = Pick(_shape.Breadth + 1); count > 0; --count) {
        // Compilers differ in which argument they make first, and each would grow a tree of its own.
        Value value = Node(depth - 1);
        // The key may have been drawn before, and then its value is replaced. The dictionary can
        // thus end up with fewer entries than were counted.
        made.Set(Key(), value);
    }
    return made;
}

List TreeGenerator::MakeList(int depth) {
    List made = List::New();
    for (int count = Pick(_shape.Breadth + 1); count > 0; --count) made.Add(Node(depth - 1));
    return made;
}

Dictionary TreeGenerator::Changed(const Dictionary& tree, int edits) {
    // Edit changes containers in place, so without a deep copy the caller's tree would change as
    // well.
    Value copy = Data::Clone(tree);
    while (edits-- > 0) copy = Edit(copy);
    return copy.IsDictionary() ? copy.AsDictionary() : Tree();
}

// Changes one place in the node or below it.
Value TreeGenerator::Edit(const Value& node) {
    int pick = Pick(6);
    // For a value of another kind the handle is empty and the test fails, which leads on to the
    // check for a list.
    if (Dictionary dictionary = node.AsDictionary()) {
        int at = dictionary.Count() ? Pick(int(dictionary.Count())) : 0;
        std::string key = Key();
        // Counts down to the chosen entry and takes its key. In an empty dictionary the loop
        // doesn't run, so the random key stays and nothing is found for it below.
        for (auto [name, value] : dictionary)
            if (at-- == 0) key = name;
        const Value* old = dictionary.Find(key);
        if (pick == 0)
            dictionary.Remove(key);
        else if (pick == 1 || !old) {
            // As in MakeDictionary, the value is made before the key is drawn, so that the order
            // of draws is fixed.
            Value value = Node(2);
            dictionary.Set(Key(), value);
        } else
            dictionary.Set(key, Edit(*old));
        return dictionary;
    }
    if (List list = node.AsList()) {
        // An empty list always gets an element. This also keeps the branches below from calling
        // Pick with 0, which would divide by zero.
        if (pick == 0 || !list.Count())
            list.Add(Node(2));
        else if (pick == 1)
            list.Truncate(std::size_t(Pick(int(list.Count()))));
        else if (std::size_t at = std::size_t(Pick(int(list.Count()))); true)
            list.Set(at, Edit(list[at]));
        return list;
    }
    // One in six leaves grows into a new node of at most two levels. The others get a new leaf,
    // which can happen to equal the old one.
    return pick == 0 ? Node(2) : Leaf();
}

Dictionary StateDocument(int leaves) {
    std::mt19937 random(2024);
    auto number = [&](int most) { return int(random() % std::uint32_t(most)); };
    Dictionary levels = Data::Obj(), stock = Data::Obj(), friends = Data::Obj(), quests = Data::Obj();
    // Each round adds twenty leaves.
    for (int i = 0; i * 20 < leaves; ++i) {
        levels.Set(Format("level_{0:00000}", i),
                   Data::Obj("stars", number(4), "score", number(1'000'000), "attempts", number(50), "lastPlayed",
                             1'700'000'000'000 + number(1'000'000'000), "duration", number(10'000) / 8.0, "boosters",
                             Data::Arr("row_rocket", "color_bomb", "extra_moves")));
        // The dots are part of one key here, because Set on a dictionary takes the key as it
        // stands and splits no path.
        stock.Set(Format("decoration.garden.item_{0}", i),
                  Data::Obj("owned", number(2) == 0, "placed", Data::Arr(number(4000) / 4.0f, number(4000) / 4.0f)));
        friends.Set(
            Format("friend-{0:X8}-{1:X8}", random(), random()),
            Data::Obj("name", Format("Zo\xC3\xAB the {0}. of the northern valley", i), "picture",
                      Format("https://cdn.example.net/avatars/{0:X8}/{1:X8}/large-square-picture.png?version={2}",
                             random(), random(), number(90)),
                      "greeting",
                      "\"See you at the lake\"\nand bring the children, the dogs and something to eat for everyone",
                      "level", number(5000)));
        quests.Set(Format("quest_{0}", i), Data::Obj("description",
                                                     "Collect forty red berries in the old orchard before the first "
                                                     "snow falls, then carry them to the kitchen and ask "
                                                     "the cook for the recipe that her grandmother wrote down when she "
                                                     "was young. She will know which page it is on, "
                                                     "and if she does not, the parrot by the window has heard it often "
                                                     "enough to tell. Berries from the shop do not count, "
                                                     "and neither do those which the hedgehogs have already bitten "
                                                     "into while you were talking to the gardener at the gate.",
                                                     "progress", number(40), "goal", 40, "rewards",
                                                     Data::Obj("coins", number(500), "gems", nullptr)));
    }
    return Data::Obj("version", 7, "levels", levels, "stock", stock, "friends", friends, "quests", quests);
}

std::string Show(const Value& tree) {
    std::string shown;
    if (tree.IsDictionary()) {
        for (auto [key, value] : tree.AsDictionary())
            shown += (shown.empty() ? "'" : ", '") + std::string(key) + "': " + Show(value);
        return "{" + shown + "}";
    }
    if (tree.IsList()) {
        for (const Value& element : tree.AsList()) shown += (shown.empty() ? "" : ", ") + Show(element);
        return "[" + shown + "]";
    }
    if (tree.IsNull()) return "null";
    Render(shown, tree, {});
    if (tree.IsText()) return "'" + shown + "'";
    // A whole double would look like an integer, so 5.0 gets its ".0" back. Texts with a point or
    // an exponent already differ from one.
    if ((tree.Is<double>() || tree.Is<float>()) && shown.find_first_of(".EN") == shown.npos) shown += ".0";
    return shown;
}

bool Identical(const Value& a, const Value& b) {
    // A type is described by one object, so comparing addresses is enough. It has to come first,
    // since a float and a double can be shown by the same text.
    if (&a.GetType() != &b.GetType()) return false;
    if (a.IsDictionary()) {
        Dictionary one = a.AsDictionary(), other = b.AsDictionary();
        if (one.Count() != other.Count()) return false;
        // Both iterators move together and only the first is checked for its end, which is right
        // because the counts are equal. Comparing place by place makes the order of keys count.
        for (auto at = one.begin(), same = other.begin(); at != one.end(); ++at, ++same)
            if ((*at).key != (*same).key || !Identical((*at).value, (*same).value)) return false;
        return true;
    }
    if (a.IsList()) {
        List one = a.AsList(), other = b.AsList();
        if (one.Count() != other.Count()) return false;
        for (std::size_t i = 0; i < one.Count(); ++i)
            if (!Identical(one[i], other[i])) return false;
        return true;
    }
    // Plain values also match when they are written the same. Nulls and other objects are excluded
    // from that and have only IsSame.
    return a.IsSame(b) || (!a.IsNull() && a.Kind() != ValueKind::Object && Show(a) == Show(b));
}
