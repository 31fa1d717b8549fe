/*
 * Small components that work on a renderer or emitter and are registered by name. Two of them
 * watch something in each update: one raises a material's alpha until it is full and then disables
 * itself, the other waits for particles to die. The other two pass sorting values to the renderer
 * on their own object, one when created and one at start.
 */
#include "core/util/components/effects.h"
#include "engine/render/layers.h"

static const Register<FadeIn> fadeIn("FadeIn");
static const Register<KillParticles> killParticles("KillParticles");
static const Register<RenderLayer> renderLayer("RenderLayer");
static const Register<RendererSortingSettings> sortingSettings("RendererSortingSettings");

void FadeIn::Describe(Fields& fields) { ENGINE_FIELDS(FadeDelay, FadeTime); }
void FadeIn::OnStart() {
    // The moment when the fade begins, not when the component starts. Until then OnUpdate sees a
    // time of 0 or less and leaves the alpha at 0.
    _startTime = engine::Time->GameTime() + double(FadeDelay);
    SetAlpha(0);
}
void FadeIn::OnUpdate() {
    float since = float(engine::Time->GameTime() - _startTime);
    if (since <= 0) return;
    // With a FadeTime of 3 the alpha is 0.5 after 1.5 seconds. A FadeTime of 0 goes straight to 1
    // instead of dividing by it.
    float alpha = FadeTime > 0 ? std::min(since / FadeTime, 1.f) : 1;
    SetAlpha(alpha);
    if (alpha >= 1) SetEnabled(false);
}
void FadeIn::SetAlpha(float value) {
    constexpr auto property = "_Alpha";
    auto renderer = Object().Find<engine::Renderer>();
    if (renderer && renderer->SharedMaterial() && renderer->SharedMaterial()->Has(property))
        renderer->OwnMaterial().SetFloat(property, value);
}

void KillParticles::OnStart() {
    if (auto child = Object().Child(0)) _particles = child->Find<engine::Emitter>();
}
void KillParticles::OnUpdate() {
    // Without a first child or an emitter on it _particles stays empty, and the object is never
    // destroyed from here.
    if (_particles && !_particles->AnyAlive()) engine::Destroy(&Object());
}

void RenderLayer::Describe(Fields& fields) { ENGINE_FIELDS(OrderInLayer); }
void RenderLayer::OnCreated() {
    if (auto renderer = Object().Find<engine::Renderer>()) renderer->SetSortingOrder(OrderInLayer);
}

void RendererSortingSettings::Describe(Fields& fields) { ENGINE_FIELDS(LayerName, SortingOrder); }
void RendererSortingSettings::SetSorting(std::string_view layerName, int order) {
    auto renderer = Object().Find<engine::Renderer>();
    // Checked before anything is set, so a refused layer leaves the order as it was too.
    if (!renderer || engine::Layers->Sorting(layerName) == 0) return;
    renderer->SetSortingLayer(layerName);
    renderer->SetSortingOrder(order);
}
