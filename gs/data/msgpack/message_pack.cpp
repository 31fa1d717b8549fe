/*
 * Turns one value into bytes or back by choosing a template and handing it a packer or an
 * unpacker. Writing to memory goes through InMemory, which lends the thread's packer to the given
 * step and copies the bytes out; writing to a stream makes a packer for that call alone. Reading
 * by type looks the template up in the registry and then joins the path of reading with a given
 * template.
 */
#include "gs/data/msgpack/message_pack.h"

namespace gs::data::msgpack {

MessagePack& MessagePack::Global() {
    static MessagePack global;
    return global;
}

namespace {
void WriteTo(Packer& packer, const Value& value, TemplateRegistry& registry) {
    // Null is settled here as nil, so that no template has to be found for it.
    if (value.IsNull())
        packer.WriteNil();
    else
        registry.Lookup(value.GetType())->WriteUntyped(packer, value, false);
}

// Each thread keeps one packer and its memory, so that only the answer is allocated. A template may itself write a
// document meanwhile: that one gets a packer of its own.
template <class F> std::string InMemory(F write) {
    static thread_local std::unique_ptr<MessagePackBufferPacker> spare;
    auto packer = spare ? std::move(spare) : std::make_unique<MessagePackBufferPacker>();
    packer->Clear();
    write(*packer);
    std::string bytes = packer->ToByteArray();
    // The packer is put back only after a success. If the step throws, the packer is destroyed
    // with its half-written document, and the next call makes a new one. A packer that a nested
    // call has put here meanwhile is replaced.
    spare = std::move(packer);
    return bytes;
}
}

std::string MessagePack::Write(const Value& value) const {
    return InMemory([&](Packer& packer) { WriteTo(packer, value, *_registry); });
}

std::string MessagePack::Write(const Value& value, const Template& with) const {
    return InMemory([&](Packer& packer) { with.WriteUntyped(packer, value, false); });
}

void MessagePack::Write(std::ostream& stream, const Value& value) const {
    MessagePackPacker packer(stream);
    WriteTo(packer, value, *_registry);
}

void MessagePack::Write(std::ostream& stream, const Value& value, const Template& with) const {
    MessagePackPacker packer(stream);
    with.WriteUntyped(packer, value, false);
}

Value MessagePack::Read(std::string_view bytes, const Template& with, const Value& to) const {
    auto unpacker = CreateBufferUnpacker(bytes);
    return with.ReadUntyped(unpacker, to, false);
}

Value MessagePack::Read(std::istream& stream, const Template& with, const Value& to) const {
    auto unpacker = CreateUnpacker(stream);
    return with.ReadUntyped(unpacker, to, false);
}

Value MessagePack::Read(std::string_view bytes, const Type& type, const Value& to) const {
    return Read(bytes, *_registry->Lookup(type), to);
}
Value MessagePack::Read(std::istream& stream, const Type& type, const Value& to) const {
    return Read(stream, *_registry->Lookup(type), to);
}
Value MessagePack::Read(Unpacker& unpacker, const Type& type, const Value& to) const {
    return _registry->Lookup(type)->ReadUntyped(unpacker, to, false);
}
}
