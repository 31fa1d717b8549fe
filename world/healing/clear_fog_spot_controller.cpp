/*
 * Fades all spots through one material, stops what rises from them as the fade begins, and at the
 * end switches the whole object off.
 */
#include "world/healing/clear_fog_spot_controller.h"
#include "core/util/objects.h"
#include "effects/effect_controller.h"
#include "engine/render/mesh.h"

static const Register<ClearFogSpotController> registered("ClearFogSpotController");

void ClearFogSpotController::Describe(Fields& fields) {
    ENGINE_FIELDS(FogMat, FogSpotEffect, Delay, FadeDuration);
    fields("AnimateFogClear", &ClearFogSpotController::AnimateFogClear);
}

void ClearFogSpotController::AnimateFogClear() {
    // One copy for all spots, so that a single _Fade value moves them together and FogMat itself
    // keeps its values.
    auto material = FogMat ? FogMat->Copy() : nullptr;
    if (material)
        for (auto& spot : Object().FindAllBelow<engine::MeshView>()) spot->SetSharedMaterial(material);
    After(Delay, [this] {
        if (FogSpotEffect) FogSpotEffect->StopEffect();
    });
    // Runs without a material too, since its end is what calls ShowFixed.
    engine::Schedule
        ->Value(this, 1.f, 0.f, FadeDuration,
                [material](float left) {
                    if (material) material->SetFloat("_Fade", left);
                })
        .Delay(Delay)
        .Then(this, [this] { ShowFixed(); });
}

void ClearFogSpotController::ShowFixed() {
    CGUtil::SetActive(FogSpotEffect, false);
    Object().SetActive(false);
}
