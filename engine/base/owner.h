#pragma once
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

// One slot per living owner. The scheduler and the routines hang their lists here, so that ending an owner costs only what it owns.
struct LifeSlot {
    std::uint32_t use = 1;
    std::int32_t calls = -1, routines = -1;
    bool doomed = false; // goes at the end of the frame: its routines take no more steps. Cleared when the slot is used anew
};

// In chunks, so that addresses never move.
struct LifeTable {
    static constexpr std::uint32_t ChunkBits = 12;
    static LifeSlot* chunks[1 << 14];
    static LifeSlot& At(std::uint32_t slot) { return chunks[slot >> ChunkBits][slot & ((1u << ChunkBits) - 1)]; }
    static Life Make();
    static void End(Life life); // also ends all timers, tweens and routines that belong to it
};
inline bool Life::Alive() const { return slot && LifeTable::At(slot).use == use; }

// Anything that timers, routines, handlers and loads can belong to. They end with it, silently.
class Owner {
public:
    Owner() : _life(LifeTable::Make()) {}
    Owner(const Owner&) : Owner() {} // a copy owns nothing yet
    Owner& operator=(const Owner&) { return *this; }
    ~Owner() { EndLife(); }
    Life GetLife() const { return _life; }
    Life Group() const { return _group.slot ? _group : _life; } // a component's calls are also its object's

protected:
    void Join(const Owner& group) { _group = group._life; }
    void EndLife() {
        if (_life.slot) LifeTable::End(_life);
        _life = {};
    }

private:
    Life _life, _group;
};

[[noreturn]] void ThrowNone(const char* type);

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
    Ref(T* target, Life life) : _target(target), _life(life) {} // for the engine: an interface of an object with that life
    template <class U>
    requires(!std::is_same_v<T, U> && std::is_convertible_v<U*, T*>) Ref(const Ref<U>& other) : _target(other.Raw()), _life(other.GetLife()) {}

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

    T* Raw() const { return _target; } // for the engine: may be gone
    Life GetLife() const { return _life; }

private:
    T* _target = nullptr;
    Life _life;
};

// Whom a callback belongs to: an owner, a handle to one, or Nobody.
struct OwnerRef {
    Life life, group;
    bool nobody = false;
    OwnerRef(const Owner* owner) {
        if (owner) life = owner->GetLife(), group = owner->Group();
    }
    OwnerRef(const Owner& owner) : OwnerRef(&owner) {}
    OwnerRef(NobodyTag) : nobody(true) {}
    template <class T> OwnerRef(const Ref<T>& owner) : OwnerRef(static_cast<const Owner*>(owner.Get())) {}
    bool Alive() const { return nobody || life.Alive(); }
};
}

template <class T> struct std::hash<engine::Ref<T>> {
    std::size_t operator()(const engine::Ref<T>& ref) const { return (std::size_t(ref.GetLife().use) << 32) ^ ref.GetLife().slot; }
};
