#include "gs/config/configurationv2/config_v1_remapper.h"
#include "gs/data/errors.h"
#include <algorithm>

namespace gs::configurationv2 {
namespace {

const data::Value* FindIn(const data::Value* parent, std::string_view key) {
    data::Dictionary dictionary = parent ? parent->AsDictionary() : nullptr;
    const data::Value* found = dictionary ? dictionary.Find(key) : nullptr;
    return found && !found->IsNull() ? found : nullptr;
}

// The settings that lie outside "__gs", behind those that lie in it.
constexpr std::string_view movedKeys[] = {"analytics", "logging", "logging_filter"};

const data::Value* FindMoved(const data::Dictionary& root, std::string_view key) {
    data::Value tree(root);
    return key == "analytics" ? FindIn(FindIn(&tree, "_gs"), key) : FindIn(&tree, key);
}
}

data::Dictionary ConfigV1Remapper::Root() const {
    data::Dictionary root = _configV1.Data();
    if (!root) throw NullReferenceError("Configuration.data is null");
    return root;
}

std::size_t ConfigV1Remapper::Count() const {
    std::size_t count = 0, position = 0;
    std::string_view key;
    const data::Value* value = nullptr;
    while (Next(position, key, value)) count++;
    return count;
}

const data::Value* ConfigV1Remapper::Find(std::string_view key) const {
    data::Dictionary root = Root();
    bool isMoved = std::find(std::begin(movedKeys), std::end(movedKeys), key) != std::end(movedKeys);
    return isMoved ? FindMoved(root, key) : FindIn(root.Find("__gs"), key);
}

// First come the entries of "__gs", then the settings that lie outside it.
bool ConfigV1Remapper::Next(std::size_t& position, std::string_view& key, const data::Value*& value) const {
    data::Dictionary root = Root();
    const data::Value* settings = root.Find("__gs");
    data::Dictionary entries = settings ? settings->AsDictionary() : nullptr;
    std::size_t count = entries ? entries.Count() : 0;
    if (position < count) {
        auto entry = entries.begin();
        for (std::size_t i = 0; i < position; i++) ++entry;
        key = (*entry).key;
        value = &(*entry).value;
        position++;
        return true;
    }
    while (position - count < std::size(movedKeys)) {
        key = movedKeys[position++ - count];
        value = FindMoved(root, key);
        if (value) return true;
    }
    return false;
}
}
