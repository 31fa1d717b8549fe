#pragma once
#include "core/engine.h"
#include "effects/effect_catalogue.h"
#include "effects/effect_controller.h"

// What surrounds the animal of a visit: hearts while it is stroked, notes, water when it shakes itself.
class InteractAnimalParticles : public Component {
public:
    void OnStart() override;
    void OnDestroyed() override;

    // These go on until they are stopped.
    void PlayHeartStream() { Play(_heartStreamEffect); }
    void StopHeartStream() { Stop(_heartStreamEffect); }
    void PlayNotesStream() { Play(_musicalNotesStreamEffect); }
    void StopNotesStream() { Stop(_musicalNotesStreamEffect); }
    void PlayPowerUpGlow() { Play(_powerUpGlowEffect); }
    void StopPowerUpGlow() { Stop(_powerUpGlowEffect); }

    // With a craving the hearts fly to a place.
    void PlayHeartExplosion(Vector3 offset, bool craving, Vector3 dest);

    void PlayStarExplosion();
    void PlayBigStarExplosion();
    void PlayWaterShakeEffect();
    void AnimalRankUpEffect();
    void PlayOneTimeEffect(const EffectData& effect, Vector3 offset, float duration);

    // Which cameras see the effects that go on.
    void SetCameraLayer(const std::string& layer);

private:
    using Effect = Ref<EffectController>;
    static void Play(const Effect& effect);
    static void Stop(const Effect& effect);
    Effect Create(EffectId id, Vector3 offset);

    // Plays one beside the animal, for those who look at it.
    Effect Burst(EffectId id, Vector3 offset, float duration = -1, Ref<SceneObject> parent = {});

    Effect _heartStreamEffect, _powerUpGlowEffect, _musicalNotesStreamEffect;

    // Asked for before there were effects.
    std::string _targetLayer;
};
