#pragma once
#include "engine/animation/clip_stack.h"

namespace engine {

// Plays named clips on the figure below its object, without states.
class ClipPlayer : public ClipPlaying {
public:
    void Describe(Fields& fields) override;
    std::vector<std::shared_ptr<Clip>> Clips;
    // empty: the first
    std::string Default;
    bool PlayOnStart = true;
    // 0 holds the picture
    float Speed = 1;
    // from its beginning; the default one without a name, nothing for an unknown one
    void Play(std::string_view clip = {});
    void CrossFade(std::string_view clip, float seconds);
    // the picture stays
    void Stop();
    // the clip that plays, or has played last, to its beginning
    void Rewind();
    // false once a clip that doesn't loop has reached its end
    bool Playing() const;
    bool Has(std::string_view clip) const { return Find(clip) != nullptr; }
    // 0: unknown
    float LengthOf(std::string_view clip) const;
    // for the frame loop
    void Advance(float seconds) override;
    void OnEnabled() override;

private:
    // for bindings
    void PlayDefault() { Play(); }
    std::shared_ptr<Clip> Find(std::string_view clip) const;
    ClipStack _clips;
    std::vector<ClipStack::Due> _due;
    bool _stopped = true;
};
}
