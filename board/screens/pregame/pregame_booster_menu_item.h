#pragma once
#include "core/constants/item_kinds.h"
#include "core/engine.h"

namespace engine {
class Button;
class Image;
class Label;
class Picture;
}

// A booster that the player can take along into a level: how many there are, and whether it is chosen. A tap on one
// that has run out leads to the store. In the level that unlocks it, it costs nothing.
class PregameBoosterMenuItem : public Component {
public:
    void Describe(Fields& fields) override;
    void OnStart() override;
    void OnDestroyed() override;

    // Chosen for the coming level.
    bool Selected() const;

    // Puts what the booster brings among the items of the coming level, and takes one from the player.
    void AddToInventory();

    void ShowTutorialArrow(bool show);

    // The button calls it.
    void Tapped();

    PregameItemType ItemType = PregameItemType::None;
    Ref<engine::Image> Icon, LockedIcon;

    // The count, in the dress of the level.
    Ref<engine::Label> ItemBalance, ItemBalanceHard, ItemBalanceSuperHard, ItemBalanceLocked;

    // What shows in each state.
    Ref<SceneObject> InfiniteState, BalanceState, SelectedState, EmptyState, LockedState, TimerState, LockedInfinity;

    Ref<engine::Label> TimerLabel;
    Ref<SceneObject> TutorialArrow;

    // Says from which level on a locked one is there.
    Ref<engine::Label> TooltipText;
    Ref<SceneObject> TooltipObj;

    Ref<SceneObject> ReminderEffect;

private:
    void refreshLayout();
    void pressed();
    void Select();
    void FinishTutorial();
    bool isUnlocked() const;

    // The booster is free in this level.
    bool isFtueLevel() const;

    bool IsUnlimited() const;
    void ShowOnly(std::initializer_list<Ref<SceneObject>> shown);
    void showLockedState();
    void showReminderState();
    void ShowUnlimitedIcon(const Ref<engine::Image>& icon);
    void WriteBalance(int count);

    void FollowTimer();
    void onTick();

    void OpenStore();
    void handlePurchaseMenuPushed(const std::string& menu);
    void handlePurchaseMenuPopped(const std::string& menu);
    void handleBalanceChanged(PregameItemType type);

    // Moves the shown count by one, until it has reached the balance.
    void tickUp();

    int _unlockLevel = 0;

    // 1 where the booster is free.
    int _balance = 0;

    int _shownBalance = 0;
    bool _isCounting = false, _isLocked = false, _isTaken = false;
    std::shared_ptr<engine::Picture> _defaultSprite;
};
