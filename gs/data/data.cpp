/*
 * Reads, clones, merges and compares trees, and describes the change between two of them as a
 * delta: a list of entries that hold a path and, unless something is removed, a value. GetDelta
 * has a DeltaBuilder walk both trees, and ApplyDelta replays the entries in their order. Two
 * measures of equality serve different callers: ValuesEqual converts between kinds, so that a
 * delta leaves out mere changes of type, while Equals wants the same type. Reading ends in
 * Convert, whose errors are wrapped in a DataError with the path.
 */
#include "gs/data/data.h"
#include "gs/data/descent.h"
#include "gs/data/format.h"
#include "gs/data/json.h"
#include "gs/data/key_utils.h"
#include "gs/data/text.h"
#include <cmath>

namespace gs::data {
namespace {
// A path of a delta that ends in this adds an element to its list.
constexpr std::string_view Append = "<<";

// These are the kinds that Clone has to treat. The others are taken over as they are.
bool IsCopied(const Value& value) {
    return value.IsDictionary() || value.IsList() || value.Kind() == ValueKind::Object;
}

// Whether it is a boolean, a character, a number, a text, a date or an enumeration value.
bool IsConvertible(const Value& value) { return !value.IsNull() && !IsCopied(value); }

Dictionary CloneOf(const Dictionary& dictionary) {
    Descent level;
    Dictionary copy = dictionary.Copy();
    for (auto [key, value] : copy) {
        if (!IsCopied(value)) continue;
        try {
            // Sets only keys that the copy already has, so the loop doesn't add entries to the
            // dictionary it runs over.
            copy.Set(key, Data::Clone(value));
        } catch (...) {
            // Each level wraps the error with its own key, so the keys on the way to the bad value
            // are reported together.
            throw DataError(std::current_exception(), std::string(key));
        }
    }
    return copy;
}

List CloneOf(const List& list) {
    Descent level;
    List copy = List::New(list.Count());
    for (const Value& value : list) {
        try {
            copy.Add(Data::Clone(value));
        } catch (...) {
            // The copy holds just the elements before the bad one, so its count is the index of
            // that one.
            throw DataError(std::current_exception(), Format("[{0}]", copy.Count()));
        }
    }
    return copy;
}

// Completes the result, which starts as a copy of `into`, with the entries of `value`.
void MergeInto(const Dictionary& value, const Dictionary& into, const Dictionary& result) {
    // What `into` holds wins over `value`, except that null gives way, lists are joined and
    // dictionaries are merged. With {a: 1, b: [1]} in `into` and {a: 2, b: [2], c: 3} in `value`
    // the result is {a: 1, b: [1, 2], c: 3}.
    for (auto [key, more] : value) {
        const Value* found = result.Find(key);
        if (!found || found->IsNull()) {
            result.Set(key, more);
        } else if (found->IsList()) {
            // The key is sure to be in `into`: the result began as its copy, and a key of `value`
            // is met only once.
            List old = into.Find(key)->AsList();
            if (!old.IsOwn()) throw ArgumentNullError("list");
            List joined = List::New(old.Count() + 1);
            for (const Value& element : old) joined.Add(element);
            if (List added = more.AsList(); added && added.IsOwn())
                for (const Value& element : added) joined.Add(element);
            else
                joined.Add(more);
            result.Set(key, joined);
        } else if (found->IsDictionary()) {
            // The inner dictionary is completed in place. That is why the result has to be a deep
            // copy: with a shallow one this would change `into`. A value that is no dictionary
            // replaces the old dictionary.
            if (Dictionary added = Data::As(more))
                MergeInto(added, into.Find(key)->AsDictionary(), found->AsDictionary());
            else
                result.Set(key, more);
        }
    }
}

// Walks two trees side by side. A path becomes text only when an entry is added to the delta.
class DeltaBuilder {
public:
    // A builder is good for one delta, because the list grows from call to call.
    List Build(const Dictionary& from, const Dictionary& to) {
        BuildDictionary(from, to, nullptr);
        return _delta;
    }

private:
    // One step of the way from the root down to a value.
    struct Step {
        // Points into the stack frame of a caller further up, so a step must not outlive the walk
        // below it. It is null for a key of the root.
        const Step* above;
        // The key, if the step goes into a dictionary.
        std::string_view key;
        // The index, if the step goes into a list.
        std::size_t index;
        bool isIndex;
    };

    // Whether the entries from `start` on, which lie at or below the key, do what they should. A path drops the
    // backslashes of a key, and one that ends in << appends.
    bool HavePaths(std::string_view key, std::size_t start) const {
        // Take the key a<< as an example: an entry for a<<.b is fine, but one for a<< itself would
        // append to the list a.
        if (key.find('\\') != key.npos) return false;
        if (key.ends_with(Append))
            for (std::size_t i = start; i < _delta.Count(); ++i)
                if (_delta[i].AsList()[0].Text().ends_with(Append)) return false;
        return true;
    }

    void AppendPath(const Step& step) {
        // The steps above are written first, so the text grows from the root down. The steps
        // items, 2 and a.b become items[2].a\.b, with a backslash that keeps the last dot from
        // parting the key.
        if (step.above) AppendPath(*step.above);
        if (step.isIndex) {
            _path += '[';
            AppendNumber(_path, std::uint64_t(step.index));
            _path += ']';
            return;
        }
        if (step.above) _path += '.';
        for (char character : step.key) {
            if (character == '.' || character == '[') _path += '\\';
            _path += character;
        }
    }

    template <class... T> void Enter(const Step& step, const T&... value) {
        // Without a value the entry is a path alone, which ApplyDelta takes as a removal.
        _path.clear();
        AppendPath(step);
        _delta.Add(Data::Arr(_path, value...));
    }

    // Compares all entries on one level of the trees. The root has no step.
    void BuildDictionary(const Dictionary& from, const Dictionary& to, const Step* place) {
        Descent level;
        // Entries from here on belong to this dictionary and can be withdrawn together.
        std::size_t start = _delta.Count();
        bool descended = false;
        bool unnamed = false;
        auto process = [&](std::string_view key, const Value* a, const Value* b) {
            std::size_t before = _delta.Count();
            Step step{place, key, 0, false};
            descended |= ProcessKey(step, a, b);
            if (_delta.Count() == before || HavePaths(key, before)) return;
            // Takes back entries whose paths would do something else. Below the root the
            // dictionary is then sent as a whole, while at the root the key can only be sent
            // alone.
            _delta.Truncate(before);
            if (place)
                unnamed = true;
            else
                EnterRootKey(key, b);
        };

        KeyUtils::ForEach(from, to, process);

        // If at least as many entries arose as the old dictionary had keys, one entry with the
        // whole new dictionary replaces them. Below p the change from {a: 1, b: 2} to {a: 3, b: 4}
        // is sent as p with {a: 3, b: 4}. New keys count too, but a single container that was
        // compared inside prevents this.
        std::size_t keys = from.Count();
        bool allChanged = keys >= 2 && !descended && _delta.Count() - start >= keys;
        // No path can set this dictionary as a whole.
        if (place && place->key.ends_with(Append)) allChanged = false;
        if (place && (unnamed || allChanged)) {
            // The entry that takes their place is checked by the level above in its turn. If its
            // path is no good either, the replacement moves up another level.
            _delta.Truncate(start);
            Enter(*place, to);
        }
    }

    // Answers whether it went into a container.
    bool ProcessKey(const Step& step, const Value* from, const Value* to) {
        Value none;
        const Value* a = from ? from : &none;
        const Value* b = to ? to : &none;
        // An old number that is infinite or NaN is treated as null, so a valid new value is sent.
        if (!Data::isValidNumber(*a)) {
            Data::Logger().Error("Detected invalid number in delta: {0}", step.key);
            a = &none;
        }
        // A new number that is infinite or NaN gets no entry, so whoever applies the delta keeps
        // the old value.
        if (a->IsSame(*b) || !Data::isValidNumber(*b)) return false;
        if (!to)
            Enter(step);
        else if (!from)
            Enter(step, *b);
        else
            return ProcessPair(step, *a, *b, step.key);
        return false;
    }

    bool ProcessPair(const Step& step, const Value& a, const Value& b, std::string_view key) {
        if (a.IsDictionary() && b.IsDictionary()) {
            BuildDictionary(a.AsDictionary(), b.AsDictionary(), &step);
            return true;
        }
        if (a.IsList() && b.IsList()) {
            BuildList(a.AsList(), b.AsList(), step, key);
            return true;
        }
        // Equal after conversion is enough: from the integer 1 to the double 1.0 there is no
        // entry. A container against something else is never equal here and is sent whole.
        if (!Data::ValuesEqual(a, b)) Enter(step, b);
        return false;
    }

    void BuildList(const List& from, const List& to, const Step& place, std::string_view key) {
        Descent level;
        std::size_t length = from.Count();
        Step step{&place, {}, 0, true};
        // Goes by position and not by content, so an element removed in front changes the ones
        // behind it unless they are equal to their neighbours.
        for (const Value& b : to) {
            Value none;
            const Value* a = step.index < length ? &from[step.index] : &none;
            if (!Data::isValidNumber(*a)) {
                Data::Logger().Error("Detected invalid number in delta array: {0}", key);
                a = &none;
            }
            if (Data::isValidNumber(b)) {
                if (step.index >= length)
                    Enter(step, b);
                else if (!a->IsSame(b))
                    ProcessPair(step, *a, b, key);
            }
            // Moves on even if the element was left out, because the index has to remain the
            // position in both lists.
            ++step.index;
        }
        // The new list is shorter. A path to the first surplus element, without a value, stands
        // for the whole rest: from [1, 2, 3] to [1] only the path with [1] is sent.
        if (step.index < length) Enter(step);
    }

    // At the root a key with a backslash can still be sent, because a single text without dot and bracket is taken as
    // it stands.
    void EnterRootKey(std::string_view key, const Value* value) {
        if (key.ends_with(Append) || key.find_first_of(LocatorFactory::DotOrOpenBracket) != key.npos)
            Data::Logger().Error("No path can name this key, its change is left out of the delta: {0}", key);
        else
            _delta.Add(value ? Data::Arr(key, *value) : Data::Arr(key));
    }

    List _delta = List::New();
    // The text of the current path, built anew by each Enter.
    std::string _path;
};

// Drops zeros at the end: 1.50 becomes 1.5.
Decimal Shortened(Decimal decimal) {
    while (decimal.Scale && decimal.Digits % 10 == 0) decimal = {decimal.Digits / 10, std::uint8_t(decimal.Scale - 1)};
    return decimal;
}

bool HasFraction(const Value& number) {
    if (number.Kind() == ValueKind::Decimal) return Shortened(number.As<Decimal>()).Scale > 0;
    double real = 0;
    if (number.Kind() == ValueKind::Double) real = number.As<double>();
    if (number.Kind() == ValueKind::Single) real = number.As<float>();
    // True for NaN, which differs even from itself. For an integer both sides are 0.
    return real != std::trunc(real);
}

// Two NaNs count as equal here, unlike with ==. Otherwise ConstructOverlay would find a change in
// a value that stayed NaN.
bool IsEqual(double a, double b) { return a == b || (std::isnan(a) && std::isnan(b)); }
}

Dictionary Data::Build(std::span<const Value> keysAndValues) {
    Dictionary dictionary = Dictionary::New(keysAndValues.size() / 2);
    // Keys stand at even places with their values behind them. An odd count is noticed only at the
    // last key, after the pairs before it were added.
    for (std::size_t i = 0; i < keysAndValues.size(); i += 2) {
        if (i + 1 == keysAndValues.size()) throw IndexOutOfRangeError("The last key has no value");
        if (keysAndValues[i].IsNull()) throw ArgumentNullError("key");
        dictionary.Add(keysAndValues[i].Text(), keysAndValues[i + 1]);
    }
    return dictionary;
}

Dictionary Data::As(const Value& value) {
    Dictionary dictionary = value.AsDictionary();
    // Both reasons for having no usable dictionary end in none, so MergeInto gets by with one
    // check.
    return dictionary && dictionary.IsOwn() ? dictionary : nullptr;
}

Value Data::Read(const Value& obj, const Keys& keys, const Type& type) {
    Value value;
    // A path without dot and bracket is one key, which is looked up directly and spares the
    // locator. An escaped dot is still a dot, so such a path takes the longer way.
    if (auto& path = keys.Path();
        path && obj.IsDictionary() && path->find_first_of(LocatorFactory::DotOrOpenBracket) == path->npos) {
        if (const Value* found = obj.AsDictionary().Find(*path)) value = *found;
    } else {
        value = Locator(obj, keys)->Get();
    }
    // Null is handed back unconverted. It is up to the caller to insist on a value, as Require
    // does.
    return value.IsNull() || &value.GetType() == &type ? value : Process(obj, value, keys, type);
}

Value Data::Process(const Value& obj, const Value& value, const Keys& keys, const Type& type) {
    try {
        return Convert(value, type);
    } catch (const Error&) {
        // Keeps the error of Convert as the cause and adds the path and the document it was read
        // from.
        throw DataError(std::current_exception(),
                        Format("Property type mismatch. Expected={0} Found={1} Data={2}", type.Name(),
                               value.GetType().Name(), JSON::Stringify(obj)),
                        keys.Dotted());
    }
}

const Value& Data::Require(const Value& obj, const Value& value, const Keys& keys) {
    // A key that is there but holds null counts as missing too.
    if (value.IsNull()) throw DataError(Format("Missing property: j={0}", JSON::Stringify(obj)), keys.Dotted());
    return value;
}

bool Data::IsSimpleType(const Value& value) {
    // Dates are not among them, although ValuesEqual converts them like the others.
    return value.IsNumber() || value.IsText() || value.Kind() == ValueKind::Boolean ||
           value.Kind() == ValueKind::Character;
}

Value Data::Clone(const Value& value) {
    if (value.IsDictionary()) return CloneOf(value.AsDictionary());
    if (value.IsList()) return CloneOf(value.AsList());
    // Functions and types are passed on as they are. Any other object is refused.
    if (value.Kind() == ValueKind::Object && !value.Is<std::function<void()>>() && !value.Is<const Type*>())
        throw DataError(Format("Can't clone object with invalid data type '{0}'", value.GetType().FullName));
    return value;
}

Dictionary Data::Clone(const Dictionary& dictionary) { return dictionary ? CloneOf(dictionary) : nullptr; }
List Data::Clone(const List& list) { return list ? CloneOf(list) : nullptr; }

void Data::AddAll(const Dictionary& target, const Dictionary& source) {
    // Here the source wins over what the target has, the reverse of MergeData.
    for (auto [key, value] : source) target.Set(key, value);
}

Dictionary Data::MergeData(const Dictionary& value, const Dictionary& into) {
    // The merge writes into its result, so `into` is cloned first and stays as it was.
    Dictionary result = Clone(into);
    MergeInto(value, into, result);
    return result;
}

List Data::GetDelta(const Dictionary& from, const Dictionary& to) { return DeltaBuilder().Build(from, to); }

bool Data::ValuesEqual(const Value& from, const Value& to) {
    // A text on the left is never converted: "1" doesn't equal the number 1.
    if (from.IsText()) return to.IsText() && from.Text() == to.Text();
    if (to.Kind() == ValueKind::Boolean) return from.Kind() == ValueKind::Boolean && from.As<bool>() == to.As<bool>();
    if (!IsConvertible(from) || !IsConvertible(to)) return false;
    // The integer is converted, because a double has room for fewer digits.
    if (from.IsInteger() && to.Kind() == ValueKind::Double) return ValuesEqual(to, from);
    // 4.5 converts to 4 but doesn't equal it.
    if (to.IsInteger() && from.IsNumber() && HasFraction(from)) return false;
    Value converted;
    // Converts to the type of `to`, so that Equals sees two values of one type. The decimal 2.50
    // becomes the double 2.5 and equals it.
    return TryConvert(from, to.GetType(), converted) == Conversion::Done && Equals(converted, to);
}

bool Data::Equals(const Value& a, const Value& b) {
    // The type has to match exactly: 1 as Int32 and 1 as Int64 differ.
    if (&a.GetType() != &b.GetType()) return false;
    switch (a.Kind()) {
    case ValueKind::Boolean: return a.As<bool>() == b.As<bool>();
    case ValueKind::Text: return a.Text() == b.Text();
    case ValueKind::Single: return IsEqual(a.As<float>(), b.As<float>());
    case ValueKind::Double: return IsEqual(a.As<double>(), b.As<double>());
    // 1.50 has the digits 150 and 1.5 has 15, so they can be compared only without the zeros at
    // the end.
    case ValueKind::Decimal: return Shortened(a.As<Decimal>()) == Shortened(b.As<Decimal>());
    case ValueKind::Date: return a.As<DateTime>() == b.As<DateTime>();
    case ValueKind::UInt8:
    case ValueKind::UInt16:
    case ValueKind::UInt32:
    case ValueKind::UInt64:
    case ValueKind::Character: return a.Unsigned() == b.Unsigned();
    case ValueKind::Null:
    case ValueKind::Dictionary:
    case ValueKind::List:
    // Containers are not compared by content. Who needs that has to walk them, as Compare does for
    // overlays.
    case ValueKind::Object: return a.IsSame(b);
    default: return a.Signed() == b.Signed();
    }
}

bool Data::isValidNumber(const Value& value) {
    // Only a double can fail. What is no number passes as well, so callers needn't check the kind
    // first.
    return value.Kind() != ValueKind::Double || std::isfinite(value.As<double>());
}
Value Data::Validate(const Value& value, const Value&) { return value; }

Value Data::ApplyDelta(const Value& tree, const List& delta, bool inPlace) {
    // The entries' own lists may change on the way.
    if (!inPlace) return ApplyDelta(Clone(tree), Clone(delta), true);
    if (!delta) return tree;
    // The order counts: an entry finds the tree as the ones before it left it.
    for (const Value& element : delta) {
        List entry = element.AsList();
        if (!entry || (entry.Count() && entry[0].IsNull()))
            throw NullReferenceError("An entry of a delta needs a path");
        std::string_view path = entry[0].Text();
        if (path.ends_with(Append)) {
            // For scores<< with 5 the list at scores gets a 5 at its end. If there is no list, a
            // new one is made, which is why it has to be set afterwards.
            auto locator = Locator(tree, path.substr(0, path.size() - Append.size()));
            List list = locator->Get().AsList();
            if (!list) list = List::New();
            list.Add(entry[1]);
            locator->Set(list);
        } else if (entry.Count() == 1) {
            Del(tree, path);
        } else {
            Set(tree, path, entry[1]);
        }
    }
    return tree;
}

bool Data::isDelta(const List& list) {
    for (const Value& element : list) {
        // An entry is a list of at most two elements that begins with a text. An empty list passes
        // as a delta without changes.
        List entry = element.AsList();
        if (!entry || entry.Count() > 2 || (entry.Count() && !entry[0].IsText())) return false;
    }
    return true;
}

List Data::GetKeysFromDeltas(const List& list) {
    List keys = List::New();
    // A list that is no delta gives no keys and no error.
    if (isDelta(list))
        for (const Value& entry : list) keys.Add(entry.AsList()[0]);
    return keys;
}

List Data::GetKeys(const Value& value) {
    if (value.IsNull()) throw NullReferenceError("There is nothing to take keys from");
    // From a delta come whole paths such as a.b, from a dictionary only the keys of its top level.
    if (value.IsList()) return GetKeysFromDeltas(value.AsList());
    if (!value.IsDictionary())
        throw DataError(Format(
            "Can not get keys from a data structure which is not a list of deltas or dictionary. Data={0} Type={1}",
            JSON::Stringify(value), value.GetType().Name()));
    List keys = List::New();
    for (auto [key, unused] : value.AsDictionary()) keys.Add(key);
    return keys;
}

std::exception_ptr Data::FindError(std::span<const Value> values) {
    // An error travels in the tree as an ordinary value. The first one is returned and not thrown.
    for (const Value& value : values)
        if (auto* error = value.Held<std::exception_ptr>()) return *error;
    return nullptr;
}

std::exception_ptr Data::FindError(const List& list) {
    if (list)
        for (const Value& value : list)
            if (auto* error = value.Held<std::exception_ptr>()) return *error;
    return nullptr;
}

const log::Logger& Data::Logger() {
    // Made at the first call, so it doesn't depend on the order in which static objects of
    // different files are set up.
    static const log::Logger logger = LoggerFactory::GetLogger("gs.data.Data");
    return logger;
}
}
