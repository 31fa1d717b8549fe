#pragma once
#include "engine/animation/clip.h"

namespace engine {

class TimelinePlayer;

// What a clip of a timeline does, as a registered class of the game with fields that the timeline's file sets. Each
// player has an instance of its own for each clip.
class TimelineBehaviour : public Owner {
public:
    virtual ~TimelineBehaviour() = default;
    virtual void Describe(Fields&) {}

    // Comes once, when its player first needs its tracks.
    virtual void OnCreated() {}

    // Both come in each frame inside the clip: the first on all clips, then the second. The object is the one that the
    // track is bound to, or none.
    virtual void OnBeforeFrame(float) {}
    virtual void OnFrame(float, Ref<SceneObject>) {}

    // The player leaves the clip, or stops inside of it. The time is counted from the clip's start. Together with the
    // length of the frame it reaches the clip's length only when the clip has ended.
    virtual void OnPaused(double, double) {}

    // Its player goes, or gets another timeline.
    virtual void OnDestroyed() {}

    TimelinePlayer& Player() const { return *_player; }

    // The clip's own start and length in seconds, as the file says them.
    double ClipStart() const { return _start; }
    double ClipLength() const { return _length; }

private:
    friend class TimelinePlayer;
    Ref<TimelinePlayer> _player;
    double _start = 0, _length = 0;
};

// What happens when, as data (.timeline): tracks with clips. docs/figures-and-sounds.md says how to write one. A player
// changes a copy of the tracks, never these.
class Timeline : public Asset {
public:
    struct Clip {
        std::string Name;

        // In seconds. A clip goes on up to its end, which is no longer part of it.
        double Start = 0, Length = 0;
        double End() const { return Start + Length; }
        bool Contains(double time) const { return time >= Start && time < End(); }

        // The movement of an animation, and the second in it that the clip begins with. It is none as long as code hasn't
        // found the one of that name.
        std::shared_ptr<engine::Clip> Animation;
        double From = 0;

        // None in animations and activations.
        std::shared_ptr<TimelineBehaviour> Behaviour;
    };
    enum class Kind { Animation, Activation, Own };
    struct Track {
        std::string Name;
        Timeline::Kind Kind = Timeline::Kind::Own;

        // The name of the object that it is bound to.
        std::string ObjectName;

        std::vector<Clip> Clips;
    };

    const std::vector<Track>& Tracks() const { return _tracks; }

    // In seconds.
    double Length() const { return _length; }

private:
    friend struct TimelineReader;
    std::vector<Track> _tracks;
    double _length = 0;
};
}
