#pragma once
#include "engine/base/callback.h"
#include "engine/base/handlers.h"
#include "gs/data/value.h"
#include <string_view>

// What the plugins of the phone need of the game services: settings, and the log whose lines can travel to the server. A
// line bears the name of the class that speaks. This class itself has neither.
class IGSProvider {
public:
    virtual ~IGSProvider() = default;

    // None without the SDK.
    virtual gs::data::Dictionary GetConfig() { return nullptr; }

    // What the first answers removes the listener again.
    virtual engine::Handler AddConfigListener(engine::OwnerRef /*owner*/, std::function<void()> /*listener*/) {
        return {};
    }
    virtual void RemoveConfigListener(const engine::Handler& /*listener*/) {}

    virtual void LogInfo(std::string_view /*sender*/, std::string_view /*message*/) {}
    virtual void LogDebug(std::string_view /*sender*/, std::string_view /*message*/) {}
    virtual void LogWarning(std::string_view /*sender*/, std::string_view /*message*/) {}
    virtual void LogError(std::string_view /*sender*/, std::string_view /*message*/) {}
};
using NullGSProvider = IGSProvider;

// Over the SDK that runs.
class GSProvider : public IGSProvider {
public:
    gs::data::Dictionary GetConfig() override;
    engine::Handler AddConfigListener(engine::OwnerRef owner, std::function<void()> listener) override;
    void RemoveConfigListener(const engine::Handler& listener) override;
    void LogInfo(std::string_view sender, std::string_view message) override;
    void LogDebug(std::string_view sender, std::string_view message) override;
    void LogWarning(std::string_view sender, std::string_view message) override;
    void LogError(std::string_view sender, std::string_view message) override;
};
