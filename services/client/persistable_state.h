#pragma once
#include "gs/state/persist/persistence.h"
#include "services/persistable_map.h"

// What stays on this device, kept by the SDK's store.
class PersistableState : public IPersistableMap, public gs::persist::Persistable {
public:
    // Its name in the store.
    static constexpr auto Key = "Ozm.GameServices.PersistableState";

    explicit PersistableState(gs::persist::Persistence& persistence);

    // Told of each change, it has the map stored when the time has come. Without it each change is stored at once.
    std::function<void()> OnChange;
    void Store() { _persistence.Flush(Key); }

    std::uint32_t PersistableVersion() const override { return 0; }
    void recover(const std::string& key, std::uint32_t storedVersion, const gs::data::Dictionary& blob) override;
    gs::data::Dictionary persist(const std::string& key) override;

    template <class T> bool Has(std::string_view key) const { return gs::data::Data::Has<T>(_data, key); }
    gs::data::Value Get(std::string_view key) const override;
    void Set(std::string_view key, gs::data::Value value) override;
    void Del(std::string_view key) override;

private:
    void Changed();
    gs::persist::Persistence& _persistence;
    gs::data::Dictionary _data = gs::data::Dictionary::New();
    std::shared_ptr<gs::persist::PersistenceHandle> _handle;
};
