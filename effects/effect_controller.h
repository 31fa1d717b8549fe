#pragma once
#include "core/engine.h"

class BlockModel;
struct EffectColors;
struct EffectData;
namespace engine {
class Emitter;
class Picture;
class Renderer;
}

// Stands at the top of every effect: plays its particles, and ends them early.
class EffectController : public Component {
public:
    void Describe(Fields& fields) override;

    // Seconds after which it is taken away, unless whoever made it says otherwise.
    float OveralDuration = 5;

    // It stays until its owner destroys it.
    bool Persistent = false;

    // The special piece that goes off, or the two that do. Only the effects of such pieces look at them.
    virtual void ShowPieces(const BlockModel* /*first*/, const BlockModel* /*second*/ = nullptr) {}

    virtual void PlayEffect();

    // Start delays of what doesn't play yet are divided by the scale, for good.
    virtual void PlayEffect(float speedScale);

    // Nothing new comes; what flies finishes.
    virtual void StopEffect();

    // The same for all. Without scaleDelayOnly the scale quickens the particles, not the delays. One of 0 or below
    // changes nothing.
    void SetEffectPlaying(bool value, float speedScale, bool scaleDelayOnly);

    // A late stop. FadeOut also hides the effect then, without destroying it.
    void DelayStopEffect(float time);
    void FadeOut(float time);

    void ForceSorting(std::string_view layer, bool setOrder, int order);
    void SetSimulationSpeed(float speed);

protected:
    // Found at the first use, and kept: effects are played often.
    const std::vector<Ref<engine::Emitter>>& ParticleSystems();

private:
    std::vector<Ref<engine::Emitter>> _particleSystems;
    bool _isGathered = false;
};

// Lets many effects share a template: it puts on the colours, pictures and size that the catalogue names.
class EffectLook : public Component {
public:
    void Describe(Fields& fields) override;
    void OnCreated() override { Remember(); }
    void Wear(const EffectData& data);
    void WearColors(const EffectColors* colors);

    // These take on the tone of the light, these the colours of the bits, and these the pictures.
    std::vector<Ref<engine::Renderer>> Lights, Colored;
    std::vector<Ref<engine::Emitter>> Pictured;

    // Up to so many degrees a copy leans to either side, and every other one is mirrored, so that many at once don't look
    // alike. 0: all stand as they are written.
    float Variety = 0;

private:
    // What the template says, for effects that name nothing else.
    void Remember();
    bool _isRemembered = false;
    std::vector<Color> _lights;
    std::vector<std::vector<Color>> _colors;
    std::vector<std::vector<std::shared_ptr<engine::Picture>>> _pictures;
    Vector3 _scale;
};

// Destroys its object after a while.
class EffectSelfDestruct : public Component {
public:
    void StartSelfDestruct(float seconds) { CallIn(seconds, &EffectSelfDestruct::DestroyThis); }

private:
    void DestroyThis() { engine::Destroy(&Object()); }
};

// Brings a pooled effect back to its pool. At its next use it is as its template says, whatever the last user has made of
// it.
class EffectPoolObject : public Component {
public:
    void Describe(Fields& fields) override;
    void OnCreated() override;

    // The time of this use.
    void Init(float seconds);
    void DespawnEffect();

    // Said by the pool.
    void OnSpawned();
    void OnDespawned();

private:
    struct Part {
        Ref<engine::Renderer> renderer;
        Ref<engine::Emitter> particles;
        std::string layer;
        int order;
        float speed, delay;
    };
    std::vector<Part> _parts;
    bool _isSpawned = false;
    Tween _timer;
};

// Destroys an object with particles once the last of them is gone.
class KillParticleWhenComplete : public Component {
public:
    void OnStart() override;
};
