#pragma once
#include "engine/base/handlers.h"
#include "engine/geometry/space.h"
#include "engine/render/layers.h"
#include "engine/render/texture.h"
#include "engine/scene/component.h"
#include <span>

namespace engine {

class Material;
class Mesh;
class Painter;

ENGINE_ENUM(CameraClear, Sky, Color, Depth, Nothing)

// Distance fog. What perspective cameras see of the world takes on its colour, beginning some units ahead of them and
// wholly at the end. The interface stays clear.
struct DistanceFog {
    bool Enabled = false;
    float Start = 0, End = 300;
    Color Tint{0.5f, 0.5f, 0.5f, 1};
};
inline constinit Global<DistanceFog> Fog;

// What cameras that clear to the sky show behind everything else, over their background colour. Their picture is its
// shader's Uv, the direction in which each pixel looks its World.
struct SkySettings {
    std::shared_ptr<Material> Look;
};
inline constinit Global<SkySettings> Sky;

// A mesh that a camera draws without an object.
struct LooseMesh {
    std::shared_ptr<const Mesh> mesh;
    std::shared_ptr<const Material> material;
    Matrix4 toWorld;
    void Paint(Painter& painter) const;
};

// Looks along its object's z axis and draws what its mask lets through, onto the screen or into a texture.
class Camera : public Component {
public:
    // A template gives the masks by number, or by names as "Layers" and "PointerLayers".
    void Describe(Fields& fields) override;

    void OnCreated() override;

    // The enabled cameras, in the order in which they draw.
    static std::vector<Ref<Camera>> All();

    // The same, written into a list that the caller keeps.
    static void List(std::vector<Ref<Camera>>& cameras);

    // The first one that is tagged "MainCamera".
    static Ref<Camera> Main();

    bool Orthographic = true;

    // Half the height of what an orthographic camera shows, in units.
    float Size = 5;

    // The vertical angle of a perspective camera, in degrees.
    float FieldOfView = 60;

    float Near = 0.3f, Far = 1000;

    // Cameras with a higher depth draw later. From OverInterface on they draw even over the canvases without a camera.
    static constexpr float OverInterface = 100;
    float Depth = 0;

    LayerMask Mask = AllLayers, PointerMask = AllLayers;
    CameraClear Clear = CameraClear::Color;
    Color Background{0, 0, 0, 1};

    // The part of the screen that it draws into, in shares.
    Rect Viewport{0, 0, 1, 1};

    std::shared_ptr<RenderTexture> Target;

    // What stands in its area when it has drawn goes through this material: a ripple, a glow. For the shader, World is
    // the place one unit ahead of the camera; under an orthographic one x and y are those of what shows there.
    std::shared_ptr<Material> Pass;

    // Width by height: of the target or the screen, unless one was set. 0 sets none.
    float Aspect() const;
    void SetAspect(float aspect) { _aspect = aspect; }

    Vector2 PixelSize() const;

    // The area that it draws into, in pixels of the screen or its target.
    Rect Area() const;

    // Half the width and height of what it sees at a distance, in units.
    Vector2 HalfView(float ahead) const;

    // Between places in the world, on the screen (pixels from the lower left) and in the viewport (shares). On the
    // latter two, z counts the units ahead of the camera and is negative behind it.
    Vector3 WorldToScreen(Vector3 point) const;
    Vector3 ScreenToWorld(Vector3 point) const;
    Vector3 WorldToViewport(Vector3 point) const;
    Vector3 ViewportToWorld(Vector3 point) const;
    Vector3 ScreenToViewport(Vector3 point) const;
    Vector3 ViewportToScreen(Vector3 point) const;

    // What lies below a point of the screen or the viewport, from the near plane on.
    Ray ScreenToRay(Vector2 point) const { return ViewportToRay(ScreenToViewport(point).XY()); }
    Ray ViewportToRay(Vector2 point) const;

    Matrix4 ViewMatrix() const;
    Matrix4 ProjectionMatrix() const;

    // Draws into its target at once, also when the camera is disabled.
    void DrawOnce();

    // Whether a later camera paints the whole screen anew in this frame, so that nobody sees what this one draws there.
    bool IsPaintedOver() const;

    Handlers<Camera&> BeforeDraw, AfterDraw;

    // Draws a mesh without an object. It shows for the present frame, sorted as if it stood there; from BeforeDraw only
    // in the picture that follows. From AfterDraw it is drawn at once, over all that the camera has drawn.
    void Draw(std::shared_ptr<const Mesh> mesh, std::shared_ptr<const Material> material, const Matrix4& toWorld = {});

    // Those of the present frame, for the painter.
    std::span<const LooseMesh> LooseMeshes() const;

    // Keeps the first of them only.
    void KeepLooseMeshes(std::size_t count);

private:
    float _aspect = 0;
    std::vector<std::string> _layers, _pointerLayers;
    std::vector<LooseMesh> _loose;

    // The frame to which these meshes belong.
    std::int64_t _looseFrame = 0;
};
}
