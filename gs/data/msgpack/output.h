#pragma once
#include <iosfwd>
#include <string>
#include <string_view>

namespace gs::data::msgpack {

// Takes the bytes of a packer: each number and header in one piece, each text in one more.
class Output {
public:
    virtual ~Output() = default;
    virtual void Write(std::string_view bytes) = 0;
    virtual void Flush() {}
    virtual void Close() {}
};

// Hands every piece on to a stream. It does not buffer: for many small values give it a buffered stream, or write to memory first.
class StreamOutput : public Output {
public:
    explicit StreamOutput(std::ostream& stream) : _stream(stream) {}
    void Write(std::string_view bytes) override;
    void Flush() override;
    void Close() override; // closes a file

protected:
    std::ostream& _stream;
};

class BufferOutput : public Output {
public:
    void Write(std::string_view bytes) override { Bytes.append(bytes); }
    std::string Bytes;
};
}
