/*
 * Checks the layers from which configuration roots are read: a zip reader that unpacks single
 * entries, archives of base documents with deltas that turn them into the wanted ones, and the
 * caches that hold files by name. The archives are built in memory and then cut or altered,
 * because damage has to surface as an exception and never as wrong text. The cache tests look at
 * when a written entry becomes readable and how long a stream keeps its hold on it.
 */
#include "backend/zip.h"
#include "gs/config/configurationv2/config_caches.h"
#include "gs/config/configurationv2/root_archives.h"
#include "gs/data/binary_data.h"
#include "gs/data/data.h"
#include "gs/data/jxform/jxform.h"
#include "gs/data/msgpack/errors.h"
#include "gs/data/msgpack/unpacker.h"
#include "tests/gs/core/errors.h"
#include "tests/gs/state/store/store_test.h"
#include <gtest/gtest.h>
#include <sstream>

using namespace gs;
using namespace gs::configurationv2;
using data::Data;

namespace {

std::unique_ptr<ZipArchive> Open(std::string bytes) {
    return std::make_unique<ZipArchive>(std::make_unique<std::istringstream>(std::move(bytes)));
}
std::string Text(std::istream& stream) { return {std::istreambuf_iterator<char>(stream), {}}; }

// The packed bytes of a tree. Deltas are made between two such byte strings and not between the
// trees.
std::string Document(const data::Dictionary& tree) { return data::BinaryData(tree).Data(); }

TEST(ZipArchive, ReadsSingleEntries) {
    std::string longText;
    // The numbers run through all 1000 remainders a hundred times, which makes 289,000 characters.
    // The largest product, 99,999 * 7919 = 791,892,081, still fits an int.
    for (int i = 0; i < 100'000; i++) longText += std::to_string(i * 7919 % 1000);
    auto archive = Open(backend::ZipOf({{"long", longText}, {"short", "a"}, {"empty", ""}}));
    EXPECT_EQ(archive->Names(), std::vector<std::string>({"empty", "long", "short"}));
    // The second pass shows that reading an entry doesn't use it up.
    for (int time = 0; time < 2; time++) {
        EXPECT_EQ(Text(*archive->Open("short")), "a");
        EXPECT_TRUE(Text(*archive->Open("long")) == longText);
        EXPECT_EQ(Text(*archive->Open("empty")), "");
    }
    EXPECT_FALSE(archive->Open("other"));
    EXPECT_TRUE(Open(backend::ZipOf({}))->Names().empty());
}

TEST(ZipArchive, RefusesWhatIsDamaged) {
    const std::string whole = backend::ZipOf({{"a", "some text"}});
    // A zip file ends with the record that leads to its list of entries. Every cut damages that
    // record or loses it, so opening fails already.
    for (std::size_t size = 0; size < whole.size(); size++) EXPECT_THROW(Open(whole.substr(0, size)), IOError) << size;
    // Where the list of entries tells the length of the text.
    std::size_t list = whole.find("PK\1\2");
    // The text has 9 bytes. The first length claims 4,294,967,295 and the second 1, both with the
    // low byte first. The second string needs its size spelled out because it contains zero bytes.
    for (std::string length : {std::string("\xff\xff\xff\xff"), std::string("\1\0\0\0", 4)}) {
        std::string damaged = whole;
        damaged.replace(list + 24, 4, length);
        auto archive = Open(damaged);
        auto entry = archive->Open("a");
        // Asking the buffer directly matters: the stream's own reading functions would catch the
        // exception and merely set a flag.
        EXPECT_THROW(entry->rdbuf()->sgetc(), IOError) << "before anybody sees a byte";
    }
    // Behind the header and the name lies the packed text.
    int failures = 0;
    // The local header takes 30 bytes and the name "a" one more, so the packed text begins at 31.
    // A flipped bit may be harmless there, but then the text has to be right.
    for (std::size_t at = 31; at < list; at++) {
        std::string damaged = whole;
        damaged[at] ^= 16;
        try {
            EXPECT_EQ(Text(*Open(damaged)->Open("a")), "some text") << at;
        } catch (const IOError&) {
            failures++;
        }
    }
    // Guards the loop above, which would also pass if no damage were ever noticed.
    EXPECT_GT(failures, 5);
}

TEST(RootArchives, ADeltaThatIsCutFailsTheRead) {
    auto base = Data::Obj("apple", 3, "name", "a long name that stays"), next = Data::Obj("apple", 4, "name", "new");
    std::string delta = data::jxform::JXform(Document(base), Document(next), {.ComputeXformFP = true}).ToByteArray();
    auto read = [&](const std::string& xform, bool hasThreads) {
        RootArchives archives;
        archives.Base = Open(backend::ZipOf({{"prices", Document(base)}}));
        archives.Xforms = Open(backend::ZipOf({{"prices", xform}}));
        archives.Whitelist = Open(backend::ZipOf({{"prices", delta}}));
        std::string text;
        archives.Read("prices", hasThreads, [&](std::istream& document) {
            text = Data::Get<std::string>(data::msgpack::Unpacker(document).ReadValue(), "name");
        });
        return text;
    };
    for (bool hasThreads : {false, true}) {
        EXPECT_EQ(read(delta, hasThreads), "new");
        // Every shorter delta has to fail, with threads and without. If nothing is thrown, error
        // stays empty and lacks the prefix, so that fails the test as well.
        for (std::size_t size = 0; size < delta.size(); size++) {
            std::string error;
            try {
                read(delta.substr(0, size), hasThreads);
            } catch (const data::msgpack::MessagePackException& failure) {
                error = failure.Message();
            }
            EXPECT_TRUE(error.starts_with("Error transforming config root prices by xform: ")) << size << error;
        }
    }
}

TEST(RootArchives, WhoeverStopsReadingEndsTheSteps) {
    auto large = Data::Obj();
    // Ten thousand texts make sure that the steps still have much to deliver when the reader
    // stops.
    for (int i = 0; i < 10'000; i++) large.Set(std::to_string(i), "a text of some length");
    auto changed = Data::Clone(large);
    changed.Set("5", "other");
    RootArchives archives;
    archives.Base = Open(backend::ZipOf({{"a", Document(large)}}));
    archives.Xforms =
        Open(backend::ZipOf({{"a", data::jxform::JXform(Document(large), Document(changed)).ToByteArray()}}));
    // The reader's own exception has to come out as it is, not wrapped as a failed delta, and the
    // call has to return.
    EXPECT_THROW(archives.Read("a", true, [](std::istream&) { throw FormatError("no"); }), FormatError);
    EXPECT_TRUE(archives.Read("a", true, [](std::istream&) {}));
}

TEST(MemoryConfigCache, KeepsWhatIsComplete) {
    MemoryConfigCache cache;
    auto write = [&](const char* name, const char* text) {
        auto stream = cache.OpenWrite(name, true);
        // Opening for writing already removes an older entry of that name, and the new one appears
        // only with CloseWrite.
        EXPECT_FALSE(cache.Exists(name));
        *stream << text;
        cache.CloseWrite(name, stream);
    };
    write("a", "one");
    // This stream was opened before the entry is replaced and goes on with the old text, hence
    // "onetwo".
    auto reading = cache.OpenRead("a", true);
    write("a", "two");
    EXPECT_EQ(Text(*reading) + cache.ReadAllText("a").value(), "onetwo");
    write("b", "three");
    EXPECT_EQ(ErrorOf([&] { cache.Move("a", "b", false); }), "Cannot overwrite b with a");
    cache.Move("a", "b", true);
    EXPECT_FALSE(cache.Exists("a"));
    EXPECT_EQ(cache.ReadAllText("b"), "two");
    EXPECT_EQ(ErrorOf([&] { cache.OpenRead("a", false); }), "a not found!");
    EXPECT_EQ(ErrorOf([&] { cache.CloseWrite("a", std::make_shared<std::ostream>(nullptr)); }),
              "Stream must be a valid MemoryStream");
    // The move has already taken this entry away. Deleting it again is no error.
    cache.Delete("a");
}

class FileSystemConfigCacheTest : public StoreTest {};

TEST_F(FileSystemConfigCacheTest, AClosedEntryIsFreeAtOnce) {
    file::KivoFileSystem files(adapter);
    FileSystemConfigCache cache(files);
    auto first = cache.OpenWrite("a", true);
    EXPECT_THROW(cache.OpenWrite("a", true), file::FileInUseError);
    cache.CloseWrite("a", first);
    auto second = cache.OpenWrite("a", true);
    *second << "two";
    cache.CloseWrite("a", second);
    *first << "late";
    // first is still alive but was closed through the cache. What it writes now must not get into
    // the file that second has written since.
    first->flush();
    EXPECT_EQ(cache.ReadAllText("a"), "two");
}
}
