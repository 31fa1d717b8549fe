/*
 * Drives engine time by hand. Frame advances the clock by a given step, runs the stages of a frame
 * in a fixed order and hands back what Say has noted since the last reading.
 */
#pragma once
#include "engine/base/clock.h"
#include "engine/base/log.h"
#include "engine/base/routine.h"
#include "engine/base/scheduler.h"
#include "engine/base/work.h"
#include <gtest/gtest.h>
#include <sstream>

// Frames without a scene, and a journal of what happened in them.
class TimeTest : public testing::Test, public engine::Owner {
protected:
    // The engine's state is global, so it is reset before the clock is put into stepped mode.
    TimeTest() {
        engine::GlobalBase::ResetAll();
        engine::Time->SetStepped(true);
    }

    template <class T> void Say(const T& what) { _said << (_said.tellp() ? " " : "") << what; }
    // Reading empties the journal, so an expectation sees only what was said after the one before.
    std::string Said() { return std::exchange(_said, {}).str(); }

    std::string Frame(float seconds = 1.f / 64) {
        engine::Time->SetMaxFrameTime(seconds);
        engine::Time->BeginFrame(seconds);
        engine::Schedule->Pass();
        engine::StepRoutines();
        engine::StepPosted();
        engine::StepRoutinesAtFrameEnd();
        return Said();
    }

private:
    std::ostringstream _said;
};
