#pragma once
#include "board/model/mechanic.h"
#include "board/obstacles/containers.h"

// A cage with wings: it jumps to another cell after every move.
class MovingContainerModel : public ContainerModel {
public:
    // In ten: it takes a plain piece although there are special ones.
    static constexpr int SECONDARY_TARGET_CHANCE = 1;
    BlockPtr Copy() const override { return CopyOf(*this); }
};

// The cages of a board that jump.
class MovingLocks : public MechanicOf<MovingContainerModel, TileModel::CONTAINER_LAYER> {
public:
    using MechanicOf::MechanicOf;
    std::optional<float> StepAfterMove() override;

private:
    // Answers the new cell, or none when there is no free piece to lock.
    TileModel* FindAndLockNewTarget(MovingContainerModel& lock);
};
