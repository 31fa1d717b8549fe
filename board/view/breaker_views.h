#pragma once
#include "board/rules/specials/special_pieces.h"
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
public:
    RowBreakerModel* MyRowBreaker() const { return ModelAs<RowBreakerModel>(); }

protected:
    bool LightsUp() const override { return true; }
};

class ColumnBreakerView : public BlastingView {
public:
    ColumnBreakerModel* MyColumnBreaker() const { return ModelAs<ColumnBreakerModel>(); }

protected:
    bool LightsUp() const override { return true; }
};

class BombBreakerView : public BlastingView {
public:
    BombBreakerModel* MyBombBreaker() const { return ModelAs<BombBreakerModel>(); }
};

class XBreakerView : public BlastingView {
public:
    XBreakerModel* MyXBreakerModel() const { return ModelAs<XBreakerModel>(); }
};

class CrossBreakerView : public BlockView {
public:
    CrossBreakerModel* MyCrossBreaker() const { return ModelAs<CrossBreakerModel>(); }
};

class RocketBreakerView : public BlockView {
public:
    RocketBreakerModel* MyRocketModel() const { return ModelAs<RocketBreakerModel>(); }
};

class SmallBombBreakerView : public BlockView {
public:
    SmallBombBreakerModel* MySmallBombBreaker() const { return ModelAs<SmallBombBreakerModel>(); }
};

class SmallXBreakerView : public BlockView {
public:
    SmallXBreakerModel* MySmallXBreaker() const { return ModelAs<SmallXBreakerModel>(); }
};

// Sways a little, so that players look for it.
class ShoeBreakerView : public BlockView {
public:
    void InitFromBlockModel(BlockModel& model) override;
    void PlayShoeIdleAnimation();
    void StopIdleAnimation();
    void OnDespawned() override;
    void OnDisabled() override;
    ShoeBreakerModel* MyShoeBreaker() const { return ModelAs<ShoeBreakerModel>(); }

protected:
    void destroySFX() override;

private:
    Tween _idleAnimTween;
};
