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
    // its place in the mixer's list
    int Parent = -1;
};

// Plays one sound at a time. It goes by the audio clock, with a sound device or without one, so it always ends on time.
// All fields can change while it plays. A source that is hidden or switched off is silent.
class AudioSource : public Component {
public:
    void Describe(Fields& fields) override;
    std::shared_ptr<Sound> Clip;
    // the pitch is its speed, too
    float Volume = 1, Pitch = 1;
    bool Loop = false, Mute = false;
    // and again whenever it is shown anew
    bool PlayOnStart = false;
    std::string Group = "Effects";
    // ends what it plays
    void Play(float delay = 0);
    void PlayAt(double audioTime);
    // beside what plays
    void PlayOnce(std::shared_ptr<Sound> sound, float volume = 1);
    void Pause();
    void Resume();
    void Stop();
    // also while its start is still to come
    bool Playing() const;
    // seconds
    float Position() const;
    // of what plays, else of the next start
    void SetPosition(float seconds);
    void OnStart() override;
    void OnEnabled() override;
    void OnDisabled() override;

private:
    friend class Mixer;
    // for bindings
    void PlayNow() { Play(); }
    struct Playback* Current() const;
    int _playback = 0;
    float _startAt = 0;
    bool _started = false;
};

// What was played, for tests.
struct PlayedSound {
    std::string path;
    // of the audio clock, when it began
    double time = 0;
    float volume = 1;
    bool operator==(const PlayedSound&) const = default;
};

// All that sounds.
class Mixer {
public:
    Mixer();
    ~Mixer();
    // Master, Music, Effects
    std::vector<MixerGroup> Groups;
    MixerGroup* Find(std::string_view name);
    // the group itself, then all that it contains, in order
    std::vector<std::string> GroupsOf(std::string_view name) const;
    // recorded while Recording
    std::vector<PlayedSound> Played;
    bool Recording = false;
    // only a game in a window looks for one
    bool HasDevice() const;
    // renders it in the background, once there is a device
    void Prepare(const std::shared_ptr<Sound>& sound);
    // for the frame loop
    void Step();

private:
    friend class AudioSource;
    float LoudnessOf(const AudioSource& source) const;
    struct State;
    std::unique_ptr<State> _state;
};
inline constinit Global<Mixer> Audio;
}
