#pragma once
#include "gs/data/value.h"

namespace gs::data {

// Gives the keys of one dictionary, as it is written, the U+FFFD for what is not UTF-8. Keys that would become the same
// stay apart: the second one ends in a 2, and so on. Otherwise one of them would be lost on reading, or the whole
// document.
class SoundKeys {
public:
    explicit SoundKeys(const Dictionary& dictionary) : _dictionary(dictionary) {}
    // valid until the next one
    std::string_view Repair(std::string_view unsound);

private:
    const Dictionary& _dictionary;
    Dictionary _given;
    std::string _key;
    std::uint32_t _copies = 1;
};
}
