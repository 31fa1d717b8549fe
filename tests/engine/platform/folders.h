#pragma once
#include "engine/base/random.h"
#include "engine/platform/files.h"
#include "engine/scene/frame.h"
#include "tests/support/days.h"
#include "tests/support/source_dir.h"
#include <cerrno>
#include <cstdlib>
#include <filesystem>
#include <gtest/gtest.h>
#include <sys/wait.h>
#include <unistd.h>

// A test with persistent and temporary folders of its own, on an engine in its first state.
class FolderTest : public testing::Test {
protected:
    FolderTest() {
        std::string pattern = testing::TempDir() + "folder_XXXXXX";
        folder = mkdtemp(pattern.data());
        BeginAnew();
    }
    ~FolderTest() override {
        engine::ResetEngine();
        std::filesystem::remove_all(folder);
    }

    // Begins anew, as after a restart. Each start has other chances, but they and the day are the same in each run of the
    // test.
    void BeginAnew() {
        engine::ResetEngine();
        _starts++;
        engine::Random->Seed(_starts);
        engine::Chance->Seed(_starts);
        GoToDay(0);
        engine::Files->SetFolders(SourceDir("/content"), folder + "/kept", folder + "/temporary");
    }

    // Runs something in a process of its own and answers how that ended, as waitpid tells it.
    template <class F> static pid_t Launch(F run) {
        pid_t child = fork();
        if (child) return child;
        // A test that fails may forget its child.
        alarm(60);
        run();
        _exit(0);
    }
    static int Await(pid_t child) {
        int status = -1;
        // A test that has run an app catches signals, and each of them cuts this short.
        while (waitpid(child, &status, 0) < 0 && errno == EINTR) continue;
        return status;
    }
    std::string folder;

private:
    std::uint64_t _starts = 0;
};
