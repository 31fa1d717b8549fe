#pragma once
#include "gs/data/convert.h"
#include "gs/data/errors.h"
#include "gs/data/locator.h"
#include "gs/data/log.h"
#include <concepts>
#include <optional>

namespace gs::data {

// Does the everyday work on data trees: building them, reading and writing single places, copying, merging and
// comparing.
//     Value state = Data::Obj("name", "Ada", "items", Data::Arr());
//     Data::Set(state, "items[0].count", 3);
//     int count = Data::Get<int>(state, {"items", 0, "count"});
//     std::string title = Data::Opt<std::string>(state, "title", "none");
// A place is named by a dotted path or by a list of keys and indices (see Keys). The tree must be a dictionary, or
// access to its places is a DataError.
class Data {
public:
    // Builds a dictionary. Keys and values take turns.
    template <class... T> static Dictionary Obj(const T&... keysAndValues) {
        const Value values[] = {Value(keysAndValues)..., Value()};
        return Build({values, sizeof...(keysAndValues)});
    }

    template <class... T> static List Arr(const T&... elements) {
        List list = List::New(sizeof...(elements));
        (list.Add(elements), ...);
        return list;
    }
    static Dictionary Build(std::span<const Value> keysAndValues);

    // The value as a dictionary that can be changed. None for a read-only view and for any other value.
    static Dictionary As(const Value& value);

    // These functions read a value. A null counts as absent. T is a number, bool, std::string, Dictionary, List, Value,
    // an enumeration, or a type that Value::Hold keeps. A value of another type is converted. If that is impossible, it
    // is a DataError.
    template <class T> static std::optional<T> GetProperty(const Value& obj, const Keys& keys) {
        return Unwrap<T>(Read(obj, keys, TypeOf<StoredAs<T>>));
    }

    // Like GetProperty, but an absent value is a DataError.
    template <class T> static T Get(const Value& obj, const Keys& keys) {
        return Require(obj, Read(obj, keys, TypeOf<StoredAs<T>>), keys).template As<T>();
    }

    template <class T> static T Opt(const Value& obj, const Keys& keys, std::type_identity_t<T> otherwise = T()) {
        Value value = Read(obj, keys, TypeOf<StoredAs<T>>);
        return value.IsNull() ? std::move(otherwise) : value.As<T>();
    }

    // Reads a value, and stores the default first if there is none. The default may be a function, which is called only
    // when it is needed.
    template <class T> static T GetOSD(const Value& obj, const Keys& keys, std::type_identity_t<T> otherwise) {
        return GetOSD<T>(obj, keys, [&] { return std::move(otherwise); });
    }
    template <class T, std::invocable F> static T GetOSD(const Value& obj, const Keys& keys, F&& otherwise) {
        if (Value value = Read(obj, keys, TypeOf<StoredAs<T>>); !value.IsNull()) return value.As<T>();
        Set(obj, keys, otherwise());
        return Opt<T>(obj, keys);
    }
    static bool Has(const Value& obj, const Keys& keys) { return Locator(obj, keys)->Exists(); }

    // Whether there is a value that converts to T.
    template <class T> static bool Has(const Value& obj, const Keys& keys) { return Has<T>(*Locator(obj, keys)); }
    template <class T> static bool Has(const ILocator& locator) {
        return locator.Exists() && TryConvert<T>(locator.Get());
    }

    // These functions write a value. Missing containers on the way are made. A value that stands in the way is
    // replaced.
    static void Set(const Value& obj, const Keys& keys, Value value) { Locator(obj, keys)->Set(std::move(value)); }
    static void SetIfParamNotNull(const Value& obj, const Keys& keys, Value value) {
        if (!value.IsNull()) Set(obj, keys, std::move(value));
    }

    // Deletes a key of a dictionary. An index truncates its list, so all later elements go too.
    static void Del(const Value& obj, const Keys& keys) { Locator(obj, keys)->Del(); }

    static std::unique_ptr<ILocator> Locator(const Value& obj, const Keys& keys) {
        return LocatorFactory::create(obj, keys);
    }

    template <class T> static std::optional<T> CastOrConvertValue(const Value& value) {
        return Unwrap<T>(Convert(value, TypeOf<StoredAs<T>>));
    }
    template <class T>
    static std::optional<T> ProcessValue(const Value& obj, const Value& value, const std::string& path) {
        return Unwrap<T>(Process(obj, value, path, TypeOf<StoredAs<T>>));
    }
    template <class T> static T CastValueIfNotNull(const Value& obj, const Value& value, const std::string& path) {
        return Require(obj, value, path).template As<T>();
    }
    static bool IsString(const Value& value) { return value.IsText(); }
    static bool IsNumber(const Value& value) { return value.IsNumber(); }

    // Whether it is a boolean, a character, a number or a text.
    static bool IsSimpleType(const Value& value);

    // Copies a tree. All containers are made anew as the SDK's own kind. Plain values, callbacks and types are shared
    // with the copy. Any other object is a DataError that names its place.
    static Value Clone(const Value& value);
    static Dictionary Clone(const Dictionary& dictionary);
    static List Clone(const List& list);

    // Copies all entries into the target. Where both have a key, the source wins.
    static void AddAll(const Dictionary& target, const Dictionary& source);
    template <class Map>
    requires requires { typename Map::mapped_type; }
    static void AddAll(Map& target, const Map& source) {
        for (const auto& [key, value] : source) target[key] = value;
    }

    // Answers a copy of `into`, completed with what `value` has in addition. Lists are joined and dictionaries merged;
    // other values of `into` stay.
    static Dictionary MergeData(const Dictionary& value, const Dictionary& into);

    // Answers the changes that turn one tree into another, as a list of entries: [path, value] sets a value and [path]
    // deletes one, where an index truncates its list. Only the server also sends [path<<, value], which appends. The
    // entries share their values with the new tree.
    static List GetDelta(const Dictionary& from, const Dictionary& to);

    // Whether two leaves count as the same, so that a delta needs no entry for them.
    static bool ValuesEqual(const Value& from, const Value& to);

    // Whether two values have the same type and content: 1 in 32 bits doesn't equal 1 in 64 bits. NaN equals itself. A
    // container or an object equals no other one.
    static bool Equals(const Value& a, const Value& b);

    // False for a double that is NaN or infinite, true for everything else.
    static bool isValidNumber(const Value& value);

    static Value Validate(const Value& value, const Value& root);

    // Answers a changed copy, or the changed tree itself if it is done in place. That tree then shares the delta's
    // values.
    static Value ApplyDelta(const Value& tree, const List& delta, bool inPlace = false);
    static Value ApplyDeltaInPlace(const Value& tree, const List& delta) { return ApplyDelta(tree, delta, true); }
    static bool isDelta(const List& list);

    // The paths of a delta's entries. The answer is empty for any other list.
    static List GetKeysFromDeltas(const List& list);

    // The paths of a delta, or the keys of a dictionary.
    static List GetKeys(const Value& value);

    // The first error among the values, or none.
    static std::exception_ptr FindError(std::span<const Value> values);
    static std::exception_ptr FindError(const List& list);

    static const log::Logger& Logger();

private:
    static Value Read(const Value& obj, const Keys& keys, const Type& type);
    static Value Process(const Value& obj, const Value& value, const Keys& keys, const Type& type);
    static const Value& Require(const Value& obj, const Value& value, const Keys& keys);
    template <class T> static std::optional<T> Unwrap(const Value& value) {
        return value.IsNull() ? std::nullopt : std::optional<T>(value.As<T>());
    }
};
}
