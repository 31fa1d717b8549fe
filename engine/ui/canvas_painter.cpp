/*
 * Paints the tree of one canvas in a single walk, in which each object is followed by its own
 * components. A stack of scopes carries alpha, hiding and masks down to what lies below, and
 * shrinks again as the walk leaves an object. Renderers are handed this painter instead of the
 * real one, so their triangles come through here to be faded, or made into the shape of a mask,
 * before they go on to _to. The same walk can also run just to ask for pictures, and then it
 * enters canvases that don't show yet.
 */
#include "engine/ui/canvas_painter.h"
#include "engine/render/atlas.h"
#include "engine/ui/canvas.h"
#include "engine/ui/image.h"

namespace engine {

// The static_casts in PaintObject and PaintRenderers rest on this answer, so a role may only go to
// types that derive from the class it stands for.
CanvasPainter::Role CanvasPainter::RoleOf(const Type& type) {
    if (type.Is(typeid(Renderer))) return Role::Renderer;
    if (type.Is(typeid(CanvasGroup))) return Role::Group;
    if (type.Is(typeid(UIMask))) return Role::Mask;
    return type.Is(typeid(Canvas)) ? Role::Canvas : Role::None;
}

// Alpha multiplies: 0.5 from above and a group at 0.5 give 0.25, or 0.5 if the group ignores its
// parents. The clamp keeps a group from brightening what its parents have faded.
static float Faded(float alpha, const CanvasGroup& group) {
    return (group.IgnoreParents ? 1 : alpha) * std::clamp(group.Alpha, 0.f, 1.f);
}

static float AlphaAbove(const SceneObject& object);
// Climbs recursively until there is no parent or a group ignores its parents. A disabled group
// counts as none.
static float AlphaAt(const SceneObject& object) {
    auto group = object.Find<CanvasGroup>();
    if (!group || !group->Enabled()) return AlphaAbove(object);
    return Faded(group->IgnoreParents ? 1 : AlphaAbove(object), *group);
}
static float AlphaAbove(const SceneObject& object) {
    auto parent = object.Parent();
    return parent ? AlphaAt(*parent) : 1;
}

void CanvasPainter::Paint(const Canvas& canvas, Painter& painter) {
    _to = &painter;
    _canvas = &canvas;
    _pixelsPerUnit = painter.PixelsPerUnit(canvas.Object().Position());
    _scopes.clear();
    // This scope has no object and EndScopes never pops it, so _scopes.back() is valid throughout
    // the walk. It takes the alpha above the canvas, because the walk visits the canvas object
    // itself: with AlphaAt, a group of 0.5 there would count twice and give 0.25.
    _scopes.push_back({nullptr, AlphaAbove(canvas.Object()), false, false, canvas.Doomed()});
    TreeWalk walk(canvas.Object(), TreeWalk::Active);
    for (std::size_t i = 0, steps = walk.Count(); i < steps; i++)
        if (!walk[i].component) PaintObject(walk, i, steps);
    EndScopes(nullptr);
}

void CanvasPainter::AskForPictures(const Canvas& canvas, Painter& painter) {
    _isAsking = true;
    Paint(canvas, painter);
    _isAsking = false;
}

// There is no walk here to gather the alpha, so it is found by climbing from the renderer. No
// scopes are set up either, so the masks around it don't clip it.
void CanvasPainter::PaintAlone(const Canvas& canvas, Renderer& renderer, Painter& painter) {
    _to = &painter;
    _canvas = &canvas;
    _pixelsPerUnit = painter.PixelsPerUnit(canvas.Object().Position());
    _alpha = AlphaAt(renderer.Object());
    if (_alpha > 0) renderer.Paint(*this);
}

// Pops each scope that the next object is not below, and with it the mask it began. With null all
// go but the lowest.
void CanvasPainter::EndScopes(const SceneObject* next) {
    while (_scopes.size() > 1 && !(next && next->IsBelow(const_cast<SceneObject*>(_scopes.back().object)))) {
        if (_scopes.back().isMasked) _to->PopMask();
        _scopes.pop_back();
    }
}

void CanvasPainter::PaintObject(const TreeWalk& walk, std::size_t step, std::size_t steps) {
    SceneObject* object = walk[step].object;
    EndScopes(object);
    // A hidden scope stays on the stack until the walk leaves its object, so everything below
    // returns here.
    if (_scopes.back().isHidden) return;
    Scope scope = _scopes.back();
    scope.object = object;
    scope.isMasked = false;
    UIMask* mask = nullptr;
    std::size_t end = step + 1;
    // All components are read before anything is painted, so a group or mask counts wherever it
    // stands among them.
    for (; end < steps && walk[end].component; end++) {
        Component& component = *walk[end].component;
        Role role = _roles.Of(component.GetType());
        // A doomed canvas still shows, with all that it holds.
        if (role == Role::Canvas && &component != _canvas) {
            auto& canvas = static_cast<Canvas&>(component);
            // An inner canvas that sorts on its own is left out of this picture. Asking goes into
            // it all the same, but not into a disabled one.
            scope.isHidden |= !canvas.Enabled() || (!_isAsking && (canvas.OwnSorting || !canvas.Shows()));
            scope.isGone |= canvas.Doomed();
        }
        if (!component.Enabled() || (component.Doomed() && !scope.isGone)) continue;
        if (role == Role::Group) scope.alpha = Faded(scope.alpha, static_cast<CanvasGroup&>(component));
        if (role == Role::Mask) mask = static_cast<UIMask*>(&component);
    }
    const Camera* view = View();
    _alpha = scope.alpha;
    // Bit n of the camera's mask stands for layer n: 0b100 shows layer 2 alone. This leaves out
    // only the object itself, not its children, as it isn't kept in the scope.
    bool isSeen = !view || (view->Mask >> object->Layer() & 1);
    // What is about to fade in needs its pictures, too.
    if ((_alpha > 0 || _isAsking) && !scope.isHidden && isSeen) PaintRenderers(walk, step + 1, end, scope, mask);
    // What is below a mask can show only inside it, so with the mask out of sight the whole branch
    // is skipped.
    if (mask && !_to->Sees(mask->WorldBounds())) scope.isHidden = true;
    // The mask begins after the object's own renderers were painted, so it clips only what is
    // below the object.
    if (mask && !scope.isHidden) {
        Guard("painting a mask", [&] { BeginMask(*mask); });
        scope.isMasked = true;
    }
    const Scope& above = _scopes.back();
    if (scope.isMasked || scope.isHidden || scope.alpha != above.alpha || scope.isGone != above.isGone)
        _scopes.push_back(scope);
}

// Paints the renderers of one object, whose components are these steps of the walk.
void CanvasPainter::PaintRenderers(const TreeWalk& walk, std::size_t begin, std::size_t end, const Scope& scope,
                                   const UIMask* mask) {
    // What comes in from beyond the screen needs its pictures, too.
    bool comesIn = _isAsking && std::ranges::none_of(_scopes, &Scope::isMasked);
    for (std::size_t i = begin; i < end; i++) {
        Component& component = *walk[i].component;
        if (_roles.Of(component.GetType()) != Role::Renderer || !component.Enabled()) continue;
        if (component.Doomed() && !scope.isGone) continue;
        auto& renderer = static_cast<Renderer&>(component);
        // These are painted by PaintAlone, but their pictures are asked for here.
        if (renderer.LeavesCanvas() && !_isAsking) continue;
        if (mask && !mask->ShowImage && dynamic_cast<Image*>(&renderer)) continue;
        Guard("painting", [&] {
            if (comesIn || _to->Sees(renderer.WorldBounds())) renderer.Paint(*this);
        });
    }
}

void CanvasPainter::BeginMask(const UIMask& mask) {
    auto image = mask.ByShape ? mask.Object().Find<Image>() : nullptr;
    auto rect = mask.Object().Find<UIRect>();
    _to->BeginMask();
    // Until this is unset, Triangles paints opaque and without a material, and Hide does nothing.
    _isShape = true;
    if (image) {
        image->PaintShape(*this);
    } else if (rect) {
        Vector3 corners[4];
        rect->WorldCorners(corners);
        _to->Quad(nullptr, nullptr, {{corners[0]}, {corners[3]}, {corners[2]}, {corners[1]}});
    }
    _isShape = false;
    _to->EndMask();
}

// What appears in a canvas that shows already, such as the rows of a tab, is whole at once.
PictureOnChip CanvasPainter::Prepare(const Picture& picture, float pixelsPerDesignPixel) {
    auto on = _to->Prepare(picture, pixelsPerDesignPixel);
    if (!on.texture && !_isAsking) TheAtlas->Lack(picture);
    return on;
}

void CanvasPainter::Triangles(const Material* material, const Texture* texture, std::span<const Vertex> vertices,
                              std::span<const std::uint16_t> indices) {
    if (!_isShape && _alpha >= 1) return _to->Triangles(material, texture, vertices, indices);
    // The caller's vertices are const, so a copy is changed.
    _faded.assign(vertices.begin(), vertices.end());
    for (Vertex& vertex : _faded) {
        // Alpha is the top byte of the color. With 0x80ffffff and _alpha 0.5 it is 128 * 0.5 +
        // 0.5, cut to 64, which gives 0x40ffffff.
        std::uint32_t alpha = _isShape ? 255 : std::uint32_t(float(vertex.color >> 24) * _alpha + 0.5f);
        vertex.color = (vertex.color & 0xffffff) | alpha << 24;
        // The renderer's own value is no cutoff here.
        if (_isShape) vertex.values[0] = 0;
    }
    _to->Triangles(_isShape ? nullptr : material, texture, _faded, indices);
}
}
