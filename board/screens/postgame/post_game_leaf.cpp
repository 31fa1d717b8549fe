/*
 * Brings a leaf in and later sends it off to a destination, with both animations fitted to the
 * configured durations. PlayIntro starts the lasting effect once the leaf has arrived; PlayOutro
 * stops it, moves the leaf and calls back at the end.
 */
#include "board/screens/postgame/post_game_leaf.h"
#include "effects/effect_controller.h"
#include "effects/particle_manager.h"
#include "engine/animation/animator.h"

static const Register<PostGameLeaf> registered("PostGameLeaf");

void PostGameLeaf::Describe(Fields& fields) { ENGINE_FIELDS(IntroDuration, OutroDuration); }

void PostGameLeaf::PlayIntro() {
    auto animator = Object().Find<engine::Animator>();
    if (!animator) return;
    // Two seconds of animation fit into IntroDuration: 0.5 gives speed 4. The duration must not be
    // 0.
    animator->Speed = 2 / IntroDuration;
    animator->Play("Intro");
    After(IntroDuration, [this, animator] {
        if (!animator) return;
        animator->Speed = 1;
        _leafEffect = ParticleManager::Play(EffectId::PostGameLeafEffect, Object().Position(), {}, -1, &Object());
    });
}

void PostGameLeaf::PlayOutro(Vector3 destination, std::function<void()> callback) {
    // It may still be on its way in.
    engine::CancelTweens(this);
    // There is no effect yet if the outro comes before the intro has ended.
    if (_leafEffect) {
        // What it leaves behind is gone with it.
        _leafEffect->SetSimulationSpeed(20);
        _leafEffect->StopEffect();
    }
    if (auto animator = Object().Find<engine::Animator>()) {
        animator->Speed = 0.5f / OutroDuration;
        animator->CrossFade("Outro", 0.05f);
    }
    engine::Move(&Object(), destination, OutroDuration)
        .With(Ease::InOutQuad)
        .Then(&Object(), [this, destination, callback = std::move(callback)] {
            // Placed under the parent, so it doesn't depend on the leaf, which the callback may
            // remove.
            ParticleManager::Play(EffectId::PostGameLeafIconEffect, destination, {}, -1, Object().Parent());
            if (callback) callback();
        });
}
