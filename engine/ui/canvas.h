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

    // The camera that draws it in the Camera mode. Without one it is drawn over everything.
    Ref<Camera> Viewer;

    float PlaneDistance = 100;
    std::string SortingLayer = "Default";
    int SortingOrder = 0;

    // Whether an inner canvas sorts on its own.
    bool OwnSorting = false;

    // The canvas scales itself so that it fits this size. With zero, one unit is one pixel.
    Vector2 ReferenceSize{0, 0};

    // What to scale by: 0 is the width, 1 the height, and values between mix both.
    float MatchHeight = 1;

    // Whether it scales by the side that lets all of the reference size show, instead of by MatchHeight.
    bool ShowAll = false;

    // Fits it to the screen or the camera at once. Otherwise what was set above takes hold in the layout phase.
    void Fit();

    // Pixels for a unit.
    float ScaleFactor() const;

    // The camera that draws it. None when it is drawn over everything.
    Ref<Camera> SeenBy() const;

    bool IsRoot() const;
    Ref<Canvas> Root() const;

    void OnCreated() override;
    void OnStart() override;

    // Whether it is drawn: only from the frame after the one that made it.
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

// Lays out all canvases now instead of in the layout phase.
void LayOutCanvases();
}
