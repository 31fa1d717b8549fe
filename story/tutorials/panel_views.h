#pragma once
#include "core/engine.h"

namespace engine {
class Canvas;
class CanvasGroup;
class UIRect;
}
class BlinkObject;

// Fades and pops the content of a panel in, its button with it.
class AnimateInFTUE : public Component {
public:
    void Describe(Fields& fields) override;
    void OnCreated() override;
    void OnStart() override;

    bool Enabled = true;
    Ref<engine::CanvasGroup> CanvasGroup;
    Ref<engine::UIRect> TargetT;

    // Only stored panels name it. It comes with the content, unless the panel hides it.
    Ref<SceneObject> ContinueButton;

    float Duration = 0.25f, TranslateDuration = 0.25f, Delay = 0;
    Ref<BlinkObject> Arrow;

private:
    void Blink();
    Vector3 _originalScale;
};

// Keeps the speech box off the move that is suggested, by the panel itself or by the board: so far above the middle, or
// below it.
class BesideHint : public Component {
public:
    void Describe(Fields& fields) override { ENGINE_FIELDS(Distance); }
    void OnStart() override;
    float Distance = 200;
};

// Binds a canvas to the camera of the interface, for panels that no tutorial plays.
class FTUEWorldSpace : public Component {
public:
    void Describe(Fields& fields) override;
    void OnStart() override;
    Ref<engine::Canvas> MainCanvas;
    float CanvasDistance = 4;
};

// Each tells the tutorials whose parts a panel lifts: those of the buttons around the world, and those of the collection.
class FTUEPlayButton2 : public Component {
public:
    void OnCreated() override;
};
class FTUERoster2 : public Component {
public:
    void OnCreated() override;
};
