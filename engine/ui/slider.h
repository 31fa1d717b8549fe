#pragma once
#include "engine/ui/control.h"

namespace engine {

// A value between two ends, from left to right.
class Slider : public Control {
public:
    void Describe(Fields& fields) override;
    float Min = 0, Max = 1;
    bool WholeNumbers = false;
    Ref<UIRect> Handle, Fill; // each is anchored to the value inside its parent
    float Value() const { return _value; }
    void Set(float value);
    void SetSilently(float value);
    std::vector<Binding> Change; // given the new value
    Handlers<float> Changed;
    bool TakesDrags() const override { return true; }
    bool DragsAtOnce() const override { return true; }
    void OnPointerDown(const PointerEvent&) override;
    void OnDrag(const PointerEvent&) override;
    void OnEnabled() override;

private:
    bool Take(float value); // false: it is no other
    void Show();
    void ShowTint(Color tint) override;
    std::optional<float> ValueAt(const PointerEvent& event) const;
    Tinted _tintedFill;
    float _value = 0, _grip = 0; // the grip: from the finger to the handle's middle
};
}
