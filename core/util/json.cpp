/*
 * Reads JSON texts from resources and files, and turns parsed JSON into flat dictionaries, SDK
 * value trees or the entries of a record map. LoadServerConfig passes a resource through
 * JsonToDict, which parses it and lets Collect gather the texts from all levels. EntriesIn picks
 * the object that holds a map's entries, which is either the one given or one parsed out of a text
 * inside it.
 */
#include "core/util/json.h"
#include "core/constants/state_keys.h"
#include "core/log/log.h"
#include "engine/base/log.h"
#include "engine/platform/files.h"
#include "gs/data/errors.h"

std::optional<std::string> JsonLoadingUtil::LoadJsonFromResources(std::string_view path) {
    auto text = engine::Resources->Peek<engine::Text>(path);
    return text ? std::optional(text->Content) : std::nullopt;
}

std::string JsonLoadingUtil::LoadJsonFromFileSystem(const std::string& path) {
    auto text = engine::Files->Read(path);
    if (!text) throw gs::IOError("can't read " + path);
    return std::move(*text);
}

std::optional<StringDict> JsonLoadingUtil::LoadServerConfig() {
    auto text = LoadJsonFromResources(GameConst::SERVER_CONFIG);
    return text ? std::optional(CGUtil::JsonToDict(*text)) : std::nullopt;
}

static void Collect(const engine::Json& json, StringDict& found) {
    for (std::size_t i = 0; i < json.items.size(); i++) {
        auto& item = json.items[i];
        // Items without a key at their index are not stored, only searched. {"a": "1", "b": {"a":
        // "2", "c": "3"}} gives a = 1 and c = 3, since the outer "a" is met first.
        if (item.kind == engine::Json::Text && i < json.keys.size() && !found.Has(json.keys[i]))
            found[json.keys[i]] = item.text;
        Collect(item, found);
    }
}
StringDict CGUtil::JsonToDict(std::string_view text) {
    StringDict found;
    if (text.empty()) return found;
    engine::Json json;
    try {
        engine::Json::Parse(text, "a dictionary", json);
    } catch (const engine::JsonError&) {
        // Goes on after the warning: `json` is filled in place, so what was read before the
        // mistake is still collected.
        Log::Warning("CGUtil", "Malformed json file.");
    }
    Collect(json, found);
    return found;
}

void CGUtil::DictToJson(const StringDict& dictionary, const std::string& path) {
    std::string json;
    engine::WriteValue(json, &dictionary, engine::KindOf<StringDict>::kind, 4);
    if (!engine::Files->Replace(path, json)) throw gs::IOError("can't write " + path);
}

gs::data::Value CGUtil::ToTree(const engine::Json& json) {
    using gs::data::Value;
    switch (json.kind) {
    case engine::Json::Null: return {};
    case engine::Json::Bool: return json.boolean;
    // The SDK's reader decides how wide the number is.
    case engine::Json::Number: return gs::data::JSON::Parse(json.text);
    case engine::Json::Text: return json.text;
    case engine::Json::List: {
        auto list = gs::data::List::New(json.items.size());
        for (auto& item : json.items) list.Add(ToTree(item));
        return list;
    }
    default: {
        auto dictionary = gs::data::Dictionary::New(json.items.size());
        // Keys and items run in parallel, so one index serves both.
        for (std::size_t i = 0; i < json.items.size(); i++) dictionary.Set(json.keys[i], ToTree(json.items[i]));
        return dictionary;
    }
    }
}

const engine::Json* EntriesIn(const engine::Json& dictionary, engine::Json& room) {
    // Only a text that is the sole member and is called "json" counts as wrapped. With a second
    // member beside it, the dictionary itself holds the entries.
    auto* stored = dictionary.items.size() == 1 ? dictionary.Find("json") : nullptr;
    if (!stored || stored->kind != engine::Json::Text) return &dictionary;
    try {
        if (!stored->text.empty()) room = engine::Json::Parse(stored->text, "a dictionary");
    } catch (const engine::JsonError& failure) {
        // The rest of the configuration around it still counts.
        engine::Log->Error(failure.what());
    }
    // The result may point into `room`, which therefore has to outlive it. After an empty or
    // broken text `room` is still as the caller passed it. On null, the map's Replace skips its
    // Reset and the records stay.
    return room.kind == engine::Json::Object ? &room : nullptr;
}
