#pragma once
#include "engine/base/callback.h"
#include "gs/core/di/service.h"
#include "gs/data/value.h"
#include <optional>

namespace gs::persist {

// A service that keeps data on the device. Data written by an older version of the service is still read by a newer
// one, so recover is told which version wrote it.
class Persistable {
public:
    virtual ~Persistable() = default;
    virtual std::uint32_t PersistableVersion() const = 0;
    virtual void recover(const std::string& key, std::uint32_t storedVersion, const data::Dictionary& blob) = 0;
    virtual data::Dictionary persist(const std::string& key) = 0;
};

// A source stays registered as long as somebody keeps its handle. It is best a member of the source.
class PersistenceHandle {
public:
    virtual ~PersistenceHandle() = default;

    // False as soon as something couldn't be recovered or stored.
    virtual bool Ok() const = 0;

    virtual const std::string& Key() const = 0;

    // Stores the source's data again.
    virtual void Persist(engine::Callback<void(bool)> done = {}) = 0;

    // Ends the registration now. What is stored stays.
    virtual void Unregister() = 0;
};

// The registry of all services that keep data. Others ask for it under one of three names.
class Persistence {
public:
    virtual ~Persistence() = default;

    // Registers a source and gives it what was stored under the key, now or as soon as the store is ready. Without a
    // key the name of its class is the key.
    [[nodiscard]] virtual std::shared_ptr<PersistenceHandle> Register(Persistable& source,
                                                                      const std::optional<std::string>& key = {}) = 0;

    // Stores the data of one key again.
    virtual void Flush(const std::string& key) = 0;

    // Stores the data of a source that is registered without a key. Null means all sources.
    virtual void Flush(Persistable* source) = 0;

    // Writes all waiting changes now.
    virtual void Commit() = 0;

    virtual bool IsSupported() const = 0;
};
class DeviceOnlyPersistence : public virtual Persistence {};
class MandatoryPersistence : public virtual Persistence {};
inline const di::Register<Persistence> persistenceInterface("gs.persist.Persistence");
inline const di::Register<DeviceOnlyPersistence> deviceOnlyPersistenceInterface("gs.persist.DeviceOnlyPersistence");
inline const di::Register<MandatoryPersistence> mandatoryPersistenceInterface("gs.persist.MandatoryPersistence");
}
