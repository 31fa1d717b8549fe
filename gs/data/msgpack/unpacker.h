#pragma once
#include "gs/data/msgpack/container_stack.h"
#include "gs/data/msgpack/input.h"
#include "gs/data/value.h"
#include <memory>

namespace gs::data::msgpack {

template <class T> class AbstractTemplate;
class TemplateRegistry;

// What comes next. Integer fits a ReadInt, Long a ReadLong, ULong may need a ReadULong.
enum class ValueType : std::uint8_t { Nil, Boolean, Integer, Float, Array, Map, Raw, Long, ULong };

// Reads the values of a document one by one, each as the type that the caller asks for. A container's header gives its count; its elements follow:
//     for (std::size_t left = unpacker.ReadArrayBegin(); left; left--) sum += unpacker.ReadInt();
//     unpacker.ReadArrayEnd();
// Whatever fails leaves the value unread, so it can be read in another way. Only a number too large for ReadByte, ReadShort and the like is gone.
// Raised are MessagePackException, SizeLimitException, EndOfStreamError, IOError for a byte that begins no value, and IndexOutOfRangeError
// for the 128th container inside each other.
class Unpacker {
public:
    explicit Unpacker(std::unique_ptr<Input> input, std::shared_ptr<TemplateRegistry> registry = nullptr);
    explicit Unpacker(std::istream& stream, std::shared_ptr<TemplateRegistry> registry = nullptr);
    explicit Unpacker(std::string_view bytes, std::shared_ptr<TemplateRegistry> registry = nullptr); // they must stay in place
    ~Unpacker();

    ValueType GetNextType();

    void ReadNil();
    bool TryReadNil(); // takes a nil, leaves anything else
    bool TrySkipNil(); // the same; the end of a container counts as a nil
    bool ReadBoolean();
    std::int8_t ReadByte();
    std::uint8_t ReadUByte();
    std::int16_t ReadShort();
    std::uint16_t ReadUShort();
    std::int32_t ReadInt();
    std::uint32_t ReadUInt();
    std::int64_t ReadLong();
    std::uint64_t ReadULong();
    float ReadFloat();
    double ReadDouble();
    std::string ReadByteArray();
    std::string ReadString() { return std::string(ReadText()); }
    std::string_view ReadText(); // a string without a copy, valid until the next read
    void Skip();                 // one value with all that is in it

    std::size_t ReadArrayBegin();
    std::size_t ReadMapBegin();            // the number of pairs
    void ReadArrayEnd(bool check = false); // skips what is left; with the check, anything left is a MessagePackException
    void ReadMapEnd(bool check = false);
    // How many of the elements just announced to make room for. The rest of the input may hold far fewer, so containers grow while they are read.
    std::size_t RoomFor(std::size_t announced) const;

    // A nil gives none; anything else is read by the template. It may fill `to` and answer it.
    template <class T> T Read(const AbstractTemplate<T>& with, const std::type_identity_t<T>& to = T()) {
        return TryReadNil() ? T() : with.Read(*this, to, false);
    }
    Value Read(const Value& to); // by the template for the type of `to`

    void SetRawSizeLimit(std::int32_t limit) { _rawSizeLimit = std::max(limit, 32); } // lengths and counts must stay below the limits
    void SetArraySizeLimit(std::int32_t limit) { _arraySizeLimit = std::max(limit, 16); }
    void SetMapSizeLimit(std::int32_t limit) { _mapSizeLimit = std::max(limit, 16); }

    std::size_t GetReadByteCount() const { return _input->GetReadByteCount(); }
    void ResetReadByteCount() { _input->ResetReadByteCount(); }
    void Reset() { _stack.Clear(); } // back to the top level, also after a failure
    void Close() { _input->Close(); }

protected:
    // One value as it stands in the document. Containers are only their header.
    struct Item {
        enum Form : std::uint8_t { Nil, Boolean, SByte, Short, Int, Long, Byte, UShort, UInt, ULong, Float, Double, Raw, Array, Map };
        Form form;
        std::size_t size; // in bytes
        union {
            std::int64_t whole; // unsigned forms as their bits; a boolean; the count of a container
            float single;
            double real;
        };
        std::string_view raw;
    };
    Item Next(); // still unread
    void Take(const Item& item);

    std::unique_ptr<Input> _input;
    ContainerStack _stack{"read"};

private:
    template <class T> T ReadNarrow(const char* name);
    void End(ContainerStack::Type type, bool check);

    std::shared_ptr<TemplateRegistry> _registry;
    std::int32_t _rawSizeLimit = 128 << 20;
    std::int32_t _arraySizeLimit = 4 << 20;
    std::int32_t _mapSizeLimit = 2 << 20;
};

// Reads from memory and can start again.
class BufferUnpacker : public Unpacker {
public:
    explicit BufferUnpacker(std::string_view bytes, std::shared_ptr<TemplateRegistry> registry = nullptr) : Unpacker(bytes, std::move(registry)) {}
    std::size_t GetBufferSize() const { return static_cast<BufferInput&>(*_input).GetSize(); }
    void Clear() {
        static_cast<BufferInput&>(*_input).Clear();
        Reset();
    }
};
}
