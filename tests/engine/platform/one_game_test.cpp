/*
 * Checks that one process at a time has the persistent folder and that another hold can work on a
 * copy meanwhile. The other process is a forked child, which answers with its exit code or dies by
 * SIGKILL, so that none of its destructors run. A copy lies in the temporary folder and goes with
 * its hold, or with a later TakeCopy if its process was killed.
 */
#include "engine/platform/one_game.h"
#include "tests/engine/platform/folders.h"
#include <csignal>
#include <thread>

using namespace engine;

using OneGameTest = FolderTest;

TEST_F(OneGameTest, OneProcessHasTheFolderAndTheNextWorksOnACopy) {
    std::string kept = Files->Persistent(), copy;
    Files->Write(kept + "/levels/a.txt", "6");
    PersistentHold first;
    ASSERT_TRUE(first.Take());
    EXPECT_TRUE(first.Take());
    // The child exits with what Take answered: 0 means that it was refused.
    EXPECT_EQ(Await(Launch([] { _exit(PersistentHold().Take()); })), 0);
    {
        PersistentHold second;
        EXPECT_FALSE(second.Take());
        second.TakeCopy();
        copy = Files->Persistent();
        EXPECT_EQ(Files->Read(copy + "/levels/a.txt"), "6");
        Files->Write(copy + "/levels/a.txt", "0");
        EXPECT_EQ(Files->Read(kept + "/levels/a.txt"), "6");
    }
    EXPECT_FALSE(Files->Exists(copy));
}

TEST_F(OneGameTest, AGameThatIsKilledLeavesTheFolder) {
    Files->Persistent();
    int status = Await(Launch([] {
        PersistentHold hold;
        if (!hold.Take()) return;
        hold.TakeCopy();
        kill(getpid(), SIGKILL);
    }));
    EXPECT_TRUE(WIFSIGNALED(status));
    EXPECT_TRUE(PersistentHold().Take());
    EXPECT_EQ(Files->List(Files->Temporary()).size(), 1u);
    PersistentHold().TakeCopy();
    EXPECT_TRUE(Files->List(Files->Temporary()).empty()) << "nobody needs the copy of a dead process";
}

TEST_F(OneGameTest, WhoeverOpensTheGameWhileItClosesWaitsForIt) {
    pid_t first = Launch([] {
        PersistentHold hold;
        // Waits, as the loop below may have the folder for a moment.
        hold.Take(10);
        pause();
    });
    while (PersistentHold().Take()) usleep(1000);
    // A thread of its own, since Take(10) blocks this one until the child is dead.
    std::thread closing([=] {
        usleep(50000);
        kill(first, SIGKILL);
    });
    EXPECT_TRUE(PersistentHold().Take(10));
    closing.join();
    Await(first);
}
