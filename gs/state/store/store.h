#pragma once
#include "engine/base/callback.h"
#include "engine/base/handlers.h"
#include "gs/core/di/service.h"
#include "gs/data/value.h"

namespace gs::store {

// Values by key that outlive the run.
class Store {
public:
    virtual ~Store() = default;
    virtual bool Initialized() const = 0;
    virtual bool HasValue(const std::string& name) const = 0;
    virtual data::Value GetValue(const std::string& name) const = 0;                                                      // null when absent
    virtual void SetValue(const std::string& name, const data::Value& value, engine::Callback<void(bool)> done = {}) = 0; // done: it is on the device, or not
    virtual void DelValue(const std::string& name, engine::Callback<void(bool)> done = {}) = 0;
    virtual void Commit() = 0;
    virtual void Clear() = 0;

    engine::Handlers<> OnStorageLow, OnStorageAvailable, OnStorageFailure, OnStorageInitialized;
};
inline const di::Register<Store> storeInterface("gs.store.Store");
}
