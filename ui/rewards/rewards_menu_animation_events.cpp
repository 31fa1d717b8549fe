/*
 * Gives the animation of a reward crate its effects: an explosion, a growing shake and dust.
 * Describe registers the three methods by name, so they can be called through those names. The
 * variant for the mine differs in nothing but the explosion that it picks.
 */
#include "effects/particle_manager.h"
#include "engine/base/random.h"
#include "engine/ui/ui_rect.h"

namespace {

// What the animation of a crate does beside moving it.
class RewardsMenuAnimationEvents : public Component {
public:
    void Describe(Fields& fields) override {
        ENGINE_FIELDS(ExplodeEffectLocator, CrateLocator, DustEffect);
        fields("PlayExplodeEffect", &RewardsMenuAnimationEvents::PlayExplodeEffect);
        fields("PlayBuildupAnimation", &RewardsMenuAnimationEvents::PlayBuildupAnimation);
        fields("PlayDustEffect", &RewardsMenuAnimationEvents::PlayDustEffect);
    }
    void PlayExplodeEffect() {
        if (ExplodeEffectLocator)
            ParticleManager::CreateInterfaceEffect(Explosion(), ExplodeEffectLocator->Position(), ExplodeEffectLocator);
    }

    // The crate shakes more and more.
    void PlayBuildupAnimation() {
        if (!CrateLocator) return;
        Vector3 home = CrateLocator->LocalPosition();
        // Each step draws a new offset from the place where the shaking began, so the crate
        // doesn't wander off. Halfway, at a share of 0.5, it is moved by up to 5 units each way
        // and turned by up to 2.5 degrees.
        engine::Schedule->Value(CrateLocator, 0.f, 1.f, 0.5f, [crate = CrateLocator, home](float share) {
            auto draw = [](float most) { return engine::Chance->Range(-most, most); };
            crate->SetLocalPosition(home + Vector3(draw(10 * share), draw(10 * share), 0));
            crate->SetLocalAngles({0, 0, draw(5 * share)});
        });
    }
    void PlayDustEffect() {
        if (DustEffect) DustEffect->PlayEffect();
    }

    Ref<SceneObject> ExplodeEffectLocator, CrateLocator;
    Ref<EffectController> DustEffect;

protected:
    // PlayExplodeEffect asks for this, so a crate with another explosion overrides nothing else.
    virtual EffectId Explosion() const { return EffectId::RewardsMenuExplodeEffect; }
};
const Register<RewardsMenuAnimationEvents> menuEvents("RewardsMenuAnimationEvents");

// The same for the crate of the mine.
class VOVRewardsAnimationEvents : public RewardsMenuAnimationEvents {
    EffectId Explosion() const override { return EffectId::VOVRewardsExplodeEffect; }
};
const Register<VOVRewardsAnimationEvents> mineEvents("VOVRewardsAnimationEvents");
}
