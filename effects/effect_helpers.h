#pragma once
#include "core/engine.h"
#include "effects/effect_catalogue.h"
#include "engine/scene/spawn.h"

class EffectController;

// Small components for effects, and for what uses them.

// Plays an effect whenever its object is switched on. It is made once, and anew when it is gone.
class SpawnEffectOnEnable : public Component {
public:
    void Describe(Fields& fields) override { ENGINE_FIELDS(effectData); }
    void OnEnabled() override;
    EffectData effectData;

private:
    engine::SpawnRef<EffectController> _effect;
};

// Leaves its object out on weak devices.
class DisableOnLowDevice : public Component {
public:
    void OnStart() override;
};

// Turns its object once.
class EffectRotator : public Component {
public:
    void Describe(Fields& fields) override;
    void OnStart() override;

    // In degrees, about the axes that are chosen, and in seconds.
    float RotateTo = 180, RotateTime = 10;
    bool Axis_X = false, Axis_Y = false, Axis_Z = true;
};

// Draws the eye to an icon: it swells twice, and again some seconds later.
class EffectNoticeIcon : public Component {
public:
    static constexpr float EFFECT_ICON_SCALE_UP_FACTOR = 2.142611f;
    void OnStart() override;
    void StartNoticeEffect();
};

// The effects of a chest that peeps, flashes, opens and closes.
class ChestEffectController : public Component {
public:
    void Describe(Fields& fields) override;
    void PlayPeekEffect();
    void StopPeekEffect();
    void PlayFlashEffect();
    void PlayOpenEffect();
    void PlayCloseEffect();
    Ref<EffectController> PeekEffect, FlashEffect, OpenEffect, CloseEffect;
};
