#pragma once
#include <cstring>
#include <iosfwd>
#include <memory>
#include <string>
#include <string_view>

namespace gs::data::msgpack {

// Receives the bytes of a packer. Each number and each header arrives in one piece, and a text in another one after its
// header.
class Output {
public:
    Output() = default;
    Output(const Output&) = delete;
    virtual ~Output() = default;

    void Write(std::string_view bytes) {
        if (std::size_t(_end - _at) < bytes.size()) return Put(bytes);
        std::memcpy(_at, bytes.data(), bytes.size());
        _at += bytes.size();
    }
    virtual void Flush() {}
    virtual void Close() {}

protected:
    // Takes bytes that don't fit between _at and _end. An output without that room gets every byte here.
    virtual void Put(std::string_view bytes) = 0;

    char* _at = nullptr;
    char* _end = nullptr;
};

// Passes every piece on to a stream at once. For many small values use a stream with a buffer, or write to memory
// first.
class StreamOutput : public Output {
public:
    explicit StreamOutput(std::ostream& stream) : _stream(stream) {}
    void Flush() override;

    // Closes the stream if it is a file.
    void Close() override;

protected:
    void Put(std::string_view bytes) override;
    std::ostream& _stream;
};

// Keeps the bytes in memory.
class BufferOutput : public Output {
public:
    std::string_view Bytes() const { return {_bytes.get(), std::size_t(_at - _bytes.get())}; }

    // Forgets the bytes but keeps the memory for the next ones.
    void Clear() { _at = _bytes.get(); }

protected:
    void Put(std::string_view bytes) override;

private:
    std::unique_ptr<char[]> _bytes;
};

// Appends the bytes to a text, which must outlive it.
class StringOutput : public Output {
public:
    explicit StringOutput(std::string& to) : _to(to) {}

protected:
    void Put(std::string_view bytes) override { _to += bytes; }

private:
    std::string& _to;
};
}
