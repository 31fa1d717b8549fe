/*
 * Runs an interface that is named anew in every frame. Step invokes the Drawing handlers; each
 * call they make takes the next control from a pool, sets it up through Next and, for a button,
 * tells whether it was clicked. Pointer events arrive in between and wait in the control's
 * GuiTouch. Controls are matched by the order of calls alone, so when that order changes between
 * frames, a waiting click goes to whatever now has that turn.
 */
#include "engine/ui/gui.h"
#include "engine/base/log.h"
#include "engine/render/layers.h"
#include "engine/render/text/label.h"
#include "engine/scene/frame.h"
#include "engine/ui/canvas.h"
#include "engine/ui/image.h"
#include "engine/ui/pointer.h"

namespace engine {

namespace {

const FrameStep drawing(Phase::LateUpdate, 200, [] {
    if (Gui.Made()) Gui->Step();
});

constexpr Color Dark{0, 0, 0, 0.6f}, Grey{0.25f, 0.25f, 0.25f, 0.9f}, Light{0.4f, 0.4f, 0.4f, 0.9f};
constexpr Color White{1, 1, 1, 1}, Clear{0, 0, 0, 0};
constexpr float LetterSize = 13;

// Remembers what a finger does on a control until the control is named the next time.
class GuiTouch : public Component, public PointerListener {
public:
    // The first two follow the finger, while isClicked stays set until Button reads it or Window
    // drops it.
    bool isOver = false, isPressed = false, isClicked = false;

private:
    bool TakesClicks() const override { return true; }
    void OnPointerEnter(const PointerEvent&) override { isOver = true; }
    void OnPointerLeave(const PointerEvent&) override { isOver = false; }
    void OnPointerDown(const PointerEvent&) override { isPressed = true; }
    void OnPointerUp(const PointerEvent&) override { isPressed = false; }
    void OnPointerClick(const PointerEvent&) override { isClicked = true; }
};
const Register<GuiTouch> guiTouch("GuiTouch");
}

struct ImmediateGui::Control {
    Ref<SceneObject> object;
    // Qualified, because inside ImmediateGui the plain name is the method Image.
    Ref<engine::Image> area;
    Ref<Label> text;
    Ref<GuiTouch> touch;
    Ref<CanvasGroup> group;
};

ImmediateGui::ImmediateGui() = default;
ImmediateGui::~ImmediateGui() = default;

void ImmediateGui::Step() {
    _used = 0;
    Drawing.Invoke();
    // What was not named in this frame is switched off but kept for later ones.
    for (std::size_t i = _used; i < _controls.size(); i++) {
        if (!_controls[i].object) continue;
        _controls[i].object->SetActive(false);
        // Nobody else may need the picture any longer.
        _controls[i].area->SetPicture(nullptr);
    }
}

ImmediateGui::Control& ImmediateGui::Next(const Rect& place, const std::string& text, Color tint, bool catchesPointer) {
    // The controls are children of the canvas, so when it is gone the pool starts over as well.
    if (!_canvas) {
        _controls.clear();
        _canvas = SceneObject::Make("Gui");
        _canvas->SetPersistent(true);
        auto canvas = _canvas->Add<Canvas>();
        canvas->SortingLayer = Layers->SortingNames().empty() ? "" : Layers->SortingNames().back();
        canvas->SortingOrder = std::numeric_limits<int>::max();
        // Otherwise it would wait, like any new canvas, before it is drawn and takes presses.
        canvas->ShowAtOnce();
    }
    if (_used == _controls.size()) {
        auto object = _canvas->AddChild("Control");
        auto rect = NeedRect(*object);
        // Anchored at the top left, so that places can be measured from that corner.
        rect->SetAnchors({0, 1}, {0, 1});
        rect->SetPivot({0, 1});
        auto label = object->AddChild("Text")->Add<Label>();
        auto around = NeedRect(label->Object());
        around->SetAnchors({0, 0}, {1, 1});
        label->SetSize(LetterSize);
        _controls.push_back(
            {object, object->Add<engine::Image>(), label, object->Add<GuiTouch>(), object->Add<CanvasGroup>()});
    }
    Control& control = _controls[_used++];
    auto rect = control.object->Find<UIRect>();
    // Places count downwards and the canvas upwards, so y is negated: a place at (5, 5) in a
    // window at (10, 20) ends up at (15, -25).
    rect->SetPosition({_corner.x + place.x, -_corner.y - place.y});
    rect->SetSize({place.width, place.height});
    // The control may have been of another kind in the last frame, so its picture, tint and text
    // area are all set anew.
    control.area->SetPicture(nullptr);
    control.area->SetTint(tint);
    control.area->CatchesPointer = catchesPointer;
    control.text->SetText(text);
    control.group->Alpha = _opacity;
    auto around = NeedRect(control.text->Object());
    around->SetSizeDelta({0, 0});
    around->SetPosition({0, 0});
    control.object->SetActive(true);
    return control;
}

void ImmediateGui::Box(const Rect& place, const std::string& text) {
    // It is a title, above what is drawn into the box.
    float height = std::min(place.height, 2 * LetterSize);
    auto around = NeedRect(Next(place, text, Dark, false).text->Object());
    // The text area spans the whole box unless changed. For a box 100 high the title takes 26: the
    // area shrinks by 74 and its middle moves up by 37, which puts it at the top edge.
    around->SetSizeDelta({0, height - place.height});
    around->SetPosition({0, (place.height - height) / 2});
}

void ImmediateGui::Image(const Rect& place, std::shared_ptr<Picture> picture) {
    // Without a picture it is invisible but still takes its turn, so the controls after it keep
    // theirs.
    Next(place, {}, picture ? White : Clear, false).area->SetPicture(std::move(picture));
}

bool ImmediateGui::Button(const Rect& place, const std::string& text, const GuiLook& look) {
    Control& control = Next(place, text, Grey, true);
    auto& touch = *control.touch;
    auto picture = look.Normal;
    if (touch.isOver && look.Over) picture = look.Over;
    // Comes last, so a press wins over hovering.
    if (touch.isPressed && look.Pressed) picture = look.Pressed;
    control.area->SetPicture(picture);
    if (picture)
        control.area->SetTint(White);
    else if (touch.isOver || touch.isPressed)
        control.area->SetTint(Light);
    // Reading the click clears it, so each is reported once.
    return std::exchange(touch.isClicked, false);
}

void ImmediateGui::Window(const Rect& place, const std::function<void()>& content, bool isVisible, float opacity) {
    // Set before Next, so that the window's own background has this opacity too. An inner window
    // replaces the outer opacity rather than multiplying it.
    float around = std::exchange(_opacity, opacity);
    // A control is a button in one frame and a window in the next.
    Next(place, {}, isVisible ? Dark : Clear, true).touch->isClicked = false;
    // Moved only after Next has placed the window in the coordinates around it. Corners add up: a
    // window at (10, 10) inside one at (100, 50) starts its content at (110, 60).
    Vector2 before = std::exchange(_corner, {_corner.x + place.x, _corner.y + place.y});
    Guard("the content of a window", content);
    _corner = before;
    _opacity = around;
}
}
