#pragma once
#include "gs/data/value.h"
#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

namespace engine {
class Fields;
}

// Counts down by the device's clock, also while the game is closed.
struct BaseTimer {
    // What it belongs to.
    std::string owner;

    int uid = 0;

    // In units of 100 nanoseconds of UTC.
    std::int64_t startTicks = 0;

    // In seconds.
    int duration = 0;

    std::int64_t GetStartTime() const { return startTicks; }
    std::int64_t GetEndTime() const;

    // At most the duration.
    double SecondsElapsed() const;

    // Whole seconds, at least 0.
    int TimeLeft() const;

    bool IsFinished() const { return SecondsElapsed() >= duration; }
    void Describe(engine::Fields& fields);
};

struct TimerList {
    std::vector<BaseTimer> basicTimers;
    void Describe(engine::Fields& fields);
};

// The timers of the present world. They are kept with the player's state at each change, and come back with LoadTimers.
// An answer is valid until the next change of the list.
struct WorldTimerManager {
    static TimerList& Timers();

    // Begins the owner's timer, or begins it anew.
    static BaseTimer* CreateTimer(std::string_view owner, int duration);

    // Lets it begin so many seconds ago. Null when the owner has none.
    static BaseTimer* ContinueTimer(std::string_view owner, int duration, int secondsSinceReward);

    static BaseTimer* GetTimerByOwner(std::string_view owner);
    static BaseTimer* GetTimerByUID(int uid);

    // A number that no timer has.
    static int GetUID();

    static void SaveTimers();
    static void LoadTimers();

    static void RemoveTimerAndSave(int uid);

    // Removes all timers of an owner.
    static void RemoveTimerAndSave(std::string_view owner);

    static void RemoveTimer(int uid);
};

// A wait that is asked whether it is over. Before it begins, it is.
class Timeout {
public:
    void Begin(double seconds);
    bool IsComplete();
    void Complete() { _isTimerRunning = false; }

private:
    // Milliseconds of UTC.
    std::int64_t _timeToTimeout = 0;

    bool _isTimerRunning = false;
};
