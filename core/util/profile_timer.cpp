/*
 * Keeps one start time per name in a map that both methods share. Stopping a timer removes its
 * entry and logs the elapsed real time; a name that isn't running is ignored.
 */
#include "core/util/profile_timer.h"
#include "core/log/log.h"
#include "engine/base/clock.h"
#include "engine/base/text.h"
#include <map>

static constinit engine::Global<std::map<std::string, double>> timers;

void ProfileTimer::StartTimer(const std::string& name) { (*timers)[name] = engine::Time->RealTime(); }

void ProfileTimer::StopTimer(const std::string& name) {
    auto timer = timers->find(name);
    if (timer == timers->end()) return;
    double seconds = engine::Time->RealTime() - timer->second;
    timers->erase(timer);
    // 1234.567 s gives 123457 hundredths: 1234 is grouped, and "0.57" loses its leading zero.
    auto hundredths = std::llround(seconds * 100);
    auto text = engine::Grouped(hundredths / 100) + engine::Fixed(double(hundredths % 100) / 100, 2).substr(1);
    Log::Info("ProfileTimer", "Timer {0} @ {1}s", name, text);
}
