#pragma once
#include "app/store/redeemable_item.h"

class TaskNode;

// Moves the player's progress in the story, for support and developers: this task is the next to do, and all before it
// are done. It never goes back.
class TaskItem : public RedeemableItem {
public:
    explicit TaskItem(std::string taskId) : RedeemableItem(1), _taskId(std::move(taskId)) {}
    std::string Type() const override { return "task-" + _taskId; }
    AnalyticsItemType AnalyticsType() const override { return AnalyticsItemType::Transient; }

    // False for a task that isn't in the story, or comes before the player's chapter or after the released ones.
    bool Redeem(bool isPurchased) override;

    std::string GetLocalization() const override { return "Adjust your game progress"; }
    std::shared_ptr<engine::Picture> GetRewardSprite() const override { return Sprite("avatar_1"); }
    std::string AmountToString() const override { return "1"; }

private:
    std::string _taskId;
};

// One of the forms that a place of the world can have. Create doesn't make it.
class TaskChoiceItem : public RedeemableItem {
public:
    TaskChoiceItem(std::string taskId, int index)
        : RedeemableItem(1), _taskId(std::move(taskId)), _choiceIndex(index) {}
    std::string Type() const override { return _taskId + "_choice" + std::to_string(_choiceIndex); }
    AnalyticsItemType AnalyticsType() const override { return AnalyticsItemType::Immediate; }
    bool Redeem(bool isPurchased) override;

private:
    std::string _taskId;
    int _choiceIndex;
};
