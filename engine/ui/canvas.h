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
    void OnEnabled() override {
        _shows = false;
        _waitsSince = -1;
    }
    void OnStart() override { _started = true; }

    // Whether it is drawn and takes presses. A new canvas, or one that was switched on again, waits until all its
    // pictures are there, a quarter of a second at most. One that was made in this frame waits for the next one.
    bool Shows() const { return _shows; }

    // For a new one that takes in what is seen already.
    void ShowAtOnce() { _shows = true; }

    // Is switched off in the first frame that shows this one: neither both are seen nor none.
    Ref<SceneObject> TakesPlaceOf;

    std::optional<DrawPlace> Place() const override;

    // Where it will stand when it and the canvases around it show.
    std::optional<DrawPlace> ComingPlace() const;

    void Paint(Painter& painter) override;
    std::optional<DrawPlace> PlaceOf(const Renderer& renderer) const override;
    void PaintAlone(Renderer& renderer, Painter& painter) override;

private:
    float _scaleFactor = 1;
    std::int64_t _madeIn = 0;
    bool _started = false, _shows = false;

    // The real time at which it could have shown first. Below 0 before that.
    double _waitsSince = -1;

    friend void ShowNewCanvases();
    void ShowWhenWhole();
};

// Hands its alpha and its interactable flag down.
class CanvasGroup : public Component {
public:
    void Describe(Fields& fields) override;
    float Alpha = 1;
    bool Interactable = true, BlocksPointer = true, IgnoreParents = false;
};

// Called before the cameras draw.
void ShowNewCanvases();

// Lays out all canvases now instead of in the layout phase.
void LayOutCanvases();
}
