#pragma once
#include "gs/data/type.h"
#include <atomic>
#include <cstring>
#include <memory>
#include <utility>
#include <vector>

// Data trees hold whatever the SDK stores or sends: the parameters and answers of server operations, the player's state
// and the configuration. Each node of a tree is a Value.
//     Value tree = Data::Obj("coins", 5, "items", Data::Arr("axe", "rope"));
// Dictionaries and lists are references. Copying a Value, a Dictionary or a List never copies what is inside, and a
// change through one is seen through all. A tree must not contain itself.

namespace gs::data {

// The number Digits / 10^Scale.
struct Decimal {
    std::int64_t Digits = 0;
    std::uint8_t Scale = 0;
    bool operator==(const Decimal&) const = default;
};

// Counts ticks of 100 nanoseconds since midnight of 1 January of year 1.
struct DateTime {
    enum Zone : std::uint8_t { Unspecified, Utc, Local };
    std::int64_t Ticks = 0;
    Zone In = Unspecified;
    bool operator==(const DateTime&) const = default;
};

// The shared part of long texts, containers and objects, which counts its references. Counting is safe across threads,
// but changing a container is not.
struct Shared {
    explicit Shared(ValueKind kind) : kind(kind) {}
    void Retain() { references.fetch_add(1, std::memory_order_relaxed); }
    void Release() {
        if (references.load(std::memory_order_acquire) == 1 || references.fetch_sub(1, std::memory_order_acq_rel) == 1)
            Free(this);
    }

    // Frees what nobody refers to any longer. The tree below it may be of any depth.
    static void Free(Shared* last);

    std::atomic<std::uint32_t> references = 1;
    const ValueKind kind;
};

// The counted part of whatever can own further values.
struct Branch : Shared {
    using Shared::Shared;

    // Links the branches that wait to be freed.
    Branch* next = nullptr;
};

class Reference {
public:
    Reference() = default;
    Reference(const Reference& other) : _body(other._body) {
        if (_body) _body->Retain();
    }
    Reference(Reference&& other) noexcept : _body(std::exchange(other._body, nullptr)) {}
    Reference& operator=(Reference other) noexcept {
        std::swap(_body, other._body);
        return *this;
    }
    ~Reference() {
        if (_body) _body->Release();
    }

    explicit operator bool() const { return _body; }

    // Whether both refer to the same container.
    bool operator==(const Reference& other) const { return _body == other._body; }

protected:
    friend class Value;

    // Takes over one count of the body.
    explicit Reference(Shared* body) : _body(body) {}

    Shared* _body = nullptr;
};

// A dictionary or list from outside the SDK. Trees can hold, read and walk it, but not change it. The values that it
// hands out must live as long as it stays unchanged.
class DictionaryView {
public:
    virtual ~DictionaryView() = default;
    virtual std::size_t Count() const = 0;

    // Answers null when the key is absent.
    virtual const Value* Find(std::string_view key) const = 0;

    // Walks the entries. Start with position 0; false means that there are no more.
    virtual bool Next(std::size_t& position, std::string_view& key, const Value*& value) const = 0;
};
class ListView {
public:
    virtual ~ListView() = default;
    virtual std::size_t Count() const = 0;
    virtual const Value& At(std::size_t index) const = 0;
};

// Entries with text keys, in the order in which they were added, also after deletions. A Dictionary made without New or
// Of refers to none, and using it is a NullReferenceError.
class Dictionary : public Reference {
public:
    struct Entry {
        // Valid until the dictionary changes.
        std::string_view key;
        const Value& value;
    };
    class Iterator;

    Dictionary() = default;
    Dictionary(std::nullptr_t) {}
    static Dictionary New(std::size_t room = 0);
    static Dictionary Of(std::shared_ptr<const DictionaryView> view);

    // False for a read-only view. It refuses every change with a NotSupportedError.
    bool IsOwn() const;

    std::size_t Count() const;

    // Answers null when the key is absent.
    const Value* Find(std::string_view key) const;
    bool Has(std::string_view key) const { return Find(key); }

    // A new key comes last, an old one keeps its place.
    void Set(std::string_view key, Value value) const;

    // Adds a new key. One that is there already is a DuplicateKeyError.
    void Add(std::string_view key, Value value) const;

    // Entries may be removed while the dictionary is walked.
    bool Remove(std::string_view key) const;

    void Clear() const;
    void Reserve(std::size_t room) const;

    // Copies this level only. Containers inside are shared with the copy.
    Dictionary Copy() const;

    Iterator begin() const;
    Iterator end() const;

    // The entries in the key order of the whole SDK (CompareKeys).
    std::vector<Entry> Sorted() const;

private:
    using Reference::Reference;
    friend class Value;
};

class List : public Reference {
public:
    class Iterator;

    List() = default;
    List(std::nullptr_t) {}
    static List New(std::size_t room = 0);
    static List Of(std::shared_ptr<const ListView> view);

    bool IsOwn() const;
    std::size_t Count() const;

    // An index past the end is an IndexOutOfRangeError.
    const Value& operator[](std::size_t index) const;

    void Set(std::size_t index, Value value) const;
    void Add(Value value) const;

    // Keeps the first so many elements and drops the rest.
    void Truncate(std::size_t count) const;
    void Clear() const { Truncate(0); }
    void Reserve(std::size_t room) const;

    Iterator begin() const;
    Iterator end() const;

private:
    using Reference::Reference;
    friend class Value;
};

struct Object : Branch {
    explicit Object(const Type& type) : Branch(ValueKind::Object), type(type) {}
    virtual ~Object() = default;
    const Type& type;
};
template <class T> struct Holder final : Object {
    explicit Holder(T value) : Object(TypeOf<T>), value(std::move(value)) {}
    T value;
};

class Value {
public:
    Value() : _wide{ValueKind::Null} {}
    Value(std::nullptr_t) : Value() {}
    Value(bool value) : _wide{ValueKind::Boolean} { _wide.whole = value; }

    // An integer keeps its exact width and sign. A char32_t is a character.
    template <class T>
    requires(std::is_integral_v<T> && !std::is_same_v<T, bool> && !std::is_same_v<T, char>) Value(T value)
        : _wide{TypeOf<StoredAs<T>>.Kind} {
        _wide.whole = std::int64_t(value);
    }

    // A char could be meant as a number, a character or a text. Write a text or a char32_t instead.
    Value(char) = delete;

    Value(float value) : _wide{ValueKind::Single} { _wide.single = value; }
    Value(double value) : _wide{ValueKind::Double} { _wide.real = value; }
    Value(Decimal value) : _wide{ValueKind::Decimal, value.Scale} { _wide.whole = value.Digits; }
    Value(DateTime value) : _wide{ValueKind::Date, value.In} { _wide.whole = value.Ticks; }
    template <class E>
    requires std::is_enum_v<E> Value(E value) : _wide{ValueKind::Enumeration, 0, std::int32_t(value)} {
        _wide.type = &TypeOf<E>;
    }

    // A value of an enumeration of which only the type is known.
    Value(const Type& enumeration, std::int32_t number) : _wide{ValueKind::Enumeration, 0, number} {
        _wide.type = &enumeration;
    }
    Value(std::string_view text) { SetText(text); }
    Value(const std::string& text) { SetText(text); }
    Value(const char* text) : Value() {
        if (text) SetText(text);
    }

    // Without this line a pointer would silently become a boolean.
    template <class T> Value(const T*) = delete;

    Value(Dictionary dictionary) : _wide{ValueKind::Dictionary} { Take(dictionary); }
    Value(List list) : _wide{ValueKind::List} { Take(list); }
    Value(std::exception_ptr error) : Value() {
        if (error) *this = Hold(std::move(error));
    }

    // Keeps any other object, under the name that TypeOf<T> gives it.
    template <class T> static Value Hold(T object) {
        Value value;
        value._wide.kind = ValueKind::Object;
        value._wide.shared = new Holder<T>(std::move(object));
        return value;
    }

    Value(const Value& other) { Copy(other); }
    Value(Value&& other) noexcept {
        std::memcpy(static_cast<void*>(this), &other, sizeof(Value));
        other._wide.kind = ValueKind::Null;
    }
    Value& operator=(const Value& other) { return *this = Value(other); }

    // The old content is released last, because it may own the other value.
    Value& operator=(Value&& other) noexcept {
        Value old(std::move(*this));
        std::memcpy(static_cast<void*>(this), &other, sizeof(Value));
        other._wide.kind = ValueKind::Null;
        return *this;
    }

    ~Value() {
        if (IsShared()) _wide.shared->Release();
    }

    ValueKind Kind() const { return _wide.kind; }

    // The type of null is TypeOf<std::nullptr_t>.
    const Type& GetType() const;

    bool IsNull() const { return Kind() == ValueKind::Null; }
    bool IsNumber() const { return Kind() >= ValueKind::Int8 && Kind() <= ValueKind::Decimal; }
    bool IsInteger() const { return Kind() >= ValueKind::Int8 && Kind() <= ValueKind::UInt64; }
    bool IsText() const { return Kind() == ValueKind::Text; }
    bool IsDictionary() const { return Kind() == ValueKind::Dictionary; }
    bool IsList() const { return Kind() == ValueKind::List; }
    template <class T> bool Is() const { return &GetType() == &TypeOf<StoredAs<T>>; }

    // Answers the content if it is of exactly this type. Any other type is an InvalidCastError. For conversions see
    // gs/data/convert.h.
    template <class T> T As() const;

    // The characters stay valid as long as this value is unchanged.
    std::string_view Text() const& {
        if (Kind() != ValueKind::Text) RefuseCast(TypeOf<std::string>);
        return _short.size == Long ? LongCharacters() : std::string_view(_short.text, _short.size);
    }
    std::string Text() && { return std::string(std::as_const(*this).Text()); }

    // Reads an integer, or the number of an enumeration value. From a file, a large number comes back unsigned.
    std::int64_t Signed() const;

    // Reads an integer from 0 on, or the code of a character.
    std::uint64_t Unsigned() const;

    // Answers none for anything but a dictionary.
    Dictionary AsDictionary() const;

    // Answers none for anything but a list.
    List AsList() const;

    template <class T> const T* Held() const {
        return Is<T>() && Kind() == ValueKind::Object ? &static_cast<Holder<T>*>(_wide.shared)->value : nullptr;
    }

    // Whether both share one container, object or long text, or are both null.
    bool IsSame(const Value& other) const;

private:
    // Stands in place of a short text's size when the text is a long one, kept outside.
    static constexpr std::uint8_t Long = 0xFF;

    struct Wide {
        ValueKind kind;

        // The scale of a decimal, the zone of a date, or Long.
        std::uint8_t detail = 0;

        std::int32_t number = 0;
        union {
            // An integer. Signed kinds are widened, unsigned ones keep their bits.
            std::int64_t whole = 0;

            float single;
            double real;
            const Type* type;
            Shared* shared;
        };
    };
    struct Short {
        ValueKind kind;
        std::uint8_t size;
        char text[14];
    };
    union {
        Wide _wide;
        Short _short;
    };

    bool IsShared() const { return Kind() >= ValueKind::Text && (Kind() != ValueKind::Text || _short.size == Long); }
    void Copy(const Value& other) {
        std::memcpy(static_cast<void*>(this), &other, sizeof(Value));
        if (IsShared()) _wide.shared->Retain();
    }
    void SetText(std::string_view text);

    // Takes the container over. A reference to none becomes null.
    void Take(Reference& container) {
        _wide.shared = std::exchange(container._body, nullptr);
        if (!_wide.shared) _wide.kind = ValueKind::Null;
    }

    std::string_view LongCharacters() const;
    [[noreturn]] void RefuseCast(const Type& to) const;
};
static_assert(sizeof(Value) == 16);

class Dictionary::Iterator {
public:
    Entry operator*() const { return {_key, *_value}; }
    Iterator& operator++() {
        Step();
        return *this;
    }
    bool operator==(const Iterator& other) const { return _value == other._value; }

private:
    friend class Dictionary;
    void Step();
    const Shared* _body = nullptr;
    std::size_t _position = 0;
    std::string_view _key;

    // Null at the end.
    const Value* _value = nullptr;
};

class List::Iterator {
public:
    const Value& operator*() const;
    Iterator& operator++() {
        ++_position;
        return *this;
    }
    bool operator==(const Iterator& other) const { return _position == other._position; }

private:
    friend class List;
    const Shared* _body = nullptr;
    std::size_t _position = 0;
};

template <class T> T Value::As() const {
    if constexpr (std::is_same_v<T, Value>) {
        return *this;
    } else {
        if (!Is<T>()) RefuseCast(TypeOf<StoredAs<T>>);
        if constexpr (std::is_enum_v<T>)
            return T(_wide.number);
        else if constexpr (std::is_integral_v<T>)
            return T(_wide.whole);
        else if constexpr (std::is_same_v<T, float>)
            return _wide.single;
        else if constexpr (std::is_same_v<T, double>)
            return _wide.real;
        else if constexpr (std::is_same_v<T, Decimal>)
            return {_wide.whole, _wide.detail};
        else if constexpr (std::is_same_v<T, DateTime>)
            return {_wide.whole, DateTime::Zone(_wide.detail)};
        else if constexpr (std::is_same_v<T, std::string>)
            return std::string(Text());
        else if constexpr (std::is_same_v<T, Dictionary>)
            return AsDictionary();
        else if constexpr (std::is_same_v<T, List>)
            return AsList();
        else
            return *Held<T>();
    }
}
}
