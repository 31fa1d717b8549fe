#pragma once
#include "engine/base/callback.h"
#include "engine/base/handlers.h"
#include "gs/config/configuration/configuration.h"
#include "gs/core/async/async_op_manager.h"
#include "gs/core/connection/connection_checker.h"
#include "gs/core/di/service.h"
#include "gs/state/state_manager.h"

namespace gs {

class DeviceInfo;
namespace analytics {
class Analytics;
}
namespace chat {
class ChatManager;
}
namespace clan {
class ClanManager;
}
namespace configurationv2 {
class ConfigurationV2;
}
namespace crm {
class CustomerRelationshipManager;
}
namespace currency {
class Wallet;
}
namespace display {
class DisplayManager;
}
namespace dlc {
class DLC;
}
namespace events {
class ServerEvents;
}
namespace friends {
class FriendManager;
}
namespace gifting {
class Gifting;
}
namespace id {
class IdentityManager;
}
namespace idmapper {
class IdMapper;
}
namespace inbox {
class Inbox;
}
namespace leaderboard {
class LeaderboardManager;
}
namespace oob {
class OOBManager;
}
namespace persist {
class Persistence;
}
namespace pvp {
class PVPEventManager;
}
namespace quest {
class QuestManager;
}
namespace rating {
class Rating;
}
namespace reward {
class RewardManager;
}
namespace servertime {
class ServerTime;
}
namespace skirmish {
class SkirmishManager;
}
namespace system {
class DeeplinkHandlers;
struct GSEventArgs;
}
namespace trading {
class Trading;
}

// All that the game does with the SDK goes through here: GS::Api().
class Client {
public:
    virtual ~Client() = default;

    // The id by which the server knows the player on this device. None before the server has told it.
    virtual std::optional<std::string> ClientId() = 0;

    virtual data::Dictionary Config() = 0;
    virtual std::vector<std::string> ConfigLabels() = 0;
    virtual configurationv2::ConfigurationV2& ConfigV2() = 0;

    // The player's state. The game changes the tree in place and then calls Update, which brings it to the server.
    virtual data::Dictionary State() = 0;
    virtual void Update() = 0;

    // The player's id in a social network, or none. Setting it connects the player there.
    virtual std::optional<std::string> SocialId() = 0;
    virtual void SetSocialId(const std::optional<std::string>& id) = 0;

    virtual bool IsSocialConnected() = 0;

    // Whether the server, as far as it has answered, sees the player as connected, too.
    virtual bool IsSocialConfirmed() = 0;

    virtual std::string SocialNetwork() = 0;
    virtual std::string SocialNetworkId() = 0;

    // These need a state manager with operations. With any other they are an APIError.
    using Done = engine::Callback<void(bool success)>;
    virtual void SocialConnect(const std::string& network, const std::string& networkId, engine::OwnerRef owner,
                               Done callback) = 0;
    virtual void SocialSync(engine::OwnerRef owner, Done callback) = 0;
    virtual void SocialDisconnect(engine::OwnerRef owner, Done callback) = 0;
    virtual void SyncOp(const std::string& name, const data::Dictionary& data) = 0;

    // Starts an operation of the server. It is answered once, in a later frame; a key "_error" in the answer means
    // failure. Answers none if the operation is refused from the start.
    virtual std::unique_ptr<async::AsyncOpHandler> AsyncOp(const std::string& name, const data::Dictionary& data,
                                                           engine::OwnerRef owner, AsyncOpCallback callback) = 0;

    virtual currency::Wallet& Wallet() = 0;

    // The groups for trials and offers that the server has put this player in, or none.
    virtual data::Dictionary Cohort() = 0;

    virtual persist::Persistence& Persistence() = 0;
    virtual servertime::ServerTime& ServerTime() = 0;
    virtual events::ServerEvents& ServerEvents() = 0;
    virtual quest::QuestManager& QuestManager() = 0;
    virtual oob::OOBManager& OOB() = 0;
    virtual analytics::Analytics& Analytics() = 0;
    virtual crm::CustomerRelationshipManager& CRM() = 0;
    virtual dlc::DLC& DLC() = 0;
    virtual gs::DeviceInfo& DeviceInfo() = 0;

    // Who the player is, and whom the player knows (gs/clients).
    virtual id::IdentityManager& IdentityManager() = 0;
    virtual display::DisplayManager& DisplayManager() = 0;
    virtual friends::FriendManager& FriendManager() = 0;
    virtual idmapper::IdMapper& IdMapper() = 0;

    // What players do with and against each other.
    virtual clan::ClanManager& ClanManager() = 0;
    virtual chat::ChatManager& ChatManager() = 0;
    virtual gifting::Gifting& Gifting() = 0;
    virtual trading::Trading& Trading() = 0;
    virtual ::gs::inbox::Inbox& inbox() = 0;
    virtual ::gs::pvp::PVPEventManager& pvp() = 0;
    virtual ::gs::leaderboard::LeaderboardManager& leaderboard() = 0;
    virtual ::gs::skirmish::SkirmishManager& skirmish() = 0;
    virtual ::gs::reward::RewardManager& reward() = 0;
    virtual rating::Rating& Rating() = 0;

    // What the game wants to have in the records of its frames. gs/core/metrics/metrics_service.h tells of them.
    virtual void Gauge(const std::string& name, const data::Value& value) = 0;
    virtual void Counter(const std::string& name, float inc) = 0;
    virtual void StartBenchmark(const std::string& name) = 0;
    virtual void EndBenchmark(const std::string& name) = 0;

    // Identifiers of this player that the server is told. Null means that there is none. What can't be sent or
    // stored is an error.
    virtual void SetIdentifier(const std::string& name, const data::Value& value) = 0;
    virtual data::Value GetIdentifier(const std::string& name) = 0;

    // Sets a debug flag of this instance and answers its old value.
    virtual data::Value Debug(std::string_view flag, const data::Value& value) = 0;

    // Links that open the app, including those that came before somebody registered.
    virtual system::DeeplinkHandlers& OnDeepLink() = 0;

    virtual void RegisterGameEvent(const std::string& eventId, engine::OwnerRef owner,
                                   engine::Callback<void(const system::GSEventArgs&)> callback) = 0;

    // Raises one of the events in GSEvent.
    virtual void FireGameEvent(const std::string& eventId) = 0;

    engine::Handlers<const configuration::ConfigChangedArgs&> OnConfigChange;
    engine::Handlers<> OnConfigLabelsChange;

    // What gs/state/state_manager.h tells of them.
    engine::Handlers<const StateEventArgs&> OnStateChange, OnStateRecovered, OnStateFullUpdateRequested;
    engine::Handlers<const StateExceptionArgs&> OnStateException;
    engine::Handlers<StateBranchArgs&> OnStateBranch;
    engine::Handlers<> OnSocialConnect, OnSocialDisconnect;

    engine::Handlers<> OnClientIdChange, OnWalletRefresh;
    engine::Handlers<> OnStorageLow, OnStorageAvailable, OnStorageFailure;
    engine::Handlers<const connection::checker::ConnectionStatusEventArgs&> OnConnectionStatusChange;
};
inline const di::Register<Client> clientInterface("gs.Client");
}
