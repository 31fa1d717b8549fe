#pragma once
#include "engine/base/callback.h"
#include "engine/base/handlers.h"
#include "gs/core/di/service.h"
#include "gs/data/value.h"

namespace gs::store {

// Values by key that outlive the run. Containers are not copied: who changes a stored one sets it again.
class Store {
public:
    virtual ~Store() = default;
    virtual bool Initialized() const = 0;
    virtual bool HasValue(const std::string& name) = 0;
    // null when absent
    virtual data::Value GetValue(const std::string& name) = 0;
    // Done tells whether the value is on the device. After a failure it is called again with the next attempt; of a
    // value that is deleted meanwhile, never.
    virtual void SetValue(const std::string& name, const data::Value& value,
                          engine::Callback<void(bool)> done = {}) = 0;
    // stores of files never call done
    virtual void DelValue(const std::string& name, engine::Callback<void(bool)> done = {}) = 0;
    // writes now what waits
    virtual void Commit() = 0;
    virtual void Clear() = 0;

    engine::Handlers<> OnStorageLow, OnStorageAvailable, OnStorageFailure, OnStorageInitialized;
};
inline const di::Register<Store> storeInterface("gs.store.Store");
}
