#pragma once
#include "board/obstacles/layered_blocks.h"

// Lies around the piece of its cell and locks it: a cage. Once it breaks the piece is free.
class ContainerModel : public LayeredBlockModel {
public:
    ContainerModel();
    bool IsContainer() const override { return true; }
    bool AdjacentlyBreakable() const override { return false; }
    virtual CellLock MyLockType() const { return CellLock::Normal; }
    bool Break(float delay, bool ignoreEffect) override;
    BlockPtr Copy() const override { return CopyOf(*this); }
    void TakeOver(const ContainerModel& from) {
        LayeredBlockModel::TakeOver(from);
        if (!Breaks) Breaks = 1;
    }
};

class IceCageModel : public ContainerModel {
public:
    IceCageModel() { _pointValue = GameConst::SCORE_SIMPLE_OBSTACLE; }
    bool AdjacentlyBreakable() const override { return true; }
    std::string ShortName() const override { return "ice_cage"; }
    BlockPtr Copy() const override { return CopyOf(*this); }
};

// Snow: it wraps the piece of a cell and grows thicker.
class SpreadingObstacleModel : public ContainerModel {
public:
    BoardEvent<float> BuildUpEvent;

    SpreadingObstacleModel() { _type = BlockTypes::SPREADABLE; }
    bool AdjacentlyBreakable() const override { return true; }
    CellLock MyLockType() const override { return CellLock::Hidden; }
    std::string ShortName() const override { return "cocoon"; }

    // Puts a cocoon around a cell, or one more layer on what is there. False: it is as thick as the board lets it, or
    // something else lies around the piece.
    static bool Wrap(TileModel& tile, float delay);
    bool AddLayer(float delay);
    bool Break(float delay, bool ignoreEffect) override;
    BlockPtr Copy() const override { return CopyOf(*this); }
};
