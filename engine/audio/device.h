#pragma once
#include "engine/audio/sound.h"
#include <memory>

namespace engine {

// The sound card. It may be missing or vanish at any moment; then nothing is heard, and it is looked for again from
// time to time.
class SoundDevice : public Owner {
public:
    SoundDevice();
    ~SoundDevice();
    bool IsOpen() const;
    // opens it in the background, when it is time to try
    void Look();
    void Prepare(std::weak_ptr<const Sound> sound);
    // once a frame
    void Step();

    // What sounds has a number above 0, which stays valid until Stop or the device's end. 0: not now (not rendered yet,
    // or too many at once).
    int Start(const Sound& sound, float position, float volume, float pitch, bool loop);
    bool Has(int number) const;
    void Change(int number, float volume, float pitch, bool loop);
    // softly
    void Stop(int number);
    // it plays to its end by itself
    void Release(int number);
    // while the app is paused
    void HoldAll(bool held);

private:
    void Render(std::size_t place);
    struct State;
    std::unique_ptr<State> _state;
};
}
