#pragma once
#include "core/engine.h"

class BaseEvent;
class BaseMeter;
class IconAndLabelObject;
namespace engine {
class Label;
}

// The way to the chest of the progression event: how far the player has come, what the next stage pays, and how long
// there is left. It closes with the event.
class ProgressionEventMenu : public Component {
public:
    void Describe(Fields& fields) override;
    void OnStart() override;
    void OnDestroyed() override;

    // From the world it goes on to the next level; before a level it only closes.
    void PlayButtonPressed();

    void ClosePressed();

    // The clock hides while there are more than 99 days.
    Ref<engine::Label> TimeLeftLabel;
    Ref<SceneObject> Clock;

    Ref<BaseMeter> ProgressMeter;

    // What is missing to the next stage, and what the player has.
    Ref<engine::Label> RewardsText, WinsText;

    Ref<engine::Label> ButtonText;
    std::vector<Ref<IconAndLabelObject>> Rewards;

private:
    void setTimeLeft();
    void setRewardsText();
    void UpdateRewards();
    void setProgress();
    void onEventStatusChanged();
    void CloseNow();
    bool _isFromPregame = false;
};
