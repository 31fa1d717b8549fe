/*
 * Swaps the materials of the renderers below an object for animated copies and puts the old ones
 * back. Init records each renderer with its own material and a copy, and AnimateMaterial works
 * from that list, so it has nothing to animate before Init. A tween changes the values of the copy
 * for 1.5 seconds, and its end restores the renderer.
 */
#include "effects/rainbow_charge.h"
#include "core/log/log.h"
#include "engine/render/material.h"
#include "engine/render/renderer.h"

static const Register<RainbowChargeMaterialController> registered("RainbowChargeMaterialController");

void RainbowChargeMaterialController::Describe(Fields& fields) {
    ENGINE_FIELDS(EffectMaterial, RampCurve, DebugMode);
    fields("Init", &RainbowChargeMaterialController::Init);
    fields("PlayMaterialEffect", &RainbowChargeMaterialController::PlayMaterialEffect);
}

void RainbowChargeMaterialController::OnEnabled() {
    if (!DebugMode) return;
    Log::Warning(this, "Debug mode is on for rainbow charge material controller");
    AnimateMaterial();
}

// An effect from a pool asks for it at each use.
void RainbowChargeMaterialController::Init() {
    // A second search during a shimmer would take the copy for the renderer's own material, and
    // the old one would not come back.
    if (!_dataList.empty()) return;
    for (auto& part : Object().FindAllBelow<engine::Renderer>(Self::Include)) {
        auto own = part->SharedMaterial();
        if (!own) continue;
        auto copy = EffectMaterial ? EffectMaterial->Copy() : nullptr;
        // Sprites bring their own picture, meshes have it in their material.
        if (auto texture = copy ? own->TextureOf("_MainTex") : nullptr) copy->SetTexture("_MainTex", texture);
        _dataList.push_back({part, own, copy});
    }
}

void RainbowChargeMaterialController::AnimateMaterial() {
    constexpr float seconds = 1.5f, startRim = 0.75f, endRim = 2, rainbow = 0.75f;
    for (auto& [part, own, copy] : _dataList) {
        if (!part || !copy) continue;
        part->SetSharedMaterial(copy);
        engine::Schedule
            ->Value(&part->Object(), 0.f, 1.f, seconds,
                    [this, copy = copy](float time) {
                        // Where the curve gives 1, the strength is 0.75 and the rim 0.75 + 1.25 *
                        // 0.75 = 1.6875.
                        float strength = RampCurve.At(time) * rainbow;
                        copy->SetFloat("_RainbowMultiplier", strength);
                        copy->SetFloat("_RimAmount", startRim + (endRim - startRim) * strength);
                    })
            .Then(&part->Object(), [part = part, own = own] { part->SetSharedMaterial(own); });
    }
}

void RainbowChargeMaterialController::DestroyInstancedMaterials() {
    for (auto& [part, own, copy] : std::exchange(_dataList, {})) {
        if (!part) continue;
        // The tweens belong to the renderer's object, which can outlive this component, so they
        // have to be ended here.
        engine::CancelTweens(&part->Object());
        part->SetSharedMaterial(own);
    }
}
