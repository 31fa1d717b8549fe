#pragma once
#include "gs/clients/clan/async_op_clan.h"
#include "gs/clients/clan/clan_manager.h"
#include "gs/core/system/system_services.h"
#include "gs/data/log.h"
#include "gs/state/persist/persistence.h"

namespace gs {
struct GSServerEvent;
}
namespace gs::backend {
class Backend;
}
namespace gs::events {
class ServerEvents;
}
namespace gs::servertime {
class ServerTime;
}

namespace gs::clan {

// Keeps the player's membership on the device and follows what the server tells of it. A sync asks for all of it anew: at
// the start, for another player, and whenever the server tells something that doesn't fit. It is there from the start of
// the SDK, so that it misses no event.
class AsyncOpClanManager : public di::Service,
                           public ClanManager,
                           public persist::Persistable,
                           public di::Lifecycle,
                           public di::PriorityService {
public:
    // After so many attempts a sync gives up, and the clan is forgotten until the server answers again.
    static constexpr int MAX_USER_SYNC_RETRIES = 10;

    AsyncOpClanManager(backend::Backend& backend, events::ServerEvents& events, async::AsyncOpManager& manager,
                       persist::MandatoryPersistence& persistence, system::SystemServices& sys,
                       servertime::ServerTime& serverTime);
    void Init() override;
    void OnStartup() override;

    bool syncing() const override { return _syncing; }
    std::optional<std::string> userId() const override;
    data::Dictionary bans() const override { return _member.bans; }
    data::Dictionary invites() const override { return _member.invites; }
    data::Dictionary requests() const override { return _member.requests; }
    ClanPtr currentClan() const override { return _syncing ? nullptr : _member.clan; }
    void create(const std::string& name, engine::OwnerRef owner, Success success, Failure failure) override;
    void create(const std::string& name, const data::Dictionary& data, engine::OwnerRef owner, Success success,
                Failure failure) override;
    void search(const data::List& filters, const data::List& ordering, int limit, int offset, engine::OwnerRef owner,
                Success success, Failure failure) override;
    void syncUser() override;
    std::unique_ptr<APIError> mapErrorCode(const async::AsyncOpError& error) override;
    void flush() override { _handle->Persist(); }
    ClanPtr createLocal(const data::Dictionary& clanData) override;

    std::uint32_t PersistableVersion() const override { return 1; }
    void recover(const std::string& key, std::uint32_t storedVersion, const data::Dictionary& blob) override;
    data::Dictionary persist(const std::string& key) override;

    // For the clans.
    async::AsyncOpManager& Operations() const { return _manager; }
    system::SystemServices& System() const { return _sys; }

private:
    // What the server says of the player.
    struct Member {
        // None before the first sync.
        std::optional<std::string> userId;

        data::Dictionary bans = data::Dictionary::New(), invites = data::Dictionary::New(),
                         requests = data::Dictionary::New();

        // Both or none.
        std::optional<std::string> clanId;
        std::shared_ptr<AsyncOpClan> clan;
    };

    // Reads all but the clan itself. A record of the server has the same keys as one that is kept here.
    static Member ReadMember(const data::Dictionary& record);

    std::shared_ptr<AsyncOpClan> createClan(const std::string& clanId, const data::Dictionary& record);

    void AskForUser();
    void AskAgain();
    void TakeUser(const data::Dictionary& answer);

    // An answer that doesn't tell who the player is raises an error.
    Member MemberIn(const data::Dictionary& answer);

    void GiveUp();

    void HandleEvent(const GSServerEvent& event);
    // The clan that the player is in from now on: {"id", "v", "d"}.
    void Enter(const data::Dictionary& record);
    void Forget();

    // Tells of the clan that the player has entered or left since the last time. While a sync runs, nobody can ask for the
    // clan, so this waits for its end.
    void TellClan();

    // Calls an operation about clans, and makes of its result what the callback receives.
    using Take = std::function<data::Dictionary(const data::Dictionary& result)>;
    void Send(const char* operation, const data::Dictionary& params, engine::OwnerRef owner, Success success,
              Failure failure, Take take);

    // What the server refuses, or none. It may stand beside the result or in it.
    std::unique_ptr<APIError> ErrorIn(const data::Dictionary& answer);

    backend::Backend& _backend;
    events::ServerEvents& _events;
    async::AsyncOpManager& _manager;
    persist::MandatoryPersistence& _persistence;
    system::SystemServices& _sys;
    servertime::ServerTime& _serverTime;
    std::shared_ptr<persist::PersistenceHandle> _handle;

    Member _member;

    // The clan of which the listeners know.
    std::optional<std::string> _toldClanId;

    // The one that was forgotten when a sync gave up. Nobody knows yet whether the player is still in it.
    std::optional<std::string> _lostClanId;

    bool _syncing = false;

    // Something has happened while the sync was under way, so its answer may be older than that.
    bool _syncAgain = false;

    // The last sync has given up.
    bool _isLost = false;

    int _attempts = 0;
    std::optional<util::ExponentialBackOff> _backOff;

    // Cancels the next attempt. None while no attempt is planned.
    system::CancelAction _nextAttempt;

    log::Logger _logger = LoggerFactory::GetLogger("gs.clan.AsyncOpClanManager");
};
}
