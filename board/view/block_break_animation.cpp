/*
 * Moves the shards of a burst by formulas over the time since its start, without physics. OnStart
 * records the poses of the template, StartEffect puts the shards back into them and sets the clock
 * to zero, and OnUpdate works out place, size, turn and alpha anew in each frame until Duration
 * has passed. The recorded poses are never changed, so the same object can burst again.
 */
#include "board/view/block_break_animation.h"
#include "core/log/assert.h"
#include "engine/render/renderer.h"

static const Register<BlockBreakAnimation> registered("BlockBreakAnimation");

void BlockBreakAnimation::Describe(Fields& fields) {
    ENGINE_FIELDS(BreakPieces, BreakDirections, Gravity, StartVelocity, Duration, StartDelay, StartAlpha, ScaleCurve);
    fields("OnSpawned", &BlockBreakAnimation::OnSpawned);
    fields("StartEffect", &BlockBreakAnimation::StartEffect);
}

void BlockBreakAnimation::OnStart() {
    Assert::That(!BreakPieces.empty(), "No break pieces assigned to " + Object().Name());
    Assert::That(BreakPieces.size() == BreakDirections.size(),
                 "Directions must be set for each peice for " + Object().Name());
    for (auto& shard : BreakPieces) {
        if (!shard) continue;
        auto& object = shard->Object();
        _poses.push_back({object.LocalPosition(), object.LocalScale(), object.LocalRotation()});
    }
}

void BlockBreakAnimation::OnSpawned() {
    if (StartDelay == 0) return StartEffect();
    engine::After(&Object(), StartDelay, [this] { StartEffect(); });
}

// At its very first start the shards still lie as the template has them.
void BlockBreakAnimation::StartEffect() {
    _isPlaying = true;
    _time = 0;
    ResetAlpha();
    for (std::size_t i = 0; i < _poses.size() && i < BreakPieces.size(); i++) {
        if (!BreakPieces[i]) continue;
        auto& object = BreakPieces[i]->Object();
        object.SetLocalPosition(_poses[i].position);
        object.SetLocalScale(_poses[i].scale);
        object.SetLocalRotation(_poses[i].rotation);
    }
}

void BlockBreakAnimation::ResetAlpha() {
    for (auto& shard : BreakPieces)
        if (shard) shard->SetAlpha(StartAlpha);
}

void BlockBreakAnimation::OnUpdate() {
    // A Duration of 0 has to stop here, as the share below divides by it.
    if (!_isPlaying || Duration == 0) return;
    float share = _time / Duration;
    // The speed falls evenly from StartVelocity to nothing at the end, and this is the distance
    // covered so far. With a StartVelocity of 4 and a Duration of 2 it is 3 after one second and 4
    // after two.
    float way = StartVelocity * _time * (1 - share / 2);
    float drop = 0.5f * Gravity * _time * _time;
    float size = 1 + ScaleCurve.At(share);
    std::size_t count = std::min({BreakPieces.size(), BreakDirections.size(), _poses.size()});
    for (std::size_t i = 0; i < count; i++) {
        if (!BreakPieces[i]) continue;
        Vector3 direction = Normalized(Vector3(BreakDirections[i].x, BreakDirections[i].y, 0));
        auto& object = BreakPieces[i]->Object();
        object.SetLocalPosition(_poses[i].position + direction * way - Vector3(0, drop, 0));
        object.SetLocalScale({size, size, 1});
        // Takes x as it was entered, not normalized: 0.5 ends at -45 degrees, 1 at -90.
        object.SetAngles({0, 0, -90 * BreakDirections[i].x * share});
        BreakPieces[i]->SetAlpha(1 - share);
    }
    // Counts up after the shards are placed, so the first frame shows share 0 and no frame a share
    // above 1.
    _time += engine::Time->FrameTime();
    if (_time > Duration) _isPlaying = false;
}
