#pragma once
#include "events/collection/collection_event.h"
#include "events/steps/event_steps.h"
#include "services/social/challenges.h"

struct PlacementReward;

// A clan collects pieces together, against other clans. The server counts, ranks and decides what they win. The challenge
// service makes one of these for each challenge, and SocialEventsManager treats them like all others.
class TeamCollectionEvent : public SocialCollectionEvent, public std::enable_shared_from_this<TeamCollectionEvent> {
public:
    // Without a match the challenge is only announced.
    TeamCollectionEvent(const TeamCollectionEventConfig& config, std::shared_ptr<const Challenge> challenge);

    // The server has told something new.
    void UpdateChallenge(std::shared_ptr<const Challenge> challenge);

    // The kind of pieces, such as "bomb_breaker".
    const std::string& GoalName() const { return _goal; }

    // What clans and their members get. The first three ranks may have rewards of their own, all others share one list.
    using Rewards = std::vector<std::shared_ptr<RedeemableItem>>;
    Rewards GetClanRewards(int rank) const;
    Rewards GetPlayerRewards(int rank) const;

    // The same, with all ranks that are named.
    using Placements = ITeamCollectionIntro::Placements;
    Placements GetClanPlacements() const;
    Placements GetPersonalPlacements() const;

    std::string Name() const override { return "Team Collection Event"; }
    std::string EventId() const override { return _challenge->ChallengeId; }

    // The first reward of the best clan.
    std::shared_ptr<engine::Picture> GetIcon() const override;

    void Init() override {}
    bool IsActive() const override;
    void SetActive(bool active) override;

    bool CanShowIntro() const override;
    void ShowIntro() override;
    void ShowEventInfo() override;
    void SetIntroSeen(bool seen) override;

    // The match is over, and the player has brought something.
    bool GoalsMet() const override;
    bool CanShowRewards() const override { return GoalsMet() && !_isRewardAsked; }

    // Asks the server for them. They are given and shown once it has confirmed them.
    void ShowRewards() override;

    void Collect(std::string_view blockName) override;
    void ResetCollectedForFeedback() override;
    void HandleLevelWon(const CurrentLevel&) override { Submit(); }
    void HandleLevelComplete(bool won, const CurrentLevel& level) override;
    bool ShouldWarnOnGameEnd() const override { return IsActive() && _levelProgress > 0; }
    void ShowWarningOnGameEnd(std::function<void()> accept, std::function<void()> decline) override;
    void PrintEventStatus() const override;

private:
    // Tells the server what the level has brought since the last time.
    void Submit();
    int _submitted = 0;

    void Confirm(const PlacementReward& placement);
    void Pay(const PlacementReward& placement) const;
    std::string _goal;
    std::shared_ptr<const Challenge> _challenge;

    // The same challenge, if there is a match.
    std::shared_ptr<const IChallengeMatch> _match;

    bool _isRewardAsked = false;
};
