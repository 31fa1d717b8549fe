#pragma once
#include "gs/clients/display/display_manager.h"
#include "gs/state/persist/persistence.h"

namespace gs::backend {
class Backend;
}
namespace gs::state {
class StateManager;
}

namespace gs::display {

// Keeps the player's profile on the device. When the player comes or goes in a social network, it is asked for again.
class AsyncOpDisplayManager : public di::Service, public DisplayManager, public persist::Persistable {
public:
    // Shown for players without a picture. Nobody can own this host.
    static constexpr const char* defaultDisplayImage = "https://content.invalid/ozm/avatar/default.png";

    AsyncOpDisplayManager(async::AsyncOpManager& manager, backend::Backend& backend,
                          persist::DeviceOnlyPersistence& persistence, state::StateManager& stateManager);
    void Init() override;

    std::optional<std::string> DisplayName() const override;
    std::string DisplayImage() const override { return _image.value_or(defaultDisplayImage); }
    data::Dictionary DisplayData() const override { return _data ? _data : data::Dictionary::New(); }
    void RefreshDisplay(engine::OwnerRef owner, Success success, Failure failure) override;
    void ChangeDisplay(const std::optional<std::string>& name, const std::optional<std::string>& imageUrl,
                       const data::Dictionary& data, engine::OwnerRef owner, Success success, Failure failure) override;
    void GetDisplayInfo(const std::vector<std::string>& playerIds, engine::OwnerRef owner, Success success,
                        Failure failure) override;

    // These replace one part of the profile on the server.
    void ChangeDisplayName(const std::string& name, engine::OwnerRef owner, Success success, Failure failure);
    void ChangeDisplayImage(const std::string& imageUrl, engine::OwnerRef owner, Success success, Failure failure);
    void ChangeDisplayData(const data::Dictionary& data, engine::OwnerRef owner, Success success, Failure failure);

    std::uint32_t PersistableVersion() const override { return 2; }
    void recover(const std::string& key, std::uint32_t storedVersion, const data::Dictionary& blob) override;
    data::Dictionary persist(const std::string& key) override;

private:
    // Calls an operation that answers the player's profile.
    void Send(const char* operation, const data::Dictionary& params, engine::OwnerRef owner, Success success,
              Failure failure);
    void Take(const data::Dictionary& profile);

    async::AsyncOpManager& _manager;
    backend::Backend& _backend;
    persist::DeviceOnlyPersistence& _persistence;
    state::StateManager& _stateManager;
    std::shared_ptr<persist::PersistenceHandle> _handle;

    std::optional<std::string> _name, _image;
    data::Dictionary _data;
};
}
