#pragma once
#include "events/streaks/win_streak_event.h"

// A streak that forgives: whoever loses only falls back to the stage below.
class SlowAndSteadyEvent : public WinStreakEvent {
public:
    static engine::Ref<SlowAndSteadyEvent> instance();

    std::string Name() const override;
    std::string EventKey() const override { return "slow_and_steady_event"; }
    OzmEvent<>& EventStatusChanged() const override;
    std::optional<PrefailData> GetPrefailData() const override { return std::nullopt; }

protected:
    const char* Announcement() const override;
    int WinsAfterLoss() const override;
    engine::Ref<IStreakEvent>& Place() const override { return StreakEvents->SlowAndSteady; }
};
