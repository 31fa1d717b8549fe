#pragma once
#include "core/engine.h"

struct EffectColors;
struct EffectData;
namespace engine {
class Emitter;
class Picture;
class Renderer;
}

// Stands at the top of every effect: how long it lasts, and how it is ended early.
class EffectController : public Component {
public:
    void Describe(Fields& fields) override;

    // Seconds after which it is taken away, unless whoever made it says otherwise.
    float OveralDuration = 5;

    // It stays until its owner destroys it.
    bool Persistent = false;

    virtual void PlayEffect();

    // Nothing new comes; what flies finishes.
    virtual void StopEffect();
};

// Lets many effects share a template: it puts on the colours, pictures and size that the catalogue names.
class EffectLook : public Component {
public:
    void Describe(Fields& fields) override;
    void OnCreated() override;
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

// Brings a pooled effect back to its pool, after the same time at every use.
class EffectPoolObject : public Component {
public:
    void Describe(Fields& fields) override;
    void Init(float seconds);
    void DespawnEffect();

    // Said by the pool.
    void OnSpawned();
    void OnDespawned();

private:
    float _seconds = 0;
    bool _isSpawned = false;
    Tween _timer;
};

// Destroys an object with particles once the last of them is gone.
class KillParticleWhenComplete : public Component {
public:
    void OnStart() override;
};
