/*
 * Drives a file system that reports its results through success and failure events, as well as the
 * calls that answer directly. The fixture writes each event as one line into a single string,
 * which a test takes and empties between steps, so the expected text also fixes the order and the
 * number of events. Read and Write report some frames later, whereas Delete, and a call made while
 * the file system is disabled, reports before it returns.
 */
#include "engine/platform/device.h"
#include "gs/state/file/null_file_system.h"
#include "tests/gs/state/store/store_test.h"
#include <iostream>

using namespace gs;

namespace {

class FileSystemTest : public StoreTest {
protected:
    FileSystemTest() {
        fileSystem.emplace(adapter);
        Hear(*fileSystem);
    }
    void Hear(file::FileSystem& files) {
        // The handlers outlive this call, so they take the name by value.
        auto hear = [this](engine::Handlers<const file::FileEventArgs&>& event, const std::string& name) {
            event.Register(engine::Nobody, [this, name](const file::FileEventArgs& args) {
                // A line holds the event, the path, the size and then the error's message or the
                // content. A deleted file has no content, hence the blank before the line break in
                // "deleted birds/robin 3 ".
                told += name + " " + args.Path + " " + std::to_string(args.Size) + " " +
                        (args.Error ? MessageOf(args.Error) : args.Buffer) + "\n";
            });
        };
        hear(files.FileDeleteSuccess, "deleted");
        hear(files.FileDeleteFailure, "not deleted");
        hear(files.FileReadSuccess, "read");
        hear(files.FileReadFailure, "not read");
        hear(files.FileWriteSuccess, "written");
        hear(files.FileWriteFailure, "not written");
    }
    std::string ToldLater() {
        EXPECT_EQ(told, "") << "never within the call";
        engine::RunFrames(3);
        return Told();
    }
    std::string Lines() { return std::exchange(lines, {}); }
};

TEST_F(FileSystemTest, TellsHowAFileFared) {
    auto& files = *fileSystem;
    files.Write("birds/robin", "red");
    EXPECT_EQ(ToldLater(), "written birds/robin 3 red\n");
    EXPECT_EQ(engine::Files->Read(folder + "/kept/birds/robin"), "red");
    files.Read(folder + "/kept/birds/robin");
    EXPECT_EQ(ToldLater(), "read " + folder + "/kept/birds/robin 3 red\n");
    // A file that isn't there raises neither event within the three frames.
    files.Read("birds/wren");
    EXPECT_EQ(ToldLater(), "");
    files.Write("birds/robin/wing", "red");
    EXPECT_EQ(ToldLater(), "not written birds/robin/wing 0 Write error\n");
    EXPECT_EQ(Lines(), "Error writing file birds/robin/wing\n");

    files.Delete("birds/robin");
    EXPECT_EQ(Told(), "deleted birds/robin 3 \n");
    // Deleting what is already gone counts as a success of size 0, and so does naming a folder,
    // though the folder stays.
    files.Delete("birds/robin");
    files.Delete("birds");
    EXPECT_EQ(Told(), "deleted birds/robin 0 \ndeleted birds 0 \n");
    EXPECT_TRUE(engine::Files->IsFolder(folder + "/kept/birds")) << "only files are deleted";

    files.SetEnabled(false);
    files.Delete("a");
    files.Read("a");
    files.Write("a", "b");
    EXPECT_EQ(Told(), "not deleted a 0 FileSystem not enabled\nnot read a 0 FileSystem not enabled\nnot written a 0 "
                      "FileSystem not enabled\n");
    EXPECT_FALSE(files.WriteAllBytes("a", "b"));
}

TEST_F(FileSystemTest, CopiesAndMoves) {
    auto& files = *fileSystem;
    // Shows both files at a glance: "12" means untouched, "11" copied and "-1" moved, with "-" for
    // a missing file.
    auto all = [&] { return files.ReadAllBytes("a").value_or("-") + files.ReadAllBytes("b").value_or("-"); };
    struct Case {
        bool moves;
        bool overwrite;
        const char* after;
        // Includes what all() causes itself: after the move that succeeds, reading the missing a
        // logs an error.
        const char* line;
    } cases[] = {
        {false, false, "12", "Error copying file a to b\n"},
        {false, true, "11", ""},
        {true, false, "12", "Error moving file a to b\n"},
        {true, true, "-1", "Error reading file a\n"},
    };
    for (auto& [moves, overwrite, after, line] : cases) {
        files.WriteAllBytes("a", "1");
        files.WriteAllBytes("b", "2");
        if (moves)
            files.Move("a", "b", overwrite);
        else
            files.Copy("a", "b", overwrite);
        EXPECT_EQ(all(), after);
        EXPECT_EQ(Lines(), line);
    }
    // The last case has left b alone with "1", so a move without a source mustn't clear its target
    // first.
    files.Move("a", "b", true);
    EXPECT_EQ(all(), "-1") << "what can't be moved there leaves it alone";
}

TEST_F(FileSystemTest, StreamsAndTexts) {
    auto& files = *fileSystem;
    std::string longText(10'000, 'x');
    {
        auto stream = files.OpenWrite("long", true);
        *stream << longText << 'y';
        // The second argument chooses between an exception and an empty result.
        EXPECT_THROW(files.OpenWrite("long", true), file::FileInUseError);
        EXPECT_FALSE(files.OpenWrite("long", false));
    }
    auto stream = files.OpenRead("long", true);
    EXPECT_EQ(std::string(std::istreambuf_iterator<char>(*stream), {}), longText + 'y');
    EXPECT_THROW(files.OpenRead("none", true), IOError);
    EXPECT_FALSE(files.OpenRead("none", false));
    // The two calls that threw have logged nothing; the caller hears of those through the
    // exception.
    EXPECT_EQ(Lines(), "Error opening file long for write\nError opening file none for read\n");

    using namespace std::literals;
    // The s suffix keeps the zero bytes inside two of the literals, where a plain C string would
    // end.
    for (auto& bytes : {"\xC3\xA9\xF0\x9F\x90\xA6"s, "\xEF\xBB\xBF\xC3\xA9\xF0\x9F\x90\xA6"s,
                        "\xFF\xFE\xE9\0\x3D\xD8\x26\xDC"s, "\xFE\xFF\0\xE9\xD8\x3D\xDC\x26"s}) {
        files.WriteAllBytes("text", bytes);
        EXPECT_EQ(files.ReadAllText("text"), "\xC3\xA9\xF0\x9F\x90\xA6");
    }
    files.WriteAllBytes("text", "a\xFFz");
    EXPECT_EQ(files.ReadAllText("text"), "a\xEF\xBF\xBDz") << "what is no text is marked as such";
    engine::Device->SetStorageLeft(77);
    EXPECT_EQ(files.SpaceAvailable(), 77);
    EXPECT_GT(files.Size(), 0);
}

TEST_F(FileSystemTest, NoneHasNothingAndTellsNothing) {
    file::NullFileSystem none;
    Hear(none);
    none.Write("a", "b");
    none.Read("a");
    none.Delete("a");
    EXPECT_EQ(ToldLater(), "");
    EXPECT_FALSE(none.Exists("a"));
    EXPECT_FALSE(none.OpenWrite("a", true));
}
}
