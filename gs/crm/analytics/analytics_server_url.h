#pragma once
#include <string>
#include <string_view>

namespace gs::analytics {

// The address of the tracking service. What players do never leaves the device in the clear: without https only a
// service on the own machine is reached.
class AnalyticsServerUrl {
public:
    static constexpr std::string_view HttpProtocolPrefix = "http://", HttpsProtocolPrefix = "https://";

    AnalyticsServerUrl() = default;

    // An address without a protocol gets https.
    explicit AnalyticsServerUrl(std::string_view url) { ChangeUrl(url); }
    const std::string& GetURL() const { return _url; }
    void ChangeUrl(std::string_view url);

    // Takes away either protocol, wherever it stands.
    static std::string RemoveProtocol(std::string_view url);

private:
    std::string _url;
};
}
