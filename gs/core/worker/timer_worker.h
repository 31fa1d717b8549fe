#pragma once
#include "gs/core/system/system_services.h"
#include "gs/core/worker/worker.h"

namespace gs::worker {

// Works in later frames.
class TimerWorker : public di::Service, public Worker {
public:
    explicit TimerWorker(system::SystemServices& sys) : _sys(sys) {}
    void notify(bool immediate) override;
    void resume(int milliseconds) override;
    void restart() override;
    void stop() override;

private:
    void Schedule(int milliseconds);
    void CancelTimer();
    void Pump();
    void Quit();

    system::SystemServices& _sys;

    // Cancels the next call of Pump. None while there is none.
    system::CancelAction _runTimer;
};
}
