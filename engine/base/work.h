#pragma once
#include "engine/base/callback.h"
#include "engine/base/global.h"
#include "engine/base/owner.h"
#include <cstdint>

// The way from other threads to the main one and back.

namespace engine {

// Runs a call on the main thread, in phase 6 of a later frame. Any thread may ask for it. It never runs inside this
// call, nor when the owner is gone by then. The delay is real time.
void Post(OwnerRef owner, Callback<void()> call, double delaySeconds = 0);
bool OnMainThread();

// Runs blocking work on one of a few worker threads, then `answer` on the main thread in phase 6. Work of one key keeps
// its order; 0 is no key. The work is always done, or a file might never be written; the answer is for the owner. What
// both hold is let go on the main thread.
void RunOnWorker(OwnerRef owner, Callback<void()> work, Callback<void()> answer, std::uint64_t key = 0);

// For tests: the main thread learns so many frames later that work is done, as on a slow phone.
inline constinit Global<int> WorkLag;

// Waits until all work is done. Its answers come in the next frame.
void FinishWorkers();

// For the frame loop, in phase 6.
void StepPosted();

// For a reset and at exit: finishes all work and ends the threads.
void JoinWorkers();
void ClearPosted();
}
