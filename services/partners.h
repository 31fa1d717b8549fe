#pragma once
#include "engine/base/global.h"
#include "gs/data/value.h"
#include <memory>
#include <string>
#include <string_view>

// Partners who learn a few things about the game. Without them, nobody is told.

class GameTelemetry {
public:
    virtual ~GameTelemetry() = default;

    // Sends an event by its name, with its parameters.
    virtual void SendAnalyticTelemetry(std::string_view, const gs::data::Dictionary&) {}

    // Whose events they are. Empty before somebody has said so.
    virtual std::string UserId() const { return {}; }
    virtual void StartWithUser(std::string_view) {}
};

// Learns which advertisement has brought the player.
class InstallAttribution {
public:
    virtual ~InstallAttribution() = default;
    virtual void LevelAchieved(int) {}
    virtual void Login() {}

    // The player has come back on so many days in a row.
    virtual void DaysInARow(int) {}
};

struct PartnerServices {
    std::unique_ptr<GameTelemetry> Telemetry = std::make_unique<GameTelemetry>();
    std::unique_ptr<InstallAttribution> Attribution = std::make_unique<InstallAttribution>();
};
inline constinit engine::Global<PartnerServices> Partners;
