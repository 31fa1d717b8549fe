/*
 * Gathers sprites, labels and materials once, at creation, and then moves their alpha together.
 * CurAlpha holds the value last written to them. Fades go through SetAlpha step by step, a spawn
 * makes everything opaque, and a despawn or the end of the component stops the tweens. What is
 * added below the object later isn't covered.
 */
#include "core/util/components/ss_canvas.h"
#include "engine/base/registry.h"
#include "engine/base/scheduler.h"
#include "engine/render/material.h"
#include "engine/render/mesh.h"
#include "engine/render/text/label.h"
#include "engine/scene/object.h"

static const engine::Register<SSCanvas> registered("SSCanvas");
static constexpr auto alphaValue = "_Alpha";

void SSCanvas::Describe(engine::Fields& fields) {
    fields("OnSpawned", &SSCanvas::OnSpawned);
    fields("OnDespawned", &SSCanvas::OnDespawned);
}

void SSCanvas::OnCreated() {
    using enum engine::Self;
    SpriteRenderers = Object().FindAllBelow<engine::Sprite>(Include, engine::Hidden::Include);
    TextMeshes = Object().FindAllBelow<engine::Label>(Include, engine::Hidden::Include);
    for (auto& mesh : Object().FindAllBelow<engine::MeshView>(Include, engine::Hidden::Include)) {
        // The same material may turn up here, in the list and on other meshes. AddMaterial keeps
        // it once.
        AddMaterial(mesh->SharedMaterial());
        for (auto& material : mesh->Materials) AddMaterial(material);
    }
    OnSpawned();
}

void SSCanvas::AddMaterial(const std::shared_ptr<engine::Material>& material) {
    bool isKnown = std::ranges::find(AlphaMats, material) != AlphaMats.end();
    if (material && !isKnown && material->Has(alphaValue)) AlphaMats.push_back(material);
}

void SSCanvas::SetAlpha(float value) {
    // Compares with the value last written, so small steps add up: from 0.5 a step to 0.505 is
    // skipped, and one to 0.515 is written.
    if (std::abs(value - CurAlpha) <= 0.01f) return;
    CurAlpha = value;
    for (auto& sprite : SpriteRenderers)
        if (sprite) sprite->SetAlpha(value);
    for (auto& text : TextMeshes)
        if (text) text->SetAlpha(value);
    for (auto& material : AlphaMats) material->SetFloat(alphaValue, value);
}

void SSCanvas::FadeToAlpha(float destAlpha) {
    constexpr float seconds = 0.5f;
    if (CurAlpha == destAlpha) return;
    // Ends an earlier fade, which would otherwise go on writing its own values between those of
    // the new one.
    engine::CancelTweens(&Object());
    engine::Schedule->Value(this, CurAlpha, destAlpha, seconds, [this](float alpha) { SetAlpha(alpha); });
}

void SSCanvas::OnSpawned() {
    // Makes the difference large enough for SetAlpha to write to everything, even when CurAlpha
    // was 1 already.
    CurAlpha = 0;
    SetAlpha(1);
}
void SSCanvas::OnDespawned() { engine::CancelTweens(&Object()); }
