#pragma once
#include "core/engine.h"
#include "engine/ui/pointer.h"

namespace engine {
class Control;
class Label;
}

// The words on a button that chooses something: "Select" while it can be pressed, "Selected" once it can't. They go down
// with the button. Whoever switches the button on or off calls Refresh.
class ButtonTextPressed : public Component, public engine::PointerListener {
public:
    void Describe(Fields& fields) override;
    void OnStart() override;
    void Refresh();
    void SetText(const std::string& text);

    void OnSelected() override;
    void OnPointerLeave(const engine::PointerEvent&) override;

    // Where the words go, and how large the button is while it is free and while it is pressed.
    Vector3 DownOffset{0, -1.5f, 0}, UpScale{0.7f, 0.7f, 0.7f}, DownScale{0.65f, 0.65f, 0.65f};

    Color DownColor{0.14f, 0.29f, 0.54f, 1}, DownShadowColor{0.5f, 0.5f, 0.5f, 1};
    Vector2 DownShadowOffset{0, 1};

private:
    // How the words look apart from their text.
    struct Look {
        Vector3 place;
        Color color, shadow;
        Vector2 shadowOffset;
    };
    void Show(const char* term, const Look& look);
    void ShowFree();
    void GrowBack();

    Ref<engine::Label> _text;
    Ref<engine::Control> _button;
    Look _original;
    Vector3 _originalScale{1, 1, 1};
};
