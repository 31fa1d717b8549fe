#pragma once
#include "board/model/mechanic.h"
#include "board/obstacles/containers.h"

class VineModel : public ContainerModel {
public:
    VineModel() { _type = BlockTypes::VINE; }
    bool AdjacentlyBreakable() const override { return true; }
    CellLock MyLockType() const override { return CellLock::Hidden; }
    std::string ShortName() const override { return "vine"; }
    bool Break(float delay, bool ignoreEffect) override;
    BlockPtr Copy() const override { return CopyOf(*this); }
};

// The vines of a board. After every move in which none of them broke, they grow over one more waffle.
class Vines : public MechanicOf<VineModel, TileModel::CONTAINER_LAYER> {
public:
    using MechanicOf::MechanicOf;
    bool WillSpreadVines = true;

    std::optional<float> StepAfterMove() override;
    void TurnEnded() override { WillSpreadVines = true; }

private:
    // Answers whether there was a cell left for it.
    bool spreadVines();
};
