#pragma once
#include <cstdint>
#include <memory>
#include <new>
#include <utility>
#include <vector>

namespace engine {

// Numbered places whose contents never move, so that what runs in one may add others. Places are reused; room that was
// never used costs no memory.
template <class T> class Slots {
public:
    Slots() = default;
    Slots(const Slots&) = delete;

    template <class... A> std::int32_t Make(A&&... arguments) {
        std::int32_t index = _free;
        if (index < 0) {
            Reserve(_used + 1);
            index = _used;
            _used++;
        } else {
            _free = *static_cast<std::int32_t*>(Place(index));
        }
        new (Place(index)) T(std::forward<A>(arguments)...);
        return index;
    }

    void Drop(std::int32_t index) {
        (*this)[index].~T();
        new (Place(index)) std::int32_t(_free);
        _free = index;
    }
    T& operator[](std::int32_t index) { return *static_cast<T*>(Place(index)); }

    void Reserve(std::int32_t count) {
        while (std::int32_t(_chunks.size()) * Size < count)
            _chunks.push_back(std::make_unique_for_overwrite<Room[]>(Size));
    }

private:
    static constexpr std::int32_t Size = 256;
    struct Room {
        alignas(T) unsigned char bytes[sizeof(T)];
    };
    void* Place(std::int32_t index) { return _chunks[std::uint32_t(index) / Size][std::uint32_t(index) % Size].bytes; }
    std::vector<std::unique_ptr<Room[]>> _chunks;

    // The place to use next, or -1. Every free place holds the number of another.
    std::int32_t _free = -1;

    // How many places have ever been used.
    std::int32_t _used = 0;
};
}
