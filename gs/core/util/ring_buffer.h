#pragma once
#include "gs/data/errors.h"
#include "gs/data/log.h"

namespace gs::util {

// Keeps the latest records, up to a fixed number.
template <class T> class RingBuffer {
public:
    explicit RingBuffer(int maxSize) : _buffer(std::size_t(maxSize)) {}

    void push(T record) {
        if (_buffer.empty()) throw IndexOutOfRangeError("A ring of no size holds no record");
        _buffer[_pointer] = std::move(record);
        advance();
    }

    // Moves on as if the record at the next place were pushed again.
    void advance() {
        if (++_pointer < _buffer.size()) return;
        _pointer = 0;
        _loop = true;
    }

    void init(const std::vector<T>& values) {
        if (values.size() > _buffer.size())
            LoggerFactory::GetLogger("gs.util.RingBuffer")
                .Warn("Initialized RingBuffer with smaller size than initial values, it will loop.");
        for (const T& value : values) push(value);
    }

    // Starts again at the first place. The records themselves stay in memory.
    void reset() {
        _pointer = 0;
        _loop = false;
    }

    // The place that the next push fills.
    int Position() const { return int(_pointer); }

    int Size() const { return int(_buffer.size()); }
    int Count() const { return _loop ? Size() : Position(); }

    // The record that the next push replaces.
    const T& getCurrentElement() const { return _buffer.at(_pointer); }

    const T& getLastElement() const {
        if (_pointer) return _buffer.at(_pointer - 1);
        return _buffer.at(_loop ? _buffer.size() - 1 : 0);
    }

    // All records, the oldest first.
    std::vector<T> elements() const {
        std::vector<T> all;
        if (_loop) all.assign(_buffer.begin() + Position(), _buffer.end());
        all.insert(all.end(), _buffer.begin(), _buffer.begin() + Position());
        return all;
    }

private:
    std::vector<T> _buffer;
    std::size_t _pointer = 0;

    // Whether the buffer has been full since the last reset.
    bool _loop = false;
};
}
