#pragma once
#include "gs/state/persist/persistence.h"

namespace gs::persist {

// Keeps nothing, so every source stays with its defaults.
class NullPersistence : public di::Service, public DeviceOnlyPersistence, public MandatoryPersistence {
public:
    std::shared_ptr<PersistenceHandle> Register(Persistable& source,
                                                const std::optional<std::string>& key = {}) override;
    void Flush(const std::string&) override {}
    void Flush(Persistable*) override {}
    void Commit() override {}
    bool IsSupported() const override { return false; }
};

class NullHandle : public PersistenceHandle {
public:
    explicit NullHandle(std::string key) : _key(std::move(key)) {}
    bool Ok() const override { return true; }
    const std::string& Key() const override { return _key; }

    // Nothing is stored, so nothing is answered.
    void Persist(engine::Callback<void(bool)>) override {}

    void Unregister() override {}

private:
    const std::string _key;
};
}
