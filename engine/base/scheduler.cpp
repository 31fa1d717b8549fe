/*
 * Keeps tweens and delayed calls as entries and runs them by game time. A new entry waits in the
 * incoming list until Pass moves it to a heap ordered by due time. Pass then pops what is due and
 * hands it to Start or EndLeg, and at the end WriteRunning writes the tweens that are between
 * start and end. Callbacks may cancel or schedule entries at any point, so an id is compared after
 * a callback before its entry is used again.
 */
#include "engine/base/scheduler.h"
#include "engine/base/schedule/scheduler_state.h"

namespace engine {

void Scheduler::State::Run(std::int32_t callback, float* values) {
    Held& held = callbacks[callback];
    if (!held.owner.Alive()) return;
    running = callback;
    runningDropped = false;
    try {
        held.call(held.room, values);
    } catch (...) {
        Log->Exception("a scheduled callback");
    }
    // This is cleared before the drop, since the place may soon hold another callback, which
    // DropCallback would otherwise take for the running one.
    running = -1;
    if (runningDropped) callbacks.Drop(callback);
}

// The caller has already taken the callback out of its entry. So nothing can mark it as dropped
// while it runs, and it is freed once, here.
void Scheduler::State::RunLast(std::int32_t callback) {
    if (callback < 0) return;
    Run(callback);
    callbacks.Drop(callback);
}

void Scheduler::State::Start(std::int32_t index) {
    Entry& entry = entries[index];
    Item self{entry.id, index};
    entry.started = true;
    if (entry.property.read) Guard("the property of a tween", [&] { entry.property.read(entry.target, entry.from); });
    if (entry.read >= 0) {
        // The callback fills a local array, since it may cancel the tween and so free the entry
        // that holds `from`.
        float start[4] = {};
        Run(entry.read, start);
        if (!Alive(self)) return;
        std::copy(start, start + 4, entry.from);
    }
    // With `started` set, NextDue now answers the end and not the start. For a duration of 0 that
    // is the same tick, so the tween ends within the same pass.
    Push(index);
}

void Scheduler::State::EndLeg(std::int32_t index, std::int64_t now) {
    Entry& entry = entries[index];
    // A callback may free the entry and a new one may take its place. The index alone would then
    // name the wrong entry, so the id is kept to compare after each call.
    Item self{entry.id, index};
    // The heap waited for the end of all legs at once, so this goes straight to the last one.
    // PingPong(2) gets leg 1, which goes back, and so ends on the start value.
    if (entry.LegsAreOne()) entry.leg = std::uint32_t(entry.legs - 1);
    bool last = entry.legs >= 0 && entry.leg + 1 >= std::uint32_t(entry.legs);

    if (entry.isTween) {
        Write(entry, entry.GoesBack(entry.leg) ? 0.f : 1.f);
    } else if (last && entry.onLeg < 0 && entry.then < 0) {
        // The entry ends before its call runs, so that the call may ask whether its owner is busy.
        auto call = std::exchange(entry.step, -1);
        // The callback was taken out of the entry, so Free leaves it for RunLast.
        Free(index);
        return RunLast(call);
    } else {
        Run(entry.step);
    }
    if (!Alive(self)) return;
    if (entry.onLeg >= 0) Run(entry.onLeg);
    if (!Alive(self)) return;

    if (last) {
        // Taken out for the same reason: the entry is gone when its completion call runs, but the
        // callback is not.
        auto then = std::exchange(entry.then, -1);
        Free(index);
        return RunLast(then);
    }
    entry.leg++;
    // Counts from the planned time and not from now, so that late passes don't add up. With a
    // period of 100 and a start of 1000, a pass at 1230 makes the calls for 1000, 1100 and 1200,
    // and the next is due at 1300.
    entry.start += entry.duration;
    if (entry.duration) return Push(index);
    // With a period of 0 it is called once a pass.
    entry.start = now;
    Await(index);
}

void Scheduler::State::Write(Entry& entry, float t) {
    float share = entry.curve >= 0 ? curves[std::size_t(entry.curve)].At(t) : Apply(entry.ease, t);
    float values[4];
    // The end is copied, so that it is exact. An angle that goes from 350 the shorter way to 10
    // would otherwise end at 370. A curve that doesn't end at 1 keeps its own share of the way.
    if (t == 1 && share == 1)
        std::copy(entry.to, entry.to + 4, values);
    else if (entry.property.angles)
        for (int i = 0; i < 4; i++) values[i] = entry.from[i] + DeltaAngle(entry.from[i], entry.to[i]) * share;
    else
        for (int i = 0; i < 4; i++) values[i] = entry.from[i] + (entry.to[i] - entry.from[i]) * share;
    if (entry.property.write)
        Guard("the property of a tween", [&] { entry.property.write(entry.target, values); });
    else
        Run(entry.step, values);
}

// Live items move down to the front of the list while the loop goes over it. A callback may add
// tweens behind `count`; these are not written in this pass, and the erase at the end leaves them
// in place.
void Scheduler::State::WriteRunning(std::int64_t now) {
    writing = true;
    std::size_t count = tweens.size(), kept = 0;
    for (std::size_t i = 0; i < count; i++) {
        // This is a copy, since a callback that adds a tween may make the list reallocate.
        Item item = tweens[i];
        if (!Alive(item)) continue;
        tweens[kept++] = item;
        Entry& entry = entries[item.index];
        // A tween without a duration gets its values in EndLeg, and here it would divide by zero.
        if (!entry.started || !entry.duration) continue;
        std::int64_t past = std::max<std::int64_t>(0, now - entry.start);
        // Legs whose ends nobody waits for have passed meanwhile.
        if (past >= entry.duration) {
            // With a duration of 100 and 250 ticks past, the leg goes up by 2, the start by 200,
            // and 50 ticks remain, so t is 0.5. The end stays where it was, since its time is
            // already in the heap.
            entry.leg += std::uint32_t(past / entry.duration);
            entry.start += past - past % entry.duration;
            past %= entry.duration;
        }
        float t = float(past) / float(entry.duration);
        Write(entry, entry.GoesBack(entry.leg) ? 1 - t : t);
    }
    tweens.erase(tweens.begin() + std::ptrdiff_t(kept), tweens.begin() + std::ptrdiff_t(count));
    writing = false;
}

Scheduler::Scheduler() : _state(new State) { Reserve(5000); }
Scheduler::~Scheduler() {
    // Slots gives its room back without destroying what is in it, so the captures have to go here,
    // while the state still exists.
    Clear();
    delete _state;
}

// An index of -1 comes from an owner that is gone, and gives a handle to nothing.
Tween Scheduler::Made(std::int32_t index) const {
    return index < 0 ? Tween() : Tween(index, _state->entries[index].id);
}

Tween Scheduler::After(OwnerRef owner, float seconds, Callback<void()> call) {
    std::int32_t index = _state->Add(owner, seconds, 0);
    if (index >= 0) _state->entries[index].step = _state->Hold(owner, std::move(call));
    return Made(index);
}
Tween Scheduler::Every(OwnerRef owner, float first, float period, Callback<void()> call) {
    std::int32_t index = _state->Add(owner, first, period);
    if (index >= 0) {
        _state->entries[index].step = _state->Hold(owner, std::move(call));
        _state->entries[index].legs = -1;
    }
    return Made(index);
}
Tween Scheduler::Timer(OwnerRef owner, float first, float period, Callback<void()> call) {
    std::int32_t index = _state->Add(owner, first, period, true);
    if (index >= 0) {
        _state->entries[index].step = _state->Hold(owner, std::move(call));
        // With a negative period the entry keeps its single leg, and EndLeg frees it without using
        // the period.
        if (period >= 0) _state->entries[index].legs = -1;
    }
    return Made(index);
}

// V must consist of one to four floats and nothing else, since it is copied as raw floats into
// arrays of four. Unused places stay 0 at both ends.
template <class V, class S>
Tween Scheduler::AddValue(OwnerRef owner, const V& from, const V& to, float seconds, Callback<S>& step) {
    std::int32_t index = AddTween(owner, reinterpret_cast<const float*>(&to), sizeof(V) / sizeof(float), seconds);
    if (index >= 0) {
        std::memcpy(_state->entries[index].from, &from, sizeof from);
        _state->entries[index].step = _state->Hold(owner, std::move(step));
    }
    return Made(index);
}
template <class V, class S>
Tween Scheduler::AddValue(OwnerRef owner, Callback<V()>& from, const V& to, float seconds, Callback<S>& step) {
    // `to` also fills the place of the start value until Start has called the function.
    Tween tween = AddValue(owner, to, to, seconds, step);
    if (Entry* entry = Find(tween)) entry->read = _state->Hold(owner, std::move(from));
    return tween;
}
Tween Scheduler::Value(OwnerRef owner, float from, float to, float seconds, Callback<void(float)> step) {
    return AddValue(owner, from, to, seconds, step);
}
Tween Scheduler::Value(OwnerRef owner, Vector2 from, Vector2 to, float seconds, Callback<void(Vector2)> step) {
    return AddValue(owner, from, to, seconds, step);
}
Tween Scheduler::Value(OwnerRef owner, Vector3 from, Vector3 to, float seconds, Callback<void(Vector3)> step) {
    return AddValue(owner, from, to, seconds, step);
}
Tween Scheduler::Value(OwnerRef owner, Color from, Color to, float seconds, Callback<void(Color)> step) {
    return AddValue(owner, from, to, seconds, step);
}
Tween Scheduler::Value(OwnerRef owner, Callback<float()> from, float to, float seconds, Callback<void(float)> step) {
    return AddValue(owner, from, to, seconds, step);
}
Tween Scheduler::Value(OwnerRef owner, Callback<Vector2()> from, Vector2 to, float seconds,
                       Callback<void(Vector2)> step) {
    return AddValue(owner, from, to, seconds, step);
}
Tween Scheduler::Value(OwnerRef owner, Callback<Vector3()> from, Vector3 to, float seconds,
                       Callback<void(Vector3)> step) {
    return AddValue(owner, from, to, seconds, step);
}
Tween Scheduler::Value(OwnerRef owner, Callback<Color()> from, Color to, float seconds, Callback<void(Color)> step) {
    return AddValue(owner, from, to, seconds, step);
}

Tween Scheduler::Move(OwnerRef owner, const Property& property, void* target, const float* to, float seconds) {
    std::int32_t index = AddTween(owner, to, property.count, seconds);
    if (index >= 0) {
        _state->entries[index].property = property;
        _state->entries[index].target = target;
    }
    return Made(index);
}

std::int32_t Scheduler::AddTween(OwnerRef owner, const float* to, int count, float seconds) {
    std::int32_t index = _state->Add(owner, 0, seconds);
    if (index < 0) return index;
    Entry& entry = _state->entries[index];
    entry.isTween = true;
    std::copy(to, to + count, entry.to);
    // WriteRunning holds positions in this list, so nothing may be removed while it writes. Adding
    // at the end does no harm to them.
    if (!_state->writing) _state->MakeRoom(_state->tweens, _state->Gone());
    _state->tweens.push_back({entry.id, index});
    return index;
}

void Scheduler::Cancel(std::int64_t id) {
    auto& ids = _state->ids;
    // Free places hold the id 0, so a search for 0 would find one of them.
    auto found = id > 0 ? std::find(ids.begin(), ids.end(), id) : ids.end();
    if (found != ids.end()) _state->Free(std::int32_t(found - ids.begin()));
}
void Scheduler::CancelAll(OwnerRef owner) {
    if (!owner.life.Alive()) return;
    LifeSlot& slot = LifeTable::At(owner.life.slot);
    _state->FreeLists({&slot.calls, &slot.groupCalls});
}
// This goes over the places and not over the lists of owners, so it also reaches entries that have
// no owner.
void Scheduler::CancelAll() { _state->FreeEverything(false); }
void Scheduler::End(LifeSlot& slot) { _state->FreeLists({&slot.calls, &slot.groupCalls, &slot.timers}); }
void Scheduler::Clear() {
    // Captures may schedule something as they go, so this repeats until nothing is left.
    while (_state->live) _state->FreeEverything(true);
}

bool Scheduler::IsBusy(OwnerRef owner) const {
    if (!owner.life.Alive()) return false;
    LifeSlot& slot = LifeTable::At(owner.life.slot);
    return slot.calls >= 0 || slot.groupCalls >= 0;
}
void Scheduler::Reserve(int calls) { _state->Reserve(calls); }
std::size_t Scheduler::Live() const { return _state->live; }

void Scheduler::Pass() {
    State& state = *_state;
    // A callback of this pass may ask for another one.
    if (state.passing) return;
    state.passing = true;
    std::int64_t now = Time->GameTicks();
    for (auto& item : state.incoming)
        if (state.Alive(item)) {
            state.entries[item.index].fresh = false;
            state.Push(item.index);
        }
    // No callback has run so far in this pass. What callbacks schedule from here on stays in the
    // list for the next pass, so a call that schedules itself without delay can't keep this one
    // going.
    state.incoming.clear();
    while (!state.heap.empty() && state.heap.front().at <= now) {
        State::Due due = state.heap.front();
        state.Pop();
        // Cancelled or rescheduled entries leave their old items in the heap, and these are passed
        // over here.
        if (!state.Valid(due)) continue;
        Entry& entry = state.entries[due.index];
        // Until it is pushed again the entry waits for nothing. A second item with the same time,
        // as two calls of SkipDelay before a pass can leave, is then no longer valid.
        entry.due = Entry::Never;
        if (entry.isTween && !entry.started)
            state.Start(due.index);
        else
            state.EndLeg(due.index, now);
    }
    // Comes after the heap, so that tweens started in this pass get their first value now, and
    // ended ones are already gone.
    state.WriteRunning(now);
    state.passing = false;
}

std::int64_t Scheduler::NextDue() const {
    State& state = *_state;
    while (!state.heap.empty() && !state.Valid(state.heap.front())) state.Pop();
    std::int64_t next = state.heap.empty() ? Entry::Never : state.heap.front().at;
    // These are not in the heap yet and their `due` is still Never, so their time is worked out
    // anew.
    for (auto& item : state.incoming)
        if (state.Alive(item)) next = std::min(next, state.entries[item.index].NextDue());
    return next == Entry::Never ? -1 : next;
}
bool Scheduler::JumpToNext() {
    std::int64_t next = NextDue();
    // During a pass this stops before time moves, since Pass would return at once without running
    // anything.
    if (next < 0 || _state->passing) return false;
    Time->JumpTo(next);
    Pass();
    return true;
}

Scheduler::Entry* Scheduler::Find(const Tween& tween) const {
    // The run is compared before Alive, which uses the index without a range check. The list of
    // ids never shrinks within one state, so an index made there stays in range.
    bool alive = tween._index >= 0 && tween._run == GlobalBase::Run() && _state->Alive({tween._id, tween._index});
    return alive ? &_state->entries[tween._index] : nullptr;
}
}
