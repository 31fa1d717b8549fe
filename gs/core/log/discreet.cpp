#include "gs/core/log/discreet.h"
#include "engine/base/text.h"
#include "gs/data/format.h"
#include "gs/data/json.h"
#include <algorithm>
#include <cctype>

namespace gs::log {
namespace {

bool IsSecret(std::string_view key, std::string_view parent) {
    std::string name = engine::ToLower(key);
    // The ids of friends are as good as one's own.
    if (name == "id") return parent == "device" || parent == "friends";
    if (name == "mac") return parent == "device";
    constexpr std::string_view parts[] = {
        "clientid", "client_id", "sharedids", "socialid", "networkid", "deviceid", "password", "token", "authorization",
        "tavik", "macaddress", "userid", "fromid", "x-gs-signature", "cookie", "sessionid",
        // What the tracking service learns of players.
        "advertis", "idfa", "idfv", "androidid", "facebook", "user_name", "user_email", "user_id", "user_cd", "fb_id",
        "orig_id", "iphone_id", "backend_id", "sender_id", "recipient_id"};
    return std::ranges::any_of(parts, [&](std::string_view part) { return name.find(part) != name.npos; });
}

// Whether a list under this key names players.
bool HoldsIds(std::string_view key) { return key == "friends" || key == "target"; }

std::string EndIn(const data::Value& value) { return EndOf(data::Format("{0}", value)); }

// Whether it is an e-mail address.
bool IsAddress(std::string_view text) { return text.find('@') != text.npos && text.find(' ') == text.npos; }

data::Value Shown(const data::Value& value, std::string_view parent) {
    if (auto dictionary = value.AsDictionary()) {
        auto shown = data::Dictionary::New(dictionary.Count());
        for (auto [key, inner] : dictionary) {
            // An update of the state names the social id "s". An authorization has the code that was mailed as "c".
            bool isSecretText = inner.IsText() && (key == "s" || key == "c" || IsAddress(inner.Text()));
            bool isPlain = !inner.IsNull() && !inner.IsDictionary() && !inner.IsList();
            bool isHidden = isSecretText || (isPlain && IsSecret(key, parent));
            shown.Set(key, isHidden ? data::Value(EndIn(inner)) : Shown(inner, key));
        }
        return shown;
    }
    if (auto list = value.AsList()) {
        auto shown = data::List::New(list.Count());
        // A change of the state is a list of a path and a value.
        bool isChange = list.Count() == 2 && list[0].IsText() && IsSecret(list[0].Text(), parent);
        for (const data::Value& inner : list) {
            bool isHidden = inner.IsText() && (HoldsIds(parent) || (isChange && shown.Count() == 1));
            shown.Add(isHidden ? data::Value(EndIn(inner)) : Shown(inner, parent));
        }
        return shown;
    }
    // JSON has no form for these. Their names tell more than a number.
    if (value.Kind() == data::ValueKind::Enumeration) return data::Format("{0}", value);
    return value;
}
}

std::string Discreet(const data::Value& tree) { return data::JSON::Stringify(Shown(tree, {})); }

std::string EndOf(std::string_view secret) {
    return secret.size() > 8 ? "..." + std::string(secret.substr(secret.size() - 4)) : "...";
}

std::string DiscreetAddress(std::string_view address) {
    constexpr std::size_t least = 16;
    constexpr auto isPartOfId = [](char c) { return std::isalnum(static_cast<unsigned char>(c)) || c == '-'; };
    std::string shown;
    for (std::size_t from = 0; from < address.size();) {
        std::size_t end = std::min(address.find_first_of("/?", from), address.size());
        auto word = address.substr(from, end - from);
        shown += word.size() >= least && std::ranges::all_of(word, isPartOfId) ? EndOf(word) : std::string(word);
        if (end < address.size()) shown += address[end];
        from = end + 1;
    }
    return shown;
}
}
