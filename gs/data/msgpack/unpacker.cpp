#include "gs/data/msgpack/unpacker.h"
#include "gs/data/format.h"
#include "gs/data/msgpack/errors.h"
#include "gs/data/msgpack/message_pack.h"
#include "gs/data/text.h"
#include <cfloat>

namespace gs::data::msgpack {
namespace {
std::uint64_t BigEndian(const char* bytes, std::uint8_t width) {
    std::uint64_t number = 0;
    for (std::uint8_t i = 0; i < width; i++) number = number << 8 | std::uint8_t(bytes[i]);
    return number;
}

[[noreturn]] void Refuse(const char* expected, std::size_t form) {
    static constexpr const char* names[] = {
        "", "nil", "bool", "sbyte", "short", "int", "long", "byte", "ushort", "uint", "ulong", "float", "double", "byte[] or string", "array", "map"};
    throw MessagePackException(Format("Expected {0} but got {1} value", expected, names[form]));
}

[[noreturn]] void RefuseByte(std::uint8_t head) { throw IOError("Invalid sbyte: " + std::to_string(head)); }
}

constexpr std::array<Unpacker::Head, 256> Unpacker::Heads = [] {
    std::array<Head, 256> heads{};
    for (int i = 0; i < 0x80; i++) heads[i] = {Item::Int, 0};
    for (int i = 0x80; i < 0x90; i++) heads[i] = {Item::Map, 0};
    for (int i = 0x90; i < 0xA0; i++) heads[i] = {Item::Array, 0};
    for (int i = 0xA0; i < 0xC0; i++) heads[i] = {Item::Text, 0};
    for (int i = 0xE0; i < 0x100; i++) heads[i] = {Item::SByte, 0};
    heads[0xC0] = {Item::Nil, 0};
    heads[0xC2] = heads[0xC3] = {Item::Boolean, 0};
    heads[0xC4] = heads[0xD9] = {Item::Text, 1}; // newer writers tell texts from byte strings, and give them a short length
    heads[0xC5] = heads[0xDA] = {Item::Text, 2};
    heads[0xC6] = heads[0xDB] = {Item::Text, 4};
    heads[0xCA] = {Item::Float, 4};
    heads[0xCB] = {Item::Double, 8};
    heads[0xCC] = {Item::Byte, 1};
    heads[0xCD] = {Item::UShort, 2};
    heads[0xCE] = {Item::UInt, 4};
    heads[0xCF] = {Item::ULong, 8};
    heads[0xD0] = {Item::SByte, 1};
    heads[0xD1] = {Item::Short, 2};
    heads[0xD2] = {Item::Int, 4};
    heads[0xD3] = {Item::Long, 8};
    heads[0xDC] = {Item::Array, 2};
    heads[0xDD] = {Item::Array, 4};
    heads[0xDE] = {Item::Map, 2};
    heads[0xDF] = {Item::Map, 4};
    return heads;
}();

Unpacker::Unpacker(std::unique_ptr<Input> input, std::shared_ptr<TemplateRegistry> registry) : _input(std::move(input)), _registry(std::move(registry)) {}
Unpacker::Unpacker(std::istream& stream, std::shared_ptr<TemplateRegistry> registry) : Unpacker(std::make_unique<StreamInput>(stream), std::move(registry)) {}
Unpacker::Unpacker(std::string_view bytes, std::shared_ptr<TemplateRegistry> registry) : Unpacker(std::make_unique<BufferInput>(bytes), std::move(registry)) {}
Unpacker::~Unpacker() = default;

std::uint8_t Unpacker::PeekHead() {
    _stack.CheckCount();
    return std::uint8_t(*_input->Peek(1));
}

Unpacker::Item Unpacker::Next() {
    auto head = PeekHead();
    auto [form, width] = Heads[head];
    Item item{form, std::size_t(1 + width)};
    std::uint64_t bits = width ? BigEndian(_input->Peek(item.size) + 1, width) : head;
    switch (form) {
    case Item::Invalid: _input->Advance(1); RefuseByte(head);
    case Item::Nil: break;
    case Item::Boolean: item.whole = bits & 1; break;
    case Item::SByte: item.whole = std::int8_t(bits); break;
    case Item::Short: item.whole = std::int16_t(bits); break;
    case Item::Int: item.whole = std::int32_t(bits); break;
    case Item::Long:
    case Item::Byte:
    case Item::UShort:
    case Item::UInt:
    case Item::ULong:
    case Item::Double: item.whole = std::int64_t(bits); break;
    case Item::Float: item.whole = std::bit_cast<std::int64_t>(double(std::bit_cast<float>(std::uint32_t(bits)))); break;
    case Item::Array: item.whole = width ? std::int64_t(Checked(bits, width, _arraySizeLimit, "array")) : head & 0x0F; break;
    case Item::Map: item.whole = width ? std::int64_t(Checked(bits, width, _mapSizeLimit, "map")) : head & 0x0F; break;
    case Item::Text:
        item.whole = width ? std::int64_t(Checked(bits, width, _rawSizeLimit, "raw")) : head & 0x1F;
        item.size += std::size_t(item.whole);
        item.bytes = _input->Peek(item.size) + 1 + width;
        break;
    }
    return item;
}

std::size_t Unpacker::Checked(std::uint64_t length, std::uint8_t width, std::int32_t limit, const char* what) const {
    auto value = width == 4 ? std::int32_t(length) : std::int64_t(length); // 32 bits are signed: what is below zero is over every limit
    if (value < 0 || value >= limit) throw SizeLimitException(Format("Size of {0} ({1}) over limit at {2}", what, value, limit));
    return std::size_t(value);
}

void Unpacker::Take(const Item& item) {
    if (item.form == Item::Array)
        _stack.OpenArray(std::size_t(item.whole));
    else if (item.form == Item::Map)
        _stack.OpenMap(std::size_t(item.whole));
    else
        _stack.ReduceCount();
    _input->Advance(item.size);
}

ValueType Unpacker::GetNextType() {
    auto head = std::uint8_t(*_input->Peek(1));
    switch (Heads[head].form) {
    case Item::Nil: return ValueType::Nil;
    case Item::Boolean: return ValueType::Boolean;
    case Item::SByte:
    case Item::Short:
    case Item::Int:
    case Item::Byte:
    case Item::UShort: return ValueType::Integer;
    case Item::UInt:
    case Item::Long: return ValueType::Long;
    case Item::ULong: return ValueType::ULong;
    case Item::Float:
    case Item::Double: return ValueType::Float;
    case Item::Text: return ValueType::Raw;
    case Item::Array: return ValueType::Array;
    case Item::Map: return ValueType::Map;
    case Item::Invalid: break;
    }
    if (head == 0xC1) _input->Advance(1); // this one alone is gone, as it always was
    RefuseByte(head);
}

void Unpacker::ReadNil() {
    if (!TryReadNil()) throw MessagePackException("Expected nil but got not nil value");
}

bool Unpacker::TryReadNil() {
    if (PeekHead() != 0xC0) return false;
    Take({Item::Nil, 1});
    return true;
}

bool Unpacker::TrySkipNil() { return (_stack.Depth() && _stack.TopCount() <= 0) || TryReadNil(); }

bool Unpacker::ReadBoolean() {
    auto head = PeekHead();
    if (Heads[head].form != Item::Boolean) throw MessagePackException("Expected Boolean but got not bool value");
    Take({Item::Boolean, 1});
    return head & 1;
}

std::int64_t Unpacker::ReadWhole(const char* expected, std::int64_t leastLong, std::int64_t mostLong, std::uint64_t mostULong) {
    Item item = Next();
    if (!item.IsWhole()) Refuse(expected, item.form);
    if (item.form == Item::Long && (item.whole < leastLong || item.whole > mostLong)) throw MessagePackException();
    if (item.form == Item::ULong && std::uint64_t(item.whole) > mostULong) throw MessagePackException();
    Take(item);
    return item.whole;
}

template <class T, class Wide> T Unpacker::Narrow(Wide value, const char* name) {
    if (value != Wide(T(value))) throw MessagePackException(std::to_string(value) + " out of range for " + name);
    return T(value);
}
template std::int8_t Unpacker::Narrow(std::int32_t, const char*);
template std::uint8_t Unpacker::Narrow(std::uint32_t, const char*);
template std::int16_t Unpacker::Narrow(std::int32_t, const char*);
template std::uint16_t Unpacker::Narrow(std::uint32_t, const char*);

float Unpacker::ReadFloat() {
    Item item = Next();
    if (item.form == Item::Double) {
        double size = std::abs(item.Real());
        if (size > FLT_MAX || (size > 0 && size < FLT_TRUE_MIN)) throw MessagePackException("Double outside range of float");
    }
    float value = 0;
    if (item.form == Item::Float || item.form == Item::Double)
        value = float(item.Real());
    else if (item.form == Item::ULong)
        value = float(double(std::uint64_t(item.whole)));
    else if (item.IsWhole())
        value = float(item.whole);
    else
        Refuse("float", item.form);
    Take(item);
    return value;
}

double Unpacker::ReadDouble() {
    Item item = Next();
    double value = item.Real();
    if (item.form == Item::ULong)
        value = double(std::uint64_t(item.whole));
    else if (item.IsWhole())
        value = double(item.whole);
    else if (item.form != Item::Float && item.form != Item::Double)
        Refuse("double", item.form);
    Take(item);
    return value;
}

std::string_view Unpacker::ReadRaw(const char* expected, bool isText) {
    Item item = Next();
    if (item.form != Item::Text) Refuse(expected, item.form);
    std::string_view raw = item.Raw();
    if (std::size_t valid = isText ? ValidLength(raw) : raw.size(); valid < raw.size()) {
        std::string message = "Invalid UTF-8 at byte " + std::to_string(valid) + " of a string";
        throw MessagePackException(message, std::make_exception_ptr(FormatError(message)));
    }
    Take(item);
    return raw;
}

std::size_t Unpacker::ReadBegin(Item::Form form, const char* expected) {
    Item item = Next();
    if (item.form != form) Refuse(expected, item.form);
    Take(item);
    return std::size_t(item.whole);
}

std::size_t Unpacker::RoomFor(std::size_t announced) const {
    // Containers inside each other share the room, so that a hundred headers with nothing behind them can't take it a hundred times.
    return std::min({announced, _input->Rest(), 4096 / std::max<std::size_t>(1, _stack.Depth())});
}

void Unpacker::Skip() {
    std::size_t outside = _stack.Depth();
    Take(Next());
    while (_stack.Depth() > outside) {
        if (_stack.TopCount() > 0)
            Take(Next());
        else
            _stack.Pop();
    }
}

void Unpacker::End(ContainerStack::Type type, bool check) {
    bool isArray = type == ContainerStack::Type::Array;
    if (!_stack.Depth() || _stack.TopType() != type)
        throw MessagePackException(isArray ? "readArrayEnd() is called but readArrayBegin() is not called"
                                           : "readMapEnd() is called but readMapBegin() is not called");
    if (check && _stack.TopCount() > 0)
        throw MessagePackException(isArray ? "readArrayEnd(check=true) is called but the array is not end"
                                           : "readMapEnd(check=true) is called but the map is not end");
    while (_stack.TopCount() > 0) Skip();
    _stack.Pop();
}

Value Unpacker::Read(const Value& to) {
    if (TryReadNil()) return Value();
    auto& registry = _registry ? *_registry : MessagePack::Global().Registry();
    return registry.Lookup(to.GetType())->ReadUntyped(*this, to, false);
}
}
