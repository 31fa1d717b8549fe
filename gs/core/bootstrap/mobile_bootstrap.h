#pragma once
#include "gs/core/bootstrap/null_bootstrap.h"
#include "gs/state/persist/persistence.h"
#include <functional>

namespace gs::connection {
class Connection;
}
namespace gs::environment {
class Environment;
}
namespace gs::state {
class DeviceStateManager;
}

namespace gs::bootstrap {

// What an older state manager has left on the device: the social id of its player. It stays until the server has told
// what it keeps of that player.
class LegacyPersistenceRecovery : public persist::Persistable {
public:
    LegacyPersistenceRecovery(persist::DeviceOnlyPersistence& persistence, const environment::Environment& env);

    // Whether the server still has to be asked.
    bool RequireMigration() const { return bool(_legacy); }

    // None if that player had none.
    std::optional<std::string> SocialId() const;

    void Validate();

    std::uint32_t PersistableVersion() const override { return 1; }
    void recover(const std::string& key, std::uint32_t storedVersion, const data::Dictionary& blob) override;
    data::Dictionary persist(const std::string& key) override;

private:
    // None when there is nothing to ask.
    data::Dictionary _legacy;

    std::shared_ptr<persist::PersistenceHandle> _handle;
};

// Asks the server for a newer state before the game begins.
class MobileBootstrap : public AbstractBootstrap {
public:
    explicit MobileBootstrap(connection::Connection& connection) : _conn(connection) {}

    // It works with a DeviceStateManager only. Any other is an APIError.
    void Start(di::Injector& injector) override;

private:
    void BootstrapLegacy();

    // Hands over what the server has answered, and completes.
    void Finish(const data::Dictionary& answer, const std::function<void(const data::Dictionary& params)>& take,
                const char* failure);

    connection::Connection& _conn;
    state::DeviceStateManager* _dsm = nullptr;
    std::unique_ptr<LegacyPersistenceRecovery> _legacyPersistenceRecovery;
    log::Logger _logger = LoggerFactory::GetLogger("gs.bootstrap.MobileBootstrap");
};
}
