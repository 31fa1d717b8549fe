#pragma once
#include "board/model/directions.h"
#include "board/obstacles/web_builders.h"

// A cloud that dashes along a line every few moves, and covers what it crosses.
class ZoomCloudModel : public ObstacleCarrierModel {
public:
    static constexpr int NUM_TICKS = 3;
    int Ticks = NUM_TICKS;
    BoardEvent<float> TicksChangedEvent;

    // Tells where it landed.
    BoardEvent<TileModel*> ZoomEvent;

    ZoomCloudModel();
    std::string ShortName() const override { return "zoomcloud"; }
    void Tick();
    Direction FindDestination();
    bool isValidDestination(const TileModel* tile) const override;
    void Zoom();
    bool Break(float delay, bool ignoreEffect) override;
    BlockPtr Copy() const override { return CopyOf(*this); }
    void TakeOver(const ZoomCloudModel& from);

private:
    // It keeps to its row or column as long as it can.
    Direction _lastDir = Direction::NONE;
};

// The zoom clouds of a board.
class ZoomClouds : public MechanicOf<ZoomCloudModel, TileModel::OBSTACLE_BUILDER_LAYER> {
public:
    using MechanicOf::MechanicOf;
    std::optional<float> StepAfterMove() override;
};
