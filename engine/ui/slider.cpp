/*
 * Turns presses and drags along a track into a number between two ends, and lays out the handle
 * and the fill to match. A new value, whether from code or from the pointer, goes through Take,
 * which limits it, stores it and redraws. Only Set then tells the listeners, and only after a real
 * change.
 */
#include "engine/ui/slider.h"
#include "engine/ui/canvas.h"

namespace engine {

static const Register<Slider> registered("Slider");

void Slider::Describe(Fields& fields) {
    Control::Describe(fields);
    ENGINE_FIELDS(Min, Max, WholeNumbers, Handle, Fill, Change);
    fields("Value", _value);
    fields("Set", &Slider::Set);
}

void Slider::OnEnabled() {
    // Take draws only when the value changes, so Show must follow for one that was in order
    // already. No listener hears of this.
    Take(_value);
    Show();
}

void Slider::Set(float value) {
    if (!Take(value)) return;
    Raise(Change, _value);
    Changed.Invoke(_value);
}
void Slider::SetSilently(float value) { Take(value); }

bool Slider::Take(float value) {
    if (WholeNumbers) value = std::round(value);
    // NaN has to go: it equals nothing, so each Take would count as a change. With Min above Max
    // the result is Min.
    value = std::isnan(value) ? Min : std::max(Min, std::min(value, Max));
    if (value == _value) return false;
    _value = value;
    Show();
    return true;
}

void Slider::Show() {
    float share = Max > Min ? std::clamp((_value - Min) / (Max - Min), 0.f, 1.f) : 0;
    if (Handle) Handle->SetAnchors({share, Handle->AnchorMin().y}, {share, Handle->AnchorMax().y});
    if (Fill) Fill->SetAnchors({0, Fill->AnchorMin().y}, {share, Fill->AnchorMax().y});
}

void Slider::ShowTint(Color tint) {
    Control::ShowTint(tint);
    if (Fill) _tintedFill.Show(Fill->Object().Find<Renderer>(), tint);
}

std::optional<float> Slider::ValueAt(const PointerEvent& event) const {
    // The handle's anchors are shares of its parent, so the press is measured there too.
    auto track = Handle ? Handle->ParentRect() : Object().Find<UIRect>();
    auto point = PointIn(track, event);
    if (!point || track->Size().x <= 0) return {};
    return Lerp(Min, Max, (point->x - track->LocalRect().x) / track->Size().x);
}

void Slider::OnPointerDown(const PointerEvent& event) {
    Control::OnPointerDown(event);
    _grip = 0;
    auto value = ValueAt(event);
    if (!value || !Interactable()) return;
    auto onHandle = PointIn(Handle, event);
    // The handle doesn't jump under the finger: with value 5, pressed where the track says 5.3,
    // the grip is -0.3, and a drag to 7.3 sets 7.
    if (onHandle && Handle->LocalRect().Contains(*onHandle))
        _grip = _value - *value;
    else
        Set(*value);
}

void Slider::OnDrag(const PointerEvent& event) {
    if (auto value = ValueAt(event); value && Interactable()) Set(*value + _grip);
}
}
