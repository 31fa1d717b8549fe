#pragma once
#include "gs/data/value.h"

namespace gs::data {

// Repairs the keys of one dictionary while it is written: U+FFFD replaces whatever is not UTF-8. Keys that would become
// the same stay apart, since the second one gets a 2 at its end, and so on. Otherwise one of them would be lost on
// reading, or the whole document.
class SoundKeys {
public:
    explicit SoundKeys(const Dictionary& dictionary) : _dictionary(dictionary) {}

    // The answer is valid until the next call.
    std::string_view Repair(std::string_view unsound);

private:
    const Dictionary& _dictionary;
    Dictionary _given;
    std::string _key;
    std::uint32_t _copies = 1;
};
}
