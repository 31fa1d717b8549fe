#pragma once
#include "engine/base/handlers.h"
#include "gs/core/async/async_op_helper.h"
#include "gs/core/di/service.h"

namespace gs::clan {

struct ClanManagerEventArgs {
    // {"clan"} for OnConnect, {"clanId"} for OnDisconnect, {"userId"} for OnUserIdChange, null for all others.
    data::Value data;
};
struct ClanEventArgs {
    data::Value data;
};

// The clan that a player is in.
class Clan;

// The player's membership in a clan, and the way to found or find one.
class ClanManager {
public:
    using Success = async::AsyncOpHelper::Success;
    using Failure = async::AsyncOpHelper::Failure;

    virtual ~ClanManager() = default;

    engine::Handlers<const ClanManagerEventArgs&> OnConnect, OnDisconnect, OnUserIdChange;
    engine::Handlers<const ClanManagerEventArgs&> OnSyncStart, OnSyncFail, OnSyncSuccess;

    virtual bool syncing() const = 0;
    virtual std::optional<std::string> userId() const = 0;

    // What the server notes about this player: bans, invitations and requests to join.
    virtual data::Dictionary bans() const = 0;
    virtual data::Dictionary invites() const = 0;
    virtual data::Dictionary requests() const = 0;

    // Null for a player without a clan.
    virtual Clan* currentClan() = 0;

    virtual void create(const std::string& name, engine::OwnerRef owner, Success success, Failure failure) = 0;
    virtual void create(const std::string& name, const data::Dictionary& data, engine::OwnerRef owner, Success success,
                        Failure failure) = 0;
    virtual void search(const data::List& filters, const data::List& ordering, int limit, int offset,
                        engine::OwnerRef owner, Success success, Failure failure) = 0;
    virtual void syncUser() = 0;

    // None if this manager has no errors of its own.
    virtual std::unique_ptr<APIError> mapErrorCode(const async::AsyncOpError& error) const = 0;

    virtual void flush() = 0;

    // Makes a clan on this device. Null if that isn't possible.
    virtual Clan* createLocal(const data::Dictionary& clanData) = 0;
};
inline const di::Register<ClanManager> clanManagerInterface("gs.clan.ClanManager");

// There are no clans: nobody is in one, and founding or finding one fails at once.
class NullClanManager : public di::Service, public ClanManager {
public:
    bool syncing() const override { return false; }
    std::optional<std::string> userId() const override { return std::nullopt; }
    data::Dictionary bans() const override { return data::Dictionary::New(); }
    data::Dictionary invites() const override { return data::Dictionary::New(); }
    data::Dictionary requests() const override { return data::Dictionary::New(); }
    Clan* currentClan() override { return nullptr; }
    void create(const std::string& name, engine::OwnerRef owner, Success success, Failure failure) override;
    void create(const std::string& name, const data::Dictionary& data, engine::OwnerRef owner, Success success,
                Failure failure) override;
    void search(const data::List& filters, const data::List& ordering, int limit, int offset, engine::OwnerRef owner,
                Success success, Failure failure) override;
    void syncUser() override {}
    std::unique_ptr<APIError> mapErrorCode(const async::AsyncOpError&) const override { return nullptr; }
    void flush() override {}
    Clan* createLocal(const data::Dictionary&) override { return nullptr; }
};
}
