/*
 * Bridges the gap between canvases that are destroyed and new ones that still wait to show. Update
 * looks for both in the same frame, paints each canvas that goes into a texture, and keeps these
 * stills until none of the awaited canvases is waiting any longer. All stills then go together.
 */
#include "engine/ui/canvas_still.h"
#include "engine/render/scene_painter.h"
#include "engine/render/screen.h"
#include "engine/scene/world.h"

namespace engine {

// Camera, place and distance are taken now, since the canvas can't be asked once it is gone.
CanvasStill::CanvasStill(Canvas& canvas, const DrawPlace& place)
    : _canvas(&canvas), _camera(canvas.SeenBy()), _place(place), _distance(canvas.Root()->PlaneDistance),
      _texture(DrawAside(_camera.Get(), [&](Painter& painter) { canvas.Paint(painter); })) {}

// In its last frame the canvas still shows itself.
std::optional<DrawPlace> CanvasStill::Place() const {
    // A place that names a camera is of use only while that camera exists.
    bool hasCamera = !_place.camera || _camera;
    if (_canvas || !hasCamera) return {};
    return _place;
}

void CanvasStill::Paint(Painter& painter) {
    Rect area{0, 0, float(Screen->Width()), float(Screen->Height())};
    Vector2 size{float(_texture->Width()), float(_texture->Height())};
    if (_camera) area = _camera->Area();
    // x and y run from 0 to 1 over the area. The texture coordinates pick out the same area: from
    // 200 to 600 in a texture 800 wide, they are 0.25 and 0.75.
    auto corner = [&](float x, float y) {
        Vector3 place(area.x + x * area.width, area.y + y * area.height);
        Vertex vertex{place, place.x / size.x, place.y / size.y};
        if (_camera) vertex.position = _camera->ViewportToWorld({x, y, _distance});
        return vertex;
    };
    painter.Quad(nullptr, _texture.get(), {corner(0, 0), corner(1, 0), corner(1, 1), corner(0, 1)});
}

// Where a canvas shows that goes in this frame. None for a part of another that goes, whose still contains it.
static std::optional<DrawPlace> PlaceOfGone(const Canvas& canvas) {
    if (!canvas.Doomed() || !canvas.ActiveAndEnabled() || !canvas.Shows()) return {};
    const Canvas* holder = &canvas;
    // Climbs to the canvas whose place counts. It stops at one that sorts on its own, which a
    // still of the outer canvas would leave out.
    for (auto parent = canvas.Object().Parent(); parent && !holder->OwnSorting; parent = parent->Parent()) {
        auto above = parent->Find<Canvas>();
        if (above && above->Doomed()) return {};
        if (above) holder = above.Get();
    }
    return holder->Place();
}

void CanvasStills::Update() {
    auto isAwaited = [](const Canvas& canvas) {
        return canvas.ActiveAndEnabled() && !canvas.Doomed() && !canvas.Shows();
    };
    std::erase_if(_awaited, [&](auto& canvas) { return !canvas || !isAwaited(*canvas); });
    if (_awaited.empty()) all.clear();

    std::vector<std::pair<Canvas*, DrawPlace>> going;
    std::vector<Ref<Canvas>> coming;
    ForAll<Canvas>([&](Canvas& canvas) {
        auto isOfThis = [&](const CanvasStill& still) { return still.Shows(canvas); };
        auto place = PlaceOfGone(canvas);
        if (place && std::ranges::none_of(all, isOfThis)) going.push_back({&canvas, *place});
        if (isAwaited(canvas)) coming.push_back(&canvas);
    });
    // Without a newcomer nothing would ever be awaited, and a canvas that just closes needs no
    // still.
    if (going.empty() || coming.empty()) return;
    _awaited = coming;
    for (auto& [canvas, place] : going) all.emplace_back(*canvas, place);
}
}
