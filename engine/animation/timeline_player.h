#pragma once
#include "engine/animation/clip_stack.h"
#include "engine/animation/timeline.h"
#include <memory>
#include <span>

namespace engine {

// Plays a timeline on objects of the scene, in game time. At its end it stops and leaves all as the last moment shows
// it. While its object is hidden, time stands still.
class TimelinePlayer : public Component {
public:
    // A track as this player plays it. What changes here stays with the player.
    struct Track : Timeline::Track {
        // A muted track leaves its object alone.
        bool Muted = false;

        // What it moves or switches, or what its behaviours hear of. At first it is the object below the player that
        // bears the track's name.
        Ref<SceneObject> Object;
    };

    void Describe(Fields& fields) override;
    const std::shared_ptr<engine::Timeline>& GetTimeline() const { return _timeline; }
    void SetTimeline(std::shared_ptr<engine::Timeline> timeline);
    bool PlayOnStart = true;

    // Goes on where it stands, or begins anew after it has come to its end. The next frame shows the present time.
    void Play();

    // Behaviours keep their state. It may come from inside their hooks, and then the time is that of the clip's end or
    // frame that the hook tells of.
    void Stop();

    bool Playing() const { return _playing; }

    // In seconds.
    double Time() const { return _time; }
    void SetTime(double seconds);
    double Length() const { return _timeline ? _timeline->Length() : 0; }

    std::span<Track> Tracks();

    // Called by the frame loop.
    void Advance(double seconds);

    void OnStart() override;
    void OnDestroyed() override;

private:
    // The tracks of the present timeline. Whoever walks over them keeps them, since hooks may exchange the timeline.
    struct Run;

    Run& Ready();

    // False when a hook has stopped the player, moved its time or exchanged its timeline.
    bool GoesOn(const std::shared_ptr<Run>& run) const;

    // The behaviours whose clips don't contain the present time hear of it.
    bool LeaveClips(const std::shared_ptr<Run>& run, double seconds);

    // Goes to the end of each clip that lies before the target, so that every end comes at its time and in order.
    bool PassEnds(const std::shared_ptr<Run>& run, double target, double seconds);

    bool ShowObjects(const std::shared_ptr<Run>& run);
    bool ShowBehaviours(const std::shared_ptr<Run>& run);
    void End();

    std::shared_ptr<engine::Timeline> _timeline;
    std::shared_ptr<Run> _run;
    double _time = 0;
    bool _playing = false;

    // It has played to its end.
    bool _isOver = false;

    // The present time hasn't been shown yet.
    bool _isNew = false;
};
}
