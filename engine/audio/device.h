#pragma once
#include "engine/audio/sound.h"
#include <memory>

namespace engine {

// The sound card. It may be missing or vanish at any moment; then nothing is heard, and it is looked for again from
// time to time.
class SoundDevice : public Owner {
public:
    // All sounds are played so much softer than they are, so that a busy moment fits into the full scale.
    static constexpr float Headroom = 0.62f;

    SoundDevice();
    ~SoundDevice();
    bool IsOpen() const;

    // Opens the device in the background, when it is time to try.
    void Look();

    // Called once a frame.
    void Step();

    // The sound begins at that moment of the audio clock, with a frame or without one, from a position in seconds.
    // Answers the number of what sounds, which stays valid until Stop or the device's end. 0 means that nothing sounds,
    // since there is no device or too many sounds play at once.
    int Start(const Sound& sound, double begin, double position, float volume, float pitch, bool loop);
    bool Has(int number) const;
    void Change(int number, float volume, float pitch, bool loop);

    // Fades the sound out quickly, so that it ends without a click.
    void Stop(int number);

    // Lets go of a sound, which then plays to its end by itself.
    void Release(int number);

    // Holds all sounds while the app is paused.
    void HoldAll(bool held);

private:
    struct State;
    std::unique_ptr<State> _state;
};
}
