#pragma once
#include "services/social/social_service.h"
#include "ui/rewards_menu.h"
#include "ui/steps/menu_steps.h"

// Shows rewards that the player is about to get, and waits until they have been seen. Without any it ends at once.
//     chain->Chain(std::make_shared<ActionRewardsMenu>(GiftBoxType::GOLD, RewardsToShow{rewards, title}));
class ActionRewardsMenu : public ActionMenu {
public:
    // They come out of a crate, a gift or a chest.
    explicit ActionRewardsMenu(RewardsToShow rewards);
    ActionRewardsMenu(GiftBoxType giftBoxType, RewardsToShow rewards);
    ActionRewardsMenu(std::string chestName, RewardsToShow rewards);
    void OnEnter() override;
    void OnUpdate() override;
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

// Presents for a player who comes back to a game that has begun anew.
class ActionResetRewards : public ActionMenu {
public:
    ActionResetRewards();
    void OnEnter() override;
};

// The player has signed in to a social network. The first time brings the gifts that the configuration names; the game
// doesn't start anew until the player has read of it.
class ActionLoginRewards : public FSMBase {
public:
    ActionLoginRewards(LoginResult result, bool shouldReturnToWorldState)
        : _result(result), _shouldReturnToWorldState(shouldReturnToWorldState) {}
    void OnEnter() override;

    // The message is gone.
    void OnResume() override;
    void OnExit() override;

private:
    void GiveGifts();
    LoginResult _result;
    bool _shouldReturnToWorldState;
};
