#pragma once
#include "engine/scene/component.h"

namespace engine {

// A handle to something pooled. It means the present use of its object and reads as none once a pool has taken it back,
// though the object lives on.
template <class T> class SpawnRef {
public:
    SpawnRef() = default;
    SpawnRef(std::nullptr_t) {}
    SpawnRef(Ref<T> target) : _target(target), _spawn(target ? Number(*target) : 0) {}
    SpawnRef(T* target) : SpawnRef(Ref<T>(target)) {}
    SpawnRef(T& target) : SpawnRef(&target) {}

    T* Get() const {
        T* target = _target.Get();
        return target && Number(*target) == _spawn ? target : nullptr;
    }
    explicit operator bool() const { return Get(); }

    // Throws when the handle reads as none.
    T* operator->() const { return Get() ? _target.Get() : Ref<T>().operator->(); }
    T& operator*() const { return *operator->(); }
    template <class U>
    requires std::is_convertible_v<T*, U*>
    operator Ref<U>() const { return Get() ? Ref<U>(_target) : Ref<U>(); }
    bool operator==(const SpawnRef& other) const { return _target == other._target && _spawn == other._spawn; }
    bool operator==(std::nullptr_t) const { return !Get(); }

private:
    friend struct std::hash<SpawnRef>;
    static std::uint32_t Number(const T& target) {
        if constexpr (std::is_same_v<T, SceneObject>)
            return target.SpawnNumber();
        else
            return target.Object().SpawnNumber();
    }

    Ref<T> _target;
    std::uint32_t _spawn = 0;
};
}

template <class T> struct std::hash<engine::SpawnRef<T>> {
    std::size_t operator()(const engine::SpawnRef<T>& ref) const {
        return std::hash<engine::Ref<T>>()(ref._target) * 31 + ref._spawn;
    }
};
