#pragma once
#include "engine/ui/control.h"

namespace engine {

// A value between two ends, from left to right.
class Slider : public Control {
public:
    void Describe(Fields& fields) override;
    float Min = 0, Max = 1;
    bool WholeNumbers = false;

    // The slider anchors the handle at the value, and stretches the fill up to it, inside their parents.
    Ref<UIRect> Handle, Fill;

    float Value() const { return _value; }
    void Set(float value);
    void SetSilently(float value);

    // Called with the new value.
    std::vector<Binding> Change;

    Handlers<float> Changed;
    bool TakesDrags() const override { return true; }
    bool DragsAtOnce() const override { return true; }
    void OnPointerDown(const PointerEvent&) override;
    void OnDrag(const PointerEvent&) override;
    void OnEnabled() override;

private:
    // Answers whether the value really changed.
    bool Take(float value);

    void Show();
    void ShowTint(Color tint) override;
    std::optional<float> ValueAt(const PointerEvent& event) const;
    Tinted _tintedFill;

    // The grip is the way from the finger to the handle's middle.
    float _value = 0, _grip = 0;
};
}
