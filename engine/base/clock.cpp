/*
 * Reads the system's clocks and moves the engine's own. The real, audio and wall clocks add a
 * stored number to the system's time unless they are stepped, so running ones need no updates;
 * game time moves with frames or when it is set. BeginFrame and JumpTo both end in Advance, which
 * counts the frame and carries stepped clocks along.
 */
#include "engine/base/clock.h"
#include <algorithm>
#include <cmath>
#include <cstdlib>
#include <ctime>
#include <filesystem>

namespace engine {

namespace {
double Now(clockid_t clock) {
    timespec now;
    clock_gettime(clock, &now);
    return double(now.tv_sec) + double(now.tv_nsec) * 1e-9;
}

// This clock goes on while the device sleeps.
double Running() { return Now(CLOCK_BOOTTIME); }
double Wall() { return Now(CLOCK_REALTIME) * 1e3; }

// The name of the zone, as TZ or the link to the zone's file gives it.
std::string DeviceZone() {
    constexpr std::string_view folder = "zoneinfo/";
    std::string name;
    if (const char* set = std::getenv("TZ"); set && *set) {
        name = *set == ':' ? set + 1 : set;
    } else {
        std::error_code none;
        name = std::filesystem::read_symlink("/etc/localtime", none).string();
    }
    // "/usr/share/zoneinfo/Europe/Paris" becomes "Europe/Paris".
    auto at = name.find(folder);
    return at == name.npos ? name : name.substr(at + folder.size());
}
}

// Taking off the present time makes both clocks start at 0.
Clock::Clock() : _realTime(-Running()), _zone(DeviceZone()) { _audioTime = _realTime; }

std::int64_t Clock::ToTicks(double seconds) {
    // About thirty years. Two of them can still be added.
    constexpr double most = 1e15;
    return seconds > 0 ? std::int64_t(std::min(seconds * 1e6, most) + 0.5) : 0;
}

double Clock::RealTime() const { return _realTime + (_stepped ? 0 : Running()); }
double Clock::AudioTime() const { return _audioTime + (_stepped ? 0 : Running()); }
// The small addition keeps a rounding error in the sum from pushing the result one millisecond
// down.
std::int64_t Clock::WallTime() const { return std::int64_t(std::floor(_wallTime + (_stepped ? 0 : Wall()) + 1e-3)); }
void Clock::SetRealTime(double seconds) { _realTime = seconds - (_stepped ? 0 : Running()); }
void Clock::SetAudioTime(double seconds) { _audioTime = seconds - (_stepped ? 0 : Running()); }
void Clock::SetWallTime(std::int64_t milliseconds) { _wallTime = double(milliseconds) - (_stepped ? 0 : Wall()); }

void Clock::SetStepped(bool stepped) {
    if (stepped == _stepped) return;
    // The system's time is added on the way in and taken off on the way out, so the clocks show
    // the same before and after the switch.
    double sign = stepped ? 1 : -1;
    _realTime += sign * Running();
    _audioTime += sign * Running();
    _wallTime += sign * Wall();
    _stepped = stepped;
}

void Clock::BeginFrame(float realSeconds) {
    _unscaledFrameTime = realSeconds > 0 ? realSeconds : 0;
    _frameTime = std::min(_unscaledFrameTime, _maxFrameTime) * _timeScale;
    _gameTime += _frameTime;
    Advance(_unscaledFrameTime);
}

// Neither the cap nor the time scale applies here. A target in the past moves no time but still
// counts as a frame.
void Clock::JumpTo(std::int64_t gameTicks) {
    double length = std::max(0., double(gameTicks) * 1e-6 - _gameTime);
    _frameTime = float(length);
    _unscaledFrameTime = float(length);
    _gameTime += length;
    Advance(length);
}

void Clock::Advance(double seconds) {
    _frame++;
    if (!_stepped) return;
    _realTime += seconds;
    _audioTime += seconds;
    _wallTime += seconds * 1e3;
}
}
