/*
 * Builds the engine objects of a popup from its parsed document. InstantiateRoot makes the area
 * and the container in it; InstantiateAsset puts one object per element into such a container,
 * with a picture, a button or a text, and a TimerModule on texts that count down. Buttons keep a
 * pointer to their element in the document, so the document has to outlive the objects. Bad
 * colours and locations throw while the popup is being built.
 */
#include "gs/crm/v3/elements_populator.h"
#include "engine/base/clock.h"
#include "engine/render/text/label.h"
#include "engine/ui/image.h"
#include "engine/ui/pointer.h"
#include "gs/data/errors.h"
#include <charconv>

namespace gs::crm::v3::ui {

using namespace containers;
using engine::Vector2;

namespace {

// Shows its own picture while it is pressed or the pointer is over it.
class PopupButtonModule : public engine::Component, public engine::PointerListener {
public:
    // Borrowed from the document and read at each pointer event. InstantiateAsset sets it together
    // with Pressed right after adding the component; no event may arrive before that.
    const PopupButton* Shown = nullptr;
    ElementsPopulator::ButtonPressed Pressed;

private:
    bool TakesClicks() const override { return true; }
    void OnPointerEnter(const engine::PointerEvent&) override { Show(_isPressed, true); }
    void OnPointerLeave(const engine::PointerEvent&) override { Show(_isPressed, false); }
    void OnPointerDown(const engine::PointerEvent&) override { Show(true, _isOver); }
    void OnPointerUp(const engine::PointerEvent&) override { Show(false, _isOver); }
    void OnPointerClick(const engine::PointerEvent&) override { Pressed(*Shown); }
    // Each event changes one flag and passes the other on, and the picture follows from both. The
    // press is looked at last and so wins over hovering. A missing picture falls back: pressed and
    // hovered without a hitSprite shows overSprite, and without that imageSprite.
    void Show(bool isPressed, bool isOver) {
        _isPressed = isPressed;
        _isOver = isOver;
        auto picture = Shown->imageSprite;
        if (isOver && Shown->overSprite) picture = Shown->overSprite;
        if (isPressed && Shown->hitSprite) picture = Shown->hitSprite;
        Object().Find<engine::Image>()->SetPicture(picture);
    }
    bool _isPressed = false, _isOver = false;
};
const engine::Register<PopupButtonModule> button("gs.crm.v3.ui.PopupButtonModule");
const engine::Register<TimerModule> timer("gs.crm.v3.ui.TimerModule");

// Two digits for HH, one for H; texts in quotes stay. Days count from 1, as in a date.
std::string Formatted(const std::string& format, std::int64_t seconds) {
    std::string text;
    // Goes through the format by runs of the same letter. With 93784 seconds, "d HH:mm:ss" gives
    // "2 02:03:04": one full day plus 1, then 26 hours modulo 24, 1563 minutes modulo 60 and the 4
    // seconds left.
    for (std::size_t at = 0; at < format.size();) {
        char letter = format[at];
        std::size_t end = at;
        while (end < format.size() && format[end] == letter) end++;
        std::size_t count = end - at;
        if (letter == '\'') {
            // A quote without a partner takes the rest of the format as text: find gives npos, and
            // min brings that down to the size. Two quotes in a row add nothing.
            end = std::min(format.find('\'', at + 1), format.size());
            text += format.substr(at + 1, end - at - 1);
            at = end + 1;
            continue;
        }
        // Stays -1 for a letter that is no field, and the run is then copied as it stands, as with
        // the colon in "HH:mm". The seconds come from TimerModule, which keeps them at zero or
        // more, so no field gives a negative number.
        std::int64_t number = -1;
        if (letter == 'd') number = seconds / 86400 + 1;
        if (letter == 'H') number = seconds / 3600 % 24;
        if (letter == 'm') number = seconds / 60 % 60;
        if (letter == 's') number = seconds % 60;
        // A run of more than two letters still pads to two digits: 7 hours are "07" for HHH as
        // well.
        if (number < 0)
            text.append(count, letter);
        else
            text += (count > 1 && number < 10 ? "0" : "") + std::to_string(number);
        at = end;
    }
    return text;
}

// An element whose middle lies at a place below the upper left corner of its parent.
engine::Ref<engine::UIRect> RectOf(const PopupAsset& asset, engine::SceneObject& container) {
    auto rect = engine::NeedRect(*container.AddChild(asset.AssetName()));
    rect->SetAnchors({0, 1}, {0, 1});
    // The engine's y grows upward and the document's downward, so y 40 becomes -40, below the
    // upper edge.
    rect->SetPosition({float(asset.x), float(-asset.y)});
    rect->SetSize({float(asset.width), float(asset.height)});
    return rect;
}

void AddText(const PopupTextAsset& asset, engine::SceneObject& object) {
    auto label = object.Add<engine::Label>();
    auto& style = label->Style();
    style.font = asset.font.font;
    style.size = float(asset.font.size);
    // A word other than "center" and "left" puts the text on the right.
    style.align = asset.align == "center" ? engine::TextAlign::Center
                  : asset.align == "left" ? engine::TextAlign::Left
                                          : engine::TextAlign::Right;
    label->SetTint(ElementsPopulator::HexToColor(asset.color));
    label->SetText(asset.text);
    // A detail that the document leaves out has an empty colour. It must not reach HexToColor,
    // which throws on it.
    if (auto& outline = asset.font.outline; !outline.color.empty()) {
        label->OutlineColor = ElementsPopulator::HexToColor(outline.color);
        // The label has one width for all sides, so the longer distance counts, whatever its sign:
        // (2, -3) gives 3.
        label->OutlineWidth = std::max(std::abs(outline.effectDistance.x), std::abs(outline.effectDistance.y));
    }
    if (auto& shadow = asset.font.shadow; !shadow.color.empty()) {
        label->ShadowColor = ElementsPopulator::HexToColor(shadow.color);
        label->ShadowOffset = shadow.effectDistance;
    }
    // The module comes after the label, since SetValues looks the label up and writes the first
    // text into it.
    if (auto* countdown = dynamic_cast<const PopupTimer*>(&asset)) object.Add<TimerModule>()->SetValues(*countdown);
}
}

void TimerModule::SetValues(const PopupTimer& timer) {
    _format = timer.format;
    // No count-down takes longer than that.
    constexpr double longest = 1e9;
    // The timestamp is in seconds and the clock in milliseconds: 1000060 against 1000000000 leaves
    // 60. A time that has passed gives 0, and the upper bound keeps the later conversion to a
    // whole number in range, whatever the document holds.
    _secondsLeft = std::clamp(timer.timestamp - double(engine::Time->WallTime()) / 1000, 0., longest);
    Object().Find<engine::Label>()->SetText(TimeRemaining());
}

std::string TimerModule::TimeRemaining() const { return Formatted(_format, std::int64_t(_secondsLeft)); }

void TimerModule::OnFixedUpdate() {
    // Adds up the fixed steps until they make a second. Taking off 1 instead of setting 0 keeps
    // the remainder, so the count doesn't fall behind. The clock isn't read again after SetValues.
    _sinceLastSecond += engine::Time->FixedStep();
    if (_sinceLastSecond < 1) return;
    _sinceLastSecond -= 1;
    _secondsLeft = std::max(0., _secondsLeft - 1);
    Object().Find<engine::Label>()->SetText(TimeRemaining());
}

engine::Color ElementsPopulator::HexToColor(std::string text) {
    // The signs are removed wherever they stand. "#FF8000" then gives 1, about 0.502 and 0; with
    // six digits the fourth part, alpha, keeps its 1.
    for (std::string_view sign : {"0x", "#"})
        for (std::size_t at; (at = text.find(sign)) != text.npos;) text.erase(at, sign.size());
    float parts[4] = {1, 1, 1, 1};
    if (text.size() != 6 && text.size() != 8) throw FormatError(text + " is no colour");
    for (std::size_t i = 0; i < text.size() / 2; i++) {
        int value = 0;
        auto [end, error] = std::from_chars(text.data() + i * 2, text.data() + i * 2 + 2, value, 16);
        // from_chars stops early at "1G" and reads "-1" as a number, so the end and the sign are
        // checked as well as the error.
        if (error != std::errc() || end != text.data() + i * 2 + 2 || value < 0)
            throw FormatError(text + " is no colour");
        parts[i] = float(value) / 255;
    }
    return {parts[0], parts[1], parts[2], parts[3]};
}

ElementsPopulator::Rect ElementsPopulator::InstantiateRoot(const PopupRoot& popup, engine::SceneObject& canvas) {
    struct Location {
        std::string_view name;
        Vector2 anchor;
    };
    constexpr Location locations[] = {
        {"top-left", {0, 1}},       {"top-center", {0.5f, 1}},    {"top-right", {1, 1}},
        {"center-left", {0, 0.5f}}, {"center", {0.5f, 0.5f}},     {"center-right", {1, 0.5f}},
        {"bottom-left", {0, 0}},    {"bottom-center", {0.5f, 0}}, {"bottom-right", {1, 0}}};
    auto found = std::ranges::find(locations, popup.location, &Location::name);
    // Thrown before anything is added, so an unknown location leaves the canvas as it was.
    if (found == std::end(locations)) throw APIError("Location " + popup.location + " not supported!");

    auto root = engine::NeedRect(*canvas.AddChild("root"));
    // Both anchors are one point, and the position leads from it to the middle of the popup. At
    // top-left, {0, 1}, a popup of 600 by 400 gets (300, -200); at center both factors are 0.
    root->SetAnchors(found->anchor, found->anchor);
    root->SetSize({float(popup.width), float(popup.height)});
    // Its own corner or edge lies on that of the canvas.
    root->SetPosition(
        {float(popup.width / 2) * (1 - 2 * found->anchor.x), float(popup.height / 2) * (1 - 2 * found->anchor.y)});
    auto container = engine::NeedRect(*root->Object().AddChild("popupContainer"));
    // Stretched from corner to corner without a size delta, it is as large as the root, and can
    // move while the root stays in its place.
    container->SetAnchors({0, 0}, {1, 1});
    container->SetSizeDelta({0, 0});
    container->SetPosition({0, 0});
    if (!popup.background.empty()) container->Object().Add<engine::Image>()->SetTint(HexToColor(popup.background));
    return container;
}

engine::Ref<engine::SceneObject> ElementsPopulator::InstantiateAsset(const PopupAsset& asset,
                                                                     engine::SceneObject& container,
                                                                     const ButtonPressed& pressed) {
    auto& object = RectOf(asset, container)->Object();
    // Texts are sorted out first. What remains is cast by reference, so an element that is neither
    // a text nor a picture throws std::bad_cast.
    if (auto* text = dynamic_cast<const PopupTextAsset*>(&asset)) {
        AddText(*text, object);
    } else {
        auto& image = dynamic_cast<const PopupImage&>(asset);
        object.Add<engine::Image>()->SetPicture(image.imageSprite);
        // A button is a picture, too, so the Image that its module looks up has been added by now.
        if (auto* shown = dynamic_cast<const PopupButton*>(&asset)) {
            auto module = object.Add<PopupButtonModule>();
            module->Shown = shown;
            module->Pressed = pressed;
        }
    }
    // Hidden elements are built in full and only switched off.
    object.SetActive(asset.visible);
    return object;
}
}
