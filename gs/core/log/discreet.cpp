#include "gs/core/log/discreet.h"
#include "engine/base/text.h"
#include "gs/data/format.h"
#include "gs/data/json.h"
#include <algorithm>

namespace gs::log {
namespace {

bool IsSecret(std::string_view key, std::string_view parent) {
    std::string name = engine::ToLower(key);
    if (name == "id" || name == "mac") return parent == "device";
    constexpr std::string_view parts[] = {"clientid",   "socialid", "networkid",     "deviceid",
                                          "password",   "token",    "authorization", "tavik",
                                          "macaddress", "userid",   "x-gs-signature"};
    return std::ranges::any_of(parts, [&](std::string_view part) { return name.find(part) != name.npos; });
}

data::Value Shown(const data::Value& value, std::string_view parent) {
    if (auto dictionary = value.AsDictionary()) {
        auto shown = data::Dictionary::New(dictionary.Count());
        for (auto [key, inner] : dictionary) {
            // An update of the state names the social id so.
            bool isSocialId = key == "s" && inner.IsText();
            bool isPlain = !inner.IsNull() && !inner.IsDictionary() && !inner.IsList();
            bool isHidden = isSocialId || (isPlain && IsSecret(key, parent));
            shown.Set(key, isHidden ? data::Value(EndOf(data::Format("{0}", inner))) : Shown(inner, key));
        }
        return shown;
    }
    if (auto list = value.AsList()) {
        auto shown = data::List::New(list.Count());
        for (const data::Value& inner : list) shown.Add(Shown(inner, parent));
        return shown;
    }
    return value;
}
}

std::string Discreet(const data::Value& tree) { return data::JSON::Stringify(Shown(tree, {})); }

std::string EndOf(std::string_view secret) {
    return secret.size() > 8 ? "..." + std::string(secret.substr(secret.size() - 4)) : "...";
}
}
