/*
 * Two countdowns that write the time left on a label. The one on the map runs from a given start
 * for a given duration, listens to the global tick from Init until it is destroyed, and swaps its
 * timer for a confirm object at the end. The one in the calendar has no start or end of its own
 * and works out the rest of the local day.
 */
#include "core/events/global_event.h"
#include "core/util/objects.h"
#include "core/util/time.h"
#include "engine/render/text/label.h"
#include "engine/ui/canvas.h"
#include "ui/camera_manager.h"
#include "ui/event_timer.h"
#include "ui/tile_timer_object.h"

static constexpr std::int64_t ticksInSecond = 10000000;

// ---------------------------------------------------------------------- On the map

static const Register<TileTimerObject> tileTimer("TileTimerObject");

void TileTimerObject::Describe(Fields& fields) {
    ENGINE_FIELDS(TimerObject, ConfirmObject);
    fields("Text", _text);
}

void TileTimerObject::Init(std::int64_t timerStartTicks, int timerDurationSeconds) {
    _timerStartTicks = timerStartTicks;
    _timerDurationSeconds = timerDurationSeconds;
    GlobalEvent->Tick.Register(this, &TileTimerObject::OnTick);
    if (ConfirmObject) confirmCanvas = ConfirmObject->Find<engine::Canvas>();
    // Shows the right state at once, without waiting for the first tick.
    OnTick();
}
void TileTimerObject::OnDestroyed() { GlobalEvent->Tick.UnRegister(this, &TileTimerObject::OnTick); }

void TileTimerObject::CheckWorldCamera() {
    // Asked again on each tick until the canvas has a camera.
    if (confirmCanvas && !confirmCanvas->Viewer) confirmCanvas->Viewer = CameraManager->GetCamera();
}

void TileTimerObject::OnTick() {
    CheckWorldCamera();
    if (!TimerObject || !ConfirmObject || !_text) return;
    // The local clock in ticks, so the start has to be given in local time too.
    std::int64_t now = CGUtil::EPOCH_LOCAL.Ticks + CGUtil::GetLocalSeconds() * ticksInSecond;
    // The product is made in 64 bits. In 32 bits it would overflow from 215 seconds on.
    std::int64_t left = _timerStartTicks + _timerDurationSeconds * ticksInSecond - now;
    // Less than a whole second counts as over: with 0.4 seconds left the confirm object shows
    // already.
    bool isRunning = left >= ticksInSecond;
    TimerObject->SetActive(isRunning);
    ConfirmObject->SetActive(!isRunning);
    _text->SetText(CGUtil::GetTimerString(double(left) / double(ticksInSecond)));
}

// ---------------------------------------------------------------------- In the calendar

namespace {

// Counts down to the end of the player's day.
class CalendarTimer : public EventTimer {
    void onTick() override {
        constexpr std::int64_t day = 24 * 60 * 60;
        // At 82800 seconds into the day 3600 are left. At the turn of the day it starts again at
        // 86400 and doesn't show 0.
        setTimerLabel(double(day - CGUtil::GetLocalSeconds() % day));
    }
};
const Register<CalendarTimer> calendarTimer("CalendarTimer");
}
