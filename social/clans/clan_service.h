#pragma once
#include "core/engine.h"
#include "services/social/clan_service.h"

class ClanManagerAccess;

// The player's clan. It hands every request on to the game services, keeps the chat in the clan's channel, and tells the
// clan how far the player is.
class ClanService : public Component, public IClanService {
public:
    void OnCreated() override;
    void OnDestroyed() override;

    std::shared_ptr<ClanModel> MyClan() override;
    std::shared_ptr<ClanPlayerModel> MyClanPlayer() override;

    void Search(const std::optional<std::string>& input, const std::optional<std::string>& region, bool browse,
                const SearchCallback& callback) override;
    void Search(const std::vector<std::string>& clanIds, const SearchCallback& callback) override;
    void Fetch(const std::string& clanId, const SearchCallback& callback) override;
    void Create(const ClanModel& clan, const UpdateCallback& callback) override;
    void Change(const ClanModel& clan, const UpdateCallback& callback) override;
    void UpdatePlayer(const PlayerCallback& callback) override;
    void Join(const ClanModel& clan, const PlayerCallback& callback) override;
    bool HasAsked(const ClanModel& clan) override;
    void Leave(const PlayerCallback& callback) override;
    void AcceptPlayer(PlayerId playerId, const PlayerCallback& callback) override;
    void BanPlayer(PlayerId playerId, const PlayerCallback& callback) override;
    void DemotePlayer(PlayerId playerId, ClanRank rank, const PlayerCallback& callback) override;
    void DeclinePlayer(PlayerId playerId, const PlayerCallback& callback) override;
    void InvitePlayer(PlayerId playerId, const PlayerCallback& callback) override;
    void KickPlayer(PlayerId playerId, const PlayerCallback& callback) override;
    void PromotePlayer(PlayerId playerId, ClanRank rank, const PlayerCallback& callback) override;
    void UnbanPlayer(PlayerId playerId, const PlayerCallback& callback) override;

private:
    // Has the game services do it. Until they have started, the answer is that there is no connection.
    template <class Callback, class... Parameters, class... Args>
    void Forward(void (ClanManagerAccess::*operation)(Parameters...), const Callback& callback, Args&&... args);

    // The same for what others will see. Without a network it is refused at once: sent later, it would happen although
    // the player has read that it failed.
    template <class Operation, class Callback, class... Args>
    void Order(Operation operation, const Callback& callback, Args&&... args);

    void MarkChange();
    void FollowClan() { MyClan(); }
    void Check();

    // The chat's channel, which is the clan's id. Empty without one.
    std::string _clanChannel;

    // Counts what the clan doesn't know yet.
    int _changes = 0;
};
