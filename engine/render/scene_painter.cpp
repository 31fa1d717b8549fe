/*
 * Turns the scene into sorted draw calls and runs the cameras of a frame. ScenePainter keeps a
 * list of all parts that may draw, gathers from it the items for one camera, then sorts them and
 * paints them into a DrawList, group within group. Drawer holds the one painter and list that
 * everything here shares, so each list has to be handed to the graphics before the next painting
 * begins. DrawCameras goes through a frame in order: cameras under the interface, what belongs to
 * no camera, cameras over it. The remaining functions paint single cameras, meshes or callbacks
 * with the same Drawer.
 */
#include "engine/render/scene_painter.h"
#include "engine/animation/animator.h"
#include "engine/base/clock.h"
#include "engine/base/log.h"
#include "engine/render/atlas.h"
#include "engine/render/chip/graphics.h"
#include "engine/render/draw_ahead.h"
#include "engine/scene/frame.h"
#include "engine/scene/scenes.h"
#include "engine/ui/canvas_still.h"

namespace engine {

ScenePainter::Role ScenePainter::RoleOf(const Type& type) {
    // The order decides for a type that is several of these: a renderer that is also a drawable
    // counts as a renderer.
    if (type.Is(typeid(Renderer))) return Role::Renderer;
    if (type.Is(typeid(Drawable))) return Role::Drawable;
    if (type.Is(typeid(SortingGroup))) return Role::Group;
    return type.Is(typeid(SpriteMask)) ? Role::Mask : Role::None;
}

bool ScenePainter::Sees(const Bounds& bounds, float share) const {
    // The bounds are taken as a ball around their centre, which holds them however they are
    // turned. A size of 6 by 8 by 0 has a radius of 5.
    float radius = Length(bounds.size) / 2;
    if (radius == 0) return true;
    Vector3 seen = _view.Point(bounds.center);
    if (seen.z + radius < _camera->Near || seen.z - radius > _camera->Far) return false;
    if (_camera->Orthographic)
        return std::abs(seen.x) <= std::abs(_halfView.x) + radius && std::abs(seen.y) <= std::abs(_halfView.y) + radius;
    // This is a little generous.
    float ahead = (std::max(seen.z, 0.f) + radius) * share;
    // _halfView is half the view one unit ahead, so it grows with the distance. With a half width
    // of 1, a depth of 10, a radius of 1 and a share of 1, the middle may be up to 12 to the side.
    return std::abs(seen.x) <= _halfView.x * ahead + radius && std::abs(seen.y) <= _halfView.y * ahead + radius;
}

int ScenePainter::DistanceOf(Vector3 place) const {
    float from = _groups.empty() ? 0 : _groups.back().ahead;
    // Counts in thousandths of a unit, so that things nearly at the same depth tie and their place
    // in the tree decides. Within a group it counts from the group's own depth: 12.3456 in a group
    // at 12 gives 346. Without a camera all tie.
    return _camera ? RoundToEven((_view.Point(place).z - from) * 1000) : 0;
}

void ScenePainter::AddRenderer(Renderer& renderer) {
    if (!_camera || renderer.Doomed() || !(_camera->Mask >> renderer.Object().Layer() & 1)) return;
    // A camera that moves looks a little further, to have the pictures when it comes there.
    constexpr int moving = 3;
    Bounds bounds = renderer.WorldBounds();
    // Once the view has changed in three paintings in a row, the edge lies 15 percent further out.
    // What is between the two edges is not far, yet still beyond the view, so it is only asked for
    // its pictures.
    bool isFar = !Sees(bounds, _movedFrames < moving ? 1 : 1.15f);
    // What is far from view in the world is asked for now and then, each in its turn, wherever the camera goes meanwhile.
    constexpr int turns = 128;
    // The id spreads the turns over the frames: id 5 comes up when the frame number leaves 123
    // after division by 128. An orthographic camera doesn't ask for far things at all.
    if (isFar && (_camera->Orthographic || (Time->Frame() + renderer.Object().Id()) % turns)) return;
    _items.push_back({&renderer, nullptr, Layers->Sorting(renderer.SortingLayer()), renderer.SortingOrder(),
                      DistanceOf(renderer.Object().Position()), 0, nullptr, !Sees(bounds), isFar});
}

void ScenePainter::FindParts() {
    // Holds plain pointers to objects and components, so it is good only until World::shape
    // changes. Components that are switched off are kept as well, and Collect asks for that each
    // time.
    _parts.clear();
    for (SceneObject* root : Scene->roots) {
        if (!root->ActiveInTree()) continue;
        TreeWalk walk(*root, TreeWalk::Active);
        for (std::size_t i = 0, count = walk.Count(); i < count; i++)
            if (Component* component = walk[i].component)
                if (Role role = _roles.Of(component->GetType()); role != Role::None)
                    _parts.push_back({walk[i].object, component, role});
    }
}

// Parents come first. Below a drawable only other drawables count.
void ScenePainter::Collect() {
    for (std::size_t i = 0, end = 0; i < _parts.size(); i++) {
        if (i == end) {
            while (end < _parts.size() && _parts[end].object == _parts[i].object) end++;
            // Runs once for each object, before any of its components is added, so that canvas and
            // groups are settled by then. It relies on the parts of one object lying next to each
            // other.
            EnterObject(i, end);
        }
        auto [object, component, role] = _parts[i];
        if (component->Enabled()) Guard("looking for what is drawn", [&] { Add(*component, role); });
    }
    // Closes the groups that reach to the end of the scene. Without this their end would stay 0,
    // and they would be taken for plain items.
    EndGroups(nullptr);
    _canvas = nullptr;
    _canvasPart = nullptr;
}

void ScenePainter::EnterObject(std::size_t begin, std::size_t end) {
    SceneObject* object = _parts[begin].object;
    if (_canvas && !object->IsBelow(_canvas)) {
        _canvas = nullptr;
        _canvasPart = nullptr;
    }
    // Comes before new groups are opened, so that those left behind no longer count as parents.
    EndGroups(object);
    for (std::size_t i = begin; i < end; i++) {
        Component& component = *_parts[i].component;
        // Even when it is switched off, a drawable hides what is below it.
        if (_parts[i].role == Role::Drawable && !_canvas) {
            // Only the outermost drawable is remembered. Those below it find _canvas set already.
            _canvas = object;
            _canvasPart = dynamic_cast<Drawable*>(&component);
        }
        if (_parts[i].role != Role::Group || _canvas || !_camera || !component.Enabled() || component.Doomed())
            continue;
        auto& group = static_cast<SortingGroup&>(component);
        // Worked out before the group is pushed, so that it is measured from the group around it.
        // Afterwards it would be measured from itself and always be 0.
        int distance = DistanceOf(object->Position());
        // The index is that of the item pushed on the next line, so these two lines belong
        // together.
        _groups.push_back({object, _items.size(), _view.Point(object->Position()).z});
        _items.push_back({nullptr, nullptr, Layers->Sorting(group.SortingLayer), group.SortingOrder, distance, 0});
    }
}

void ScenePainter::EndGroups(const SceneObject* next) {
    while (!_groups.empty() && !(next && next->IsBelow(_groups.back().object))) {
        // The contents of a group lie right behind its item, up to this end. A group at 4 with
        // three things in it ends at 8, and an empty one at 5, never at 0, which marks a plain
        // item.
        _items[_groups.back().item].end = _items.size();
        _groups.pop_back();
    }
}

void ScenePainter::Add(Component& component, Role role) {
    if (role == Role::Renderer) {
        auto& renderer = static_cast<Renderer&>(component);
        if (!_canvas) return AddRenderer(renderer);
        if (!renderer.LeavesCanvas()) return;
        // Outside of the canvas it still needs the drawable to paint it and to say where it
        // belongs. A place without a camera matches only the painting that has none.
        if (auto place = _canvasPart->PlaceOf(renderer); place && place->camera == _camera)
            _items.push_back(
                {&renderer, _canvasPart, place->layer, place->order, DistanceOf(renderer.Object().Position()), 0});
    }
    if (role == Role::Drawable) {
        auto* drawable = dynamic_cast<Drawable*>(&component);
        auto place = drawable->Place();
        if (place && place->camera == _camera)
            _items.push_back(
                {nullptr, drawable, place->layer, place->order, DistanceOf(component.Object().Position()), 0});
    }
    // Each mask takes one bit of a 64-bit number in MasksFor, so no more than 64 are gathered.
    if (role == Role::Mask && _camera && (_camera->Mask >> component.Object().Layer() & 1) && !component.Doomed() &&
        _shapes.size() < 64) {
        auto& mask = static_cast<SpriteMask&>(component);
        // -1 stands for no limit by layer.
        auto layer = [](const std::string& name) { return name.empty() ? -1 : Layers->Sorting(name); };
        _shapes.push_back({&mask, layer(mask.FromLayer), layer(mask.ToLayer)});
    }
}

void ScenePainter::Paint(DrawList& list, const Camera* camera) {
    _list = &list;
    _camera = camera;
    _items.clear();
    _order.clear();
    _shapes.clear();
    _masks = 0;
    if (camera) {
        _view = camera->ViewMatrix();
        _halfView = camera->HalfView(1);
        if (!camera->Orthographic) _movedFrames = std::exchange(_viewBefore, _view) == _view ? 0 : _movedFrames + 1;
    }
    // The walk through the tree is the costly part, so it is done again only after the scene has
    // changed its shape.
    if (std::exchange(_shape, World::shape) != World::shape) FindParts();
    Collect();
    if (camera)
        for (auto& mesh : camera->LooseMeshes())
            _items.push_back(
                {nullptr, nullptr, Layers->Sorting("Default"), 0, DistanceOf(mesh.toWorld.Point({})), 0, &mesh});
    for (auto& still : Stills->all)
        if (auto place = still.Place(); place && place->camera == camera)
            _items.push_back({nullptr, &still, place->layer, place->order, 0, 0});
    PaintItems(0, _items.size());
}

void ScenePainter::PaintItems(std::size_t begin, std::size_t end) {
    std::size_t first = _order.size();
    // Takes only what lies directly in this range and jumps over the contents of groups. With a
    // group at 1 that ends at 4, the order gets 0, 1 and 4. Plain items have an end of 0, hence
    // the max.
    for (std::size_t i = begin; i < end; i = std::max(i + 1, _items[i].end)) _order.push_back(i);
    auto before = [this](std::size_t a, std::size_t b) {
        const Item& left = _items[a];
        const Item& right = _items[b];
        if (left.layer != right.layer) return left.layer < right.layer;
        if (left.order != right.order) return left.order < right.order;
        // The farther one comes first, so that nearer things are painted over it.
        if (left.distance != right.distance) return left.distance > right.distance;
        // Items were gathered in the order of the tree, so the index settles a tie. It also leaves
        // no two items equal, which std::sort would put in any order.
        return a < b;
    };
    std::sort(_order.begin() + std::ptrdiff_t(first), _order.end(), before);
    // Goes by index, with the end fixed beforehand, because groups inside push their own entries
    // on the same _order and may move its memory.
    for (std::size_t i = first, last = _order.size(); i < last; i++) {
        const Item& item = _items[_order[i]];
        if (item.end)
            PaintItems(_order[i] + 1, item.end);
        else
            PaintRenderer(item);
    }
    // Takes off what this call has added, so that the caller finds its own entries as before.
    _order.resize(first);
}

void ScenePainter::PaintRenderer(const Item& item) {
    if (item.isBeyond) {
        // Only perspective cameras have such items, as for the others whatever is out of view
        // counts as far and was left out.
        _list->inPerspective = _list->onlyAsks = true;
        _list->isFar = item.isFar;
        Guard("asking for pictures", [&] { item.renderer->Paint(*_list); });
        // Reset at once, or the next item would be asked for and not painted.
        _list->onlyAsks = _list->isFar = false;
        return;
    }
    MaskMode masks = item.renderer ? item.renderer->Masks() : MaskMode::None;
    // Has to come before SetLook, as painting the masks uses the same list.
    if (masks != MaskMode::None) PaintMasks(MasksFor(item));
    _list->SetLook(masks, item.renderer && item.renderer->HidesByDepth());
    // The interface faces its camera, so that its pictures keep their size.
    _list->inPerspective = _camera && !_camera->Orthographic && !item.drawable;
    Guard("painting", [&] {
        if (item.mesh)
            item.mesh->Paint(*_list);
        else if (!item.drawable)
            item.renderer->Paint(*_list);
        else if (item.renderer)
            item.drawable->PaintAlone(*item.renderer, *_list);
        else
            item.drawable->Paint(*_list);
    });
}

// ---- Sprite masks

std::uint64_t ScenePainter::MasksFor(const Item& item) const {
    std::uint64_t masks = 0;
    for (std::size_t i = 0; i < _shapes.size(); i++) {
        auto& [mask, from, to] = _shapes[i];
        // With a layer given, layer and order are compared as a pair. From layer 2 and order 10
        // on, an item in layer 2 with order 5 is out, and one in layer 3 with order -7 is in.
        bool above = from < 0 ? item.order >= mask->FromOrder
                              : std::pair(item.layer, item.order) >= std::pair(from, mask->FromOrder);
        bool below =
            to < 0 ? item.order <= mask->ToOrder : std::pair(item.layer, item.order) <= std::pair(to, mask->ToOrder);
        if (above && below) masks |= std::uint64_t(1) << i;
    }
    return masks;
}

void ScenePainter::PaintMasks(std::uint64_t wanted) {
    // Neighbours cut by the same masks share them. Paint sets _masks to 0 for each new list, so
    // that masks of the former list are never taken for present.
    if (std::exchange(_masks, wanted) == wanted) return;
    _list->BeginSpriteMasks();
    for (std::size_t i = 0; i < _shapes.size(); i++)
        if (wanted >> i & 1) _shapes[i].mask->PaintShape(*_list);
    _list->EndSpriteMasks();
}

// ---- The frame

namespace {

struct Drawer {
    ScenePainter painter;
    DrawList list;
    std::vector<Ref<Camera>> cameras;
    // inFrame holds while DrawCameras runs, painting while the list is being filled. Nothing else
    // may start to paint in that time, since there is just one list.
    bool inFrame = false, painting = false;

    // The camera whose AfterDraw runs.
    const Camera* drawn = nullptr;

    // Painted again as long as that brings new pictures, when each is wanted at its best.
    template <class F> void Paint(const Camera* camera, F paint) {
        painting = true;
        // The callback may run up to four times, so it must not add anything up from one round to
        // the next. The limit also ends a painting that keeps lacking something.
        for (int times = 0; times < 4; times++) {
            Begin(camera);
            paint();
            if (!(TheAtlas->Exact ? TheAtlas->FinishWork() : TheAtlas->DrawLacked())) break;
        }
        list.End();
        painting = false;
    }
    void Paint(const Camera* camera) {
        Paint(camera, [&] { painter.Paint(list, camera); });
    }

    // The first picture of a scene waits until all that it shows is there, and what its figures will put on later.
    void AwaitPictures();

    // What the camera has drawn may stand in a texture already, and not in its target.
    void PassThrough(const Camera& camera, std::shared_ptr<RenderTexture> drawn);

    // Draws the cameras of the frame that are over the interface, or those under it.
    void DrawCameras(bool areOver);

    // Paints all of a camera's view. The shader's World is the place one unit ahead, counted from an origin.
    void Cover(const Camera& camera, const Material* material, const Texture* texture, Vector3 origin, bool replaces);

private:
    // The scene that was waited for.
    int _scene = 0;
    std::shared_ptr<Pending> _figures;

    void Begin(const Camera* camera) {
        if (camera)
            return list.Begin(camera, camera->ProjectionMatrix() * camera->ViewMatrix(), Pixels(camera->Area()));
        // What lies over everything stands in pixels.
        Matrix4 toScreen;
        // Takes pixels to the range from -1 to 1: with a width of 1920, 0 becomes -1, 960 becomes
        // 0 and 1920 becomes 1. Depth is made tiny, so that a z of some hundreds still isn't cut
        // off.
        toScreen.m[0] = 2 / float(Screen->Width());
        toScreen.m[12] = -1;
        toScreen.m[5] = 2 / float(Screen->Height());
        toScreen.m[13] = -1;
        toScreen.m[10] = 1e-5f;
        list.Begin(nullptr, toScreen, {0, 0, Screen->Width(), Screen->Height()});
    }

    static PixelRect Pixels(Rect area) {
        int x = RoundToEven(area.x), y = RoundToEven(area.y);
        // Rounds both edges and not the width, so that neighbours meet without a gap. Areas from 0
        // to 100.4 and from 100.4 to 200 become 0 to 100 and 100 to 200.
        return {x, y, RoundToEven(area.x + area.width) - x, RoundToEven(area.y + area.height) - y};
    }
};
constinit Global<Drawer> TheDrawer;

void Drawer::Cover(const Camera& camera, const Material* material, const Texture* texture, Vector3 origin,
                   bool replaces) {
    // A place one unit ahead may lie before the near plane. Without depth nothing cuts it off.
    Matrix4 toScreen = camera.ProjectionMatrix() * camera.ViewMatrix() * Matrix4::Pose(origin, {}, {1, 1, 1});
    for (int i : {2, 6, 10, 14}) toScreen.m[i] = 0;
    // The origin is taken off here and put back by the pose in toScreen. With the camera's
    // position as origin, the shader gets the direction of view.
    auto corner = [&](float x, float y) { return Vertex{camera.ViewportToWorld({x, y, 1}) - origin, x, y}; };
    list.Begin(&camera, toScreen, Pixels(camera.Area()));
    list.replaces = replaces;
    list.Quad(material, texture, {corner(0, 0), corner(1, 0), corner(1, 1), corner(0, 1)});
}

void Drawer::AwaitPictures() {
    // Does its work once for each scene number, and remembers it before painting.
    if (std::exchange(_scene, SceneNumber()) == SceneNumber()) return;
    // These lists are never drawn. Painting is what makes the atlas learn which pictures are
    // wanted.
    for (auto& camera : cameras) Paint(camera.Get());
    std::vector<std::shared_ptr<Asset>> later;
    for (auto& animator : FindComponents<Animator>()) {
        later.push_back(animator->GetController());
        // Active sprites were reached by the paintings above, so only the hidden ones are added
        // here.
        for (auto& part : animator->Object().FindAllBelow<Sprite>(Self::Include, Hidden::Include))
            if (!part->Object().ActiveInTree()) later.push_back(part->Image());
    }
    _figures = DrawAhead(later);
    TheAtlas->FinishWork();
}

void Drawer::PassThrough(const Camera& camera, std::shared_ptr<RenderTexture> drawn) {
    PixelRect area = Pixels(camera.Area());
    if (area.width <= 0 || area.height <= 0) return;
    if (!drawn) {
        // A texture can't be read while it is drawn into, so the camera's part is copied out
        // first.
        drawn = RenderTexture::Temporary(area.width, area.height);
        TheGraphics->CopyPart(camera.Target.get(), area, *drawn);
    }
    Cover(camera, camera.Pass.get(), drawn.get(), {}, true);
    list.repeatsScreen = true;
    TheGraphics->Draw(list, camera.Target.get(), Graphics::Nothing, {});
}

void DrawCamera(Camera& camera) {
    // A camera may draw several times in a frame, and each time its hooks add their meshes.
    std::size_t looseMeshes = camera.LooseMeshes().size();
    camera.BeforeDraw.Invoke(camera);
    // Both hooks run even when nothing can be drawn, so game code in them doesn't depend on a
    // display.
    if (TheGraphics->IsOpen() && (Screen->Shown() || camera.Target)) {
        Drawer& drawer = *TheDrawer;
        bool isSeen = !camera.IsPaintedOver();
        auto clear = Graphics::All;
        if (camera.Clear == CameraClear::Nothing) clear = Graphics::Nothing;
        if (camera.Clear == CameraClear::Depth) clear = Graphics::Depth;
        if (camera.Clear == CameraClear::Sky && Sky->Look && isSeen) {
            drawer.Cover(camera, Sky->Look.get(), nullptr, camera.Object().Position(), false);
            TheGraphics->Draw(drawer.list, camera.Target.get(), clear, camera.Background);
            // The sky has filled the background already. To clear the colour again would wipe it
            // out.
            clear = Graphics::Depth;
        }
        // Unseen ones are painted all the same, so that their pictures are there as soon as they show.
        drawer.Paint(&camera);
        // What fills the screen before a pass is drawn aside at once. To copy it would cost a whole screen more.
        bool isAlone = !camera.Target && clear == Graphics::All && camera.Viewport == Rect{0, 0, 1, 1};
        std::shared_ptr<RenderTexture> aside;
        if (isSeen && isAlone && camera.Pass) aside = RenderTexture::Temporary(Screen->Width(), Screen->Height());
        // While this is set, drawing without a target goes into the texture. The former screen has
        // to be back before PassThrough, which draws the result there.
        auto* screen = aside ? TheGraphics->SetScreen(aside.get()) : nullptr;
        // The pictures and meshes of a moment are gone by the end of the frame.
        bool isLasting = drawer.inFrame && !camera.Target && !camera.Pass && camera.LooseMeshes().empty();
        // Only what nobody reads before the end of the frame can wait for DrawWaiting. A pass
        // needs the finished pixels right away.
        if (isSeen && isLasting)
            TheGraphics->DrawLater(drawer.list, clear, camera.Background);
        else if (isSeen)
            TheGraphics->Draw(drawer.list, camera.Target.get(), clear, camera.Background);
        if (aside) TheGraphics->SetScreen(screen);
        if (isSeen && camera.Pass) drawer.PassThrough(camera, std::move(aside));
    }
    camera.KeepLooseMeshes(looseMeshes);
    // A hook may draw another camera, which sets this too. The former value is put back, so that
    // DrawOver still works in the outer hook afterwards.
    auto before = std::exchange(TheDrawer->drawn, &camera);
    camera.AfterDraw.Invoke(camera);
    TheDrawer->drawn = before;
}

}

void Drawer::DrawCameras(bool areOver) {
    // The hooks of a camera may make others.
    for (std::size_t i = 0; i < cameras.size(); i++) {
        Camera* camera = cameras[i].Get();
        // A hook of an earlier camera may have destroyed this one or switched it off since the
        // list was made.
        if (!camera || !camera->ActiveAndEnabled() || camera->Doomed()) continue;
        if ((camera->Depth >= Camera::OverInterface) == areOver) DrawCamera(*camera);
    }
}

bool Camera::IsPaintedOver() const {
    auto& cameras = TheDrawer->cameras;
    if (!TheDrawer->inFrame || Target) return false;
    auto isThis = [this](const Ref<Camera>& each) { return each.Get() == this; };
    auto coversAll = [this](const Ref<Camera>& later) {
        return later && later.Get() != this && later->ActiveAndEnabled() && !later->Doomed() && !later->Target &&
               (later->Clear == CameraClear::Color || later->Clear == CameraClear::Sky) &&
               later->Viewport == Rect{0, 0, 1, 1};
    };
    // Looks from this camera on to the end of the list, which is why coversAll has to leave out
    // the camera itself. One that isn't in the list gives an empty range and false.
    return std::any_of(std::ranges::find_if(cameras, isThis), cameras.end(), coversAll);
}

bool HasPictures(const Camera* camera, const std::function<void(Painter& painter)>& paint) {
    if (!TheGraphics->IsOpen()) return true;
    Drawer& drawer = *TheDrawer;
    auto missed = TheAtlas->Missed();
    drawer.Paint(camera, [&] {
        // Noted again in each round, so that only the last one counts. If the first round takes
        // the count from 7 to 9 and the second adds nothing, the answer is true.
        missed = TheAtlas->Missed();
        paint(drawer.list);
    });
    return TheAtlas->Missed() == missed;
}

std::shared_ptr<RenderTexture> DrawAside(const Camera* camera, const std::function<void(Painter& painter)>& paint) {
    if (!TheGraphics->IsOpen()) return nullptr;
    Drawer& drawer = *TheDrawer;
    drawer.Paint(camera, [&] { paint(drawer.list); });
    const RenderTexture* target = camera ? camera->Target.get() : nullptr;
    auto texture = RenderTexture::Temporary(target ? target->Width() : Screen->Width(),
                                            target ? target->Height() : Screen->Height(), true);
    // Cleared to fully transparent, so that only what was painted covers anything when the texture
    // is shown over something else.
    TheGraphics->Draw(drawer.list, texture.get(), Graphics::All, {0, 0, 0, 0});
    return texture;
}

bool DrawOver(Camera& camera, const LooseMesh& mesh) {
    Drawer& drawer = *TheDrawer;
    // Works only for the camera whose AfterDraw is running, as its picture is finished then and
    // the mesh can go on top. Without a display it still answers true in that case.
    if (drawer.drawn != &camera) return false;
    if (!TheGraphics->IsOpen()) return true;
    drawer.Paint(&camera, [&] {
        drawer.list.inPerspective = !camera.Orthographic;
        mesh.Paint(drawer.list);
    });
    TheGraphics->Draw(drawer.list, camera.Target.get(), Graphics::Nothing, {});
    return true;
}

void DrawOnce(Camera& camera) {
    if (TheDrawer->painting) return Log->Error("A camera cannot draw while another one paints");
    // With Exact set, Paint finishes the atlas's work between rounds and doesn't settle for what
    // is there. The old value is put back, as an outer call may have set it.
    bool exact = std::exchange(TheAtlas->Exact, true);
    DrawCamera(camera);
    TheAtlas->Exact = exact;
}

void DrawCameras() {
    Drawer& drawer = *TheDrawer;
    // The order of the tests matters: during a painting inFrame must stay untouched, because this
    // early return would never reset it.
    if (drawer.painting || std::exchange(drawer.inFrame, true)) return;
    bool seen = TheGraphics->IsOpen() && Screen->Shown();
    if (seen) {
        TheGraphics->BeginFrame();
        TheAtlas->BeginFrame();
    }
    ShowNewCanvases();
    if (seen) Stills->Update();
    // The list has to be fresh before AwaitPictures paints each camera, and IsPaintedOver looks
    // into it for the rest of the frame.
    Camera::List(drawer.cameras);
    if (seen) drawer.AwaitPictures();
    drawer.DrawCameras(false);
    if (seen) {
        drawer.Paint(nullptr);
        // Clears depth alone, so that the interface lies over what the cameras have drawn and is
        // not hidden by its depth.
        if (!drawer.list.calls.empty()) TheGraphics->DrawLater(drawer.list, Graphics::Depth, {});
    }
    drawer.DrawCameras(true);
    // Comes after the last camera, so that all lists put off in this frame are drawn before it
    // ends.
    if (seen) TheGraphics->DrawWaiting();
    drawer.inFrame = false;
}

static const FrameStep draw(Phase::Draw, 100, DrawCameras);
// Showing is a later step than drawing, so what runs in between finds the frame drawn but not yet
// shown.
static const FrameStep show(Phase::FrameEnd, 200, [] {
    if (Screen->Shown()) TheGraphics->Show();
});
}
