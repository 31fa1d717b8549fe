#pragma once
#include "engine/render/font.h"
#include "engine/render/renderer.h"

namespace engine {

// Text in the world or, on an object with a UIRect, in the interface.
class Label : public Renderer {
public:
    void Describe(Fields& fields) override;
    const std::string& Text() const { return _text; }
    void SetText(std::string text);
    const TextStyle& Style() const { return _style; }
    void SetStyle(TextStyle style);
    void SetFont(std::shared_ptr<Font> font);
    void SetSize(float size);

    Vector2 PreferredSize() const;                       // of the present text
    Vector2 PreferredSize(std::string_view trial) const; // of any other
    const TextLayout& Layout() const;                    // final after the layout phase
    int Lines() const { return Layout().Lines(); }

    // Looks. Each effect sees six vertices per character, line feeds included.
    Color ShadowColor{0, 0, 0, 0};
    Vector2 ShadowOffset{0, -2};
    Color OutlineColor{0, 0, 0, 0};
    float OutlineWidth = 0;
    Color GradientBottom{0, 0, 0, 0}; // transparent: no gradient; the tint is its top

    Bounds WorldBounds() const override;
    void Paint(Painter& painter) override;

private:
    std::string _text;
    TextStyle _style;
    mutable TextLayout _layout;
    mutable Vector2 _laidOutFor{-1, -1};
};

// Changes a label's vertices before they are drawn: waves, curves, own gradients. A component beside the label.
class TextEffect : public Component {
public:
    virtual void Change(std::vector<struct Vertex>& vertices) = 0; // six per character
};
}
