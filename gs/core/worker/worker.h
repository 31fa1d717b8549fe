#pragma once
#include "gs/core/di/service.h"
#include <cstdint>

namespace gs::worker {

class Worker;

// Whoever has work to do now and then.
class WorkerDelegate {
public:
    virtual ~WorkerDelegate() = default;
    virtual bool hasWork(const Worker& worker) = 0;

    // Does the work, or begins with it. The worker then waits until it is told to resume.
    virtual void doWork(Worker& worker) = 0;

    // There was nothing left to do.
    virtual void idle(const Worker& worker) = 0;
};

// Calls its delegate as long as there is work.
class Worker {
public:
    static constexpr std::uint32_t STATE_IDLE = 0, STATE_RUNNING = 1, STATE_WAITING = 2, STATE_STOPPED = 3;

    virtual ~Worker() = default;
    void SetDelegate(WorkerDelegate* delegate) { _delegate = delegate; }
    bool Idle() const { return _state == STATE_IDLE; }
    bool Running() const { return _state == STATE_RUNNING || _state == STATE_WAITING; }
    bool Waiting() const { return _state == STATE_WAITING; }
    bool Stopped() const { return _state == STATE_STOPPED; }

    // There is new work. If it can't wait for the next frame, it is done within this call.
    virtual void notify(bool immediate) = 0;

    // The work that was begun has ended. Unless the worker waits for that, it is an APIError.
    virtual void resume(int milliseconds) = 0;

    // Does again what it waits for.
    virtual void restart() = 0;

    // Ends the worker for good.
    virtual void stop() = 0;

protected:
    WorkerDelegate* _delegate = nullptr;
    std::uint32_t _state = STATE_IDLE;
};
inline const di::Register<Worker> workerInterface("gs.worker.Worker");
}
