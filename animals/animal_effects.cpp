/*
 * Puts particle effects on the bones of an animal, as described by small records. These come from
 * a list of named templates, from JSON or from code, and all ways end in the same
 * SpawnAnimalEffectFromData, which finds the bone, creates the effect and plans its end. A second
 * component stands apart from this: some time after its start it lays a ready-made effect on the
 * ground below the animal.
 */
#include "animals/animal_effects.h"
#include "core/log/log.h"
#include "core/util/objects.h"
#include "effects/particle_manager.h"
#include "engine/base/record.h"

static const Register<AnimalEffects> animalEffects("AnimalEffects");
static const Register<PreGameAnimalEffectController> preGame("PreGameAnimalEffectController");

// ---------------------------------------------------------------------- An effect as data

void AnimalEffectData::Describe(Fields& fields) {
    ENGINE_FIELDS(LocatorName, ParentToLocator, EffectPrefabName, AlignToLocator, Duration, PositionOffset);
}

AnimalEffectData AnimalEffectData::AnimalEffectDataFromJson(const std::string& json) {
    constexpr auto source = "an animal's effect";
    // An empty text gives a default record and never reaches the parser.
    if (json.empty()) return {};
    return engine::ReadRecord<AnimalEffectData>(engine::Json::Parse(json, source), source);
}
std::string AnimalEffectData::SerializeEffectData() const { return engine::WriteRecord(*this); }

void AnimalEffects::AnimalEffectTemplate::Describe(Fields& fields) { ENGINE_FIELDS(Name, EffectData); }

void AnimalEffects::Describe(Fields& fields) {
    ENGINE_FIELDS(animalPregameStoppingDelay, AnimalEffectsTemplates);
    // Makes the methods callable by name, as the clips of the animator do.
    fields("SpawnEffectByName", &AnimalEffects::SpawnEffectByName);
    fields("SpawnEffectJson", &AnimalEffects::SpawnEffectJson);
    fields("Chew", &AnimalEffects::Chew);
}

// ---------------------------------------------------------------------- At a bone

AnimalEffects::Effect AnimalEffects::SpawnAnimalEffectFromData(const AnimalEffectData& data) {
    constexpr float untilItIsGone = 0.5f;
    auto bone = data.Locator;
    // A given bone goes first, then one found by name, then the animal itself. A name that isn't
    // found gives no effect rather than one in the wrong place.
    if (!bone) bone = data.LocatorName.empty() ? &Object() : CGUtil::FindChildRecursive(&Object(), data.LocatorName);
    auto manager = ParticleManager::instance();
    if (!bone || !manager || data.EffectPrefabName.empty()) return {};
    // The offset is added as it is and doesn't turn with the bone. With a duration of 2 the effect
    // stops at 2 seconds and lives until 2.5, so its last particles can fade. With 0 it gets no
    // planned stop.
    auto effect = manager->CreateEffect(data.EffectPrefabName, bone->Position() + data.PositionOffset, {},
                                        data.Duration > 0 ? data.Duration + untilItIsGone : -1,
                                        data.ParentToLocator ? bone : nullptr);
    if (!effect) return {};
    CGUtil::SetLayerAll(&effect->Object(), Object().Layer());
    // Turned before it plays, so that the first particles already fly the right way.
    if (data.AlignToLocator) effect->Object().SetRotation(bone->Rotation());
    effect->PlayEffect();
    if (data.Duration > 0) effect->DelayStopEffect(data.Duration);
    return effect;
}

// Takes the record by value, so that the caller's own keeps its name of the effect.
AnimalEffects::Effect AnimalEffects::SpawnAnimalEffectFromData(AnimalEffectData data,
                                                               const EffectData& overrideEffect) {
    data.EffectPrefabName = overrideEffect.GetPrefabName();
    return SpawnAnimalEffectFromData(data);
}

AnimalEffects::Effect AnimalEffects::SpawnEffectByName(const std::string& EffectTemplateName) {
    Effect last;
    if (EffectTemplateName.empty()) return last;
    // Templates may share a name, and then all of them are spawned. The caller gets only the last,
    // which is empty if that one failed.
    for (auto& [name, data] : AnimalEffectsTemplates)
        if (name == EffectTemplateName) last = SpawnAnimalEffectFromData(data);
    return last;
}

AnimalEffects::Effect AnimalEffects::SpawnEffectJson(const std::string& json) {
    try {
        return SpawnAnimalEffectFromData(AnimalEffectData::AnimalEffectDataFromJson(json));
    } catch (const engine::JsonError& error) {
        Log::Warning(this, error.what());
        return {};
    }
}

void AnimalEffects::Chew() {
    // The crumbs hang on the jaw and so follow it while it moves.
    SpawnAnimalEffectFromData({.LocatorName = "nub_lower_jaw", .ParentToLocator = true},
                              EffectCatalogue::Get(EffectId::InteractBananaCrumbEffect));
}

// ---------------------------------------------------------------------- Before a level

void PreGameAnimalEffectController::Describe(Fields& fields) {
    // The name in the data differs from that of the member, so it is written out here.
    fields("_animalBody", animalBody);
    ENGINE_FIELDS(_animalStoppingEffect);
    fields("_animalStoppingDelay", animalStoppingDelay);
}

void PreGameAnimalEffectController::OnStart() {
    CallIn(animalStoppingDelay, &PreGameAnimalEffectController::ShowStoppingEffect);
}

// It lies on the ground, and is turned only to the side to which the animal looks.
void PreGameAnimalEffectController::ShowStoppingEffect() {
    if (!_animalStoppingEffect || !animalBody) return;
    Vector3 place = animalBody->Position();
    // Takes the height 0 instead of the body's own, which may be above the ground.
    _animalStoppingEffect->SetPosition({place.x, 0, place.z});
    Vector3 ahead = animalBody->Rotation() * Vector3(0, 0, 1);
    // Dropping the height keeps the effect flat: an animal that looks along (0, -0.6, 0.8) gives
    // (0, 0, 0.8), with no tilt.
    _animalStoppingEffect->SetRotation(engine::LookRotation({ahead.x, 0, ahead.z}));
    // Comes last, so that the effect is never seen in its old place.
    _animalStoppingEffect->SetActive(true);
}
