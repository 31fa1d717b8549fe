#pragma once
#include "engine/animation/clip_stack.h"

namespace engine {

// Plays named clips on the figure below its object, without states.
class ClipPlayer : public ClipPlaying {
public:
    void Describe(Fields& fields) override;
    std::vector<std::shared_ptr<Clip>> Clips;
    std::string Default; // empty: the first
    bool PlayOnStart = true;
    float Speed = 1;                       // 0 holds the picture
    void Play(std::string_view clip = {}); // from its beginning; the default one without a name, nothing for an unknown one
    void CrossFade(std::string_view clip, float seconds);
    void Stop();          // the picture stays
    void Rewind();        // the clip that plays, or has played last, to its beginning
    bool Playing() const; // false once a clip that doesn't loop has reached its end
    bool Has(std::string_view clip) const { return Find(clip) != nullptr; }
    float LengthOf(std::string_view clip) const; // 0: unknown
    void Advance(float seconds) override;        // for the frame loop
    void OnEnabled() override;

private:
    void PlayDefault() { Play(); } // for bindings
    std::shared_ptr<Clip> Find(std::string_view clip) const;
    ClipStack _clips;
    std::vector<ClipStack::Due> _due;
    bool _stopped = true;
};
}
