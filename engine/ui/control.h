#pragma once
#include "engine/base/handlers.h"
#include "engine/scene/binding.h"
#include "engine/ui/image.h"
#include "engine/ui/pointer.h"

namespace engine {

ENGINE_ENUM(PressLook, None, Tint, Pictures, Shrink)

// Base of what can be pressed and switched off.
class Control : public Component, public PointerListener {
public:
    void Describe(Fields& fields) override;
    bool Interactable() const; // itself and every CanvasGroup above it
    void SetInteractable(bool interactable);
    PressLook Look = PressLook::Tint;
    Ref<Renderer> Target;                                                                        // what changes its look; none: the one on its object
    Color NormalTint, PressedTint{0.85f, 0.85f, 0.85f, 1}, DisabledTint{0.8f, 0.77f, 0.72f, 1}; // times the target's own tint
    std::shared_ptr<Picture> PressedPicture, DisabledPicture;                                    // instead of the target's own picture

    void OnPointerDown(const PointerEvent&) override;
    void OnPointerUp(const PointerEvent&) override;
    void OnPointerEnter(const PointerEvent&) override;
    void OnPointerLeave(const PointerEvent&) override;
    bool TakesSelection() const override { return Interactable(); }
    void OnLateUpdate() override;
    void OnDisabled() override;

protected:
    virtual void UpdateLook();                                                                // in every frame, after the updates
    std::optional<Vector2> PointIn(const Ref<UIRect>& rect, const PointerEvent& event) const; // in the rectangle's own units
    bool _interactable = true, _pressed = false, _over = false;

    struct Tinted { // the tint of a part: as it was last set here, and without the state's
        Color shown, own;
        void Show(const Ref<Renderer>& part, Color tint);
    };
    virtual void ShowTint(Color tint);

private:
    enum class State : std::uint8_t { Unknown, Normal, Pressed, Disabled };
    void ShowPicture(const std::shared_ptr<Picture>& picture);
    void Shrink(bool isPressed, float seconds);
    State _state = State::Unknown;
    Tinted _tinted;
    std::shared_ptr<Picture> _shownPicture, _ownPicture;
    float _shrunk = 0; // from 0 to 1
    Vector3 _fullScale, _shownScale;
};

class Button : public Control {
public:
    void Describe(Fields& fields) override;
    std::vector<Binding> Click; // operations bound in the template
    Handlers<> Clicked;
    void Press(); // as if clicked, also when it is not interactable
    bool TakesClicks() const override { return true; }
    void OnPointerClick(const PointerEvent&) override;
};
}
