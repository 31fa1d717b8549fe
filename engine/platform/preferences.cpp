/*
 * Keeps texts and whole numbers in a map that mirrors one JSON file in the persistent folder. The
 * constructor fills the map from the file, and the getters read only the map. Both setters go
 * through Set, which rewrites the whole file when a value really changes, as Remove does when
 * there was something to remove.
 */
#include "engine/platform/preferences.h"
#include "engine/base/json.h"
#include "engine/base/log.h"
#include "engine/base/record.h"
#include "engine/base/text.h"
#include "engine/platform/files.h"

namespace engine {

namespace {
std::string Path() { return Files->Persistent() + "/preferences.json"; }
}

PreferenceStore::PreferenceStore() {
    auto bytes = Files->Read(Path());
    if (!bytes) return;
    try {
        Json file = Json::Parse(*bytes, Path());
        for (std::size_t i = 0; i < file.keys.size(); i++) {
            const Json& value = file.items[i];
            // Texts and whole numbers are taken over. Anything else in the file is skipped, and so
            // vanishes from it with the next save.
            if (value.kind == Json::Text)
                _values[file.keys[i]] = {true, value.text};
            else if (auto number = ToInteger(value.text); value.kind == Json::Number && number)
                _values[file.keys[i]] = {false, {}, *number};
        }
    } catch (const JsonError& damage) {
        // The damaged file stays on the disk until the first change replaces it.
        Log->Error(std::string("The preferences cannot be read and begin anew: ") + damage.what());
    }
}

std::string PreferenceStore::Text(std::string_view key, std::string_view otherwise) const {
    auto found = _values.find(key);
    if (found == _values.end() || !found->second.isText) return std::string(otherwise);
    return found->second.text;
}

std::int64_t PreferenceStore::Number(std::string_view key, std::int64_t otherwise) const {
    auto found = _values.find(key);
    return found != _values.end() && !found->second.isText ? found->second.number : otherwise;
}

void PreferenceStore::SetText(std::string_view key, std::string_view value) { Set(key, {true, std::string(value)}); }
void PreferenceStore::SetNumber(std::string_view key, std::int64_t value) { Set(key, {false, {}, value}); }

void PreferenceStore::Set(std::string_view key, Value value) {
    auto [place, added] = _values.try_emplace(std::string(key));
    // A new key starts as the number 0, which equals what SetNumber(key, 0) brings. Without the
    // test of `added`, that first 0 would never reach the disk.
    if (!added && place->second == value) return;
    place->second = std::move(value);
    Save();
}

void PreferenceStore::Remove(std::string_view key) {
    if (_values.erase(std::string(key))) Save();
}

void PreferenceStore::Save() const {
    std::string json = "{";
    for (auto& [key, value] : _values) {
        // Only the opening brace is there before the first entry, so that one gets no comma. An
        // empty store becomes "{\n}\n".
        json += json.size() > 1 ? ",\n" : "\n";
        WriteValue(json, &key, KindOf<std::string>::kind);
        json += ": ";
        if (value.isText)
            WriteValue(json, &value.text, KindOf<std::string>::kind);
        else
            json += ToText(value.number);
    }
    // Stays false unless Replace itself reports success. After a failure the map still holds the
    // new value, and the next change tries to write it again.
    bool saved = false;
    Guard("Writing the preferences", [&] { saved = Files->Replace(Path(), json + "\n}\n"); });
    if (!saved) Log->Error("The preferences could not be written to " + Path());
}
}
