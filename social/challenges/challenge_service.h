#pragma once
#include "core/engine.h"
#include "services/social/challenge_service.h"
#include <map>
#include <optional>

class TeamCollectionEvent;

// Makes the game's team events of the server's challenges: of those that the configuration knows.
class ChallengeService : public Component, public IChallengeService {
public:
    void OnDestroyed() override;
    void Init() override;
    Events CurrentTeamEvents() const override;
    Events UpcomingTeamEvents() const override;
    void Enable() override;
    void Disable() override;
    void GetRewards(std::string_view challengeId, const RewardsCallback& callback) override;
    void ConfirmReward(std::string_view challengeId, const ConfirmCallback& callback) override;
    void GetClanLeaderboard(std::string_view challengeId, const LeaderboardCallback& callback) override;
    void GetMatchLeaderboard(std::string_view challengeId, const LeaderboardCallback& callback) override;
    void GetClansWithMatchLeaderboard(std::string_view challengeId, const StandingsCallback& callback) override;
    void UpdateProgress(std::string_view challengeId, int amount, const ProgressCallback& callback) override;

private:
    using TeamEvents = std::vector<std::shared_ptr<TeamCollectionEvent>>;

    // The last standings of a match, if any, and who waits for new ones.
    struct Cached {
        std::optional<Standings> standings;
        std::vector<StandingsCallback> waiting;
    };

    void updateCurrentMatches();

    // None when the configuration doesn't know it. What was there before is kept, and learns what is new.
    static std::shared_ptr<TeamCollectionEvent> EventFor(const std::shared_ptr<const Challenge>& challenge,
                                                         const TeamEvents& before);

    // Null while there is none, or this is switched off.
    IChallengeManager* Manager() const;
    std::shared_ptr<IChallengeMatch> GetMatch(std::string_view challengeId) const;
    void FindClans(const std::string& challengeId, const Leaderboard& rows);
    void TakeStandings(const std::string& challengeId, const Leaderboard& rows, const ClanSearchResult& found);

    bool _enabled = true;
    TeamEvents _current, _upcoming;
    std::map<std::string, Cached, std::less<>> _cachedLeaderboards;
};
