#pragma once
#include "board/screens/event_badges.h"
#include "events/badges/base_event_badge.h"
#include "events/progression/first_win_event.h"
#include "events/progression/lost_lore_event.h"

// How far the player is to the next stage of an event.
class StageBadge : public BaseEventBadge {
protected:
    virtual Ref<ProgressionEvent> Event() const = 0;
    Ref<BaseEvent> FindEvent() const override { return Event(); }
    void setProgress() override;

    // As it stood before the last level that counted. False without a stage.
    bool ShowBefore();

    // Fills by what that level has brought.
    void AnimateGain(int gain, float delay);
};

class ProgressionEventPregameBadge : public StageBadge {
protected:
    Ref<ProgressionEvent> Event() const override { return ProgressionEvent::instance(); }
    OzmEvent<>& StatusChanged() const override;
    void setProgress() override;
};

// After a level the medal, or the books, fly to these from the win screen. One that has nothing to show then goes.
class GainBadge : public StageBadge, public MedalBadge {
public:
    void Describe(Fields& fields) override;
    void OnDestroyed() override;
    Vector3 MedalPlace() const override { return MedalRT ? MedalRT->Position() : Object().Position(); }
    void AnimateMeter() override;

    Ref<SceneObject> MedalRT;

protected:
    virtual int Gain() const = 0;
    void setProgress() override;
};

class FirstWinEventBadge : public GainBadge {
protected:
    Ref<ProgressionEvent> Event() const override { return FirstWinEvent::instance(); }
    OzmEvent<>& StatusChanged() const override;
    int Gain() const override { return 1; }
};

class LostLoreEventBadge : public GainBadge {
protected:
    Ref<ProgressionEvent> Event() const override { return LostLoreEvent::instance(); }
    OzmEvent<>& StatusChanged() const override;
    int Gain() const override;
};
