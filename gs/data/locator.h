#pragma once
#include "gs/data/value.h"
#include <initializer_list>
#include <memory>
#include <optional>
#include <span>
#include <vector>

// Places in data trees: how they are named, and access to one of them.

namespace gs::data {

// A place named by a dotted path, "items[3].name", or by keys and indices, {"items", 3, "name"}. A text among several keys is a dotted path itself.
// In a path a backslash makes the next character part of the key: a\.b is one key. A single text without dot and bracket is a key as it stands.
// Meant for arguments: it refers to what it was made from.
class Keys {
public:
    Keys(const char* path) : _path(path) {}
    Keys(std::string_view path) : _path(path) {}
    Keys(const std::string& path) : _path(path) {}
    Keys(std::initializer_list<Value> keys) : _keys(keys.begin(), keys.size()) {}
    Keys(std::span<const Value> keys) : _keys(keys) {}

    const std::optional<std::string_view>& Path() const { return _path; }
    std::span<const Value> List() const { return _keys; } // without a path
    std::string Dotted() const;                           // as text, for messages: items[3].name

private:
    std::optional<std::string_view> _path;
    std::span<const Value> _keys;
};

using Subscripts = std::vector<Value>; // texts are keys of dictionaries, numbers are indices of lists
constexpr std::size_t MaxSubscripts = 512;

std::optional<Subscripts> SplitObjPath(std::string_view path);          // none for an invalid path
std::optional<Subscripts> SplitObjKeyPath(std::span<const Value> keys); // none when one of the texts is invalid
std::string buildDottedPath(std::span<const Value> keys);

// One place of a tree, found when it is made. After a Set it still tells what it found first.
class ILocator {
public:
    virtual ~ILocator() = default;
    virtual bool Exists() const = 0; // whether a value is there that is not null
    virtual Value Get() const = 0;
    virtual void Set(Value value) = 0;
    virtual void Del() = 0;
};

class KeyLocator : public ILocator { // one key of one dictionary
public:
    KeyLocator(Dictionary dict, std::string_view key);
    bool Exists() const override;
    Value Get() const override;
    void Set(Value value) override;
    void Del() override;

private:
    Dictionary _dict;
    Value _key;
};

class PathLocator : public ILocator { // a walk from a dictionary down
public:
    PathLocator(Dictionary root, const Keys& keys);
    bool Exists() const override;
    Value Get() const override;
    void Set(Value value) override;
    void Del() override;

private:
    Subscripts _subscripts;
    Value _tip;                  // the deepest container that the walk reached
    std::size_t _tipIndex = 0;   // the subscript to be applied to it
    std::optional<Value> _value; // none when nothing is at the place
};

class NonDictLocator : public ILocator { // a place in something that has none
public:
    NonDictLocator(const Value& obj, const Keys& keys);
    bool Exists() const override { return false; }
    Value Get() const override;
    void Set(Value value) override;
    void Del() override;

private:
    [[noreturn]] void Refuse(std::string_view format) const;
    const Type& _type;
    std::string _path;
};

class LocatorFactory {
public:
    static constexpr std::string_view DotOrOpenBracket = ".["; // a single text with one of these is a path
    static std::unique_ptr<ILocator> create(const Value& obj, const Keys& keys);
};
}
