#pragma once
#include "core/engine.h"
#include <memory>
#include <vector>

class AdventureMenuController;
class BaseMeter;
class FeatChain;
class QuestTracker;
class RedeemableItem;
struct FeatTier;
namespace engine {
class Button;
class Image;
class Label;
}

// What the journal's rows of goals have in common: what is to be done, how far it is, and what it brings. Those that can
// be claimed come first.
class QuestRow : public Component {
public:
    void Describe(Fields& fields) override;
    void OnDestroyed() override;

    Ref<SceneObject> ClaimButton, Checkmark;

    // Leads to where the goal can be reached.
    Ref<engine::Button> NormalButton;

    Ref<engine::Image> Icon;

    // Goals of one step have no bar, and more room for their text.
    Ref<BaseMeter> Progress;
    Ref<engine::Label> ProgressDescriptionLabel, NormalDescriptionLabel;

    Ref<class RewardCluster> RewardCluster;

protected:
    struct Goal {
        std::string Icon, Description;
        int Progress, Target;
        bool IsComplete;
        std::vector<std::shared_ptr<RedeemableItem>> Rewards;
    };
    void Show(const Goal& goal);

    // What the player got leaves the row. Coins and leaves fly to their counters.
    void SendRewards();

    // Comes up once all rows are there.
    void RiseTo(int place);
    void Leave(bool leadsToLevel);

    Ref<AdventureMenuController> _controller;

private:
    void SortTop();
    int _topPlace = 0;
};

// A goal of the day.
class QuestDailyController : public QuestRow {
public:
    void Describe(Fields& fields) override;
    void OnDestroyed() override;
    void Init(const std::shared_ptr<QuestTracker>& questTracker, const Ref<AdventureMenuController>& controller);
    void ClaimPressed();
    void NormalButtonPressed();

    // Tells when the next goals come. Only the one that asks for all others has it.
    Ref<SceneObject> RefreshPanel;
    Ref<engine::Label> RefreshTimer;

private:
    void RefreshTimeUpdate();
    std::shared_ptr<QuestTracker> _questTracker;
};

// The present step of a long goal. Once it is claimed, the next one takes its place. The last one stays.
class QuestFeatController : public QuestRow {
public:
    void Describe(Fields& fields) override;
    void Init(const std::shared_ptr<FeatChain>& featChain, const Ref<AdventureMenuController>& controller,
              bool animate);
    void ClaimPressed();
    void NormalButtonPressed();

    // In place of the buttons once all steps are claimed.
    Ref<SceneObject> Taken;

private:
    std::shared_ptr<FeatChain> _featTracker;
    std::shared_ptr<FeatTier> _featTier;

    // Where it stands while there is nothing to claim.
    int _place = 0;
};
