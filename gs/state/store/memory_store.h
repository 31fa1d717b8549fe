#pragma once
#include "gs/state/store/abstract_store.h"

namespace gs::store {

// Keeps values for this run only. Names are dotted paths.
class MemoryStore : public di::Service, public Store {
public:
    bool Initialized() const override { return true; }
    bool HasValue(const std::string& name) override;

    // The value may be of any kind.
    data::Value GetValue(const std::string& name) override;

    void SetValue(const std::string& name, const data::Value& value, engine::Callback<void(bool)> done = {}) override;
    void DelValue(const std::string& name, engine::Callback<void(bool)> done = {}) override;
    void Commit() override {}
    void Clear() override { _store.Clear(); }

    const data::Dictionary& Contents() const { return _store; }
    void SetContents(data::Dictionary contents) { _store = std::move(contents); }

private:
    data::Dictionary _store = data::Dictionary::New();
};

// Keeps values as long as the process runs. After a Clear, later stores with the same id share what is stored.
class PersistentMemoryStore : public AbstractStore {
public:
    using AbstractStore::AbstractStore;
    void Init() override;
    void Clear() override;
};
}
