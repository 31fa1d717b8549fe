/*
 * Checks how path texts are split into subscripts, how these walk through trees to read, store and
 * delete, and how values turn into other types. Most tests run a table of cases and compare trees
 * or errors as text: Show writes a tree with its key order, and Failure turns a raised error into
 * its kind and message. Storing and deleting change a tree in place, so where a test goes on with
 * the same root, the order of its steps matters.
 */
#include "gs/data/data.h"
#include "tests/gs/data/tree_generator.h"

using namespace gs::data;

// Both enumerations have a Calm with the number 0, so a conversion from Other::Calm to Mood can
// only be refused because of the type and not because of the number.
enum class Mood { Calm, Wild = 7 };
enum class Other { Calm };
// A specialization has to stand before the first use of TypeOf for its type, so these two come
// ahead of the tests. The function at the end gives the name for a number: 7 is "Wild", whatever
// else is "Calm".
template <> inline constexpr Type gs::data::TypeOf<Mood>{
    "test.Mood", ValueKind::Enumeration, Type::Enumeration, nullptr, {}, [](std::int32_t value) {
        return std::string_view(value == 7 ? "Wild" : "Calm");
    }};
template <> inline constexpr Type gs::data::TypeOf<Other>{"test.Other", ValueKind::Enumeration, Type::Enumeration};

namespace {
// What the call raises: "DataError: Invalid path at path a[]", or nothing.
template <class F> std::string Failure(F&& call) {
    // Only errors derived from gs::Error become text. Another exception passes through, and the
    // test framework reports it as a failure of the test.
    try {
        call();
        return "";
    } catch (const gs::Error& error) {
        return std::string(error.TypeName()) + ": " + error.Message();
    }
}
// Cuts the text at its first colon, so "DataError: Invalid path" becomes "DataError". If nothing
// was raised there is no colon, find gives npos and the result is the empty text.
template <class F> std::string FailureKind(F&& call) {
    std::string failure = Failure(call);
    return failure.substr(0, failure.find(':'));
}
std::string Repeated(std::string_view text, int times) {
    std::string all;
    while (times-- > 0) all += text;
    return all;
}
}

TEST(Paths, SplitIntoKeysAndIndices) {
    struct {
        // Null stands for an invalid path.
        const char* path;
        // The expected subscripts as Show writes a list. Keys are in quotes and indices are bare,
        // so the text also tells a key '1' from an index 1.
        const char* subscripts;
    } cases[] = {
        {"", "['']"},
        {"a.b", "['a', 'b']"},
        {"a.", "['a', '']"},
        {".x", "['', 'x']"},
        {"[1]", "['', 1]"},
        {"a[2].b", "['a', 2, 'b']"},
        {"a[2.b", "['a', 2, 'b']"},
        {"a[2][0]", "['a', 2, 0]"},
        {"a[2", "['a', 2]"},
        {"a[2].", "['a', 2, '']"},
        {"a\\.b", "['a.b']"},
        {"a\\[1", "['a[1']"},
        {"a\\b]", "['ab]']"},
        {"a[]", nullptr},
        {"a[-1]", nullptr},
        {"a[x]", nullptr},
        {"a[1]b", nullptr},
        {"a[1]]", nullptr},
        {"a[\\1]", nullptr},
        {"x.a\\", nullptr},
        {"\\", nullptr},
    };
    for (auto& [path, expected] : cases) {
        auto subscripts = SplitObjPath(path);
        // This has to end the test when it fails: were a path accepted although null is expected,
        // the comparison below would read a text from a null pointer.
        ASSERT_EQ(subscripts.has_value(), expected != nullptr) << path;
        if (!subscripts) continue;
        List list = List::New();
        for (const Value& subscript : *subscripts) list.Add(subscript);
        EXPECT_EQ(Show(list), expected) << path;
    }
    // 2147483648 is 2^31, one more than the largest int32. Such an index raises an error, unlike
    // the malformed paths above, which give an empty optional.
    EXPECT_THROW(SplitObjPath("a[2147483648]"), gs::OverflowError);
    // One key and 511 more make 512 subscripts, which is the most that a path may have. The next
    // line has 513 and gets no result.
    EXPECT_EQ(SplitObjPath("a" + Repeated(".a", 511))->size(), 512u);
    EXPECT_FALSE(SplitObjPath("a" + Repeated(".a", 512)));
    EXPECT_FALSE(SplitObjPath("a" + Repeated("[0]", 100'000)));
    // The limit holds for the parts together: each text has 401 keys and would pass by itself, but
    // both make 802.
    EXPECT_FALSE(SplitObjKeyPath(std::vector<Value>{"a" + Repeated(".a", 400), "a" + Repeated(".a", 400)}));
}

TEST(Paths, ReadThroughContainers) {
    // Some keys hold a dot or a backslash and one is empty. The numbers differ from entry to
    // entry, so a result tells which entry the path has reached.
    Value root = Data::Obj("a", Data::Arr(Data::Obj("b", 1)), "a.b", 2, "a\\b", 3, "x", Data::Obj("ab", 4), "", 5,
                           "none", nullptr);
    EXPECT_EQ(Data::Get<int>(root, {"a", 0, "b"}), 1);
    EXPECT_EQ(Data::Get<int>(root, {"a[0].b"}), 1);
    // Numbers are rounded, and values that are no keys are skipped.
    EXPECT_EQ(Data::Get<int>(root, {"a", 0.4, nullptr, "b"}), 1);
    // The escaped dot belongs to the key, so this finds the entry "a.b" and doesn't step into the
    // list at "a".
    EXPECT_EQ(Data::Get<int>(root, "a\\.b"), 2);
    // A single text without dot and bracket is a key as it stands.
    EXPECT_EQ(Data::Get<int>(root, "a\\b"), 3);
    // With a dot in the text it is split as a path, and the backslash becomes an escape: the keys
    // are "x" and "ab".
    EXPECT_EQ(Data::Get<int>(root, "x.a\\b"), 4);
    EXPECT_EQ(Data::Get<int>(root, ""), 5);
    // The key exists but holds null, which counts as absent here, and Opt falls back to its
    // default for the same reason.
    EXPECT_FALSE(Data::Has(root, "none"));
    EXPECT_EQ(Data::Opt<int>(root, "none", 7), 7);
    // The walk stops at a leaf.
    EXPECT_EQ(Data::Opt<int>(root, "x.ab.c", 7), 7);
    // The list has one element, so index 1 lies behind its end. Reading there gives no value
    // instead of an error.
    EXPECT_EQ(Data::GetProperty<int>(root, "a[1]"), std::nullopt);
    // The key "b.c" is joined without an escape, so splitting the result wouldn't give back the
    // same subscripts.
    EXPECT_EQ(buildDottedPath(std::vector<Value>{0, "a", "b.c", 1}), "[0]a.b.c[1]");
}

TEST(Paths, StoreAndDelete) {
    struct {
        Value root;
        // The tree after storing 'v' at the path, and after deleting there instead.
        const char* path;
        // Storing makes the containers that are missing and fills gaps in lists with null. What is
        // in the way and of the wrong kind is replaced: "a[0]" turns {'a': {'k': 1}} into {'a':
        // ['v']}.
        const char* set;
        // Deleting at an index cuts the list off there: "l[1]" in [0, 1, 2, 3] leaves [0] and not
        // [0, 2, 3]. A path that leads nowhere changes nothing, and no containers are made for it.
        const char* deleted;
    } cases[] = {
        {Data::Obj("a", 5), "a.b", "{'a': {'b': 'v'}}", "{'a': 5}"},
        {Data::Obj(), "a[2]", "{'a': [null, null, 'v']}", "{}"},
        {Data::Obj("l", Data::Arr(0)), "l[3]", "{'l': [0, null, null, 'v']}", "{'l': [0]}"},
        {Data::Obj("l", Data::Arr(0, 1, 2, 3)), "l[1]", "{'l': [0, 'v', 2, 3]}", "{'l': [0]}"},
        {Data::Obj("a", Data::Obj("k", 1)), "a[0]", "{'a': ['v']}", "{'a': {'k': 1}}"},
        {Data::Obj("a", 1, "b", 2), "a", "{'a': 'v', 'b': 2}", "{'b': 2}"},
        {Data::Obj(), "a\\.b.c", "{'a.b': {'c': 'v'}}", "{}"},
        {Data::Obj(), "a[1][0].b", "{'a': [null, [{'b': 'v'}]]}", "{}"},
    };
    for (auto& [root, path, set, deleted] : cases) {
        // The copy has to be taken before Set, which changes the root in place. Deleting must
        // start from the same tree as storing.
        Value copy = Data::Clone(root);
        Data::Set(root, path, "v");
        EXPECT_EQ(Show(root), set) << path;
        Data::Del(copy, path);
        EXPECT_EQ(Show(copy), deleted) << path;
    }
    Value root = Data::Obj("a", Data::Arr(1));
    EXPECT_EQ(FailureKind([&] { Data::Set(root, {"a", 2'000'000'000}, 1); }), "DataError");
    // The list has one element, so index 65538 would need 65,537 nulls in between. That is one
    // more than the 65,536 which index 65537 needs and which are accepted below.
    EXPECT_EQ(Failure([&] { Data::Set(root, "a[65538]", 1); }),
              "DataError: Index too far behind the end of its list at path a[65538]");
    EXPECT_EQ(Show(root), "{'a': [1]}");
    Data::Set(root, "a[65537]", 1);
    // One old element, 65,536 nulls and the new value make 65,538.
    EXPECT_EQ(root.AsDictionary().Find("a")->AsList().Count(), 65'538u);
    // All gaps of a path count together.
    EXPECT_EQ(FailureKind([&] { Data::Set(root, "b[40000][40000]", 1); }), "DataError");
    // A refused path leaves all as it was.
    root = Data::Obj("inventory", Data::Obj("axe", 1));
    EXPECT_EQ(FailureKind([&] { Data::Set(root, {"inventory", 70'000}, 1); }), "DataError");
    // The bad index comes third, behind a key and an index that could be stored. The comparison
    // below shows that no "new" was left behind, so the whole path is checked before the tree
    // changes.
    EXPECT_EQ(FailureKind([&] { Data::Set(root, {"new", 2, -1, "key"}, 1); }), "IndexOutOfRangeError");
    EXPECT_EQ(Show(root), "{'inventory': {'axe': 1}}");
    // With a null value the path is not even looked at.
    Data::SetIfParamNotNull(root, "a[", nullptr);
}

TEST(Paths, StoreADefaultOnce) {
    Value root = Data::Obj("n", 5);
    // Counts how often the default is made. It has to be made only when the path holds nothing
    // yet, which is why it is passed as a function.
    int calls = 0;
    auto make = [&] {
        ++calls;
        return Data::Arr("new");
    };
    List first = Data::GetOSD<List>(root, {"a.b", 1}, make);
    // The list is a handle to the one in the tree, so what is added here shows up in the text at
    // the end. A returned copy would lose "more".
    first.Add("more");
    EXPECT_TRUE(Data::GetOSD<List>(root, "a.b[1]", make) == first);
    EXPECT_EQ(calls, 1);
    // The stored number wins over the default and is converted for the caller only. The tree still
    // holds the number 5 afterwards, as the next line shows.
    EXPECT_EQ(Data::GetOSD<std::string>(root, "n", "default"), "5");
    EXPECT_EQ(Show(root), "{'n': 5, 'a': {'b': [null, ['new', 'more']]}}");
}

TEST(Paths, FailuresNameTheirPlace) {
    Value root = Data::Obj("a", Data::Obj("s", "text", "none", nullptr));
    Value list = Data::Arr();
    // The calls run while this table is being built, one after the other and on the same root and
    // list. They have to fail without changing these, since the checks below use the root again.
    std::pair<std::string, std::string> cases[] = {
        {Failure([&] { Data::Get<int>(root, std::initializer_list<Value>()); }),
         "DataError: At least one element must be used as key or path"},
        {Failure([&] {
             Data::Get<int>(root, {0, "a"});
         }),
         "DataError: The initial key or path must be a string"},
        {Failure([&] {
             // The path in the message is joined from the parts as they were given, so it names
             // the place even though the first part can't be split.
             Data::Get<int>(root, {"a[x]", "b"});
         }),
         "DataError: Invalid path at path a[x].b"},
        {Failure([&] { Data::Get<int>(root, "a[1]b"); }), "DataError: Invalid path at path a[1]b"},
        {Failure([&] { Data::Opt<int>(nullptr, "a.b", 1); }), "DataError: Non-Dictionary Get access: null at path a.b"},
        {Failure([&] { Data::Set(list, "a", 1); }), "DataError: Non-Dictionary Set access: List at path a"},
        {Failure([&] {
             Data::Del(5, {"a", 1});
         }),
         "DataError: Non-Dictionary Del access: int32 at path a[1]"},
        {FailureKind([&] {
             Data::Get<int>(root, {nullptr, "a"});
         }),
         "NullReferenceError"},
        {FailureKind([&] { Data::Get<int>(root, {true}); }), "InvalidCastError"},
        {FailureKind([&] {
             Data::Get<int>(root, {true, nullptr});
         }),
         "IndexOutOfRangeError"},
        {FailureKind([&] {
             Data::Get<int>(Data::Obj("l", Data::Arr(1)), {"l", -1});
         }),
         "IndexOutOfRangeError"},
        {FailureKind([&] {
             // A number is rounded to an index, and 1e10 doesn't fit into an int32.
             Data::Get<int>(Data::Obj("l", Data::Arr(1)), {"l", 1e10});
         }),
         "OverflowError"},
        {FailureKind([&] { Data::Obj("a"); }), "IndexOutOfRangeError"},
        {FailureKind([&] { Data::Obj("a", 1, "a", 2); }), "DuplicateKeyError"},
        {FailureKind([&] { Data::Obj(nullptr, 1); }), "ArgumentNullError"},
        {FailureKind([&] { Data::Obj(1, 1); }), "InvalidCastError"},
    };
    for (auto& [failure, expected] : cases) EXPECT_EQ(failure, expected);
    EXPECT_EQ(Failure([&] { Data::Get<int>(root, "a.s"); }),
              "DataError: Property type mismatch. Expected=int32 Found=string "
              "Data={\"a\":{\"s\":\"text\",\"none\":null}} at path a.s");
    // The comparison above has made sure that this call raises. Here the error is caught by its
    // own type to reach its cause: the text "text" is no number, which is a FormatError.
    try {
        Data::Get<int>(root, "a.s");
    } catch (const DataError& error) {
        EXPECT_EQ(gs::TypeName(error.InnerError), "FormatError");
    }
    // To Get a null is a missing property, with a message other than that for a value of the wrong
    // type.
    EXPECT_EQ(Failure([&] {
                  Data::Get<int>(root, {"a", "none"});
              }),
              "DataError: Missing property: j={\"a\":{\"s\":\"text\",\"none\":null}} at path a.none");
}

TEST(Conversion, FollowsOneTable) {
    constexpr auto Cast = Conversion::InvalidCast, Format = Conversion::BadFormat, Overflow = Conversion::Overflow;
    struct {
        Value from;
        const Type& to;
        // A Value means that the conversion succeeds with exactly this result, a Conversion names
        // the failure. Halves go to the even neighbour, so 2.5 gives 2 and 3.5 gives 4. What is
        // too large for an integer overflows, while for a float or double it becomes infinity.
        std::variant<Value, Conversion> expected;
    } cases[] = {
        {5LL, TypeOf<int>, 5},
        {3'000'000'000LL, TypeOf<int>, Overflow},
        {-1, TypeOf<std::uint32_t>, Overflow},
        {-128, TypeOf<std::int8_t>, std::int8_t(-128)},
        {~0ull, TypeOf<std::int64_t>, Overflow},
        {2.5, TypeOf<int>, 2},
        {3.5f, TypeOf<int>, 4},
        {-2.5, TypeOf<int>, -2},
        {std::nan(""), TypeOf<int>, Overflow},
        {1e300, TypeOf<std::uint64_t>, Overflow},
        {Decimal{25, 1}, TypeOf<int>, 2},
        {Decimal{-351, 2}, TypeOf<int>, -4},
        {Decimal{999, 200}, TypeOf<int>, 0},
        {true, TypeOf<int>, 1},
        {U'A', TypeOf<int>, 65},
        {" +12 ", TypeOf<int>, 12},
        {"12x", TypeOf<int>, Format},
        {"", TypeOf<int>, Format},
        {"99999999999999999999", TypeOf<std::int64_t>, Overflow},
        {Mood::Wild, TypeOf<int>, Cast},
        {7, TypeOf<Mood>, Cast},
        {Mood::Wild, TypeOf<Mood>, Mood::Wild},
        {Other::Calm, TypeOf<Mood>, Cast},
        {0.0, TypeOf<bool>, false},
        {" TRUE\n", TypeOf<bool>, true},
        {"yes", TypeOf<bool>, Format},
        {U'1', TypeOf<bool>, Cast},
        {1e300, TypeOf<float>, HUGE_VALF},
        {16'777'217, TypeOf<float>, 16'777'216.0f},
        {"-1.5e3", TypeOf<double>, -1500.0},
        {"1e999", TypeOf<double>, HUGE_VAL},
        {"-1e-999", TypeOf<double>, -0.0},
        {"nan", TypeOf<double>, Format},
        {U'1', TypeOf<double>, Cast},
        {true, TypeOf<std::string>, "True"},
        {0.1f, TypeOf<std::string>, "0.1"},
        {Decimal{-5, 2}, TypeOf<std::string>, "-0.05"},
        {U'\u00E9', TypeOf<std::string>, "\xC3\xA9"},
        {Mood::Wild, TypeOf<std::string>, "Wild"},
        {DateTime{638'447'871'000'000'001, DateTime::Utc}, TypeOf<std::string>, "2024-02-29T07:05:00.0000001Z"},
        {Data::Obj(), TypeOf<std::string>, Cast},
        {"{}", TypeOf<Dictionary>, Cast},
        {nullptr, TypeOf<int>, nullptr},
    };
    for (auto& [from, to, expected] : cases) {
        // Starts with a value that no case expects, so that a failed conversion which still wrote
        // its result would be noticed.
        Value result = "untouched";
        Conversion done = TryConvert(from, to, result);
        if (auto* failure = std::get_if<Conversion>(&expected)) {
            EXPECT_EQ(done, *failure) << Show(from) << " to " << to.Name();
            EXPECT_EQ(Show(result), "'untouched'");
        } else {
            EXPECT_EQ(done, Conversion::Done) << Show(from) << " to " << to.Name();
            // Compares the types too. Texts alone would take the int8 -128 and the int32 -128 for
            // the same.
            EXPECT_TRUE(Identical(result, std::get<Value>(expected)))
                << Show(from) << " to " << to.Name() << " gave " << Show(result);
        }
    }
    // With a type given, Has also asks whether the value can be converted: "12" can become an int,
    // "x" can't.
    Value root = Data::Obj("number", "12", "text", "x");
    EXPECT_TRUE(Data::Has<int>(root, "number"));
    EXPECT_FALSE(Data::Has<int>(root, "text"));
    EXPECT_FALSE(Data::Has<int>(root, "absent"));
}
