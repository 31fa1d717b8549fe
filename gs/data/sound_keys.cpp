/*
 * Repairs a key, then replaces the number at its end until neither the dictionary nor an earlier
 * answer has the same key.
 */
#include "gs/data/sound_keys.h"
#include "gs/data/text.h"

namespace gs::data {

std::string_view SoundKeys::Repair(std::string_view unsound) {
    if (!_given) _given = Dictionary::New();
    _key.clear();
    AppendValid(_key, unsound);
    std::size_t size = _key.size();
    while (_dictionary.Has(_key) || _given.Has(_key)) {
        _key.resize(size);
        AppendNumber(_key, ++_copies);
    }
    _given.Set(_key, nullptr);
    return _key;
}
}
