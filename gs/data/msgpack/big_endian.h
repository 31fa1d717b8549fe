/*
 * Turns runs of bytes into numbers and back: BigEndian folds up to eight bytes into one integer,
 * and Piece lays out a head byte and its number as text ready to be written.
 */
#pragma once
#include <cstdint>
#include <string_view>

// Numbers in documents: the highest byte comes first.

namespace gs::data::msgpack {

inline std::uint64_t BigEndian(const char* bytes, std::size_t width) {
    std::uint64_t number = 0;
    for (std::size_t i = 0; i < width; ++i) number = number << 8 | std::uint8_t(bytes[i]);
    return number;
}

// A byte with a number behind it.
class Piece {
public:
    explicit Piece(std::uint8_t head) : _bytes{char(head)}, _size(1) {}
    template <class T> Piece(std::uint8_t head, T number) : _bytes{char(head)}, _size(1 + sizeof(T)) {
        // Fills from the back, since the lowest byte is at hand first: 0x1234 puts 0x34 in place
        // 2, then 0x12 in place 1.
        for (std::size_t i = sizeof(T); i; --i) {
            _bytes[i] = char(number);
            number = T(std::uint64_t(number) >> 8);
        }
    }
    operator std::string_view() const { return {_bytes, _size}; }

private:
    char _bytes[9];
    std::size_t _size;
};
}
