#include "world/map_effect.h"
#include "core/constants/layers.h"
#include "effects/particle_manager.h"
#include "effects/standing_picture.h"
#include "engine/render/layers.h"

Ref<EffectController> CreateMapEffect(const EffectData& effect, Vector3 position, const Ref<SceneObject>& parent) {
    auto particles = effect.IsNull() ? nullptr : ParticleManager::instance();
    auto made = particles ? particles->CreateEffect(effect, position, {}, -1, parent) : nullptr;
    if (!made) return {};
    made->Object().SetLayerBelow(engine::Layers->Object(GameConst::UL_WORLD));
    if (!made->Object().Find<StandingPicture>()) made->Object().Add<StandingPicture>();
    return made;
}
Ref<EffectController> CreateMapEffect(EffectId effect, Vector3 position) {
    return CreateMapEffect(EffectCatalogue::Get(effect), position);
}
