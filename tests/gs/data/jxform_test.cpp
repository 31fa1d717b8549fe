/*
 * Tests binary deltas between two MessagePack documents: making one from a base and an output,
 * applying it to the base, and showing it as text. Document, Body, Delta and Result turn short
 * notations into bytes and back, so cases can be written as tables. Random trees check that a
 * delta restores the output exactly, and damaged deltas must fail cleanly or still give a whole
 * document. Memory and streams have to agree throughout.
 */
#include "gs/data/data.h"
#include "gs/data/json.h"
#include "gs/data/jxform/jxform.h"
#include "gs/data/jxform/unpacker.h"
#include "gs/data/msgpack/json_templates.h"
#include "gs/data/msgpack/message_pack.h"
#include "tests/gs/data/msgpack_support.h"
#include "tests/gs/data/tree_generator.h"
#include "tests/support/allocations.h"
#include "tests/support/rounds.h"
#include <sstream>
#include <thread>

using namespace gs::data;
using namespace gs::data::jxform;

namespace {
std::string Document(const Value& tree) {
    return msgpack::MessagePack::Global().Write(tree, msgpack::JSONValueTemplate::Instance());
}
std::string Document(const char* lax) { return Document(JSON::LaxParse(lax)); }

// The delta as hexadecimal text, without its header.
std::string Body(const JXform& delta) {
    // The header's size depends on which fingerprints it holds, so it is asked for its size.
    return delta.IsError() ? delta.ErrorMessage() : Hex(delta.ToByteArray().substr(delta.GetHeader()->GetSize()));
}

// A delta with such a body behind a plain header.
std::string Delta(std::string_view body, const char* flags = "00 00") {
    // Magic, version and flags make 8 bytes, with no fingerprint behind them.
    return "JXFM" + Bytes("00 01 ") + Bytes(flags) + Bytes(body);
}

// What a delta makes of a document, or its failure. Streams must give the same as memory.
std::string Result(const std::string& delta, const std::string& base) {
    // The delta is applied twice, once in memory and once through streams. Both must succeed or
    // both must fail, and the outputs must be equal. The failure text comes from the run in
    // memory.
    JXform jxform(delta);
    auto result = jxform.Transform(base);
    std::istringstream source(base), changes(delta);
    std::ostringstream output;
    auto failure = JXform::Transform(source, changes, output);
    EXPECT_EQ(!failure, result.has_value()) << Hex(delta);
    if (!result) return jxform.ErrorMessage();
    EXPECT_EQ(output.str(), *result);
    return Show(msgpack::Unpacker(*result).ReadValue());
}
}

TEST(JXform, TurnsOneDocumentIntoAnother) {
    // Empty keys are left out because a delta can't name one: a change under such a key ends in
    // "key is blank".
    TreeGenerator generator(55, {.OddKeys = true, .EmptyKeys = false, .Decimals = false});
    for (int i = 0; i < 20'000; ++i) {
        Dictionary from = generator.Tree();
        // Every fifth pair is unrelated. The options follow the low five bits of i, and as 5 and
        // 32 have no common factor, each of the 32 combinations meets both kinds of pairs.
        Dictionary to = i % 5 ? generator.Changed(from) : generator.Tree();
        std::string base = Document(from), output = Document(to);
        JXformOptions options{bool(i & 1), bool(i & 2), bool(i & 4), bool(i & 8), bool(i & 16)};
        JXform delta(base, output, options);
        ASSERT_EQ(delta.ErrorMessage(), "");
        ASSERT_EQ(delta.Transform(base), output) << Show(from) << Show(to) << delta.GetString(false, true);
        if (delta.IsEmpty()) {
            ASSERT_EQ(base, output);
            continue;
        }
        auto& header = *delta.GetHeader();
        // Unless it is told not to optimize, a delta may carry the new document itself, so it
        // never needs more than its header and that document.
        bool isShort = delta.ToByteArray().size() <= header.GetSize() + output.size();
        ASSERT_TRUE(isShort || options.Unoptimized);
        ASSERT_EQ(header.XformFP.has_value(), options.ComputeXformFP);
        ASSERT_EQ(header.BaseFP, options.ComputeBaseFP ? std::optional(Fingerprint(base).ToLong()) : std::nullopt);
        ASSERT_EQ(header.OutputFP,
                  options.ComputeOutputFP ? std::optional(Fingerprint(output).ToLong()) : std::nullopt);

        // Streams give the same delta.
        std::istringstream baseStream("x" + base), outputStream("x" + output);
        // Moves past the x, so the delta must be built from where the streams stand and not from
        // their start.
        baseStream.get();
        outputStream.get();
        ASSERT_EQ(JXform(baseStream, outputStream, options).ToByteArray(), delta.ToByteArray());
    }
}

TEST(JXform, SaysWhatChangedByteForByte) {
    // A body starts with a node that says how many entries are gained or lost, and the top bit of
    // an opcode marks the last one. Take FF 00 61 01 A0 62 04 02: one field fewer, delete "a" with
    // old value 1, then as the last step set "b" to 4 with old value 2. In the lists, BE means two
    // elements fewer, and B1 cuts the list at index 1.
    struct {
        const char *from, *to;
        bool unoptimized, recorded;
        const char* body;
    } cases[] = {
        {"{a:1}", "{a:1,b:2}", false, false, "01 A0 62 02"},
        {"{a:1}", "{a:1,b:2}", false, true, "01 A0 62 02 C0"},
        {"{a:1,b:2,c:'text'}", "{b:4,c:'text'}", false, true, "FF 00 61 01 A0 62 04 02"},
        {"{l:[1,2,3]}", "{l:[1]}", true, false, "00 C0 6C BE B1"},
        {"{l:[1,2,3]}", "{l:[4]}", true, true, "00 C0 6C BE 31 92 02 03 90 04 01"},
        {"{l:[1]}", "{l:[1,2,3]}", true, false, "00 C0 6C 82 C2 02 03"},
        {"{l:[1]}", "{l:[1,2,3]}", true, true, "00 C0 6C 82 C2 02 03 01"},
        // The changes of the list are no shorter than the new list, and the old one stands behind it.
        {"{l:[1,2,3],long:'text'}", "{l:[1],long:'text'}", false, true, "00 A0 6C 91 01 93 01 02 03"},
        // All changes are no shorter than the new document.
        {"{a:1}", "{b:2}", false, false, "81 A1 62 02"},
        {"{'':1,a:1}", "{'':1,a:2}", true, false, "00 A0 61 02"},
        {"{'':1,a:1}", "{'':2,a:1}", true, false, "key is blank"},
    };
    // For {a:1} to {b:2} the steps would take six bytes, 00 00 61 A0 62 02, against four for the
    // new document, so that one is stored. A blank key is no trouble as long as its value stays
    // the same.
    for (auto& [from, to, unoptimized, recorded, body] : cases)
        EXPECT_EQ(Body(JXform(Document(from), Document(to), {unoptimized, recorded})), body) << from << " " << to;

    EXPECT_TRUE(JXform(Document("{a:[1]}"), Document("{a:[1]}")).IsEmpty());
    EXPECT_EQ(JXform(Bytes("82 A1 62 01 A1 61 01"), Document("{}")).ErrorMessage(),
              "The keys of the document are not sorted: b, a");
    EXPECT_EQ(JXform("\x90", "\x80").ErrorMessage(), "Expected map but got array value");
}

TEST(JXform, NumbersTakeTheirShortestForm) {
    // Small adjustments fit into the node's byte: -32 to 63 for objects, -32 to 31 for lists.
    // Longer ones follow as signed numbers of one, two or four bytes, highest first. So 128 needs
    // two bytes, since 80 alone would be -128, and 40000 needs four.
    std::tuple<bool, int, const char*> nodes[] = {
        {true, 63, "3F"},         {true, 64, "40 40"},
        {true, -32, "E0"},        {true, -33, "40 DF"},
        {true, 127, "40 7F"},     {true, 128, "50 00 80"},
        {true, -129, "50 FF 7F"}, {true, 40000, "60 00 00 9C 40"},
        {false, 31, "9F"},        {false, 32, "C0 20"},
        {false, -32, "A0"},       {false, -1, "BF"},
        {false, 300, "D0 01 2C"}, {false, 70000, "70 00 01 11 70"},
    };
    for (auto& [isObject, adjustment, hex] : nodes) {
        std::string bytes;
        JXformNodeHeader{isObject, adjustment}.AppendTo(bytes);
        EXPECT_EQ(Hex(bytes), hex);
        auto read = JXformUnpacker(bytes).ReadNodeHeader();
        EXPECT_EQ(read.IsObject, isObject) << hex;
        EXPECT_EQ(read.SizeAdjustment, adjustment) << hex;
    }
    // This byte has no meaning. It is taken for a list.
    EXPECT_FALSE(JXformUnpacker("A").ReadNodeHeader().IsObject);

    // Key lengths from 1 to 29 are stored less one in the low five bits, so 29 gives 3C. The
    // values 3D, 3E and 3F announce a signed length of one, two or four bytes.
    for (auto& [length, hex] : {std::pair(1, "20"),
                                {29, "3C"},
                                {30, "3D 1E"},
                                {127, "3D 7F"},
                                {128, "3E 00 80"},
                                {40000, "3F 00 00 9C 40"}}) {
        std::string bytes, key(std::size_t(length), 'k');
        JXformObjectOpcode{false, JXformOpType::SET, key}.AppendTo(bytes);
        EXPECT_EQ(Hex(bytes.substr(0, bytes.size() - key.size())), hex);
        EXPECT_EQ(JXformUnpacker(bytes).ReadObjectOpcode().Key, key);
    }
    // List opcodes have only four bits for the index. It goes up to 12 there, and 9D to 9F
    // announce a longer one.
    for (auto& [index, hex] : {std::pair(12, "9C"), {13, "9D 0D"}, {128, "9E 00 80"}, {40000, "9F 00 00 9C 40"}}) {
        std::string bytes;
        JXformArrayOpcode{true, JXformOpType::SET, index}.AppendTo(bytes);
        EXPECT_EQ(Hex(bytes), hex);
        EXPECT_EQ(JXformUnpacker(bytes).ReadArrayOpcode().Index, index);
    }
}

TEST(JXform, RefusesWhatDoesNotFit) {
    std::string base = Document("{a:1,l:[1,2],m:{x:1}}");
    // The messages name the place by its path, which is empty for the root: 80 makes the root a
    // list node. E0 takes 32 from the three fields of the base, hence -29.
    std::pair<const char*, const char*> cases[] = {
        {"00 A0 61 05", "{'a': 5, 'l': [1, 2], 'm': {'x': 1}}"},
        {"80 B0", "Non-object JXform node: "},
        {"00 C0 6C 00 80", "Non-array JXform node: /l"},
        {"00 80 62", "Non-matching DELETE field /b"},
        {"00 80 7A", "Non-matching DELETE field /z"},
        {"00 E0 61", "Field /a illegal op: TRUNCATE"},
        {"00 C0 61 00", "Field /a, type INTEGER, illegal RECUR"},
        {"00 C0 6C 80 A0 00", "Element /l/0, type INTEGER, illegal RECUR"},
        {"00 C0 6C 80 D0", "Element /l/0 illegal op: INSERT"},
        {"00 C0 6C 80 95 01", "Non-matching SET element /l/5"},
        {"00 C0 6C 80 F0", "A list has an operation without a type"},
        {"00 C0 6C 80 BD FF", "A list can't have the index -1"},
        {"00 C0 6C 80 B5", "Array is end but readArrayEnd() is not called"},
        {"00 BD FF", "A key can't have the length -1"},
        {"00 BF 7F FF FF FF", "A key can't have the length 2147483647"},
        {"E0 80 61", "A container would have -29 values: "},
        {"60 7F FF FF FF 80 61", "writeMapEnd(check=true) is called but the map is not end: 4294967296"},
        // It brings one more than it announces.
        {"00 A0 62 05", "writeMapEnd(check=true) is called but the map is not end: -2"},
    };
    // The map counts keys and values separately. The adjustment 7F FF FF FF announces 2147483650
    // fields, two remain after the delete, and 2147483648 missing fields make 4294967296. A fourth
    // field where three are announced gives -2.
    for (auto& [body, result] : cases) EXPECT_EQ(Result(Delta(body), base), result) << body;
    EXPECT_EQ(Result("JXFN", base), "Invalid transform attempt: JXFM magic number not found");

    // A failed delta stays failed. Each attempt puts its own prefix before the message, so two
    // attempts give two.
    JXform failed("no delta");
    failed.Transform(base);
    std::istringstream source(base);
    std::ostringstream output;
    EXPECT_FALSE(failed.Transform(source, output));
    EXPECT_EQ(failed.ErrorMessage(),
              "Invalid transform attempt: Invalid transform attempt: JXFM magic number not found");
}

TEST(JXform, DamageEndsInAFailureOrInAWholeDocument) {
    TreeGenerator generator(8, {.OddKeys = true, .EmptyKeys = false, .Decimals = false});
    // The peak is compared with this starting point at the very end, so it covers the whole test.
    // A damaged length must not lead to an allocation of that size.
    allocations::ResetPeak();
    std::int64_t before = allocations::LiveBytes();
    // Answers whether the delta was applied.
    auto apply = [](std::string delta, const std::string& base) {
        JXform jxform(std::move(delta));
        // Showing a damaged delta must not crash either. The text itself does not matter.
        jxform.GetString(false, true);
        auto result = jxform.Transform(base);
        if (!result) {
            // After a failure no bytes of the delta may be left to be used by mistake.
            EXPECT_TRUE(jxform.IsError() && jxform.ToByteArray().empty());
            return false;
        }
        msgpack::Unpacker document(*result);
        // Skips one value. If the count equals the size, the output is exactly one document with
        // nothing behind it, though not necessarily the right one.
        document.Skip();
        EXPECT_EQ(document.GetReadByteCount(), result->size());
        return true;
    };
    int applied = 0;
    for (int i = 0; i < Rounds(60); ++i) {
        Dictionary from = generator.Tree();
        std::string base = Document(from), output = Document(generator.Changed(from, 6));
        bool hasFingerprint = i % 2;
        std::string delta = JXform(base, output, {bool(i & 2), bool(i & 4), hasFingerprint}).ToByteArray();
        for (std::size_t at = 0; at < delta.size(); ++at) {
            // Every proper beginning of a delta must be refused. The empty one is left out, as
            // apply is not called for it.
            EXPECT_FALSE(at && apply(delta.substr(0, at), base)) << Hex(delta) << " cut at " << at;
            for (int bit = 0; bit < 8; ++bit) {
                std::string damaged = delta;
                damaged[at] ^= char(1 << bit);
                bool isApplied = apply(damaged, base);
                applied += isApplied;
                // The body starts at byte 16, behind 8 bytes of plain header and 8 of fingerprint.
                // The fingerprint covers it, so no flipped bit there may pass.
                EXPECT_FALSE(isApplied && hasFingerprint && at >= 16) << Hex(delta) << " changed at " << at;
            }
        }
        // An intact delta on a foreign base may work or fail, and apply checks both outcomes.
        apply(delta, Document(generator.Tree()));
    }
    // Without any success the check for whole documents would have tested nothing.
    EXPECT_GT(applied, 0);

    std::string nested = Delta("");
    // Each round goes one level down into the field a. The base below has 127 maps inside each
    // other, so that it can follow the delta as far as the limit on nodes.
    for (int i = 0; i < 100'000; ++i) nested += Bytes("00 C0 61");
    std::string deep = Document("{a:1}");
    for (int i = 0; i < 126; ++i)
        deep = "\x81\xA1"
               "a" +
               deep;
    EXPECT_FALSE(apply(nested, deep));
    EXPECT_EQ(JXform(nested).GetString(false, false), "More than 127 nodes inside each other");
    EXPECT_LT(allocations::PeakBytes() - before, 16 << 20);
}

TEST(JXform, ShowsItselfAsText) {
    std::string base = Document("{a:1,b:{c:'long text',d:1},l:[1,'long text'],m:[1,2]}");
    std::string output = Document("{b:{c:'long text',d:2},e:[{z:1,y:2}],l:[1,'long text',3,4],m:[1]}");
    JXform delta(base, output, {true, true});
    // With a removed and e added, the number of fields does not change, hence "obj":0. The old
    // value of the new field e is null, and for the append to l it is the old length, 2.
    EXPECT_EQ(delta.GetString(false, true),
              R"({"version":0.1,"flags":"originals|unoptimized","xfm":{"obj":0,"ops":[{"D":"a","old":1},)"
              R"({"R":"b","xfm":{"obj":0,"ops":[{"S":"d","val":2,"old":1}]}},)"
              R"({"S":"e","val":[{"y":2,"z":1}],"old":null},)"
              R"({"R":"l","xfm":{"arr":2,"ops":[{"A":[3,4],"old":2}]}},)"
              R"({"R":"m","xfm":{"arr":-1,"ops":[{"T":1,"old":[2]}]}}]}})");
    JXform small(Document("{a:1}"), Document("{b:2}"), {false, false, true});
    // The fingerprint covers the body alone: 2174837250 is 81 A1 62 02 read as one number, short
    // enough to need no reduction.
    EXPECT_EQ(small.GetString(true, true), R"({
    "version": 0.1,
    "flags": "xformFP|replacement",
    "xformFP": 2174837250,
    "rep": {"b":2}
})");
    EXPECT_EQ(JXform(base, base).GetString(true, true), "{}");
    EXPECT_EQ(JXform(Delta("00 A0 61")).GetString(true, true), "The input ends within a value");
}

TEST(JXform, IsLoadedFromWhereAStreamStands) {
    std::string base = Document("{a:1}"), output = Document("{a:2,b:3}");
    std::stringstream stream("before" + JXform(base, output).ToByteArray());
    stream.ignore(6);
    EXPECT_EQ(JXform(stream).Transform(base), output);

    // Equal documents have an empty delta, which copies what is left.
    JXform none(base, base);
    // An empty delta does not check its base, so even a different document passes through
    // unchanged.
    EXPECT_EQ(none.Transform(output), output);
    std::stringstream source("before" + output), result;
    source.ignore(6);
    EXPECT_TRUE(none.Transform(source, result));
    EXPECT_EQ(result.str(), output);
}

// The configuration applies its deltas on a worker.
TEST(JXform, WorksBesideTheMainThread) {
    // The tree is changed before the worker starts. After that, both threads only read what they
    // share.
    Dictionary state = StateDocument(2000);
    std::string base = Document(state);
    Data::Set(state, "levels.level_00007.score", -1);
    std::string output = Document(state), delta = JXform(base, output).ToByteArray();
    // The worker borrows the strings of this test, so it must be joined before they go away. The
    // loops use EXPECT, because a failing ASSERT on the main thread would return before the join
    // and end the program.
    std::thread worker([&] {
        for (int i = 0; i < 20; ++i) {
            std::istringstream source(base), changes(delta);
            std::ostringstream result;
            EXPECT_EQ(JXform::Transform(source, changes, result), std::nullopt);
            EXPECT_EQ(result.str(), output);
        }
    });
    for (int i = 0; i < 20; ++i) {
        // Writes documents and JSON while the worker applies deltas, so anything these keep
        // between calls must not be shared by the threads.
        EXPECT_EQ(Document(state), output);
        EXPECT_FALSE(JSON::Stringify(state).empty());
    }
    worker.join();
}
