/*
 * Tries the file system on real files in a folder of the test's own: whole files and folders,
 * replacement with a backup, writers that shut others out, and work in the background. Replacing
 * is watched from outside, by reading while a child process replaces and by looking at what is
 * left once it was killed or ran out of room. Background work on a path is done in the order in
 * which it was begun; direct calls wait for it, while the answers arrive only when frames run. The
 * last test needs no files and checks which paths count as plain.
 */
#include "engine/base/work.h"
#include "tests/engine/base/log_lines.h"
#include "tests/engine/platform/folders.h"
#include <csignal>
#include <sys/resource.h>
#include <sys/stat.h>

using namespace engine;

using FilesTest = FolderTest;

TEST_F(FilesTest, WholeFilesAndFolders) {
    // The length is given because the bytes contain a zero, at which a plain literal would end.
    std::string kept = Files->Persistent(), bytes("a\0\xff\n", 4);
    // The folders on the way don't exist yet; Write has to make them.
    EXPECT_TRUE(Files->Write(kept + "/levels/1/a.txt", bytes));
    EXPECT_TRUE(Files->Write(kept + "/levels/b.txt", ""));
    EXPECT_EQ(Files->Read(kept + "/levels/1/a.txt"), bytes);
    EXPECT_EQ(Files->Size(kept + "/levels/1/a.txt"), 4);
    EXPECT_EQ(Files->List(kept + "/levels"), (std::vector<std::string>{"1/", "b.txt"}));
    // The target exists, empty, and is overwritten.
    EXPECT_TRUE(Files->Copy(kept + "/levels/1/a.txt", kept + "/levels/b.txt"));
    EXPECT_TRUE(Files->Move(kept + "/levels/1/a.txt", kept + "/new/c.txt"));
    // Only files are listed, so the folder levels/1, emptied by the move, doesn't appear.
    EXPECT_EQ(Files->ListBelow(kept), (std::vector<std::string>{"levels/b.txt", "new/c.txt"}));
    EXPECT_EQ(Files->Read(kept + "/levels/b.txt"), bytes);
    EXPECT_TRUE(Files->Delete(kept + "/levels"));
    EXPECT_FALSE(Files->Exists(kept + "/levels"));

    // What isn't there, or isn't a file.
    EXPECT_EQ(Files->Read(kept + "/none"), std::nullopt);
    // A folder gives no bytes and the size -1, which keeps it apart from an empty file.
    EXPECT_EQ(Files->Read(kept + "/new"), std::nullopt);
    EXPECT_EQ(Files->Size(kept + "/none"), -1);
    EXPECT_EQ(Files->Size(kept + "/new"), -1);
    // A copy or move without a source must fail before it touches the target, whose bytes are
    // compared at the end.
    EXPECT_FALSE(Files->Copy(kept + "/none", kept + "/new/c.txt"));
    EXPECT_FALSE(Files->Move(kept + "/none", kept + "/new/c.txt"));
    EXPECT_FALSE(Files->Write(kept + "/new/c.txt/d", "below a file"));
    EXPECT_EQ(Files->Read(kept + "/new/c.txt"), bytes);
}

TEST_F(FilesTest, AFreshFileTakesThePlaceOfTheOld) {
    std::string fresh = folder + "/new/state.new", file = folder + "/new/state", backup = folder + "/new/state.bak";
    std::string backups;
    for (std::string bytes : {"one", "two", "three"}) {
        ASSERT_TRUE(Files->WriteFresh(fresh, bytes));
        struct stat facts;
        ASSERT_EQ(stat(fresh.c_str(), &facts), 0);
        // Nobody but the owner may read or write the file, from before it takes its place.
        EXPECT_EQ(facts.st_mode & 0777, 0600u);
        // The old file becomes the backup and the fresh one the file. In the first round there is
        // no old one, hence "none"; after "three" the backup holds "two".
        ASSERT_TRUE(Files->PutInPlace(fresh, file, backup));
        EXPECT_EQ(Files->Read(file), bytes);
        backups += Files->Read(backup).value_or("none") + " ";
    }
    EXPECT_EQ(backups, "none one two ");
    // The last round used up the fresh file. The call has to notice that before it moves the
    // others, or the file would be gone.
    EXPECT_FALSE(Files->PutInPlace(fresh, file, backup)) << "there is no fresh one";
    EXPECT_EQ(Files->Read(file), "three");
    EXPECT_EQ(Files->Read(backup), "two");
}

// Killed at any moment of a replacement, a process leaves a complete file and a complete backup behind.
TEST_F(FilesTest, ReplacingLeavesNoGap) {
    std::string file = folder + "/state", backup = folder + "/state.backup";
    // Each version is one letter repeated 100,000 times, so a file cut short shows by its size and
    // a mixture of two by a second letter. The size is checked before the first letter is looked
    // at.
    auto isWhole = [](const std::optional<std::string>& bytes) {
        return bytes && bytes->size() == 100'000 && bytes->find_first_not_of((*bytes)[0]) == bytes->npos;
    };
    // Both files exist from the start, so a missing one can only be a gap in the replacing.
    Files->Write(file, std::string(100'000, 'a'));
    Files->Write(backup, std::string(100'000, 'a'));
    // On a busy disk the child may do nothing for long.
    bool changed = false;
    for (int round = 0; round < 20; round++) {
        auto before = Files->Read(file);
        pid_t child = Launch([&] {
            // Runs until it is killed, with the letters from a to z over and over, so neighbouring
            // versions differ.
            for (int i = 0;; i++) Files->Replace(file, std::string(100'000, char('a' + i % 26)), backup);
        });
        // Each round looks seven times more than the last, from 50 to 183, so the kill falls at
        // different moments. Until a change has once been seen it goes on looking, or the test
        // could pass without any replacement.
        for (int i = 0; i < 50 + round * 7 || !changed; i++) {
            auto now = Files->Read(file);
            ASSERT_TRUE(isWhole(now) && isWhole(Files->Read(backup)));
            changed = changed || now != before;
        }
        kill(child, SIGKILL);
        Await(child);
        ASSERT_TRUE(isWhole(Files->Read(file)) && isWhole(Files->Read(backup)));
    }
    // The kills may have left a half-written file behind. Replacing has to work in spite of it,
    // and afterwards only the file and its backup may be in the folder.
    EXPECT_TRUE(Files->Replace(file, "new", backup));
    EXPECT_TRUE(Files->Replace(file, "newer", backup));
    EXPECT_EQ(Files->Read(backup), "new");
    EXPECT_EQ(Files->List(folder), (std::vector<std::string>{"state", "state.backup"}));
}

TEST_F(FilesTest, WhereThereIsNoRoomTheOldFileStays) {
    std::string file = folder + "/state";
    ASSERT_TRUE(Files->Write(file, "old"));
    // The limit counts for all files, so it is set in a process of its own.
    int status = Await(Launch([&] {
        // Otherwise the signal sent at the limit would end the child. Ignored, it lets the write
        // fail with an error that Replace can report.
        std::signal(SIGXFSZ, SIG_IGN);
        rlimit room{1000, 1000};
        setrlimit(RLIMIT_FSIZE, &room);
        // 2000 bytes don't fit into the 1000 allowed. The 7 stands for the expected failure, as a
        // child that dies some other way is unlikely to return it.
        _exit(Files->Replace(file, std::string(2000, 'n')) ? 1 : 7);
    }));
    EXPECT_EQ(WEXITSTATUS(status), 7);
    EXPECT_EQ(Files->Read(file), "old");
    // The part that was written before the limit is cleared away too.
    EXPECT_EQ(Files->List(folder), std::vector<std::string>{"state"});
}

TEST_F(FilesTest, OnlyOneWritesAFile) {
    std::string path = folder + "/download";
    auto writer = std::make_unique<FileWriter>(path);
    EXPECT_TRUE(writer->Write("first "));
    // The braces matter: with round brackets this would declare a variable named path.
    EXPECT_THROW(FileWriter{path}, FileInUse);
    EXPECT_THROW(Files->Write(path, "second"), FileInUse);
    EXPECT_THROW(Files->Replace(path, "second"), FileInUse);
    // The file is closed to other processes as well, not just to other writers in this one.
    EXPECT_EQ(WEXITSTATUS(Await(Launch([&] {
                  try {
                      FileWriter another(path);
                  } catch (const FileInUse&) {
                      _exit(7);
                  }
              }))),
              7);
    // The file is free again as soon as its writer is gone. With true the next one adds to the end
    // instead of starting over.
    writer.reset();
    EXPECT_TRUE(FileWriter(path, true).Write("second"));
    EXPECT_EQ(Files->Read(path), "first second");

    // Other failures are of another class.
    try {
        // A path below a file can't be opened, though nobody is using it.
        FileWriter below(path + "/below");
        FAIL();
    } catch (const FileInUse&) {
        FAIL();
    } catch (const std::runtime_error&) {
    }
}

TEST_F(FilesTest, OperationsOnOnePathKeepTheirOrder) {
    std::string path = folder + "/slow/state", log;
    Owner player;
    auto gone = std::make_unique<Owner>();
    std::string big(3'000'000, 'b');
    // Writing three megabytes takes a while. The read begun right after it finds all of them only
    // if it waits its turn.
    Files->ReplaceAsync(player, path, big, [&](bool done) { log += done ? "replaced " : "failed "; });
    Files->ReadAsync(player, path, [&](auto bytes) { log += bytes == big ? "read " : "wrong "; });
    // Its owner is gone before the answer comes, so "nobody's" must not turn up in the log.
    Files->ReadAsync(*gone, path, [&](auto) { log += "nobody's "; });
    Files->Async(
        player, path, [path](FileSystem& files) { return files.Delete(path); },
        [&](bool done) { log += done ? "deleted" : "left"; });
    gone.reset();
    // This waits for all of them.
    EXPECT_FALSE(Files->Exists(path));
    // The answers come in a later frame.
    EXPECT_EQ(log, "");
    RunFrames(2);
    EXPECT_EQ(log, "replaced read deleted");

    // Somebody else writes the file.
    {
        LogLines lines;
        FileWriter writer(path);
        // In the background a file in use can't throw at the caller: the answer is false, and one
        // line goes to the log.
        Files->ReplaceAsync(player, path, "mine", [&](bool done) { log = done ? "replaced" : "in use"; });
        RunFrames(2);
        EXPECT_EQ(log, "in use");
        EXPECT_EQ(lines.Take().size(), 1u);
    }

    // A folder waits for what happens below it, and a reset for all that was begun.
    Files->ReplaceAsync(Nobody, path, big, [](bool) {});
    EXPECT_EQ(Files->List(folder + "/slow"), std::vector<std::string>{"state"});
    // The reset has to finish this replacement and not drop it, or the big text would still be
    // there.
    Files->ReplaceAsync(Nobody, path, "small", [](bool) {});
    ResetEngine();
    EXPECT_EQ(Files->Read(path), "small");
}

TEST_F(FilesTest, OnlyPlainPathsStayInside) {
    // Dots within a longer name are harmless, and the empty path is plain too.
    for (auto path : {"a", "a/b.txt", "..a/b..", "a b", ""}) EXPECT_TRUE(IsPlainPath(path)) << path;
    // A part that is just ".." is refused even where the whole path would stay inside, as in
    // a/../b.
    for (auto path : {"..", "../a", "a/../b", "a/..", "/a", "a\\b"}) EXPECT_FALSE(IsPlainPath(path)) << path;
    // Given without its length, the text would end at the zero and pass as "a".
    EXPECT_FALSE(IsPlainPath(std::string_view("a\0b", 3)));
}
