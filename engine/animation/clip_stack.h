#pragma once
#include "engine/animation/rig.h"

namespace engine {

// What one layer of a figure shows: a clip, and below it those that it still covers by a cross-fade. They all go on,
// with their events.
class ClipStack {
public:
    struct Playing {
        std::shared_ptr<Clip> clip;

        // Seconds since its start. They keep growing over loops.
        double position = 0;

        float speed = 1;

        // Seconds that the cross-fade takes, and how many of them have passed.
        float fade = 0, faded = 0;

        // Set until its first picture has been seen.
        bool isNew = true;

        // The frame in which somebody asked for it. Its time begins with the next one.
        std::int64_t asked = 0;

        // The frame in which time last went on for it.
        std::int64_t moved = 0;

        float Weight() const { return faded < fade ? faded / fade : 1; }
        bool HasRunOut() const { return !clip->Looping && position >= clip->Duration(); }
    };

    // An event whose time has come.
    struct Due {
        std::shared_ptr<Clip> clip;
        const Clip::Event* event;
    };

    void Start(std::shared_ptr<Clip> clip, double position, float speed, float fadeSeconds = 0);
    void Clear() { _playing.clear(); }
    Playing* Top() { return _playing.empty() ? nullptr : &_playing.back(); }
    const Playing* Top() const { return _playing.empty() ? nullptr : &_playing.back(); }
    bool Fading() const { return _playing.size() > 1 && _playing.back().Weight() < 1; }

    // Both add each event that the time goes over, once. The covered clips come first: what they still raise belongs
    // before the top one's beginning.
    void AdvanceCovered(double seconds, std::vector<Due>& due, bool onlyNewest = false);

    // The clip goes on to `atLeast` in any case, which spares callers the rounding of seconds.
    void AdvanceTop(double seconds, std::vector<Due>& due, double atLeast = 0);

    // What nobody has seen yet begins now.
    void Wait();

    void Pose(Rig& rig, SceneObject& figure) const;

    // Raises them on the object, for as long as the player of the clips is active. What they call may change
    // everything.
    static void Raise(std::vector<Due>& due, Ref<Component> player);

private:
    static void Advance(Playing& playing, double seconds, std::vector<Due>& due, double atLeast = 0);

    // The newest comes last.
    std::vector<Playing> _playing;
};

// For animators and clip players: takes them into phase 7 while they are active.
class ClipPlaying : public Component, public PartMover {
public:
    virtual void Advance(float seconds) = 0;
    void OnEnabled() override;
    void OnDisabled() override;
    void UndoInCopy(SceneObject& copy, const SceneObject& original) const override { _rig.UndoInCopy(copy, original); }

    // While something else moves the figure, such as a timeline, its own clips let go of it and stand still.
    void SetHalted(bool halted);
    bool Halted() const { return _halted; }

protected:
    mutable Rig _rig;

private:
    bool _halted = false;
};
}
