#pragma once
#include "engine/base/handlers.h"
#include "engine/scene/template.h"
#include "engine/ui/image.h"
#include "engine/ui/pointer.h"

// Controls. Setting one from code raises its change event at once, but only when the value really changes; the Silently forms raise nothing.

namespace engine {

class Label;
class ScrollView;

ENGINE_ENUM(PressLook, None, Tint, Pictures, Shrink)

// Base of what can be pressed and switched off.
class Control : public Component, public PointerListener {
public:
    void Describe(Fields& fields) override;
    bool Interactable() const; // itself and every CanvasGroup above it
    void SetInteractable(bool interactable);
    PressLook Look = PressLook::Tint;
    Ref<Renderer> Target; // what changes its look; none: the one on its object
    Color NormalTint, PressedTint{0.85f, 0.85f, 0.85f, 1}, DisabledTint{0.75f, 0.75f, 0.75f, 0.6f};
    std::shared_ptr<Picture> PressedPicture, DisabledPicture;

    void OnPointerDown(const PointerEvent&) override;
    void OnPointerUp(const PointerEvent&) override;
    void OnPointerEnter(const PointerEvent&) override;
    void OnPointerLeave(const PointerEvent&) override;

protected:
    virtual void UpdateLook();
    bool _interactable = true, _pressed = false, _over = false;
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

class Toggle : public Control {
public:
    void Describe(Fields& fields) override;
    bool On() const { return _on; }
    void Set(bool on);
    void SetSilently(bool on);
    Ref<SceneObject> Mark; // shown while it is on
    Ref<class ToggleGroup> Group;
    std::vector<Binding> Change;
    Handlers<bool> Changed;
    bool TakesClicks() const override { return true; }
    void OnPointerClick(const PointerEvent&) override;
    void OnEnabled() override;

private:
    bool _on = false;
};

class ToggleGroup : public Component { // of its toggles one is on
public:
    void Describe(Fields& fields) override;
    bool AllowNone = false;
    Ref<Toggle> Active() const;
};

class Slider : public Control {
public:
    void Describe(Fields& fields) override;
    float Min = 0, Max = 1;
    bool WholeNumbers = false;
    Ref<UIRect> Handle, Fill;
    float Value() const { return _value; }
    void Set(float value);
    void SetSilently(float value);
    std::vector<Binding> Change;
    Handlers<float> Changed;
    bool TakesDrags() const override { return true; }
    void OnPointerDown(const PointerEvent&) override;
    void OnDrag(const PointerEvent&) override;

private:
    float _value = 0;
};

class ScrollView : public Component, public PointerListener {
public:
    void Describe(Fields& fields) override;
    Ref<UIRect> Content, View;
    bool Horizontal = false, Vertical = true, Inertia = true, Elastic = true;
    float Deceleration = 0.135f, ScrollSpeed = 40;
    Vector2 Position() const;           // shares: 1 is the top or the right end, 0 the bottom or the left
    void SetPosition(Vector2 position); // moves the content at once
    void SetVerticalPosition(float position) { SetPosition({Position().x, position}); }
    void SetHorizontalPosition(float position) { SetPosition({position, Position().y}); }
    Vector2 Velocity;
    std::vector<Binding> Change;
    Handlers<Vector2> Changed;
    Handlers<> DragBegan, DragEnded;
    bool TakesDrags() const override { return true; }
    void OnDragBegin(const PointerEvent&) override;
    void OnDrag(const PointerEvent&) override;
    void OnDragEnd(const PointerEvent&) override;
    void OnScroll(const PointerEvent&, float) override;
    void OnLateUpdate() override;

private:
    bool _dragging = false;
    Vector2 _reported{-1, -1};
};

ENGINE_ENUM(TextInput, Text, WholeNumber, Decimal)

class TextField : public Control {
public:
    void Describe(Fields& fields) override;
    Ref<Label> Shown, Placeholder;
    TextInput Accepts = TextInput::Text;
    int MaxCharacters = 0;
    bool ManyLines = false;
    const std::string& Text() const { return _text; }
    void Set(std::string text);
    void SetSilently(std::string text);
    bool Focused() const { return _focused; }
    void Focus();
    void Unfocus();                      // ends the editing
    int Caret() const { return _caret; } // in characters
    void SetCaret(int position);
    std::vector<Binding> Change, End;
    Handlers<std::string> Changed, Ended, Selected;
    bool TakesClicks() const override { return true; }
    void OnPointerClick(const PointerEvent&) override;
    void OnSelected() override;
    void OnDeselected() override;
    void OnUpdate() override;

private:
    std::string _text;
    bool _focused = false;
    int _caret = 0;
};

class DropDown : public Control {
public:
    void Describe(Fields& fields) override;
    std::vector<std::string> Options;
    Ref<Label> Caption;
    Ref<SceneObject> List;         // the hidden list that opens
    Ref<SceneObject> ItemTemplate; // a Toggle with a Label below, one copy for each option
    int Index() const { return _index; }
    void Set(int index); // kept in range
    void SetSilently(int index);
    void SetOptions(std::vector<std::string> options);
    void Open();
    void Close();
    bool IsOpen() const;
    std::vector<Binding> Change;
    Handlers<int> Changed;
    bool TakesClicks() const override { return true; }
    void OnPointerClick(const PointerEvent&) override;

private:
    void Pick(int index);
    int _index = 0;
};
}
