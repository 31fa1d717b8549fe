#pragma once
#include "core/engine.h"
#include "services/social/player_display_data_tracker.h"
#include "services/social/player_identity_access.h"
#include "services/social/social_player.h"
#include <map>
#include <set>

// Knows all players of whom the server has told in this run, and tells the server what others shall see of this one.
class PlayerDisplayDataTracker : public Component, public IPlayerDisplayDataTracker {
public:
    void OnCreated() override;
    void OnDestroyed() override;

    void Init() override;
    void RegisterId(std::string_view playerId) override;
    void UnregisterIds(const Ids& playerIds) override;
    void Fetch(const std::function<void()>& callback) override;
    void Fetch(const Ids& playerIds, const std::function<void()>& callback) override;

    // Those who were named and not yet asked for. The queue is empty afterwards.
    Ids GetPendingIds() { return std::exchange(_pendingIds, {}); }

    const PlayerData* PlayerOf(std::string_view playerId) const override;
    std::string GetDisplayName(std::string_view playerId) const override;
    std::shared_ptr<ILoader> GetProfilePictureLoader(std::string_view playerId) const override;
    OzmEvent<PlayerData>* GetPlayerUpdateEvent(std::string_view playerId) override;

    // Players for tests without a server. Who is known already stays.
    void SetFakeFriends(const std::vector<PlayerData>& players);

private:
    template <class T> using ById = std::map<std::string, T, std::less<>>;

    void Receive(const std::optional<std::vector<PlayerData>>& players);
    void OnAppFriendsUpdated();

    // Asks for what others see of this player.
    void checkClientId();

    void OnSocialConnect();
    void OnNameChanged();
    void updatePlayer();
    void updatePlayerName();
    void PublishAgain();

    // Notes that there is something to send, and answers who hears of the outcome.
    IPlayerIdentityAccess::Callback Begin();

    ById<PlayerData> _players;
    ById<SocialPlayer> _socialFriends;
    Ids _pendingIds;

    // Who is in here isn't asked for again.
    std::set<std::string, std::less<>> _trackedIds;

    // How many questions are on their way, and who asked for nothing new meanwhile.
    int _asked = 0;
    std::vector<std::function<void()>> _waiting;

    ById<OzmEvent<PlayerData>> _playersDisplayUpdateEvents;

    // By their addresses. Players can share one.
    mutable ById<std::shared_ptr<ILoader>> _playerImageLoaders;

    // What was sent and not yet answered, and whether any of it has failed.
    int _underWay = 0;
    bool _hasFailed = false;
};
