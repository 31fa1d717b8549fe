/*
 * Turns a spoilt pond into a healed one, either at once through ShowFixed or in steps that are
 * registered by name. AnimatePondFix starts the clip and a timer for the water, while vines, spots
 * and effects are handed on to their own controllers. SwapModel walks through SwapPairs with
 * _model as its place, so one call mends one pair. Frogs come only with ShowFixed, and the hopping
 * ones are remembered so that they can be sent away.
 */
#include "world/healing/clear_pond_controller.h"
#include "core/constants/layers.h"
#include "core/util/objects.h"
#include "effects/effect_controller.h"
#include "engine/animation/animator.h"
#include "engine/animation/clip_player.h"
#include "engine/render/mesh.h"
#include "services/assets/asset_loader.h"
#include "world/animals/base_world_walker.h"
#include "world/healing/clear_fog_spot_controller.h"
#include "world/healing/clear_vine_controller.h"
#include "world/healing/poof_effect_locator.h"
#include "world/map_effect.h"

static const Register<ClearPondController> registered("ClearPondController");

void ClearPondController::WaterBody::Describe(Fields& fields) { ENGINE_FIELDS(Mesh, CleanMaterial); }
void ClearPondController::ModelSwapPair::Describe(Fields& fields) {
    ENGINE_FIELDS(Broken, Fixed, PoofEffectLocators, ScaleModelWhenSwap);
}
void ClearPondController::Describe(Fields& fields) {
    ENGINE_FIELDS(WaterBodies, ClearingAnimation, HealEffectLocator, HealingEffectData, DirtyPondEffect,
                  FixedPondEffect, Vines, Spots, SwapPairs, FrogLocators, WanderTileName, Debug);
    fields("ShowBroken", &ClearPondController::ShowBroken);
    fields("ShowFixed", &ClearPondController::ShowFixed);
    fields("AnimatePondFix", &ClearPondController::AnimatePondFix);
    fields("PlayMainHealingEffect", &ClearPondController::PlayMainHealingEffect);
    fields("ClearVine", &ClearPondController::ClearVine);
    fields("StopDirtyPondEffect", &ClearPondController::StopDirtyPondEffect);
    fields("StartCleanPondEffect", &ClearPondController::StartCleanPondEffect);
    fields("ClearFogSpot", &ClearPondController::ClearFogSpot);
    fields("SwapModel", &ClearPondController::SwapModel);
    fields("SwapAllModels", &ClearPondController::SwapAllModels);
}

void ClearPondController::OnEnabled() {
    if (Debug) AnimatePondFix();
}
void ClearPondController::OnDestroyed() { SendHoppingFrogsAway(); }

// ---------------------------------------------------------------------- Before and after

void ClearPondController::ShowBroken() {
    CGUtil::SetActive(Vines, true);
    CGUtil::SetActive(Spots, true);
    ToggleAllBrokenFixedModel(false);
}

// May be called again: water and pairs end up the same, the sitting frogs are not spawned twice,
// and the hopping ones are replaced.
void ClearPondController::ShowFixed() {
    swapWaterMaterials();
    CGUtil::SetActive(DirtyPondEffect, false);
    StartCleanPondEffect();
    CGUtil::SetActive(Vines, false);
    if (Spots) Spots->ShowFixed();
    ToggleAllBrokenFixedModel(true);
    SpawnFrogs();
    SpawnHoppingFrogs();
}

// Sets all pairs without clouds or scaling, and leaves _model where it is.
void ClearPondController::ToggleAllBrokenFixedModel(bool fix) {
    for (auto& pair : SwapPairs) {
        CGUtil::SetActive(pair.Broken, !fix);
        CGUtil::SetActive(pair.Fixed, fix);
    }
}

void ClearPondController::swapWaterMaterials() {
    constexpr auto clean = "_Blend";
    for (auto& water : WaterBodies) {
        if (!water.Mesh) continue;
        // A clean material wins over the blend value. Without one, the shared material is only
        // asked whether it has _Blend, and the 1 goes to the mesh's own material. Water with
        // neither stays as it is.
        if (water.CleanMaterial)
            water.Mesh->SetSharedMaterial(water.CleanMaterial);
        else if (water.Mesh->SharedMaterial() && water.Mesh->SharedMaterial()->Has(clean))
            water.Mesh->OwnMaterial().SetFloat(clean, 1);
    }
}

// ---------------------------------------------------------------------- The steps of the healing

void ClearPondController::AnimatePondFix() {
    auto clip = ClearingAnimation && !ClearingAnimation->Clips.empty() ? ClearingAnimation->Clips.front() : nullptr;
    // Without a first clip no timer is set either, so the water stays as it is.
    if (!clip) return;
    ClearingAnimation->Play();
    // The water is not a step that the clip can call by name. It turns clean when the clip's
    // length has passed: after 4 seconds for a clip of 4 seconds.
    After(float(clip->Duration()), [this] { swapWaterMaterials(); });
}

void ClearPondController::PlayMainHealingEffect() {
    Ref<SceneObject> place = HealEffectLocator ? HealEffectLocator : Ref<SceneObject>(&Object());
    CreateMapEffect(HealingEffectData, place->Position(), place);
}
void ClearPondController::ClearVine() {
    if (Vines) Vines->ClearVines();
}
void ClearPondController::StopDirtyPondEffect() {
    if (DirtyPondEffect) DirtyPondEffect->StopEffect();
}
void ClearPondController::StartCleanPondEffect() {
    if (!FixedPondEffect) return;
    FixedPondEffect->Object().SetActive(true);
    FixedPondEffect->PlayEffect();
}
void ClearPondController::ClearFogSpot() {
    if (Spots) Spots->AnimateFogClear();
}

void ClearPondController::SwapModel() {
    if (_model >= SwapPairs.size()) return;
    // _model moves on before the pair is shown, so a pair is taken once, even while its tween
    // still runs. With 3 pairs the calls mend 0, 1 and 2, and a fourth returns above.
    auto& pair = SwapPairs[_model++];
    if (pair.ScaleModelWhenSwap) return SwapModelTween(pair);
    CGUtil::SetActive(pair.Broken, false);
    CGUtil::SetActive(pair.Fixed, true);
    for (auto& cloud : pair.PoofEffectLocators)
        if (cloud) cloud->Poof();
}
void ClearPondController::SwapAllModels() {
    while (_model < SwapPairs.size()) SwapModel();
}

// Broken shrinks to 0.95 in 0.4 seconds, then Fixed takes its place at 0.95 and grows to 1 in
// another 0.4. That makes 0.8 seconds for a pair, or 0.4 without Broken.
void ClearPondController::SwapModelTween(const ModelSwapPair& pair) {
    constexpr float small = 0.95f, seconds = 0.4f;
    // Holds a reference into SwapPairs and may run after this method has returned, so the vector
    // must not change its size until the shrinking is over.
    auto exchange = [&pair] {
        if (pair.Broken) {
            // Gets its full size back while hidden, so that ShowBroken can show it whole again.
            pair.Broken->SetActive(false);
            pair.Broken->SetLocalScale(1);
        }
        if (pair.Fixed) {
            pair.Fixed->SetActive(true);
            pair.Fixed->SetLocalScale(small);
            engine::Scale(pair.Fixed, 1, seconds).With(Ease::OutBack);
        }
        for (auto& cloud : pair.PoofEffectLocators)
            if (cloud) cloud->Poof();
    };
    if (!pair.Broken) return exchange();
    engine::Scale(pair.Broken, small, seconds).With(Ease::InBack).Then(this, exchange);
}

// ---------------------------------------------------------------------- Frogs

void ClearPondController::SpawnFrogs() {
    if (!std::exchange(_loadFrog, false)) return;
    for (auto& place : FrogLocators) {
        if (!place) continue;
        AssetLoader::Spawn<AssetLoader>(&Object(), "PfFrog.prefab", [this, place](Ref<SceneObject> frog) {
            // The place is looked at again here, as it may have gone since the frog was asked for.
            if (!frog || !place) return;
            CGUtil::SetLayerAll(frog, GameConst::UL_WORLD_CHARACTER);
            frog->SetParent(&Object());
            frog->SetPosition(place->Position());
            frog->SetRotation(place->Rotation());
            // Each at another point, or they would move as one.
            if (auto animator = frog->FindBelow<engine::Animator>())
                animator->Play("Win01", 0, engine::Chance->Share());
        });
    }
}

void ClearPondController::SendHoppingFrogsAway() {
    for (auto& frog : std::exchange(_hoppingFrogs, {}))
        if (!CGUtil::IsNullOrDestroyed(frog)) AssetLoader::Despawn(&Object(), frog);
}

void ClearPondController::SpawnHoppingFrogs() {
    if (WanderTileName.empty()) return;
    constexpr int frogs = 2;
    constexpr float speed = 1.5f;
    // The frogs of an earlier call go first, so that a repeated ShowFixed doesn't add two more to
    // them.
    SendHoppingFrogsAway();
    for (int i = 0; i < frogs; i++)
        AssetLoader::Spawn<AssetLoader>(&Object(), "PfFrogWander.prefab", [this](Ref<SceneObject> frog) {
            if (!frog) return;
            _hoppingFrogs.push_back(frog);
            CGUtil::SetLayerAll(frog, GameConst::UL_WORLD_CHARACTER);
            frog->SetParent(&Object());
            auto walker = frog->Find<BaseWorldWalker>();
            if (!walker) walker = frog->Add<BaseWorldWalker>();
            // Speed, zone and clips are given before Init, so new settings belong above it.
            walker->SetSpeed(speed);
            walker->SetWalkZone(WanderTileName);
            walker->SetAnims("WinJump03", "WinJump03");
            walker->Init();
        });
}
