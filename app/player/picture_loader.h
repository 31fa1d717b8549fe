#pragma once
#include "core/events/event.h"
#include <functional>
#include <memory>
#include <string>

namespace engine {
class Texture;
}

// Brings somebody's picture from wherever it lies.
class ILoader {
public:
    // Hears whether the picture has come.
    using Callback = std::function<void(ILoader& loader, bool isSuccess)>;

    virtual ~ILoader() = default;

    // Where it lies: the same for the same picture.
    virtual std::string LocationKey() const = 0;

    // None until it has come.
    virtual std::shared_ptr<engine::Texture> LoadedObject() const = 0;

    // The last load has failed. What an earlier one brought stays.
    virtual bool IsError() const = 0;

    // LoadCompletedEvent tells when that is over, and whether the picture has come.
    void LoadObject() { LoadObject(Callback()); }
    virtual void LoadObject(Callback callback) = 0;
    OzmEvent<bool, ILoader*> LoadCompletedEvent;

    // Lets go of the picture.
    virtual void ReleaseLoadedObject() = 0;
};
