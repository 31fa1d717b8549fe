/*
 * Keeps countdown labels current. A timer takes its label, joins the global tick and draws once at
 * the start, so that nothing waits for the first tick.
 */
#include "ui/event_timer.h"
#include "core/events/global_event.h"
#include "core/util/objects.h"
#include "core/util/time.h"
#include "engine/render/text/label.h"
#include "ui/cycle_timer.h"

void EventTimer::Describe(Fields& fields) { ENGINE_FIELDS(TimerLabel); }

void EventTimer::OnStart() {
    if (!TimerLabel) TimerLabel = Object().Find<engine::Label>();
    GlobalEvent->Tick.Register(this, &EventTimer::onTick);
    onTick();
}
void EventTimer::OnDestroyed() { GlobalEvent->Tick.UnRegister(this, &EventTimer::onTick); }
void EventTimer::setTimerLabel(double seconds) { CGUtil::SetText(TimerLabel, CGUtil::GetTimerString(seconds)); }

// Ticks, 10000 to a millisecond. Durations of a CycleTimer count in the same unit, so one second
// is 10000000.
static std::int64_t Now() { return CGUtil::EPOCH.Ticks + CGUtil::GetEpochMilliseconds() * 10000; }

CycleTimer::CycleTimer(std::int64_t duration, int count)
    : Count(count), NextCycle(Now() + duration), _duration(duration) {}

bool CycleTimer::OnTick() {
    if (Now() < NextCycle) return false;
    // Counts from the present, not from the time that was due: after a long pause one cycle is
    // reported, not several.
    NextCycle = Now() + _duration;
    return true;
}

void ShowTimeLeft(const Ref<engine::Label>& label, const Ref<SceneObject>& clock, std::int64_t seconds) {
    constexpr std::int64_t shown = 99 * 86400;
    bool isTold = seconds > 0 && seconds <= shown;
    CGUtil::SetActive(clock, isTold);
    if (isTold) CGUtil::SetText(label, CGUtil::GetTimerString(double(seconds)));
}
