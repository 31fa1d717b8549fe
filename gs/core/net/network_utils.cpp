#include "gs/core/net/network_utils.h"
#include "engine/net/url.h"
#include "gs/data/format.h"
#include "gs/data/json.h"
#include "gs/data/log.h"

namespace gs {
namespace {
std::string TextOf(const data::Value& value) {
    return value.IsDictionary() ? NetworkUtils::ToQueryString(value.AsDictionary(), false) : data::Format("{0}", value);
}
}

std::string NetworkUtils::ToQueryString(const data::Dictionary& members, bool encode) {
    std::string query;
    if (!members) return query;
    for (auto [name, value] : members) {
        if (value.IsNull()) continue;
        std::string text = value.IsDictionary() ? data::JSON::Stringify(value) : data::Format("{0}", value);
        if (!query.empty()) query += '&';
        if (encode)
            query += engine::PercentEncoded(name) + "=" + engine::PercentEncoded(text);
        else
            query += std::string(name) + "=" + text;
    }
    return query;
}

std::vector<std::pair<std::string, std::optional<std::string>>>
NetworkUtils::ToNameValueCollection(const data::Dictionary& members) {
    std::vector<std::pair<std::string, std::optional<std::string>>> pairs;
    for (auto [name, value] : members)
        pairs.emplace_back(name, value.IsNull() ? std::nullopt : std::optional(TextOf(value)));
    return pairs;
}

std::vector<std::pair<std::string, std::string>> NetworkUtils::ToWWWForm(const data::Dictionary& members) {
    std::vector<std::pair<std::string, std::string>> fields;
    for (auto [name, value] : members) {
        if (value.IsNull())
            LoggerFactory::GetLogger("gs.NetworkUtils")
                .Error("cannot include null value in request for key: {0}", name);
        else
            fields.emplace_back(name, TextOf(value));
    }
    return fields;
}

std::string NetworkUtils::GenerateUrlWithQuery(const std::string& url, const data::Dictionary& query) {
    std::string text = ToQueryString(query, false);
    return text.empty() ? url : url + "?" + text;
}
}
