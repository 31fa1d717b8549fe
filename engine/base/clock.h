#pragma once
#include "engine/base/global.h"
#include <cstdint>
#include <string>
#include <string_view>

namespace engine {

// All clocks of the engine. The frame loop moves them; a test sets each on its own, at any moment.
class Clock {
public:
    Clock();

    // Lengths of the present frame in seconds, in its fixed steps too: theirs is FixedStep. The scaled one is capped,
    // then multiplied by the time scale.
    float FrameTime() const { return _frameTime; }
    float UnscaledFrameTime() const { return _unscaledFrameTime; }
    void SetFrameTime(float scaled, float unscaled) { _frameTime = scaled, _unscaledFrameTime = unscaled; }
    float MaxFrameTime() const { return _maxFrameTime; }
    void SetMaxFrameTime(float seconds) { _maxFrameTime = seconds; }
    float TimeScale() const { return _timeScale; }
    // 0 halts all that runs on game time
    void SetTimeScale(float scale) { _timeScale = scale > 0 ? scale : 0; }
    float FixedStep() const { return _fixedStep; }
    void SetFixedStep(float seconds) { _fixedStep = seconds; }

    // starts at 1: a time of 0 means "never"
    double GameTime() const { return _gameTime; }
    // whole microseconds, as timers compare it
    std::int64_t GameTicks() const { return ToTicks(_gameTime); }
    // of a length; 0 for what is below 0 or no number
    static std::int64_t ToTicks(double seconds);
    void SetGameTime(double seconds) { _gameTime = seconds; }
    // starts at 1
    std::int64_t Frame() const { return _frame; }
    void SetFrame(std::int64_t frame) { _frame = frame; }

    // seconds since start; never goes back, runs while the app is paused
    double RealTime() const;
    double AudioTime() const;
    // UTC, in milliseconds since 1970
    std::int64_t WallTime() const;
    void SetRealTime(double seconds);
    void SetAudioTime(double seconds);
    void SetWallTime(std::int64_t milliseconds);

    // With stepped clocks the three above stand still between frames and move by each frame's unscaled length: tests
    // and headless runs.
    void SetStepped(bool stepped);
    bool Stepped() const { return _stepped; }

    // The device's time zone, by name ("Europe/Paris"); an unknown name is UTC.
    const std::string& ZoneName() const { return _zone; }
    void SetZone(std::string_view name) { _zone = name; }

    // for the frame loop
    void BeginFrame(float realSeconds);
    // game time leaps ahead, as one frame
    void JumpTo(std::int64_t gameTicks);

private:
    void Advance(double seconds);
    float _frameTime = 0, _unscaledFrameTime = 0, _maxFrameTime = 0.13333334f, _timeScale = 1, _fixedStep = 0.02f;
    double _gameTime = 1;
    std::int64_t _frame = 1;
    // what they show; of running ones how far they are from the system's
    double _realTime, _audioTime = 0, _wallTime = 0;
    bool _stepped = false;
    std::string _zone;
};
inline constinit Global<Clock> Time;

// Between UTC and the local time of a zone, both in milliseconds, by the daylight-saving rule of that date.
// A local time that occurs twice means the first one; one that is left out counts on from the hour before.
std::int64_t ToLocalTime(std::int64_t utcMilliseconds, std::string_view zone);
std::int64_t ToUtcTime(std::int64_t localMilliseconds, std::string_view zone);
inline std::int64_t ToLocalTime(std::int64_t utcMilliseconds) { return ToLocalTime(utcMilliseconds, Time->ZoneName()); }
inline std::int64_t ToUtcTime(std::int64_t localMilliseconds) { return ToUtcTime(localMilliseconds, Time->ZoneName()); }

// What a zone's clocks show at a moment.
struct ZoneMoment {
    // seconds to add to UTC
    int offset = 0;
    bool daylightSaving = false;
    // short, as in "CEST"
    std::string name = "UTC";
};
ZoneMoment AtZone(std::int64_t utcMilliseconds, std::string_view zone);
}
