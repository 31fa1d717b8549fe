/*
 * Makes and tends the game's effects. Callers reach the current manager through instance() or
 * Play; an effect then passes through CreateEffect, which loads the prefab, takes an object from
 * the pool or makes a new one, finds its controller, dresses it by its data and sets how long it
 * lasts. The functions for blocks, layers and idle pieces choose the data to hand over, and
 * tendrils are also set up afterwards. Results can be empty, since a missing prefab or the switch
 * for particles stops an effect, so callers must check them before use.
 */
#include "effects/particle_manager.h"
#include "app/config/quality_config.h"
#include "board/model/board_config.h"
#include "core/pools/persistent_resources.h"
#include "effects/tendril_effect.h"
#include "engine/render/texture.h"

using engine::Quaternion;

static const Register<ParticleManager> registered("ParticleManager");

namespace {
// Kept outside the manager, so the switch for particles can be set before there is one and stays
// when one is replaced.
struct Current {
    Ref<ParticleManager> manager;
    // Stored as off, so particles are allowed until told otherwise.
    bool isSwitchedOff = false;
};
constinit Global<Current> current;
}

Ref<ParticleManager> ParticleManager::instance() { return current->manager; }
bool ParticleManager::AllowParticles() { return !current->isSwitchedOff; }
void ParticleManager::SetAllowParticles(bool allow) { current->isSwitchedOff = !allow; }

void ParticleManager::Describe(Fields& fields) {
    ENGINE_FIELDS(PreLoadHigh, PreLoadLow, PulseMaterial, BlueModel, RedModel, GreenModel, OrangeModel, PurpleModel,
                  YellowModel, CrossModel, BombModel, BrokenGamePieceGradientBlue, BrokenGamePieceGradientRed,
                  BrokenGamePieceGradientGreen, BrokenGamePieceGradientOrange, BrokenGamePieceGradientPurple,
                  BrokenGamePieceGradientYellow);
}

// ---------------------------------------------------------------------- Life

void ParticleManager::OnCreated() {
    // The manager made last is the one that instance() gives.
    current->manager = this;
    PreLoad();
}

// Only the list for the current quality is loaded. A name that fails is reported and the rest go
// on; empty names are skipped.
void ParticleManager::PreLoad() {
    for (auto& name : QualityConfig::Current().UseLowModels ? PreLoadLow : PreLoadHigh)
        if (!name.empty() && !PersistentResources::Load(name)) Log::Warning(this, "Failed to preload " + name);
}

// The pool exists only from here on: until then SpawnPooled gives nothing, while effects that
// aren't pooled can already be made.
void ParticleManager::OnStart() {
    ParticlesPool.emplace(0, 10);
    ResetWarpEffect();
}

void ParticleManager::OnDestroyed() { ResetWarpEffect(); }

void ParticleManager::OnLowMemory() {
    if (ParticlesPool) ParticlesPool->Cull();
}

// Does nothing unless the quality asks for lean memory, so elsewhere the pool keeps its objects.
void ParticleManager::ResetSpawnPool() {
    if (ParticlesPool && QualityConfig::Current().LeanMemory) ParticlesPool->Clear();
}

// ---------------------------------------------------------------------- Any effect

ParticleManager::Prefab ParticleManager::LoadPrefab(const EffectData& data) const {
    const std::string& name = data.GetPrefabName();
    auto prefab = name.empty() ? nullptr : engine::Resources->Peek<Template>(name);
    // A failure brings two warnings: the first gives the reason, the second is common to both
    // reasons.
    if (name.empty())
        Log::Warning(this, "Effect prefab name not defined.");
    else if (!prefab)
        Log::Warning(this, "No effect prefab of name " + name + " found in the Resources folder");
    if (!prefab) Log::Warning(this, "Could not load effect prefab");
    return prefab;
}

ParticleManager::Effect ParticleManager::Play(const EffectData& data, Vector3 position, engine::Quaternion rotation,
                                              float overrideDuration, Ref<SceneObject> parent) {
    // With no manager there is no effect, and no warning.
    auto manager = instance();
    return manager ? manager->CreateEffect(data, position, rotation, overrideDuration, parent) : nullptr;
}
ParticleManager::Effect ParticleManager::CreateEffect(const EffectData& data, Vector3 position, Quaternion rotation,
                                                      float overrideDuration, Ref<SceneObject> parent) {
    auto prefab = LoadPrefab(data);
    if (!prefab) return {};
    // The data's own angle comes on top of the turn asked for: 90 about z and an Angle of 30 give
    // 120.
    rotation = rotation * engine::FromAngles({0, 0, data.Angle});
    // The parent goes only to a new object here; a pooled one gets it further down.
    auto object =
        data.SpawnFromPool ? SpawnPooled(prefab, position, rotation) : MakeNew(prefab, position, rotation, parent);
    if (!object) return {};
    auto effect = object->Find<EffectController>();
    if (!effect) {
        Log::Warning(this, "No EffectController script attached to effect for " + object->Name());
        return {};
    }
    // Done at every use, since an object from the pool may still wear the look of its last one.
    if (auto look = object->Find<EffectLook>()) look->Wear(data);
    if (!data.SpawnFromPool) {
        // Here 0 means the effect's own duration, while a pooled effect takes 0 as given. Below 0,
        // both use the effect's own.
        float seconds = overrideDuration > 0 ? overrideDuration : effect->OveralDuration;
        // A persistent effect gets no end here, so it stays until someone removes it.
        if (!effect->Persistent) object->Add<EffectSelfDestruct>()->StartSelfDestruct(seconds);
        return effect;
    }
    // Only now, so that it keeps its size below a parent of another one.
    Ref<SceneObject> above = parent ? parent : Ref<SceneObject>(&Object());
    object->SetParent(above);
    // The camera of its last use may have been another.
    object->SetLayerBelow(above->Layer());
    auto pooled = object->Find<EffectPoolObject>();
    // Added at an object's first use and found again at later ones; Init sets the time anew for
    // each use.
    if (!pooled) pooled = object->Add<EffectPoolObject>();
    pooled->Init(overrideDuration >= 0 ? overrideDuration : effect->OveralDuration);
    return effect;
}

ParticleManager::Effect ParticleManager::CreateEffect(const std::string& prefabName, Vector3 position,
                                                      Quaternion rotation, float overrideDuration,
                                                      Ref<SceneObject> parent) {
    EffectData data;
    data.EffectPrefabName = prefabName;
    // Asked here already, so a bad name brings one short warning instead of the two from
    // LoadPrefab.
    if (prefabName.empty() || !engine::Resources->Peek<Template>(prefabName)) {
        Log::Warning(this, "Could not load effect prefab");
        return {};
    }
    return CreateEffect(data, position, rotation, overrideDuration, parent);
}

ParticleManager::Effect ParticleManager::CreateInterfaceEffect(EffectId id, Vector3 position,
                                                               const Ref<SceneObject>& parent) {
    constexpr float pixels = 100;
    auto effect = Play(id, position, {}, -1, parent);
    // Multiplies the scale the object has instead of setting it: 0.5 becomes 50.
    if (effect) effect->Object().SetLocalScale(effect->Object().LocalScale() * pixels);
    return effect;
}

Ref<SceneObject> ParticleManager::SpawnPooled(const Prefab& prefab, Vector3 position, Quaternion rotation) {
    // Empty without a warning: either particles are off, or OnStart has not made the pool yet.
    if (!AllowParticles() || !ParticlesPool) return {};
    auto object = ParticlesPool->Spawn(prefab, position, rotation);
    if (!object) Log::Warning(this, "Could not spawn effect prefab " + prefab->Name());
    return object;
}

Ref<SceneObject> ParticleManager::MakeNew(const Prefab& prefab, Vector3 position, Quaternion rotation,
                                          const Ref<SceneObject>& parent) {
    if (!AllowParticles()) return {};
    // Without a parent the new object goes below the manager's own.
    auto object = engine::Instantiate(prefab, position, rotation, parent ? parent : Ref<SceneObject>(&Object()));
    if (!object) Log::Warning(this, "Could not instantiate effect prefab " + prefab->Name());
    return object;
}

// ---------------------------------------------------------------------- Blocks

ParticleManager::Effect ParticleManager::CreateBlockBreakEffect(Vector3 position, BlockColors blockColor,
                                                                BlockTypes blockType) {
    // A type with no case gives an empty effect without a warning. ROCK, for one, has only its
    // layers, in CreateLayerBreakEffect.
    switch (blockType) {
    case BlockTypes::MATCH: return CreateEffect(GetBlockBreakAnimationDataFromColor(blockColor), position);
    case BlockTypes::WAFFLE: return CreateEffect(EffectId::BlockBreakStoneEffect, position);
    case BlockTypes::ICE: return CreateEffect(EffectId::BlockBreakIceEffect, position);
    case BlockTypes::SHOE: return CreateEffect(EffectId::ShoeBreakEffect, position);
    case BlockTypes::FLAN: return CreateEffect(EffectId::BlockBreakFlanEffect, position);
    case BlockTypes::METAL_ROCK: return CreateEffect(EffectId::BlockBreakMetalEffect, position);
    case BlockTypes::CAGE: return CreateEffect(EffectId::BlockBreakCageEffect, position);
    case BlockTypes::SPREADABLE: return CreateEffect(EffectId::BlockBreakSnowEffect, position);
    case BlockTypes::BLOCK_HIDER: return CreateEffect(EffectId::BlockBreakBlockHiderEffect, position);
    case BlockTypes::OBSTACLE_BUILDER: return CreateEffect(EffectId::BlockBreakObstacleBuilderEffect, position);
    case BlockTypes::BOX: return CreateEffect(EffectId::BlockBreakBoxEffect, position);
    case BlockTypes::STATUE: return CreateEffect(EffectId::BlockBreakStatueEffect, position);
    case BlockTypes::MOBILE_METAL_ROCK: return CreateEffect(EffectId::BlockBreakMetalEffect, position);
    case BlockTypes::VINE: return CreateEffect(EffectId::BlockBreakVineEffect, position);
    case BlockTypes::ICE_CAGE: return CreateEffect(EffectId::BlockBreakIceCageEffect, position);
    case BlockTypes::MOVING_CAGE: return CreateEffect(EffectId::BlockBreakMovingCageEffect, position);
    case BlockTypes::COVERCANNON: return CreateEffect(EffectId::BlockBreakCoverCannonEffect, position);
    case BlockTypes::STATIONARY_COLOR_BLOCK:
    case BlockTypes::WILDBOX:
        // NONE is taken out first, because the colour then serves as the index into the list,
        // whose order must follow BlockColors. at() throws for a colour past the end of the list.
        if (blockColor == BlockColors::NONE) return CreateEffect(EffectId::BlockBreakColoredPieEffect, position);
        return CreateEffect(EffectCatalogue::Get(EffectListId::PaintedWoodBreakEffects).at(std::size_t(blockColor)),
                            position);
    default: return {};
    }
}

const EffectData& ParticleManager::GetBlockBreakAnimationDataFromColor(BlockColors blockColor) {
    // The result is a reference, so the empty data must outlast the call.
    static const EffectData none;
    switch (blockColor) {
    case BlockColors::BLUE: return EffectCatalogue::Get(EffectId::BlockBreakBlueEffect);
    case BlockColors::RED: return EffectCatalogue::Get(EffectId::BlockBreakRedEffect);
    case BlockColors::GREEN: return EffectCatalogue::Get(EffectId::BlockBreakGreenEffect);
    case BlockColors::ORANGE: return EffectCatalogue::Get(EffectId::BlockBreakOrangeEffect);
    case BlockColors::PURPLE: return EffectCatalogue::Get(EffectId::BlockBreakPurpleEffect);
    case BlockColors::YELLOW: return EffectCatalogue::Get(EffectId::BlockBreakYellowEffect);
    case BlockColors::NONE: return none;
    }
    // Reached only by a value that has no case above; NONE is expected and gives empty data
    // without a warning here.
    Log::Warning(typeid(ParticleManager), "Unknown block color " + std::to_string(int(blockColor)));
    return none;
}

void ParticleManager::CreateLayerBreakEffect(Vector3 position, int layerIndex, BlockTypes blockType) {
    struct Layers {
        BlockTypes type;
        EffectListId effects;
        const char* word;
    };
    // Ties each layered type to its list and to its word for the log. Another layered type needs
    // only a row here.
    static constexpr Layers all[] = {
        {BlockTypes::WAFFLE, EffectListId::StoneLayerBreakEffects, "stone"},
        {BlockTypes::ROCK, EffectListId::GoopLayerBreakEffects, "rock"},
        {BlockTypes::FLAN, EffectListId::FlanLayerBreakEffects, "flan"},
        {BlockTypes::SPREADABLE, EffectListId::SnowLayerBreakEffects, "snow"},
        {BlockTypes::BLOCK_HIDER, EffectListId::BlockHiderLayerBreakEffects, "block hider"},
        {BlockTypes::BOX, EffectListId::BoxLayerBreakEffects, "box"},
        {BlockTypes::STATUE, EffectListId::StatueLayerBreakEffects, "statue"}};
    auto layers = std::ranges::find(all, blockType, &Layers::type);
    // A type without layers is no error and passes silently, while an index outside the list is
    // reported: with three effects 0 to 2 play, and -1 or 3 is logged.
    if (layers == std::end(all)) return;
    auto& effects = EffectCatalogue::Get(layers->effects);
    if (layerIndex >= 0 && layerIndex < int(effects.size()))
        CreateEffect(effects[std::size_t(layerIndex)], position);
    else
        Log::Warning(this, "Effect not found for " + std::string(layers->word) + " break layer " +
                               std::to_string(layerIndex));
}

ParticleManager::Effect ParticleManager::CreateBlockIdleEffect(Vector3 position, BlockTypes blockType,
                                                               Ref<SceneObject> parent) {
    // -1 leaves the duration to the effect, pooled or not.
    auto create = [&](EffectId id) { return CreateEffect(id, position, {}, -1, parent); };
    switch (blockType) {
    case BlockTypes::ROW_BREAKER: return create(EffectId::BlockIdleLineRowEffect);
    case BlockTypes::COLUMN_BREAKER: return create(EffectId::BlockIdleLineColumnEffect);
    case BlockTypes::X_BREAKER: return create(EffectId::BlockIdleXEffect);
    case BlockTypes::BOMB_BREAKER: return create(EffectId::BlockIdleBombEffect);
    case BlockTypes::RAINBOW: return create(EffectId::BlockIdleRainbowEffect);
    case BlockTypes::ROCKET: return create(EffectId::BlockIdleButterflyEffect);
    case BlockTypes::SHOE: return create(EffectId::BlockIdleShoeEffect);
    case BlockTypes::GENERATOR: return create(EffectId::BlockIdleGeneratorEffect);
    default: return {};
    }
}

// ---------------------------------------------------------------------- Tendrils

ParticleManager::Effect ParticleManager::CreateRainbowTendrilEffect(Vector3 position, float length, float vOffset,
                                                                    Quaternion rotation) {
    auto effect = CreateEffect(EffectId::RainbowTendrilEffect, position, rotation);
    // The effect may be empty; SetUpTendrilEffect copes with that, and the caller gets it back
    // empty.
    SetUpTendrilEffect(effect, length, vOffset, -1);
    return effect;
}

ParticleManager::Effect ParticleManager::CreateWishingWellTendrilEffect(Vector3 position, float length, float vOffset,
                                                                        float duration, Quaternion rotation) {
    auto effect = CreateEffect(EffectId::WishingWellTendrilEffect, position, rotation);
    SetUpTendrilEffect(effect, length, vOffset, duration);
    return effect;
}

void ParticleManager::SetUpTendrilEffect(const Effect& effect, float length, float vOffset, float duration) {
    if (!effect) return;
    auto tendril = effect->Object().Find<TendrilEffect>();
    // The effect plays on without its length, and the caller still gets it.
    if (!tendril) return Log::Warning(this, "TendrilEffect not attached to gameobject " + effect->Object().Name());
    auto& config = BoardConfig::instance();
    tendril->SetVOffset(vOffset);
    // Both kinds of tendril take their tiling and scroll speed from the rainbow's settings.
    tendril->SetVTiling(config.RainbowTendrilVTile);
    tendril->StartTendrilAnimation(length, duration, 0);
    tendril->SetVScrollSpeed(config.RainbowTendrilVScrollSpeed);
}

// ---------------------------------------------------------------------- Models of pieces

Ref<SceneObject> ParticleManager::CreateGamePieceModel(const BlockModel& block) {
    switch (block.Type()) {
    // Line and X breakers give nothing, and that is expected, so it isn't logged; a type without a
    // case is.
    case BlockTypes::ROW_BREAKER:
    case BlockTypes::COLUMN_BREAKER:
    case BlockTypes::X_BREAKER: return {};
    case BlockTypes::BOMB_BREAKER: return engine::Instantiate(BombModel);
    default:
        Log::Warning(this, "Invalid block type game piece combo " + std::string(engine::NameOf(block.Type())));
        return {};
    }
}

Ref<SceneObject> ParticleManager::InstantiateCoreGamePieceModel(BlockColors color) {
    // Models aren't effects: they are made straight from their templates, without the pool, a
    // parent or the check for particles, and nothing here removes them.
    switch (color) {
    case BlockColors::BLUE: return engine::Instantiate(BlueModel);
    case BlockColors::RED: return engine::Instantiate(RedModel);
    case BlockColors::GREEN: return engine::Instantiate(GreenModel);
    case BlockColors::ORANGE: return engine::Instantiate(OrangeModel);
    case BlockColors::PURPLE: return engine::Instantiate(PurpleModel);
    case BlockColors::YELLOW: return engine::Instantiate(YellowModel);
    // NONE ends up here as well and is logged, unlike in GetBlockBreakAnimationDataFromColor.
    default: Log::Warning(this, "Unknown color type " + std::string(engine::NameOf(color))); return {};
    }
}
