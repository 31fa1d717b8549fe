#pragma once
#include "board/view/layered_block_view.h"

// Obstacles that answer a hit with their whole body. They differ in how.
class ShakingView : public LayeredBlockView {
public:
    void DespawnBlock() override;

protected:
    // To a random side, and to rest. Answers false, and does nothing, while it still shakes.
    bool ShakeOnce(float degrees, float seconds, const engine::Curve& curve);

    // Flat, and back to its height.
    void Squash(float height, float seconds, float recovery);

    Tween _layerBreakShakeTween;
};

class StatueView : public ShakingView {
public:
    void Describe(Fields& fields) override;
    float ShakeRotationAmount = 7, ShakeSquashIntensity = 0.3f, ShakeSquashDuration = 0.1f,
          ShakeSquashRecoverDuration = 0.4f;

protected:
    void breakLayer() override;
    void destroySFX() override;
};

class BoxView : public ShakingView {
public:
    void Describe(Fields& fields) override;
    void DestroyBlock() override;
    float ShakeRotationAmount = 7;

protected:
    void breakLayer() override;
    void destroySFX() override;
};

// A coconut. It rolls at every hit, however fast they come.
class FlanView : public ShakingView {
public:
    void Describe(Fields& fields) override;
    float ShakeRotationAmount = 7, ShakeRotationDuration = 0.4f, ShakeSquashIntensity = 0.75f,
          ShakeSquashDuration = 0.1f, ShakeSquashRecoverDuration = 0.5f;

protected:
    void breakLayer() override;
    void destroySFX() override;
};

class MobileMetalRockView : public FlanView {};

// A boulder. What clears its line stops here, and sparks fly on that side.
class MetalRockView : public ShakingView {
public:
    void Describe(Fields& fields) override;
    void OnLineBreakerImpact(float delay, Vector3 impactDirection);

    // Around the rock: right, below, left, above.
    std::vector<Ref<SceneObject>> BlockerLocators;

    // One for each layer that is lost.
    std::vector<Ref<SceneObject>> LightLocators;

protected:
    void RegisterForEvents() override;
    void breakLayer() override;
    void destroySFX() override;
};

// A birdhouse. Nothing is taken from it, but its bird looks out.
class MagicHatView : public LayeredBlockView {
public:
    void Break(float delay) override;
    void ShakeFromBreak(float totalDuration, float amount, const engine::Curve& curve);

protected:
    void breakLayer() override;

private:
    Tween _rotateTween, _look;
};

class StationaryColorBlockView : public LayeredBlockView {};
