/*
 * Clears the meshes below the object by animating copies of materials, then gives each mesh its
 * first material back and switches it off. ClearVines sorts the meshes into two lists, starts
 * their tweens and sets a timer that empties the lists at the end. The tweens hold their own
 * copies of an entry, so they don't depend on the lists. resetAll undoes an unfinished run, and
 * comes before each new one as well as when the component is disabled or destroyed.
 */
#include "world/healing/clear_vine_controller.h"
#include "effects/mesh_emitter_effect.h"
#include "engine/render/mesh.h"
#include "world/map_effect.h"

static const Register<ClearVineController> registered("ClearVineController");

constexpr auto VINE_PROPERTY_CUTOFF = "_CutOff", VINE_PROPERTY_AMP = "_Amplitude", VINE_PROPERTY_TINT = "_TintAmount",
               NON_VINE_PROPERTY_COL = "_Color";

void ClearVineController::Describe(Fields& fields) {
    ENGINE_FIELDS(VineMaterial, VineAnticipationDuration, VineClearDelay, VineClearDuration, VineClearCascade,
                  VineHealFXLocator, ParticleCountMultiplier, ClearOnEnable);
    fields("ClearVines", &ClearVineController::ClearVines);
}

void ClearVineController::OnEnabled() {
    if (ClearOnEnable) ClearVines();
}

float ClearVineController::GetDuration() const {
    constexpr float rest = 0.5f;
    return VineClearDelay + VineClearDuration + rest;
}

void ClearVineController::SetUpVineClearMaterials() {
    // Meshes that still wear a copy get their first material back here. Otherwise that copy would
    // be taken for what they wore before.
    resetAll();
    if (!VineMaterial) return;
    for (auto& mesh : Object().FindAllBelow<engine::MeshView>()) {
        auto& before = mesh->SharedMaterial();
        if (!before) continue;
        bool isVine = before->Shader() == VINE_SHADER_NAME;
        (isVine ? _vines : _nonVines).push_back({mesh, before, (isVine ? VineMaterial : before)->Copy()});
    }
}

void ClearVineController::ClearVines() {
    SetUpVineClearMaterials();
    if (VineHealFXLocator)
        CreateMapEffect(EffectCatalogue::Get(EffectId::VineClearSwirlEffect), VineHealFXLocator->Position(),
                        VineHealFXLocator);
    float delay = VineClearDelay;
    for (auto& vine : _vines) {
        AnimateVineMaterial(vine, delay);
        delay += VineClearCascade;
    }
    // Some vanish at once, and the object itself may be one of them. Then nothing is left to clear.
    for (auto& other : std::vector(_nonVines))
        if (Object().ActiveInTree()) animateNonVineMaterial(other, VineClearDelay);
    // The delay is now one cascade past the start of the last vine. With the default times and 3
    // vines they start at 0.5, 0.7 and 0.9, the last is gone at 0.9 + 0.6 + 1.5 = 3 seconds, and
    // the lists are emptied at 1.1 + 2.1 = 3.2.
    After(delay + VineAnticipationDuration + VineClearDuration, [this] { clearMaterials(); });
}

void ClearVineController::AnimateVineMaterial(const Cleared& vine, float delay) {
    constexpr float tint = 0.3f, calm = 0.02f, wild = 0.05f;
    auto material = vine.now;
    vine.mesh->SetSharedMaterial(material);
    auto set = [material](const char* property) {
        return [material, property, has = material->Has(property)](float value) {
            if (has) material->SetFloat(property, value);
        };
    };
    set(VINE_PROPERTY_CUTOFF)(0);
    auto& schedule = *engine::Schedule;
    // Starts at once, without the vine's delay, and takes half of the wait for each way, up to the
    // tint and back. So it is over when the cutoff begins: 0.55 + 0.55 = 1.1 seconds for the first
    // vine with the default times.
    if (VineAnticipationDuration > 0)
        schedule.Value(this, 0.f, tint, (VineAnticipationDuration + delay) / 2, set(VINE_PROPERTY_TINT))
            .With(Ease::InOutQuad)
            .PingPong(2);
    schedule.Value(this, calm, wild, VineAnticipationDuration + VineClearDuration, set(VINE_PROPERTY_AMP))
        .With(Ease::InCubic)
        .Delay(delay);
    schedule.Value(this, 0.f, 1.f, VineClearDuration, set(VINE_PROPERTY_CUTOFF))
        .With(Ease::InOutSine)
        .Delay(VineAnticipationDuration + delay)
        .Then(this, [vine] { Hide(vine); });
    // All of them at once, when the first one dissolves.
    After(VineClearDelay + VineAnticipationDuration, [this, mesh = vine.mesh] { ShedLeaves(mesh); });
}

void ClearVineController::ShedLeaves(const Ref<engine::MeshView>& vine) {
    if (!vine || !vine->SharedMesh) return;
    auto leaves = CreateMapEffect(EffectCatalogue::Get(EffectId::VineClearEffect), vine->Object().Position());
    auto emitter = leaves ? leaves->Object().Find<MeshEmitterEffectController>() : nullptr;
    if (!emitter) return;
    emitter->ParticleCountMultiplier = ParticleCountMultiplier;
    emitter->SetEmitterMesh(vine->SharedMesh);
    emitter->PlayEffect();
    _effects.push_back(leaves);
}

void ClearVineController::animateNonVineMaterial(const Cleared& other, float delay) {
    auto material = other.now;
    other.mesh->SetSharedMaterial(material);
    // Without a colour there is nothing to fade. This is the case that can switch the object off
    // in the middle of ClearVines.
    if (!material->Has(NON_VINE_PROPERTY_COL)) return Hide(other);
    // Scales the alpha that the material had at the start, so a mesh with 0.5 is at 0.25 when the
    // share is 0.5.
    auto fade = [material, color = material->ColorOf(NON_VINE_PROPERTY_COL)](float share) {
        material->SetColor(NON_VINE_PROPERTY_COL, color.WithAlpha(color.a * (1 - share)));
    };
    engine::Schedule->Value(this, 0.f, 1.f, VineClearDuration, fade)
        .With(Ease::InOutSine)
        .Delay(VineAnticipationDuration + delay)
        .Then(this, [other] { Hide(other); });
}

void ClearVineController::Hide(const Cleared& cleared) {
    if (!cleared.mesh) return;
    // The first material goes back on before the mesh is hidden, so that it looks whole when it is
    // switched on again.
    cleared.mesh->SetSharedMaterial(cleared.before);
    cleared.mesh->Object().SetActive(false);
}

void ClearVineController::clearMaterials() {
    _vines.clear();
    _nonVines.clear();
}

void ClearVineController::resetAll() {
    // The tweens stop first, or they could go on to hide meshes that have just been given back.
    engine::CancelTweens(this);
    for (auto* list : {&_vines, &_nonVines})
        for (auto& cleared : *list)
            if (cleared.mesh) cleared.mesh->SetSharedMaterial(cleared.before);
    clearMaterials();
    for (auto& leaves : std::exchange(_effects, {}))
        if (leaves) engine::Destroy(&leaves->Object());
}
