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

    // The place of the group above it in the mixer's list.
    int Parent = -1;
};

// Plays one sound at a time. It goes by the audio clock, with a sound device or without one, so it always ends on time.
// All fields can change while it plays. A source that is hidden or switched off is silent.
class AudioSource : public Component {
public:
    void Describe(Fields& fields) override;
    std::shared_ptr<Sound> Clip;

    // The pitch is its speed, too.
    float Volume = 1, Pitch = 1;

    bool Loop = false, Mute = false;

    // Plays when the object starts, and again whenever it is shown anew.
    bool PlayOnStart = false;

    std::string Group = "Effects";

    // Both end what the source plays already.
    void Play(float delay = 0);
    void PlayAt(double audioTime);

    void Stop();

    // True also while its start is still to come.
    bool Playing() const;

    // In seconds.
    float Position() const;

    // Sets the position of what plays, or else of the next start.
    void SetPosition(float seconds);

    void OnStart() override;
    void OnEnabled() override;
    void OnDisabled() override;

private:
    friend class Mixer;

    // The operation that templates can bind.
    void PlayNow() { Play(); }

    struct Playback* Current() const;
    int _playback = 0;
    float _startAt = 0;
    bool _started = false;
};

// What was played, for tests.
struct PlayedSound {
    std::string path;

    // When it began, on the audio clock.
    double time = 0;

    float volume = 1;
    bool operator==(const PlayedSound&) const = default;
};

// All that sounds.
class Mixer {
public:
    Mixer();
    ~Mixer();

    // At first Master, Music and Effects.
    std::vector<MixerGroup> Groups;

    MixerGroup* Find(std::string_view name);

    // The group itself, then all that it contains, in order.
    std::vector<std::string> GroupsOf(std::string_view name) const;

    // Filled while Recording is set.
    std::vector<PlayedSound> Played;

    bool Recording = false;

    // Only a game in a window looks for a device.
    bool HasDevice() const;

    // Called by the frame loop.
    void Step();

private:
    friend class AudioSource;
    float LoudnessOf(const AudioSource& source) const;
    struct State;
    std::unique_ptr<State> _state;
};
inline constinit Global<Mixer> Audio;
}
