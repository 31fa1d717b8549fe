#pragma once
#include "engine/base/ordered_map.h"
#include "engine/base/record.h"
#include "engine/scene/resources.h"
#include "gs/data/json.h"
#include <optional>
#include <string>
#include <string_view>

// JSON texts among the resources and in files.

using StringDict = engine::OrderedMap<std::string>;

struct JsonLoadingUtil {
    // None where there is no text.
    static std::optional<std::string> LoadJsonFromResources(std::string_view path);

    // Throws gs::IOError when the file can't be read.
    static std::string LoadJsonFromFileSystem(const std::string& path);

    static std::optional<StringDict> LoadServerConfig();
};

namespace CGUtil {

// All members that are texts, at whatever depth. The first of a name counts. A broken text gives what stands before the
// mistake, with a warning.
StringDict JsonToDict(std::string_view text);

// Replaces the file. Throws gs::IOError.
void DictToJson(const StringDict& dictionary, const std::string& path);

// The tree that the SDK would have read from the same text.
gs::data::Value ToTree(const engine::Json& json);

// The record in a text of the resources. Folders and the ending of the path don't count: "Configs/Foo.json" is the
// resource "Foo".
template <class T> std::optional<T> FromJson(std::string_view path) {
    path = path.substr(path.rfind('/') + 1);
    path = path.substr(0, path.rfind('.'));
    auto text = JsonLoadingUtil::LoadJsonFromResources(path);
    if (!text || text->empty()) return {};
    return engine::ReadRecord<T>(engine::Json::Parse(*text, path), path);
}
}

// The records of a configuration by their id. Laying other data over it replaces all of them; each begins as a new
// record, so that data names only what differs. As part of another record it may also come as one text, the way servers
// store it: {"json": "{...}"}.
template <class T> class JsonBackedSerializableDictionary : public engine::OrderedMap<T> {
public:
    // Throws for what is no JSON.
    void Overwrite(std::string_view json) {
        auto parsed = engine::Json::Parse(json, "a dictionary");
        if (parsed.kind == engine::Json::Object) engine::ReadOver(*this, parsed, "a dictionary");
    }

    void Overwrite(const gs::data::Dictionary& data) {
        if (data) Overwrite(gs::data::JSON::Stringify(data));
    }
};

// The records inside a dictionary, which may also be one text that is read into `room`. Null for a text without any, or
// one that can't be read.
const engine::Json* EntriesIn(const engine::Json& dictionary, engine::Json& room);

template <class T> struct engine::KindOf<JsonBackedSerializableDictionary<T>> {
    using Map = kinds::ItemsOf<OrderedMap<T>>;
    static const Json* Replace(void* map, const Json& from, Json& room) {
        auto* entries = EntriesIn(from, room);
        if (entries) Map::Reset(map, 0);
        return entries;
    }
    static constexpr Items items{Map::View, Map::items.stride, Map::Reset, Map::Key, Map::Add, Replace};
    static constexpr Kind kind{.group = Kind::Map,
                               .size = sizeof(JsonBackedSerializableDictionary<T>),
                               .element = &KindOf<T>::kind,
                               .items = &items};
};
