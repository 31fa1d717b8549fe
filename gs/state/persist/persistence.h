#pragma once
#include "engine/base/callback.h"
#include "gs/core/di/service.h"
#include "gs/data/value.h"
#include <optional>

namespace gs::persist {

// A service that keeps data on the device. What it was written as version 1 is still read by version 2: recover is told
// the version.
class Persistable {
public:
    virtual ~Persistable() = default;
    virtual std::uint32_t PersistableVersion() const = 0;
    virtual void recover(const std::string& key, std::uint32_t storedVersion, const data::Dictionary& blob) = 0;
    virtual data::Dictionary persist(const std::string& key) = 0;
};

class PersistenceHandle {
public:
    virtual ~PersistenceHandle() = default;
    // false once something could not be recovered or stored
    virtual bool Ok() const = 0;
    virtual const std::string& Key() const = 0;
    // stores the source's data again
    virtual void Persist(engine::Callback<void(bool)> done = {}) = 0;
    // what is stored stays. A source that goes before the registry has to say so
    virtual void Unregister() = 0;
};

// The registry of what is kept. Services ask for it under one of three names.
class Persistence {
public:
    virtual ~Persistence() = default;
    // Gives the source what was stored under the key, now or as soon as the store is ready. Without a key: under the
    // name of its class.
    virtual std::shared_ptr<PersistenceHandle> Register(Persistable& source,
                                                        const std::optional<std::string>& key = {}) = 0;
    // stores one again
    virtual void Flush(const std::string& key) = 0;
    // one that is registered without a key; null: all
    virtual void Flush(Persistable* source) = 0;
    // what waits is written now
    virtual void Commit() = 0;
    virtual bool IsSupported() const = 0;
};
class DeviceOnlyPersistence : public virtual Persistence {};
class MandatoryPersistence : public virtual Persistence {};
inline const di::Register<Persistence> persistenceInterface("gs.persist.Persistence");
inline const di::Register<DeviceOnlyPersistence> deviceOnlyPersistenceInterface("gs.persist.DeviceOnlyPersistence");
inline const di::Register<MandatoryPersistence> mandatoryPersistenceInterface("gs.persist.MandatoryPersistence");
}
