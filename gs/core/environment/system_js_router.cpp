/*
 * Passes on what the web page reports of the browser, the platform and the source, as identifiers
 * set on Info. Describe binds the receiving methods to the names they are called by. The calls
 * share no other state, so they can come in any order.
 */
#include "gs/core/environment/system_js_router.h"
#include "gs/core/services/client_information.h"

namespace {

const engine::Register<SystemJSRouter> registered("SystemJSRouter");

struct Browser {
    std::string_view marker, name;
    // The distance from the start of the marker to the version.
    std::size_t toVersion;
};
// Most browsers claim to be others too, so the last one that is found counts.
constexpr Browser browsers[] = {{"Vudude", "Vudude", 7},
                                {"Firefox", "Firefox", 8},
                                {"Chrome", "Chrome", 7},
                                {"MSIE", "Internet Explorer", 5},
                                {"Opera", "Opera", 6}};
}

void SystemJSRouter::OnReceiveUserAgent(const std::string& userAgent) {
    std::string name, version;
    for (auto& browser : browsers) {
        std::size_t found = userAgent.find(browser.marker);
        if (found == userAgent.npos) continue;
        name = browser.name;
        // Takes at most four characters, so "Chrome/120.0" gives "120.". The minimum keeps the
        // start within the text, because substr throws beyond its end.
        version = userAgent.substr(std::min(found + browser.toVersion, userAgent.size()), 4);
    }
    // Without a known marker both identifiers are still set, to empty text.
    Info->SetIdentifier("browserVersion", version);
    Info->SetIdentifier("browserName", name);
}

void SystemJSRouter::OnReceivePlatform(const std::string& platform) { Info->SetIdentifier("platformName", platform); }
void SystemJSRouter::OnReceiveSource(const std::string& source) { Info->SetIdentifier("source", source); }

void SystemJSRouter::Describe(engine::Fields& fields) {
    fields("OnReceiveUserAgent", &SystemJSRouter::OnReceiveUserAgent);
    fields("OnReceivePlatform", &SystemJSRouter::OnReceivePlatform);
    fields("OnReceiveSource", &SystemJSRouter::OnReceiveSource);
}
