#pragma once
#include "board/view/layered_block_view.h"

// What lies on a cell rather than on pieces: mats and ice below them, leaves and grass above, and what belongs to belts.

class WaffleView : public LayeredBlockView {
protected:
    void breakLayer() override { destroySFX(); }
    void destroySFX() override;
};

class IceView : public LayeredBlockView {
protected:
    void breakLayer() override { destroySFX(); }
    void destroySFX() override;
};

class VineView : public LayeredBlockView {
public:
    void Break(float delay) override;
};

class GrassView : public BlockView {
public:
    void InitFromBlockModel(BlockModel& model) override;

    // It comes up out of the ground.
    void AnimateGrassGrow();
};

class WaypointView : public BlockView {
public:
    class WayPointModel* MyWaypoint() const;
    void InitFromBlockModel(BlockModel& model) override;
};

// These two can be picked, other than most obstacles.
class ConveyorBlockerView : public LayeredBlockView {
public:
    void InitFromBlockModel(BlockModel& model) override;
};

class ConveyorLilyView : public LayeredBlockView {
public:
    void InitFromBlockModel(BlockModel& model) override;
};

// A piece of a brook. Its pictures stand in the order of ConveyorModel::ConveyorType. A wave runs along it, and an arrow
// says where to.
class ConveyorView : public BlockView {
public:
    void Describe(Fields& fields) override;
    class ConveyorModel* MyConveyorModel() const;
    void InitFromBlockModel(BlockModel& model) override;
    void ShowDirectionArrow();

    Ref<SceneObject> Arrow, StraightWave, ElbowWave;

private:
    float ShiftAngle() const;
    void setSprite();
    void setWave();
};
