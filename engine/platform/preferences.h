#pragma once
#include "engine/base/global.h"
#include <cstdint>
#include <map>
#include <string>
#include <string_view>

namespace engine {

// Small values that belong to this device: texts and whole numbers by key. What is set is on the disk when the call
// returns.
class PreferenceStore {
public:
    PreferenceStore();
    bool Has(std::string_view key) const { return _values.find(key) != _values.end(); }

    // The value of a key, or `otherwise` when there is none or when it is of the other type.
    std::string Text(std::string_view key, std::string_view otherwise = {}) const;
    std::int64_t Number(std::string_view key, std::int64_t otherwise = 0) const;

    void SetText(std::string_view key, std::string_view value);
    void SetNumber(std::string_view key, std::int64_t value);
    void Remove(std::string_view key);

private:
    struct Value {
        bool isText = false;
        std::string text;
        std::int64_t number = 0;
        bool operator==(const Value&) const = default;
    };
    void Set(std::string_view key, Value value);
    void Save() const;
    std::map<std::string, Value, std::less<>> _values;
};
inline constinit Global<PreferenceStore> Preferences;
}
