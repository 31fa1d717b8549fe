#pragma once
#include "events/badges/base_event_badge.h"
#include "events/race/meadow_race_event.h"

// After a level it shows the way to the next gift, else the player's place.
class MeadowRaceBadge : public BaseEventBadge {
public:
    void Describe(Fields& fields) override;
    void AnimateMeter();
    void OnDestroyed() override;
    Ref<SceneObject> RankParent;
    Ref<engine::Label> RankText;

protected:
    Ref<BaseEvent> FindEvent() const override;
    OzmEvent<>& StatusChanged() const override;
    void handleEventChanged() override;
    void unregisterForEvents() override;
    void setProgress() override;

private:
    void setRankedText();
    Ref<MeadowRaceEvent> _race;
};
