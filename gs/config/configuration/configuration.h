#pragma once
#include "engine/base/enum.h"
#include "engine/base/handlers.h"
#include "gs/core/di/service.h"
#include "gs/data/value.h"
#include <string>
#include <vector>

namespace gs::configuration {

ENGINE_ENUM(ConfigChangeType, DELTA, FULL_SYNC, OVERLAY)

struct ConfigChangedArgs {
    ConfigChangeType Type = ConfigChangeType::DELTA;

    // The paths of what has changed. None if they are not known.
    data::List KeysModified;
};

// The remote configuration of the first generation: one tree that follows the server.
class Configuration {
public:
    virtual ~Configuration() = default;
    virtual data::Dictionary Data() const = 0;

    // The labels that the server gave this player.
    virtual std::vector<std::string> Labels() const = 0;

    // A tree that covers parts of the configuration for the time being, or none.
    virtual data::Dictionary Overlay() const = 0;
    virtual void SetOverlay(const data::Dictionary& overlay) = 0;

    // For the SDK's own parts.
    engine::Handlers<const ConfigChangedArgs&> OnChange;

    // For the game, which may ask any of those parts: they all know the change by now.
    engine::Handlers<const ConfigChangedArgs&> AfterChange;

    engine::Handlers<> OnLabelsChange;
};
inline const di::Register<Configuration> configurationInterface("gs.configuration.Configuration");
}
