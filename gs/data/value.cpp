/*
 * Holds the values of a data tree and its containers. Short texts lie in the Value itself, longer
 * texts and containers in counted blocks on the heap. Dictionary and List are handles to such a
 * block, so their const methods can still change what other handles to it see. They reach it
 * through Used, or through Changed when they write, which refuses a block that shows a view.
 * Shared::Free deletes the blocks that are given up.
 */
#include "gs/data/value.h"
#include "gs/data/errors.h"
#include "gs/data/text.h"
#include <algorithm>
#include <cstddef>
#include <new>

namespace gs::data {
namespace {
struct LongText : Shared {
    LongText() : Shared(ValueKind::Text) {}
    std::size_t size = 0;
    char* Characters() { return reinterpret_cast<char*>(this + 1); }
};

struct Slot {
    // Null after the entry was removed. The other slots keep their places.
    Value key;
    Value value;
};

// Short dictionaries are searched slot by slot. Longer ones have a hash table, whose cells hold the numbers of slots.
struct DictionaryBody : Branch {
    DictionaryBody() : Branch(ValueKind::Dictionary) {}

    static constexpr std::size_t Short = 8;
    // Marks a cell that was never taken. Find stops there, so a removal must not bring this back:
    // keys that were pushed further along would be lost.
    static constexpr std::uint32_t Empty = ~0u;
    struct Cell {
        std::uint32_t hash;
        std::uint32_t slot = Empty;
    };

    static std::uint32_t Hash(std::string_view key) {
        std::uint64_t hash = std::hash<std::string_view>()(key);
        return std::uint32_t(hash ^ hash >> 32);
    }

    // With a table, the walk goes from the cell of the hash to the next ones, round the end, up to
    // an empty one. There are more cells than slots, so it meets one at last.
    Slot* Find(std::string_view key) {
        if (cells.empty()) {
            for (Slot& slot : slots)
                if (!slot.key.IsNull() && slot.key.Text() == key) return &slot;
            return nullptr;
        }
        std::uint32_t hash = Hash(key);
        for (std::size_t at = hash;; ++at) {
            const Cell& cell = cells[at & (cells.size() - 1)];
            if (cell.slot == Empty) return nullptr;
            if (cell.hash != hash) continue;
            if (Slot& slot = slots[cell.slot]; !slot.key.IsNull() && slot.key.Text() == key) return &slot;
        }
    }

    // Find must have missed the key before, since nothing here looks for a duplicate.
    void Add(std::string_view key, Value value) {
        if (slots.size() == slots.capacity()) {
            // The key may lie in a slot that is about to move.
            Value kept(key);
            // Room is counted in entries, not slots. With 8 slots of which 2 are in use, this asks
            // for 4, so MakeRoom merely drops the 6 removed ones. Either way the second try finds
            // a place.
            MakeRoom(std::max(count * 2, std::size_t(4)));
            return Add(kept.Text(), std::move(value));
        }
        slots.emplace_back(key, std::move(value));
        ++count;
        if (!cells.empty()) Enter(slots.size() - 1);
    }

    // Closes the gaps of removed entries and builds the table anew, since the slots then have
    // other numbers. Pointers to values that Find gave out may not survive this.
    void MakeRoom(std::size_t room) {
        if (count < slots.size()) std::erase_if(slots, [](const Slot& slot) { return slot.key.IsNull(); });
        first = 0;
        if (room > slots.capacity()) slots.reserve(room);
        cells.clear();
        if (slots.capacity() <= Short) return;
        // A power of two, so that a mask can stand for the remainder. A capacity of 16 gets 32
        // cells, one of 17 gets 64.
        std::size_t size = 32;
        while (size < slots.capacity() * 2) size *= 2;
        cells.resize(size);
        for (std::size_t i = 0; i < slots.size(); ++i) Enter(i);
    }

    // Takes the first free cell from the place of the hash on. With 32 cells the hashes 1 and 33
    // both start at cell 1, so the second goes to cell 2.
    void Enter(std::size_t slot) {
        std::uint32_t hash = Hash(slots[slot].key.Text());
        std::size_t at = hash;
        while (!IsFree(cells[at & (cells.size() - 1)], hash)) ++at;
        cells[at & (cells.size() - 1)] = {hash, std::uint32_t(slot)};
    }

    // Whether a new key with the hash may take the cell. A key that comes back takes its old one, or the cells of a key
    // that comes and goes would become a long row.
    bool IsFree(const Cell& cell, std::uint32_t hash) const {
        return cell.slot == Empty || (cell.hash == hash && slots[cell.slot].key.IsNull());
    }

    std::vector<Slot> slots;

    // No entry lies before this slot.
    std::size_t first = 0;

    std::vector<Cell> cells;
    // The number of entries, without the removed ones.
    std::size_t count = 0;
    std::shared_ptr<const DictionaryView> view;
};

struct ListBody : Branch {
    ListBody() : Branch(ValueKind::List) {}
    std::vector<Value> items;
    std::shared_ptr<const ListView> view;
};

template <class Body> Body& Used(Shared* body) {
    if (!body) throw NullReferenceError("There is no such container");
    return *static_cast<Body*>(body);
}
template <class Body> Body& Changed(Shared* body) {
    Body& used = Used<Body>(body);
    if (used.view) throw NotSupportedError("Read-only");
    return used;
}

void Delete(Branch* branch) {
    switch (branch->kind) {
    case ValueKind::Dictionary: delete static_cast<DictionaryBody*>(branch); break;
    case ValueKind::List: delete static_cast<ListBody*>(branch); break;
    default: delete static_cast<Object*>(branch);
    }
}

// Blocks given up but not yet deleted, linked by next. Each thread has its own, so this needs no
// lock.
thread_local Branch* waiting = nullptr;
thread_local bool freeing = false;
}

// The contents of a container are not freed inside its destructor but queued behind it. So even a deep tree doesn't
// exhaust the stack.
void Shared::Free(Shared* last) {
    if (last->kind == ValueKind::Text) {
        ::operator delete(last);
        return;
    }
    auto* branch = static_cast<Branch*>(last);
    branch->next = waiting;
    waiting = branch;
    // A call from inside Delete only leaves its block in the queue. The loop further up the stack
    // takes it from there.
    if (freeing) return;
    freeing = true;
    while (Branch* first = waiting) {
        // Unlinked before Delete, which may put new blocks at the front.
        waiting = first->next;
        Delete(first);
    }
    freeing = false;
}

// Writes over the old contents without giving up a block, so the value must not hold one.
void Value::SetText(std::string_view text) {
    if (text.size() <= sizeof _short.text) {
        _short = {ValueKind::Text, std::uint8_t(text.size()), {}};
        std::copy(text.begin(), text.end(), _short.text);
        return;
    }
    auto* body = new (::operator new(sizeof(LongText) + text.size())) LongText;
    body->size = text.size();
    std::copy(text.begin(), text.end(), body->Characters());
    _wide = {ValueKind::Text, Long};
    _wide.shared = body;
}

std::string_view Value::LongCharacters() const {
    auto* body = static_cast<LongText*>(_wide.shared);
    return {body->Characters(), body->size};
}

const Type& Value::GetType() const {
    // Stands in the order of ValueKind, whose number is the index: Int32 is 6 and finds int32. A
    // new kind needs its place here too. Enumerations leave a gap, because their values carry
    // their own type.
    static constexpr const Type* types[] = {&TypeOf<std::nullptr_t>,
                                            &TypeOf<bool>,
                                            &TypeOf<std::int8_t>,
                                            &TypeOf<std::uint8_t>,
                                            &TypeOf<std::int16_t>,
                                            &TypeOf<std::uint16_t>,
                                            &TypeOf<std::int32_t>,
                                            &TypeOf<std::uint32_t>,
                                            &TypeOf<std::int64_t>,
                                            &TypeOf<std::uint64_t>,
                                            &TypeOf<float>,
                                            &TypeOf<double>,
                                            &TypeOf<Decimal>,
                                            &TypeOf<char32_t>,
                                            nullptr,
                                            &TypeOf<DateTime>,
                                            &TypeOf<std::string>,
                                            &TypeOf<Dictionary>,
                                            &TypeOf<List>};
    if (Kind() == ValueKind::Enumeration) return *_wide.type;
    if (Kind() == ValueKind::Object) return static_cast<Object*>(_wide.shared)->type;
    return *types[int(Kind())];
}

Dictionary Value::AsDictionary() const {
    if (Kind() != ValueKind::Dictionary) return {};
    // The handle takes over a count without adding one, so it is added here.
    _wide.shared->Retain();
    return Dictionary(_wide.shared);
}

List Value::AsList() const {
    if (Kind() != ValueKind::List) return {};
    _wide.shared->Retain();
    return List(_wide.shared);
}

// Compares blocks, not contents. Apart from nulls, values without a block are never the same, even
// if they are equal.
bool Value::IsSame(const Value& other) const {
    if (Kind() != other.Kind()) return false;
    return IsNull() || (IsShared() && other.IsShared() && _wide.shared == other._wide.shared);
}

std::int64_t Value::Signed() const {
    if (Kind() == ValueKind::Enumeration) return _wide.number;
    // An unsigned number of 64 bits is kept in the same signed field, so one from 2^63 up looks
    // negative and doesn't fit.
    if (!IsInteger() || (Kind() == ValueKind::UInt64 && _wide.whole < 0)) RefuseCast(TypeOf<std::int64_t>);
    return _wide.whole;
}

std::uint64_t Value::Unsigned() const {
    bool isUnsigned = Kind() == ValueKind::UInt64 || Kind() == ValueKind::Character;
    if (!isUnsigned && (!IsInteger() || _wide.whole < 0)) RefuseCast(TypeOf<std::uint64_t>);
    return std::uint64_t(_wide.whole);
}

void Value::RefuseCast(const Type& to) const {
    throw InvalidCastError("Expected " + std::string(to.Name()) + ", got " + std::string(GetType().Name()));
}

Dictionary Dictionary::New(std::size_t room) {
    auto* body = new DictionaryBody;
    Dictionary made(body);
    if (room) body->MakeRoom(room);
    return made;
}

// A null view makes an ordinary empty dictionary, which can be changed.
Dictionary Dictionary::Of(std::shared_ptr<const DictionaryView> view) {
    auto* body = new DictionaryBody;
    body->view = std::move(view);
    return Dictionary(body);
}

bool Dictionary::IsOwn() const { return !Used<DictionaryBody>(_body).view; }

std::size_t Dictionary::Count() const {
    auto& body = Used<DictionaryBody>(_body);
    return body.view ? body.view->Count() : body.count;
}

const Value* Dictionary::Find(std::string_view key) const {
    auto& body = Used<DictionaryBody>(_body);
    if (body.view) return body.view->Find(key);
    Slot* slot = body.Find(key);
    return slot ? &slot->value : nullptr;
}

void Dictionary::Set(std::string_view key, Value value) const {
    auto& body = Changed<DictionaryBody>(_body);
    if (Slot* slot = body.Find(key))
        slot->value = std::move(value);
    else
        body.Add(key, std::move(value));
}

void Dictionary::Add(std::string_view key, Value value) const {
    auto& body = Changed<DictionaryBody>(_body);
    if (body.Find(key)) throw DuplicateKeyError("The key is there already: " + std::string(key));
    body.Add(key, std::move(value));
}

// Empties the slot but doesn't erase it, so the slot numbers in the cells and in iterators still
// hold. Moving first spares later walks the gaps at the start.
bool Dictionary::Remove(std::string_view key) const {
    auto& body = Changed<DictionaryBody>(_body);
    Slot* slot = body.Find(key);
    if (!slot) return false;
    --body.count;
    // The entry is freed last, because the key may lie in it.
    Slot removed = std::exchange(*slot, {});
    while (body.first < body.slots.size() && body.slots[body.first].key.IsNull()) ++body.first;
    return true;
}

void Dictionary::Clear() const {
    auto& body = Changed<DictionaryBody>(_body);
    // The old entries are freed when the method ends, so the body is in order again before their
    // destructors run.
    auto removed = std::exchange(body.slots, {});
    body.cells.clear();
    body.first = 0;
    body.count = 0;
}

void Dictionary::Reserve(std::size_t room) const {
    auto& body = Changed<DictionaryBody>(_body);
    if (room > body.slots.capacity()) body.MakeRoom(room);
}

Dictionary Dictionary::Copy() const {
    auto& from = Used<DictionaryBody>(_body);
    // Without gaps the slot numbers stay the same, so slots and cells can be copied as they are,
    // and first is 0 anyway. Otherwise the entries are added one by one, which also turns a view
    // into entries of its own.
    bool whole = !from.view && from.count == from.slots.size();
    Dictionary copy = New(whole ? 0 : Count());
    auto& to = Used<DictionaryBody>(copy._body);
    if (whole) {
        to.slots = from.slots;
        to.cells = from.cells;
        to.count = from.count;
    } else {
        for (auto [key, value] : *this) to.Add(key, value);
    }
    return copy;
}

Dictionary::Iterator Dictionary::begin() const {
    auto& body = Used<DictionaryBody>(_body);
    Iterator first;
    first._body = &body;
    first._position = body.first;
    first.Step();
    return first;
}

// A walk is over when Step finds no value, so the end needs no body or position.
Dictionary::Iterator Dictionary::end() const { return {}; }

// The position is a slot number, not a pointer, so entries may be removed during a walk. Adding is
// different: MakeRoom may close gaps and shift the slots ahead.
void Dictionary::Iterator::Step() {
    auto& body = *static_cast<const DictionaryBody*>(_body);
    if (body.view) {
        if (!body.view->Next(_position, _key, _value)) _value = nullptr;
        return;
    }
    // The position also moves on after a hit. From 3, with slot 3 removed, this takes slot 4 and
    // leaves 5 for the next call.
    for (_value = nullptr; _position < body.slots.size() && !_value; ++_position) {
        const Slot& slot = body.slots[_position];
        if (slot.key.IsNull()) continue;
        _key = slot.key.Text();
        _value = &slot.value;
    }
}

// Sorts pointers, which are kept until the walk is over, so a view must give out values that stay
// in place. Different keys never compare equal, so the order of adding doesn't matter.
std::vector<Dictionary::Entry> Dictionary::Sorted() const {
    std::vector<std::pair<std::string_view, const Value*>> entries;
    entries.reserve(Count());
    for (auto [key, value] : *this) entries.emplace_back(key, &value);
    std::sort(entries.begin(), entries.end(), [](auto& a, auto& b) { return CompareKeys(a.first, b.first) < 0; });
    std::vector<Entry> sorted;
    sorted.reserve(entries.size());
    for (auto& [key, value] : entries) sorted.push_back({key, *value});
    return sorted;
}

List List::New(std::size_t room) {
    auto* body = new ListBody;
    List made(body);
    body->items.reserve(room);
    return made;
}

List List::Of(std::shared_ptr<const ListView> view) {
    auto* body = new ListBody;
    body->view = std::move(view);
    return List(body);
}

bool List::IsOwn() const { return !Used<ListBody>(_body).view; }

std::size_t List::Count() const {
    auto& body = Used<ListBody>(_body);
    return body.view ? body.view->Count() : body.items.size();
}

const Value& List::operator[](std::size_t index) const {
    if (index >= Count()) throw IndexOutOfRangeError("There is no element " + std::to_string(index));
    auto& body = Used<ListBody>(_body);
    return body.view ? body.view->At(index) : body.items[index];
}

void List::Set(std::size_t index, Value value) const {
    auto& body = Changed<ListBody>(_body);
    if (index >= body.items.size()) throw IndexOutOfRangeError("There is no element " + std::to_string(index));
    body.items[index] = std::move(value);
}

// The parameter is a value of its own, so an element of this very list can be added although the
// items may move.
void List::Add(Value value) const { Changed<ListBody>(_body).items.push_back(std::move(value)); }

void List::Truncate(std::size_t count) const {
    auto& items = Changed<ListBody>(_body).items;
    if (count < items.size()) items.resize(count);
}

void List::Reserve(std::size_t room) const { Changed<ListBody>(_body).items.reserve(room); }

List::Iterator List::begin() const {
    Iterator first;
    first._body = &Used<ListBody>(_body);
    return first;
}

// The count is taken when this is called, so a walk doesn't reach elements added later.
List::Iterator List::end() const {
    Iterator last;
    last._position = Count();
    return last;
}

const Value& List::Iterator::operator*() const {
    auto& body = *static_cast<const ListBody*>(_body);
    if (body.view) return body.view->At(_position);
    if (_position >= body.items.size()) throw IndexOutOfRangeError("The list became shorter while it was walked");
    return body.items[_position];
}
}
