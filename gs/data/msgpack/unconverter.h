#pragma once
#include "gs/data/msgpack/packer.h"
#include "gs/data/value.h"
#include <vector>

namespace gs::data::msgpack {

// A packer that writes no bytes. It builds the data tree that they would say, so whatever can write MessagePack can give
// a tree, too. Numbers keep their width.
class Unconverter : public Packer {
public:
    // Whether a value has arrived with all that is in it.
    bool HasResult() const { return _hasResult; }
    const Value& GetResult() const { return _result; }
    void ResetResult();

    void WriteNil() override { Put(nullptr); }
    void WriteBoolean(bool value) override { Put(value); }
    void WriteByte(std::int8_t value) override { Put(value); }
    void WriteUByte(std::uint8_t value) override { Put(value); }
    void WriteShort(std::int16_t value) override { Put(value); }
    void WriteUShort(std::uint16_t value) override { Put(value); }
    void WriteInt(std::int32_t value) override { Put(value); }
    void WriteUInt(std::uint32_t value) override { Put(value); }
    void WriteLong(std::int64_t value) override { Put(value); }
    void WriteULong(std::uint64_t value) override { Put(value); }
    void WriteFloat(float value) override { Put(value); }
    void WriteDouble(double value) override { Put(value); }
    void WriteByteArray(std::string_view bytes) override;
    void WriteString(std::string_view text) override { WriteByteArray(text); }
    void WriteObject(const Value& value) override { Put(value); }

    void WriteArrayBegin(std::size_t count) override;

    // Keys must be texts, each another one.
    void WriteMapBegin(std::size_t pairs) override;

    void WriteArrayEnd(bool check = true) override { End(ContainerStack::Type::Array, check); }
    void WriteMapEnd(bool check = true) override { End(ContainerStack::Type::Map, check); }

private:
    struct Level {
        Value container;

        // The key of a dictionary whose value comes next.
        Value key;
    };
    void Put(Value value);

    // Adds a value to the innermost container, which still counts it as missing.
    void Place(Value value);

    void End(ContainerStack::Type type, bool check);

    ContainerStack _stack{"write"};

    // The containers that are open, from the outermost to the innermost.
    std::vector<Level> _levels;

    Value _result;
    bool _hasResult = false;
};
}
