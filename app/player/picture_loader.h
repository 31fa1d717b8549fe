#pragma once
#include "core/events/event.h"
#include <memory>

namespace engine {
class Texture;
}

// Brings somebody's picture from wherever it lies.
class ILoader {
public:
    virtual ~ILoader() = default;

    // None until it has come.
    virtual std::shared_ptr<engine::Texture> LoadedObject() const = 0;

    // LoadCompletedEvent tells when that is over, and whether the picture has come.
    virtual void LoadObject() = 0;
    OzmEvent<bool, ILoader*> LoadCompletedEvent;
};
