#pragma once
#include <array>
#include <cstddef>
#include <cstdint>

namespace gs::data::msgpack {

// The containers that are open, from the outermost in, with the number of values that each still expects. A map's keys and values count one by one.
class ContainerStack {
public:
    enum class Type : std::uint8_t { None, Array, Map };
    static constexpr std::size_t MaxStackSize = 128; // the top level takes one

    explicit ContainerStack(const char* verb) : _verb(verb) {} // "read" or "write", for messages

    // Counts the container itself in the one around it. The 128th is an IndexOutOfRangeError, and nothing has changed.
    void OpenArray(std::size_t elements) { Open(Type::Array, std::int64_t(elements)); }
    void OpenMap(std::size_t pairs) { Open(Type::Map, 2 * std::int64_t(pairs)); }
    void Pop() { --_top; }
    void Clear() { _top = 0; }

    void ReduceCount() { --_levels[_top].left; }
    void CheckCount() const { // fails when the innermost container has all its values
        if (_top && _levels[_top].left < 1) RefuseMore();
    }

    std::size_t Depth() const { return _top; } // 0 outside any container
    std::int64_t TopCount() const { return _levels[_top].left; }
    Type TopType() const { return _levels[_top].type; }

protected:
    struct Level {
        Type type = Type::None;
        std::int64_t left = 0;
    };
    void Open(Type type, std::int64_t values);
    [[noreturn]] void RefuseMore() const;

    std::size_t _top = 0;
    std::array<Level, MaxStackSize> _levels; // what lies above the top is stale
    const char* _verb;
};
}
