/*
 * Turns an address into one that starts with https, or with http where the caller asked for it and
 * the host is the own machine.
 */
#include "gs/crm/analytics/analytics_server_url.h"
#include <algorithm>

namespace gs::analytics {

static bool IsOwnMachine(std::string_view address) {
    // What stands before an "@" is a name, and the host comes after it.
    std::string_view host = address.substr(0, address.find_first_of("/?#"));
    constexpr std::string_view own[] = {"localhost", "127.0.0.1", "[::1]"};
    return std::ranges::any_of(own, [host](std::string_view name) {
        return host.starts_with(name) && (host.size() == name.size() || host[name.size()] == ':') &&
               host.find('@') == host.npos;
    });
}

std::string AnalyticsServerUrl::RemoveProtocol(std::string_view url) {
    std::string rest(url);
    for (auto protocol : {HttpsProtocolPrefix, HttpProtocolPrefix})
        for (auto at = rest.find(protocol); at != rest.npos; at = rest.find(protocol)) rest.erase(at, protocol.size());
    return rest;
}

void AnalyticsServerUrl::ChangeUrl(std::string_view url) {
    std::string partialUrl = RemoveProtocol(url);
    bool isPlain = url.starts_with(HttpProtocolPrefix) && IsOwnMachine(partialUrl);
    _url = std::string(isPlain ? HttpProtocolPrefix : HttpsProtocolPrefix) + partialUrl;
}
}
