#pragma once
#include <cstdint>
#include <iosfwd>
#include <string_view>
#include <vector>

namespace gs::data::msgpack {

// Gives an unpacker its bytes. It first looks at them, and takes them when it accepts the value.
class Input {
public:
    Input() = default;
    Input(const Input&) = delete;
    virtual ~Input() = default;

    // Looks at the next bytes without taking them. Too few bytes left are an EndOfStreamError.
    const char* Peek(std::size_t count) { return std::size_t(_end - _at) >= count ? _at : Fetch(count); }

    // Takes bytes that were looked at. They stay in place until the next look.
    void Advance(std::size_t count) {
        _at += count;
        _readByteCount += count;
    }

    // Whether bytes that were looked at are never moved or overwritten later.
    bool Stays() const { return _stays; }

    // How many bytes are left. If that is not known without reading, the answer is the largest number.
    virtual std::size_t Rest() const { return SIZE_MAX; }

    std::size_t GetReadByteCount() const { return _readByteCount; }
    void ResetReadByteCount() { _readByteCount = 0; }

    virtual bool CanSeek() const = 0;

    // The position of the next byte to be taken. An input that can't tell it raises a NotSupportedError.
    virtual std::int64_t GetPosition() const = 0;
    virtual void SetPosition(std::int64_t position) = 0;
    virtual void Close() {}

protected:
    // Provides at least so many bytes from _at on.
    virtual const char* Fetch(std::size_t count) = 0;

    const char* _at = nullptr;
    const char* _end = nullptr;
    std::size_t _readByteCount = 0;
    bool _stays = false;
};

// Reads from a stream, and takes no byte more than the values need.
class StreamInput : public Input {
public:
    explicit StreamInput(std::istream& stream) : _stream(stream) {}
    bool CanSeek() const override;
    std::int64_t GetPosition() const override;
    void SetPosition(std::int64_t position) override;

    // Closes the stream if it is a file.
    void Close() override;

protected:
    const char* Fetch(std::size_t count) override;

private:
    std::istream& _stream;
    std::vector<char> _seen;
};

// Reads bytes that lie in memory and stay there.
class BufferInput : public Input {
public:
    explicit BufferInput(std::string_view bytes) : _bytes(bytes) {
        _at = bytes.data();
        _end = _at + bytes.size();
        _stays = true;
    }
    std::size_t Rest() const override { return std::size_t(_end - _at); }
    std::size_t GetSize() const { return _bytes.size(); }
    void Clear() { SetPosition(0); }
    bool CanSeek() const override { return true; }
    std::int64_t GetPosition() const override { return _at - _bytes.data(); }
    void SetPosition(std::int64_t position) override;

protected:
    const char* Fetch(std::size_t count) override;

private:
    std::string_view _bytes;
};
}
