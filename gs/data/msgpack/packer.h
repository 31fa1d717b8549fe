#pragma once
#include "gs/data/msgpack/container_stack.h"
#include "gs/data/msgpack/output.h"
#include "gs/data/type.h"
#include <memory>

namespace gs::data::msgpack {

// Writes values one by one. A container is announced with its count, filled and ended:
//     packer.WriteMapBegin(1);
//     packer.Write("coins").Write(5);
//     packer.WriteMapEnd();
class Packer {
public:
    virtual ~Packer() = default;

    template <class T>
    requires(std::is_arithmetic_v<T> && !std::is_same_v<T, char>) Packer& Write(T value) {
        WriteNumber(StoredAs<T>(value));
        return *this;
    }
    Packer& Write(std::string_view text) {
        WriteString(text);
        return *this;
    }

    // A null pointer is written as nil.
    Packer& Write(const char* text) {
        if (text)
            WriteString(text);
        else
            WriteNil();
        return *this;
    }
    Packer& Write(std::nullptr_t) {
        WriteNil();
        return *this;
    }

    virtual void WriteNil() = 0;
    virtual void WriteBoolean(bool value) = 0;
    virtual void WriteByte(std::int8_t value) = 0;
    virtual void WriteUByte(std::uint8_t value) = 0;
    virtual void WriteShort(std::int16_t value) = 0;
    virtual void WriteUShort(std::uint16_t value) = 0;
    virtual void WriteInt(std::int32_t value) = 0;
    virtual void WriteUInt(std::uint32_t value) = 0;
    virtual void WriteLong(std::int64_t value) = 0;
    virtual void WriteULong(std::uint64_t value) = 0;
    virtual void WriteFloat(float value) = 0;
    virtual void WriteDouble(double value) = 0;

    // Writes the bytes as they are.
    virtual void WriteByteArray(std::string_view bytes) = 0;

    // Writes a text, with U+FFFD in place of whatever is not UTF-8, which readers would refuse.
    virtual void WriteString(std::string_view text) = 0;

    // Only for packers that keep values instead of writing bytes. Others write such a value through a template.
    virtual void WriteObject(const Value& value) = 0;

    virtual void WriteArrayBegin(std::size_t count) = 0;
    virtual void WriteMapBegin(std::size_t pairs) = 0;

    // Ends a container. With the check, it must have exactly the announced number of values, or a MessagePackException
    // is raised. Without it, missing values are written as nil.
    virtual void WriteArrayEnd(bool check = true) = 0;
    virtual void WriteMapEnd(bool check = true) = 0;

    virtual void Flush() {}
    virtual void Close() {}

private:
    void WriteNumber(bool value) { WriteBoolean(value); }
    void WriteNumber(std::int8_t value) { WriteByte(value); }
    void WriteNumber(std::uint8_t value) { WriteUByte(value); }
    void WriteNumber(std::int16_t value) { WriteShort(value); }
    void WriteNumber(std::uint16_t value) { WriteUShort(value); }
    void WriteNumber(std::int32_t value) { WriteInt(value); }
    void WriteNumber(std::uint32_t value) { WriteUInt(value); }
    void WriteNumber(std::int64_t value) { WriteLong(value); }
    void WriteNumber(std::uint64_t value) { WriteULong(value); }
    void WriteNumber(float value) { WriteFloat(value); }
    void WriteNumber(double value) { WriteDouble(value); }
};

// Writes the MessagePack format in its older form, without the types str, bin and ext, so texts and byte strings are
// one type. Every number takes the smallest form that holds its value.
class MessagePackPacker : public Packer {
public:
    explicit MessagePackPacker(std::unique_ptr<Output> output) : _output(std::move(output)) {}
    explicit MessagePackPacker(std::ostream& stream) : MessagePackPacker(std::make_unique<StreamOutput>(stream)) {}

    void WriteNil() override;
    void WriteBoolean(bool value) override;
    void WriteByte(std::int8_t value) override { WriteSigned(value); }
    void WriteUByte(std::uint8_t value) override { WriteUnsigned(value); }
    void WriteShort(std::int16_t value) override { WriteSigned(value); }
    void WriteUShort(std::uint16_t value) override { WriteUnsigned(value); }
    void WriteInt(std::int32_t value) override { WriteSigned(value); }
    void WriteUInt(std::uint32_t value) override { WriteUnsigned(value); }
    void WriteLong(std::int64_t value) override { WriteSigned(value); }
    void WriteULong(std::uint64_t value) override { WriteUnsigned(value); }
    void WriteFloat(float value) override;
    void WriteDouble(double value) override;
    void WriteByteArray(std::string_view bytes) override;
    void WriteString(std::string_view text) override;
    [[noreturn]] void WriteObject(const Value& value) override;

    void WriteArrayBegin(std::size_t count) override;
    void WriteMapBegin(std::size_t pairs) override;
    void WriteArrayEnd(bool check = true) override;
    void WriteMapEnd(bool check = true) override;

    void Flush() override { _output->Flush(); }
    void Close() override { _output->Close(); }

    // Returns to the top level, also after a failure. What is written stays written.
    void Reset() { _stack.Clear(); }

protected:
    std::unique_ptr<Output> _output;
    ContainerStack _stack{"write"};

private:
    void WriteSigned(std::int64_t value);
    void WriteUnsigned(std::uint64_t value);
    void End(ContainerStack::Type type, bool check);
};

// Keeps what it writes in memory.
class MessagePackBufferPacker : public MessagePackPacker {
public:
    MessagePackBufferPacker() : MessagePackPacker(std::make_unique<BufferOutput>()) {}
    std::size_t GetBufferSize() const { return Buffer().Bytes().size(); }
    std::string ToByteArray() const { return std::string(Buffer().Bytes()); }
    void Clear() {
        Reset();
        Buffer().Clear();
    }

private:
    BufferOutput& Buffer() const { return static_cast<BufferOutput&>(*_output); }
};
}
