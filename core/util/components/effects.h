#pragma once
#include "core/engine.h"
#include "engine/render/particles.h"

// Small components for what is drawn.

// Fades a material in that has the property "_Alpha", some seconds after its start.
class FadeIn : public Component {
public:
    float FadeDelay = 5, FadeTime = 3;
    void Describe(Fields& fields) override;
    void OnStart() override;
    void OnUpdate() override;
    void SetAlpha(float value);

private:
    double _startTime = 0;
};

// Destroys its object when the particles of its first child have died.
class KillParticles : public Component {
public:
    void OnStart() override;
    void OnUpdate() override;

private:
    Ref<engine::Emitter> _particles;
};

// Gives the renderer beside it a place among others of the same sorting layer.
class RenderLayer : public Component {
public:
    int OrderInLayer = 1;
    void Describe(Fields& fields) override;
    void OnCreated() override;
};

// Gives the renderer beside it a sorting layer and an order. Nothing changes for "Default" and unknown layers.
class RendererSortingSettings : public Component {
public:
    std::string LayerName;
    int SortingOrder = 0;
    void Describe(Fields& fields) override;
    void OnStart() override { SetSorting(LayerName, SortingOrder); }
    void SetSorting(std::string_view layerName, int order);
};
