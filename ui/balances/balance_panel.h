#pragma once
#include "engine/render/text/label.h"
#include "engine/ui/ui_rect.h"

// The room that a counter needs: 60 units for two digits, and 10 more for each beyond the first of a longer number.
inline float WidthOfBalance(const engine::Label& text) {
    constexpr float start = 60, spacing = 10;
    std::size_t length = text.Text().size();
    return length <= 2 ? start : start + spacing * float(length - 1);
}

inline void SetPanelWidth(const engine::Ref<engine::UIRect>& panel, const engine::Ref<engine::Label>& text) {
    panel->SetSize({WidthOfBalance(*text), panel->Size().y});
}
