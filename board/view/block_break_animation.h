#pragma once
#include "core/engine.h"
#include "engine/base/curve.h"

namespace engine {
class Sprite;
}

// Lets a broken piece burst: its shards fly apart, slow down, fall, turn and fade. Part of the templates of break
// effects, and begins anew whenever the pool hands one out.
class BlockBreakAnimation : public Component {
public:
    void Describe(Fields& fields) override;
    void OnStart() override;
    void OnUpdate() override;

    // Said by the pool.
    void OnSpawned();

    void StartEffect();
    void ResetAlpha();

    // The shards, and the way that each flies. Those that fly to the right turn to the right.
    std::vector<Ref<engine::Sprite>> BreakPieces;
    std::vector<Vector2> BreakDirections;

    // Units a second², units a second, seconds.
    float Gravity = 0, StartVelocity = 0, Duration = 0, StartDelay = 0;
    float StartAlpha = 1;

    // Over the share of the time: how much larger a shard is than at rest.
    engine::Curve ScaleCurve;

private:
    struct Pose {
        Vector3 position, scale;
        engine::Quaternion rotation;
    };

    // As the template has them.
    std::vector<Pose> _poses;

    bool _isPlaying = false;
    float _time = 0;
};
