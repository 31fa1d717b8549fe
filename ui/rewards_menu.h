#pragma once
#include "core/engine.h"
#include "core/events/event.h"
#include <memory>
#include <string>
#include <vector>

class RedeemableItem;
namespace engine {
class Animator;
class Canvas;
class Label;
}

// The colour of a gift's ribbon. NONE is no gift.
ENGINE_ENUM(GiftBoxType, NONE, DEFAULT, BRONZE, SILVER, GOLD)

// What a player gets, and what is written above it. The upsell is shown as well, for those who could buy it.
struct RewardsToShow {
    std::vector<std::shared_ptr<RedeemableItem>> Rewards;
    std::string Title, Subtitle;
    bool Upsell = false;
    std::vector<std::shared_ptr<RedeemableItem>> UpsellRewards;

    // The player has seen them already, so they come without a crate that has to be opened.
    bool AreFound = false;

    // More of a kind that is there already adds to its amount.
    void Add(const std::vector<std::shared_ptr<RedeemableItem>>& rewards);
};

// Something with rewards in it drops onto the screen. A tap opens it, the rewards come out, six at a time, and another
// tap sends them away. It only shows them: whoever opens the menu gives them (ActionRewardsMenu in ui/steps/reward_steps.h).
class RewardsMenu : public Component {
public:
    // How long it fades.
    static constexpr float FADE_SECONDS = 0.25f;

    // One of these comes right after the menu was opened. A chest is the name of a template, such as
    // "PfChestHigh.prefab". Without it the rewards are shown at once.
    void InitGiftBox(GiftBoxType type, RewardsToShow rewards);
    void InitChest(std::string chestName, RewardsToShow rewards);
    void InitCrate(RewardsToShow rewards);

    // Anywhere on the screen: opens what has landed, and leaves when all has been seen.
    void Tap();

    void CollectButtonPressed();

    // Whoever sells the upsell tells that it was bought.
    OzmEvent<> UpsellCompletedEvent;

    // Goes on to the next rewards without waiting.
    void skipAnimation();

    void Describe(Fields& fields) override;
    void OnStart() override;

    Ref<engine::Canvas> MainCanvas;
    Ref<engine::Animator> MainAnim;
    Ref<engine::Label> TitleText, SubText, BelowText;
    Ref<class RewardCluster> RewardCluster, UpsellCluster;

    // Holds what drops, unless it is the crate, which is part of the menu.
    Ref<SceneObject> ContainerLocator, Crate3DParent, CrateObj;

    // Shown when all has been seen.
    Ref<SceneObject> UpsellContent, CollectButton, TapScreen;

    // Shown until then.
    Ref<SceneObject> SkipButton;

private:
    enum class Stage { Loading, Dropping, Ready, Revealing, Turning, Finished, Leaving };

    void Init(RewardsToShow rewards);

    // Puts the next page into its layout, which is still hidden.
    void setRewardsCluster();

    void SpawnChest(const std::string& chestName);
    void SetContainer(const Ref<SceneObject>& container, float scale);
    void animateIn();
    void OnLanded();
    void animateOpen();
    void OpenContainer(bool atOnce);
    void animateRewards(float delay);

    // The page has been shown.
    void finishAnimation();

    void transitionRewards();
    void animateOut();
    void close();

    RewardsToShow _shown;
    int _shownRewards = 0;
    Stage _stage = Stage::Loading;
    Ref<SceneObject> _containerObj;
    Ref<engine::Animator> _chestAnimator;
    float _chestScale = 1, _rewardYDelta = 50;

    // What comes next.
    engine::Tween _next;
};
