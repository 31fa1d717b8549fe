#pragma once
#include "engine/base/global.h"
#include "engine/scene/component.h"
#include "engine/scene/resources.h"
#include <vector>

namespace engine {

// A sound, rendered once from its recipe (.sound): tones, noise, envelopes, a few notes in a row; music is a pattern of them.
class Sound : public Asset {
public:
    static constexpr int Rate = 44100;
    float Length() const { return float(Samples.size()) / float(Rate * Channels); }
    int Channels = 1;
    std::vector<std::int16_t> Samples;
};

// What sources play into. "Master" contains all others; its groups are, in this order, all, music, effects.
class MixerGroup {
public:
    std::string Name;
    float Volume = 1;
    bool Muted = false;
    int Parent = -1;
};

// Plays one sound at a time. Without a sound device it advances on the audio clock and ends on time.
class AudioSource : public Component {
public:
    void Describe(Fields& fields) override;
    std::shared_ptr<Sound> Clip;
    float Volume = 1, Pitch = 1;
    bool Loop = false, Mute = false, PlayOnStart = false;
    std::string Group = "Effects";
    void Play(float delay = 0);
    void PlayAt(double audioTime);
    void PlayOnce(std::shared_ptr<Sound> sound, float volume = 1); // beside what plays
    void Pause();
    void Resume();
    void Stop();
    bool Playing() const;
    float Position() const; // seconds
    void SetPosition(float seconds);
    void OnStart() override;
    void OnDisabled() override;

private:
    int _voice = 0;
};

// What was played, for tests.
struct PlayedSound {
    std::string path;
    double time = 0;
    float volume = 1;
    bool operator==(const PlayedSound&) const = default;
};

class Mixer {
public:
    Mixer();
    ~Mixer();
    std::vector<MixerGroup> Groups; // Master, Music, Effects
    MixerGroup* Find(std::string_view name);
    std::vector<PlayedSound> Played; // recorded while Recording
    bool Recording = false;
    bool HasDevice() const;
    void Step(); // for the frame loop

private:
    friend class AudioSource;
    struct State;
    std::unique_ptr<State> _state;
};
inline constinit Global<Mixer> Audio;
}
