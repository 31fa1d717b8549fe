#pragma once
#include "engine/render/renderer.h"
#include "engine/render/text/font.h"

namespace engine {

// Text in the world or, on an object with a UIRect, in the interface. Its colour is the tint; tags replace it, but not
// its alpha. Lengths are design pixels: units of the interface, hundredths of a unit in the world.
class Label : public Renderer {
public:
    void Describe(Fields& fields) override;
    const std::string& Text() const { return _text; }
    void SetText(std::string text) { _text = std::move(text); }
    const TextStyle& Style() const { return _style; }

    // Each part may be changed at any time.
    TextStyle& Style() { return _style; }

    void SetFont(std::shared_ptr<Font> font) { _style.font = std::move(font); }
    void SetSize(float size) { _style.size = size; }

    // In the world, its width and height around the object, where 0 is no limit. In the interface the UIRect counts.
    Vector2 Box;

    // As wide as it is without wrapping, and as high as it is at the present width. For other widths see
    // engine::PreferredSize.
    Vector2 PreferredSize() const { return PreferredSize(_text); }

    // The same for any other text.
    Vector2 PreferredSize(std::string_view trial) const;

    // Final only after the layout phase.
    const TextLayout& Layout() const;

    int Lines() const { return Layout().Lines(); }

    // The box that the layout counts from, around the object.
    Rect TextBox() const;

    Color ShadowColor{0, 0, 0, 0};
    Vector2 ShadowOffset{0, -2};
    Color OutlineColor{0, 0, 0, 0};
    float OutlineWidth = 0;

    // The gradient runs from the tint at the top to this colour. Transparent means no gradient.
    Color GradientBottom{0, 0, 0, 0};

    Bounds WorldBounds() const override;
    void Paint(Painter& painter) override;

private:
    friend class LabelPainter;
    std::string _text;
    TextStyle _style;
    mutable TextLayout _layout;

    // What the present layout was made for.
    struct LaidOut {
        std::string text;
        TextStyle style;
        Vector2 box{-1, -1};
    };

    mutable LaidOut _laidOut;

    // Where on the screen it was painted last.
    mutable Vector3 _paintedAt;
};

// Changes a label's vertices before they are drawn: waves, curves, own gradients. A component beside the label.
// There are six for each character, spaces and line feeds included: upper left, upper right, lower right, and that one
// again, lower left, upper left. They stand in design pixels around the object. Copies that lie below the letters are
// put before them.
class TextEffect : public Component {
public:
    virtual void Change(std::vector<struct Vertex>& vertices) = 0;
};
}
