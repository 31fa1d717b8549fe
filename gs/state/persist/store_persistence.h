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

class Handle : public PersistenceHandle, public std::enable_shared_from_this<Handle> {
public:
    Handle(InternalPersistence& persistence, std::string key, Persistable& source)
        : _persistence(&persistence), _key(std::move(key)), _source(source) {}
    ~Handle() override;

    // The format "K" gives the key alone and "F" all of it. Any other is a FormatError.
    std::string ToString(std::string_view format = "F") const;

    bool Ok() const override { return _ok; }
    const std::string& Key() const override { return _key; }
    void Persist(engine::Callback<void(bool)> done = {}) override;
    void Unregister() override;
    bool IsRegistered() const { return _persistence; }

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
    std::shared_ptr<Handle> Registered(const std::string& key) const;

    bool IsRegistered(const std::string& key) const { return _registry.Has(key); }
    std::size_t Count() const { return _registry.Count(); }

private:
    // Calls the function with each handle. A source that hears of it may let others come and go, and may end the SDK.
    void ForEach(const std::function<void(Handle&)>& call) const;

    void RecoverAll();
    store::Store& _store;
    engine::OrderedMap<std::weak_ptr<Handle>> _registry;
    log::Logger _logger = LoggerFactory::GetLogger("gs.persist.StorePersistence");
};
}
