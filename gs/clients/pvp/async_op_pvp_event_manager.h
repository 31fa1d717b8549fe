#pragma once
#include "gs/clients/definitions.h"
#include "gs/clients/pvp/pvp_event_manager.h"
#include "gs/data/log.h"
#include "gs/state/persist/persistence.h"

namespace gs::backend {
class Backend;
}
namespace gs::configuration {
class Configuration;
}
namespace gs::configurationv2 {
class ConfigurationV2;
}
namespace gs::state {
class StateManager;
}
namespace gs::system {
class SystemServices;
}

namespace gs::pvp {

// Keeps the last answer about each event on the device, so that the game can show a group without the server.
class AsyncOpPVPEventManager : public di::Service, public PVPEventManager, public persist::Persistable {
public:
    // What the level's number takes the place of in a formula.
    static constexpr std::string_view LEVELID_KEY = "%levelId%";

    // How long after its end an event's group is kept, in milliseconds. The event can say otherwise.
    static constexpr std::int64_t DEFAULT_EXPIRES_AT_LENGTH = 1'209'600'000;

    AsyncOpPVPEventManager(async::AsyncOpManager& manager, backend::Backend& backend,
                           persist::DeviceOnlyPersistence& persistence, system::SystemServices& sys,
                           state::StateManager& stateManager, expr::Parser& parser,
                           configuration::Configuration& configuration,
                           configurationv2::ConfigurationV2& configurationV2);
    void Init() override;

    std::optional<std::string> UserId() override;
    data::Dictionary getEvents(engine::OwnerRef owner, Success success, Failure failure) override;
    data::Dictionary getCachedInfo(const std::string& eventId) override;
    data::Dictionary getGroup(const std::string& eventId, engine::OwnerRef owner, Success success,
                              Failure failure) override;
    data::Dictionary fetchGroupInfo(const std::string& eventId, engine::OwnerRef owner, Success success,
                                    Failure failure) override;
    data::Dictionary updateScore(const std::string& eventId, engine::OwnerRef owner, Success success,
                                 Failure failure) override;
    data::Dictionary updateScore(const std::string& eventId, std::int64_t levelId, engine::OwnerRef owner,
                                 Success success, Failure failure) override;
    data::Dictionary claimReward(const std::string& eventId, engine::OwnerRef owner, Success success,
                                 Failure failure) override;
    data::Dictionary calculateReward(const std::string& eventId, engine::OwnerRef owner, Success success,
                                     Failure failure) override;
    data::Dictionary ackReward(const std::string& eventId, engine::OwnerRef owner, Success success,
                               Failure failure) override;

    std::uint32_t PersistableVersion() const override { return 2; }
    void recover(const std::string& key, std::uint32_t storedVersion, const data::Dictionary& blob) override;
    data::Dictionary persist(const std::string& key) override;

private:
    using Helper = std::shared_ptr<async::AsyncOpHelper>;
    Helper MakeHelper(engine::OwnerRef owner, Success success, Failure failure);

    // Sends an operation about one event, keeps the answer and hands it on.
    data::Dictionary Send(const Helper& helper, const char* operation, const std::string& eventId,
                          const data::Dictionary& params);

    // The parameters of a request that tells the score, which is then also in the known group.
    data::Dictionary ScoreParams(const std::string& eventId, std::int64_t levelId = NoLevel);
    std::optional<std::int64_t> TakeScore(const std::string& eventId, std::int64_t levelId);

    // Notices when another player has taken over.
    void RefreshUserId();

    data::Dictionary CachedInfo(const std::string& eventId) const;

    // Does nothing if the answer is for a player who has gone. Whoever had no id yet is still the same player.
    void KeepAnswer(const std::string& eventId, const std::optional<std::string>& userId,
                    const data::Dictionary& answer);

    void RemoveExpiredEvents();

    async::AsyncOpManager& _manager;
    backend::Backend& _backend;
    persist::DeviceOnlyPersistence& _persistence;
    system::SystemServices& _sys;
    state::StateManager& _stateManager;
    expr::Parser& _parser;
    configuration::Configuration& _configuration;
    configurationv2::ConfigurationV2& _configurationV2;
    std::shared_ptr<persist::PersistenceHandle> _handle;

    Definitions _events;

    // For each event {"group", "opponents"} of the last answer.
    data::Dictionary _cachedResponses = data::Dictionary::New();

    // The player to whom the answers belong.
    std::optional<std::string> _lastUserId;

    log::Logger _logger = LoggerFactory::GetLogger("gs.pvp.AsyncOpPVPEventManager");
};
}
