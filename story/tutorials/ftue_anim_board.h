#pragma once
#include "core/engine.h"
#include "core/events/event.h"

class FTUEAnimation;
namespace engine {
class RawImage;
}

// A small board that plays by itself in a picture of a panel: what stands on it are pieces with an FTUEAnimation. An
// FTUEAnimationController above it says when.
class FTUEAnimBoard : public Component {
public:
    static constexpr float MIN_DURATION = 0.3f, FADE_SECONDS = 0.3f;
    void Describe(Fields& fields) override;
    void OnCreated() override;
    void OnDestroyed() override;

    // For pieces that have no time of their own.
    float Duration = MIN_DURATION;

    float ClipIntermission = 0.1f;

    // The picture that it shows in.
    void Init(Ref<engine::RawImage> picture);

    // It fades in and out.
    void MakeBoardVisible(bool visible);

    void AnimateBoard();

    // Sets all pieces back to where they began.
    void ResetBoard();

    // Plays after so many seconds.
    void AnimSequenceAdvance(float delay) {
        After(delay, [this] { AnimateBoard(); });
    }

    // All of its pieces came to rest half a second ago.
    OzmEvent<> BoardAnimationFinishedEvent;

private:
    void Add(const Ref<FTUEAnimation>& piece);
    void OnAnimClipFinish();

    Ref<engine::RawImage> _renderTexture;
    std::vector<Ref<FTUEAnimation>> AnimTargets;
    int _numCompleteSequences = 0;
    Tween _hiding;
};
