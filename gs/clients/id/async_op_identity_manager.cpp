/*
 * Keeps the player's accounts as the server last told them, and moves the social id along when the
 * active account changes. An answer about the accounts goes to Take, which replaces the record,
 * lets FollowActiveAccount set the social id, saves and tells the listeners. A login first notes
 * the current social id in _former and gives it up, so that ComeBack can restore it. Calls that
 * need the player disconnected wait in _waiting until OnSocialDisconnect. Init has to run before
 * any of this, since it creates the handle that saves the record.
 */
#include "gs/clients/id/async_op_identity_manager.h"
#include "engine/base/log.h"
#include "engine/base/text.h"
#include "gs/clients/id/identity_error.h"
#include "gs/clients/idmapper/id_mapper.h"
#include "gs/config/configurationv2/configuration_v2.h"
#include "gs/core/log/discreet.h"
#include "gs/core/util/optional_text.h"
#include "gs/data/data.h"
#include "gs/state/state_manager.h"

namespace gs::id {

using data::Data;

namespace {
const di::Register<AsyncOpIdentityManager, async::AsyncOpManager, display::DisplayManager, state::StateManager,
                   persist::DeviceOnlyPersistence, configurationv2::ConfigurationV2>
    registered("gs.id.AsyncOpIdentityManager");

// An older record lies under the plain name of the class.
constexpr const char* Key = "gs.id.AsyncOpIdentityManager-v2";

// Account ids from the server carry no network. The prefix makes them comparable with what the
// StateManager holds, so "7" becomes the prefix followed by 7.
std::string SocialIdOf(const std::string& accountId) {
    return std::string(idmapper::Network::CORVANEID.Value) + accountId;
}

// Entries that aren't text are passed over, and the comparison is exact, case included.
bool Holds(const data::List& list, std::string_view text) {
    for (const data::Value& each : list)
        if (each.IsText() && each.Text() == text) return true;
    return false;
}

// Stands in for the server's answer in Send: whoever has asked gets an empty dictionary and reads
// the accounts from the getters.
data::Dictionary Nothing(const data::Dictionary&) { return data::Dictionary::New(); }
}

// Turns the server's error codes into identity errors for the operations of this class.
class AsyncOpIdentityManager::Helper : public async::AsyncOpHelper {
public:
    using AsyncOpHelper::AsyncOpHelper;

protected:
    std::unique_ptr<APIError> MapErrorCode(const async::AsyncOpError& error) const override {
        return AsyncOpIdentityError::MapErrorCode(error);
    }
};

// Only stores the references. Handlers and persistence are registered in Init.
AsyncOpIdentityManager::AsyncOpIdentityManager(async::AsyncOpManager& manager, display::DisplayManager& displayManager,
                                               state::StateManager& stateManager,
                                               persist::DeviceOnlyPersistence& persistence,
                                               configurationv2::ConfigurationV2& configuration)
    : _manager(manager), _displayManager(displayManager), _stateManager(stateManager), _persistence(persistence),
      _configuration(configuration) {}

void AsyncOpIdentityManager::Init() {
    engine::Guard("the games in the configuration", [this] { ReadGames(); });
    _configuration.ConfigChanged.Register(this, [this](const configuration::ConfigChangedArgs&) { ReadGames(); });
    // The queue is emptied before the calls run. A call that has to wait again lands in the new
    // queue, and so neither disturbs this loop nor runs twice for one disconnect.
    _stateManager.OnSocialDisconnect.Register(this, [this] {
        for (auto& call : std::exchange(_waiting, {})) call();
    });
    _handle = _persistence.Register(*this, Key);
}

void AsyncOpIdentityManager::OnStartup() {
    // A former social id in the record means that the app ended before the outcome of a login was
    // known. The server is asked which account is active, and the player returns to the former id
    // if none has taken its place.
    if (_former) SyncAndComeBack([] {});
}

void AsyncOpIdentityManager::ReadGames() {
    // Without such an entry there are no games, and both ActiveGames and MoreGames are empty.
    _games = Data::Opt<data::Dictionary>(_configuration.GsRoot(), "id.games", data::Dictionary::New());
}

data::Dictionary AsyncOpIdentityManager::persist(const std::string&) {
    // These short keys are read again by recover, so both methods have to change together. The
    // games of the configuration aren't saved, since ReadGames fetches them anew.
    auto record = Data::Obj("aa", _accounts.authorized, "pa", _accounts.pending, "a", ValueOf(_accounts.activeId), "ag",
                            _accounts.games, "am", _addresses);
    if (_former) record.Set("f", *_former);
    return record;
}

void AsyncOpIdentityManager::recover(const std::string&, std::uint32_t, const data::Dictionary& blob) {
    // Missing entries become empty collections, or no value for the active and the former id, so a
    // record without "f" means that no login was left open.
    _accounts.authorized = Data::Opt<data::Dictionary>(blob, "aa", data::Dictionary::New());
    _accounts.pending = Data::Opt<data::Dictionary>(blob, "pa", data::Dictionary::New());
    _accounts.activeId = Data::GetProperty<std::string>(blob, "a");
    _accounts.games = Data::Opt<data::List>(blob, "ag", data::List::New());
    _addresses = Data::Opt<data::Dictionary>(blob, "am", data::Dictionary::New());
    _former = Data::GetProperty<std::string>(blob, "f");
}

// What is known of the accounts.

std::string AsyncOpIdentityManager::Plain(const std::string& email) { return engine::ToLower(email); }

// Turns the stored direction around: _addresses goes from id to address, the result from address
// to id.
data::Dictionary AsyncOpIdentityManager::AccountMappings() const {
    auto ids = data::Dictionary::New();
    for (auto [id, address] : _addresses) ids.Set(address.Text(), id);
    return ids;
}

// Joins the two dictionaries by account id. An account whose address isn't known yet is left out,
// so the checks in Authorize, Login and Forget don't find it either.
data::Dictionary AsyncOpIdentityManager::ByAddress(const data::Dictionary& accounts) const {
    auto found = data::Dictionary::New();
    for (auto [id, address] : _addresses)
        if (const data::Value* account = accounts.Find(id)) found.Set(address.Text(), *account);
    return found;
}

// The configuration decides which games exist. If it has chess and golf while the account lists
// golf and polo, true gives golf, false gives chess, and polo is in neither.
data::Dictionary AsyncOpIdentityManager::Games(bool areActive) const {
    auto found = data::Dictionary::New();
    for (auto [id, game] : _games)
        if (Holds(_accounts.games, id) == areActive) found.Set(id, game);
    return found;
}

// Can be empty although HasActive is true, namely when the active id has no entry in _addresses.
std::optional<std::string> AsyncOpIdentityManager::ActiveId() const {
    const data::Value* address = _accounts.activeId ? _addresses.Find(*_accounts.activeId) : nullptr;
    return address ? std::optional<std::string>(address->Text()) : std::nullopt;
}

// What the server says.

std::shared_ptr<AsyncOpIdentityManager::Helper>
AsyncOpIdentityManager::MakeHelper(engine::OwnerRef owner, Success success, Failure failure) const {
    return std::make_shared<Helper>(_manager, owner, std::move(success), std::move(failure));
}

void AsyncOpIdentityManager::Send(const std::shared_ptr<Helper>& helper, const char* operation,
                                  const data::Dictionary& params) {
    // Take runs before the success callback, so whoever has asked already finds the new accounts
    // in the getters.
    helper->CallAsyncOp(operation, params, [this](const data::Dictionary& answer) {
        Take(answer);
        return Nothing(answer);
    });
}

// Reads all of the answer before anything changes.
void AsyncOpIdentityManager::Take(const data::Dictionary& answer) {
    Accounts accounts{Data::GetProperty<std::string>(answer, "a"), Data::Get<data::Dictionary>(answer, "aa"),
                      Data::Get<data::Dictionary>(answer, "pa"), Data::Get<data::List>(answer, "ag")};
    auto id = Data::GetProperty<std::string>(answer, "id");
    auto address = Data::GetProperty<std::string>(answer, "eid");
    // The first address noted for an id stays; a later answer with another one doesn't replace it.
    if (id && address && !_addresses.Has(*id)) _addresses.Set(*id, *address);
    // The new accounts are in place before FollowActiveAccount runs, which compares them with the
    // old active id returned here.
    auto before = std::exchange(_accounts, accounts).activeId;
    // The social id is written first. After a kill between the two, the next answer puts the account beside it; the other
    // way round nobody would notice that it is missing.
    FollowActiveAccount(before);
    // A change of the active account settles the open login, so there is nothing to come back to.
    // This has to follow FollowActiveAccount, which still compares the social id with _former.
    if (before != _accounts.activeId) _former.reset();
    _handle->Persist();
    // Comes last, so that listeners see the accounts, the social id and the saved record in
    // agreement.
    OnAccountsChanged.Invoke();
}

// Acts only on a change of the active account. From none to A it connects as A; from A to B it
// connects as B, unless an id of another network is in use; from A to none it takes the social id
// away.
void AsyncOpIdentityManager::FollowActiveAccount(const std::optional<std::string>& before) {
    if (before == _accounts.activeId) return;
    auto current = _stateManager.SocialId();
    // From one account to the next, a social id of another network stays. A login has taken it away before, unless the
    // player came back while nobody knew that it had succeeded.
    if (_accounts.activeId && before && current && current != _former && current != SocialIdOf(*before)) return;
    if (_accounts.activeId) return ConnectAs(SocialIdOf(*_accounts.activeId));
    // Here the active id is empty and differs from the old one, so the old one has a value. A
    // mismatch is only logged: the social id goes in either case.
    if (current != SocialIdOf(*before))
        _logger.Error("Mismatched social ids on IdManager disconnect current={0} expected={1}",
                      log::EndOf(current.value_or("")), log::EndOf(SocialIdOf(*before)));
    _stateManager.SetSocialId(std::nullopt);
}

// Does nothing if the player already has this social id, which spares a needless disconnect.
// Otherwise the change may happen now or after a later disconnect, so callers can't count on the
// new id being set on return.
void AsyncOpIdentityManager::ConnectAs(const std::string& socialId) {
    if (_stateManager.SocialId() == socialId) return;
    auto connect = [this, socialId] {
        // Two may have waited for one disconnect. The last one counts.
        _stateManager.SetSocialId(std::nullopt);
        _stateManager.SetSocialId(socialId);
    };
    try {
        OnceDisconnected(connect);
    } catch (const APIError&) {
        // The server hasn't let go of the last one yet.
        _waiting.push_back(connect);
    }
}

// Runs the call at once if there is no social id and nobody is waiting, or if the current id was
// never confirmed. In the other cases the call joins the queue and runs in order at the next
// OnSocialDisconnect.
void AsyncOpIdentityManager::OnceDisconnected(std::function<void()> call) {
    if (!_stateManager.SocialId()) {
        // An earlier login may still wait for the disconnect. The last one counts.
        if (_waiting.empty()) return call();
        return _waiting.push_back(call);
    }
    // A server that has never seen the player connected won't tell of a disconnect.
    bool isConfirmed = _stateManager.IsSocialConfirmed();
    // Queued before the social id is taken away, so that a disconnect reported during SetSocialId
    // already finds the call.
    if (isConfirmed) _waiting.push_back(call);
    _stateManager.SetSocialId(std::nullopt);
    if (!isConfirmed) call();
}

// Logins. The player leaves a former account before the server is asked, and comes back to it if that leads to nothing.

void AsyncOpIdentityManager::LogIn(const std::string& email, const std::shared_ptr<Helper>& asked,
                                   const char* operation, const data::Dictionary& params) {
    // The player comes back even if whoever has asked is gone by then.
    auto refused = [=, this](const APIError& error) {
        // An error with a code is the server's refusal, so the active account is unchanged and the
        // player can return without asking again.
        if (error.Code) {
            ComeBack(true);
            return asked->CallFailure(error);
        }
        // The server may have done it all the same.
        SyncAndComeBack([=, this] {
            // The address was lowered by the caller. If it is the active one after the sync, the
            // login did succeed and only its answer was lost, so success is reported instead of
            // the error.
            if (ActiveId() == email) return asked->CallSuccess(data::Dictionary::New());
            asked->CallFailure(error);
        });
    };
    auto done = [=, this](const data::Dictionary& payload) {
        // The account may be the one that was active before.
        ComeBack(true);
        asked->CallSuccess(payload);
    };
    auto helper = MakeHelper(this, done, refused);
    // Without a social id an earlier _former stays. If a player on A logs in to B and then to C
    // before B is answered, a failure still leads back to A.
    if (auto current = _stateManager.SocialId()) {
        // It is noted before the player leaves, since the app may end at any moment.
        _former = current;
        _handle->Persist();
    }
    // The request itself waits for the disconnect, not just the change of the social id that
    // follows from its answer.
    OnceDisconnected([=, this] { Send(helper, operation, params); });
}

// The given call runs whether or not the sync succeeds, and after the attempt to come back. On
// success Take has already brought the accounts up to date.
void AsyncOpIdentityManager::SyncAndComeBack(std::function<void()> then) {
    auto comeBack = [=, this](bool isKnown) {
        ComeBack(isKnown);
        then();
    };
    auto helper = MakeHelper(
        this, [=](const data::Dictionary&) { comeBack(true); }, [=](const APIError&) { comeBack(false); });
    Send(helper, "id.sync", nullptr);
}

// The flag tells whether the outcome of the login is known. If not, the player still returns, but
// _former stays in the record and OnStartup asks the server again.
void AsyncOpIdentityManager::ComeBack(bool isKnown) {
    if (!_former) return;
    // Someone who has a social id by now keeps it. ConnectAs may also put the change off, and then
    // the missing social id keeps _former from being cleared below.
    if (!_stateManager.SocialId()) ConnectAs(*_former);
    // Otherwise the next start asks again.
    if (!isKnown || !_stateManager.SocialId()) return;
    _former.reset();
    _handle->Persist();
}

// What the game asks for.

void AsyncOpIdentityManager::Sync(engine::OwnerRef owner, Success success, Failure failure) {
    auto helper = MakeHelper(owner, std::move(success), std::move(failure));
    // Doesn't go through Send, which would answer an empty dictionary. The answer is put together
    // after Take, so it shows the new state.
    helper->CallAsyncOp("id.sync", nullptr, [this](const data::Dictionary& answer) {
        Take(answer);
        return Data::Obj("hasActive", HasActive(), "activeId", ValueOf(ActiveId()), "authorizedAccounts",
                         AuthorizedAccounts(), "pendingAccounts", PendingAccounts(), "activeGames", ActiveGames(),
                         "moreGames", MoreGames());
    });
}

void AsyncOpIdentityManager::GetAccountInfo(const std::string& email, engine::OwnerRef owner, Success success,
                                            Failure failure) {
    // The answer goes straight to whoever has asked; the accounts kept here don't change.
    MakeHelper(owner, std::move(success), std::move(failure))->CallAsyncOp("id.info", Data::Obj("e", Plain(email)));
}

void AsyncOpIdentityManager::SendAuthCode(const std::string& email, engine::OwnerRef owner, Success success,
                                          Failure failure) {
    auto helper = MakeHelper(owner, std::move(success), std::move(failure));
    // Refused on the device by what is known here, without asking the server.
    if (AuthorizedAccounts().Has(Plain(email))) return helper->CallFailure(AlreadyAuthorizedError());
    Send(helper, "id.sendAuthCode", Data::Obj("e", Plain(email)));
}

void AsyncOpIdentityManager::Authorize(const std::string& email, const std::string& code,
                                       const AuthorizeOptions& options, engine::OwnerRef owner, Success success,
                                       Failure failure) {
    auto helper = MakeHelper(owner, std::move(success), std::move(failure));
    if (AuthorizedAccounts().Has(Plain(email))) return helper->CallFailure(AlreadyAuthorizedError());
    // A code can be redeemed only after an answer has listed the account as pending, as
    // SendAuthCode can bring about.
    if (!PendingAccounts().Has(Plain(email))) return helper->CallFailure(NotPendingError());
    auto params = Data::Obj("e", Plain(email), "c", code, "a", options.AddToList, "l", options.Login, "f",
                            options.ForgetOnLogout);
    // Only a login gives up the current social id. Without one the request is sent directly and
    // the player stays connected meanwhile.
    if (options.Login) return LogIn(Plain(email), helper, "id.authorize", params);
    Send(helper, "id.authorize", params);
}

void AsyncOpIdentityManager::Login(const std::string& email, bool forgetOnLogout, engine::OwnerRef owner,
                                   Success success, Failure failure) {
    auto helper = MakeHelper(owner, std::move(success), std::move(failure));
    // Login never asks for a code: an account that isn't authorized here has to go through
    // Authorize first.
    if (!AuthorizedAccounts().Has(Plain(email))) return helper->CallFailure(NotAuthorizedError());
    // While a login to another account is under way, the player wants to come back.
    if (ActiveId() == Plain(email) && !_former) return Send(helper, "id.updateLogout", Data::Obj("f", forgetOnLogout));
    LogIn(Plain(email), helper, "id.login", Data::Obj("e", Plain(email), "f", forgetOnLogout));
}

void AsyncOpIdentityManager::UpdateForgetOnLogout(bool forgetOnLogout, engine::OwnerRef owner, Success success,
                                                  Failure failure) {
    auto helper = MakeHelper(owner, std::move(success), std::move(failure));
    if (!HasActive()) return helper->CallFailure(NoActiveAccountError());
    Send(helper, "id.updateLogout", Data::Obj("f", forgetOnLogout));
}

void AsyncOpIdentityManager::Logout(bool forget, engine::OwnerRef owner, Success success, Failure failure) {
    auto helper = MakeHelper(owner, std::move(success), std::move(failure));
    // With nobody logged in, a plain logout has nothing to do and succeeds, but there is no
    // account that could be forgotten. When the server confirms a real logout, Take removes the
    // social id.
    if (!HasActive() && forget) return helper->CallFailure(NoActiveAccountError());
    if (!HasActive()) return helper->CallSuccess(data::Dictionary::New());
    Send(helper, "id.logout", Data::Obj("f", forget));
}

void AsyncOpIdentityManager::Forget(const std::string& email, engine::OwnerRef owner, Success success,
                                    Failure failure) {
    auto helper = MakeHelper(owner, std::move(success), std::move(failure));
    if (!AuthorizedAccounts().Has(Plain(email))) return helper->CallFailure(NotAuthorizedError());
    // The active account has to be logged out first; Logout can forget it in the same step.
    if (ActiveId() == Plain(email)) return helper->CallFailure(IsActiveError());
    Send(helper, "id.forget", Data::Obj("e", Plain(email)));
}

void AsyncOpIdentityManager::RefreshDisplay(engine::OwnerRef owner, Success success, Failure failure) {
    _displayManager.RefreshDisplay(owner, std::move(success), std::move(failure));
}
void AsyncOpIdentityManager::ChangeDisplay(const std::optional<std::string>& name,
                                           const std::optional<std::string>& imageUrl, const data::Dictionary& data,
                                           engine::OwnerRef owner, Success success, Failure failure) {
    _displayManager.ChangeDisplay(name, imageUrl, data, owner, std::move(success), std::move(failure));
}
void AsyncOpIdentityManager::GetDisplayInfo(const data::Dictionary& players, engine::OwnerRef owner, Success success,
                                            Failure failure) {
    std::vector<std::string> ids;
    // Only the keys count here; the values are ignored.
    for (auto [id, player] : players) ids.emplace_back(id);
    _displayManager.GetDisplayInfo(ids, owner, std::move(success), std::move(failure));
}
void AsyncOpIdentityManager::GetFriends() { throw NotSupportedError("Accounts have no friends"); }
}
