#pragma once
#include "engine/base/ordered_map.h"
#include "gs/data/log.h"
#include "gs/state/persist/persistence.h"
#include "gs/state/store/store.h"

namespace gs::persist {

// The part of the registry that its handles use.
class InternalPersistence : public DeviceOnlyPersistence, public MandatoryPersistence {
public:
    virtual void Unregister(const PersistenceHandle& handle) = 0;
    virtual void Store(const PersistenceHandle& handle, const data::Dictionary& data,
                       engine::Callback<void(bool)> done) = 0;
};

class Handle : public PersistenceHandle {
public:
    Handle(InternalPersistence& persistence, std::string key, Persistable& source)
        : _persistence(&persistence), _key(std::move(key)), _source(source) {}

    // The format "K" gives the key alone and "F" all of it. Any other is a FormatError.
    std::string ToString(std::string_view format = "F") const;

    bool Ok() const override { return _ok; }
    const std::string& Key() const override { return _key; }
    void Persist(engine::Callback<void(bool)> done = {}) override;
    void Unregister() override;

    // Gives the source what was stored. Data of an older version, or damaged data, is then replaced by the source's
    // present data.
    void Recover(const data::Value& stored);

    // Tells the handle that the registry has gone.
    void Invalidate() { _persistence = nullptr; }

private:
    void Check(const char* operation) const;
    void SaveEntry(engine::Callback<void(bool)> done);

    // Null after the end of the registration.
    InternalPersistence* _persistence;

    bool _ok = true;
    const std::string _key;
    Persistable& _source;
    log::Logger _logger = LoggerFactory::GetLogger("gs.persist.Handle");
};

// Keeps each source's data in the store as {"v": version, "d": data}.
class StorePersistence : public di::Service, public InternalPersistence {
public:
    explicit StorePersistence(store::Store& store);
    ~StorePersistence() override;

    void Unregister(const PersistenceHandle& handle) override;
    void Store(const PersistenceHandle& handle, const data::Dictionary& data,
               engine::Callback<void(bool)> done) override;
    std::shared_ptr<PersistenceHandle> Register(Persistable& source,
                                                const std::optional<std::string>& key = {}) override;
    void Flush(const std::string& key) override;
    void Flush(Persistable* source) override;
    void Commit() override { _store.Commit(); }
    bool IsSupported() const override { return true; }

protected:
    virtual void FlushAll();

    // Finds a handle by its key. An unknown key is an APIError.
    Handle& Registered(const std::string& key) const;

    bool IsRegistered(const std::string& key) const { return _registry.Has(key); }
    std::size_t Count() const { return _registry.Count(); }

private:
    // A copy of the list, because sources may come and go while they are called.
    std::vector<std::shared_ptr<Handle>> Handles() const;

    void RecoverAll();
    store::Store& _store;
    engine::OrderedMap<std::shared_ptr<Handle>> _registry;
    log::Logger _logger = LoggerFactory::GetLogger("gs.persist.StorePersistence");
};
}
