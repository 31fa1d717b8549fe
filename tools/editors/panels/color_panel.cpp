/*
 * Shows and takes the weights of the colours with which a board begins. Each field finds its
 * colour through the name of its object, and ColorsOfBoard decides where the weights come from.
 * ColorPanel writes only weights that differ from those.
 */
#include "tools/editors/panels/color_panel.h"
#include "board/rules/areas/spawners.h"
#include "board/rules/board_model.h"
#include "tools/editors/level/level_editing.h"

static const Register<ColorPanel> colorPanel("ColorPanel");

// ---------------------------------------------------------------------- The fields

void ColorFieldsPanel::Describe(Fields& fields) {
    EditorPanel::Describe(fields);
    ENGINE_FIELDS(ColorInput);
}

// The board's own ratio comes first, then the entry "0" of its map, then the default. The result
// may be shared with the board, so whoever changes it needs a copy.
std::shared_ptr<ColorRatio> ColorFieldsPanel::ColorsOfBoard() {
    auto& spawners = Editing->Board().Spawners;
    if (spawners.InitialColorRatio) return spawners.InitialColorRatio;
    auto* start = spawners.ColorRatioMap ? spawners.ColorRatioMap->Find("0") : nullptr;
    return start ? *start : LevelDefinition::DefaultColorRatios();
}

static std::optional<BlockColors> ColorOf(const Ref<engine::TextField>& field) {
    return field ? engine::EnumOf<BlockColors>(field->Object().Name()) : std::nullopt;
}

void ColorFieldsPanel::ShowColors(const ColorRatio& weights) {
    // A copy, because looking up a colour that has no weight may add it.
    auto shown = weights;
    for (auto& field : ColorInput)
        if (auto color = ColorOf(field)) Show(field, shown[*color]);
}

bool ColorFieldsPanel::TakeColors(ColorRatio& weights) const {
    auto isOff = [this](BlockColors color) {
        return std::ranges::any_of(ColorInput,
                                   [&](auto& field) { return ColorOf(field) == color && !field->Object().Active(); });
    };
    // Colours without a field are kept. With red 1, blue 2 and green 3, blue's field off, red
    // edited to 5 and no field for green, the result is red 5 and green 3.
    ColorRatio taken;
    for (auto& [color, weight] : weights)
        if (!isOff(color)) taken[color] = weight;
    bool isRead = true;
    for (auto& field : ColorInput) {
        auto color = ColorOf(field);
        if (color && field->Object().Active() && IsEdited(field)) isRead &= Take(field, taken[*color]);
    }
    if (isRead) weights = taken;
    return isRead;
}

// ---------------------------------------------------------------------- Of the board

void ColorPanel::Describe(Fields& fields) {
    ColorFieldsPanel::Describe(fields);
    fields("OnShow", &ColorPanel::OnShow);
}

void ColorPanel::OnShow() {
    Object().SetSiblingIndex(INT32_MAX);
    InitWithData();
}

void ColorPanel::Write() {
    auto weights = *ColorsOfBoard(), before = weights;
    // A level that names no colours stays without until somebody chooses some.
    if (!TakeColors(weights) || weights == before) return;
    // Makes a new ratio instead of changing the old one, which may belong to the map or be the
    // default.
    Editing->Board().Spawners.InitialColorRatio = std::make_shared<ColorRatio>(weights);
    Log::Debug(this, "Board Initial Color Ratio SAVED!");
}
