/*
 * Turns the text of an enumeration, as a macro wrote it, into names and values and answers lookups
 * from them. Each query goes through Of, which finds the declaration by the address of its text or
 * has Read parse it on first use. Read splits the text at commas and gives what follows an equals
 * sign to Expression, which can refer to the enumerators before it. The results are kept for good,
 * so the text must stay where it is.
 */
#include "engine/base/enum.h"
#include "engine/base/log.h"
#include "engine/base/text.h"
#include <atomic>
#include <charconv>
#include <cstdint>
#include <string>
#include <vector>

namespace engine {

namespace {

struct Enumerator {
    std::string_view name;
    int value;
};

// A declaration, read once.
struct Enumeration {
    const char* written;
    const Enumeration* next;
    std::vector<Enumerator> items;

    // The values rise by one, so that a value is a place.
    bool gapless = true;
};

// The first match in written order wins, so with Case::Ignored an earlier name in other letters
// beats a later exact one.
const Enumerator* FindName(const std::vector<Enumerator>& items, std::string_view name, Case letters) {
    for (auto& item : items)
        if (item.name == name || (letters == Case::Ignored && EqualsIgnoringCase(item.name, name))) return &item;
    return nullptr;
}

// The value of an enumerator as programs write it: a number, a name from above, or several of them joined by |, <<, +
// or -.
class Expression {
public:
    Expression(std::string_view text, const std::vector<Enumerator>& known) : _text(text), _known(known) {}

    std::optional<int> Value() {
        auto value = Joined(0);
        // Whatever no rule took, such as the bracket in "1)", is still in the text here and makes
        // the whole value unreadable.
        if (_failed || !_text.empty()) return {};
        return int(value);
    }

private:
    bool Take(std::string_view sign) {
        while (_text.starts_with(' ')) _text.remove_prefix(1);
        if (!_text.starts_with(sign)) return false;
        _text.remove_prefix(sign.size());
        return true;
    }

    // Reads values joined by the signs of a rank and above. Rank 0 binds loosest.
    std::int64_t Joined(int rank) {
        // In "1 << 2 + 1 | 4" rank 2 adds up 3, rank 1 shifts 1 by it to 8, and rank 0 joins 8 and
        // 4 to 12. Each loop works from left to right, so "5 - 2 - 1" is 2.
        if (rank == 3) return Single();
        auto value = Joined(rank + 1);
        for (;;) {
            if (rank == 0 && Take("|"))
                value |= Joined(1);
            else if (rank == 1 && Take("<<"))
                value <<= Joined(2) & 31;
            else if (rank == 2 && Take("+"))
                value += Single();
            else if (rank == 2 && Take("-"))
                value -= Single();
            else
                return value;
        }
    }

    std::int64_t Single() {
        if (Take("-")) return -Single();
        if (Take("(")) {
            auto value = Joined(0);
            _failed |= !Take(")");
            return value;
        }
        // Skips blanks.
        Take("");
        auto length = std::min(_text.find_first_of(" |<+-()"), _text.size());
        auto word = _text.substr(0, length);
        _text.remove_prefix(length);
        if (auto* known = FindName(_known, word, Case::Exact)) return known->value;
        bool hex = word.starts_with("0x") || word.starts_with("0X");
        if (hex) word.remove_prefix(2);
        std::int64_t number = 0;
        auto read = std::from_chars(word.data(), word.data() + word.size(), number, hex ? 16 : 10);
        // A number must use up its whole word: "12x" stops at the x and fails, and so does an
        // empty word after a trailing sign.
        _failed |= read.ec != std::errc() || read.ptr != word.data() + word.size();
        return number;
    }
    std::string_view _text;
    const std::vector<Enumerator>& _known;
    bool _failed = false;
};

Enumeration* Read(const char* written) {
    auto* read = new Enumeration{written, nullptr, {}};
    int next = 0;
    for (auto part : Split(written, ',')) {
        auto equals = part.find('=');
        auto name = Trimmed(part.substr(0, equals));
        // Nothing stands after a last comma.
        if (name.empty()) continue;
        if (equals != part.npos) {
            auto value = Expression(Trimmed(part.substr(equals + 1)), read->items).Value();
            if (!value) Log->Error("the value of an enumerator can't be read: " + std::string(part));
            // After an unreadable value the count goes on as if none had been written.
            next = value.value_or(next);
        }
        read->items.push_back({name, next});
        // Unsigned, since adding one to the highest int would overflow.
        next = int(unsigned(next) + 1);
    }
    for (std::size_t i = 0; i < read->items.size(); i++)
        read->gapless &= read->items[i].value == std::int64_t(read->items[0].value) + std::int64_t(i);
    return read;
}

// Names are asked for from every thread. Nothing is ever removed, so readers need no lock. Two threads may read the
// same declaration, which does no harm.
const Enumeration& Of(const char* written) {
    static std::atomic<const Enumeration*> known[256];
    auto& first = known[(reinterpret_cast<std::uintptr_t>(written) * 0x9E3779B97F4A7C15u) >> 56];
    for (auto* at = first.load(std::memory_order_acquire); at; at = at->next)
        if (at->written == written) return *at;
    auto* added = Read(written);
    added->next = first.load(std::memory_order_relaxed);
    // A failed exchange stores the current head in added->next, so the next try is already linked
    // and the body stays empty.
    while (!first.compare_exchange_weak(added->next, added, std::memory_order_release, std::memory_order_relaxed)) {
    }
    return *added;
}
}

std::string_view EnumName(const char* written, int value) {
    auto& known = Of(written);
    // An empty declaration counts as gapless, so this must come before items[0] is read.
    if (known.items.empty()) return {};
    if (known.gapless) {
        // For the values -1, 0, 1 the value 1 gives place 2. In 64 bits the difference can't
        // overflow.
        auto place = std::int64_t(value) - known.items[0].value;
        return place >= 0 && place < std::int64_t(known.items.size()) ? known.items[std::size_t(place)].name
                                                                      : std::string_view();
    }
    for (auto& item : known.items)
        if (item.value == value) return item.name;
    return {};
}
std::optional<int> EnumValue(const char* written, std::string_view name, Case letters) {
    auto* found = FindName(Of(written).items, name, letters);
    return found ? std::optional<int>(found->value) : std::nullopt;
}
int EnumCount(const char* written) { return int(Of(written).items.size()); }
// An index out of range, a negative one included, makes at() throw.
int EnumAt(const char* written, int index) { return Of(written).items.at(std::size_t(index)).value; }
}
