#pragma once
#include "core/engine.h"

struct AdditiveRoarburstConfig;
struct UnstuckerRoarburstReward;
struct UnstuckerTier;
namespace engine {
class Image;
class Label;
}

// The help for players who lose again and again: moves, and pieces that the animal throws, of one kind or two.
class OOMHelp : public Component {
public:
    void Describe(Fields& fields) override;
    void Show();

    // How much help there is. 0 is none.
    int CurrentUnstuckerTier();
    const UnstuckerTier* Tier();

    // What the player's animal throws; null for one that throws nothing.
    const UnstuckerRoarburstReward* Power();

    // The picture of its pieces. They leave from there, or from the panel around two of them.
    const Ref<engine::Image>& PowerIcon() const;
    Ref<SceneObject> PowerPlace() const;

    Ref<engine::Image> HardlevelUnstuckerExtraMovesIcon, HardlevelUnstuckerRoarburstReward,
        HardlevelUnstuckerExtraReward1, HardlevelUnstuckerExtraReward2;
    Ref<SceneObject> HardlevelUnstuckerExtraRewardPanel;
    Ref<engine::Label> HardlevelUnstuckerRewardLabel;

private:
    bool ShowsTwoKinds() const;
    void ShowSnowballs();
    void ShowPower(const AdditiveRoarburstConfig& power);
    int _currentUnstuckerTier = -1;
};
