#pragma once
#include "progression/rewards_menu.h"
#include "story/menu_steps.h"

// Shows rewards that the player is about to get, and waits until they have been seen. Without any it ends at once.
//     chain->Chain(std::make_shared<ActionRewardsMenu>(GiftBoxType::GOLD, RewardsToShow{rewards, title}));
class ActionRewardsMenu : public ActionMenu {
public:
    // They come out of a crate, a gift or a chest.
    explicit ActionRewardsMenu(RewardsToShow rewards);
    ActionRewardsMenu(GiftBoxType giftBoxType, RewardsToShow rewards);
    ActionRewardsMenu(std::string chestName, RewardsToShow rewards);
    void OnEnter() override;
    void OnExit() override;

private:
    bool IsWanted() override { return !_rewards.Rewards.empty(); }
    RewardsToShow _rewards;
    GiftBoxType _giftBoxType = GiftBoxType::NONE;
    std::string _chestName;

    // The balances that showed before.
    std::vector<ResourceType> _restoreTypes;
};

// Opens the calendar when today's present waits. A forced entry opens it in any case.
class ActionCalendarRewardsMenu : public ActionMenu {
public:
    explicit ActionCalendarRewardsMenu(bool forcedEntry);

private:
    bool IsWanted() override;
    bool _forcedEntry;
};

// Tells that the player has won all levels there are: right after the last one, or whenever it is forced.
class ActionEndOfContentMenu : public ActionMenu {
public:
    explicit ActionEndOfContentMenu(bool force);

private:
    bool IsWanted() override;
    bool _force;
};
