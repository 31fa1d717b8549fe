/*
 * Calls its delegate from timers, one piece of work at a time. From idle, notify leads to Pump,
 * which starts the work and waits. The delegate must then call resume, which schedules the next
 * Pump or goes idle.
 */
#include "gs/core/worker/timer_worker.h"
#include "gs/data/errors.h"

namespace gs::worker {
namespace {
const di::Register<TimerWorker, system::SystemServices> registered("gs.worker.TimerWorker");
}

void TimerWorker::notify(bool immediate) {
    bool isUrgent = immediate && _sys.IsMainThread();
    // The next frame can be far away, when the app goes to the background. So urgent work doesn't wait for it, even if a
    // timer runs already.
    bool isFree = Idle() || (isUrgent && _runTimer);
    if (!isFree || !_delegate->hasWork(*this)) return;
    _state = STATE_RUNNING;
    // Without this, a timer already set would pump a second time after the urgent call.
    CancelTimer();
    if (isUrgent)
        Pump();
    else
        Schedule(0);
}

void TimerWorker::resume(int milliseconds) {
    if (!Waiting()) throw APIError("resume(): timer worker !waiting");
    _state = STATE_RUNNING;
    if (_delegate->hasWork(*this))
        Schedule(milliseconds);
    else
        Quit();
}

void TimerWorker::restart() {
    if (Idle())
        notify(false);
    else if (Waiting())
        resume(0);
}

void TimerWorker::stop() {
    CancelTimer();
    // From here on notify and restart do nothing, and resume throws.
    _state = STATE_STOPPED;
}

void TimerWorker::Schedule(int milliseconds) {
    _runTimer = _sys.DelayedExecution(this, milliseconds, [this] { Pump(); });
}

void TimerWorker::CancelTimer() {
    // The member is emptied before the call, so the same action can't run twice.
    if (auto cancel = std::exchange(_runTimer, nullptr)) cancel();
}

void TimerWorker::Pump() {
    _runTimer = nullptr;
    if (!_delegate->hasWork(*this)) return Quit();
    // Set before doWork, because a delegate that finishes at once may call resume from inside it,
    // and resume demands this state.
    _state = STATE_WAITING;
    _delegate->doWork(*this);
}

void TimerWorker::Quit() {
    _state = STATE_IDLE;
    _delegate->idle(*this);
}
}
