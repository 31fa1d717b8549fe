/*
 * Encodes values as MessagePack bytes, choosing the shortest header or number form that fits. Each
 * value passes through the output and then through ReduceCount, which tells the container stack
 * that one of the announced values has arrived. Containers open with their count and close through
 * End, which fills up or checks what is left.
 */
#include "gs/data/msgpack/packer.h"
#include "gs/data/msgpack/big_endian.h"
#include "gs/data/msgpack/errors.h"
#include "gs/data/text.h"

namespace gs::data::msgpack {
namespace {
// The header of a text or a container. There are three sizes, chosen by the count.
Piece Header(std::size_t count, std::uint8_t fixed, std::size_t mostFixed, std::uint8_t wide) {
    // With the array codes 0x90 and 0xDC, a count of 3 gives the single byte 0x93, 20 gives 0xDC
    // with a 16-bit count, and 70000 gives 0xDD with a 32-bit count.
    if (count <= mostFixed) return Piece(std::uint8_t(fixed | count));
    if (count <= 0xFFFF) return {wide, std::uint16_t(count)};
    if (count <= 0xFFFFFFFF) return {std::uint8_t(wide + 1), std::uint32_t(count)};
    throw OverflowError("More than MessagePack can count");
}
}

void MessagePackPacker::WriteNil() {
    _output->Write(Piece(0xC0));
    _stack.ReduceCount();
}

void MessagePackPacker::WriteBoolean(bool value) {
    _output->Write(Piece(value ? 0xC3 : 0xC2));
    _stack.ReduceCount();
}

void MessagePackPacker::WriteSigned(std::int64_t value) {
    // WriteUnsigned counts the value itself, so this must return instead of reaching ReduceCount a
    // second time.
    if (value >= 0) return WriteUnsigned(std::uint64_t(value));
    // The low byte is already the code here: -5 becomes 0xFB. The next value down, -33, needs two
    // bytes, 0xD0 and 0xDF.
    if (value >= -32)
        _output->Write(Piece(std::uint8_t(value)));
    else if (value >= INT8_MIN)
        _output->Write(Piece(0xD0, std::uint8_t(value)));
    else if (value >= INT16_MIN)
        _output->Write(Piece(0xD1, std::uint16_t(value)));
    else if (value >= INT32_MIN)
        _output->Write(Piece(0xD2, std::uint32_t(value)));
    else
        _output->Write(Piece(0xD3, std::uint64_t(value)));
    _stack.ReduceCount();
}

void MessagePackPacker::WriteUnsigned(std::uint64_t value) {
    if (value <= INT8_MAX)
        _output->Write(Piece(std::uint8_t(value)));
    else if (value <= UINT8_MAX)
        _output->Write(Piece(0xCC, std::uint8_t(value)));
    else if (value <= UINT16_MAX)
        _output->Write(Piece(0xCD, std::uint16_t(value)));
    else if (value <= UINT32_MAX)
        _output->Write(Piece(0xCE, std::uint32_t(value)));
    else
        _output->Write(Piece(0xCF, value));
    _stack.ReduceCount();
}

void MessagePackPacker::WriteFloat(float value) {
    _output->Write(Piece(0xCA, std::bit_cast<std::uint32_t>(value)));
    _stack.ReduceCount();
}

void MessagePackPacker::WriteDouble(double value) {
    _output->Write(Piece(0xCB, std::bit_cast<std::uint64_t>(value)));
    _stack.ReduceCount();
}

void MessagePackPacker::WriteByteArray(std::string_view bytes) {
    _output->Write(Header(bytes.size(), 0xA0, 31, 0xDA));
    if (!bytes.empty()) _output->Write(bytes);
    _stack.ReduceCount();
}

void MessagePackPacker::WriteString(std::string_view text) {
    if (ValidLength(text) == text.size()) return WriteByteArray(text);
    std::string valid;
    AppendValid(valid, text);
    WriteByteArray(valid);
}

void MessagePackPacker::WriteObject(const Value&) {
    throw NotSupportedError("MessagePackPacker.write(Object) not implemented");
}

void MessagePackPacker::WriteArrayBegin(std::size_t count) {
    // The header is made first, so that a count too large throws before the stack or the output
    // has changed.
    auto header = Header(count, 0x90, 15, 0xDC);
    _stack.OpenArray(count);
    _output->Write(header);
}

void MessagePackPacker::WriteMapBegin(std::size_t pairs) {
    auto header = Header(pairs, 0x80, 15, 0xDE);
    _stack.OpenMap(pairs);
    _output->Write(header);
}

void MessagePackPacker::WriteArrayEnd(bool check) { End(ContainerStack::Type::Array, check); }
void MessagePackPacker::WriteMapEnd(bool check) { End(ContainerStack::Type::Map, check); }

void MessagePackPacker::End(ContainerStack::Type type, bool check) {
    _stack.CheckEnd(type, check, true);
    while (_stack.TopCount() > 0) WriteNil();
    // Only now, because WriteNil in the loop counts against the container on top. An unchecked
    // array announced with 3 values and given 1 gets two nils first.
    _stack.Pop();
}
}
