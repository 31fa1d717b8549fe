#pragma once
#include "gs/data/errors.h"
#include "gs/data/log.h"

namespace gs::util {

// Keeps the latest so many records.
template <class T> class RingBuffer {
public:
    explicit RingBuffer(int maxSize) : _buffer(std::size_t(maxSize)) {}

    void push(T record) {
        if (_buffer.empty()) throw IndexOutOfRangeError("A ring of no size holds no record");
        _buffer[_pointer] = std::move(record);
        advance();
    }
    // as if the record that lies there were pushed again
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
    // the records stay where they lie
    void reset() {
        _pointer = 0;
        _loop = false;
    }

    // where the next push goes
    int Position() const { return int(_pointer); }
    int Size() const { return int(_buffer.size()); }
    int Count() const { return _loop ? Size() : Position(); }
    // which the next push replaces
    const T& getCurrentElement() const { return _buffer.at(_pointer); }
    const T& getLastElement() const { return _buffer.at(_pointer ? _pointer - 1 : _loop ? _buffer.size() - 1 : 0); }
    // the oldest first
    std::vector<T> elements() const {
        std::vector<T> all;
        if (_loop) all.assign(_buffer.begin() + Position(), _buffer.end());
        all.insert(all.end(), _buffer.begin(), _buffer.begin() + Position());
        return all;
    }

private:
    std::vector<T> _buffer;
    std::size_t _pointer = 0;
    // it has been full since the last reset
    bool _loop = false;
};
}
