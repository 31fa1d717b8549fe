#pragma once
#include "engine/animation/clip_stack.h"

namespace engine {

// Plays named clips on the figure below its object, without states.
class ClipPlayer : public ClipPlaying {
public:
    void Describe(Fields& fields) override;
    std::vector<std::shared_ptr<Clip>> Clips;

    // The name of the clip that plays first. Empty means the first in the list.
    std::string Default;

    bool PlayOnStart = true;

    // 0 holds the picture.
    float Speed = 1;

    // Plays a clip from its beginning. Without a name it is the default one; an unknown name does nothing.
    void Play(std::string_view clip = {});
    void CrossFade(std::string_view clip, float seconds);

    // Stops the clip. The figure keeps the pose that it has.
    void Stop();

    // Sets the clip that plays, or has played last, to its beginning.
    void Rewind();

    // False once a clip that doesn't loop has reached its end.
    bool Playing() const;

    bool Has(std::string_view clip) const { return Find(clip) != nullptr; }

    // Called by the frame loop.
    void Advance(float seconds) override;

    void OnEnabled() override;

private:
    // The operation that templates can bind.
    void PlayDefault() { Play(); }

    std::shared_ptr<Clip> Find(std::string_view clip) const;
    ClipStack _clips;
    std::vector<ClipStack::Due> _due;
    bool _stopped = true;
};
}
