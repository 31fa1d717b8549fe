#pragma once
#include "board/obstacles/web_builders.h"

// A cloud that darkens with every move, and then wraps its neighbours.
class AdjacentBuilderModel : public ObstacleCarrierModel {
public:
    int Ticks = 3;
    BoardEvent<float> TicksChangedEvent;
    BoardEvent<> BuildAdjacentIceEvent;

    AdjacentBuilderModel() { _type = BlockTypes::ADJACENT_BUILDER; }
    std::string ShortName() const override { return "adjacent_builder"; }
    void Tick();
    void Build();
    bool Break(float delay, bool ignoreEffect) override;
    BlockPtr Copy() const override { return CopyOf(*this); }
    void TakeOver(const AdjacentBuilderModel& from);
};

// The adjacent builders of a board.
class AdjacentBuilders : public MechanicOf<AdjacentBuilderModel, TileModel::OBSTACLE_BUILDER_LAYER> {
public:
    using MechanicOf::MechanicOf;
    void TakeUp(TileModel& tile) override;
    std::optional<float> StepAfterMove() override;
};
