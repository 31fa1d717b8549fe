#include "engine/base/scheduler.h"
#include "engine/base/clock.h"
#include "engine/base/log.h"
#include "engine/base/slots.h"
#include <algorithm>
#include <deque>
#include <limits>

namespace engine {

namespace {

// Calls each kind of callback with the values, or reads them from it.
void Invoke(Callback<void()>& call, float*) { call(); }
template <class V> void Invoke(Callback<V()>& read, float* values) {
    V value = read();
    std::memcpy(values, &value, sizeof value);
}
void Invoke(Callback<void(float)>& step, float* values) { step(values[0]); }
void Invoke(Callback<void(Vector2)>& step, float* values) { step({values[0], values[1]}); }
void Invoke(Callback<void(Vector3)>& step, float* values) { step({values[0], values[1], values[2]}); }
void Invoke(Callback<void(Color)>& step, float* values) { step({values[0], values[1], values[2], values[3]}); }

// A callback of any of these kinds with its owner, in a place that doesn't move while it runs.
struct Held {
    template <class S> Held(OwnerRef owner, Callback<S>&& callback) : owner(owner) {
        static_assert(sizeof callback == sizeof room);
        new (room) Callback<S>(std::move(callback));
        call = [](void* room, float* values) {
            if (auto& callback = *static_cast<Callback<S>*>(room)) Invoke(callback, values);
        };
        destroy = [](void* room) { static_cast<Callback<S>*>(room)->~Callback(); };
    }
    Held(const Held&) = delete;
    ~Held() { destroy(room); }

    alignas(16) unsigned char room[sizeof(Callback<void()>)];
    void (*call)(void* room, float* values);
    void (*destroy)(void* room);
    OwnerRef owner;
};

// An entry's neighbours in one of its owner's lists.
struct Links {
    std::int32_t next = -1, previous = -1;
};

// Names an entry as long as that still has the id.
struct Item {
    std::int64_t id;
    std::int32_t index;
};

struct Due : Item {
    std::int64_t at;
};
bool Later(const Due& a, const Due& b) { return a.at != b.at ? a.at > b.at : a.id > b.id; }

constexpr std::int64_t Never = std::numeric_limits<std::int64_t>::max();
}

// A call is due at its start and then once every duration. A tween starts at its start and has legs of its duration.
struct Scheduler::Entry {
    std::int64_t id;
    std::int64_t start;
    std::int64_t duration;

    // What the heap waits for.
    std::int64_t due = Never;

    Property property = {};
    void* target = nullptr;
    float from[4] = {}, to[4] = {};
    Ease ease = Ease::Linear;
    std::int32_t curve = -1;

    // How many legs there are, or -1 for no end, and the present one.
    std::int32_t legs = 1;
    std::uint32_t leg = 0;

    // The places of its callbacks.
    std::int32_t step = -1, read = -1, onLeg = -1, then = -1;

    bool isTween = false;
    bool isTimer = false;
    bool thereAndBack = false;

    // No pass has seen it yet.
    bool fresh = true;
    bool started = false;

    // The life slots of its owner and of the object that the owner is part of.
    std::uint32_t owner = 0, group = 0;
    Links own, grouped;

    bool GoesBack(std::uint32_t ofLeg) const { return thereAndBack && ofLeg % 2 == 1; }

    // When no callback waits for the end of each leg, all legs are one to the scheduler.
    bool LegsAreOne() const { return isTween && onLeg < 0 && duration > 0; }
    std::int64_t NextDue() const {
        if (!isTween || !started) return start;
        if (!LegsAreOne()) return start + duration;
        bool isEndless = legs < 0 || duration > Never / 2 / legs;
        return isEndless ? Never : start + duration * legs;
    }
};

struct Scheduler::State {
    Slots<Entry> entries;
    Slots<Held> callbacks;

    // Curves are used again and again, so that their keys find room.
    std::deque<Curve> curves;
    std::vector<std::int32_t> freeCurves;

    // The id of the entry at each place. A free place has 0.
    std::vector<std::int64_t> ids;

    // What is due, the next one first. It may name entries that are gone.
    std::vector<Due> heap;

    // What waits for the next pass.
    std::vector<Item> incoming;

    // The tweens in the order of their creation.
    std::vector<Item> tweens;
    std::int64_t lastId = 0;
    std::size_t live = 0;

    // A pass is under way, and it writes the values of running tweens.
    bool passing = false;
    bool writing = false;

    // The callback that runs now, and whether it was dropped meanwhile.
    std::int32_t running = -1;
    bool runningDropped = false;

    bool Alive(const Item& item) const { return ids[std::size_t(item.index)] == item.id; }
    bool Valid(const Due& due) { return Alive(due) && entries[due.index].due == due.at; }

    void Reserve(int calls) {
        auto count = std::size_t(std::max(calls, 0));
        entries.Reserve(calls);
        callbacks.Reserve(4 * calls);
        ids.reserve(count);
        heap.reserve(2 * count);
        incoming.reserve(2 * count);
        tweens.reserve(2 * count);
    }

    // Before a list grows, what is gone leaves it. True when the list was cleaned.
    template <class T, class F> bool MakeRoom(std::vector<T>& list, F gone) {
        if (list.size() < list.capacity()) return false;
        std::erase_if(list, gone);
        if (list.size() > list.capacity() / 2) list.reserve(2 * list.capacity());
        return true;
    }
    auto Gone() {
        return [this](const Item& item) { return !Alive(item); };
    }

    // Lists of what an owner has.
    std::int32_t& OwnList(const Entry& entry) {
        LifeSlot& slot = LifeTable::At(entry.owner);
        return entry.isTimer ? slot.timers : slot.calls;
    }
    void Link(std::int32_t& first, Links Entry::*links, std::int32_t index) {
        entries[index].*links = {first, -1};
        if (first >= 0) (entries[first].*links).previous = index;
        first = index;
    }
    void Unlink(std::int32_t& first, Links Entry::*links, std::int32_t index) {
        auto [next, previous] = entries[index].*links;
        std::int32_t& fromBefore = previous >= 0 ? (entries[previous].*links).next : first;
        fromBefore = next;
        if (next >= 0) (entries[next].*links).previous = previous;
    }

    std::int32_t Add(OwnerRef owner, float delay, float duration, bool isTimer = false) {
        if (!owner.Alive()) return -1;
        std::int64_t id = ++lastId;
        std::int64_t start = Time->GameTicks() + Clock::ToTicks(delay);
        std::int32_t index = entries.Make(Entry{id, start, Clock::ToTicks(duration)});
        if (std::size_t(index) == ids.size()) ids.push_back(0);
        ids[std::size_t(index)] = id;
        live++;
        Entry& entry = entries[index];
        entry.isTimer = isTimer;
        if (!owner.nobody) {
            entry.owner = owner.life.slot;
            Link(OwnList(entry), &Entry::own, index);
            Life group = LifeTable::At(entry.owner).group;
            if (!isTimer && group.Alive()) {
                entry.group = group.slot;
                Link(LifeTable::At(entry.group).groupCalls, &Entry::grouped, index);
            }
        }
        Await(index);
        return index;
    }

    // From here on the entry is due in the next pass at the earliest.
    void Await(std::int32_t index) {
        Entry& entry = entries[index];
        entry.due = Never;
        MakeRoom(incoming, Gone());
        incoming.push_back({entry.id, index});
    }

    void Push(std::int32_t index) {
        Entry& entry = entries[index];
        entry.due = entry.NextDue();
        if (entry.due == Never) return;
        if (MakeRoom(heap, [this](const Due& due) { return !Valid(due); }))
            std::make_heap(heap.begin(), heap.end(), Later);
        heap.push_back({{entry.id, index}, entry.due});
        std::push_heap(heap.begin(), heap.end(), Later);
    }
    void Pop() {
        std::pop_heap(heap.begin(), heap.end(), Later);
        heap.pop_back();
    }

    // Takes an entry off all lists, so that nobody finds it.
    void Forget(std::int32_t index) {
        Entry& entry = entries[index];
        ids[std::size_t(index)] = 0;
        live--;
        if (entry.owner) Unlink(OwnList(entry), &Entry::own, index);
        if (entry.group) Unlink(LifeTable::At(entry.group).groupCalls, &Entry::grouped, index);
    }

    // Frees a forgotten entry and its callbacks.
    void Drop(std::int32_t index) {
        Entry& entry = entries[index];
        std::int32_t held[] = {entry.step, entry.read, entry.onLeg, entry.then};
        if (entry.curve >= 0) freeCurves.push_back(entry.curve);
        entries.Drop(index);
        for (auto callback : held) DropCallback(callback);
    }
    void Free(std::int32_t index) {
        Forget(index);
        Drop(index);
    }

    // Frees whole lists. All entries are forgotten before the first is dropped, since their captures may do anything as
    // they go.
    void FreeLists(std::initializer_list<std::int32_t*> lists) {
        std::int32_t doomed = -1;
        for (auto* first : lists)
            while (*first >= 0) doomed = ForgetInto(doomed, *first);
        DropAll(doomed);
    }

    // Forgets an entry, puts it at the head of a list of doomed ones and answers the new head.
    std::int32_t ForgetInto(std::int32_t doomed, std::int32_t index) {
        Forget(index);
        entries[index].own.next = doomed;
        return index;
    }
    void DropAll(std::int32_t doomed) {
        while (doomed >= 0) {
            std::int32_t next = entries[doomed].own.next;
            Drop(doomed);
            doomed = next;
        }
    }

    void FreeEverything(bool timersToo) {
        std::int32_t doomed = -1;
        for (std::size_t i = 0; i < ids.size(); i++)
            if (ids[i] && (timersToo || !entries[std::int32_t(i)].isTimer))
                doomed = ForgetInto(doomed, std::int32_t(i));
        DropAll(doomed);
    }

    template <class S> std::int32_t Hold(OwnerRef owner, Callback<S>&& callback) {
        return callbacks.Make(owner, std::move(callback));
    }
    void DropCallback(std::int32_t callback) {
        if (callback < 0) return;
        if (callback == running)
            runningDropped = true;
        else
            callbacks.Drop(callback);
    }

    // Runs a callback. It may cancel itself, and then its captures stay until it returns.
    void Run(std::int32_t callback, float* values = nullptr) {
        Held& held = callbacks[callback];
        if (!held.owner.Alive()) return;
        running = callback;
        runningDropped = false;
        try {
            held.call(held.room, values);
        } catch (...) {
            Log->Exception("a scheduled callback");
        }
        running = -1;
        if (runningDropped) callbacks.Drop(callback);
    }

    void RunLast(std::int32_t callback) {
        if (callback < 0) return;
        Run(callback);
        callbacks.Drop(callback);
    }

    // Reads where a tween starts from.
    void Start(std::int32_t index) {
        Entry& entry = entries[index];
        Item self{entry.id, index};
        entry.started = true;
        if (entry.property.read)
            Guard("the property of a tween", [&] { entry.property.read(entry.target, entry.from); });
        if (entry.read >= 0) {
            float start[4] = {};
            Run(entry.read, start);
            if (!Alive(self)) return;
            std::copy(start, start + 4, entry.from);
        }
        Push(index);
    }

    void EndLeg(std::int32_t index, std::int64_t now) {
        Entry& entry = entries[index];
        Item self{entry.id, index};
        if (entry.LegsAreOne()) entry.leg = std::uint32_t(entry.legs - 1);
        bool last = entry.legs >= 0 && entry.leg + 1 >= std::uint32_t(entry.legs);

        if (entry.isTween) {
            Write(entry, entry.GoesBack(entry.leg) ? 0.f : 1.f);
        } else if (last && entry.onLeg < 0 && entry.then < 0) {
            // The entry ends before its call runs, so that the call may ask whether its owner is busy.
            auto call = std::exchange(entry.step, -1);
            Free(index);
            return RunLast(call);
        } else {
            Run(entry.step);
        }
        if (!Alive(self)) return;
        if (entry.onLeg >= 0) Run(entry.onLeg);
        if (!Alive(self)) return;

        if (last) {
            auto then = std::exchange(entry.then, -1);
            Free(index);
            return RunLast(then);
        }
        entry.leg++;
        entry.start += entry.duration;
        if (entry.duration) return Push(index);
        // With a period of 0 it is called once a pass.
        entry.start = now;
        Await(index);
    }

    // Writes the value at a share of the way, from 0 to 1.
    void Write(Entry& entry, float t) {
        float share = entry.curve >= 0 ? curves[std::size_t(entry.curve)].At(t) : Apply(entry.ease, t);
        float values[4];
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

    // Writes the present values of all tweens that are under way, and removes those that are gone from the list.
    void WriteRunning(std::int64_t now) {
        writing = true;
        std::size_t count = tweens.size(), kept = 0;
        for (std::size_t i = 0; i < count; i++) {
            Item item = tweens[i];
            if (!Alive(item)) continue;
            tweens[kept++] = item;
            Entry& entry = entries[item.index];
            if (!entry.started || !entry.duration) continue;
            std::int64_t past = std::max<std::int64_t>(0, now - entry.start);
            // Legs whose ends nobody waits for have passed meanwhile.
            if (past >= entry.duration) {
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
};

Scheduler::Scheduler() : _state(new State) { Reserve(5000); }
Scheduler::~Scheduler() {
    Clear();
    delete _state;
}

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
        if (period >= 0) _state->entries[index].legs = -1;
    }
    return Made(index);
}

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
    if (!_state->writing) _state->MakeRoom(_state->tweens, _state->Gone());
    _state->tweens.push_back({entry.id, index});
    return index;
}

void Scheduler::Cancel(std::int64_t id) {
    auto& ids = _state->ids;
    auto found = id > 0 ? std::find(ids.begin(), ids.end(), id) : ids.end();
    if (found != ids.end()) _state->Free(std::int32_t(found - ids.begin()));
}
void Scheduler::CancelAll(OwnerRef owner) {
    if (!owner.life.Alive()) return;
    LifeSlot& slot = LifeTable::At(owner.life.slot);
    _state->FreeLists({&slot.calls, &slot.groupCalls});
}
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
    state.incoming.clear();
    while (!state.heap.empty() && state.heap.front().at <= now) {
        Due due = state.heap.front();
        state.Pop();
        if (!state.Valid(due)) continue;
        Entry& entry = state.entries[due.index];
        entry.due = Never;
        if (entry.isTween && !entry.started)
            state.Start(due.index);
        else
            state.EndLeg(due.index, now);
    }
    state.WriteRunning(now);
    state.passing = false;
}

std::int64_t Scheduler::NextDue() const {
    State& state = *_state;
    while (!state.heap.empty() && !state.Valid(state.heap.front())) state.Pop();
    std::int64_t next = state.heap.empty() ? Never : state.heap.front().at;
    for (auto& item : state.incoming)
        if (state.Alive(item)) next = std::min(next, state.entries[item.index].NextDue());
    return next == Never ? -1 : next;
}
bool Scheduler::JumpToNext() {
    std::int64_t next = NextDue();
    if (next < 0 || _state->passing) return false;
    Time->JumpTo(next);
    Pass();
    return true;
}

Scheduler::Entry* Scheduler::Find(const Tween& tween) const {
    bool alive = tween._index >= 0 && tween._run == GlobalBase::Run() && _state->Alive({tween._id, tween._index});
    return alive ? &_state->entries[tween._index] : nullptr;
}

namespace {
std::int32_t AtLeastOnce(int times) { return times < 0 ? -1 : std::max(times, 1); }
}

Tween& Tween::Delay(float seconds) {
    if (auto* entry = Schedule->Find(*this); entry && entry->fresh) entry->start += Clock::ToTicks(seconds);
    return *this;
}
Tween& Tween::With(Ease ease) {
    if (auto* entry = Schedule->Find(*this)) {
        if (entry->curve >= 0) Schedule->_state->freeCurves.push_back(std::exchange(entry->curve, -1));
        entry->ease = ease;
    }
    return *this;
}
Tween& Tween::With(const Curve& curve) {
    auto* entry = Schedule->Find(*this);
    if (!entry) return *this;
    auto& state = *Schedule->_state;
    if (entry->curve < 0) {
        if (state.freeCurves.empty()) {
            state.freeCurves.push_back(std::int32_t(state.curves.size()));
            state.curves.emplace_back();
        }
        entry->curve = state.freeCurves.back();
        state.freeCurves.pop_back();
    }
    state.curves[std::size_t(entry->curve)] = curve;
    return *this;
}
Tween& Tween::Repeat(int times) {
    if (auto* entry = Schedule->Find(*this); entry && entry->fresh) {
        entry->legs = AtLeastOnce(times);
        entry->thereAndBack = false;
    }
    return *this;
}
Tween& Tween::PingPong(int legs) {
    if (auto* entry = Schedule->Find(*this); entry && entry->fresh) {
        entry->legs = AtLeastOnce(legs);
        entry->thereAndBack = true;
    }
    return *this;
}
Tween& Tween::OnLeg(OwnerRef owner, Callback<void()> call) {
    if (auto* entry = Schedule->Find(*this); entry && entry->fresh) {
        Schedule->_state->DropCallback(entry->onLeg);
        entry->onLeg = Schedule->_state->Hold(owner, std::move(call));
    }
    return *this;
}
Tween& Tween::Then(OwnerRef owner, Callback<void()> call) {
    if (auto* entry = Schedule->Find(*this)) {
        Schedule->_state->DropCallback(entry->then);
        entry->then = Schedule->_state->Hold(owner, std::move(call));
    }
    return *this;
}

bool Tween::Alive() const { return Schedule->Find(*this); }
void Tween::Cancel() {
    if (Schedule->Find(*this)) Schedule->_state->Free(_index);
}
void Tween::SkipDelay() {
    auto* entry = Schedule->Find(*this);
    if (!entry || entry->started || entry->leg) return;
    entry->start = std::min(entry->start, Time->GameTicks());
    if (!entry->fresh) Schedule->_state->Await(_index);
}
void Tween::MoveTarget(const float* to, int count) {
    if (auto* entry = Schedule->Find(*this); entry && entry->isTween) std::copy(to, to + std::min(count, 4), entry->to);
}
}
