#pragma once
#include "engine/base/registry.h"

// How the functions of record.h look into a value of which they know only the kind.

namespace engine::values {

// Values that are a few floats side by side, with the names of these.
struct Floats {
    const char* names[4];
    int count;

    // How many a list must give at least. The rest becomes what it is in a new value.
    int fewest;
};
inline const Floats* FloatsOf(const Kind& kind) {
    static constexpr Floats two{{"x", "y"}, 2, 2};
    static constexpr Floats three{{"x", "y", "z"}, 3, 2};
    static constexpr Floats four{{"x", "y", "z", "w"}, 4, 4};
    static constexpr Floats color{{"r", "g", "b", "a"}, 4, 3};
    static constexpr Floats rect{{"x", "y", "width", "height"}, 4, 4};
    switch (kind.group) {
    case Kind::Vector2: return &two;
    case Kind::Vector3: return &three;
    case Kind::Vector4:
    case Kind::Quaternion: return &four;
    case Kind::Color: return &color;
    case Kind::Rect: return &rect;
    default: return nullptr;
    }
}

template <class T> T& As(void* value) { return *static_cast<T*>(value); }
template <class T> const T& As(const void* value) { return *static_cast<const T*>(value); }

// A std::vector<bool>, whose elements have no address.
inline bool IsBits(const Kind& kind) { return kind.items == &kinds::BitItems; }

inline std::string_view KeyOf(const Kind& kind, const void* container, std::size_t index) {
    return kind.items->key ? kind.items->key(container, index) : std::string_view();
}
inline const void* ItemOf(const Kind& kind, const void* container, std::size_t index) {
    return kind.items->At(const_cast<void*>(container), index);
}
}
