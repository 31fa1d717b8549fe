#pragma once
#include "engine/base/scheduler.h"
#include "gs/clients/clan/clan_manager.h"
#include "services/social/clan_service.h"
#include <set>

// Clans through the SDK, in the game's own records. Each request is answered once, and each failure comes down to a
// ClanError. The clan service is its only user.
class ClanManagerAccess : public engine::Owner {
public:
    using SearchCallback = IClanService::SearchCallback;
    using UpdateCallback = IClanService::UpdateCallback;
    using PlayerCallback = IClanService::PlayerCallback;

    // So many seconds the server is asked whether it has done what it didn't confirm.
    static constexpr float LONGEST_DOUBT = 15;

    // In milliseconds: a year.
    static constexpr std::int64_t BAN_DURATION = 31536000000;

    explicit ClanManagerAccess(gs::clan::ClanManager& clanManager);

    // Switched off, it answers as if there were no clans.
    bool IsEnabled() const { return !_swappedClanManager; }
    void Enable();
    void Disable();

    bool HasClan() const { return bool(_clanManager->currentClan()); }

    // The player's clan, or none. It stays the same object until something changes. While the SDK asks anew for the
    // player's clan, the last one holds.
    std::shared_ptr<ClanModel> Clan();

    // By a part of the name, in small or capital letters, and by the name of a region; the largest come first. Who browses
    // sees only those that anybody can join.
    void Search(const std::optional<std::string>& text, const std::optional<std::string>& region, bool browse,
                const SearchCallback& callback);
    void Search(const std::vector<std::string>& clanIds, const SearchCallback& callback);
    void Fetch(const std::string& clanId, const SearchCallback& callback);

    void Create(const ClanModel& clan, const UpdateCallback& callback);
    void ChangeClan(const ClanModel& clan, const UpdateCallback& callback);

    // Only clans that were searched for or fetched before.
    void Join(const std::string& clanId, const PlayerCallback& callback);

    // Whether the player has asked to be let in, and waits for an answer. Who is invited as well can join at once.
    bool HasAsked(const std::string& clanId) const {
        return _clanManager->requests().Has(clanId) && !_clanManager->invites().Has(clanId);
    }

    void Leave(const PlayerCallback& callback);
    void UpdatePlayer(const PlayerCallback& callback);

    void InvitePlayer(const std::string& playerId, const PlayerCallback& callback);
    void AcceptPlayer(const std::string& playerId, const PlayerCallback& callback);
    void DeclinePlayer(const std::string& playerId, const PlayerCallback& callback);
    void KickPlayer(const std::string& playerId, const PlayerCallback& callback);
    void BanPlayer(const std::string& playerId, const PlayerCallback& callback);
    void UnbanPlayer(const std::string& playerId, const PlayerCallback& callback);
    void PromotePlayer(const std::string& playerId, int rank, const PlayerCallback& callback);
    void DemotePlayer(const std::string& playerId, int rank, const PlayerCallback& callback);

private:
    using Success = gs::clan::Clan::Success;
    using Failure = gs::clan::Clan::Failure;

    void OnConnect(const gs::clan::ClanManagerEventArgs&);
    void OnDisconnect(const gs::clan::ClanManagerEventArgs&) { TellOfChange(); }
    void OnChange(const gs::clan::ClanEventArgs&) { TellOfChange(); }
    void OnSynced(const gs::clan::ClanManagerEventArgs&);
    void TellOfChange();
    void HookClan();
    void AwaitAnswer(float seconds);
    void Ask(const std::string& clanId, const PlayerCallback& callback);
    void HasJoined(const PlayerCallback& callback);

    // After a failure that can be a lost answer: asks the server in which clan the player is, and goes on once that is known
    // or can't be learned. Answers false, and does nothing, for a refusal.
    bool AskWhatHolds(const gs::APIError& error, std::function<void()> goOn);
    void EndDoubt();
    void Follow(const ClanModel& clan);
    void Find(const std::vector<std::string>& filters, const char* order, int limit, const SearchCallback& callback);
    void processSearchData(const gs::data::Dictionary& answer, const SearchCallback& callback);

    // Does something to the player's clan. Without one it answers that there is none.
    template <class Call> void Administer(const PlayerCallback& callback, Call call) {
        Administer(_clanManager->currentClan(), callback, call);
    }
    template <class Call> void Administer(const gs::clan::ClanPtr& clan, const PlayerCallback& callback, Call call);

    // The same for somebody who has asked to join.
    template <class Call> void Decide(const std::string& playerId, const PlayerCallback& callback, Call call);

    gs::clan::ClanManager* _clanManager;

    // The real one, while this is switched off.
    gs::clan::ClanManager* _swappedClanManager = nullptr;
    gs::clan::NullClanManager _noClans;

    std::map<std::string, gs::clan::ClanPtr, std::less<>> _trackedClans;

    // Of the player's clan, and whether that has changed since.
    std::shared_ptr<ClanModel> _clanModel;
    bool _isStale = true;

    // The clan whose changes are heard.
    gs::clan::ClanPtr _hooked;

    // What waits for the end of a sync, at the latest until the timer's.
    std::vector<std::function<void()>> _inDoubt;
    engine::Tween _longestDoubt;

    // Members and those who want to be, whose names are of interest.
    std::set<std::string> _ids;
};
