#pragma once
#include "board/view/block_view.h"

// The special pieces. Those that blast do so on their cell when their break is due, or where a rocket has carried them.

class BlastingView : public BlockView {
public:
    void InitFromBlockModel(BlockModel& model) override;
    void Break(float delay) override;
    void BreakFromButterfly(float delay, int x, int y) override;

protected:
    // Whether its own cell lights up as well.
    virtual bool LightsUp() const { return false; }

private:
    void PlanBlast(float delay, bool lightsUp);
    bool _isBlastPlanned = false;
};

class RowBreakerView : public BlastingView {
protected:
    bool LightsUp() const override { return true; }
};

class ColumnBreakerView : public BlastingView {
protected:
    bool LightsUp() const override { return true; }
};

class BombBreakerView : public BlastingView {};
class XBreakerView : public BlastingView {};
class CrossBreakerView : public BlockView {};
class RocketBreakerView : public BlockView {};
class SmallBombBreakerView : public BlockView {};
class SmallXBreakerView : public BlockView {};

// Sways a little, so that players look for it.
class ShoeBreakerView : public BlockView {
public:
    void InitFromBlockModel(BlockModel& model) override;
    void PlayShoeIdleAnimation();
    void StopIdleAnimation();
    void OnDespawned() override;
    void OnDisabled() override;

protected:
    void destroySFX() override;

private:
    Tween _idleAnimTween;
};
