#pragma once
#include "events/badges/base_event_badge.h"
#include "events/streaks/slow_and_steady_event.h"

class RewardCluster;

// What a streak has brought the player. After a level that reached a new stage it first shows the one before.
class StreakBadge : public BaseEventBadge {
public:
    void OnDestroyed() override;

protected:
    virtual Ref<WinStreakEvent> Event() const = 0;
    Ref<BaseEvent> FindEvent() const override { return Event(); }
    void setProgress() override;

    // So many stages, or wins, from where the player is.
    virtual void setBonuses(int offset) = 0;
    virtual Ref<SceneObject> Shown() const = 0;

private:
    void animateNewBonus();
};

// A cup.
class WinStreakEventBadge : public StreakBadge {
public:
    void Describe(Fields& fields) override;
    Ref<engine::Image> Trophy;

protected:
    Ref<WinStreakEvent> Event() const override { return WinStreakEvent::instance(); }
    OzmEvent<>& StatusChanged() const override;
    void setBonuses(int offset) override;
    Ref<SceneObject> Shown() const override;
};

// What comes along into the next level.
class SlowAndSteadyEventBadge : public StreakBadge {
public:
    void Describe(Fields& fields) override;
    Ref<RewardCluster> Bonuses;

protected:
    Ref<WinStreakEvent> Event() const override { return SlowAndSteadyEvent::instance(); }
    OzmEvent<>& StatusChanged() const override;
    void setBonuses(int offset) override;
    Ref<SceneObject> Shown() const override;
};
