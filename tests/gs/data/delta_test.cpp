/*
 * Checks how two data trees are compared, how the difference is written as a list of path entries,
 * and how such a list is applied to a tree again. Table cases pin the exact entries and errors,
 * while a long run over generated trees sends each delta through JSON text and compares the
 * outcome with the wanted tree. Further tests hold cloning, merging and error wrapping to their
 * rules, and bound allocations and stack use. Dictionaries and lists are handles to shared nodes,
 * so many checks ask whether an input stayed untouched or a result is the very same node.
 */
#include "gs/data/data.h"
#include "gs/data/json.h"
#include "gs/data/msgpack/json_templates.h"
#include "tests/gs/data/tree_generator.h"
#include "tests/support/allocations.h"
#include <pthread.h>

using namespace gs::data;
using gs::data::msgpack::JSONValueTemplate;

namespace {
const double NaN = std::nan("");

// Collects the error lines that are logged while it lives.
struct ErrorLines : gs::log::LogManager {
    // Only one of these may live at a time, because the destructor sets the manager to null and
    // does not put an earlier one back.
    ErrorLines() { gs::LoggerFactory::SetManager(this); }
    ~ErrorLines() { gs::LoggerFactory::SetManager(nullptr); }
    bool IsLogEnabled(const std::string&, gs::log::LogLevel) override { return true; }
    void Log(gs::log::LogLevel level, const std::string&, std::string_view format, std::span<const Value>) override {
        // The arguments are dropped and the text is kept unformatted. That is enough for the
        // tests, since the key is already part of it.
        if (level == gs::log::LogLevel::Error) lines.emplace_back(format);
    }
    std::vector<std::string> lines;
};

// Whether the tree holds what it should. A null under a key counts as absent, and a leaf may keep its old form.
bool Matches(const Value& tree, const Value& expected) {
    if (tree.IsDictionary() && expected.IsDictionary()) {
        Dictionary one = tree.AsDictionary(), other = expected.AsDictionary();
        // Looks in one direction only: what is in some must be in all with a matching value.
        // Entries that only all has go unnoticed.
        auto holds = [](const Dictionary& all, const Dictionary& some) {
            for (auto [key, value] : some)
                if (const Value* found = all.Find(key); !value.IsNull() && !(found && Matches(*found, value)))
                    return false;
            return true;
        };
        // This is the other direction, for keys that should be gone. Presence is enough here,
        // since holds compares the values afterwards.
        for (auto [key, value] : one)
            if (const Value* found = other.Find(key); !value.IsNull() && (!found || found->IsNull())) return false;
        return holds(one, other);
    }
    if (tree.IsList() && expected.IsList()) {
        List one = tree.AsList(), other = expected.AsList();
        // In a list a null does count, so [1, null] does not match [1].
        if (one.Count() != other.Count()) return false;
        for (std::size_t i = 0; i < one.Count(); ++i)
            if (!Matches(one[i], other[i])) return false;
        return true;
    }
    // The order of the arguments matters, because ValuesEqual is not symmetric: a tree with 5
    // matches an expected "5", but not the reverse.
    return tree.IsSame(expected) || Data::ValuesEqual(tree, expected);
}
}

TEST(Delta, NamesWhatChanged) {
    // An entry is a path with its new value, or a path alone for something removed. A nested
    // dictionary is sent whole when several leaves are all that it has and all of them change; if
    // one stays, as c does in the fourth case, the changes are named one by one.
    struct {
        Value from, to;
        const char* delta;
    } cases[] = {
        {Data::Obj("a", 1, "b", 2), Data::Obj("a", 1, "b", 3), "[['b', 3]]"},
        // Even when all its entries change, the root is not sent as a whole.
        {Data::Obj("a", 1, "b", 2), Data::Obj("a", 3, "b", 4), "[['a', 3], ['b', 4]]"},
        {Data::Obj("p", Data::Obj("a", 1, "b", 2)), Data::Obj("p", Data::Obj("a", 3, "b", 4)),
         "[['p', {'a': 3, 'b': 4}]]"},
        {Data::Obj("p", Data::Obj("a", 1, "b", 2, "c", 3)), Data::Obj("p", Data::Obj("a", 9, "b", 9, "c", 3)),
         "[['p.a', 9], ['p.b', 9]]"},
        {Data::Obj("p", Data::Obj("a", 1)), Data::Obj("p", Data::Obj("a", 2)), "[['p.a', 2]]"},
        {Data::Obj("p", Data::Obj("a", 1, "q", Data::Obj("x", 1))),
         Data::Obj("p", Data::Obj("a", 2, "q", Data::Obj("x", 2))), "[['p.a', 2], ['p.q.x', 2]]"},
        {Data::Obj("", Data::Obj("x", 1)), Data::Obj("", Data::Obj("x", 2)), "[['.x', 2]]"},
        {Data::Obj("", Data::Obj("x", 1, "y", 1)), Data::Obj("", Data::Obj("x", 2, "y", 2)),
         "[['', {'x': 2, 'y': 2}]]"},
        {Data::Obj("l", Data::Arr(1, 2, 3)), Data::Obj("l", Data::Arr(1, 5)), "[['l[1]', 5], ['l[2]']]"},
        {Data::Obj("l", Data::Arr(1)), Data::Obj("l", Data::Arr(1, 2, nullptr)), "[['l[1]', 2], ['l[2]', null]]"},
        {Data::Obj("l", Data::Arr(Data::Arr(1))), Data::Obj("l", Data::Arr(Data::Arr(Data::Obj("k", 1)))),
         "[['l[0][0]', {'k': 1}]]"},
        {Data::Obj("a", 1), Data::Obj("a", nullptr), "[['a', null]]"},
        {Data::Obj("a", 1), Data::Obj(), "[['a']]"},
        {Data::Obj("a", nullptr), Data::Obj(), "[]"},
        {Data::Obj(), Data::Obj("a", nullptr), "[]"},
        {Data::Obj("a", Data::Obj("x", 1)), Data::Obj("a", Data::Arr(1)), "[['a', [1]]]"},
        // Here follow keys that paths can name, and keys that none can.
        {Data::Obj(), Data::Obj("x.y", 1, "a[1", 2), "[['x\\.y', 1], ['a\\[1', 2]]"},
        {Data::Obj("a\\b", 1, "c\\", 1), Data::Obj("a\\b", 2), "[['a\\b', 2], ['c\\']]"},
        {Data::Obj("a\\b", Data::Obj("x", 1, "y", 1)), Data::Obj("a\\b", Data::Obj("x", 2, "y", 1)),
         "[['a\\b', {'x': 2, 'y': 1}]]"},
        {Data::Obj("p", Data::Obj("a\\b", 1, "c", 1, "d", 1)), Data::Obj("p", Data::Obj("a\\b", 2, "c", 1, "d", 2)),
         "[['p', {'a\\b': 2, 'c': 1, 'd': 2}]]"},
        {Data::Obj("p", Data::Arr(Data::Obj("x<<", Data::Obj("c", 1), "d", 1))),
         Data::Obj("p", Data::Arr(Data::Obj("x<<", Data::Obj("c", 2), "d", 1))), "[['p[0].x<<.c', 2]]"},
        {Data::Obj("x<<", Data::Obj("c", 1, "d", 1), "l<<", Data::Arr(1, 2)),
         Data::Obj("x<<", Data::Obj("c", 2, "d", 2), "l<<", Data::Arr(1)), "[['x<<.c', 2], ['x<<.d', 2], ['l<<[1]']]"},
        {Data::Obj("p", Data::Obj("x<<", 1, "d", 1)), Data::Obj("p", Data::Obj("x<<", 2, "d", 1)),
         "[['p', {'x<<': 2, 'd': 1}]]"},
        {Data::Obj("x<<", 1, "a.\\", 1, "b", 1), Data::Obj("x<<", 2, "a.\\", 2, "b", 2), "[['b', 2]]"},
    };
    // A dot or bracket within a key is escaped by a backslash. A key with a backslash of its own
    // can only end a path, and one ending in "<<" can only stand inside it, since at the end it
    // would mean appending. Otherwise the dictionary around the key is sent whole, as p is for its
    // 'x<<'. The root is not sent whole, so in the last case 'x<<' and 'a.\\' are left out and
    // only b is named.
    for (auto& [from, to, delta] : cases)
        EXPECT_EQ(Show(Data::GetDelta(from.AsDictionary(), to.AsDictionary())), delta)
            << Show(from) << " to " << Show(to);

    // Both entries of p change, so p is sent as a whole and the value in the entry is a container
    // whose identity can be checked.
    Dictionary to = Data::Obj("p", Data::Obj("a", 3, "b", 4));
    List entry = Data::GetDelta(Data::Obj("p", Data::Obj("a", 1, "b", 2)), to)[0].AsList();
    EXPECT_TRUE(entry[1].IsSame(*to.Find("p"))) << "an entry holds the new tree's own node";
}

TEST(Delta, ComparesLeavesByValue) {
    // The second value sets the terms: 5 equals "5" and true equals 1, but not the other way
    // round. Numbers must agree in value and not just after a cast, so ~0ull is not -1. Two
    // separate empty lists are unequal, as containers are not compared here.
    struct {
        Value from, to;
        bool equal;
    } cases[] = {
        {5LL, 5, true},
        {5, 5.0f, true},
        {5.0, std::uint8_t(5), true},
        // 4.5 differs from 4, although it converts to it.
        {4.5, 4, false},
        {4.5f, 4LL, false},
        {5.5, 5, false},
        {Decimal{450, 2}, 4, false},
        {Decimal{400, 2}, 4, true},
        {Decimal{450, 2}, Decimal{45, 1}, true},
        // This is how the server gives back a float.
        {0.1, 0.1f, true},
        {0.1f, 0.1, false},
        {~0ull, -1LL, false},
        // The double is the number next to it.
        {9007199254740993LL, 9007199254740992.0, false},
        {5, "5", true},
        {"5", 5, false},
        {"a", "a", true},
        {"a", "b", false},
        {true, 1, true},
        {1, true, false},
        {U'a', 97, true},
        {nullptr, 0, false},
        {0, nullptr, false},
        {Data::Arr(), Data::Arr(), false},
    };
    for (auto& [from, to, equal] : cases)
        EXPECT_EQ(Data::ValuesEqual(from, to), equal) << Show(from) << " to " << Show(to);
}

TEST(Delta, DropsInvalidNumbers) {
    ErrorLines errors;
    // Infinity is as invalid as NaN. An invalid old value is logged but does not stop a valid new
    // one, so a gives both a line and an entry. An invalid new value gives no entry, as for c and
    // l[2]. The key b is absent from the new tree, yet no removal is named for it.
    auto delta = Data::GetDelta(Data::Obj("a", NaN, "b", HUGE_VAL, "c", 1, "l", Data::Arr(NaN, Data::Arr(NaN))),
                                Data::Obj("a", 1, "c", NaN, "l", Data::Arr(2, Data::Arr(3), NaN)));
    EXPECT_EQ(Show(delta), "[['a', 1], ['l[0]', 2], ['l[1][0]', 3]]");
    EXPECT_EQ(errors.lines,
              (std::vector<std::string>{"Detected invalid number in delta: a", "Detected invalid number in delta: b",
                                        "Detected invalid number in delta array: l",
                                        "Detected invalid number in delta array: l"}));
}

// This is the way of the player's state: the delta travels as text and is applied to the server's copy.
TEST(Delta, TurnsOneTreeIntoAnother) {
    ErrorLines errors;
    int changed = 0, left = 0;
    for (std::uint32_t seed = 0; seed < 20'000; ++seed) {
        // The seed alone decides the shape, so a failure can be repeated from its message. Seed 7,
        // for example, gives depth 1 + 7 % 5 = 3 with odd keys allowed.
        TreeGenerator trees(seed, {.Depth = 1 + int(seed % 5), .Breadth = 5, .OddKeys = seed % 4 != 0});
        Dictionary from = trees.Tree();
        // Every third seed compares two separately generated trees, and the others compare a tree
        // with an altered form of itself.
        Dictionary to = seed % 3 ? trees.Changed(from, 1 + int(seed % 7)) : trees.Tree();
        // A deep copy is needed, because another handle to the same nodes would change along with
        // them and hide a write to the input.
        Value before = Data::Clone(from);
        // Lines of an earlier seed would otherwise be taken for keys that this delta left out.
        errors.lines.clear();

        List delta = Data::GetDelta(from, to);
        // The trip through text can change the type of a number, which is why the result is
        // checked with Matches and not with Identical.
        Value result = Data::ApplyDelta(from, JSON::Parse<List>(JSON::Stringify(delta)));
        ASSERT_TRUE(Identical(from, before)) << "seed " << seed;
        changed += delta.Count() != 0;

        // A key that no path can name keeps its old value, so it is completed here.
        for (const std::string& line : errors.lines) {
            // The search stops at the first ": ", so a key that contains these characters itself
            // is still taken in full.
            std::string key = line.substr(line.find(": ") + 2);
            // Being logged is excused only for a key that ends in "<<" or has a backslash together
            // with a dot or bracket. "x.y" alone would fail here, since escaping can name it.
            ASSERT_TRUE(key.ends_with("<<") || (key.find('\\') != key.npos && key.find_first_of(".[") != key.npos))
                << "seed " << seed << ": " << line;
            // The key is removed first, so that it also ends up absent when the wanted tree does
            // not have it.
            result.AsDictionary().Remove(key);
            if (const Value* wanted = to.Find(key)) result.AsDictionary().Set(key, *wanted);
            ++left;
        }
        ASSERT_TRUE(Matches(result, to)) << "seed " << seed << "\n"
                                         << Show(from) << "\n"
                                         << Show(to) << "\n"
                                         << Show(delta) << "\n"
                                         << Show(result);
    }
    // These bounds keep the test from passing idly: more than half of the seeds must give a delta,
    // and the keys that no path can name must really occur.
    EXPECT_GT(changed, 10'000);
    EXPECT_GT(left, 100);
}

TEST(Delta, AppliesEntriesOfTheServer) {
    // "l<<" appends, and makes a new list if there is none or something else is in its place. A
    // path alone to a list index cuts the list from there on, so 'l[1]' turns [0, 1, 2] into [0].
    // Missing dictionaries on the way are created, elements after the second are ignored, and a
    // null delta changes nothing.
    struct {
        Value tree;
        List delta;
        const char* result;
    } cases[] = {
        {Data::Obj("l", Data::Arr(1)), Data::Arr(Data::Arr("l<<", 2)), "{'l': [1, 2]}"},
        {Data::Obj("l", "x"), Data::Arr(Data::Arr("l<<", 2)), "{'l': [2]}"},
        {Data::Obj(), Data::Arr(Data::Arr("a.l<<", 2), Data::Arr("a.l<<", 3)), "{'a': {'l': [2, 3]}}"},
        {Data::Obj(), Data::Arr(Data::Arr("l", Data::Arr()), Data::Arr("l<<", 2)), "{'l': [2]}"},
        {Data::Obj("l", Data::Arr(0, 1, 2)), Data::Arr(Data::Arr("l[1]")), "{'l': [0]}"},
        {Data::Obj("a", 5), Data::Arr(Data::Arr("a.b", 1, "ignored")), "{'a': {'b': 1}}"},
        {Data::Obj("a", 5), nullptr, "{'a': 5}"},
    };
    for (auto& [tree, delta, result] : cases) {
        // The copying call must come first, because the one in place alters the tree that both
        // start from.
        std::string before = Show(tree);
        EXPECT_EQ(Show(Data::ApplyDelta(tree, delta)), result);
        EXPECT_EQ(Show(tree), before);
        // The root is edited and handed back, not replaced, so other handles to it see the change.
        EXPECT_TRUE(Data::ApplyDeltaInPlace(tree, delta).IsSame(tree));
        EXPECT_EQ(Show(tree), result);
    }
    Value tree = Data::Obj("a", 1);
    // Entries are applied one after another with no rollback. The 5 is not a list and fails only
    // after b has been set.
    EXPECT_THROW(Data::ApplyDeltaInPlace(tree, Data::Arr(Data::Arr("b", 2), 5)), gs::NullReferenceError);
    EXPECT_EQ(Show(tree), "{'a': 1, 'b': 2}") << "what came before the bad entry stays";
    EXPECT_THROW(Data::ApplyDelta(tree, Data::Arr(Data::Arr(nullptr, 1))), gs::NullReferenceError);
    EXPECT_THROW(Data::ApplyDelta(tree, Data::Arr(Data::Arr(5, 1))), gs::InvalidCastError);
    EXPECT_THROW(Data::ApplyDelta(tree, Data::Arr(Data::Arr())), gs::IndexOutOfRangeError);
    // A path alone means removal, but appending has nothing to append without a value.
    EXPECT_THROW(Data::ApplyDelta(tree, Data::Arr(Data::Arr("a<<"))), gs::IndexOutOfRangeError);
    EXPECT_THROW(Data::ApplyDelta(nullptr, Data::Arr(Data::Arr("a", 1))), DataError);
}

TEST(Delta, KnowsItsShapeAndItsKeys) {
    // A delta is a list of entries with at most two elements, the first being a string. GetKeys
    // answers any other list here with an empty list. ApplyDelta is more lenient, as it accepts a
    // third element.
    struct {
        List list;
        bool isDelta;
        const char* keys;
    } cases[] = {
        {Data::Arr(), true, "[]"},
        {Data::Arr(Data::Arr("x.y", 1), Data::Arr("z<<", 2), Data::Arr("gone")), true, "['x.y', 'z<<', 'gone']"},
        {Data::Arr(Data::Arr("a", 1, 2)), false, "[]"},
        {Data::Arr(Data::Arr(1)), false, "[]"},
        {Data::Arr(Data::Arr(nullptr)), false, "[]"},
        {Data::Arr("a"), false, "[]"},
    };
    for (auto& [list, isDelta, keys] : cases) {
        EXPECT_EQ(Data::isDelta(list), isDelta) << Show(list);
        EXPECT_EQ(Show(Data::GetKeys(list)), keys) << Show(list);
    }
    // An empty entry passes as a delta, so isDelta does not promise that a key can be read from
    // each entry.
    EXPECT_TRUE(Data::isDelta(Data::Arr(Data::Arr())));
    EXPECT_THROW(Data::GetKeysFromDeltas(Data::Arr(Data::Arr())), gs::IndexOutOfRangeError);
    EXPECT_EQ(Show(Data::GetKeys(Data::Obj("a", 1, "b", 2))), "['a', 'b']");
    EXPECT_THROW(Data::GetKeys(nullptr), gs::NullReferenceError);
    // Null and a value of the wrong kind fail differently: null is a null reference, while text
    // gives a DataError that shows the data and its type.
    try {
        Data::GetKeys("text");
        FAIL();
    } catch (const DataError& error) {
        EXPECT_EQ(error.Message(), "Can not get keys from a data structure which is not a list of deltas or "
                                   "dictionary. Data=\"text\" Type=string");
    }
}

// The player's state is compared before every upload, inside a frame.
TEST(Delta, CostsNothingForWhatStayedTheSame) {
    for (int leaves : {50'000, 500'000}) {
        // The clone has containers of its own, so equal parts cannot be skipped by identity and
        // have to be walked.
        Dictionary from = StateDocument(leaves), to = Data::Clone(from);
        Data::Set(to, "levels.level_00077.score", -1);
        std::int64_t before = allocations::Count();
        List delta = Data::GetDelta(from, to);
        // The same bound holds for ten times the leaves, so allocations may not grow with what is
        // unchanged, for instance by building a path for each leaf visited.
        EXPECT_LT(allocations::Count() - before, 20);
        EXPECT_EQ(Show(delta), "[['levels.level_00077.score', -1]]");
    }
}

TEST(Clone, CopiesContainersAndNamesWhatItCannotCopy) {
    // A held object of a type that the tree does not know is accepted by Clone, unlike the error
    // put in its place further down.
    auto callback = Value::Hold(std::function<void()>([] {}));
    Value tree = Data::Obj("a", Data::Obj("b", Data::Arr(1, "x", callback)), "shared", Data::Arr());
    Value copy = Data::Clone(tree);
    EXPECT_TRUE(Identical(tree, copy));
    // The list lies two levels down, so this shows that nested containers are copied and not
    // shared.
    Data::Set(copy, "a.b[0]", 2);
    EXPECT_EQ(Data::Get<int>(tree, "a.b[0]"), 1);

    Data::Set(tree, "a.b[2]", std::make_exception_ptr(1));
    try {
        Data::Clone(tree);
        FAIL();
    } catch (const DataError& error) {
        EXPECT_EQ(error.Path, "a.b[2]");
        EXPECT_EQ(error.Message(), "Can't clone object with invalid data type 'error' at path a.b[2]");
        // The error found in the tree is the data that was refused, not the cause of the failure,
        // so it is not passed on as one.
        EXPECT_FALSE(error.InnerError);
    }
    EXPECT_FALSE(Data::Clone(Dictionary()));
}

// Every other function that walks a tree refuses it too.
TEST(Clone, RefusesATreeThatContainsItself) {
    Dictionary tree = Data::Obj("list", Data::Arr()), other = Data::Obj("list", Data::Arr());
    // The braces copy the handles but not the nodes, so each tree really becomes an element of its
    // own list. Two separate trees are needed, as GetDelta could settle one compared with itself
    // by identity.
    for (auto& root : {tree, other}) root.Find("list")->AsList().Add(root);
    EXPECT_THROW(Data::Clone(tree), DataError);
    EXPECT_THROW(Data::GetDelta(tree, other), DataError);
    EXPECT_THROW(JSON::Stringify(tree), DataError);
    EXPECT_THROW(JSONValueTemplate::Instance().FromObject(tree, {}, false), DataError);
    // This takes the cycles apart, so the nodes no longer hold each other, and the same tree can
    // be cloned again.
    for (auto& root : {tree, other}) root.Clear();
    EXPECT_EQ(JSON::Stringify(Data::Clone(tree)), "{}");
}

// Threads of a phone have a megabyte.
TEST(Clone, WalksTheDeepestTreeOnASmallStack) {
    // These are static because the walks are plain function pointers, and a lambda that becomes
    // one cannot capture locals.
    static Dictionary from, to;
    from = Data::Obj("leaf", 1);
    to = Data::Obj("leaf", 2);
    // The leaf's dictionary is the first level, so the tree ends with 2 * MaxDepth - 1 levels. If
    // MaxDepth were 10, that would be 19.
    for (int depth = 2; depth < 2 * JSON::MaxDepth; ++depth) {
        from = Data::Obj("below", from);
        to = Data::Obj("below", to);
    }
    using Walk = void (*)();
    const Walk walks[] = {
        [] { Data::Clone(from); },
        [] { Data::GetDelta(from, to); },
        [] { Data::MergeData(from, to); },
        [] { JSON::Stringify(from); },
        [] { JSONValueTemplate::Instance().FromObject(from, {}, false); },
    };
    // There is no result to check, because a stack overflow or an exception leaving the walk would
    // end the whole process.
    auto run = [](void* walk) -> void* {
        (*static_cast<const Walk*>(walk))();
        return nullptr;
    };
    pthread_attr_t small;
    pthread_attr_init(&small);
#ifdef SANITIZE
    // Instrumented code needs larger stack frames, so the limit of a megabyte would say nothing
    // about the normal build.
    pthread_attr_setstacksize(&small, 8 << 20);
#else
    pthread_attr_setstacksize(&small, 1 << 20);
#endif
    for (Walk walk : walks) {
        pthread_t thread;
        ASSERT_EQ(pthread_create(&thread, &small, run, &walk), 0);
        // The thread reads walk through a pointer to the loop variable, so it must be done before
        // the next round.
        pthread_join(thread, nullptr);
    }
    pthread_attr_destroy(&small);
    // Two more levels make 2 * MaxDepth + 1, which is past the limit and is refused with an error
    // instead of running out of stack.
    EXPECT_THROW(Data::Clone(Data::Obj("below", Data::Obj("below", from))), DataError);
    // Static trees would otherwise live until the process exits.
    from = to = nullptr;
}

TEST(Merge, CompletesADictionary) {
    // The second argument wins where both have a leaf, so a stays 2. Its lists come first and are
    // extended, giving [1, 3], and dictionaries are merged key by key. The first argument wins
    // over a null, and its leaf also replaces a dictionary, as 5 does for d.
    Dictionary value = Data::Obj("a", 1, "b", Data::Arr(3), "c", Data::Obj("x", 1), "d", 5, "e", 6);
    Dictionary into =
        Data::Obj("a", 2, "b", Data::Arr(1), "c", Data::Obj("y", 2), "d", Data::Obj("z", 1), "e", nullptr);
    EXPECT_EQ(Show(Data::MergeData(value, into)), "{'a': 2, 'b': [1, 3], 'c': {'y': 2, 'x': 1}, 'd': 5, 'e': 6}");
    // The result is a tree of its own, so the list that was extended there still has one element
    // here.
    EXPECT_EQ(Show(into), "{'a': 2, 'b': [1], 'c': {'y': 2}, 'd': {'z': 1}, 'e': null}");
    EXPECT_EQ(Show(Data::MergeData(Data::Obj("b", 7), into)),
              "{'a': 2, 'b': [1, 7], 'c': {'y': 2}, 'd': {'z': 1}, 'e': null}");
    EXPECT_THROW(Data::MergeData(nullptr, into), gs::NullReferenceError);

    // Unlike MergeData, this changes its target and overwrites. Keys are taken literally, so "c.y"
    // becomes a key of the root and the y inside c stays 2.
    Data::AddAll(into, Data::Obj("a", 3, "c.y", 4));
    EXPECT_EQ(Show(into), "{'a': 3, 'b': [1], 'c': {'y': 2}, 'd': {'z': 1}, 'e': null, 'c.y': 4}");
    std::unordered_map<std::string, std::string> headers{{"a", "1"}};
    Data::AddAll(headers, {{"a", "2"}, {"b.c", "3"}});
    EXPECT_EQ(headers, (std::unordered_map<std::string, std::string>{{"a", "2"}, {"b.c", "3"}}));
}

TEST(Errors, FindTheirCauses) {
    // Comparing exception pointers asks for the same exception object, so an equal copy would not
    // pass the checks below.
    auto first = std::make_exception_ptr(gs::IOError("first"));
    auto second = std::make_exception_ptr(gs::IOError("second"));
    EXPECT_TRUE(Data::FindError(Data::Arr(nullptr, "x", first, second)) == first);
    EXPECT_FALSE(Data::FindError(Data::Arr()));
    EXPECT_FALSE(Data::FindError(List()));
    // Among the arguments of an APIError the last error becomes the cause, whereas FindError
    // returns the first.
    EXPECT_TRUE(gs::APIError("{0}", std::vector<Value>{first, second, 5}).InnerError == second);
    // The message names only the kind of an error that is no DataError.
    // A text from outside may hold a zero byte.
    std::string odd("a\0b", 3);
    EXPECT_EQ(gs::MessageOf(std::make_exception_ptr(DataError(odd, "key"))), odd + " at path key");
    // Only the cause is taken from the inner error, so its text and its path "[2]" are lost. With
    // no text given, the message falls back to the kind of the cause.
    DataError wrapped(DataError(first, "inner", "[2]").InnerError, "key");
    EXPECT_EQ(wrapped.Message(), "IOError at path key");
    EXPECT_TRUE(wrapped.InnerError == first);
}
