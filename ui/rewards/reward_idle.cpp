/*
 * Starts the bobbing and glitter of a visible reward, and later lets the glitter run out.
 */
#include "ui/rewards/reward_idle.h"
#include "effects/particle_manager.h"
#include "ui/bobbing.h"
#include "ui/reward_view.h"

void RewardIdle::Start(const Ref<RewardView>& view, float bobbingOffset) {
    if (!view || !view->Object().Active()) return;
    Ref<SceneObject> object = &view->Object();
    auto glitter =
        ParticleManager::CreateInterfaceEffect(EffectId::GenericRewardIdleEffect, object->Position(), object);
    // The layout above may still have no size, and so no places.
    if (glitter) glitter->Object().SetLocalPosition({});
    Bob(object, bobbingOffset);
}

void RewardIdle::Stop(const Ref<RewardView>& view) {
    auto glitter = view ? view->Object().FindBelow<EffectController>() : nullptr;
    if (!glitter) return;
    // At double speed the glitter that is still in the air is gone in half the time. The bobbing
    // isn't touched here; RewardView::Swell cancels tweens.
    glitter->SetSimulationSpeed(2);
    glitter->StopEffect();
}
