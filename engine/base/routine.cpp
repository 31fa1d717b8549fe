#include "engine/base/routine.h"
#include "engine/base/clock.h"
#include "engine/base/log.h"
#include "engine/base/slots.h"
#include <algorithm>

namespace engine {

// A started routine.
struct RoutineRecord {
    std::int64_t id;
    OwnerRef owner;

    // The function, its captures and its arguments.
    std::shared_ptr<void> kept;

    // The routine that was started, and the one it has called that runs now.
    Routine::Handle root;
    Routine::Handle current = root;

    // What it waits for, and what that has thrown.
    Callback<bool()> condition = nullptr;
    std::exception_ptr failure = nullptr;

    // Its place, and its neighbours among the routines of its owner.
    std::int32_t index = -1;
    std::int32_t next = -1, previous = -1;

    bool running = false;

    // A call or a return has changed `current`, which is to be resumed.
    bool goesOn = false;
};

namespace {

// Names a wait as long as the routine is in it.
struct Waiter {
    // The time or the frame in which it ends.
    std::int64_t at;

    // Counts up with every wait that begins.
    std::int64_t order;

    // The frame in which it began.
    std::int64_t began;

    // The place of the routine.
    std::int32_t index;
};
bool Later(const Waiter& a, const Waiter& b) { return a.at != b.at ? a.at > b.at : a.order > b.order; }
bool Sooner(const Waiter& a, const Waiter& b) { return Later(b, a); }
}

// All routines, and what they wait for.
struct RoutineTable {
    Slots<RoutineRecord> records;

    // The id of the routine at each place, and the order number of its present wait. 0 means none.
    std::vector<std::int64_t> ids, waits;
    std::int64_t lastId = 0, lastWait = 0;

    // Waits for a time, as heaps with the next one first.
    std::vector<Waiter> gameTime, realTime;

    // Waits that are asked once a frame, in the order in which they began: those for frames and for conditions.
    std::vector<Waiter> asked;

    std::vector<Waiter> frameEnd;

    // For a step only: the waits that are over, and those that are due but must go on.
    std::vector<Waiter> due, early;

    // The conditions of waits that are about to begin, with their numbers.
    std::vector<std::pair<std::int64_t, Callback<bool()>>> conditions;
    std::int64_t lastCondition = 0;
    bool stepping = false;

    ~RoutineTable() { Clear(); }

    bool Waits(const Waiter& waiter) const { return waits[std::size_t(waiter.index)] == waiter.order; }

    // Whether it has neither ended nor been stopped.
    bool IsNamed(const RoutineRecord& record) const { return ids[std::size_t(record.index)] == record.id; }

    static bool IsDoomed(const RoutineRecord& record) {
        return !record.owner.nobody && LifeTable::At(record.owner.life.slot).doomed;
    }

    RoutineHandle Start(OwnerRef owner, std::shared_ptr<void> kept, Routine routine) {
        std::int64_t id = ++lastId;
        std::int32_t index = records.Make(RoutineRecord{id, owner, std::move(kept), routine.Release()});
        if (std::size_t(index) == ids.size()) {
            ids.push_back(0);
            waits.push_back(0);
        }
        ids[std::size_t(index)] = id;
        RoutineRecord& record = records[index];
        record.index = index;
        record.root.promise().record = &record;
        if (!owner.nobody) {
            LifeSlot& slot = LifeTable::At(owner.life.slot);
            record.next = slot.routines;
            if (record.next >= 0) records[record.next].previous = index;
            slot.routines = index;
        }
        RoutineHandle handle;
        handle._index = index;
        handle._run = GlobalBase::Run();
        handle._id = id;
        Resume(record);
        return handle;
    }

    // Lets a routine run to its next wait or its end. Calls and returns between routine functions come back here, so
    // that long loops don't pile up on the stack.
    void Resume(RoutineRecord& record) {
        waits[std::size_t(record.index)] = 0;
        record.running = true;
        // The captures of the condition may stop the routine as they go.
        record.condition = nullptr;
        record.goesOn = IsNamed(record);
        while (std::exchange(record.goesOn, false)) record.current.resume();
        record.running = false;
        bool done = record.root.done();
        if (IsNamed(record)) {
            if (!done) return;
            Forget(record);
        }
        if (done && record.root.promise().failure)
            Guard("a routine", [&] { std::rethrow_exception(record.root.promise().failure); });
        Destroy(record);
    }

    Callback<bool()> TakeCondition(std::int64_t number) {
        auto isWanted = [=](auto& kept) { return kept.first == number; };
        auto found = std::find_if(conditions.begin(), conditions.end(), isWanted);
        if (found == conditions.end()) return nullptr;
        auto condition = std::move(found->second);
        conditions.erase(found);
        return condition;
    }

    void Begin(RoutineRecord& record, Wait wait) {
        Callback<bool()> condition;
        if (wait.kind == Wait::ForCondition) {
            condition = TakeCondition(wait.amount);
            wait.amount = 0;
        }
        // The routine may have stopped itself.
        if (!IsNamed(record)) return;
        lastWait++;
        Waiter waiter{wait.amount, lastWait, Time->Frame(), record.index};
        waits[std::size_t(record.index)] = waiter.order;
        record.condition = std::move(condition);
        switch (wait.kind) {
        case Wait::ForGameTime: waiter.at += Time->GameTicks(); return Push(gameTime, waiter);
        case Wait::ForRealTime: waiter.at += Clock::ToTicks(Time->RealTime()); return Push(realTime, waiter);
        case Wait::ForFrameEnd: return frameEnd.push_back(waiter);
        case Wait::ForFrames: waiter.at += Time->Frame(); break;
        case Wait::ForCondition: break;
        }
        asked.push_back(waiter);
    }
    void Push(std::vector<Waiter>& heap, const Waiter& waiter) {
        if (heap.size() == heap.capacity() && std::erase_if(heap, [this](auto& old) { return !Waits(old); }))
            std::make_heap(heap.begin(), heap.end(), Later);
        heap.push_back(waiter);
        std::push_heap(heap.begin(), heap.end(), Later);
    }

    // Takes a routine off all lists, so that nobody finds it. Then its frame can go, unless it is running.
    void Forget(RoutineRecord& record) {
        ids[std::size_t(record.index)] = 0;
        waits[std::size_t(record.index)] = 0;
        if (record.owner.nobody) return;
        if (record.previous >= 0)
            records[record.previous].next = record.next;
        else
            LifeTable::At(record.owner.life.slot).routines = record.next;
        if (record.next >= 0) records[record.next].previous = record.previous;
    }
    void Destroy(RoutineRecord& record) {
        record.root.destroy();
        records.Drop(record.index);
    }
    void Stop(RoutineRecord& record) {
        Forget(record);
        if (!record.running) Destroy(record);
    }
    void StopAll(LifeSlot& slot) {
        // All are forgotten before the first is destroyed, since what they hold may do anything as it goes.
        std::int32_t doomed = -1;
        while (slot.routines >= 0) {
            RoutineRecord& record = records[slot.routines];
            Forget(record);
            if (record.running) continue;
            record.next = doomed;
            doomed = record.index;
        }
        while (doomed >= 0) {
            RoutineRecord& record = records[doomed];
            doomed = record.next;
            Destroy(record);
        }
    }
    void Clear() {
        // What they hold may start others as it goes, so this repeats until none is found.
        bool found = true;
        while (found) {
            found = false;
            for (std::size_t i = 0; i < ids.size(); i++) {
                if (!ids[i]) continue;
                found = true;
                Stop(records[std::int32_t(i)]);
            }
        }
    }

    // Asks the condition. What it throws is thrown by the wait.
    bool IsOver(RoutineRecord& record) {
        if (!record.condition) return true;
        bool over = true;
        record.running = true;
        try {
            over = record.condition();
        } catch (...) {
            record.failure = std::current_exception();
        }
        record.running = false;
        return over;
    }

    // Moves the waits of a heap that are over to `due`, with their times in game time. Those that began in this frame
    // or whose owner is doomed go on.
    void TakeDue(std::vector<Waiter>& heap, std::int64_t now, std::int64_t gameNow) {
        std::int64_t frame = Time->Frame();
        early.clear();
        while (!heap.empty() && heap.front().at <= now) {
            std::pop_heap(heap.begin(), heap.end(), Later);
            Waiter waiter = heap.back();
            heap.pop_back();
            if (!Waits(waiter)) continue;
            if (waiter.began == frame || IsDoomed(records[waiter.index])) {
                early.push_back(waiter);
            } else {
                waiter.at += gameNow - now;
                due.push_back(waiter);
            }
        }
        for (auto& waiter : early) Push(heap, waiter);
    }

    void Step() {
        if (std::exchange(stepping, true)) return;
        std::int64_t now = Time->GameTicks(), frame = Time->Frame();
        due.clear();
        TakeDue(gameTime, now, now);
        TakeDue(realTime, Clock::ToTicks(Time->RealTime()), now);
        std::sort(due.begin(), due.end(), Sooner);

        // Frames and conditions are due now. They come after what was due before, and in one order with what is due now
        // too.
        std::size_t count = asked.size(), kept = 0, next = 0;
        auto resumeDue = [&](std::int64_t before) {
            for (; next < due.size() && (due[next].at < now || due[next].order < before); next++)
                if (Waits(due[next])) Resume(records[due[next].index]);
        };
        for (std::size_t i = 0; i < count; i++) {
            Waiter waiter = asked[i];
            resumeDue(waiter.order);
            if (!Waits(waiter)) continue;
            RoutineRecord& record = records[waiter.index];
            bool over = waiter.began < frame && waiter.at <= frame && !IsDoomed(record) && IsOver(record);
            // Its condition has stopped it.
            if (!Waits(waiter))
                Destroy(record);
            else if (over)
                Resume(record);
            else
                asked[kept++] = waiter;
        }
        resumeDue(lastWait + 1);
        asked.erase(asked.begin() + std::ptrdiff_t(kept), asked.begin() + std::ptrdiff_t(count));
        stepping = false;
    }

    void StepAtFrameEnd() {
        if (std::exchange(stepping, true)) return;
        std::size_t count = frameEnd.size(), kept = 0;
        for (std::size_t i = 0; i < count; i++) {
            Waiter waiter = frameEnd[i];
            if (!Waits(waiter)) continue;
            if (IsDoomed(records[waiter.index]))
                frameEnd[kept++] = waiter;
            else
                Resume(records[waiter.index]);
        }
        frameEnd.erase(frameEnd.begin() + std::ptrdiff_t(kept), frameEnd.begin() + std::ptrdiff_t(count));
        stepping = false;
    }

    static RoutineRecord* Find(const RoutineHandle& handle);
};

namespace {
constinit Global<RoutineTable> Routines;

// A wait for no time is one for the next frame.
Wait ForTime(Wait::Kind kind, float seconds) {
    std::int64_t ticks = Clock::ToTicks(seconds);
    return ticks ? Wait{kind, ticks} : NextFrame();
}
}

RoutineRecord* RoutineTable::Find(const RoutineHandle& handle) {
    bool alive = handle._index >= 0 && handle._run == GlobalBase::Run() && Routines.Made() &&
                 Routines->ids[std::size_t(handle._index)] == handle._id;
    return alive ? &Routines->records[handle._index] : nullptr;
}
bool RoutineHandle::Ended() const { return !RoutineTable::Find(*this); }
void RoutineHandle::Stop() {
    if (auto* record = RoutineTable::Find(*this)) Routines->Stop(*record);
}

Wait NextFrame() { return Frames(1); }
Wait Frames(int count) { return {Wait::ForFrames, std::max(count, 1)}; }
Wait Seconds(float seconds) { return ForTime(Wait::ForGameTime, seconds); }
Wait RealSeconds(float seconds) { return ForTime(Wait::ForRealTime, seconds); }
Wait EndOfFrame() { return {Wait::ForFrameEnd}; }
Wait UntilKept(Callback<bool()> condition) {
    std::int64_t number = ++Routines->lastCondition;
    Routines->conditions.emplace_back(number, std::move(condition));
    return {Wait::ForCondition, number};
}
Wait For(std::shared_ptr<const Pending> pending) {
    return UntilKept([pending = std::move(pending)] { return !pending || pending->Done(); });
}
Wait For(RoutineHandle routine) {
    return UntilKept([routine] { return routine.Ended(); });
}

void Routine::promise_type::Final::await_suspend(Handle handle) noexcept {
    auto& promise = handle.promise();
    if (!promise.caller) return;
    promise.record->current = promise.caller;
    promise.record->goesOn = true;
}
void Routine::promise_type::Calling::await_suspend(Handle caller) {
    callee.promise().record = record;
    callee.promise().caller = caller;
    record->current = callee;
    record->goesOn = true;
}
void Routine::promise_type::Calling::await_resume() {
    if (callee.promise().failure) std::rethrow_exception(callee.promise().failure);
}
void Routine::promise_type::Waiting::await_suspend(Handle) { Routines->Begin(*record, wait); }
void Routine::promise_type::Waiting::await_resume() {
    if (record->failure) std::rethrow_exception(std::exchange(record->failure, nullptr));
}

bool MayStart(const OwnerRef& owner) {
    if (owner.nobody || !owner.life.Alive()) return owner.nobody;
    const LifeSlot& slot = LifeTable::At(owner.life.slot);
    return !slot.hidden && !(slot.group.Alive() && LifeTable::At(slot.group.slot).hidden);
}
RoutineHandle StartKept(OwnerRef owner, std::shared_ptr<void> kept, Callback<Routine()> make) {
    RoutineHandle handle;
    Guard("a routine", [&] { handle = Routines->Start(owner, std::move(kept), make()); });
    return handle;
}
void StopRoutines(OwnerRef owner) {
    if (owner.life.Alive() && Routines.Made()) Routines->StopAll(LifeTable::At(owner.life.slot));
}
void EndRoutines(LifeSlot& slot) { Routines->StopAll(slot); }
void ClearRoutines() {
    if (Routines.Made()) Routines->Clear();
}
void StepRoutines() { Routines->Step(); }
void StepRoutinesAtFrameEnd() { Routines->StepAtFrameEnd(); }
}
