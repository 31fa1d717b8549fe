#pragma once
#include "core/engine.h"
#include "engine/render/text/label.h"

// What a text can carry beside its label.

// Shrinks the text until it fits its box, and keeps it fitted. A text that is typed gets its size once, as a whole. One
// that wraps and may run over its box stays as it is.
class BestFit : public Component {
public:
    void Describe(Fields& fields) override;
    void OnEnabled() override;

private:
    // The largest size. 0 is the one that the text has.
    float _desiredFontSize = 0;
};

// More room between letters, in hundredths of the text's size.
class TextSpacing : public Component {
public:
    void Describe(Fields& fields) override;
    void OnEnabled() override { Apply(m_spacing); }
    void OnDisabled() override { Apply(0); }
    float Spacing() const { return m_spacing; }
    void SetSpacing(float spacing);
    Ref<engine::Label> TextElement;

private:
    void Apply(float spacing);
    float m_spacing = 0;
};

// A thick outline in eight directions. The corners of each letter may be tinted, which looks like a glint.
class ThickOutline : public engine::TextEffect {
public:
    void Describe(Fields& fields) override;
    void Change(std::vector<engine::Vertex>& vertices) override;
    engine::Color effectColor{0, 0, 0, 0.5f};
    bool useGraphicAlpha = true;
    float m_size = 3;

    // The corner in the middle of the glint, from 0 to 5, and how many neighbours on each side shine as well.
    bool glintEffect = false;
    int glintVertex = 0, glintWidth = 0;
    engine::Color glintColor;

private:
    void Tint(std::vector<engine::Vertex>& vertices) const;
};

// Colours the whole text from its top to its foot, over all of its lines.
class TextGradient : public engine::TextEffect {
public:
    void Describe(Fields& fields) override;
    void Change(std::vector<engine::Vertex>& vertices) override;
    void SetColors(engine::Color top, engine::Color bottom);
    engine::Color topColor{1, 1, 1, 1}, bottomColor{0, 0, 0, 1};
};
