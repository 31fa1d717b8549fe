#pragma once
#include <cstddef>
#include <cstring>
#include <new>
#include <type_traits>
#include <utility>

namespace engine {

// A move-only function with room for 96 bytes of captures. It never allocates. An empty one reads as false.
template <class Signature> class Callback;
template <class R, class... Args> class Callback<R(Args...)> {
public:
    static constexpr std::size_t Room = 96; // two functions of any standard library

    Callback() = default;
    Callback(std::nullptr_t) {}
    template <class F>
    requires(!std::is_same_v<std::remove_cvref_t<F>, Callback> &&
             std::is_invocable_r_v<R, std::remove_cvref_t<F>&, Args...>) Callback(F&& function) {
        using T = std::remove_cvref_t<F>;
        static_assert(sizeof(T) <= Room, "the captures of a callback take at most 96 bytes");
        static_assert(alignof(T) <= 16);
        // An empty std::function or a null pointer makes an empty callback.
        if constexpr (std::is_constructible_v<T, std::nullptr_t>)
            if (function == nullptr) return;
        new (_room) T(std::forward<F>(function));
        _call = [](void* self, Args... args) -> R {
            if constexpr (std::is_void_v<R>)
                (*static_cast<T*>(self))(std::forward<Args>(args)...);
            else
                return (*static_cast<T*>(self))(std::forward<Args>(args)...);
        };
        if constexpr (!std::is_trivially_copyable_v<T>)
            _move = [](void* to, void* from) {
                if (to) new (to) T(std::move(*static_cast<T*>(from)));
                static_cast<T*>(from)->~T();
            };
    }
    Callback(Callback&& other) noexcept { Take(other); }
    Callback& operator=(Callback&& other) noexcept {
        if (this == &other) return *this;
        Reset();
        Take(other);
        return *this;
    }
    ~Callback() { Reset(); }

    void Reset() {
        _call = nullptr;
        if (auto move = std::exchange(_move, nullptr)) move(nullptr, _room);
    }
    explicit operator bool() const { return _call; }
    R operator()(Args... args) { return _call(_room, std::forward<Args>(args)...); }

private:
    // Moves what the other holds into this one, which is empty.
    void Take(Callback& other) {
        _call = std::exchange(other._call, nullptr);
        _move = std::exchange(other._move, nullptr);
        if (_move)
            _move(_room, other._room);
        else if (_call)
            std::memcpy(_room, other._room, Room);
    }

    alignas(16) unsigned char _room[Room];
    R (*_call)(void*, Args...) = nullptr;

    // Moves the function to another room and destroys it here; without a `to` it only destroys it. Null for plain data.
    void (*_move)(void* to, void* from) = nullptr;
};
}
