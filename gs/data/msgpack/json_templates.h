#pragma once
#include "gs/data/msgpack/template.h"

// Turns data trees into MessagePack and back. Integers come back as the first of int32, int64 and uint64 that fits, and
// every float comes back as a double.
//     std::string bytes = MessagePack::Global().Write(tree, JSONValueTemplate::InstanceRaw());

namespace gs::data::msgpack {

class JSONValueTemplate;

class JSONArrayTemplate : public AbstractTemplate<List> {
public:
    // The template of the elements must outlive this one.
    explicit JSONArrayTemplate(const JSONValueTemplate& elements) : _elements(elements) {}

    void Write(Packer& packer, const List& list, bool required) const override;
    List Read(Unpacker& unpacker, const List& to, bool required) const override;
    List FromObject(const Value& from, const List& to, bool required) const override;

private:
    const JSONValueTemplate& _elements;
};

// Writes the entries sorted by key.
class JSONObjectTemplate : public AbstractTemplate<Dictionary> {
public:
    explicit JSONObjectTemplate(const JSONValueTemplate& values) : _values(values) {}
    void Write(Packer& packer, const Dictionary& dictionary, bool required) const override;
    Dictionary Read(Unpacker& unpacker, const Dictionary& to, bool required) const override;
    Dictionary FromObject(const Value& from, const Dictionary& to, bool required) const override;

protected:
    const JSONValueTemplate& _values;
};

// Writes the entries in the dictionary's own order.
class JSONObjectTemplateRaw : public JSONObjectTemplate {
public:
    using JSONObjectTemplate::JSONObjectTemplate;
    void Write(Packer& packer, const Dictionary& dictionary, bool required) const override;
};

// Any value of a tree. Dictionaries at every depth are written sorted by key, or in their own order when the template
// is raw.
class JSONValueTemplate : public AbstractTemplate<Value> {
public:
    explicit JSONValueTemplate(bool raw = false);
    JSONValueTemplate(const JSONValueTemplate&) = delete;
    static const JSONValueTemplate& Instance();
    static const JSONValueTemplate& InstanceRaw();

    void Write(Packer& packer, const Value& value, bool required) const override;
    Value Read(Unpacker& unpacker, const Value& to, bool required) const override;

    // Copies the containers and shares the values in them.
    Value FromObject(const Value& from, const Value& to, bool required) const override;

private:
    JSONArrayTemplate _arrayTemplate;
    std::unique_ptr<JSONObjectTemplate> _objectTemplate;
};
}
