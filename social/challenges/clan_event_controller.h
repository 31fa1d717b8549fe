#pragma once
#include "events/team_collection_event.h"
#include "services/social/challenge_service.h"
#include "social/challenges/ranked_rows.h"
#include "ui/cycle_timer.h"

class PlacementView;
namespace engine {
class Image;
class Label;
}

// What the player's clan collects: the prize, the time that is left, what each place is worth, and who has brought how
// much. That are the members of the clan, or the clans of the match. Several events take turns.
class ClanEventController : public Component {
public:
    void Describe(Fields& fields) override;
    void OnStart() override;
    void OnDestroyed() override;

    // For each time that the panel is opened.
    void Init();

    // The members of the player's clan, or else the clans.
    bool IsPackLeaderboard = true;

    Ref<engine::Image> EventPrizeIcon;
    Ref<engine::Label> EventNameLabel, EventTimeLeftLabel;
    std::vector<Ref<PlacementView>> Placements;
    RankedRows Rows;

private:
    void loadNextEvent();
    void LoadStandings();
    void LoadEventPackLeaderboard(const IChallengeService::Leaderboard& rows);
    void loadedMatchLeaderboard(const IChallengeService::Standings& clans);
    void onTick();

    std::vector<std::shared_ptr<TeamCollectionEvent>> _teamEvents;
    std::optional<CycleTimer> _cycleTimer;
    std::shared_ptr<TeamCollectionEvent> _currentEvent;

    // Which event's standings were asked for last, and when. They are asked for again after a while.
    std::string _loadedEvent;
    float _cacheTime = 0;

    // Once for each time that the panel is opened.
    bool _isFailureTold = false;
};
