#include "gs/data/locator.h"
#include "gs/data/data.h"
#include "gs/data/format.h"
#include "gs/data/text.h"
#include <charconv>

namespace gs::data {
namespace {
// How many missing elements one path may add to lists in order to reach its indices.
constexpr std::size_t MaxGap = 65'536;

std::string Unescaped(std::string_view key) {
    std::string plain(key);
    std::erase(plain, '\\');
    return plain;
}

std::int32_t IndexFrom(std::string_view digits) {
    std::int32_t index = 0;
    if (std::from_chars(digits.data(), digits.data() + digits.size(), index).ec != std::errc())
        throw OverflowError("Too large an index: " + std::string(digits));
    return index;
}

std::size_t IndexOf(const Value& subscript) {
    std::int32_t index = Convert(subscript, TypeOf<std::int32_t>).As<std::int32_t>();
    if (index < 0) throw IndexOutOfRangeError("There is no element " + std::to_string(index));
    return std::size_t(index);
}

const Value* Find(const Value& container, const Value& subscript) {
    if (subscript.IsText()) return container.IsDictionary() ? container.AsDictionary().Find(subscript.Text()) : nullptr;
    if (!container.IsList()) return nullptr;
    List list = container.AsList();
    std::size_t index = IndexOf(subscript);
    return index < list.Count() ? &list[index] : nullptr;
}

// Refuses indices that no list can have, or that lie too far behind the end of theirs. The first subscript to be stored
// leads on from the tip; all lists below are new.
void CheckIndices(const Value& tip, const Subscripts& path, std::size_t first) {
    std::size_t gaps = 0;
    std::size_t length = tip.IsList() ? tip.AsList().Count() : 0;
    for (std::size_t at = first; at < path.size(); ++at, length = 0) {
        if (path[at].IsText()) continue;
        std::size_t index = IndexOf(path[at]);
        if (index > length) gaps += index - length;
        if (gaps > MaxGap)
            throw DataError("Index too far behind the end of its list", buildDottedPath(std::span(path).first(at + 1)));
    }
}

void Store(const Value& container, const Value& subscript, Value value) {
    if (subscript.IsText()) return container.AsDictionary().Set(subscript.Text(), std::move(value));
    List list = container.AsList();
    std::size_t index = IndexOf(subscript);
    while (list.Count() <= index) list.Add(nullptr);
    list.Set(index, std::move(value));
}

bool Suits(const Value* container, const Value& subscript) {
    return container && (subscript.IsText() ? container->IsDictionary() : container->IsList());
}
}

std::string Keys::Dotted() const { return _path ? std::string(*_path) : buildDottedPath(_keys); }

std::optional<Subscripts> SplitObjPath(std::string_view path) {
    Subscripts subscripts;
    bool inIndex = false;
    std::size_t start = 0;
    for (std::size_t at = 0; at <= path.size(); ++at) {
        if (subscripts.size() == MaxSubscripts) return std::nullopt;
        bool atEnd = at == path.size();
        char character = atEnd ? '\0' : path[at];
        if (!inIndex) {
            // A key goes on until a dot, a bracket or the end.
            if (character == '\\') {
                ++at;
                if (at == path.size()) return std::nullopt;
            } else if (atEnd || character == '.' || character == '[') {
                subscripts.push_back(Unescaped(path.substr(start, at - start)));
                start = at + 1;
                inIndex = character == '[';
            }
            continue;
        }

        // An index has digits only. The closing bracket may be missing.
        if (character >= '0' && character <= '9') continue;
        if (at == start || !(atEnd || character == '.' || character == '[' || character == ']')) return std::nullopt;
        subscripts.push_back(IndexFrom(path.substr(start, at - start)));
        // The character behind the bracket decides how the path goes on.
        if (character == ']') {
            ++at;
            atEnd = at == path.size();
            character = atEnd ? '\0' : path[at];
        }
        inIndex = !atEnd && character != '.';
        start = at + 1;
    }
    return subscripts;
}

std::optional<Subscripts> SplitObjKeyPath(std::span<const Value> keys) {
    Subscripts subscripts;
    for (const Value& key : keys) {
        if (key.IsNumber()) subscripts.push_back(key);
        if (!key.IsText()) continue;
        auto part = SplitObjPath(key.Text());
        if (!part) return std::nullopt;
        subscripts.insert(subscripts.end(), part->begin(), part->end());
    }
    if (subscripts.size() > MaxSubscripts) return std::nullopt;
    return subscripts;
}

std::string buildDottedPath(std::span<const Value> keys) {
    std::string path;
    bool named = false;
    for (const Value& key : keys) {
        if (key.IsNumber()) {
            path += '[';
            Render(path, key, {});
            path += ']';
        } else {
            if (std::exchange(named, true)) path += '.';
            Render(path, key, {});
        }
    }
    return path;
}

KeyLocator::KeyLocator(Dictionary dict, std::string_view key) : _dict(std::move(dict)), _key(key) {
    if (!_dict) throw ArgumentNullError("dict");
}

bool KeyLocator::Exists() const {
    const Value* value = _dict.Find(_key.Text());
    return value && !value->IsNull();
}

Value KeyLocator::Get() const {
    const Value* value = _dict.Find(_key.Text());
    return value ? *value : Value();
}

void KeyLocator::Set(Value value) { _dict.Set(_key.Text(), std::move(value)); }
void KeyLocator::Del() { _dict.Remove(_key.Text()); }

PathLocator::PathLocator(Dictionary root, const Keys& keys) : _tip(std::move(root)) {
    auto subscripts = keys.Path() ? SplitObjPath(*keys.Path()) : SplitObjKeyPath(keys.List());
    if (!subscripts) throw DataError("Invalid path", keys.Dotted());
    if (subscripts->empty()) throw IndexOutOfRangeError("The keys name no place");
    _subscripts = std::move(*subscripts);
    for (; _tipIndex + 1 < _subscripts.size(); ++_tipIndex) {
        const Value* next = Find(_tip, _subscripts[_tipIndex]);
        if (!Suits(next, _subscripts[_tipIndex + 1])) return;
        _tip = Value(*next);
    }
    if (const Value* value = Find(_tip, _subscripts.back())) _value = *value;
}

bool PathLocator::Exists() const { return _value && !_value->IsNull(); }
Value PathLocator::Get() const { return _value.value_or(Value()); }

void PathLocator::Set(Value value) {
    CheckIndices(_tip, _subscripts, _tipIndex);
    for (; _tipIndex + 1 < _subscripts.size(); ++_tipIndex) {
        Value link = _subscripts[_tipIndex + 1].IsText() ? Value(Dictionary::New()) : Value(List::New());
        Store(_tip, _subscripts[_tipIndex], link);
        _tip = std::move(link);
    }
    Store(_tip, _subscripts[_tipIndex], std::move(value));
}

void PathLocator::Del() {
    if (_tipIndex + 1 < _subscripts.size()) return;
    const Value& last = _subscripts.back();
    if (last.IsText())
        _tip.AsDictionary().Remove(last.Text());
    else
        _tip.AsList().Truncate(IndexOf(last));
}

NonDictLocator::NonDictLocator(const Value& obj, const Keys& keys) : _type(obj.GetType()), _path(keys.Dotted()) {}

Value NonDictLocator::Get() const { Refuse("Non-Dictionary Get access: {0}"); }
void NonDictLocator::Set(Value) { Refuse("Non-Dictionary Set access: {0}"); }
void NonDictLocator::Del() { Refuse("Non-Dictionary Del access: {0}"); }
void NonDictLocator::Refuse(std::string_view format) const { throw DataError(Format(format, _type.Name()), _path); }

std::unique_ptr<ILocator> LocatorFactory::create(const Value& obj, const Keys& keys) {
    std::optional<std::string_view> path = keys.Path();
    if (!path) {
        if (keys.List().empty()) throw DataError("At least one element must be used as key or path");
        const Value& first = keys.List()[0];
        if (first.IsNull()) throw NullReferenceError("The first key is missing");
        if (first.IsNumber() || !Data::IsSimpleType(first)) throw DataError("The initial key or path must be a string");
        // Text() refuses anything but a text.
        if (keys.List().size() == 1) path = first.Text();
    }
    if (!obj.IsDictionary()) return std::make_unique<NonDictLocator>(obj, keys);
    if (!path) return std::make_unique<PathLocator>(obj.AsDictionary(), keys);
    if (path->find_first_of(DotOrOpenBracket) != path->npos)
        return std::make_unique<PathLocator>(obj.AsDictionary(), *path);
    return std::make_unique<KeyLocator>(obj.AsDictionary(), *path);
}
}
