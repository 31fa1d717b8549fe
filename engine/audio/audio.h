#pragma once
#include "engine/audio/sound.h"
#include "engine/base/global.h"
#include "engine/scene/component.h"

namespace engine {

// What sources play into. "Master" contains all others; its groups are, in this order, all, music, effects.
class MixerGroup {
public:
    std::string Name;
    float Volume = 1;
    bool Muted = false;
    int Parent = -1; // its place in the mixer's list
};

// Plays one sound at a time. It goes by the audio clock, with a sound device or without one, so it always ends on time.
// All fields can change while it plays. A source that is hidden or switched off is silent.
class AudioSource : public Component {
public:
    void Describe(Fields& fields) override;
    std::shared_ptr<Sound> Clip;
    float Volume = 1, Pitch = 1; // the pitch is its speed, too
    bool Loop = false, Mute = false;
    bool PlayOnStart = false; // and again whenever it is shown anew
    std::string Group = "Effects";
    void Play(float delay = 0); // ends what it plays
    void PlayAt(double audioTime);
    void PlayOnce(std::shared_ptr<Sound> sound, float volume = 1); // beside what plays
    void Pause();
    void Resume();
    void Stop();
    bool Playing() const;            // also while its start is still to come
    float Position() const;          // seconds
    void SetPosition(float seconds); // of what plays, else of the next start
    void OnStart() override;
    void OnEnabled() override;
    void OnDisabled() override;

private:
    friend class Mixer;
    void PlayNow() { Play(); } // for bindings
    struct Playback* Current() const;
    int _playback = 0;
    float _startAt = 0;
    bool _started = false;
};

// What was played, for tests.
struct PlayedSound {
    std::string path;
    double time = 0; // of the audio clock, when it began
    float volume = 1;
    bool operator==(const PlayedSound&) const = default;
};

// All that sounds.
class Mixer {
public:
    Mixer();
    ~Mixer();
    std::vector<MixerGroup> Groups; // Master, Music, Effects
    MixerGroup* Find(std::string_view name);
    std::vector<std::string> GroupsOf(std::string_view name) const; // the group itself, then all that it contains, in order
    std::vector<PlayedSound> Played;                                // recorded while Recording
    bool Recording = false;
    bool HasDevice() const;                            // only a game in a window looks for one
    void Prepare(const std::shared_ptr<Sound>& sound); // renders it in the background, once there is a device
    void Step();                                       // for the frame loop

private:
    friend class AudioSource;
    float LoudnessOf(const AudioSource& source) const;
    struct State;
    std::unique_ptr<State> _state;
};
inline constinit Global<Mixer> Audio;
}
