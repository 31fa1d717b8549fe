#pragma once
#include "board/model/mechanic.h"
#include "board/obstacles/containers.h"

// A snail that sleeps on a piece. Also the base of the clouds, which move and leave cocoons.
class ObstacleCarrierModel : public ContainerModel {
public:
    ObstacleCarrierModel();
    bool AdjacentlyBreakable() const override { return true; }
    CellLock MyLockType() const override { return CellLock::Hidden; }
    std::string ShortName() const override { return "spider"; }
    std::string ToString() const override { return ShortName(); }

    // The cells where it can go next. A way point leaves no choice.
    TileModel::Tiles FindValidDestinations();
    virtual bool isValidDestination(const TileModel* tile) const;
    virtual bool shouldAbandonWaypoint(const TileModel* tile) const;
    bool Break(float delay, bool ignoreEffect) override;
    BlockPtr Copy() const override { return CopyOf(*this); }

protected:
    // In place of a piece: nothing walks into it.
    static bool HoldsObstacle(const TileModel& tile);
};

// Walks a cell per move and leaves cocoons behind.
class ObstacleBuilderModel : public ObstacleCarrierModel {
public:
    ObstacleBuilderModel();
    std::string ShortName() const override { return "web_builder"; }
    bool isValidDestination(const TileModel* tile) const override;
    bool Break(float delay, bool ignoreEffect) override;
    BlockPtr Copy() const override { return CopyOf(*this); }
};

// The web builders of a board, and what they share with the other clouds.
class WebBuilders : public MechanicOf<ObstacleBuilderModel, TileModel::OBSTACLE_BUILDER_LAYER> {
public:
    using MechanicOf::MechanicOf;

    // Cleared when a carrier or a cloud is destroyed: then no web builder, adjacent builder or zoom cloud acts in this
    // turn.
    bool NeedMoveObstacleSources = false;

    // How thick a cocoon can get.
    int MaxObstacleLayers = 0;

    // Drawn by the level editor. Play doesn't use it.
    std::vector<Vector2Int> ObstacleCarrierPath;

    std::optional<float> StepAfterMove() override;
    void TurnEnded() override { NeedMoveObstacleSources = true; }

private:
    void moveSource(ObstacleBuilderModel& source);
};
