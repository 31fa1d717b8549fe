#pragma once
#include "engine/base/handlers.h"
#include "engine/scene/binding.h"
#include "engine/ui/image.h"
#include "engine/ui/pointer.h"

namespace engine {

ENGINE_ENUM(PressLook, None, Tint, Pictures)

// Base of what can be pressed and switched off.
class Control : public Component, public PointerListener {
public:
    void Describe(Fields& fields) override;

    // True when the control itself and every CanvasGroup above it are interactable.
    bool Interactable() const;

    // Switches the control itself on or off, which shows. What only a group above it makes deaf looks as before.
    void SetInteractable(bool interactable);
    PressLook Look = PressLook::Tint;

    // The renderer whose look shows the state. None takes the one on its object.
    Ref<Renderer> Target;

    // These are multiplied by the target's own tint.
    Color NormalTint, PressedTint{0.85f, 0.85f, 0.85f, 1}, DisabledTint{0.8f, 0.77f, 0.72f, 1};

    // Shown instead of the target's own picture.
    std::shared_ptr<Picture> PressedPicture, DisabledPicture;

    // The text on it, which is paler on a DisabledPicture of its own.
    Ref<Renderer> Caption;

    void OnPointerDown(const PointerEvent&) override;
    void OnPointerUp(const PointerEvent&) override;
    void OnPointerEnter(const PointerEvent&) override;
    void OnPointerLeave(const PointerEvent&) override;
    bool TakesSelection() const override { return Interactable(); }
    void OnLateUpdate() override;
    void OnDisabled() override;

protected:
    // Runs in every frame, after the updates.
    virtual void UpdateLook();

    // Where the pointer is, in the rectangle's own units.
    std::optional<Vector2> PointIn(const Ref<UIRect>& rect, const PointerEvent& event) const;

    bool _interactable = true, _pressed = false, _over = false;

    // The tint of a part: as the control showed it last, and the part's own, without that of the control's state.
    struct Tinted {
        Color shown, own;
        void Show(const Ref<Renderer>& part, Color tint);
    };

    virtual void ShowTint(Color tint);

private:
    enum class State : std::uint8_t { Unknown, Normal, Pressed, Disabled };
    void ShowPicture(const std::shared_ptr<Picture>& picture);
    State _state = State::Unknown;
    Tinted _tinted, _tintedCaption;
    std::shared_ptr<Picture> _shownPicture, _ownPicture;
};

class Button : public Control {
public:
    void Describe(Fields& fields) override;

    // Operations that the template binds.
    std::vector<Binding> Click;

    Handlers<> Clicked;

    // Acts as if clicked, also when it is not interactable.
    void Press();

    bool TakesClicks() const override { return true; }
    void OnPointerClick(const PointerEvent&) override;
};
}
