/*
 * Shows a small plate of words beside the pointer once it has rested for a moment. OnUpdate
 * measures the rest and then asks TextAt, which looks at the elements of the interface first and
 * at the board only where there are none. Names of pieces go through WordsFor, which splits off
 * the colour and finds the kind in a table of prefixes. Show fills the plate, measures it and
 * keeps it within the canvas. The timer and the waiting flag make sure that the text is looked up
 * once per rest.
 */
#include "tools/editors/panels/piece_tip.h"
#include "board/model/tile_model.h"
#include "engine/input/input.h"
#include "engine/render/text/label.h"
#include "engine/ui/canvas.h"
#include "engine/ui/controls.h"
#include "engine/ui/layout.h"
#include "tools/editors/level/editor_util.h"
#include "tools/editors/level/level_editor_controller.h"
#include "tools/editors/panels/block_values.h"

static const Register<PieceTip> pieceTip("PieceTip");

void PieceTip::Describe(Fields& fields) { ENGINE_FIELDS(Editor, Plate, Text); }

// ---------------------------------------------------------------------- Words

namespace {
struct Words {
    std::string_view name, words;
};

// Matched as the beginning of a name without its colour. The order is free, since KindOf takes the
// longest match, and a name that fits no entry is shown as it is.
constexpr Words kinds[] = {
    {"row_breaker", "clears its row"},
    {"column_breaker", "clears its column"},
    {"x_breaker", "clears both diagonals"},
    {"bomb_breaker", "bomb"},
    {"rocket", "winged rocket"},
    {"rainbow", "prism: clears a colour"},
    {"shoe", "shoe"},
    {"mystery_box", "gift with a time limit"},
    {"wildbox", "chest with a piece inside"},
    {"mini_amulet", "small amulet"},
    {"large_amulet", "large amulet"},
    {"stationary_color_block", "panel for one colour"},
    {"plus2", "piece with two more moves"},
    {"coin", "piece with a coin"},
    {"meter", "piece with a paw"},
    {"stun", "piece with a zz"},
    {"bahbah", "piece with yarn"},
    {"random", "same colour as all with this number"},
    {"drop_2", "hedgehog that wants down"},
    {"drop_3", "kitten that wants down"},
    {"drop", "bunny that wants down"},
    {"rocks", "moss"},
    {"flower_showing", "flower under moss"},
    {"box", "crate"},
    {"waffle", "mat"},
    {"magic_hat", "birdhouse"},
    {"statue", "stones"},
    {"flan", "coconut"},
    {"cage", "cage"},
    {"fruit_basket", "basket of fruit"},
    {"grass", "grass"},
    {"hippospawner", "an animal emerges here"},
    {"hippo", "animal that emerges"},
    {"invisible_brick", "hole that nothing falls past"},
    {"empty_brick", "hole that pieces fall past"},
    {"no_shuffle", "is never shuffled"},
    {"no_replace", "is never replaced"},
    {"conveyor_belt", "brook that carries pieces"},
    {"conveyor_blocker", "dam on a brook"},
    {"ice_cage", "cage of ice"},
    {"ice", "ice under a piece"},
    {"popsicle", "toy in the ice"},
    {"moving_cage", "cage with wings"},
    {"vine", "vine that spreads over mats"},
    {"cocoon", "snow"},
    {"spreadable", "snow"},
    {"web_builder", "cloud that leaves snow"},
    {"obstacle_builder", "cloud that leaves snow"},
    {"adjacent_builder", "cloud that snows around itself"},
    {"zoomcloud", "cloud that dashes along a line"},
    {"spider", "snail asleep on a piece"},
    {"obstacle_carrier", "snail asleep on a piece"},
    {"metal_rock", "boulder"},
    {"mobile_metal_rock", "iron ball"},
    {"generator", "wishing well"},
    {"covercannon", "cannon that covers a line with ice"},
    {"colored_pie", "pie that wants all colours"},
    {"block_hider", "basket with a piece inside"},
    {"gateway", "arch that gives pieces"},
    {"waypoint", "way of a cloud"},
    {"gold_showing", "egg"},
    {"companion", "tortoise"},
    {"rival", "hare"},
};

// A part counts only when it ends where the name ends or at an underscore: "box" fits "box" and
// "box_3", but not "boxer".
bool BeginsWith(std::string_view name, std::string_view part) {
    return name.starts_with(part) && (name.size() == part.size() || name[part.size()] == '_');
}
}

// Takes the colour off a name, and answers it. Empty for a name without one.
static std::string_view TakeColor(std::string_view& name) {
    for (std::string_view each : {"any", "red", "orange", "yellow", "green", "blue", "purple"})
        if (BeginsWith(name, each)) {
            // Takes the underscore along, so "red_flan_2" leaves "flan_2". A bare "red" has none,
            // and removing more than the view holds is undefined, hence the min.
            name.remove_prefix(std::min(each.size() + 1, name.size()));
            return each;
        }
    return {};
}

std::string PieceTip::KindOf(std::string_view name) {
    auto color = TakeColor(name);
    // Only a colour was there, as in "red". A name that was empty from the start has no colour and
    // goes on to find nothing.
    if (name.empty() && !color.empty()) return "piece";
    // The longest one knows best: "drop_2" is no "drop".
    const Words* known = nullptr;
    // "ice_cage_2" fits both "ice" and "ice_cage", and the longer one wins.
    for (auto& each : kinds)
        if (BeginsWith(name, each.name) && (!known || each.name.size() > known->name.size())) known = &each;
    return known ? std::string(known->words) : "";
}

// "red_flan_2" becomes "coconut, red (red_flan_2)", and "any_box" becomes "crate, of any colour
// (any_box)". Without known words the name comes back alone, with no brackets.
std::string PieceTip::WordsFor(std::string_view name) {
    auto words = KindOf(name);
    if (words.empty()) return std::string(name);
    auto kind = name;
    auto color = TakeColor(kind);
    if (!color.empty()) words += color == "any" ? ", of any colour" : ", " + std::string(color);
    return words + " (" + std::string(name) + ")";
}

std::string PieceTip::TextFor(const TileModel& tile) {
    std::string text;
    // One line for each layer that holds something, in the order of the layers. LILY_LAYER is
    // passed over, and an empty cell gives an empty text, which keeps the plate hidden.
    for (int layer = 0; layer < TileModel::LAYERS; layer++)
        if (auto* block = layer == TileModel::LILY_LAYER ? nullptr : tile.GetBlockFromLayer(layer))
            text += (text.empty() ? "" : "\n") + WordsFor(BlockValueListPanel::appendProperty(*block));
    return text;
}

// ---------------------------------------------------------------------- Where the pointer rests

std::string PieceTip::TextAt(Vector2 screenPoint) const {
    auto elements = engine::Pointer->ElementsAt(screenPoint);
    if (!elements.empty()) {
        // The picture may be a child of the piece's object, so the search goes upwards and starts
        // with the element itself. An element without a named piece ends in no text, because it
        // covers the board behind it.
        auto piece = elements[0]->FindAbove<ShownPiece>(Self::Include);
        return piece && !piece->Name.empty() ? WordsFor(piece->Name) : "";
    }
    auto* tile = Editor ? Editor->Display().CellAt(screenPoint) : nullptr;
    return tile ? TextFor(*tile) : "";
}

void PieceTip::OnUpdate() {
    constexpr float soon = 0.4f;
    auto& input = *engine::Input;
    // Movement, anything held or a turn of the wheel hides the plate and starts the rest anew.
    if (input.MouseDelta() != Vector2() || !input.Held().empty() || input.MouseWheel() != 0) {
        // While something is held nothing waits. After letting go, the pointer must move or the
        // wheel turn before a tip can come, so a click doesn't bring the same tip back.
        _isWaiting = input.Held().empty();
        _rest = 0;
        if (Plate) Plate->Object().SetActive(false);
        return;
    }
    // Unscaled time, so the delay doesn't depend on how fast the game runs.
    _rest += engine::Time->UnscaledFrameTime();
    if (!_isWaiting || _rest < soon) return;
    // Cleared before the lookup, so a place without text isn't asked again in every frame. The
    // plate stays up until the next movement.
    _isWaiting = false;
    auto text = TextAt(input.MousePosition());
    if (!text.empty()) Show(text, input.MousePosition());
}

// Below the pointer, but never beyond the edge of the screen.
void PieceTip::Show(const std::string& text, Vector2 screenPoint) {
    constexpr Vector2 aside(14, -16);
    auto canvas = Object().FindAbove<engine::Canvas>();
    auto rect = Plate ? Plate->Object().Find<engine::UIRect>() : nullptr;
    if (!canvas || !rect || !Text) return;
    Text->SetText(text);
    Object().SetSiblingIndex(INT32_MAX);
    Plate->Object().SetActive(true);
    // The size read below has to be that of the new text, so the layout runs first, on a plate
    // that is already active.
    Plate->LayOut();
    auto room = canvas->Object().Find<engine::UIRect>()->Size(), size = rect->Size();
    // From screen pixels to units of the canvas: at a scale factor of 2, x = 800 becomes 400, and
    // 414 with the distance to the pointer.
    auto place = screenPoint / canvas->ScaleFactor() + aside;
    // The plate reaches right and down from this point. In a canvas 960 wide, a plate of 200
    // starts at 760 at the latest, and y is never less than its height, so its lower edge stays at
    // 0 or above.
    rect->SetPosition({std::min(place.x, room.x - size.x), std::max(place.y, size.y)});
}
