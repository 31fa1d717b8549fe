#pragma once
#include "events/steps/event_steps.h"
#include "services/social/challenge_service.h"

class ClanLeaderboardElement;
class PlacementView;
enum class GameState : int;
namespace engine {
class Image;
class Label;
class Picture;
}

// A clan begins to collect together: what, for which prizes, and how the clans stand.
class EventTeamCollectionIntroMenu : public Component, public ITeamCollectionIntro {
public:
    void Describe(Fields& fields) override;
    void OnStart() override;
    void OnDestroyed() override;
    void Init(const std::shared_ptr<ISocialEvent>& event, const std::string& goal,
              const Placements& placements) override;
    void DismissPanel();

    // What is left until the end. Before the event it counts until that begins, and Upcoming says so.
    Ref<engine::Label> TimerLabel;
    Ref<SceneObject> Clock, Upcoming;

    Ref<engine::Image> GoalImage;
    std::vector<Ref<PlacementView>> Placements;

    // The best clans, and below them the player's own, or else the next one.
    std::vector<Ref<ClanLeaderboardElement>> ClanLeaderboard;
    Ref<ClanLeaderboardElement> MyStanding;

private:
    void onTick();
    void loadedLeaderboard(const IChallengeService::Standings& clans);
    std::shared_ptr<engine::Picture> _goalSprite;
    std::shared_ptr<ISocialEvent> _event;

    // What the game was doing before.
    std::optional<GameState> _stateBefore;
};
