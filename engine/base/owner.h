#pragma once
#include <atomic>
#include <cstddef>
#include <cstdint>
#include <functional>
#include <type_traits>

// Handles and owners: how the engine knows whether something still exists.

namespace engine {

// What a handle remembers of its target: a slot and the use of that slot. Plain data.
struct Life {
    std::uint32_t slot = 0, use = 0;
    bool operator==(const Life&) const = default;
    bool Alive() const;
};

// One slot per owner that somebody refers to. The scheduler and the routines hang their lists here, so that ending an
// owner costs only what it owns.
struct LifeSlot {
    std::atomic<std::uint32_t> use = 1;

    // The first entry of each list, or -1.
    std::int32_t calls = -1, groupCalls = -1, timers = -1, routines = -1;

    // The object that a component is part of.
    Life group;

    // The owner goes at the end of the frame. Its routines take no more steps.
    bool doomed = false;

    // The owner is an inactive object. No routine starts for it or its components.
    bool hidden = false;
};

// All slots, in chunks, so that addresses never move. Handles outlive a reset, and so does this table.
struct LifeTable {
    static constexpr std::uint32_t ChunkBits = 12;
    static LifeSlot* chunks[1 << 14];
    static LifeSlot& At(std::uint32_t slot) { return chunks[slot >> ChunkBits][slot & ((1u << ChunkBits) - 1)]; }

    // Gives an owner its slot, unless it has one already.
    static Life Make(std::atomic<Life>& life);

    // Ends the owner's life, and with it all timers, tweens and routines that belong to it.
    static void End(Life life);
};
inline bool Life::Alive() const { return slot && LifeTable::At(slot).use.load(std::memory_order_relaxed) == use; }

// Anything that timers, routines, handlers and loads can belong to. They end with it, silently.
// An owner that nobody ever refers to costs 8 bytes and no time.
class Owner {
public:
    Owner() = default;

    // A copy is an owner of its own that owns nothing yet.
    Owner(const Owner&) {}
    Owner& operator=(const Owner&) { return *this; }
    ~Owner() { EndLife(); }
    Life GetLife() const {
        Life life = _life.load(std::memory_order_acquire);
        return life.slot ? life : LifeTable::Make(_life);
    }

protected:
    // Makes this part of a group: a component's tweens are also its object's.
    void Join(const Owner& group) { LifeTable::At(GetLife().slot).group = group.GetLife(); }

    // Ends its life for good, even where its memory stays.
    void EndLife() {
        Life life = _life.load(std::memory_order_relaxed);
        if (life.slot)
            LifeTable::End(life);
        else
            _life.store({0, Ended}, std::memory_order_relaxed);
    }

private:
    friend struct LifeTable;

    // The use of an owner that ended before anybody referred to it.
    static constexpr std::uint32_t Ended = 1;
    mutable std::atomic<Life> _life{};
};

// Throws what a call through a none throws.
[[noreturn]] void ThrowNone(const char* function);

// "Belongs to nobody", said expressly.
inline constexpr struct NobodyTag {
} Nobody;

// A handle that reads as none once its target is gone. Copies stay equal for ever. Calling through a none throws.
template <class T> class Ref {
public:
    Ref() = default;
    Ref(std::nullptr_t) {}
    Ref(T* target) : _target(target), _life(target ? target->GetLife() : Life{}) {}
    Ref(T& target) : Ref(&target) {}

    // For the engine: refers to an interface of an object with that life.
    Ref(T* target, Life life) : _target(target), _life(life) {}
    template <class U>
    requires(!std::is_same_v<T, U> && std::is_convertible_v<U*, T*>) Ref(const Ref<U>& other)
        : _target(other.Raw()), _life(other.GetLife()) {}

    T* Get() const { return _life.Alive() ? _target : nullptr; }
    explicit operator bool() const { return _life.Alive(); }
    T* operator->() const {
        if (!_life.Alive()) [[unlikely]]
            ThrowNone(__PRETTY_FUNCTION__);
        return _target;
    }
    T& operator*() const { return *operator->(); }
    bool operator==(const Ref& other) const { return _life == other._life; }
    bool operator==(std::nullptr_t) const { return !_life.Alive(); }
    bool operator==(const T* other) const { return Get() == other; }

    // For the engine: the target, which may be gone.
    T* Raw() const { return _target; }
    Life GetLife() const { return _life; }

private:
    T* _target = nullptr;
    Life _life;
};

// Whom a callback belongs to: an owner, a handle to one, or Nobody.
struct OwnerRef {
    Life life;
    bool nobody = false;
    OwnerRef(const Owner* owner) {
        if (owner) life = owner->GetLife();
    }
    OwnerRef(const Owner& owner) : life(owner.GetLife()) {}
    OwnerRef(NobodyTag) : nobody(true) {}
    template <class T> OwnerRef(const Ref<T>& owner) : life(owner.GetLife()) {}
    bool Alive() const { return nobody || life.Alive(); }
};
}

template <class T> struct std::hash<engine::Ref<T>> {
    std::size_t operator()(const engine::Ref<T>& ref) const {
        return std::size_t(std::uint64_t(ref.GetLife().use) << 32 ^ ref.GetLife().slot);
    }
};
