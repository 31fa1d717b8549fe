#pragma once
#include "gs/data/msgpack/container_stack.h"
#include "gs/data/msgpack/input.h"
#include "gs/data/value.h"
#include <bit>
#include <memory>

namespace gs::data::msgpack {

template <class T> class AbstractTemplate;
class TemplateRegistry;
class Unconverter;

// What kind of value comes next. An Integer fits a ReadInt and a Long a ReadLong; a ULong may need a ReadULong.
enum class ValueType : std::uint8_t { Nil, Boolean, Integer, Float, Array, Map, Raw, Long, ULong };

// Reads the values of a document one by one, each as the type that the caller asks for. A container's header gives its
// count; its elements follow:
//     for (std::size_t left = unpacker.ReadArrayBegin(); left; left--) sum += unpacker.ReadInt();
//     unpacker.ReadArrayEnd();
// A read that fails leaves the value unread, so it can be read in another way. There are two exceptions: a number too
// large for ReadByte, ReadShort and the like is gone, and so is a byte that begins no value. Skip and the ends of
// containers stop at the value that failed.
//
// Reading can raise a MessagePackException, a SizeLimitException and an EndOfStreamError. A byte that begins no value
// is an IOError, and the 128th container inside each other is an IndexOutOfRangeError.
class Unpacker {
public:
    explicit Unpacker(std::unique_ptr<Input> input, std::shared_ptr<TemplateRegistry> registry = nullptr);
    explicit Unpacker(std::istream& stream, std::shared_ptr<TemplateRegistry> registry = nullptr);

    // Reads the bytes where they are. They must stay there as long as the unpacker is used.
    explicit Unpacker(std::string_view bytes, std::shared_ptr<TemplateRegistry> registry = nullptr);

    ~Unpacker();

    ValueType GetNextType() {
        const Head& head = Heads[std::uint8_t(*_input->Peek(1))];
        if (head.form == Item::Invalid) RefuseNext();
        return head.type;
    }

    void ReadNil();

    // Takes a nil and answers true. Anything else stays unread.
    bool TryReadNil();

    // Like TryReadNil, but the end of a container counts as a nil.
    bool TrySkipNil();

    bool ReadBoolean();
    std::int8_t ReadByte() { return Narrow<std::int8_t>(ReadInt(), "sbyte"); }
    std::uint8_t ReadUByte() { return Narrow<std::uint8_t>(ReadUInt(), "byte"); }
    std::int16_t ReadShort() { return Narrow<std::int16_t>(ReadInt(), "short"); }
    std::uint16_t ReadUShort() { return Narrow<std::uint16_t>(ReadUInt(), "ushort"); }

    // A number written as an unsigned one of 32 bits keeps its bits, so it may come out negative.
    std::int32_t ReadInt() { return std::int32_t(ReadWhole("int", INT32_MIN, INT32_MAX, INT32_MAX)); }

    // A negative number keeps its bits, so it comes out large.
    std::uint32_t ReadUInt() { return std::uint32_t(ReadWhole("uint", INT32_MIN, INT32_MAX, UINT32_MAX)); }

    std::int64_t ReadLong() { return ReadWhole("long", INT64_MIN, INT64_MAX, UINT64_MAX); }
    std::uint64_t ReadULong() { return std::uint64_t(ReadWhole("ulong", INT64_MIN, INT64_MAX, UINT64_MAX)); }
    float ReadFloat();
    double ReadDouble();
    std::string ReadByteArray() { return std::string(ReadRaw("byte[]", false)); }
    std::string ReadString() { return std::string(ReadText()); }

    // Reads a string without copying it. The answer is valid until the next read.
    std::string_view ReadText() { return ReadRaw("string", true); }

    // Reads a string that stays valid during later reads. It is copied into the room only if they would overwrite it.
    std::string_view ReadText(std::string& room) {
        std::string_view text = ReadText();
        if (_input->Stays()) return text;
        room = text;
        return room;
    }

    // Skips one value with all that is in it.
    void Skip();

    std::size_t ReadArrayBegin() { return ReadBegin(Item::Array, "array"); }

    // Answers the number of pairs, not of keys and values.
    std::size_t ReadMapBegin() { return ReadBegin(Item::Map, "map"); }

    // Ends a container and skips the elements that were not read. With the check, such elements are a
    // MessagePackException instead.
    void ReadArrayEnd(bool check = false) { End(ContainerStack::Type::Array, check); }
    void ReadMapEnd(bool check = false) { End(ContainerStack::Type::Map, check); }

    // For how many of the announced elements to make room at first. The rest of the input may hold far fewer, so
    // containers grow while they are read.
    std::size_t RoomFor(std::size_t announced) const;

    // Reads a value with the template. A nil gives an empty T. The template may fill `to` and answer it.
    template <class T> T Read(const AbstractTemplate<T>& with, const std::type_identity_t<T>& to = T()) {
        return TryReadNil() ? T() : with.Read(*this, to, false);
    }

    // Reads a value with the template for the type of `to`.
    Value Read(const Value& to);

    // Reads one value of any kind as a data tree. Unlike the templates for trees, it makes texts of all bytes, with U+FFFD
    // for what is no UTF-8, and keeps floats of 32 bits.
    Value ReadValue();
    void ReadValue(Unconverter& builder);

    // Lengths and counts in the document must be smaller than these limits.
    void SetRawSizeLimit(std::int32_t limit) { _rawSizeLimit = std::max(limit, 32); }
    std::size_t GetRawSizeLimit() const { return std::size_t(_rawSizeLimit); }
    void SetArraySizeLimit(std::int32_t limit) { _arraySizeLimit = std::max(limit, 16); }
    std::size_t GetArraySizeLimit() const { return std::size_t(_arraySizeLimit); }
    static constexpr std::int32_t DefaultArraySizeLimit = 4 << 20;
    void SetMapSizeLimit(std::int32_t limit) { _mapSizeLimit = std::max(limit, 16); }

    std::size_t GetReadByteCount() const { return _input->GetReadByteCount(); }
    void ResetReadByteCount() { _input->ResetReadByteCount(); }

    // Returns to the top level, also after a failure.
    void Reset() { _stack.Clear(); }

    void Close() { _input->Close(); }

protected:
    // One value as it stands in the document. For a container this is only its header.
    struct Item {
        enum Form : std::uint8_t {
            Invalid,
            Nil,
            Boolean,
            SByte,
            Short,
            Int,
            Long,
            Byte,
            UShort,
            UInt,
            ULong,
            Float,
            Double,
            Text,
            Array,
            Map
        };
        Form form;

        // The size in bytes, including the type byte.
        std::size_t size;

        // The number. For other forms it holds the boolean, the count of the container, the length of the text or the
        // bits of the double.
        std::int64_t whole = 0;

        // The characters of a text.
        const char* bytes = nullptr;

        bool IsWhole() const { return form >= SByte && form <= ULong; }

        // The value of a Float or a Double. Both are kept as a double.
        double Real() const { return std::bit_cast<double>(whole); }

        std::string_view Raw() const { return {bytes, std::size_t(whole)}; }
    };

    // What a type byte says about the value.
    struct Head {
        Item::Form form;

        // How many bytes the number or length behind the type byte takes.
        std::uint8_t width;

        ValueType type;
    };
    static const std::array<Head, 256> Heads;

    // Looks at the next value, which stays unread until it is taken.
    Item Next() const {
        std::uint8_t head = PeekHead();
        if (head < 0x80) return {Item::Int, 1, head};
        if (head >= 0xE0) return {Item::SByte, 1, std::int8_t(head)};
        if (head >= 0xC0) return NextLong(head);
        if (head >= 0xA0) return TextItem(1, head & 0x1F);
        return {head < 0x90 ? Item::Map : Item::Array, 1, head & 0x0F};
    }

    void Take(const Item& item);

    // Refuses what is not UTF-8.
    static void CheckText(std::string_view text);

    // Takes one value with all that is in it. `see` is called with each item before it is taken, and `end` with the type
    // of each container that ends.
    template <class See, class End> void TakeValue(See see, End end) {
        std::size_t outside = _stack.Depth();
        do {
            if (_stack.Depth() > outside && _stack.TopCount() <= 0) {
                end(_stack.TopType());
                _stack.Pop();
            } else {
                Item item = Next();
                see(item);
                Take(item);
            }
        } while (_stack.Depth() > outside);
    }

    std::unique_ptr<Input> _input;
    ContainerStack _stack{"read"};

private:
    // Looks at a value that has more than the type byte.
    Item NextLong(std::uint8_t head) const;

    Item TextItem(std::size_t header, std::size_t length) const {
        return {Item::Text, header + length, std::int64_t(length), _input->Peek(header + length) + header};
    }
    std::uint8_t PeekHead() const {
        _stack.CheckCount();
        return std::uint8_t(*_input->Peek(1));
    }
    [[noreturn]] void RefuseNext();
    std::size_t Checked(std::uint64_t length, std::uint8_t width, std::int32_t limit, const char* what) const;
    std::int64_t ReadWhole(const char* expected, std::int64_t leastLong, std::int64_t mostLong,
                           std::uint64_t mostULong);
    std::string_view ReadRaw(const char* expected, bool isText);
    std::size_t ReadBegin(Item::Form form, const char* expected);
    template <class T, class Wide> static T Narrow(Wide value, const char* name);
    void End(ContainerStack::Type type, bool check);
    static void Accept(const Item& item, Unconverter& builder);

    std::shared_ptr<TemplateRegistry> _registry;
    std::int32_t _rawSizeLimit = 128 << 20;
    std::int32_t _arraySizeLimit = DefaultArraySizeLimit;
    std::int32_t _mapSizeLimit = 2 << 20;
};

// Reads from memory and can start again at the first byte.
class BufferUnpacker : public Unpacker {
public:
    explicit BufferUnpacker(std::string_view bytes, std::shared_ptr<TemplateRegistry> registry = nullptr)
        : Unpacker(bytes, std::move(registry)) {}
    std::size_t GetBufferSize() const { return static_cast<BufferInput&>(*_input).GetSize(); }
    void Clear() {
        static_cast<BufferInput&>(*_input).Clear();
        Reset();
    }
};
}
