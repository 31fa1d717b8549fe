/*
 * Checks both halves of an overlay, which is a tree that describes changes to another tree:
 * applying one, and constructing one from two trees. The fixed tables give small trees in lax JSON
 * with the expected text or error. The last test joins the halves on random trees and requires
 * that a constructed overlay, also after a trip through JSON, turns the first tree into the
 * second.
 */
#include "gs/data/data.h"
#include "gs/data/json.h"
#include "gs/data/overlay_utils.h"
#include "tests/gs/data/msgpack_support.h"
#include "tests/gs/data/tree_generator.h"

using namespace gs::data;

namespace {
Dictionary Tree(std::string_view lax) { return JSON::LaxParse<Dictionary>(lax); }
}

TEST(Overlay, ChangesATreeInPlace) {
    // In a dictionary, - lists keys to delete, = before a key replaces its value whole, and a
    // plain key merges a dictionary into the one there. A backslash lets a key start with one of
    // these signs. In a list, - is the length to keep and not a number to drop: [1,2,3] with - at
    // 1 is cut to [1], and + then appends the 4.
    struct {
        const char *tree, *overlay, *result;
    } cases[] = {
        {"{a:1,b:2}", "{'-':['a','c']}", "{'b': 2}"},
        {"{c:{y:2}}", "{'=c':{x:1}}", "{'c': {'x': 1}}"},
        {"{c:{y:2}}", "{c:{x:1}}", "{'c': {'y': 2, 'x': 1}}"},
        {"{c:5}", "{c:{x:1}}", "{'c': 5}"},
        {"{}", "{c:{x:1}}", "{'c': {'x': 1}}"},
        {"{}", R"({'\\-':3,'\\=a':1,'=':{}})", "{'-': 3, '=a': 1, '': {}}"},
        {"{l:[1,2,3]}", "{l:{'-':1,'+':[4]}}", "{'l': [1, 4]}"},
        {"{l:[1,2,3]}", "{l:{'1':9,'=2':{x:1}}}", "{'l': [1, 9, {'x': 1}]}"},
        {"{l:[{a:1}]}", "{l:{'0':{b:2}}}", "{'l': [{'a': 1, 'b': 2}]}"},
    };
    for (auto& [tree, overlay, result] : cases) {
        Dictionary before = Tree(tree);
        // With true the input must stay as it was. With false the input itself is changed, which
        // is why that call comes after the comparison with the original.
        EXPECT_EQ(Show(OverlayUtils::Apply(before, Tree(overlay), true)), result) << tree << " " << overlay;
        EXPECT_TRUE(Identical(before, Tree(tree))) << tree;
        EXPECT_EQ(OverlayUtils::Apply(before, Tree(overlay), false), before);
        EXPECT_EQ(Show(before), result);
    }
}

TEST(Overlay, RefusesWhatDoesNotFit) {
    std::pair<const char*, const char*> cases[] = {
        {"{'-':'a'}", "InvalidCastError"},           {"{'-':[1]}", "InvalidCastError"},
        {"{l:{'+':1}}", "InvalidCastError"},         {"{l:{x:1}}", "FormatError"},
        {"{l:{'3':1}}", "IndexOutOfRangeError"},     {"{l:{'-1':1}}", "IndexOutOfRangeError"},
        {"{l:{'3':{x:1}}}", "IndexOutOfRangeError"}, {"{l:{'-':4}}", "ArgumentError"},
    };
    for (auto& [overlay, error] : cases) {
        std::string outcome = Outcome([&] { OverlayUtils::Apply(Tree("{l:[1,2,3]}"), Tree(overlay), false); });
        // Only the class before the colon is compared. Without an error the outcome is "done",
        // which matches none of them.
        EXPECT_EQ(outcome.substr(0, outcome.find(':')), error) << overlay;
    }
}

TEST(Overlay, SaysWhatChangedInTheShortestWay) {
    // A new dictionary is written under =b, since a plain b would ask for a merge, while a number
    // or a list needs no such mark.
    struct {
        const char *from, *to, *overlay;
    } cases[] = {
        {"{a:1,l:[1,{b:2}]}", "{l:[1,{b:2}],a:1}", "{}"},
        {"{a:1}", "{a:1,b:{c:2},d:3}", "{'=b': {'c': 2}, 'd': 3}"},
        {"{a:1,b:2}", "{a:1}", "{'-': ['b']}"},
        {"{'=y':1,'':2}", "{'-x':{},'-':1}", R"({'=-x': {}, '\-': 1, '-': ['\=y', '']})"},
        // What was added comes first, then what was changed, then what was deleted.
        {"{a:1,b:2}", "{b:3,c:4}", "{'c': 4, 'b': 3, '-': ['a']}"},
        // The nine numbers that stay take more than the index of the tenth.
        {"{l:[1,2,3,4,5,6,7,8,9,10]}", "{l:[1,2,3,4,5,6,7,8,9,11]}", "{'l': {'9': 11}}"},
        {"{l:[1]}", "{l:[2]}", "{'l': [2]}"},
        {"{l:['a long text',1]}", "{l:['a long text',1,2,3]}", "{'l': {'+': [2, 3]}}"},
        {"{l:['a long text',1,2]}", "{l:['a long text']}", "{'l': {'-': 1}}"},
        // A dictionary that saves nothing is sent whole, and so is one in place of another value.
        {"{d:{a:1}}", "{d:{a:2}}", "{'=d': {'a': 2}}"},
        {"{d:{a:1,b:2}}", "{d:{a:1,b:3}}", "{'d': {'b': 3}}"},
        {"{d:1,l:[1]}", "{d:{a:2},l:[{a:2}]}", "{'=d': {'a': 2}, 'l': [{'a': 2}]}"},
        // To delete a counts as 8 characters. That pays from the ninth on that stays.
        {"{d:{a:1,b:123}}", "{d:{b:123}}", "{'=d': {'b': 123}}"},
        {"{d:{a:1,b:1234}}", "{d:{b:1234}}", "{'d': {'-': ['a']}}"},
    };
    for (auto& [from, to, overlay] : cases)
        EXPECT_EQ(Show(OverlayUtils::ConstructOverlay(Tree(from), Tree(to))), overlay) << from << " " << to;

    // A number that has changed its width counts as changed, but NaN equals itself.
    double none = std::nan("");
    EXPECT_EQ(Show(OverlayUtils::ConstructOverlay(Data::Obj("n", 1, "m", none), Data::Obj("n", 1ll, "m", none))),
              "{'n': 1}");
    EXPECT_THROW(OverlayUtils::ConstructOverlay({}, Data::Obj()), DataError);
}

TEST(Overlay, TurnsOneTreeIntoAnother) {
    TreeGenerator generator(55, {.OddKeys = true, .Decimals = false});
    for (int i = 0; i < 20'000; ++i) {
        Dictionary from = generator.Tree();
        // Three of four rounds derive the second tree from the first, and the fourth takes a newly
        // generated one.
        Dictionary to = i % 4 ? generator.Changed(from) : generator.Tree();
        // These copies show at the end that neither constructing nor applying has touched the
        // trees.
        Dictionary fromBefore = Data::Clone(from), toBefore = Data::Clone(to);
        Dictionary overlay = OverlayUtils::ConstructOverlay(from, to);
        std::string wanted = JSON::StringifyWithOrder(to);
        ASSERT_EQ(JSON::StringifyWithOrder(OverlayUtils::Apply(from, overlay, true)), wanted) << Show(from);
        // The overlay is also parsed back from its JSON text, which must not alter its effect.
        auto sent = JSON::Parse<Dictionary>(JSON::Stringify(overlay));
        ASSERT_EQ(JSON::StringifyWithOrder(OverlayUtils::Apply(from, sent, true)), wanted) << Show(from);
        ASSERT_TRUE(Identical(from, fromBefore) && Identical(to, toBefore));
        ASSERT_EQ(OverlayUtils::ConstructOverlay(to, toBefore).Count(), 0u);
    }
}
