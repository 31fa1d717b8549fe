/*
 * Decodes MessagePack values from an input, either one by one as the type the caller wants or
 * whole as a data tree. A typed read peeks the next value as an Item, checks its form and range,
 * and then hands it to Take, which updates the container stack and moves the input. Because the
 * checks come before Take, a value of the wrong form can still be read in another way. Skip and
 * ReadValue share the loop in TakeValue and differ only in the callbacks they give it.
 */
#include "gs/data/msgpack/unpacker.h"
#include "gs/data/format.h"
#include "gs/data/msgpack/big_endian.h"
#include "gs/data/msgpack/errors.h"
#include "gs/data/msgpack/message_pack.h"
#include "gs/data/msgpack/unconverter.h"
#include "gs/data/text.h"
#include <cfloat>

namespace gs::data::msgpack {
namespace {
[[noreturn]] void Refuse(const char* expected, std::size_t form) {
    // Indexed by Item::Form, so the order must match that enum.
    static constexpr const char* names[] = {"",      "nil",    "bool", "sbyte", "short", "int",    "long",
                                            "byte",  "ushort", "uint", "ulong", "float", "double", "byte[] or string",
                                            "array", "map"};
    throw MessagePackException(Format("Expected {0} but got {1} value", expected, names[form]));
}

[[noreturn]] void RefuseByte(std::uint8_t head) { throw IOError("Invalid sbyte: " + std::to_string(head)); }
}

// Entries that no line below sets keep the form Invalid, which is zero. A width of 0 means that
// the type byte has no number or length behind it.
constexpr std::array<Unpacker::Head, 256> Unpacker::Heads = [] {
    std::array<Head, 256> heads{};
    auto fill = [&](int first, int last, Head head) {
        for (int at = first; at <= last; ++at) heads[at] = head;
    };
    fill(0x00, 0x7F, {Item::Int, 0, ValueType::Integer});
    fill(0x80, 0x8F, {Item::Map, 0, ValueType::Map});
    fill(0x90, 0x9F, {Item::Array, 0, ValueType::Array});
    fill(0xA0, 0xBF, {Item::Text, 0, ValueType::Raw});
    heads[0xC0] = {Item::Nil, 0, ValueType::Nil};
    fill(0xC2, 0xC3, {Item::Boolean, 0, ValueType::Boolean});
    // Newer writers tell texts from byte strings and have a header for short ones.
    heads[0xC4] = heads[0xD9] = {Item::Text, 1, ValueType::Raw};
    heads[0xC5] = heads[0xDA] = {Item::Text, 2, ValueType::Raw};
    heads[0xC6] = heads[0xDB] = {Item::Text, 4, ValueType::Raw};
    heads[0xCA] = {Item::Float, 4, ValueType::Float};
    heads[0xCB] = {Item::Double, 8, ValueType::Float};
    heads[0xCC] = {Item::Byte, 1, ValueType::Integer};
    heads[0xCD] = {Item::UShort, 2, ValueType::Integer};
    // An unsigned number of 32 bits may not fit a signed one.
    heads[0xCE] = {Item::UInt, 4, ValueType::Long};
    heads[0xCF] = {Item::ULong, 8, ValueType::ULong};
    heads[0xD0] = {Item::SByte, 1, ValueType::Integer};
    heads[0xD1] = {Item::Short, 2, ValueType::Integer};
    heads[0xD2] = {Item::Int, 4, ValueType::Integer};
    heads[0xD3] = {Item::Long, 8, ValueType::Long};
    heads[0xDC] = {Item::Array, 2, ValueType::Array};
    heads[0xDD] = {Item::Array, 4, ValueType::Array};
    heads[0xDE] = {Item::Map, 2, ValueType::Map};
    heads[0xDF] = {Item::Map, 4, ValueType::Map};
    fill(0xE0, 0xFF, {Item::SByte, 0, ValueType::Integer});
    return heads;
}();

Unpacker::Unpacker(std::unique_ptr<Input> input, std::shared_ptr<TemplateRegistry> registry)
    : _input(std::move(input)), _registry(std::move(registry)) {}
Unpacker::Unpacker(std::istream& stream, std::shared_ptr<TemplateRegistry> registry)
    : Unpacker(std::make_unique<StreamInput>(stream), std::move(registry)) {}
Unpacker::Unpacker(std::string_view bytes, std::shared_ptr<TemplateRegistry> registry)
    : Unpacker(std::make_unique<BufferInput>(bytes), std::move(registry)) {}
Unpacker::~Unpacker() = default;

// Next sends only the heads 0xC0 to 0xDF here. For CD 01 00 the width is 2, so the size is 3 and
// the bits are 256.
Unpacker::Item Unpacker::NextLong(std::uint8_t head) const {
    auto [form, width, type] = Heads[head];
    Item item{form, std::size_t(1 + width)};
    std::uint64_t bits = BigEndian(_input->Peek(item.size) + 1, width);
    switch (form) {
    case Item::Nil: break;
    case Item::Boolean: item.whole = head & 1; break;
    // The cast to the signed type of the same width restores the sign: D0 FF has the bits 255 and
    // becomes -1.
    case Item::SByte: item.whole = std::int8_t(bits); break;
    case Item::Short: item.whole = std::int16_t(bits); break;
    case Item::Int: item.whole = std::int32_t(bits); break;
    // Widened to a double first, so that Real can read both float forms in the same way.
    case Item::Float:
        item.whole = std::bit_cast<std::int64_t>(double(std::bit_cast<float>(std::uint32_t(bits))));
        break;
    case Item::Array: item.whole = std::int64_t(Checked(bits, width, _arraySizeLimit, "array")); break;
    case Item::Map: item.whole = std::int64_t(Checked(bits, width, _mapSizeLimit, "map")); break;
    // The length is checked before TextItem peeks at the characters, so a huge one is refused
    // without asking the input for them. The size then covers header and characters: D9 05 gives 2
    // + 5 = 7.
    case Item::Text: return TextItem(item.size, Checked(bits, width, _rawSizeLimit, "raw"));
    case Item::Invalid: _input->Advance(1); RefuseByte(head);
    // The other numbers keep their bits. A ULong from 2^63 up is therefore negative in `whole` and
    // must be cast back before use.
    default: item.whole = std::int64_t(bits);
    }
    return item;
}

std::size_t Unpacker::Checked(std::uint64_t length, std::uint8_t width, std::int32_t limit, const char* what) const {
    // A length of 32 bits is read as a signed number. Below zero it counts as over every limit, as the message tells.
    auto value = width == 4 ? std::int32_t(length) : std::int64_t(length);
    // The limit itself is already too much: with 16, a count of 15 passes and 16 fails. Lengths
    // inside the type byte skip this check, but they end at 15 and 31, below the least limits that
    // the setters allow.
    if (value < 0 || value >= limit)
        throw SizeLimitException(Format("Size of {0} ({1}) over limit at {2}", what, value, limit));
    return std::size_t(value);
}

// The stack comes before the input. If it refuses to open another container, the header is still
// unread.
void Unpacker::Take(const Item& item) {
    if (item.form == Item::Array)
        _stack.OpenArray(std::size_t(item.whole));
    else if (item.form == Item::Map)
        _stack.OpenMap(std::size_t(item.whole));
    else
        _stack.ReduceCount();
    _input->Advance(item.size);
}

void Unpacker::RefuseNext() {
    auto head = std::uint8_t(*_input->Peek(1));
    // Only this byte is taken although it is refused. Readers have always been able to go on behind it.
    if (head == 0xC1) _input->Advance(1);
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

// The end of the container is tested first, because the next byte then belongs to whatever follows
// it. In that case nothing is taken.
bool Unpacker::TrySkipNil() { return (_stack.Depth() && _stack.TopCount() <= 0) || TryReadNil(); }

bool Unpacker::ReadBoolean() {
    auto head = PeekHead();
    // Looks into the table instead of calling Next, so even a byte that begins no value gets this
    // message and stays unread.
    if (Heads[head].form != Item::Boolean) throw MessagePackException("Expected Boolean but got not bool value");
    Take({Item::Boolean, 1});
    return head & 1;
}

// The bounds matter only for the two forms of 64 bits. Shorter forms pass, and the caller's cast
// settles them: a UInt of 4294967295 comes out of ReadInt as -1.
std::int64_t Unpacker::ReadWhole(const char* expected, std::int64_t leastLong, std::int64_t mostLong,
                                 std::uint64_t mostULong) {
    Item item = Next();
    if (!item.IsWhole()) Refuse(expected, item.form);
    if (item.form == Item::Long && (item.whole < leastLong || item.whole > mostLong)) throw MessagePackException();
    if (item.form == Item::ULong && std::uint64_t(item.whole) > mostULong) throw MessagePackException();
    Take(item);
    return item.whole;
}

template <class T, class Wide> T Unpacker::Narrow(Wide value, const char* name) {
    // The round trip finds what doesn't fit: 300 as an int8 is 44, which differs. ReadInt or
    // ReadUInt has taken the number by now, so it can't be read again.
    if (value != Wide(T(value))) throw MessagePackException(std::to_string(value) + " out of range for " + name);
    return T(value);
}
// The header calls Narrow from inline methods but the body is only here, so each combination they
// use must be instantiated.
template std::int8_t Unpacker::Narrow(std::int32_t, const char*);
template std::uint8_t Unpacker::Narrow(std::uint32_t, const char*);
template std::int16_t Unpacker::Narrow(std::int32_t, const char*);
template std::uint16_t Unpacker::Narrow(std::uint32_t, const char*);

float Unpacker::ReadFloat() {
    Item item = Next();
    if (item.form == Item::Double) {
        double size = std::abs(item.Real());
        // Infinity in a double is refused as well. Zero and NaN pass, since no comparison holds
        // for them, and a value such as 0.1 is merely rounded.
        if (size > FLT_MAX || (size > 0 && size < FLT_TRUE_MIN))
            throw MessagePackException("Double outside range of float");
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
    // ULong must come before IsWhole, which accepts it too but would lead to a signed conversion
    // and turn 2^63 negative.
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
    // Checked before Take, so a string with bad UTF-8 can still be fetched with ReadByteArray.
    if (isText) CheckText(item.Raw());
    Take(item);
    // The view points into the input's memory, which is why it lasts only until the next read.
    return item.Raw();
}

void Unpacker::CheckText(std::string_view text) {
    std::size_t valid = ValidLength(text);
    if (valid == text.size()) return;
    std::string message = "Invalid UTF-8 at byte " + std::to_string(valid) + " of a string";
    // The same message also travels as a nested FormatError, for callers that look at the cause.
    throw MessagePackException(message, std::make_exception_ptr(FormatError(message)));
}

std::size_t Unpacker::ReadBegin(Item::Form form, const char* expected) {
    Item item = Next();
    if (item.form != form) Refuse(expected, item.form);
    Take(item);
    return std::size_t(item.whole);
}

std::size_t Unpacker::RoomFor(std::size_t announced) const {
    // A hundred headers inside each other, with nothing behind them, must not take the memory a hundred times.
    return std::min({announced, _input->Rest(), std::size_t(_stack.Depth() <= 16 ? 4096 : 64)});
}

// The loop in TakeValue tracks nesting in the container stack and doesn't recurse, so deep
// documents don't use up the call stack.
void Unpacker::Skip() {
    TakeValue([](const Item&) {}, [](ContainerStack::Type) {});
}

void Unpacker::End(ContainerStack::Type type, bool check) {
    _stack.CheckEnd(type, check);
    while (_stack.TopCount() > 0) Skip();
    // Reached only if all skips succeed. After a failure the container stays open at the value
    // that failed.
    _stack.Pop();
}

Value Unpacker::ReadValue() {
    Unconverter builder;
    ReadValue(builder);
    return builder.GetResult();
}

void Unpacker::ReadValue(Unconverter& builder) {
    builder.ResetResult();
    // The builder sees an item before the input moves past it, so a value that Accept refuses
    // stays unread. For 92 01 91 02 it gets an array of 2, the 1, an array of 1, the 2, and then
    // both ends, the inner one first.
    TakeValue([&](const Item& item) { Accept(item, builder); },
              [&](ContainerStack::Type type) {
                  if (type == ContainerStack::Type::Array)
                      builder.WriteArrayEnd();
                  else
                      builder.WriteMapEnd();
              });
}

// Whole numbers reach the tree only as 32 or 64 bits, whatever width the document used.
void Unpacker::Accept(const Item& item, Unconverter& builder) {
    switch (item.form) {
    case Item::Nil: return builder.WriteNil();
    case Item::Boolean: return builder.WriteBoolean(item.whole);
    case Item::SByte:
    case Item::Short:
    case Item::Int:
    case Item::Byte:
    case Item::UShort: return builder.WriteInt(std::int32_t(item.whole));
    case Item::UInt:
        // 3000000000 doesn't fit a signed int, so it becomes a long.
        if (item.whole <= INT32_MAX) return builder.WriteInt(std::int32_t(item.whole));
        return builder.WriteLong(item.whole);
    case Item::ULong:
        // Negative here means 2^63 or more, which no long can hold.
        if (item.whole < 0)
            throw MessagePackException(Format("unsigned long value too big for long: {0}", std::uint64_t(item.whole)));
        return builder.WriteLong(item.whole);
    case Item::Long: return builder.WriteLong(item.whole);
    // Loses nothing, since the double was widened from a float.
    case Item::Float: return builder.WriteFloat(float(item.Real()));
    case Item::Double: return builder.WriteDouble(item.Real());
    case Item::Text: return builder.WriteByteArray(item.Raw());
    case Item::Array: return builder.WriteArrayBegin(std::size_t(item.whole));
    case Item::Map: return builder.WriteMapBegin(std::size_t(item.whole));
    // Next throws for such a byte, so none arrives here.
    case Item::Invalid: break;
    }
}

Value Unpacker::Read(const Value& to) {
    // Answered before the lookup, so a nil needs no template for the type.
    if (TryReadNil()) return Value();
    auto& registry = _registry ? *_registry : MessagePack::Global().Registry();
    return registry.Lookup(to.GetType())->ReadUntyped(*this, to, false);
}
}
