/*
 * Packs and unpacks Arrays, lists, dictionaries and enumerations by the description of their type.
 * A ContainerBuilder tests a type and makes its template, which looks up the template of its
 * elements in the same registry, so nested types are put together layer by layer. The public
 * methods of ContainerTemplate settle nulls, then hand over to Write, Read or Convert of the
 * derived class, which reach the contents through the type's Inside structure. Arrays of several
 * dimensions become lists inside each other, and ArrayFiller turns such lists back into one flat
 * run of elements.
 */
#include "gs/data/msgpack/container_templates.h"
#include "gs/data/format.h"
#include "gs/data/log.h"
#include "gs/data/msgpack/structure.h"
#include "gs/data/text.h"
#include <algorithm>

namespace gs::data::msgpack {
namespace {
// What the templates of all containers share.
class ContainerTemplate : public Template {
public:
    // The type must have an Inside with an Element, as both are dereferenced here. It is kept by
    // reference, so it must outlive the template.
    ContainerTemplate(const Type& type, TemplateRegistry& registry)
        : _type(type), _element(registry.Lookup(*type.Inside->Element)) {}

    void WriteUntyped(Packer& packer, const Value& value, bool required) const override {
        if (value.IsNull()) return WriteNull(packer, required);
        // Types are told apart by address, so a value fits only if it refers to the very Type
        // object this template was made for.
        if (&value.GetType() != &_type)
            throw MessagePackException(Format("{0} type {1} is not compatible with Template type: {2}", Kind(),
                                              value.GetType().Name(), _type.Name()));
        Write(packer, value, required);
    }
    Value ReadUntyped(Unpacker& unpacker, const Value& to, bool required) const override {
        // A nil is skipped only where it is allowed. If the value is required, the nil stays in
        // the input, and Read meets it where it expects a container to begin.
        return !required && unpacker.TrySkipNil() ? Value() : Read(unpacker, to, required);
    }
    Value FromObjectUntyped(const Value& from, const Value& to, bool required) const override {
        return !required && from.IsNull() ? Value() : Convert(from, to, required);
    }

protected:
    virtual const char* Kind() const = 0;
    virtual void Write(Packer& packer, const Value& container, bool required) const = 0;
    virtual Value Read(Unpacker& unpacker, const Value& to, bool required) const = 0;
    virtual Value Convert(const Value& from, const Value& to, bool required) const = 0;

    const Type& _type;
    std::shared_ptr<const Template> _element;
};

class ListTemplate : public ContainerTemplate {
public:
    using ContainerTemplate::ContainerTemplate;
    // A structure with a key type is left to DictionaryTemplate, so the two tests never accept the
    // same type.
    static bool Matches(const Type& type) { return type.Inside && type.Inside->Element && !type.Inside->Key; }

protected:
    const char* Kind() const override { return "List"; }
    void Write(Packer& packer, const Value& list, bool required) const override {
        auto entries = _type.Inside->Walk(list);
        packer.WriteArrayBegin(entries.size());
        for (auto& entry : entries) _element->WriteUntyped(packer, entry.value, required);
        packer.WriteArrayEnd();
    }
    Value Read(Unpacker& unpacker, const Value& to, bool required) const override {
        Value list = _type.Inside->Make(to);
        // Each round reads one value, so the loop takes exactly the announced number. The empty
        // text fills the place of the key, which a list doesn't have.
        for (std::size_t left = unpacker.ReadArrayBegin(); left; --left)
            _type.Inside->Add(list, {}, _element->ReadUntyped(unpacker, {}, required));
        unpacker.ReadArrayEnd();
        return list;
    }
    Value Convert(const Value& from, const Value& to, bool required) const override {
        Value list = _type.Inside->Make(to);
        for (const Value& element : SourceList(from))
            _type.Inside->Add(list, {}, _element->FromObjectUntyped(element, {}, required));
        return list;
    }
};

class DictionaryTemplate : public ContainerTemplate {
public:
    DictionaryTemplate(const Type& type, TemplateRegistry& registry) : ContainerTemplate(type, registry) {
        // Matches accepts every type of key, so a dictionary with other keys ends here with an
        // error that names the type.
        if (type.Inside->Key != &TypeOf<std::string>)
            throw TemplateBuildException(
                Format("The keys of a dictionary must be texts, not {0}: {1}", type.Inside->Key->Name(), type.Name()));
    }
    static bool Matches(const Type& type) { return type.Inside && type.Inside->Key; }

protected:
    const char* Kind() const override { return "Dictionary"; }
    void Write(Packer& packer, const Value& dictionary, bool required) const override {
        auto entries = _type.Inside->Walk(dictionary);
        // Sorts the entries that Walk has returned and not the dictionary itself. The same keys
        // are thus written in the same order, whatever order the dictionary has.
        std::sort(entries.begin(), entries.end(), [](auto& a, auto& b) { return CompareKeys(a.key, b.key) < 0; });
        packer.WriteMapBegin(entries.size());
        for (auto& [key, value] : entries) {
            packer.WriteString(key);
            _element->WriteUntyped(packer, value, required);
        }
        packer.WriteMapEnd();
    }
    Value Read(Unpacker& unpacker, const Value& to, bool required) const override {
        Value dictionary = _type.Inside->Make(to);
        // The key is only a view, and its value is read before Add is called, so the text must
        // outlast that reading. The string is declared outside the loop and serves one key after
        // the other.
        std::string room;
        for (std::size_t left = unpacker.ReadMapBegin(); left; --left) {
            std::string_view key = unpacker.ReadText(room);
            _type.Inside->Add(dictionary, key, _element->ReadUntyped(unpacker, {}, required));
        }
        unpacker.ReadMapEnd();
        return dictionary;
    }
    Value Convert(const Value& from, const Value& to, bool required) const override {
        Dictionary source = SourceDictionary(from);
        Value dictionary = _type.Inside->Make(to);
        for (auto [key, value] : source)
            _type.Inside->Add(dictionary, key, _element->FromObjectUntyped(value, {}, required));
        return dictionary;
    }
};

// Fills an Array from lists inside each other. The first ones decide about its lengths. Elements that later lists lack
// stay empty.
class ArrayFiller {
public:
    // The order of the members matters: the lengths are a view obtained from the new array, and
    // there is one place for each length.
    ArrayFiller(const Structure& type, std::size_t limit)
        : _type(type), _limit(limit), _array(type.Make({})), _lengths(type.Lengths(_array)), _place(_lengths.size()) {}

    bool IsLast(std::size_t dimension) const { return dimension + 1 == _lengths.size(); }

    void BeginList(std::size_t dimension, std::size_t count) {
        // Without this test, elements would land in the places of the next list. With lengths 2
        // and 2, the place (0, 2) would be 0 * 2 + 2 = 2, which belongs to (1, 0).
        if (_hasLengths && count > _lengths[dimension])
            throw IndexOutOfRangeError("A list in an array is longer than the first one");
        if (_hasLengths) return;
        _lengths[dimension] = count;
        // The lengths are settled when the first innermost list begins. Until then a length can be
        // set again: for [[], [[5]]] in three dimensions, the middle one is first 0 and then 1.
        _hasLengths = IsLast(dimension);
        if (_hasLengths) CheckSize();
    }

    // Goes to the next place of a dimension, counted from 0.
    void GoTo(std::size_t dimension, std::size_t index) { _place[dimension] = index; }

    void Add(Value element) {
        std::size_t at = 0;
        // The last dimension runs fastest. With lengths 3 and 2, the 4 in [[1, 2], [3], [4, 5]]
        // has the place (2, 0) and goes to 2 * 2 + 0 = 4.
        for (std::size_t i = 0; i < _place.size(); ++i) at = at * _lengths[i] + _place[i];
        // In that example only three elements have been added by then, so one empty element closes
        // the gap. The structure's Add takes no index, so the places must come in rising order.
        FillUpTo(at);
        _type.Add(_array, {}, std::move(element));
        ++_filled;
    }

    // Null if there was no list of elements at all.
    Value Finish() {
        // With several dimensions, an empty outer list never leads to an innermost one, so the
        // lengths stay unknown. An empty list of one dimension is itself the innermost and gives
        // an array of length 0.
        if (!_hasLengths) return {};
        FillUpTo(_size);
        return _array;
    }

private:
    void CheckSize() {
        // Dividing avoids a product that overflows before it can be compared. The product must
        // stay below the limit: with a limit of 10, lengths 2 and 5 are refused because 2 > 9 / 5
        // = 1. A length of 0 is never divided by.
        for (std::size_t length : _lengths) {
            // A few bytes can announce more elements than there is memory.
            if (length && _size > (_limit - 1) / length)
                throw SizeLimitException(Format("Size of array ({0} * {1}) over limit at {2}", _size, length, _limit));
            _size *= length;
        }
    }
    void FillUpTo(std::size_t count) {
        for (; _filled < count; ++_filled) _type.Add(_array, {}, {});
    }

    const Structure& _type;
    const std::size_t _limit;
    Value _array;
    std::span<std::size_t> _lengths;
    std::vector<std::size_t> _place;
    bool _hasLengths = false;
    // Starts at 1 as the first factor, and is the number of elements only after CheckSize.
    std::size_t _size = 1;
    std::size_t _filled = 0;
};

class ArrayTemplate : public ContainerTemplate {
public:
    using ContainerTemplate::ContainerTemplate;
    static bool Matches(const Type& type) { return type.Is(Type::Array) && type.Inside; }

protected:
    const char* Kind() const override { return "Array"; }
    void Write(Packer& packer, const Value& array, bool required) const override {
        auto entries = _type.Inside->Walk(array);
        auto next = entries.begin();
        WriteList(packer, _type.Inside->Lengths(array), next, required);
    }
    Value Read(Unpacker& unpacker, const Value&, bool required) const override {
        ArrayFiller filler(*_type.Inside, unpacker.GetArraySizeLimit());
        ReadList(unpacker, filler, 0, required);
        return filler.Finish();
    }
    Value Convert(const Value& from, const Value&, bool required) const override {
        // No unpacker is at hand whose limit could be asked for, so the default one applies.
        ArrayFiller filler(*_type.Inside, Unpacker::DefaultArraySizeLimit);
        ConvertList(from, filler, 0, required);
        return filler.Finish();
    }

private:
    using Next = std::vector<Structure::Entry>::iterator;

    // All levels of the recursion move the same iterator, so the flat entries are used up in
    // order. Lengths 2 and 3 give an outer list of two lists, the first with entries 0 to 2 and
    // the second with entries 3 to 5. There must be at least one length.
    void WriteList(Packer& packer, std::span<const std::size_t> lengths, Next& next, bool required) const {
        packer.WriteArrayBegin(lengths[0]);
        for (std::size_t i = 0; i < lengths[0]; ++i) {
            if (lengths.size() > 1)
                WriteList(packer, lengths.subspan(1), next, required);
            else
                _element->WriteUntyped(packer, (next++)->value, required);
        }
        packer.WriteArrayEnd();
    }
    // The filler learns the count before any element is read, so the size is checked before
    // anything is added. Inner lists are begun here directly, without the test for nil that
    // ReadUntyped makes for the outermost one.
    void ReadList(Unpacker& unpacker, ArrayFiller& filler, std::size_t dimension, bool required) const {
        std::size_t count = unpacker.ReadArrayBegin();
        filler.BeginList(dimension, count);
        for (std::size_t i = 0; i < count; ++i) {
            filler.GoTo(dimension, i);
            if (filler.IsLast(dimension))
                filler.Add(_element->ReadUntyped(unpacker, {}, required));
            else
                ReadList(unpacker, filler, dimension + 1, required);
        }
        unpacker.ReadArrayEnd();
    }
    // Keeps the same order of calls as ReadList: BeginList once for each list, then GoTo before
    // each element or inner list.
    void ConvertList(const Value& from, ArrayFiller& filler, std::size_t dimension, bool required) const {
        List list = SourceList(from);
        filler.BeginList(dimension, list.Count());
        for (std::size_t i = 0; i < list.Count(); ++i) {
            filler.GoTo(dimension, i);
            if (filler.IsLast(dimension))
                filler.Add(_element->FromObjectUntyped(list[i], {}, required));
            else
                ConvertList(list[i], filler, dimension + 1, required);
        }
    }
};

// An enumeration's value is written as its number.
class EnumTemplate : public Template {
public:
    // The number goes through the registry's own template for int32, so enumerations are written
    // and read just as that type is.
    EnumTemplate(const Type& type, TemplateRegistry& registry)
        : _type(type), _number(registry.Lookup(TypeOf<std::int32_t>)) {}
    static bool Matches(const Type& type) { return type.Kind == ValueKind::Enumeration; }

    void WriteUntyped(Packer& packer, const Value& value, bool required) const override {
        if (value.IsNull()) return WriteNull(packer, required);
        _number->WriteUntyped(packer, std::int32_t(value.Signed()), required);
    }
    Value ReadUntyped(Unpacker& unpacker, const Value&, bool required) const override {
        // An allowed nil is settled before the number is read. The number itself is therefore
        // always required, because Named needs one to make the enumeration's value.
        return !required && unpacker.TrySkipNil() ? Value() : Named(_number->ReadUntyped(unpacker, {}, true));
    }

    // Takes numbers, also as text, but no names.
    Value FromObjectUntyped(const Value& from, const Value&, bool required) const override {
        return !required && from.IsNull() ? Value() : Named(_number->FromObjectUntyped(from, {}, true));
    }

private:
    Value Named(const Value& number) const { return Value(_type, number.As<std::int32_t>()); }

    const Type& _type;
    std::shared_ptr<const Template> _number;
};

template <class Made> class ContainerBuilder : public TemplateBuilder {
public:
    explicit ContainerBuilder(TemplateRegistry& registry) : _registry(registry) {}
    bool MatchType(const Type& type) const override {
        // The test is a static method of the template class, so no template has to be made to find
        // out whether a type fits.
        bool matches = Made::Matches(type);
        if (matches) _logger.Info("matched type: {0}", type.Name());
        return matches;
    }
    std::shared_ptr<const Template> BuildTemplate(const Type& type) override {
        return std::make_shared<Made>(type, _registry);
    }
    std::shared_ptr<const Template> BuildTemplate(const Type& type, const MemberList&) override {
        throw NotSupportedError(std::string(type.Name()));
    }

private:
    TemplateRegistry& _registry;
    // The name is the same for every kind of container, so only the type's name in the message
    // tells them apart.
    log::Logger _logger = LoggerFactory::GetLogger("gs.data.msgpack.ArrayTemplateBuilder");
};
}

void AddContainerBuilders(TemplateRegistry& registry) {
    // The test for lists doesn't exclude Arrays, so the builder for Arrays is added ahead of it.
    registry.AddBuilder(std::make_unique<ContainerBuilder<ArrayTemplate>>(registry));
    registry.AddBuilder(std::make_unique<ContainerBuilder<ListTemplate>>(registry));
    registry.AddBuilder(std::make_unique<ContainerBuilder<DictionaryTemplate>>(registry));
    registry.AddBuilder(std::make_unique<ContainerBuilder<EnumTemplate>>(registry));
}
}
