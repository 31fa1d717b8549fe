#include "ui/rewards/reward_idle.h"
#include "effects/particle_manager.h"
#include "ui/reward_view.h"

void RewardIdle::Start(const Ref<RewardView>& view, float bobbingOffset) {
    constexpr float height = 5, seconds = 3;
    if (!view || !view->Object().Active()) return;
    Ref<SceneObject> object = &view->Object();
    auto glitter =
        ParticleManager::CreateInterfaceEffect(EffectId::GenericRewardIdleEffect, object->Position(), object);
    // The layout above may still have no size, and so no places.
    if (glitter) glitter->Object().SetLocalPosition({});
    Vector3 home = object->LocalPosition();
    auto bob = [object, home, bobbingOffset](float share) {
        float up = height * std::sin(2 * engine::Pi * (share + bobbingOffset));
        object->SetLocalPosition({home.x, home.y + up, home.z});
    };
    engine::Schedule->Value(object, 0.f, 1.f, seconds, bob).Repeat(-1);
}

void RewardIdle::Stop(const Ref<RewardView>& view) {
    auto glitter = view ? view->Object().FindBelow<EffectController>() : nullptr;
    if (!glitter) return;
    glitter->SetSimulationSpeed(2);
    glitter->StopEffect();
}
