#pragma once
#include "services/social/clan_models.h"
#include <functional>

// The player's clan, and the way to found, find and lead one. Each request is answered once, at once or later; whoever may
// be gone by then wraps the callback (CGUtil::SafeAction). This form is that of a player who has no connection.
class IClanService {
public:
    using SearchCallback = std::function<void(const ClanSearchResult&)>;
    using UpdateCallback = std::function<void(const ClanUpdateResult&)>;
    using PlayerCallback = std::function<void(const ClanPlayerResult&)>;
    using PlayerId = const std::string&;

    virtual ~IClanService() = default;

    // None when the player is in no clan.
    virtual std::shared_ptr<ClanModel> MyClan() { return nullptr; }

    // The player as a member of it.
    virtual std::shared_ptr<ClanPlayerModel> MyClanPlayer() { return nullptr; }

    // Another clan, or other members.
    OzmEvent<> MyClanUpdatedEvent;

    // The clan takes part in another event.
    OzmEvent<> MyClanEventUpdatedEvent;

    // Finds clans by a part of their name, by a region (a name of gs::clan::Region), or both. Who browses sees only those
    // that anybody can join.
    virtual void Search(const std::optional<std::string>& /*input*/, const std::optional<std::string>& /*region*/,
                        bool /*browse*/, const SearchCallback& callback) {
        Refuse(callback);
    }
    virtual void Search(const std::vector<std::string>& /*clanIds*/, const SearchCallback& callback) {
        Refuse(callback);
    }

    // Answers a list with that one clan.
    virtual void Fetch(const std::string& /*clanId*/, const SearchCallback& callback) { Refuse(callback); }

    // The model says what the clan shall be like.
    virtual void Create(const ClanModel& /*clan*/, const UpdateCallback& callback) { Refuse(callback); }
    virtual void Change(const ClanModel& /*clan*/, const UpdateCallback& callback) { Refuse(callback); }

    // Tells the clan how far the player is.
    virtual void UpdatePlayer(const PlayerCallback& callback) { Refuse(callback); }

    // Joins a clan that a search or Fetch has brought.
    virtual void Join(const ClanModel& /*clan*/, const PlayerCallback& callback) { Refuse(callback); }

    // Whether the player has asked to be let in, and waits for the clan's answer.
    virtual bool HasAsked(const ClanModel& /*clan*/) { return false; }

    virtual void Leave(const PlayerCallback& callback) { Refuse(callback); }

    virtual void AcceptPlayer(PlayerId, const PlayerCallback& callback) { Refuse(callback); }
    virtual void BanPlayer(PlayerId, const PlayerCallback& callback) { Refuse(callback); }
    virtual void DemotePlayer(PlayerId, ClanRank, const PlayerCallback& callback) { Refuse(callback); }
    virtual void DeclinePlayer(PlayerId, const PlayerCallback& callback) { Refuse(callback); }
    virtual void InvitePlayer(PlayerId, const PlayerCallback& callback) { Refuse(callback); }
    virtual void KickPlayer(PlayerId, const PlayerCallback& callback) { Refuse(callback); }
    virtual void PromotePlayer(PlayerId, ClanRank, const PlayerCallback& callback) { Refuse(callback); }
    virtual void UnbanPlayer(PlayerId, const PlayerCallback& callback) { Refuse(callback); }

protected:
    template <class Callback> static void Refuse(const Callback& callback) {
        if (callback) callback({ClanError::NotConnected});
    }
};
