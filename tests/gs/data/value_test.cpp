/*
 * Checks the containers and values of gs::data from outside: random changes are mirrored in a
 * plain list, trees are compared through the text that Show gives, and costs are taken from
 * processor time and live heap bytes. Copies of a Value share their container, so a change through
 * one shows in the other. Containers that only implement the views can be read like the library's
 * own, but they must be cloned before Data::Set can change them.
 */
#include "gs/data/data.h"
#include "gs/data/text.h"
#include "gs/data/value.h"
#include "tests/gs/data/tree_generator.h"
#include "tests/support/allocations.h"
#include <ctime>

using namespace gs::data;

// Compares many random insertions, replacements and removals with a plain list of pairs.
TEST(Dictionary, KeepsInsertionOrderAndFindsEveryKey) {
    // The fixed seed repeats the same steps in each run, so a failure can be reproduced.
    std::mt19937 random(7);
    for (unsigned keys : {5u, 40u, 3000u}) {
        Dictionary dictionary = Dictionary::New();
        std::vector<std::pair<std::string, int>> expected;
        for (int step = 0; step < 20'000; ++step) {
            std::string key = "a key that is sometimes long " + std::to_string(random() % keys);
            // This cuts off the first 25 characters, so the key for 12 becomes "ong 12". Long and
            // short forms are different keys, which makes up to 10, 80 and 6,000 of them.
            if (random() % 2) key.erase(0, 25);
            auto found =
                std::find_if(expected.begin(), expected.end(), [&](auto& entry) { return entry.first == key; });
            bool known = found != expected.end();
            ASSERT_EQ(dictionary.Has(key), known);
            if (random() % 2) {
                ASSERT_EQ(dictionary.Remove(key), known);
                if (known) expected.erase(found);
            } else {
                // A known key keeps its place and only gets a new value. A key that was removed
                // and is set again goes to the end.
                dictionary.Set(key, step);
                if (known)
                    found->second = step;
                else
                    expected.emplace_back(key, step);
            }
        }
        ASSERT_EQ(dictionary.Count(), expected.size());
        for (Dictionary walked : {dictionary, dictionary.Copy()}) {
            auto at = expected.begin();
            for (auto [key, value] : walked) {
                EXPECT_EQ(key, at->first);
                EXPECT_EQ(value.As<int>(), at->second);
                // The walk must hand out the stored value itself, so its address is the one that
                // Find returns.
                EXPECT_EQ(walked.Find(key), &value);
                ++at;
            }
            EXPECT_EQ(at, expected.end());
        }
    }
}

TEST(Dictionary, LosesKeysWhileItIsWalked) {
    Dictionary dictionary = Data::Obj("a", 1, "b", 2, "c", 3, "d", 4);
    std::string seen;
    // The first round removes "c" and "a", the second "b". The walk must then pass over the
    // missing "c" and still reach "d".
    for (auto [key, value] : dictionary) {
        seen += key;
        dictionary.Remove("c");
        dictionary.Remove(key);
    }
    EXPECT_EQ(seen, "abd");
    EXPECT_EQ(dictionary.Count(), 0u);
}

// Among many keys each one may cost a few times what it costs among few. So the speed of the machine doesn't count.
TEST(Dictionary, StaysFastWhereKeysComeAndGo) {
    struct Costs {
        // The change is the total for a fixed number of rounds, the removal an average for each
        // key.
        double change, removal;
    };
    auto measure = [](int keys) -> Costs {
        Dictionary dictionary = Dictionary::New();
        auto fill = [&](int count) {
            for (int i = 0; i < count; ++i) dictionary.Set("key " + std::to_string(i), i);
        };
        fill(keys);
        auto start = std::clock();
        for (int i = 0; i < 100'000; ++i) {
            dictionary.Set("again", i);
            dictionary.Remove("again");
        }
        auto changed = std::clock();
        // The loop below takes away the first key each time, so finding the first entry must stay
        // cheap after many removals.
        EXPECT_EQ(dictionary.Count(), std::size_t(keys));
        while (dictionary.Count()) dictionary.Remove((*dictionary.begin()).key);
        auto removed = std::clock();
        fill(3);
        EXPECT_EQ(Show(dictionary), "{'key 0': 0, 'key 1': 1, 'key 2': 2}");
        return {double(changed - start), double(removed - changed) / keys};
    };
    // With 100 times as many keys, a cost that grows with their number would rise about a
    // hundredfold and break the limit of 30.
    Costs few = measure(1000), many = measure(100'000);
    EXPECT_LT(many.change, 30 * few.change);
    EXPECT_LT(many.removal, 30 * few.removal);
}

TEST(Value, SharesContainersAndKeepsWhatItIsAssignedFrom) {
    Value tree = Data::Obj("list", Data::Arr(1));
    Value copy = tree;
    copy.AsDictionary().Find("list")->AsList().Add("a text that lies outside its value");
    EXPECT_EQ(Show(tree), "{'list': [1, 'a text that lies outside its value']}");
    // The last owner of the assigned value is the target itself.
    tree = *tree.AsDictionary().Find("list");
    copy = tree.AsList()[1];
    // This lets go of the list that held the text, so the copy must keep the text alive by itself.
    tree = nullptr;
    EXPECT_EQ(copy.Text(), "a text that lies outside its value");
    EXPECT_THROW(copy.As<int>(), gs::InvalidCastError);
    EXPECT_THROW(Dictionary().Count(), gs::NullReferenceError);
}

TEST(Value, FreesTreesOfAnyDepth) {
    std::int64_t before = allocations::LiveBytes();
    {
        // Each level holds the one below, and lists hold it twice, so the memory grows by one
        // container a level while the paths double. Freeing by recursion would need a million
        // nested calls.
        Value tree;
        for (int depth = 0; depth < 1'000'000; ++depth)
            tree = depth % 2 ? Value(Data::Arr(tree, tree)) : Value(Data::Obj("below", tree));
    }
    EXPECT_EQ(allocations::LiveBytes(), before);
}

namespace {
// As a dictionary it holds n * n under the key n, as a list n * n at the index n.
struct Squares : DictionaryView, ListView {
    std::vector<Value> values{0, 1, 4, 9};
    std::size_t Count() const override { return values.size(); }
    const Value* Find(std::string_view key) const override {
        return key.size() == 1 && key[0] < '4' ? &values[std::size_t(key[0] - '0')] : nullptr;
    }
    // The position is the caller's cursor: at 2 it gives the key "2" and the value 4 and moves on
    // to 3.
    bool Next(std::size_t& position, std::string_view& key, const Value*& value) const override {
        if (position == values.size()) return false;
        key = std::string_view("0123").substr(position, 1);
        value = &values[position++];
        return true;
    }
    const Value& At(std::size_t index) const override { return values[index]; }
};
}

TEST(Value, ReadsForeignContainersWithoutTakingThemForItsOwn) {
    auto squares = std::make_shared<Squares>();
    Value root = Data::Obj("d", Dictionary::Of(squares), "l", List::Of(squares));
    EXPECT_EQ(Show(root), "{'d': {'0': 0, '1': 1, '2': 4, '3': 9}, 'l': [0, 1, 4, 9]}");
    EXPECT_EQ(Data::Get<int>(root, "d.3"), 9);
    EXPECT_EQ(Data::Get<int>(root, "l[2]"), 4);
    EXPECT_THROW(Data::Set(root, "d.3", 1), gs::NotSupportedError);
    EXPECT_FALSE(Data::As(*root.AsDictionary().Find("d")));
    Value copy = Data::Clone(root);
    EXPECT_TRUE(Data::As(*copy.AsDictionary().Find("d")));
    // The list has four items, so index 4 is filled with null before 1 lands at index 5.
    Data::Set(copy, "l[5]", 1);
    EXPECT_EQ(Show(copy), "{'d': {'0': 0, '1': 1, '2': 4, '3': 9}, 'l': [0, 1, 4, 9, null, 1]}");
}
