#pragma once
#include "board/model/block_model.h"

// The special pieces. Each knows what happens when it breaks, and asks the board for its effect.

// Breaks lines; a rocket can carry it elsewhere.
class LineBreaker : public BlockModel {
public:
    // How far its lines went, in cells. It is 10 when they left the board.
    engine::RecycledVector<float> EffectDistances;

    bool IsPowerUp() const override { return true; }
    bool Break(float delay, bool ignoreEffect) override;
    void BreakAsButterflyCombo(TileModel* tile, BoardModel* board, float delay) override;
    void TakeOver(const LineBreaker& from) {
        BlockModel::TakeOver(from);
        EffectDistances = from.EffectDistances;
    }

protected:
    virtual engine::RecycledVector<float> Fire(BoardModel& board, TileModel& tile, float delay) = 0;
};

class RowBreakerModel : public LineBreaker {
public:
    RowBreakerModel() {
        _type = BlockTypes::ROW_BREAKER;
        _pointValue = GameConst::SCORE_SIMPLE_BREAKER;
    }
    void BreakAsButterflyCombo(TileModel* tile, BoardModel* board, float delay) override;
    BlockPtr Copy() const override { return CopyOf(*this); }

protected:
    engine::RecycledVector<float> Fire(BoardModel& board, TileModel& tile, float delay) override;
};

class ColumnBreakerModel : public LineBreaker {
public:
    ColumnBreakerModel() {
        _type = BlockTypes::COLUMN_BREAKER;
        _pointValue = GameConst::SCORE_SIMPLE_BREAKER;
    }
    BlockPtr Copy() const override { return CopyOf(*this); }

protected:
    engine::RecycledVector<float> Fire(BoardModel& board, TileModel& tile, float delay) override;
};

class XBreakerModel : public LineBreaker {
public:
    XBreakerModel() {
        _type = BlockTypes::X_BREAKER;
        _pointValue = GameConst::SCORE_ADVANCED_BREAKER;
    }
    BlockPtr Copy() const override { return CopyOf(*this); }

protected:
    engine::RecycledVector<float> Fire(BoardModel& board, TileModel& tile, float delay) override;
};

class BombBreakerModel : public BlockModel {
public:
    // Whether it leaves a second one behind, where the settings want it.
    bool SpawnAnotherBomb = true;

    BombBreakerModel() {
        _type = BlockTypes::BOMB_BREAKER;
        _pointValue = GameConst::SCORE_ADVANCED_BREAKER;
    }
    bool IsPowerUp() const override { return true; }
    bool Break(float delay, bool ignoreEffect) override;
    void BreakAsButterflyCombo(TileModel* tile, BoardModel* board, float delay) override;
    BlockPtr Copy() const override { return CopyOf(*this); }
};

class SmallXBreakerModel : public BlockModel {
public:
    SmallXBreakerModel() { _pointValue = GameConst::SCORE_ADVANCED_BREAKER; }
    bool IsPowerUp() const override { return true; }
    bool Break(float delay, bool ignoreEffect) override;
    BlockPtr Copy() const override { return CopyOf(*this); }
};

class SmallBombBreakerModel : public BlockModel {
public:
    SmallBombBreakerModel() { _pointValue = GameConst::SCORE_ADVANCED_BREAKER; }
    bool IsPowerUp() const override { return true; }
    bool Break(float delay, bool ignoreEffect) override;
    BlockPtr Copy() const override { return CopyOf(*this); }
};

class CrossBreakerModel : public BlockModel {
public:
    CrossBreakerModel() { _pointValue = GameConst::SCORE_ADVANCED_BREAKER; }
    bool Break(float delay, bool ignoreEffect) override;
    BlockPtr Copy() const override { return CopyOf(*this); }
};

// Hits its neighbours and flies to a target of its own choice.
class RocketBreakerModel : public BlockModel {
public:
    // It has been hit, and waits to be fired.
    bool Triggered = false;

    RocketBreakerModel() {
        _type = BlockTypes::ROCKET;
        _pointValue = GameConst::SCORE_SIMPLE_BREAKER;
    }
    bool IsPowerUp() const override { return true; }
    bool Break(float delay, bool ignoreEffect) override;
    BlockPtr Copy() const override { return CopyOf(*this); }
};

// Moves the companion on by a step.
class ShoeBreakerModel : public BlockModel {
public:
    ShoeBreakerModel() {
        _type = BlockTypes::SHOE;
        _pointValue = GameConst::POINTVAL_PATH_GOAL;
    }
    bool IsSpecialType() const override { return true; }
    bool Break(float delay, bool ignoreEffect) override;
    BlockPtr Copy() const override { return CopyOf(*this); }
};
