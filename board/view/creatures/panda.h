#pragma once
#include "effects/effect_controller.h"
#include "engine/scene/spawn.h"

namespace engine {
class Animator;
}

// The panda beside a board: eats what the player collects, is glad about a win and sad about a loss.
class Panda : public Component {
public:
    void Describe(Fields& fields) override;
    void OnCreated() override;
    void OnDestroyed() override;
    void Win();
    void Lose();

    // Not while it still eats the last one, nor after the end of the level.
    void Collect();

    // In the world. Zero without a mouth.
    Vector3 MouthPosition() const;

private:
    ENGINE_INNER_ENUM(PandaTrigger, Idle, GameWon, GameLost, Collect, Poke)
    void Fire(PandaTrigger trigger);
    void EndGame(PandaTrigger trigger);
    Ref<engine::Animator> _animator;
    Ref<SceneObject> _pandaMouthLocator;
    engine::SpawnRef<EffectController> _eatEffect;
    bool _gameEnded = false, _justAte = false;
};
