/*
 * Turns pointer events into the look of a control and, for a button, into clicks. The events only
 * set flags; UpdateLook reads them late in the frame, works out one state and touches the target
 * only when that state has changed. The target's own tint and picture are remembered beside those
 * shown, so that they can be brought back.
 */
#include "engine/ui/control.h"
#include "engine/scene/frame.h"
#include "engine/scene/world.h"
#include "engine/ui/canvas.h"

namespace engine {

static const Register<Button> button("Button");

void Control::Describe(Fields& fields) {
    fields("Interactable", _interactable);
    ENGINE_FIELDS(Look, Target, NormalTint, PressedTint, DisabledTint, PressedPicture, DisabledPicture, Caption);
    fields("SetInteractable", &Control::SetInteractable);
}

bool Control::Interactable() const {
    if (!_interactable) return false;
    // The nearest group is asked first. One that ignores its parents ends the climb, but only
    // after its own flag has counted.
    for (const SceneObject* object = &Object(); object; object = object->Parent().Get()) {
        auto group = object->Find<CanvasGroup>();
        if (!group || !group->Enabled()) continue;
        if (!group->Interactable) return false;
        if (group->IgnoreParents) return true;
    }
    return true;
}

void Control::SetInteractable(bool interactable) {
    _interactable = interactable;
    if (!interactable && Pointer->Selected() == Object()) Pointer->Select(nullptr);
}

// Sets _over as well, so a press shows without an enter event before it. Leaving clears only
// _over: a finger that slides off and back shows the press again.
void Control::OnPointerDown(const PointerEvent&) { _pressed = _over = true; }
void Control::OnPointerUp(const PointerEvent&) { _pressed = false; }
void Control::OnPointerEnter(const PointerEvent&) { _over = true; }
void Control::OnPointerLeave(const PointerEvent&) { _over = false; }

std::optional<Vector2> Control::PointIn(const Ref<UIRect>& rect, const PointerEvent& event) const {
    if (!rect) return {};
    auto canvas = rect->GetCanvas();
    return rect->PointAt(event.position, canvas ? canvas->SeenBy() : nullptr);
}

// ---- Its look

void Control::OnLateUpdate() { UpdateLook(); }

// What a press has brought into view starts in the next frame, but shows in this one already whether it can be pressed.
static const FrameStep newLooks(Phase::LateUpdate, 150, [] {
    // Goes by index and reads the size anew each time, so the list may grow meanwhile.
    for (std::size_t i = 0; i < Scene->starting.size(); i++)
        if (auto* control = dynamic_cast<Control*>(Scene->starting[i]); control && control->ActiveAndEnabled())
            control->OnLateUpdate();
});

void Control::OnDisabled() {
    _pressed = _over = false;
    Pointer->LetGo(&Object());
}

void Control::UpdateLook() {
    State state = _pressed && _over ? State::Pressed : State::Normal;
    // Only the control's own flag leads to the disabled look. Under a deaf group even a pressed
    // control falls back to normal.
    if (!Interactable()) state = _interactable ? State::Normal : State::Disabled;
    // _state starts as Unknown, so the first call always sets the look.
    if (std::exchange(_state, state) == state) return;
    bool isPressed = state == State::Pressed, isDisabled = state == State::Disabled;
    if (Look == PressLook::Tint) {
        Color tint = isDisabled ? DisabledTint : NormalTint;
        ShowTint(isPressed ? PressedTint : tint);
    }
    if (Look == PressLook::Pictures) {
        auto picture = isDisabled ? DisabledPicture : nullptr;
        ShowPicture(isPressed ? PressedPicture : picture);
        // Must follow ShowPicture, which brings _ownPicture up to date for this comparison.
        _tintedCaption.Show(Caption, {1, 1, 1, picture && picture != _ownPicture ? 0.5f : 1});
    }
}

// The game may tint the part, too, or fade it: whatever is no longer as it was set here is the part's own from now on.
void Control::Tinted::Show(const Ref<Renderer>& part, Color tint) {
    if (!part) return;
    Color now = part->Tint();
    // With an own value of 1, a press at 0.85 shows 0.85, and the release finds 0.85 unchanged and
    // shows 1 again. Had the game set 0.5 in between, 0.5 would be the new own value. Each channel
    // is judged alone, so fading the alpha leaves the colors as they were.
    auto change = [](float now, float& shown, float& own, float by) {
        if (now != shown) own = now;
        shown = own * by;
    };
    change(now.r, shown.r, own.r, tint.r);
    change(now.g, shown.g, own.g, tint.g);
    change(now.b, shown.b, own.b, tint.b);
    change(now.a, shown.a, own.a, tint.a);
    part->SetTint(shown);
}
void Control::ShowTint(Color tint) { _tinted.Show(Target ? Target : Object().Find<Renderer>(), tint); }

void Control::ShowPicture(const std::shared_ptr<Picture>& picture) {
    auto* image = dynamic_cast<Image*>(Target ? Target.Get() : Object().Find<Image>().Get());
    if (!image) return;
    // A picture other than the one shown last was set from outside and becomes the own one, to
    // which a null picture leads back.
    if (image->GetPicture() != _shownPicture) _ownPicture = image->GetPicture();
    _shownPicture = picture ? picture : _ownPicture;
    image->SetPicture(_shownPicture);
}

// ---- Button

void Button::Describe(Fields& fields) {
    Control::Describe(fields);
    ENGINE_FIELDS(Click);
    fields("Press", &Button::Press);
}

void Button::Press() {
    Raise(Click);
    Clicked.Invoke();
}
void Button::OnPointerClick(const PointerEvent&) {
    if (Interactable()) Press();
}
}
