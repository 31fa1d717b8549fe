#pragma once
#include <array>
#include <cstddef>
#include <cstdint>

namespace gs::data::msgpack {

// Keeps the containers that are open, from the outermost to the innermost, and how many values each of them still
// expects. The keys and values of a map are counted one by one.
class ContainerStack {
public:
    enum class Type : std::uint8_t { None, Array, Map };

    // The top level takes one of these places.
    static constexpr std::size_t MaxStackSize = 128;

    // The verb is "read" or "write". It is used in messages.
    explicit ContainerStack(const char* verb) : _verb(verb) {}

    // Opens a container and counts it as a value of the one around it. The 128th container inside each other is an
    // IndexOutOfRangeError, and nothing has changed then.
    void OpenArray(std::size_t elements) { Open(Type::Array, std::int64_t(elements)); }
    void OpenMap(std::size_t pairs) { Open(Type::Map, 2 * std::int64_t(pairs)); }
    void Pop() { --_top; }
    void Clear() { _top = 0; }

    void ReduceCount() { --_levels[_top].left; }

    // Lets a value that was counted be read again.
    void IncreaseCount() { ++_levels[_top].left; }

    // Raises an error if the innermost container already has all its values.
    void CheckCount() const {
        if (_top && _levels[_top].left < 1) RefuseMore();
    }

    // Raises an error if the innermost container is of another type. With the check, it must also have all its values.
    void CheckEnd(Type type, bool check, bool tellsCount = false) const;

    // How many containers are open.
    std::size_t Depth() const { return _top; }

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

    // Levels above the top are left over from containers that have ended.
    std::array<Level, MaxStackSize> _levels;

    const char* _verb;
};
}
