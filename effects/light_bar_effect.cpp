/*
 * Flashes a row of places by putting one particle on each, the even and the odd ones in turn. Time
 * is cut into numbered intervals of game time whose parity picks the set, so bars of equal rate
 * flash in step.
 */
#include "effects/light_bar_effect.h"
#include "engine/render/particles.h"

static const Register<LightBarEffect> registered("LightBarEffect");

void LightBarEffect::Describe(Fields& fields) {
    ENGINE_FIELDS(lightCount, length, rate);
    fields("Play", &LightBarEffect::Play);
    fields("Stop", &LightBarEffect::Stop);
}

void LightBarEffect::OnCreated() {
    _system = Object().Find<engine::Emitter>();
    for (int i = 0; i < lightCount; i++) {
        // A single light stands in the middle.
        float share = lightCount > 1 ? float(i) / float(lightCount - 1) : 0.5f;
        (i % 2 ? _positionArray2 : _positionArray1).push_back({length * (share - 0.5f), 0, 0});
    }
}

std::int64_t LightBarEffect::Interval() const { return std::int64_t(engine::Time->GameTime() / rate); }

void LightBarEffect::Play() {
    if (!_system || rate <= 0) return;
    _isPlaying = true;
    // Waits for the next full interval: at 1.3 seconds and a rate of 0.5 the first flash comes at
    // 1.5.
    _currentInterval = Interval() + 1;
}

void LightBarEffect::OnUpdate() {
    if (!_isPlaying || !_system || Interval() < _currentInterval) return;
    bool isOdd = Interval() % 2;
    _currentInterval++;
    for (auto place : isOdd ? _positionArray2 : _positionArray1) {
        _system->Emit(1);
        auto& particles = _system->Particles();
        if (!particles.empty()) particles.back().position = _system->WorldSpace ? Object().ToWorld(place) : place;
    }
}
