#pragma once
#include "engine/base/handlers.h"
#include "gs/core/async/async_op_helper.h"
#include "gs/core/di/service.h"

namespace gs::id {

// Accounts by which players are known on all their devices. The server mails a code, the player types it in, and the
// account is authorized on this device. One account at a time is active: it is the player's social id. Accounts are named
// by their e-mail address; refusals are AsyncOpIdentityErrors.
//
// Whoever logs in leaves the account before first, and comes back to it if the login fails.
class IdentityManager {
public:
    using Success = async::AsyncOpHelper::Success;
    using Failure = async::AsyncOpHelper::Failure;

    virtual ~IdentityManager() = default;

    engine::Handlers<> OnAccountsChanged;

    // The ids of all accounts that this device has met.
    virtual data::Dictionary AccountMappings() const = 0;

    // What the server says of each account that is authorized here, or waits for its code.
    virtual data::Dictionary AuthorizedAccounts() const = 0;
    virtual data::Dictionary PendingAccounts() const = 0;

    // The games of the active account, and all others. Which games there are stands in the configuration.
    virtual data::Dictionary ActiveGames() const = 0;
    virtual data::Dictionary MoreGames() const = 0;

    virtual bool HasActive() const = 0;

    // The address of the active account. None if it is unknown.
    virtual std::optional<std::string> ActiveId() const = 0;

    // Asks the server for all of the above, and answers it.
    virtual void Sync(engine::OwnerRef owner, Success success, Failure failure) = 0;

    virtual void GetAccountInfo(const std::string& email, engine::OwnerRef owner, Success success, Failure failure) = 0;
    virtual void SendAuthCode(const std::string& email, engine::OwnerRef owner, Success success, Failure failure) = 0;

    struct AuthorizeOptions {
        // Keeps the account in the list of this device.
        bool AddToList = true;

        // Makes it the active one.
        bool Login = true;

        // Takes it off the list when it is logged out.
        bool ForgetOnLogout = false;
    };
    virtual void Authorize(const std::string& email, const std::string& code, const AuthorizeOptions& options,
                           engine::OwnerRef owner, Success success, Failure failure) = 0;

    virtual void Login(const std::string& email, bool forgetOnLogout, engine::OwnerRef owner, Success success,
                       Failure failure) = 0;
    virtual void UpdateForgetOnLogout(bool forgetOnLogout, engine::OwnerRef owner, Success success,
                                      Failure failure) = 0;
    virtual void Logout(bool forget, engine::OwnerRef owner, Success success, Failure failure) = 0;
    virtual void Forget(const std::string& email, engine::OwnerRef owner, Success success, Failure failure) = 0;
};
inline const di::Register<IdentityManager> identityManagerInterface("gs.id.IdentityManager");
}
