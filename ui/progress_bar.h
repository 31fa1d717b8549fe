#pragma once
#include "core/engine.h"

namespace engine {
class Label;
}

// Says how far a load is, once it takes longer than usual, or as soon as something is downloaded. Where something can't be
// loaded, it asks the player what to do: to try again, or to begin anew.
class ProgressBar : public Component {
public:
    // The one that was made last.
    static Ref<ProgressBar> instance();

    // Whether loads may show. What can't be loaded is asked about in any case.
    static inline constinit Global<bool> Enabled;

    // Shows it with the next load at once, without a number, until nothing loads any more.
    static void ForceOn();

    void Describe(Fields& fields) override;
    void OnCreated() override;
    void OnDestroyed() override;

    Ref<SceneObject> Canvas;
    Ref<engine::Label> LoadingText;

private:
    void OnBusy();
    void OnIdle();
    void OnError();
    void AwaitAnswer();
    void OnTryAgain();
    void OnReset();
    void Refresh();
    void ShowProgress();
    void SetText(const std::string& text);

    // Seconds since the program began.
    double BusyTime = 0;

    // So long a load may take before it shows. Below 0 it shows at once.
    float _threshold = DEFAULT_THRESHOLD;
    static constexpr float DEFAULT_THRESHOLD = 2;

    float _currentProgress = 0;
};
