#pragma once
#include "engine/render/camera.h"
#include "engine/render/drawable.h"
#include "engine/ui/ui_rect.h"

namespace engine {

ENGINE_ENUM(CanvasMode, Overlay, Camera)

// The root of a piece of interface: drawn over everything, or by a camera at a distance, where its elements have true
// places in the world. A canvas inside another is part of it, and may sort on its own.
class Canvas : public Component, public Drawable {
public:
    void Describe(Fields& fields) override;
    CanvasMode Mode = CanvasMode::Overlay;
    // without one it is drawn over everything
    Ref<Camera> Viewer;
    float PlaneDistance = 100;
    std::string SortingLayer = "Default";
    int SortingOrder = 0;
    // of an inner canvas
    bool OwnSorting = false;
    // scales to it; zero: one unit is one pixel
    Vector2 ReferenceSize{0, 0};
    // 0: by width, 1: by height
    float MatchHeight = 1;
    // by whichever shows all of the reference size
    bool ShowAll = false;
    // to the screen or the camera, at once. Otherwise what was set above takes hold in the layout phase
    void Fit();

    // pixels per unit
    float ScaleFactor() const;
    // none: it is drawn over everything
    Ref<Camera> SeenBy() const;
    bool IsRoot() const;
    Ref<Canvas> Root() const;

    void OnCreated() override;
    void OnStart() override;
    // from the frame after the one that made it
    bool Shows() const;
    std::optional<DrawPlace> Place() const override;
    void Paint(Painter& painter) override;
    std::optional<DrawPlace> PlaceOf(const Renderer& renderer) const override;
    void PaintAlone(Renderer& renderer, Painter& painter) override;

private:
    float _scaleFactor = 1;
    std::int64_t _madeIn = 0;
    bool _started = false;
};

// Hands its alpha and its interactable flag down.
class CanvasGroup : public Component {
public:
    void Describe(Fields& fields) override;
    float Alpha = 1;
    bool Interactable = true, BlocksPointer = true, IgnoreParents = false;
};

// now, instead of in the layout phase
void LayOutCanvases();
}
