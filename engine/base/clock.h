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

    // Lengths of the present frame in seconds. During its fixed steps both answer FixedStep. The scaled length is
    // capped first, then multiplied by the time scale.
    float FrameTime() const { return _frameTime; }
    float UnscaledFrameTime() const { return _unscaledFrameTime; }
    void SetFrameTime(float scaled, float unscaled) {
        _frameTime = scaled;
        _unscaledFrameTime = unscaled;
    }

    float MaxFrameTime() const { return _maxFrameTime; }
    void SetMaxFrameTime(float seconds) { _maxFrameTime = seconds; }

    // A scale of 0 halts all that runs on game time.
    float TimeScale() const { return _timeScale; }
    void SetTimeScale(float scale) { _timeScale = scale > 0 ? scale : 0; }

    float FixedStep() const { return _fixedStep; }
    void SetFixedStep(float seconds) { _fixedStep = seconds; }

    // Seconds of game time. It starts at 1, since a time of 0 means "never".
    double GameTime() const { return _gameTime; }
    void SetGameTime(double seconds) { _gameTime = seconds; }

    // The game time in whole microseconds, as timers compare it.
    std::int64_t GameTicks() const { return ToTicks(_gameTime); }

    // Seconds as microseconds. What is below 0 or no number becomes 0.
    static std::int64_t ToTicks(double seconds);

    // The number of the present frame. The first one is 1.
    std::int64_t Frame() const { return _frame; }
    void SetFrame(std::int64_t frame) { _frame = frame; }

    // Seconds since the start. It never goes back and runs on while the app is paused.
    double RealTime() const;
    double AudioTime() const;

    // Milliseconds since 1970 in UTC.
    std::int64_t WallTime() const;

    void SetRealTime(double seconds);
    void SetAudioTime(double seconds);
    void SetWallTime(std::int64_t milliseconds);

    // For tests and headless runs: stepped clocks (the real, the audio and the wall clock) stand still between frames
    // and move by each frame's unscaled length.
    void SetStepped(bool stepped);
    bool Stepped() const { return _stepped; }

    // The device's time zone, by name ("Europe/Paris"); an unknown name is UTC.
    const std::string& ZoneName() const { return _zone; }
    void SetZone(std::string_view name) { _zone = name; }

    // For the frame loop.
    void BeginFrame(float realSeconds);

    // Lets the game time leap ahead, as one long frame.
    void JumpTo(std::int64_t gameTicks);

private:
    void Advance(double seconds);

    float _frameTime = 0;
    float _unscaledFrameTime = 0;
    float _maxFrameTime = 0.13333334f;
    float _timeScale = 1;
    float _fixedStep = 0.02f;
    double _gameTime = 1;
    std::int64_t _frame = 1;

    // What stepped clocks show. For running clocks: how far they are from the system's.
    double _realTime;
    double _audioTime = 0;
    double _wallTime = 0;

    bool _stepped = false;
    std::string _zone;
};
inline constinit Global<Clock> Time;

// Between UTC and the local time of a zone, both in milliseconds, by the daylight-saving rule of that date. A local
// time that occurs twice means the first one; one that is left out counts on from the hour before.
std::int64_t ToLocalTime(std::int64_t utcMilliseconds, std::string_view zone);
std::int64_t ToUtcTime(std::int64_t localMilliseconds, std::string_view zone);
inline std::int64_t ToLocalTime(std::int64_t utcMilliseconds) { return ToLocalTime(utcMilliseconds, Time->ZoneName()); }
inline std::int64_t ToUtcTime(std::int64_t localMilliseconds) { return ToUtcTime(localMilliseconds, Time->ZoneName()); }

// What a zone's clocks show at a moment.
struct ZoneMoment {
    // Seconds to add to UTC.
    int offset = 0;
    bool daylightSaving = false;

    // The short name, such as "CEST".
    std::string name = "UTC";
};
ZoneMoment AtZone(std::int64_t utcMilliseconds, std::string_view zone);
}
