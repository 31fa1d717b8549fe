#pragma once
#include "core/engine.h"

class OutOfLevelsEvent;
class RewardView;
namespace engine {
class Image;
class Label;
class Material;
}

// The chests for which players win keys when all main levels are won, and the way into the next of those levels. Who has
// opened all chests sees when new levels come, and can have them at once for coins.
class OutOfLevelsEventMenu : public Component {
public:
    void Describe(Fields& fields) override;
    void OnStart() override;
    void OnDestroyed() override;

    void PlayButtonPressed();
    void ResetButtonPressed();
    void Close();

    // What is left of a day that was added, and until the next levels, each with the parts that belong to it.
    Ref<SceneObject> ExtendedTimeParent, CooldownParent;

    // The player's coins, while new levels can be bought.
    Ref<SceneObject> Purse;
    Ref<engine::Label> ExtendedTimer, CooldownTimer;

    // The price of new levels.
    Ref<engine::Label> ResetCost;

    Ref<SceneObject> RewardWindow, PlayButton;
    Ref<engine::Label> ButtonText;

    // Of the first three chests: the keys that each needs, its picture, and a sign on the next one.
    std::vector<Ref<engine::Label>> MilestoneKeyAmounts;
    std::vector<Ref<engine::Image>> MilestoneChests;
    std::vector<Ref<SceneObject>> MilestonePointers;

    // What shows in place of a chest that is open, and what lies behind it.
    std::vector<Ref<SceneObject>> OpenChests, MilestonesReached;

    // Each shows what its chest holds, while that is the next one. Its child has the rewards.
    std::vector<Ref<SceneObject>> MilestoneTrays;

    // What the next chest holds: one of these for each reward.
    Ref<RewardView> RewardClone;

    // All keys, as in 4/10.
    Ref<SceneObject> KeysParent;
    Ref<engine::Label> TotalKeyProgress;

    // For chests that are open.
    std::shared_ptr<engine::Material> DesaturateMat;

private:
    void onTick() { setTimeLeft(); }
    void handleEventStatusChanged();
    void setLayout();
    void setMilestoneProgress();
    void ShowRewards(int milestone);
    void setTimeLeft();
    void Leave();
    Ref<OutOfLevelsEvent> _event;
    std::vector<Ref<RewardView>> _rewards;
};
