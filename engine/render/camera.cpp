/*
 * Finds the enabled cameras and turns places between the world, the viewport and the screen or
 * target. The conversions rest on two things: Area, the camera's rectangle in pixels, and
 * HalfView, half the extent seen at a distance, which also shapes the projection matrix. Screen
 * places go through the viewport on their way to the world and back. Meshes drawn without an
 * object gather in a list stamped with its frame, and count only while that frame lasts.
 */
#include "engine/render/camera.h"
#include "engine/base/clock.h"
#include "engine/render/scene_painter.h"
#include "engine/render/screen.h"
#include "engine/scene/world.h"

namespace engine {

static const Register<Camera> registered("Camera");

// Calls for each camera that is enabled.
template <class F> static void ForEnabled(F call) {
    ForAll<Camera>([&](Camera& camera) {
        if (camera.ActiveAndEnabled() && !camera.Doomed()) call(camera);
    });
}

void Camera::Describe(Fields& fields) {
    ENGINE_FIELDS(Orthographic, Size, FieldOfView, Near, Far, Depth, Mask, PointerMask, Clear, Background, Viewport,
                  Pass);
    fields("Layers", _layers);
    fields("PointerLayers", _pointerLayers);
    fields("Aspect", _aspect);
}

// Templates name layers; from then on only the masks count.
void Camera::OnCreated() {
    // Taking the names out by exchange leaves the list empty, so a second call would keep the
    // mask. Without names a mask given by number stays as it is.
    auto read = [](std::vector<std::string>& names, LayerMask& mask) {
        if (names.empty()) return;
        mask = 0;
        for (auto& name : std::exchange(names, {})) mask |= MaskOf({name});
    };
    read(_layers, Mask);
    read(_pointerLayers, PointerMask);
}

void Camera::List(std::vector<Ref<Camera>>& cameras) {
    cameras.clear();
    ForEnabled([&](Camera& camera) {
        // Inserting before the first deeper camera keeps the list sorted; cameras of equal depth
        // stay in the order in which they were visited.
        auto later = std::ranges::find_if(cameras, [&](auto& other) { return other->Depth > camera.Depth; });
        cameras.insert(later, &camera);
    });
}
std::vector<Ref<Camera>> Camera::All() {
    std::vector<Ref<Camera>> cameras;
    List(cameras);
    return cameras;
}

Ref<Camera> Camera::Main() {
    Camera* main = nullptr;
    ForEnabled([&](Camera& camera) {
        // The lowest depth wins, and among equals the one visited first. Null when no enabled
        // camera has the tag.
        if (camera.Object().Tag() == "MainCamera" && (!main || camera.Depth < main->Depth)) main = &camera;
    });
    return main;
}

Rect Camera::Area() const {
    Vector2 size = Target ? Vector2{float(Target->Width()), float(Target->Height())}
                          : Vector2{float(Screen->Width()), float(Screen->Height())};
    return {Viewport.x * size.x, Viewport.y * size.y, Viewport.width * size.x, Viewport.height * size.y};
}
Vector2 Camera::PixelSize() const {
    Rect area = Area();
    return {area.width, area.height};
}
float Camera::Aspect() const {
    if (_aspect > 0) return _aspect;
    Rect area = Area();
    return area.height > 0 ? area.width / area.height : 1;
}

Vector2 Camera::HalfView(float ahead) const {
    // Pi / 360 halves the angle and turns it into radians: 60 degrees give tan(30°), about 0.577,
    // so 5.77 units at a distance of 10.
    float half = Orthographic ? Size : std::tan(std::clamp(FieldOfView, 0.1f, 179.f) * Pi / 360) * ahead;
    // Callers divide by this, and at distance 0 a perspective view has no extent.
    if (half == 0) half = 1e-6f;
    return {half * Aspect(), half};
}

Matrix4 Camera::ViewMatrix() const {
    // The object's scale is left out, as in ViewportToWorld, so that both directions agree.
    return Inverse(Matrix4::Pose(Object().Position(), Object().Rotation(), {1, 1, 1}));
}

// Depth runs from -1 at the near plane to 1 at the far one.
Matrix4 Camera::ProjectionMatrix() const {
    Matrix4 matrix;
    float* m = matrix.m;
    // Behind an eye there is nothing to see.
    float near = Orthographic ? Near : std::max(Near, 0.01f);
    float depth = Far != near ? Far - near : 1;
    Vector2 half = HalfView(1);
    m[0] = 1 / half.x;
    m[5] = 1 / half.y;
    if (Orthographic) {
        m[10] = 2 / depth;
        m[14] = -(Far + near) / depth;
    } else {
        // With near 1 and far 3 these are 2 and -3. Depth 1 gives -1 / 1 = -1, depth 3 gives 3 / 3
        // = 1; m[11] supplies the divisor, the distance ahead.
        m[10] = (Far + near) / depth;
        m[11] = 1;
        m[14] = -2 * Far * near / depth;
        m[15] = 0;
    }
    return matrix;
}

Vector3 Camera::WorldToViewport(Vector3 point) const {
    Vector3 seen = ViewMatrix().Point(point);
    // Behind a perspective camera the extent is negative, which mirrors x and y; look at z before
    // using them.
    Vector2 half = HalfView(seen.z);
    return {(seen.x / half.x + 1) / 2, (seen.y / half.y + 1) / 2, seen.z};
}
Vector3 Camera::ViewportToWorld(Vector3 point) const {
    Vector2 half = HalfView(point.z);
    Vector3 seen{(point.x * 2 - 1) * half.x, (point.y * 2 - 1) * half.y, point.z};
    return Object().Position() + Object().Rotation() * seen;
}
Vector3 Camera::ViewportToScreen(Vector3 point) const {
    Rect area = Area();
    return {area.x + point.x * area.width, area.y + point.y * area.height, point.z};
}
Vector3 Camera::ScreenToViewport(Vector3 point) const {
    Rect area = Area();
    auto share = [](float length, float whole) { return whole > 0 ? length / whole : 0; };
    return {share(point.x - area.x, area.width), share(point.y - area.y, area.height), point.z};
}
Vector3 Camera::WorldToScreen(Vector3 point) const { return ViewportToScreen(WorldToViewport(point)); }
Vector3 Camera::ScreenToWorld(Vector3 point) const { return ViewportToWorld(ScreenToViewport(point)); }

Ray Camera::ViewportToRay(Vector2 point) const {
    Vector2 half = HalfView(1);
    Vector3 ahead(0, 0, 1);
    if (!Orthographic) ahead = {(point.x * 2 - 1) * half.x, (point.y * 2 - 1) * half.y, 1};
    // Orthographic rays are all parallel and differ only in where they start.
    return {ViewportToWorld({point.x, point.y, Near}), Normalized(Object().Rotation() * ahead)};
}

void Camera::DrawOnce() { engine::DrawOnce(*this); }

// ---- Meshes without an object

std::span<const LooseMesh> Camera::LooseMeshes() const {
    if (_looseFrame == Time->Frame()) return _loose;
    return {};
}

void Camera::KeepLooseMeshes(std::size_t count) { _loose.resize(std::min(count, _loose.size())); }

void Camera::Draw(std::shared_ptr<const Mesh> mesh, std::shared_ptr<const Material> material, const Matrix4& toWorld) {
    if (!mesh) return;
    LooseMesh loose{std::move(mesh), std::move(material), toWorld};
    if (DrawOver(*this, loose)) return;
    // The first mesh of a new frame throws out those of the earlier one; later ones in the same
    // frame add to it.
    if (std::exchange(_looseFrame, Time->Frame()) != Time->Frame()) _loose.clear();
    _loose.push_back(std::move(loose));
}
}
