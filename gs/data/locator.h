#pragma once
#include "gs/data/value.h"
#include <initializer_list>
#include <memory>
#include <optional>
#include <span>
#include <vector>

// Names places in data trees and gives access to them.

namespace gs::data {

// Names a place by a dotted path, "items[3].name", or by keys and indices, {"items", 3, "name"}. Each text among
// several keys may itself be a dotted path. In a path a backslash makes the next character part of the key, so a\.b is
// one key. A single text without dot and bracket is a key as it stands. Use this class for arguments only, because it
// refers to the texts and keys that it was made from.
class Keys {
public:
    Keys(const char* path) : _path(path) {}
    Keys(std::string_view path) : _path(path) {}
    Keys(const std::string& path) : _path(path) {}
    Keys(std::initializer_list<Value> keys) : _keys(keys.begin(), keys.size()) {}
    Keys(std::span<const Value> keys) : _keys(keys) {}

    const std::optional<std::string_view>& Path() const { return _path; }

    // The keys and indices, when the place was not named by a path.
    std::span<const Value> List() const { return _keys; }

    // The place as text for messages, such as items[3].name.
    std::string Dotted() const;

private:
    std::optional<std::string_view> _path;
    std::span<const Value> _keys;
};

// The steps from the root of a tree to a place: texts are keys of dictionaries, numbers are indices of lists.
using Subscripts = std::vector<Value>;
constexpr std::size_t MaxSubscripts = 512;

// Answers none for an invalid path.
std::optional<Subscripts> SplitObjPath(std::string_view path);

// Answers none when one of the texts is an invalid path.
std::optional<Subscripts> SplitObjKeyPath(std::span<const Value> keys);

std::string buildDottedPath(std::span<const Value> keys);

// Gives access to one place of a tree, which is found when the locator is made. After a Set, a locator may still answer
// the old value.
class ILocator {
public:
    virtual ~ILocator() = default;

    // Whether there is a value other than null.
    virtual bool Exists() const = 0;

    virtual Value Get() const = 0;
    virtual void Set(Value value) = 0;
    virtual void Del() = 0;
};

// A single key of one dictionary.
class KeyLocator : public ILocator {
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

// A place further down in the tree below a dictionary.
class PathLocator : public ILocator {
public:
    PathLocator(Dictionary root, const Keys& keys);
    bool Exists() const override;
    Value Get() const override;
    void Set(Value value) override;
    void Del() override;

private:
    Subscripts _subscripts;

    // The deepest container on the way that exists.
    Value _tip;

    // Which of the subscripts leads on from there.
    std::size_t _tipIndex = 0;

    // None when there is nothing at the place.
    std::optional<Value> _value;
};

// Stands for any place in a value that is no dictionary. Access to it is refused.
class NonDictLocator : public ILocator {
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
    // A single text that contains one of these characters is a path, any other is a key.
    static constexpr std::string_view DotOrOpenBracket = ".[";

    static std::unique_ptr<ILocator> create(const Value& obj, const Keys& keys);
};
}
