#pragma once
#include "app/config/events/collection_config.h"
#include "ui/steps/reward_steps.h"

// The event in which players collect pieces, told by an animal: what to collect, and what it was worth.

// The rewards of a stage, in a chest. Who buys the upsell there has it with the event.
class ActionCollectionRewardsMenu : public ActionRewardsMenu {
public:
    ActionCollectionRewardsMenu(std::string chestName, RewardsToShow rewards);
    void OnEnter() override;
    void OnExit() override;

private:
    void OnUpsold();
    engine::Ref<RewardsMenu> rewardsMenu;
};

// What the next stage wants. It first talks, unless it shall go straight to the pictures.
class ActionCollectionEventIntro : public FSMBase {
public:
    ActionCollectionEventIntro(CollectionTier tier, bool goToLoop) : _tier(std::move(tier)), _goToLoop(goToLoop) {}
    void OnEnter() override;
    void OnUpdate() override;
    void OnExit() override;

private:
    void Talk();
    void ShowNest();
    void ShowText(engine::SceneObject& panel);
    void ShowLoop();
    void menuPopped(const std::string& name);
    void OnLoopClosed() { ExitState(); }
    CollectionTier _tier;
    bool _goToLoop;

    // Whoever has heard of the nest before isn't shown once more how it goes.
    bool _isKnown = false;

    // What is open now.
    engine::Ref<engine::SceneObject> _menu;
};

// A stage is done. Its rewards follow, then the next stage, or the end of the event.
class ActionCollectionEventRewards : public FSMBase {
public:
    explicit ActionCollectionEventRewards(CollectionTier tier) : _tier(std::move(tier)) {}
    void OnEnter() override;
    void OnUpdate() override;
    void OnExit() override;

private:
    void menuPopped(const std::string& name);
    void ChainWhatFollows();
    CollectionTier _tier;
    engine::Ref<engine::SceneObject> _panel;
    bool _isRead = false;
};
