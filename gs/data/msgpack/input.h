#pragma once
#include <cstdint>
#include <iosfwd>
#include <string_view>
#include <vector>

namespace gs::data::msgpack {

// Gives an unpacker its bytes: first to look at, then, when a value is accepted, to take.
class Input {
public:
    Input() = default;
    Input(const Input&) = delete;
    virtual ~Input() = default;

    // too few left: an EndOfStreamError
    const char* Peek(std::size_t count) { return std::size_t(_end - _at) >= count ? _at : Fetch(count); }
    // takes bytes that were looked at; they stay in place until the next look
    void Advance(std::size_t count) {
        _at += count;
        _readByteCount += count;
    }
    // what was looked at is never moved or overwritten
    bool Stays() const { return _stays; }
    // How many bytes are left, as far as that is known without reading; else the most.
    virtual std::size_t Rest() const { return SIZE_MAX; }

    std::size_t GetReadByteCount() const { return _readByteCount; }
    void ResetReadByteCount() { _readByteCount = 0; }

    virtual bool CanSeek() const = 0;
    // of the next byte to be taken; where that can't be told, a NotSupportedError
    virtual std::int64_t GetPosition() const = 0;
    virtual void SetPosition(std::int64_t position) = 0;
    virtual void Close() {}

protected:
    // makes at least so many bytes lie from _at on
    virtual const char* Fetch(std::size_t count) = 0;
    const char* _at = nullptr;
    const char* _end = nullptr;
    std::size_t _readByteCount = 0;
    bool _stays = false;
};

// Takes from a stream no byte more than the values need.
class StreamInput : public Input {
public:
    explicit StreamInput(std::istream& stream) : _stream(stream) {}
    bool CanSeek() const override;
    std::int64_t GetPosition() const override;
    void SetPosition(std::int64_t position) override;
    // closes a file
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
        _at = bytes.data(), _end = _at + bytes.size(), _stays = true;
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
