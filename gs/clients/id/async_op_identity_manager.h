#pragma once
#include "gs/clients/display/display_manager.h"
#include "gs/clients/id/identity_manager.h"
#include "gs/data/log.h"
#include "gs/state/persist/persistence.h"

namespace gs::configurationv2 {
class ConfigurationV2;
}
namespace gs::state {
class StateManager;
}

namespace gs::id {

// Keeps what the server says of the player's accounts on the device, and lets the social id follow the active one.
class AsyncOpIdentityManager : public di::Service,
                               public IdentityManager,
                               public persist::Persistable,
                               public di::Lifecycle,
                               public di::PriorityService {
public:
    AsyncOpIdentityManager(async::AsyncOpManager& manager, display::DisplayManager& displayManager,
                           state::StateManager& stateManager, persist::DeviceOnlyPersistence& persistence,
                           configurationv2::ConfigurationV2& configuration);
    void Init() override;
    void OnStartup() override;

    data::Dictionary AccountMappings() const override;
    data::Dictionary AuthorizedAccounts() const override { return ByAddress(_accounts.authorized); }
    data::Dictionary PendingAccounts() const override { return ByAddress(_accounts.pending); }
    data::Dictionary ActiveGames() const override { return Games(true); }
    data::Dictionary MoreGames() const override { return Games(false); }
    bool HasActive() const override { return bool(_accounts.activeId); }
    std::optional<std::string> ActiveId() const override;
    void Sync(engine::OwnerRef owner, Success success, Failure failure) override;
    void GetAccountInfo(const std::string& email, engine::OwnerRef owner, Success success, Failure failure) override;
    void SendAuthCode(const std::string& email, engine::OwnerRef owner, Success success, Failure failure) override;
    void Authorize(const std::string& email, const std::string& code, const AuthorizeOptions& options,
                   engine::OwnerRef owner, Success success, Failure failure) override;
    void Login(const std::string& email, bool forgetOnLogout, engine::OwnerRef owner, Success success,
               Failure failure) override;
    void UpdateForgetOnLogout(bool forgetOnLogout, engine::OwnerRef owner, Success success, Failure failure) override;
    void Logout(bool forget, engine::OwnerRef owner, Success success, Failure failure) override;
    void Forget(const std::string& email, engine::OwnerRef owner, Success success, Failure failure) override;

    // The player's profile, which the DisplayManager keeps.
    std::optional<std::string> DisplayName() const { return _displayManager.DisplayName(); }
    std::string DisplayImage() const { return _displayManager.DisplayImage(); }
    data::Dictionary DisplayData() const { return _displayManager.DisplayData(); }
    void RefreshDisplay(engine::OwnerRef owner, Success success, Failure failure);
    void ChangeDisplay(const std::optional<std::string>& name, const std::optional<std::string>& imageUrl,
                       const data::Dictionary& data, engine::OwnerRef owner, Success success, Failure failure);

    // The keys of the dictionary are the ids of the players.
    void GetDisplayInfo(const data::Dictionary& players, engine::OwnerRef owner, Success success, Failure failure);

    // There are none. It is a NotSupportedError.
    [[noreturn]] void GetFriends();

    std::uint32_t PersistableVersion() const override { return 1; }
    void recover(const std::string& key, std::uint32_t storedVersion, const data::Dictionary& blob) override;
    data::Dictionary persist(const std::string& key) override;

private:
    class Helper;
    std::shared_ptr<Helper> MakeHelper(engine::OwnerRef owner, Success success, Failure failure) const;

    // What the server says of the accounts on this device.
    struct Accounts {
        std::optional<std::string> activeId;

        // What is noted of each account, under its id.
        data::Dictionary authorized = data::Dictionary::New(), pending = data::Dictionary::New();

        // The ids of the active account's games.
        data::List games = data::List::New();
    };

    // Calls an operation that answers the accounts.
    void Send(const std::shared_ptr<Helper>& helper, const char* operation, const data::Dictionary& params);
    void Take(const data::Dictionary& answer);

    void FollowActiveAccount(const std::optional<std::string>& before);
    void ConnectAs(const std::string& socialId);

    // Calls an operation that logs in to the account of an address, and tells whoever has asked what it came to.
    void LogIn(const std::string& email, const std::shared_ptr<Helper>& asked, const char* operation,
               const data::Dictionary& params);

    // Asks the server first which account is active.
    void SyncAndComeBack(std::function<void()> then);
    void ComeBack(bool isKnown);

    // Takes the player out of the social network first, if need be.
    void OnceDisconnected(std::function<void()> call);

    void ReadGames();

    // An address as it is compared and sent.
    static std::string Plain(const std::string& email);

    data::Dictionary ByAddress(const data::Dictionary& accounts) const;
    data::Dictionary Games(bool areActive) const;

    async::AsyncOpManager& _manager;
    display::DisplayManager& _displayManager;
    state::StateManager& _stateManager;
    persist::DeviceOnlyPersistence& _persistence;
    configurationv2::ConfigurationV2& _configuration;
    std::shared_ptr<persist::PersistenceHandle> _handle;

    Accounts _accounts;

    // The address of each account whose id is known.
    data::Dictionary _addresses = data::Dictionary::New();

    data::Dictionary _games = data::Dictionary::New();

    // The social id that a login has taken away, until it is known what that login came to.
    std::optional<std::string> _former;

    // What waits until the player has left the social network.
    std::vector<std::function<void()>> _waiting;

    log::Logger _logger = LoggerFactory::GetLogger("gs.id.AsyncOpIdentityManager");
};
}
