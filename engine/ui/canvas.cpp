/*
 * Gives canvases their place in the picture and fits the topmost one to the screen or to its
 * camera's view. A new canvas stays hidden until its pictures are there or a short wait is over,
 * and only then is the object it replaces switched off. Nested canvases take camera and scale from
 * their root, and all drawing goes to one shared painter.
 */
#include "engine/ui/canvas.h"
#include "engine/base/clock.h"
#include "engine/render/layers.h"
#include "engine/render/scene_painter.h"
#include "engine/render/screen.h"
#include "engine/scene/world.h"
#include "engine/ui/canvas_painter.h"

namespace engine {

static const Register<Canvas> canvas("Canvas");
static const Register<CanvasGroup> canvasGroup("CanvasGroup");
static constinit Global<CanvasPainter> ThePainter;

void Canvas::Describe(Fields& fields) {
    ENGINE_FIELDS(Mode, Viewer, PlaneDistance, SortingLayer, SortingOrder, OwnSorting, ReferenceSize, MatchHeight,
                  ShowAll);
}
void CanvasGroup::Describe(Fields& fields) { ENGINE_FIELDS(Alpha, Interactable, BlocksPointer, IgnoreParents); }

// ---- Its place in the tree and in the picture

Ref<Canvas> Canvas::Root() const {
    // Each canvas found further up replaces the last, so the topmost one wins. Without any above,
    // it is the canvas itself.
    const Canvas* root = this;
    for (auto parent = Object().Parent(); parent; parent = parent->Parent())
        if (auto above = parent->Find<Canvas>()) root = above.Get();
    return const_cast<Canvas*>(root);
}
bool Canvas::IsRoot() const { return Root() == this; }

Ref<Camera> Canvas::SeenBy() const {
    auto root = Root();
    return root->Mode == CanvasMode::Camera ? root->Viewer : nullptr;
}
float Canvas::ScaleFactor() const { return Root()->_scaleFactor; }

void Canvas::OnCreated() {
    _madeIn = Time->Frame();
    // Must come before Fit, which does nothing without a UIRect.
    NeedRect(Object());
    Screen->SizeChanged.Register(this, &Canvas::Fit);
    Fit();
}

void Canvas::ShowWhenWhole() {
    if (_shows || !_started || _madeIn == Time->Frame()) return;
    // A negative value means that no wait has begun. If it began at 10.0 s, the canvas shows at
    // 10.25 s even with pictures still lacking.
    if (_waitsSince < 0) _waitsSince = Time->RealTime();
    constexpr double longest = 0.25;
    _shows = Time->RealTime() - _waitsSince >= longest ||
             HasPictures(SeenBy().Get(), [this](Painter& painter) { ThePainter->AskForPictures(*this, painter); });
    if (_shows) _waitsSince = -1;
}

void ShowNewCanvases() {
    std::vector<Ref<SceneObject>> replaced;
    ForAll<Canvas>([&](Canvas& canvas) {
        if (!canvas.ActiveAndEnabled() || canvas.Doomed()) return;
        canvas.ShowWhenWhole();
        if (canvas.Shows() && canvas.TakesPlaceOf) replaced.push_back(std::exchange(canvas.TakesPlaceOf, nullptr));
    });
    // Hidden only after the walk, because disable hooks may change the lists that ForAll goes
    // through. Such a hook may also destroy a later object, hence the check.
    for (auto& object : replaced)
        if (object) object->SetActive(false);
}

std::optional<DrawPlace> Canvas::Place() const {
    if (!Shows()) return {};
    for (auto parent = Object().Parent(); parent; parent = parent->Parent())
        if (auto above = parent->Find<Canvas>(); above && !above->Shows()) return {};
    return ComingPlace();
}
// Leaves out whether canvases are shown yet, so a place can be asked for ahead of time. Place adds
// that condition.
std::optional<DrawPlace> Canvas::ComingPlace() const {
    if (!(OwnSorting || IsRoot())) return {};
    for (auto parent = Object().Parent(); parent; parent = parent->Parent())
        if (auto above = parent->Find<Canvas>(); above && !above->Enabled()) return {};
    return DrawPlace{SeenBy().Get(), Layers->Sorting(SortingLayer), SortingOrder};
}
void Canvas::Paint(Painter& painter) { ThePainter->Paint(*this, painter); }

std::optional<DrawPlace> Canvas::PlaceOf(const Renderer& renderer) const {
    const Camera* camera = SeenBy().Get();
    // A doomed renderer vanishes at once, unless the canvas is doomed as well and goes as a whole.
    // The camera must have the bit of the renderer's layer: layer 5 needs the bit worth 32.
    if (!(Enabled() && Shows()) || (renderer.Doomed() && !Doomed()) ||
        (camera && !(camera->Mask >> renderer.Object().Layer() & 1)))
        return {};
    for (auto* object = &renderer.Object(); object != &Object(); object = object->Parent().Get())
        if (auto inner = object->Find<Canvas>(); inner && !(inner->Enabled() && inner->Shows())) return {};
    return DrawPlace{camera, Layers->Sorting(renderer.SortingLayer()), renderer.SortingOrder()};
}
void Canvas::PaintAlone(Renderer& renderer, Painter& painter) { ThePainter->PaintAlone(*this, renderer, painter); }

// ---- Its size

static float FactorFor(Vector2 pixels, Vector2 reference, float matchHeight) {
    if (reference.x <= 0 || reference.y <= 0) return 1;
    // For 1600x900 pixels and a reference of 800x600 the ratios are 2 and 1.5. A share of 0 gives
    // 2, a share of 1 gives 1.5, and 0.5 gives about 1.73.
    float share = std::clamp(matchHeight, 0.f, 1.f);
    // Twice the width and half the height level out.
    return std::pow(pixels.x / reference.x, 1 - share) * std::pow(pixels.y / reference.y, share);
}

void Canvas::Fit() {
    auto rect = Object().Find<UIRect>();
    if (!rect || !IsRoot()) return;
    Camera* camera = SeenBy().Get();
    Vector2 pixels = camera ? camera->PixelSize() : Vector2{float(Screen->Width()), float(Screen->Height())};
    // At least one pixel each way, so that the factor never becomes 0 and the divisions below
    // hold.
    pixels = {std::max(pixels.x, 1.f), std::max(pixels.y, 1.f)};
    // ShowAll takes the smaller ratio. 1600x900 is wider than 800x600, so height decides: the
    // factor is 1.5 and the canvas about 1067x600, which holds the whole reference.
    float match = ShowAll ? float(pixels.x * ReferenceSize.y > pixels.y * ReferenceSize.x) : MatchHeight;
    _scaleFactor = FactorFor(pixels, ReferenceSize, match);
    Vector2 size = pixels / _scaleFactor;
    if (rect->Size() != size) rect->SetSize(size);

    Vector2 fromMiddle{(rect->Pivot().x - 0.5f) * pixels.x, (rect->Pivot().y - 0.5f) * pixels.y};
    Vector3 place = fromMiddle + pixels / 2;
    Quaternion turn;
    float perPixel = 1;
    if (camera) {
        // The height of the view at PlaneDistance, shared among the pixels: 10 units over 1000
        // pixels make 0.01 per pixel.
        perPixel = 2 * camera->HalfView(PlaneDistance).y / pixels.y;
        turn = camera->Object().Rotation();
        place = camera->Object().Position() +
                turn * Vector3(fromMiddle.x * perPixel, fromMiddle.y * perPixel, PlaneDistance);
    }
    Vector3 scale = Vector3(1, 1, 1) * (_scaleFactor * perPixel);
    // The topmost canvas may still have a parent without one. Scale, turn and place are world
    // values so far and become local here; an axis that the parent scales to 0 is left undivided.
    if (auto parent = Object().Parent()) {
        Vector3 above = parent->WorldScale();
        auto over = [](float value, float by) { return by != 0 ? value / by : value; };
        scale = {over(scale.x, above.x), over(scale.y, above.y), over(scale.z, above.z)};
        turn = Inverse(parent->Rotation()) * turn;
        place = parent->ToLocal(place);
    }
    if (Object().LocalPosition() != place) Object().SetLocalPosition(place);
    if (Object().LocalScale() != scale) Object().SetLocalScale(scale);
    Object().SetLocalRotation(turn);
}
}
