/*
 * Changes how a text looks, either through its label's style or through its vertices. BestFit and
 * TextSpacing write into the style when they are enabled. ThickOutline and TextGradient are handed
 * the vertices and change them in place: the outline makes the list nine times as long, the
 * gradient only recolours it.
 */
#include "ui/widgets/text_components.h"
#include "engine/render/painter.h"
#include "ui/typing_text.h"

static const Register<BestFit> bestFit("BestFit");
static const Register<TextSpacing> textSpacing("TextSpacing");
static const Register<ThickOutline> thickOutline("ThickOutline");
static const Register<TextGradient> textGradient("TextGradient");

// ---------------------------------------------------------------------- Size and spacing

void BestFit::Describe(Fields& fields) { fields("DesiredFontSize", _desiredFontSize); }

void BestFit::OnEnabled() {
    auto label = Object().Find<engine::Label>();
    if (!label) return;
    auto& style = label->Style();
    bool mayRunOver = style.wrap && !style.cut;
    if (mayRunOver) return;
    // Kept from the first enabling on. For typed text the style's size is overwritten below with
    // the fitted one, which a second reading would take for the limit.
    if (_desiredFontSize <= 0) _desiredFontSize = style.size;
    // This and fitFrom must be set before Layout() is asked below, as the size it finds depends on
    // them.
    style.size = _desiredFontSize;
    style.fitFrom = 1;
    if (!Object().Find<AutoTypingText>()) return;
    // What is typed letter by letter would begin large and shrink.
    style.size = label->Layout().fontSize;
    style.fitFrom = 0;
}

void TextSpacing::Describe(Fields& fields) {
    ENGINE_FIELDS(TextElement);
    fields("Spacing", m_spacing);
}
void TextSpacing::SetSpacing(float spacing) {
    // The new value is stored in any case. While disabled it isn't applied, as OnEnabled does that
    // later.
    if (std::exchange(m_spacing, spacing) != spacing && ActiveAndEnabled()) Apply(spacing);
}
void TextSpacing::Apply(float spacing) {
    // A spacing of 10 at size 40 gives 4.
    if (TextElement) TextElement->Style().letterSpacing = spacing * TextElement->Style().size / 100;
}

// ---------------------------------------------------------------------- Outline

void ThickOutline::Describe(Fields& fields) {
    ENGINE_FIELDS(effectColor, useGraphicAlpha, m_size, glintEffect, glintVertex, glintWidth, glintColor);
}

void ThickOutline::Change(std::vector<engine::Vertex>& vertices) {
    if (glintEffect) Tint(vertices);
    const float s = m_size;
    // The straight ways are longer so that the outline is nearly round: with a size of 3 they
    // reach 4.5, the diagonal ones about 4.24.
    const Vector3 ways[] = {{s, s},        {s, -s},       {-s, s},        {-s, -s},
                            {0, 1.5f * s}, {1.5f * s, 0}, {-1.5f * s, 0}, {0, -1.5f * s}};
    std::size_t count = vertices.size();
    vertices.resize(count * (std::size(ways) + 1));
    // The text itself is drawn last.
    std::copy_n(vertices.begin(), count, vertices.end() - std::ptrdiff_t(count));
    for (std::size_t i = 0; i < std::size(ways); i++)
        for (std::size_t j = 0; j < count; j++) {
            // Read from the last block, because the first one is overwritten while i is 0.
            auto vertex = vertices[vertices.size() - count + j];
            // The top byte of a packed colour is its alpha: 128 with an effect alpha of 0.5 gives
            // about 0.25.
            float alpha = useGraphicAlpha ? effectColor.a * float(vertex.color >> 24) / 255 : effectColor.a;
            vertex.position = vertex.position + ways[i];
            vertex.color = engine::Packed(effectColor.WithAlpha(alpha));
            vertices[i * count + j] = vertex;
        }
}

void ThickOutline::Tint(std::vector<engine::Vertex>& vertices) const {
    constexpr int corners = 6;
    auto color = engine::Packed(glintColor);
    for (int corner = 0; corner < corners; corner++) {
        int away = std::abs(corner - glintVertex) % corners;
        // The corners form a ring. With glintVertex 0, corner 5 is 5 away one way and 1 the other,
        // so a width of 1 includes it.
        if (std::min(away, corners - away) > glintWidth) continue;
        for (auto i = std::size_t(corner); i < vertices.size(); i += corners) vertices[i].color = color;
    }
}

// ---------------------------------------------------------------------- Gradient

void TextGradient::Describe(Fields& fields) { ENGINE_FIELDS(topColor, bottomColor); }
void TextGradient::SetColors(engine::Color top, engine::Color bottom) {
    topColor = top;
    bottomColor = bottom;
}

void TextGradient::Change(std::vector<engine::Vertex>& vertices) {
    if (vertices.empty()) return;
    auto height = [](const engine::Vertex& vertex) { return vertex.position.y; };
    auto [lowest, highest] = std::ranges::minmax_element(vertices, {}, height);
    float foot = height(*lowest), whole = height(*highest) - foot;
    // A text without height would divide by zero below.
    if (whole <= 0) return;
    for (auto& vertex : vertices)
        vertex.color = engine::Packed(Lerp(bottomColor, topColor, (height(vertex) - foot) / whole));
}
