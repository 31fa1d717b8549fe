#pragma once
#include "engine/scene/component.h"

namespace gs::services {
class ClientInformation;
}
namespace gs::system {
class SystemAdapter;
}

// On the web, the page around the game calls these functions by name and tells what it knows of the browser.
class SystemJSRouter : public engine::Component {
public:
    engine::Ref<gs::system::SystemAdapter> Adapter;

    // Receives what the page tells.
    engine::Ref<gs::services::ClientInformation> Info;

    void OnReceiveUserAgent(const std::string& userAgent);
    void OnReceivePlatform(const std::string& platform);
    void OnReceiveSource(const std::string& source);
    void Describe(engine::Fields& fields) override;
};
