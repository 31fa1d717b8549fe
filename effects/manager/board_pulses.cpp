// The part of the particle manager that lights up and bends the whole board for a moment.
#include "board/model/board_config.h"
#include "board/model/game_resource_manager.h"
#include "core/constants/shader_values.h"
#include "core/util/board_cameras.h"
#include "effects/particle_manager.h"
#include "engine/render/camera.h"
#include "engine/render/material.h"
#include <cmath>

using engine::GlobalValues;

// Light and warp share this one place, so while both play the last to write decides it for both.
// The ripple has a place of its own.
static void SetPlace(Vector3 place) {
    GlobalValues->SetVector(GameConst::SG_VECT_LIGHT_POS, {place.x, place.y, place.z, 0});
}
static void SetLight(float intensity) { GlobalValues->SetFloat(GameConst::SG_FLOAT_LIGHT_INTENSITY, intensity); }
static void SetWarp(float intensity) { GlobalValues->SetFloat(GameConst::SG_FLOAT_WARP_INTENSITY, intensity); }

// Half a sine, from rest to rest.
static float Swell(float time) { return std::sin(engine::Pi * time); }

// Puts the shader values and the bookkeeping to rest. The count is cleared first; each SetPlaying
// below then tries to take one more away, which NeedPass holds at 0, and so the camera loses its
// pass.
void ParticleManager::ResetWarpEffect() {
    SetLight(0);
    SetWarp(0);
    SetPlace({-100, 0, 0});
    GlobalValues->SetFloat(GameConst::SG_FLOAT_LIGHT_RANGE, 0);
    GlobalValues->SetFloat(GameConst::SG_FLOAT_RIPPLE_HEIGHT, 0);
    _passUsers = 0;
    for (bool* kind : {&_lightEffectPlaying, &_warpEffectPlaying, &_ripplePlaying}) SetPlaying(*kind, false);
}

// Flag and count change together, so each call with true needs one with false later, or the pass
// would stay on. The count is there because forced pulses may overlap: two of them make 2, and the
// end of the first leaves the pass to the second.
void ParticleManager::SetPlaying(bool& kind, bool isPlaying) {
    kind = isPlaying;
    NeedPass(isPlaying);
}

// A pass over the whole picture costs time, so it is there only while a pulse plays or is still to come.
void ParticleManager::NeedPass(bool isNeeded) {
    // Without the lower bound, an end that comes after a reset would leave -1, and the next pulse
    // would only raise it to 0 and play without its pass.
    _passUsers = std::max(0, _passUsers + (isNeeded ? 1 : -1));
    auto* camera = BoardCameras::Board();
    // The count has changed by now even if there is no camera or material to show it on.
    if (!camera || !PulseMaterial) return;
    camera->Pass = _passUsers > 0 ? PulseMaterial : nullptr;
}

// ---------------------------------------------------------------------- Single pulses

constexpr ParticleManager::PulseKind ParticleManager::LightPulse{
    &ParticleManager::_lightEffectPlaying, GameConst::SG_FLOAT_LIGHT_INTENSITY, GameConst::SG_FLOAT_LIGHT_RANGE};
// A kind ties a flag to its two shader values, so that Pulse can serve light and warp alike. Both
// kinds are static, and therefore outlast the tweens that refer to them.
constexpr ParticleManager::PulseKind ParticleManager::WarpPulse{
    &ParticleManager::_warpEffectPlaying, GameConst::SG_FLOAT_WARP_INTENSITY, GameConst::SG_FLOAT_WARP_RANGE};

void ParticleManager::Pulse(const PulseKind& kind, Vector3 position, float intensity, float range, float duration,
                            float delay, float frequency, const engine::Curve& curve) {
    // Taken before the delay begins, so a pulse still to come already keeps out those that aren't
    // forced.
    SetPlaying(this->*kind.isPlaying, true);
    // The curve is copied along with the numbers because the tween outlives this call, and
    // SetUpWarpFX passes only a temporary one. The kind alone can be held by reference.
    auto step = [=, &kind](float time) {
        // Without a curve, a frequency of 1 gives one swell: 0, then 1 at half time, then 0. A
        // frequency of 3 gives three half waves, the middle one negative.
        float share = curve.Empty() ? Swell(frequency * time) : curve.At(frequency * time);
        GlobalValues->SetFloat(kind.intensity, intensity * share);
        // Written on each step, since another pulse may have moved the shared place in between.
        SetPlace(position);
        GlobalValues->SetFloat(kind.range, range);
    };
    engine::Schedule->Value(&Object(), 0.f, 1.f, duration, step).Delay(delay).Then(&Object(), [this, &kind] {
        // A curve needn't end at 0, so the value is cleared by hand.
        GlobalValues->SetFloat(kind.intensity, 0);
        SetPlaying(this->*kind.isPlaying, false);
    });
}

void ParticleManager::SetUpLightFX(Vector3 position, float intensity, float range, float duration, float delay,
                                   bool force, float frequency, const engine::Curve& curve) {
    // A light that comes too early is dropped, not kept for later.
    if (_lightEffectPlaying && !force) return;
    Pulse(LightPulse, position, intensity, range, duration, delay, frequency, curve);
}

// Doesn't look at the flag: its callers decide beforehand whether a warp may start. The frequency
// is always 1 here.
void ParticleManager::PulseWarp(Vector3 position, float intensity, float range, float duration, float delay,
                                const engine::Curve& curve) {
    Pulse(WarpPulse, position, intensity, range, duration, delay, 1, curve);
}

void ParticleManager::SetUpWarpFX(Vector3 position, float intensity, float range, float duration, float delay,
                                  bool force) {
    if (!_warpEffectPlaying || force) PulseWarp(position, intensity, range, duration, delay, {});
}

void ParticleManager::SetUpBounceWarpFX(Vector3 position, float intensity, float range, float duration, float delay) {
    if (!_warpEffectPlaying)
        PulseWarp(position, intensity, range, duration, delay, BoardConfig::instance().WarpBounceAnimationCurve);
}

// A wave of a cell's width. It grows as it goes, and is at its highest when it has gone half its way.
void ParticleManager::SetUpRippleFX(Vector3 position, float size) {
    constexpr float cellsASecond = 4, reach = 2, height = 0.25f;
    // A size of 0 would also make the division by the full reach below impossible.
    if (_ripplePlaying || size <= 0) return;
    SetPlaying(_ripplePlaying, true);
    // Set only once: the flag keeps out a second ripple that could move it.
    GlobalValues->SetVector(GameConst::SG_VECT_RIPPLE_POS, {position.x, position.y, position.z, 0});
    GlobalValues->SetFloat(GameConst::SG_FLOAT_RIPPLE_WIDTH, 1);
    // The tween's value is the radius itself. For a size of 3 it runs from 0 to 6 in 1.5 seconds,
    // and the height peaks at 0.25 when the radius is 3.
    engine::Schedule
        ->Value(&Object(), 0.f, reach * size, reach * size / cellsASecond,
                [=](float radius) {
                    GlobalValues->SetFloat(GameConst::SG_FLOAT_RIPPLE_RADIUS, radius);
                    GlobalValues->SetFloat(GameConst::SG_FLOAT_RIPPLE_HEIGHT, height * Swell(radius / (reach * size)));
                })
        .Then(&Object(), [this] {
            GlobalValues->SetFloat(GameConst::SG_FLOAT_RIPPLE_HEIGHT, 0);
            SetPlaying(_ripplePlaying, false);
        });
}

// ---------------------------------------------------------------------- Two rainbows: in, then out

// The second half of the pulse speeds up like the blast. Without a curve it is even.
static void EaseLikeBlast(Tween tween) {
    auto* resources = GameResourceManager::instance();
    if (resources && !resources->DoubleRainbowWarpExplosionCurve.Empty())
        tween.With(resources->DoubleRainbowWarpExplosionCurve);
}

// Two tweens share one flag: the second is delayed by the length of the first, and only its end
// gives the flag back. Place and range are written once, at the start.
void ParticleManager::SetUpDoubleRainbowWarpFX(Vector3 position, float intensity, float amp, float frequency,
                                               float range, float vortexDuration, float explodeDuration) {
    if (_warpEffectPlaying) return;
    SetPlaying(_warpEffectPlaying, true);
    SetPlace(position);
    GlobalValues->SetFloat(GameConst::SG_FLOAT_WARP_RANGE, range);
    // The frequency is in radians here, not in half turns as in Pulse. The pull ends at
    // sin(frequency) * amp - intensity, which meets the start of the blast smoothly only where
    // that sine is 0.
    auto suck = [=](float time) { SetWarp(std::sin(frequency * time) * amp - intensity * time); };
    engine::Schedule->Value(&Object(), 0.f, 1.f, vortexDuration, suck);
    // Runs from -intensity to +intensity: for 2 it goes from -2 through 0 at half way to 2, and is
    // then cut to 0.
    auto blow = [=](float time) { SetWarp(2 * intensity * time - intensity); };
    auto blast = engine::Schedule->Value(&Object(), 0.f, 1.f, explodeDuration, blow);
    EaseLikeBlast(blast.Delay(vortexDuration).Then(&Object(), [this] {
        SetWarp(0);
        SetPlaying(_warpEffectPlaying, false);
    }));
}

void ParticleManager::SetUpDoubleRainbowLightFX(Vector3 position, float intensity, float amp, float frequency,
                                                float range, float vortexDuration, float explodeDuration) {
    // Light and warp have separate flags, so this can run beside the warp of the same blast, or be
    // dropped while that one plays.
    if (_lightEffectPlaying) return;
    SetPlaying(_lightEffectPlaying, true);
    SetPlace(position);
    GlobalValues->SetFloat(GameConst::SG_FLOAT_LIGHT_RANGE, range);
    // The wobble could take the value below zero, so the light uses its size without the sign.
    auto suck = [=](float time) { SetLight(std::abs(intensity * time - std::sin(frequency * time) * amp)); };
    engine::Schedule->Value(&Object(), 0.f, 1.f, vortexDuration, suck);
    auto blow = [=](float time) { SetLight(2 * intensity * time - intensity); };
    // Running from 1 to 2 instead of 0 to 1 lets the same formula go on from where the build-up
    // leads: an intensity of 2 climbs from 2 to 6 before it is cut to 0.
    auto blast = engine::Schedule->Value(&Object(), 1.f, 2.f, explodeDuration, blow);
    EaseLikeBlast(blast.Delay(vortexDuration).Then(&Object(), [this] {
        SetLight(0);
        SetPlaying(_lightEffectPlaying, false);
    }));
}

// ---------------------------------------------------------------------- As the game is tuned

void ParticleManager::CreateLineBreakerPulses(Vector3 position, float delay) {
    auto& config = BoardConfig::instance();
    // Changes only this method's copy; both pulses below use the new depth.
    position.z = -10;
    SetUpLightFX(position, config.LineBreakerLightIntensity, config.LineBreakerLightRange,
                 config.LineBreakerLightDuration, delay);
    SetUpWarpFX(position, config.LineBreakerWarpIntensity, config.LineBreakerWarpRange, config.LineBreakerWarpDuration,
                delay);
}

void ParticleManager::CreateBombWarpAndLightEffects(Vector3 position, float delay) {
    auto& config = BoardConfig::instance();
    // Neither pulse is forced, and each is judged by its own flag: if a light is already playing
    // but no warp, only the warp starts.
    SetUpLightFX(position, config.BombBreakerLightIntensity, config.BombBreakerLightRange,
                 config.BombBreakerLightDuration, delay);
    SetUpWarpFX(position, config.BombBreakerWarpIntensity, config.BombBreakerWarpRange, config.BombBreakerWarpDuration,
                delay);
}

void ParticleManager::CreateLineComboWarpAndLightEffects(Vector3 position, float delay) {
    auto& config = BoardConfig::instance();
    SetUpLightFX(position, config.LineComboLightIntensity, config.LineComboLightRange, config.LineComboLightDuration,
                 delay);
    SetUpWarpFX(position, config.LineComboWarpIntensity, config.LineComboWarpRange, config.LineComboWarpDuration,
                delay);
}

void ParticleManager::CreateDoubleBombWarpAndLightEffects(Vector3 position, float delay) {
    auto& config = BoardConfig::instance();
    // The true forces the pulse, so it starts even while a smaller blast still holds the flag.
    SetUpLightFX(position, config.BombBombLightIntensity, config.BombBombLightRange, config.BombBombLightDuration,
                 delay, true);
    SetUpWarpFX(position, config.BombBombWarpIntensity, config.BombBombWarpRange, config.BombBombWarpDuration, delay,
                true);
}

void ParticleManager::CreateLineBombWarpAndLightEffects(Vector3 position, float initialDelay, float explodeDelay) {
    auto& config = BoardConfig::instance();
    // The build-up is light alone, with a frequency and a curve of its own, and its delay is added
    // to the initial one.
    SetUpLightFX(position, config.LineBombLightBuildupIntensity, config.LineBombLightBuildupRange,
                 config.LineBombLightBuildupDuration, config.LineBombLightBuildupDelay + initialDelay, true,
                 config.LineBombLightBuildupFrequency, config.LineBombLightBuildupCurve);
    // Both delays count from the call: 0.2 and 0.5 put the blast at 0.7 seconds. Its light has to
    // be forced, because the build-up above has just taken the light flag and would otherwise keep
    // it out.
    float blast = initialDelay + explodeDelay;
    SetUpLightFX(position, config.LineBombLightIntensity, config.LineBombLightRange, config.LineBombLightDuration,
                 blast, true);
    SetUpWarpFX(position, config.LineBombWarpIntensity, config.LineBombWarpRange, config.LineBombWarpDuration, blast,
                true);
}
