/*
 * Holds one flag, whether the animal is clean, and makes the figure match it. The flag comes from
 * the player's state in Init and then from global events, and each change ends in
 * UpdateCleanState. Dirt means two particle effects and a dirty copy of each material below
 * MeshRenderer. The pairs of clean and dirty materials are kept so that cleaning can give each
 * part its old one back. Init has to come after the animal has its data.
 */
#include "animals/animal_dirty_controller.h"
#include "animals/animal_base.h"
#include "app/config/animals/animal_config.h"
#include "app/player/player_animals.h"
#include "core/events/global_event.h"
#include "core/log/log.h"
#include "core/util/objects.h"
#include "effects/particle_manager.h"
#include "engine/render/renderer.h"

static const Register<AnimalDirtyController> registered("AnimalDirtyController");

// What draws the mud on a figure, and a colour by which it is tinted. Its alpha fades the mud.
constexpr auto SHADER_PARAM_CHARACTERDIRTY = "_CHARACTERDIRTY_ON";
constexpr auto SHADER_PARAM_DIRTY_COL = "_DirtyColor";

void AnimalDirtyController::Describe(Fields& fields) { ENGINE_FIELDS(MeshRenderer, BodyEffect, GroundEffect); }

void AnimalDirtyController::OnCreated() {
    _animalBase = Object().Find<AnimalBase>();
    GlobalEvent->AnimalCleanedEvent.Register(this, &AnimalDirtyController::OnAnimalClean);
    GlobalEvent->AnimalDirtyEvent.Register(this, &AnimalDirtyController::OnAnimalDirty);
}
void AnimalDirtyController::OnDestroyed() {
    GlobalEvent->AnimalCleanedEvent.UnRegister(this, &AnimalDirtyController::OnAnimalClean);
    GlobalEvent->AnimalDirtyEvent.UnRegister(this, &AnimalDirtyController::OnAnimalDirty);
}

// ---------------------------------------------------------------------- Whether it is clean

void AnimalDirtyController::Init() {
    // Without an animal or its data the flag keeps its value, which is clean at first.
    if (_animalBase && _animalBase->Data()) _isClean = PlayerState::GetAnimalClean(_animalBase->Data()->Name);
    if (!MeshRenderer) Log::Warning(this, "Mesh not hooked up to animal dirty controller script " + Object().Name());
    UpdateCleanState(false, 0);
}
void AnimalDirtyController::OnEnabled() {
    // Dirt needs particles, so without a manager the figure is left as it is until the next
    // update.
    if (ParticleManager::instance()) UpdateCleanState(false, 0);
}
void AnimalDirtyController::SetUIAnimal() {
    // Sets the flag of this figure only. The player's state isn't touched.
    _isClean = true;
    UpdateCleanState(false, 0);
}

// Events name the animal by its Name, not by its number. Without data nothing is its own.
bool AnimalDirtyController::IsOwn(const std::string& animalId) const {
    return _animalBase && _animalBase->Data() && _animalBase->Data()->Name == animalId;
}
void AnimalDirtyController::OnAnimalClean(std::string animalId, bool anim, float animDuration) {
    if (IsOwn(animalId)) _isClean = true;
    UpdateCleanState(anim, animDuration);
}
void AnimalDirtyController::OnAnimalDirty(std::string animalId) {
    if (IsOwn(animalId)) _isClean = false;
    UpdateCleanState(false, 0);
}

void AnimalDirtyController::UpdateCleanState(bool anim, float animDuration) {
    if (_isClean)
        MakeClean(anim, animDuration);
    else
        MakeDirty();
}

// ---------------------------------------------------------------------- Dirty

void AnimalDirtyController::MakeDirty() {
    // Only a missing effect is created, so calling this again on a dirty animal doesn't pile up
    // particles.
    if (!_mainDirtyEffect) _mainDirtyEffect = CreateEffect(BodyEffect, EffectId::CharacterDirtyBodyEffect, "spine_2");
    if (!_groundDirtyEffect)
        _groundDirtyEffect = CreateEffect(GroundEffect, EffectId::CharacterDirtyGroundEffect, "root");
    // It may have been half washed.
    _washing.Cancel();
    // Gives copies from an earlier call their full mud back. Those made below start with the alpha
    // of their material.
    ShowDirt(1);
    if (!MeshRenderer) return;
    for (auto& part : MeshRenderer->FindAllBelow<engine::Sprite>(Self::Include, Hidden::Include))
        part->SetSharedMaterial(DirtyTwinOf(part->SharedMaterial()));
}

// Gives one copy per material, so parts that shared a material still share one afterwards.
std::shared_ptr<engine::Material>
AnimalDirtyController::DirtyTwinOf(const std::shared_ptr<engine::Material>& material) {
    // A part that is already dirty finds its own material here, so no copy of a copy is made.
    for (auto& [clean, dirty] : _twins)
        if (material == clean || material == dirty) return dirty;
    // A part without a material gets a copy of the usual one, but the pair remembers null, and
    // cleaning gives it null again.
    auto look = material ? material : engine::Resources->Load<engine::Material>("Materials/Figure");
    // A material that has no colour for mud can't show any, so the part keeps it and no pair is
    // stored.
    if (!look || !look->Has(SHADER_PARAM_DIRTY_COL)) return material;
    auto dirty = look->Copy();
    dirty->SetKeyword(SHADER_PARAM_CHARACTERDIRTY, true);
    _twins.push_back({material, dirty});
    return dirty;
}

Ref<EffectController> AnimalDirtyController::CreateEffect(EffectData& effect, EffectId usual, std::string_view bone) {
    auto place = CGUtil::FindChildRecursive(&Object(), bone);
    if (!place) return {};
    // Fills in the caller's field, so the usual effect is looked up once and then stays there.
    if (effect.IsNull()) effect = EffectCatalogue::Get(usual);
    auto made = ParticleManager::Play(effect, place->Position(), {}, -1, place);
    // Otherwise a camera that draws only the animal's layer would miss the particles.
    if (made) CGUtil::SetLayerAll(&made->Object(), place->Layer());
    return made;
}

// ---------------------------------------------------------------------- Clean

void AnimalDirtyController::MakeClean(bool anim, float animTime) {
    // The particles end at once, also when the mud itself is still to fade.
    EndEffect(_mainDirtyEffect);
    EndEffect(_groundDirtyEffect);
    _washing.Cancel();
    // Without animation, time or dirty copies there is nothing to fade, and the materials change
    // right away.
    if (!anim || animTime <= 0 || _twins.empty()) return CleanMaterials();
    // Fades the alpha of all copies from 1 to 0 and only then swaps the materials, so that the
    // swap isn't seen.
    _washing = engine::Schedule->Value(_washer, 1.f, 0.f, animTime, [this](float strength) { ShowDirt(strength); })
                   .Then(_washer, [this] { CleanMaterials(); });
}

void AnimalDirtyController::EndEffect(Ref<EffectController>& effect) {
    // Empties the field first, so that the next MakeDirty creates a new effect even while this one
    // dies away.
    auto ending = std::exchange(effect, nullptr);
    if (!ending) return;
    ending->StopEffect();
    // Leaves one second for particles that are already in the air.
    engine::DestroyAfter(&ending->Object(), 1);
}

void AnimalDirtyController::ShowDirt(float strength) {
    for (auto& twin : _twins) {
        auto color = twin.Dirty->ColorOf(SHADER_PARAM_DIRTY_COL);
        // Only the alpha changes, so each material keeps its own tint of mud.
        twin.Dirty->SetColor(SHADER_PARAM_DIRTY_COL, color.WithAlpha(strength));
    }
}

// Somebody else may have given a part another material meanwhile.
void AnimalDirtyController::CleanMaterials() {
    // Takes the pairs out of the field, so a second call does nothing and the next dirt starts
    // with new copies.
    auto twins = std::exchange(_twins, {});
    if (twins.empty() || !MeshRenderer) return;
    for (auto& part : MeshRenderer->FindAllBelow<engine::Sprite>(Self::Include, Hidden::Include)) {
        auto twin = std::ranges::find(twins, part->SharedMaterial(), &Twin::Dirty);
        if (twin != twins.end()) part->SetSharedMaterial(twin->Clean);
    }
}
