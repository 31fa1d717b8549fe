#include "gs/data/jxform/unpacker.h"
#include "gs/data/format.h"
#include "gs/data/msgpack/big_endian.h"

namespace gs::data::jxform {
namespace {
using namespace msgpack;

template <class Base, class Source> std::unique_ptr<Input> MakeInput(Source& source, bool computeFingerprint) {
    if (computeFingerprint) return std::make_unique<Fingerprinting<Base>>(source);
    return std::make_unique<Base>(source);
}
}

JXformUnpacker::JXformUnpacker(std::string_view bytes, bool computeFingerprint)
    : Unpacker(MakeInput<BufferInput>(bytes, computeFingerprint)),
      _fingerprint(dynamic_cast<FingerprintingInput*>(_input.get())) {}
JXformUnpacker::JXformUnpacker(std::istream& stream, bool computeFingerprint)
    : Unpacker(MakeInput<StreamInput>(stream, computeFingerprint)),
      _fingerprint(dynamic_cast<FingerprintingInput*>(_input.get())) {}

std::int64_t JXformUnpacker::ReadRaw(std::size_t width) {
    std::size_t unused = 64 - 8 * width;
    std::uint64_t number = BigEndian(_input->Peek(width), width) << unused;
    _input->Advance(width);
    return std::int64_t(number) >> unused;
}

JXformHeader JXformUnpacker::ReadHeader() {
    if (std::string_view(_input->Peek(4), 4) != JXformHeader::Magic)
        throw JXformFormatException("JXFM magic number not found");
    _input->Advance(4);
    JXformHeader header;
    header.Major = std::uint8_t(ReadRaw(1));
    header.Minor = std::uint8_t(ReadRaw(1));
    auto flags = std::uint16_t(ReadRaw(2));
    if (flags & JXformHeader::HasXformFP) header.XformFP = ReadRaw(8);
    if (flags & JXformHeader::HasBaseFP) header.BaseFP = ReadRaw(8);
    if (flags & JXformHeader::HasOutputFP) header.OutputFP = ReadRaw(8);
    header.Options = flags & (JXformHeader::IsReplacement | JXformHeader::HasOldValues | JXformHeader::IsUnoptimized);
    return header;
}

JXformNodeHeader JXformUnpacker::ReadNodeHeader() {
    auto head = std::uint8_t(ReadRaw(1));
    switch (head) {
    case 0x40: return {true, std::int32_t(ReadRaw(1))};
    case 0x50: return {true, std::int32_t(ReadRaw(2))};
    case 0x60: return {true, std::int32_t(ReadRaw(4))};
    case 0xC0: return {false, std::int32_t(ReadRaw(1))};
    case 0xD0: return {false, std::int32_t(ReadRaw(2))};
    case 0x70: return {false, std::int32_t(ReadRaw(4))};
    default: break;
    }
    if (head < 0x40 || head >= 0xE0) return {true, std::int8_t(head)};
    // Bytes without a meaning have always been taken for a list that keeps its length.
    if (head < 0x80 || head > 0xBF) return {false, 0};
    // The lowest six bits are a number with a sign.
    return {false, std::int8_t(head << 2) >> 2};
}

JXformObjectOpcode JXformUnpacker::ReadObjectOpcode() {
    auto head = std::uint8_t(ReadRaw(1));
    JXformObjectOpcode opcode{bool(head >> 7), JXformOpType(head >> 5 & 3)};
    std::int64_t length = (head & 0x1F) + 1;
    if (length > 29) length = ReadRaw(std::size_t(1) << (length - 30));
    if (length < 0 || std::size_t(length) >= GetRawSizeLimit())
        throw JXformFormatException(Format("A key can't have the length {0}", length));
    std::string_view key(_input->Peek(std::size_t(length)), std::size_t(length));
    CheckText(key);
    opcode.Key = key;
    _input->Advance(key.size());
    return opcode;
}

JXformArrayOpcode JXformUnpacker::ReadArrayOpcode() {
    auto head = std::uint8_t(ReadRaw(1));
    JXformArrayOpcode opcode{bool(head >> 7), JXformOpType(head >> 4 & 7), head & 0xF};
    if (opcode.OpType == JXformOpType::NONE) throw JXformFormatException("A list has an operation without a type");
    if (opcode.Index > 12) opcode.Index = std::int32_t(ReadRaw(std::size_t(1) << (opcode.Index - 13)));
    if (opcode.Index < 0) throw JXformFormatException(Format("A list can't have the index {0}", opcode.Index));
    return opcode;
}

std::string_view JXformUnpacker::PeekBytes() {
    std::size_t size = Next().size;
    return {_input->Peek(size), size};
}

void JXformUnpacker::CopyRaw(Output& to) {
    if (_input->Stays()) {
        const char* from = _input->Peek(0);
        Skip();
        return to.Write({from, std::size_t(_input->Peek(0) - from)});
    }
    TakeValue([&](const Item& item) { to.Write({_input->Peek(item.size), item.size}); }, [](ContainerStack::Type) {});
}

void JXformUnpacker::CopyAgain(std::size_t from, Output& to) {
    EnableFingerprinting(false);
    _input->SetPosition(_input->GetPosition() - std::int64_t(_input->GetReadByteCount() - from));
    _stack.IncreaseCount();
    CopyRaw(to);
    EnableFingerprinting(true);
}

void JXformUnpacker::EnableFingerprinting(bool isOn) {
    if (_fingerprint) _fingerprint->EnableFingerprinting(isOn);
}

std::optional<std::int64_t> JXformUnpacker::GetFingerprint() {
    return _fingerprint ? std::optional(_fingerprint->GetFingerprintLong()) : std::nullopt;
}
}
