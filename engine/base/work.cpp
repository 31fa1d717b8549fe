#include "engine/base/work.h"
#include "engine/base/clock.h"
#include "engine/base/log.h"
#include <algorithm>
#include <condition_variable>
#include <cstdlib>
#include <deque>
#include <memory>
#include <mutex>
#include <sys/syscall.h>
#include <thread>
#include <unistd.h>
#include <vector>

namespace engine {

namespace {

// A call that waits for the main thread.
struct Posted {
    OwnerRef owner = Nobody;
    Callback<void()> call;
    double delay = 0;

    // It comes later than this frame: the one in which it was asked for, or 0 for another thread.
    std::int64_t frame = 0;

    // When it is due on the real clock. Other threads leave this to the main one.
    double due = -1;

    // Counts up as calls arrive.
    std::int64_t order = 0;
};

// Threads may post at any time, during a reset and at exit too, so this is never destroyed.
struct PostBox {
    std::mutex mutex;
    std::vector<Posted> arriving;

    // Only the main thread uses these.
    std::vector<Posted> waiting, due;
    std::int64_t arrived = 0;
    bool stepping = false;
};
PostBox& Box() {
    static auto* box = new PostBox;
    return *box;
}

void Put(Posted posted) {
    std::lock_guard lock(Box().mutex);
    Box().arriving.push_back(std::move(posted));
}
std::int64_t PresentFrame() { return OnMainThread() ? Time->Frame() : 0; }

// Work for another thread.
struct Job {
    Callback<void()> work, answer;
    OwnerRef owner;
    std::uint64_t key;
    std::int64_t frame;
};

// The threads that work, and what waits for them.
class WorkerPool {
public:
    ~WorkerPool() { Join(); }

    void Add(std::unique_ptr<Job> job) {
        std::lock_guard lock(_mutex);
        _jobs.push_back(std::move(job));
        if (_threads.empty()) Begin();
        _changed.notify_all();
    }
    void Finish() {
        std::unique_lock lock(_mutex);
        _changed.wait(lock, [this] { return _jobs.empty() && _keys.empty(); });
    }
    void Join() {
        std::vector<std::thread> threads;
        {
            std::lock_guard lock(_mutex);
            _ending = true;
            threads.swap(_threads);
            _changed.notify_all();
        }
        for (auto& thread : threads) thread.join();
        _ending = false;
    }

private:
    void Begin() {
        [[maybe_unused]] static const bool joinsAtExit = !std::atexit(JoinWorkers);
        unsigned count = std::clamp(std::thread::hardware_concurrency(), 2u, 5u) - 1;
        for (unsigned i = 0; i < count; i++) _threads.emplace_back([this] { Work(); });
    }

    // Takes the first job whose key no other thread works on. So each key keeps its order.
    std::unique_ptr<Job> Take() {
        for (auto job = _jobs.begin(); job != _jobs.end(); ++job) {
            std::uint64_t key = (*job)->key;
            if (key && std::find(_keys.begin(), _keys.end(), key) != _keys.end()) continue;
            auto taken = std::move(*job);
            _jobs.erase(job);
            _keys.push_back(key);
            return taken;
        }
        return nullptr;
    }

    void Work() {
        std::unique_lock lock(_mutex);
        while (true) {
            auto job = Take();
            if (!job) {
                if (_ending && _jobs.empty()) return;
                _changed.wait(lock);
                continue;
            }
            lock.unlock();
            std::uint64_t key = job->key;
            if (job->work) Guard("work on another thread", job->work);
            OwnerRef owner = job->owner;
            std::int64_t frame = job->frame;
            auto answer = [job = std::move(job)] {
                if (job->answer) job->answer();
            };
            Put({owner, std::move(answer), 0, frame});
            lock.lock();
            _keys.erase(std::find(_keys.begin(), _keys.end(), key));
            _changed.notify_all();
        }
    }

    std::mutex _mutex;
    std::condition_variable _changed;
    std::deque<std::unique_ptr<Job>> _jobs;

    // The keys of the work that is under way.
    std::vector<std::uint64_t> _keys;
    std::vector<std::thread> _threads;
    bool _ending = false;
};
constinit Global<WorkerPool> Workers;
}

bool OnMainThread() {
    thread_local const bool isMain = syscall(SYS_gettid) == getpid();
    return isMain;
}

void Post(OwnerRef owner, Callback<void()> call, double delaySeconds) {
    bool delayedHere = delaySeconds > 0 && OnMainThread();
    double due = delayedHere ? Time->RealTime() + delaySeconds : -1;
    Put({owner, std::move(call), std::max(delaySeconds, 0.), PresentFrame(), due});
}

void StepPosted() {
    PostBox& box = Box();
    if (std::exchange(box.stepping, true)) return;
    double now = Time->RealTime();
    {
        std::lock_guard lock(box.mutex);
        for (auto& posted : box.arriving) {
            if (posted.due < 0) posted.due = now + posted.delay;
            posted.order = ++box.arrived;
            box.waiting.push_back(std::move(posted));
        }
        box.arriving.clear();
    }

    auto& waiting = box.waiting;
    std::size_t kept = 0;
    for (auto& posted : waiting) {
        bool isEarly = posted.due > now || posted.frame >= Time->Frame();
        if (isEarly)
            waiting[kept++] = std::move(posted);
        else
            box.due.push_back(std::move(posted));
    }
    waiting.erase(waiting.begin() + std::ptrdiff_t(kept), waiting.end());

    auto isSooner = [](auto& a, auto& b) { return a.due != b.due ? a.due < b.due : a.order < b.order; };
    std::sort(box.due.begin(), box.due.end(), isSooner);
    for (auto& posted : box.due)
        if (posted.call && posted.owner.Alive()) Guard("a posted call", posted.call);
    box.due.clear();
    box.stepping = false;
}

void ClearPosted() {
    PostBox& box = Box();
    // What the dropped calls hold may post others as it goes, so this repeats until none is left.
    while (true) {
        std::vector<Posted> dropped = std::exchange(box.waiting, {});
        {
            std::lock_guard lock(box.mutex);
            std::move(box.arriving.begin(), box.arriving.end(), std::back_inserter(dropped));
            box.arriving.clear();
        }
        if (dropped.empty()) return;
    }
}

void RunOnWorker(OwnerRef owner, Callback<void()> work, Callback<void()> answer, std::uint64_t key) {
    std::int64_t frame = OnMainThread() ? Time->Frame() + *WorkLag : 0;
    Workers->Add(std::make_unique<Job>(std::move(work), std::move(answer), owner, key, frame));
}
void FinishWorkers() {
    if (Workers.Made()) Workers->Finish();
}
void JoinWorkers() {
    if (Workers.Made() && OnMainThread()) Workers->Join();
}
}
