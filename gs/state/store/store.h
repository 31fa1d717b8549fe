#pragma once
#include "engine/base/callback.h"
#include "engine/base/handlers.h"
#include "gs/core/di/service.h"
#include "gs/data/value.h"

namespace gs::store {

// Keeps values by key beyond the end of the run. Containers are not copied: whoever changes a stored one must set it
// again.
class Store {
public:
    virtual ~Store() = default;
    virtual bool Initialized() const = 0;
    virtual bool HasValue(const std::string& name) = 0;

    // Answers null when the key is absent.
    virtual data::Value GetValue(const std::string& name) = 0;

    // Stores a value. `done` is told whether it has reached the device. After a failure it is called again at the next
    // attempt. If the value is deleted before that, it isn't called any more.
    virtual void SetValue(const std::string& name, const data::Value& value,
                          engine::Callback<void(bool)> done = {}) = 0;

    // Deletes a value. Stores that use files never call `done`.
    virtual void DelValue(const std::string& name, engine::Callback<void(bool)> done = {}) = 0;

    // Writes all waiting changes now.
    virtual void Commit() = 0;

    virtual void Clear() = 0;

    engine::Handlers<> OnStorageLow, OnStorageAvailable, OnStorageFailure, OnStorageInitialized;
};
inline const di::Register<Store> storeInterface("gs.store.Store");
}
