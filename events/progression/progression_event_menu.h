#pragma once
#include "events/event_menu.h"

class BaseMeter;
class IconAndLabelObject;

// The way to the chest of the progression event: how far the player has come, and what the next stage pays.
class ProgressionEventMenu : public EventMenu {
public:
    void Describe(Fields& fields) override;

    Ref<BaseMeter> ProgressMeter;

    // What is missing to the next stage, and what the player has.
    Ref<engine::Label> RewardsText, WinsText;

    std::vector<Ref<IconAndLabelObject>> Rewards;

protected:
    Ref<BaseEvent> Event() const override;
    OzmEvent<>& StatusChanged() const override;
    void Fill() override;

private:
    void UpdateRewards();
};
