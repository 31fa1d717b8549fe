#pragma once
#include "gs/clients/clan/clan.h"
#include "gs/core/di/service.h"

namespace gs::clan {

struct ClanManagerEventArgs {
    // {"clan"} for OnConnect, {"clanId"} for OnDisconnect, {"userId"} for OnUserIdChange, null for all others.
    data::Value data;
};

// The player's membership in a clan, and the way to found or find one.
class ClanManager {
public:
    using Success = async::AsyncOpHelper::Success;
    using Failure = async::AsyncOpHelper::Failure;

    virtual ~ClanManager() = default;

    engine::Handlers<const ClanManagerEventArgs&> OnConnect, OnDisconnect, OnUserIdChange;

    // A sync asks the server anew who the player is, and in which clan.
    engine::Handlers<const ClanManagerEventArgs&> OnSyncStart, OnSyncFail, OnSyncSuccess;

    virtual bool syncing() const = 0;

    // The name under which the player is in clans.
    virtual std::optional<std::string> userId() const = 0;

    // What the server notes about this player: bans, invitations and requests to join.
    virtual data::Dictionary bans() const = 0;
    virtual data::Dictionary invites() const = 0;
    virtual data::Dictionary requests() const = 0;

    // Null for a player without a clan, and while a sync runs.
    virtual ClanPtr currentClan() const = 0;

    // Founds a clan and answers it as "clan". The data is what Clan::change can change.
    virtual void create(const std::string& name, engine::OwnerRef owner, Success success, Failure failure) = 0;
    virtual void create(const std::string& name, const data::Dictionary& data, engine::OwnerRef owner, Success success,
                        Failure failure) = 0;

    // Answers a list of clans as "clans". Filters and orderings are texts in the server's language, such as
    // "d.joinPermission = 0" and "poly_length(d.players) desc"; "d" is the clan's document. That of the stand-in server
    // stands in backend/clan_search.h.
    virtual void search(const data::List& filters, const data::List& ordering, int limit, int offset,
                        engine::OwnerRef owner, Success success, Failure failure) = 0;
    virtual void syncUser() = 0;

    // None if this manager has no errors of its own.
    virtual std::unique_ptr<APIError> mapErrorCode(const async::AsyncOpError& error) = 0;

    // Stores what is known now.
    virtual void flush() = 0;

    // Makes a clan of a record of the server: {"id", "v", "d"}. Null if that isn't possible.
    virtual ClanPtr createLocal(const data::Dictionary& clanData) = 0;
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
    ClanPtr currentClan() const override { return nullptr; }
    void create(const std::string& name, engine::OwnerRef owner, Success success, Failure failure) override;
    void create(const std::string& name, const data::Dictionary& data, engine::OwnerRef owner, Success success,
                Failure failure) override;
    void search(const data::List& filters, const data::List& ordering, int limit, int offset, engine::OwnerRef owner,
                Success success, Failure failure) override;
    void syncUser() override {}
    std::unique_ptr<APIError> mapErrorCode(const async::AsyncOpError&) override { return nullptr; }
    void flush() override {}
    ClanPtr createLocal(const data::Dictionary&) override { return nullptr; }
};
}
