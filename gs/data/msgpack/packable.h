#pragma once

namespace gs::data {
class Value;

namespace msgpack {
class Packer;
class Unpacker;

// A class that writes and reads itself. No other template is built for it.
class IMessagePackable {
public:
    virtual ~IMessagePackable() = default;
    virtual void WriteTo(Packer& packer) const = 0;
    virtual void ReadFrom(Unpacker& unpacker) = 0;

    // Takes over what a data tree says.
    virtual void FromObject(const Value& from) = 0;
};
}
}
