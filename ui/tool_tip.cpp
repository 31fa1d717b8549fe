/*
 * Shows one bubble at a time through tweens that grow it, wait, shrink it and switch it off.
 */
#include "ui/tool_tip.h"
#include <utility>

static constinit Global<Ref<SceneObject>> shownTip;

static void Shrink(const Ref<SceneObject>& tip, float seconds, float delay) {
    engine::Scale(tip, 0, seconds).With(Ease::InBack).Delay(delay).Then(tip, [tip] { tip->SetActive(false); });
}

void ShowToolTip(const Ref<SceneObject>& tip, ToolTipTimes seconds) {
    constexpr float makingWay = 0.1f;
    if (!tip) return;
    if (auto last = std::exchange(*shownTip, tip); last && last != tip && last->Active()) {
        engine::CancelTweens(last);
        Shrink(last, makingWay, 0);
    }
    // Stops the delayed shrinking of an earlier showing, which would hide the tip too soon.
    engine::CancelTweens(tip);
    tip->SetLocalScale(0);
    tip->SetActive(true);
    engine::Scale(tip, 1, seconds.Growing).With(Ease::OutBack);
    // With the default times shrinking starts after 0.25 + 2 = 2.25 seconds.
    Shrink(tip, seconds.Shrinking, seconds.Growing + seconds.Shown);
}
