#pragma once
#include "app/store/redeemable_item.h"
#include "core/engine.h"
#include "events/steps/event_steps.h"

class BaseMeter;
class MineEvent;
class RewardCluster;
struct MineBundle;
namespace engine {
class Animator;
class Image;
class Label;
}

// The mine: its goods, how far the player is with the finds, and what the goods cost now.
class MineMenu : public Component {
public:
    void Describe(Fields& fields) override;
    void OnStart() override;
    void OnDestroyed() override;

    // The goods are free, and must be taken.
    void ForceFreePurchase();
    void BuyPressed();
    void Close();

    Ref<engine::Label> BuyButtonText, OriginalCost, ActualCost;
    Ref<engine::Image> GoalImage, CostImage, ActualCostImage;
    Ref<BaseMeter> Meter;

    // The line through the full price.
    Ref<SceneObject> PriceSlashObj;
    Ref<class RewardCluster> RewardCluster;

    // The model of the discounts along the meter, which is so long.
    Ref<SceneObject> DiscountBubbleClone, MeterParent;
    float MeterLength = 321;
    Ref<SceneObject> CloseButtonObj;

private:
    void RefreshLayout();
    void ShowPrice();
    void ShowDiscounts();
    void doPurchase();
    void TakeRewards();

    // Leads on to the crate, if there is one, and back to the world.
    void GoOn();

    Ref<MineEvent> _event;
    const MineBundle* _bundle = nullptr;
    std::vector<std::shared_ptr<RedeemableItem>> _rewards;
    std::vector<Ref<SceneObject>> _bubbles;
    bool _gotRewards = false;
    int _actualCost = 0;
};

// What was taken out of the mine lies in a crate. It only shows it.
class MineRewardsMenu : public Component, public IRewardsScreen {
public:
    void Describe(Fields& fields) override;
    void InitRewards(const RewardsToShow& rewards) override;
    void CrateTapped();
    void Close();
    Ref<engine::Animator> MainAnim;
    std::vector<Ref<engine::Image>> RewardIcons;

    // The hint to tap the crate.
    Ref<SceneObject> Crate, TapObject, ContinueButton;

private:
    void FinishAnimation();
    bool _crateOpened = false;
    int _rewardAmount = 0;
};
