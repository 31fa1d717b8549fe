#pragma once
#include "engine/base/handlers.h"
#include "engine/render/layers.h"
#include "engine/render/texture.h"
#include "engine/scene/component.h"

namespace engine {

ENGINE_ENUM(CameraClear, Sky, Color, Depth, Nothing)

// Looks along its object's z axis and draws what its mask lets through, onto the screen or into a texture.
class Camera : public Component {
public:
    // a template gives the masks by number, or by names as "Layers" and "PointerLayers"
    void Describe(Fields& fields) override;
    void OnCreated() override;
    // enabled ones, in the order in which they draw
    static std::vector<Ref<Camera>> All();
    // the same, into a list that is kept
    static void List(std::vector<Ref<Camera>>& cameras);
    // the first that is tagged "MainCamera"
    static Ref<Camera> Main();

    bool Orthographic = true;
    // orthographic: half the height, in units
    float Size = 5;
    // perspective: degrees, vertical
    float FieldOfView = 60;
    float Near = 0.3f, Far = 1000;
    // a higher one draws later
    float Depth = 0;
    LayerMask Mask = AllLayers, PointerMask = AllLayers;
    CameraClear Clear = CameraClear::Color;
    Color Background{0, 0, 0, 1};
    // part of the screen, in shares
    Rect Viewport{0, 0, 1, 1};
    std::shared_ptr<RenderTexture> Target;

    // of the target or the screen, unless set
    float Aspect() const;
    void SetAspect(float aspect) { _aspect = aspect; }
    void ResetAspect() { _aspect = 0; }
    Vector2 PixelSize() const;
    // on the screen or in its target, in pixels
    Rect Area() const;
    // from the middle to the edges of what it sees at a distance, in units
    Vector2 HalfView(float ahead) const;

    // Between world, screen (pixels from the lower left, z: units ahead of the camera, negative behind it) and viewport
    // (shares).
    Vector3 WorldToScreen(Vector3 point) const;
    Vector3 ScreenToWorld(Vector3 point) const;
    Vector3 WorldToViewport(Vector3 point) const;
    Vector3 ViewportToWorld(Vector3 point) const;
    Vector3 ScreenToViewport(Vector3 point) const;
    Vector3 ViewportToScreen(Vector3 point) const;
    Matrix4 ViewMatrix() const;
    Matrix4 ProjectionMatrix() const;

    // now, into its target, also when it is disabled
    void DrawOnce();
    Handlers<Camera&> BeforeDraw, AfterDraw;

private:
    float _aspect = 0;
    std::vector<std::string> _layers, _pointerLayers;
};
}
