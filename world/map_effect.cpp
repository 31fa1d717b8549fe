#include "world/map_effect.h"
#include "core/constants/layers.h"
#include "effects/effect_resizer.h"
#include "effects/particle_manager.h"
#include "effects/standing_picture.h"
#include "engine/render/layers.h"

Ref<EffectController> CreateMapEffect(const EffectData& effect, Vector3 position, const Ref<SceneObject>& parent) {
    auto particles = effect.IsNull() ? nullptr : ParticleManager::instance();
    EffectData own = effect;
    own.SpawnFromPool = false;
    auto made = particles ? particles->CreateEffect(own, position, {}, -1, parent) : nullptr;
    if (!made) return {};
    made->Object().SetLayerBelow(engine::Layers->Object(GameConst::UL_WORLD));
    if (!made->Object().Find<StandingPicture>()) made->Object().Add<StandingPicture>();
    return made;
}
Ref<EffectController> CreateMapEffect(EffectId effect, Vector3 position) {
    return CreateMapEffect(EffectCatalogue::Get(effect), position);
}

// In the catalogue it is as large as for a usual thing.
Ref<EffectController> CreateMapEffect(const EffectData& effect, Vector3 position, Vector3 size) {
    auto made = CreateMapEffect(effect, position);
    auto fitting = made ? made->Object().Find<ResizerEffectController>() : nullptr;
    if (!fitting || effect.Size <= 0) return made;
    // Drawn effects stand upright, so that the areas in which their particles begin take the height for their own.
    fitting->Size = Vector3(size.x, size.z, size.y) / effect.Size;
    fitting->Resize();
    fitting->PlayEffect();
    return made;
}
