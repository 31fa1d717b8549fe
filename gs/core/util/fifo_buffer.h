#pragma once
#include "gs/data/errors.h"
#include "gs/data/format.h"
#include <algorithm>
#include <span>
#include <vector>

namespace gs::util {

// Holds bytes up to a fixed number, and hands them out in the order in which they came.
class FIFOBuffer {
public:
    explicit FIFOBuffer(std::size_t capacity) : _circularArray(capacity) {}

    // Takes all of the bytes. More than there is room for are an ArgumentError.
    void Write(std::span<const char> bytes) {
        if (bytes.size() > Capacity() - _length)
            throw ArgumentError(data::Format("Bad write: count > free space ({0} > {1}), capacity = {2}", bytes.size(),
                                             Capacity() - _length, Capacity()));
        std::size_t toEnd = std::min(bytes.size(), Capacity() - _head);
        std::ranges::copy(bytes.first(toEnd), _circularArray.begin() + std::ptrdiff_t(_head));
        std::ranges::copy(bytes.subspan(toEnd), _circularArray.begin());
        _head = (_head + bytes.size()) % Capacity();
        _length += bytes.size();
    }

    // Fills as much of the room as it can, and answers how much that was. More room than the capacity is an ArgumentError.
    std::size_t Read(std::span<char> room) {
        if (room.size() > Capacity())
            throw ArgumentError(data::Format("Bad read: count > capacity ({0} > {1})", room.size(), Capacity()));
        std::size_t count = std::min(room.size(), _length);
        std::size_t toEnd = std::min(count, Capacity() - _tail);
        auto tail = _circularArray.begin() + std::ptrdiff_t(_tail);
        std::copy_n(tail, toEnd, room.begin());
        std::copy_n(_circularArray.begin(), count - toEnd, room.begin() + std::ptrdiff_t(toEnd));
        _tail = (_tail + count) % Capacity();
        _length -= count;
        return count;
    }

    std::size_t Length() const { return _length; }
    std::size_t Capacity() const { return _circularArray.size(); }

    void Clear() {
        _head = 0;
        _tail = 0;
        _length = 0;
    }

private:
    std::vector<char> _circularArray;

    // Where the next byte goes, and where the oldest one is.
    std::size_t _head = 0, _tail = 0;

    std::size_t _length = 0;
};
}
