/*
 * Draws a share as a bar, a picture and a text, either at once or over time. Both ways go through
 * setTextAndFill, so the three agree at every step.
 */
#include "ui/base_meter.h"
#include "core/text/localizer.h"
#include "core/util/objects.h"
#include <algorithm>
#include <cmath>

static const Register<BaseMeter> registered("BaseMeter");

void BaseMeter::Describe(Fields& fields) { ENGINE_FIELDS(Fill, FillText, Picture); }

void BaseMeter::SetFill(float fillPercent, int denom) {
    _fillPercent = fillPercent;
    _denom = denom;
    setTextAndFill(fillPercent);
}

void BaseMeter::setTextAndFill(float fillPercent) {
    if (Fill) {
        Fill->FillAmount = fillPercent;
        // Shorter instead of cut, so that its end stays round.
        Fill->Object().Find<engine::UIRect>()->SetAnchors({0, 0}, {std::clamp(fillPercent, 0.f, 1.f), 1});
    }
    if (Picture) Picture->FillAmount = fillPercent;
    if (!FillText) return;
    auto round = [](float number) { return std::to_string(std::lround(number)); };
    // A share of 0.5 reads "4/8" with a denominator of 8, and 50 percent without one.
    FillText->SetText(_denom == Percent ? Localizer::Percent(std::lround(fillPercent * 100))
                                        : round(float(_denom) * fillPercent) + "/" + std::to_string(_denom));
}

void BaseMeter::AnimateFill(float fillPercent, float delay) {
    constexpr float seconds = 0.75f;
    _fillPercent = fillPercent;
    // An earlier run must end first, or both would write to the same bar.
    engine::CancelTweens(&Object());
    // The label counts along, with the denominator of the last SetFill: from 0.25 to 0.75 of 8 it
    // goes from "2/8" to "6/8". Without a Fill the run starts at 0.
    engine::Schedule
        ->Value(&Object(), Fill ? Fill->FillAmount : 0, fillPercent, seconds,
                [this](float share) { setTextAndFill(share); })
        .Delay(delay)
        .With(Ease::OutCubic);
}
