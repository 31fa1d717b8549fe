/*
 * Checks calls that are posted to the main thread, work that is handed to other threads, and the
 * log that both may write to. Work runs elsewhere, but its answer is called on the main thread in
 * a later frame; FinishWorkers waits for the work and leaves the answers to that frame. The
 * journal of TimeTest therefore shows in which frame a call came, and in what order.
 */
#include "engine/base/random.h"
#include "tests/engine/base/log_lines.h"
#include "tests/engine/base/time_test.h"
#include <atomic>
#include <thread>

using namespace engine;

namespace {

class WorkTest : public TimeTest {};

TEST_F(WorkTest, PostedCallsRunInOrderInALaterFrame) {
    auto owner = std::make_unique<Owner>();
    // This owner is gone before the first frame, and its call has to go with it.
    Post(*owner, [this] { Say("never"); });
    Post(
        this, [this] { Say("0.1"); }, 0.1);
    Post(this, [this] {
        EXPECT_TRUE(OnMainThread());
        Say("first");
        // Posted while posted calls are running, so it waits for the frame after.
        Post(this, [this] { Say("next"); });
    });
    std::thread([&] {
        EXPECT_FALSE(OnMainThread());
        Post(this, [this] { Say("thread"); });
    }).join();
    Post(this, []() -> void { throw std::runtime_error("oh"); });
    Post(this, [this] { Say("last"); });
    owner.reset();
    // Calls that were posted in the present frame wait.
    StepPosted();
    // No frame has begun since the calls were posted, so only the one from the other thread is
    // due.
    EXPECT_EQ(Said(), "thread");
    LogLines lines;
    EXPECT_EQ(Frame(), "first last");
    EXPECT_EQ(lines.Take(), std::vector<std::string>{"a posted call: oh"});
    EXPECT_EQ(Frame(), "next");
    // Two frames of 1/64 s make 0.03 s, which is short of the delay; this long one passes it.
    EXPECT_EQ(Frame(0.1f), "0.1");
}

TEST_F(WorkTest, WorkOfOneKeyKeepsItsOrder) {
    constexpr int Keys = 8, Each = 200;
    std::vector<int> done[Keys];
    std::atomic<int> free = 0;
    int answers = 0;
    for (int i = 0; i < Keys * Each; i++) {
        // Keys run from 1 to 8, and a list is written by the work of one key alone. The lists have
        // no lock, so this holds only while work of one key doesn't overlap.
        RunOnWorker(
            this, [&, i] { done[i % Keys].push_back(i); }, [&] { answers++; }, std::uint64_t(i % Keys + 1));
        RunOnWorker(
            this, [&] { free++; }, nullptr);
    }
    FinishWorkers();
    EXPECT_EQ(answers, 0);
    Frame();
    EXPECT_EQ(answers, Keys * Each);
    EXPECT_EQ(free, Keys * Each);
    for (auto& list : done) {
        EXPECT_EQ(list.size(), std::size_t(Each));
        EXPECT_TRUE(std::is_sorted(list.begin(), list.end()));
    }
}

TEST_F(WorkTest, WorkIsDoneThoughItsOwnerIsGoneOrAResetComes) {
    std::atomic<int> written = 0;
    auto slow = [&] {
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
        written++;
    };
    // Counts the answers that are still kept: one holder means that the closures with their copies
    // are gone.
    auto held = std::make_shared<int>();
    {
        Owner owner;
        for (int i = 0; i < 20; i++)
            RunOnWorker(
                owner, slow, [this, held] { Say("never"); }, 1);
    }
    FinishWorkers();
    EXPECT_EQ(Frame(), "");
    EXPECT_EQ(written, 20);
    EXPECT_EQ(held.use_count(), 1);
    for (int i = 0; i < 20; i++) RunOnWorker(this, slow, [this, held] { Say("never"); });
    // The reset waits for the work that is under way, which is why all 40 are written right after
    // it.
    GlobalBase::ResetAll();
    EXPECT_EQ(written, 40);
    EXPECT_EQ(held.use_count(), 1);
    EXPECT_EQ(Frame(), "");
    RunOnWorker(this, slow, [this] { Say("again"); });
    FinishWorkers();
    EXPECT_EQ(Frame(), "again");
}

TEST_F(WorkTest, EveryThreadMayLog) {
    LogLines lines;
    std::vector<std::thread> threads;
    for (int i = 0; i < 4; i++)
        threads.emplace_back([] {
            for (int line = 0; line < 100; line++) Log->Info("a line that is too long to be kept in place");
        });
    RunOnWorker(
        this, []() -> void { throw 5; }, [this] { Say("answer"); });
    for (auto& thread : threads) thread.join();
    FinishWorkers();
    // Lines from other threads are held until the next frame.
    EXPECT_EQ(lines.Take().size(), 0u);
    EXPECT_EQ(Frame(), "answer");
    auto heard = lines.Take();
    // Four threads with 100 lines each, and one line for the failed work, whose answer comes all
    // the same.
    EXPECT_EQ(heard.size(), 401u);
    EXPECT_EQ(std::count(heard.begin(), heard.end(), "work on another thread: a failure of an unknown kind"), 1);
}

TEST_F(WorkTest, ListenersGetKindAndTraceAndMayLog) {
    struct Listener : Owner {
        // The kind of each line, and whether its trace names this file.
        std::vector<std::pair<LogKind, bool>> heard;
        void Hear(const LogLine& line) {
            heard.emplace_back(line.kind, line.trace.find("work_test.cpp:") != line.trace.npos);
            // What a listener logs doesn't come back to it: two lines are heard, not an endless
            // chain.
            Log->Error("of a listener");
        }
    } listener;
    Log->SetOutput(false);
    Log->Listeners.Register(&listener, &Listener::Hear);
    Log->SetTrace(LogKind::Warning, true);
    Log->Info("");
    Log->Warning("");
    EXPECT_EQ(listener.heard,
              (std::vector<std::pair<LogKind, bool>>{{LogKind::Info, false}, {LogKind::Warning, true}}));
}
}
