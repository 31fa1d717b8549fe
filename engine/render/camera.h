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
    void Describe(Fields& fields) override; // a template gives the masks by number, or by names as "Layers" and "PointerLayers"
    void OnCreated() override;
    static std::vector<Ref<Camera>> All();               // enabled ones, in the order in which they draw
    static void List(std::vector<Ref<Camera>>& cameras); // the same, into a list that is kept
    static Ref<Camera> Main();                           // the first that is tagged "MainCamera"

    bool Orthographic = true;
    float Size = 5;         // orthographic: half the height, in units
    float FieldOfView = 60; // perspective: degrees, vertical
    float Near = 0.3f, Far = 1000;
    float Depth = 0; // a higher one draws later
    LayerMask Mask = AllLayers, PointerMask = AllLayers;
    CameraClear Clear = CameraClear::Color;
    Color Background{0, 0, 0, 1};
    Rect Viewport{0, 0, 1, 1}; // part of the screen, in shares
    std::shared_ptr<RenderTexture> Target;

    float Aspect() const; // of the target or the screen, unless set
    void SetAspect(float aspect) { _aspect = aspect; }
    void ResetAspect() { _aspect = 0; }
    Vector2 PixelSize() const;
    Rect Area() const;                   // on the screen or in its target, in pixels
    Vector2 HalfView(float ahead) const; // from the middle to the edges of what it sees at a distance, in units

    // Between world, screen (pixels from the lower left, z: units ahead of the camera, negative behind it) and viewport (shares).
    Vector3 WorldToScreen(Vector3 point) const;
    Vector3 ScreenToWorld(Vector3 point) const;
    Vector3 WorldToViewport(Vector3 point) const;
    Vector3 ViewportToWorld(Vector3 point) const;
    Vector3 ScreenToViewport(Vector3 point) const;
    Vector3 ViewportToScreen(Vector3 point) const;
    Matrix4 ViewMatrix() const;
    Matrix4 ProjectionMatrix() const;

    void DrawOnce(); // now, into its target, also when it is disabled
    Handlers<Camera&> BeforeDraw, AfterDraw;

private:
    float _aspect = 0;
    std::vector<std::string> _layers, _pointerLayers;
};
}
