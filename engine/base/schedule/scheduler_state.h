#pragma once
#include "engine/base/clock.h"
#include "engine/base/log.h"
#include "engine/base/scheduler.h"
#include "engine/base/slots.h"
#include <algorithm>
#include <cstring>
#include <deque>
#include <limits>

// What the scheduler remembers of its calls and tweens. For scheduler.cpp and tween.cpp only.

namespace engine {

// A call is due at its start and then once every duration. A tween starts at its start and has legs of its duration.
struct Scheduler::Entry {
    static constexpr std::int64_t Never = std::numeric_limits<std::int64_t>::max();

    // An entry's neighbours in one of its owner's lists.
    struct Links {
        std::int32_t next = -1, previous = -1;
    };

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
    // A callback with its owner, in a place that doesn't move while it runs.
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

        // Calls each kind of callback with the values, or reads them from it.
        static void Invoke(Callback<void()>& call, float*) { call(); }
        template <class V> static void Invoke(Callback<V()>& read, float* values) {
            V value = read();
            std::memcpy(values, &value, sizeof value);
        }
        static void Invoke(Callback<void(float)>& step, float* values) { step(values[0]); }
        static void Invoke(Callback<void(Vector2)>& step, float* values) { step({values[0], values[1]}); }
        static void Invoke(Callback<void(Vector3)>& step, float* values) { step({values[0], values[1], values[2]}); }
        static void Invoke(Callback<void(Color)>& step, float* values) {
            step({values[0], values[1], values[2], values[3]});
        }

        alignas(16) unsigned char room[sizeof(Callback<void()>)];
        void (*call)(void* room, float* values);
        void (*destroy)(void* room);
        OwnerRef owner;
    };

    // Names an entry as long as that still has the id.
    struct Item {
        std::int64_t id;
        std::int32_t index;
    };

    struct Due : Item {
        std::int64_t at;
    };
    static bool Later(const Due& a, const Due& b) { return a.at != b.at ? a.at > b.at : a.id > b.id; }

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
    void Link(std::int32_t& first, Entry::Links Entry::*links, std::int32_t index) {
        entries[index].*links = {first, -1};
        if (first >= 0) (entries[first].*links).previous = index;
        first = index;
    }
    void Unlink(std::int32_t& first, Entry::Links Entry::*links, std::int32_t index) {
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
        entry.due = Entry::Never;
        MakeRoom(incoming, Gone());
        incoming.push_back({entry.id, index});
    }

    void Push(std::int32_t index) {
        Entry& entry = entries[index];
        entry.due = entry.NextDue();
        if (entry.due == Entry::Never) return;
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
    void Run(std::int32_t callback, float* values = nullptr);
    void RunLast(std::int32_t callback);

    // Reads where a tween starts from.
    void Start(std::int32_t index);
    void EndLeg(std::int32_t index, std::int64_t now);

    // Writes the value at a share of the way, from 0 to 1.
    void Write(Entry& entry, float t);

    // Writes the present values of all tweens that are under way, and removes those that are gone from the list.
    void WriteRunning(std::int64_t now);
};
}
