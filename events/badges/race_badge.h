#pragma once
#include "events/badges/base_event_badge.h"
#include "events/race/meadow_race_event.h"

class AnimalIcon;

// After a level it shows the way to the next gift, else the player's place.
class MeadowRaceBadge : public BaseEventBadge {
public:
    void Describe(Fields& fields) override;
    void AnimateMeter();
    void OnDestroyed() override;
    Ref<SceneObject> RankParent;
    Ref<engine::Label> RankText;

    // Hidden ones, a runner each. They have the portraits taken before the race's menu opens.
    std::vector<Ref<AnimalIcon>> Runners;

protected:
    Ref<BaseEvent> FindEvent() const override;
    OzmEvent<>& StatusChanged() const override;
    void registerForEvents() override;
    void handleEventChanged() override;
    void unregisterForEvents() override;
    void setProgress() override;

private:
    void setRankedText();
    void TakePortraits();
    void LeaveRace();
    Ref<MeadowRaceEvent> _race;
};
