// The part of the particle manager that places weather over the tiles of the world.
#include "effects/particle_manager.h"

static constinit Global<std::shared_ptr<IWeather>> current;

const IWeather& IWeather::Get() {
    // Makes the plain weather on first use, and again after Set was given nothing.
    if (!*current) *current = std::make_shared<IWeather>();
    return **current;
}
void IWeather::Set(std::shared_ptr<IWeather> weather) { *current = std::move(weather); }

Ref<EffectController> IWeather::Create(const EffectData& effect, std::string_view) const {
    return ParticleManager::Play(effect, {});
}

static bool IsThere(const ParticleManager::Effect& effect) { return effect && !effect->Doomed(); }

void ParticleManager::InstantiateWorldEffect(const std::string& type, const std::string& tile) {
    if (type.empty() || tile.empty()) return;
    // A new effect replaces the old one on its tile. The lookup leaves an empty entry for a tile
    // not seen before, which IsThere reads as absent.
    if (auto& present = _worldEffects[tile]; IsThere(present)) {
        Log::Warning(this, "Effect ({0}) already exists for tile {1}!", present->Object().Name(), tile);
        RemoveWorldEffect(tile, 0.15f);
    }
    // Types other than rain pass empty data, so the weather has only the tile to go by.
    auto made =
        IWeather::Get().Create(type == "rain" ? EffectCatalogue::Get(EffectId::CineRainEffect) : EffectData(), tile);
    if (made) _worldEffects[tile] = made;
}

void ParticleManager::ClearWorldEffect(const std::string& type, const std::string& tile, float delay) {
    if (!type.empty() && !tile.empty()) RemoveWorldEffect(tile, delay);
}

void ParticleManager::RemoveWorldEffect(const std::string& tile, float delay) {
    auto found = _worldEffects.find(tile);
    if (found == _worldEffects.end() || !IsThere(found->second)) return;
    found->second->StopEffect();
    // Keeps the object itself and not its tile: when the delay is over, the tile may hold a new
    // effect, as after a replacement in InstantiateWorldEffect.
    engine::After(&Object(), delay, [object = Ref<SceneObject>(&found->second->Object())] { engine::Destroy(object); });
}

void ParticleManager::ClearWorldEffects() {
    auto manager = instance();
    if (!manager) return;
    // The map is emptied first, so the loop works on a list of its own.
    for (auto& [tile, effect] : std::exchange(manager->_worldEffects, {})) {
        if (!IsThere(effect)) continue;
        effect->StopEffect();
        engine::Destroy(&effect->Object());
    }
}

EffectData ParticleManager::GetTreeOfLifeIdleEffect(int progress) {
    auto& stages = EffectCatalogue::Get(EffectListId::TreeOfLifeIdleEffects);
    // Below 0 or past the last stage the data is empty.
    return progress >= 0 && progress < int(stages.size()) ? stages[std::size_t(progress)] : EffectData();
}
