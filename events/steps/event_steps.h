#pragma once
#include "services/live_events.h"
#include "ui/rewards_menu.h"
#include "ui/steps/menu_steps.h"
#include <map>

// The menus of live events, as steps of a flow. Each looks first whether its time has come. One whose menu doesn't ship
// ends at once.

// A screen for the rewards of an event. Its own title and text may stand above them.
class IRewardsScreen {
public:
    virtual ~IRewardsScreen() = default;
    virtual void InitRewards(const RewardsToShow& rewards) = 0;
};

// The first look at an event.
class ActionEventIntroMenu : public ActionMenu {
public:
    ActionEventIntroMenu(std::shared_ptr<ISocialEvent> event, std::string menu);

private:
    bool IsWanted() override;
    std::shared_ptr<ISocialEvent> _event;
};

// The last one.
class ActionEventRewardsMenu : public ActionMenu {
public:
    ActionEventRewardsMenu(std::shared_ptr<ISocialEvent> event, std::string menu);

private:
    bool IsWanted() override { return _event && _event->CanShowRewards(); }
    std::shared_ptr<ISocialEvent> _event;
};

// What an event was worth.
class ActionEventRewardMenu : public ActionMenu {
public:
    explicit ActionEventRewardMenu(RewardsToShow rewards);
    void OnEnter() override;

private:
    RewardsToShow _rewards;
};

// What a clan collects together, and what the first places get.
struct PlacementReward;
class ITeamCollectionIntro {
public:
    virtual ~ITeamCollectionIntro() = default;
    using Placements = std::map<int, std::shared_ptr<const PlacementReward>>;
    virtual void Init(const std::shared_ptr<ISocialEvent>& event, const std::string& goal,
                      const Placements& placements) = 0;
};
class ActionTeamCollectionEventIntroMenu : public ActionMenu {
public:
    using Placements = ITeamCollectionIntro::Placements;
    ActionTeamCollectionEventIntroMenu(std::shared_ptr<ISocialEvent> event, std::string goal, Placements placements);
    void OnEnter() override;

private:
    std::shared_ptr<ISocialEvent> _event;
    std::string _goal;
    Placements _placements;
};

// After a level: the catwalk, when it is complete, and when the player has come further.
class ActionCollectCatwalkReward : public ActionMenu {
public:
    ActionCollectCatwalkReward();

private:
    bool IsWanted() override;
};
class ActionCatwalkProgress : public ActionMenu {
public:
    ActionCatwalkProgress();

private:
    bool IsWanted() override;
};

// After a level: the mine, when one of its finds is free. It must be taken.
class ActionCollectMineReward : public FSMBase {
public:
    void OnEnter() override;
    void OnUpdate() override;
    void OnExit() override;

private:
    void OnMenuClosed() { ExitState(); }
    engine::Ref<engine::SceneObject> _menu;
};

// What was found in the mine.
class ActionVOVRewardsMenu : public ActionMenu {
public:
    explicit ActionVOVRewardsMenu(std::vector<std::shared_ptr<RedeemableItem>> rewards);
    void OnEnter() override;
    void OnExit() override;

private:
    bool IsWanted() override { return !_rewards.empty(); }
    std::vector<std::shared_ptr<RedeemableItem>> _rewards;
};

// The race for those who have won all levels: what it is, how it stands, or the next one. It may be over by now.
class ActionEndOfContentEventMenu : public ActionMenu {
public:
    ActionEndOfContentEventMenu(bool firstTime, bool replay);
    void OnEnter() override;

private:
    bool IsWanted() override;
    bool _firstTime, _replay;
};
