/*
 * Declares the obstacles that act between moves, split into cocoons, carriers that share one
 * search for destinations, and a stationary cannon. The board calls Tick on those with a countdown
 * and lets them act once Ticks is no longer above zero; acting sets the count again. Copies go
 * through Copy, with TakeOver carrying over the state that a class adds.
 */
#pragma once
#include "board/model/directions.h"
#include "board/obstacles/containers.h"

class ObjectiveWeightModel;

// Obstacles that grow on their own between moves: the cocoon, and what makes cocoons.

class SpreadingObstacleModel : public ContainerModel {
public:
    OzmEvent<float> BuildUpEvent;

    SpreadingObstacleModel() { _type = BlockTypes::SPREADABLE; }
    bool AdjacentlyBreakable() const override { return true; }
    CellLock MyLockType() const override { return CellLock::Hidden; }
    std::string ShortName() const override { return "cocoon"; }
    // false: it is as thick as the board lets it
    bool AddLayer(float delay);
    bool Break(float delay, bool ignoreEffect) override;
    BlockPtr Copy() const override { return CopyOf(*this); }
};

// Common base of the walkers. FindValidDestinations does the search and asks the two virtual
// tests, so a new kind of carrier need only override the rule that differs.
class ObstacleCarrierModel : public ContainerModel {
public:
    ObstacleCarrierModel();
    bool AdjacentlyBreakable() const override { return true; }
    CellLock MyLockType() const override { return CellLock::Hidden; }
    std::string ShortName() const override { return "spider"; }
    std::string ToString() const override { return ShortName(); }
    // Empty when the carrier should stay where it is.
    std::vector<TileModel*> FindValidDestinations();
    virtual bool isValidDestination(const TileModel* tile) const;
    virtual bool shouldAbandonWaypoint(const TileModel* tile) const;
    bool Break(float delay, bool ignoreEffect) override;
    BlockPtr Copy() const override { return CopyOf(*this); }
};

// Walks a cell per move and leaves cocoons behind.
class ObstacleBuilderModel : public ObstacleCarrierModel {
public:
    // The base constructor has already run, so this replaces its type but keeps the obstacle
    // builder layer.
    ObstacleBuilderModel() { _type = BlockTypes::OBSTACLE_BUILDER, _pointValue = 1000; }
    std::string ShortName() const override { return "web_builder"; }
    bool isValidDestination(const TileModel* tile) const override;
    BlockPtr Copy() const override { return CopyOf(*this); }
};

// Wraps its neighbours every few moves.
class AdjacentBuilderModel : public ObstacleCarrierModel {
public:
    // Only the first countdown starts from this value; Build takes the later ones from the board
    // configuration.
    int Ticks = 3;
    OzmEvent<float> TicksChangedEvent;
    OzmEvent<> BuildAdjacentIceEvent;

    AdjacentBuilderModel() { _type = BlockTypes::ADJACENT_BUILDER; }
    std::string ShortName() const override { return "adjacent_builder"; }
    void Tick();
    // The weight may be null; the cocoons are then built without reporting progress.
    void Build(ObjectiveWeightModel* weight);
    bool Break(float delay, bool ignoreEffect) override;
    BlockPtr Copy() const override { return CopyOf(*this); }
    // A field added to this class must be added here too, or copies start with its default. The
    // events are not taken over here.
    void TakeOver(const AdjacentBuilderModel& from) { ContainerModel::TakeOver(from), Ticks = from.Ticks; }
};

// Slides in a straight line every few moves and covers what it crosses.
class ZoomCloudModel : public ObstacleCarrierModel {
public:
    static constexpr int NUM_TICKS = 3;
    int Ticks = NUM_TICKS;
    OzmEvent<float> TicksChangedEvent;
    // where it landed
    OzmEvent<TileModel*> ZoomEvent;

    ZoomCloudModel() { _type = BlockTypes::ZOOMCLOUD, _pointValue = 1000; }
    std::string ShortName() const override { return "zoomcloud"; }
    void Tick();
    // Not a plain query: it draws at random and stores the result in _lastDir, so calling it twice
    // can change the path.
    Direction FindDestination();
    bool isValidDestination(const TileModel* tile) const override;
    void Zoom();
    bool Break(float delay, bool ignoreEffect) override;
    BlockPtr Copy() const override { return CopyOf(*this); }
    void TakeOver(const ZoomCloudModel& from) {
        ContainerModel::TakeOver(from), Ticks = from.Ticks, _lastDir = from._lastDir;
    }

private:
    // The direction of the last search, which binds the next one to the same axis; NONE leaves
    // both open.
    Direction _lastDir = Direction::NONE;
};

// Stands still, and every few moves covers the line before it with ice.
class CoverCannonModel : public LayeredBlockModel {
public:
    int Ticks = 3;
    Direction MyDir = Direction::UP;
    OzmEvent<> UpdateTicks, FireEvent;

    CoverCannonModel();
    bool IsStationary() const override { return true; }
    // "covercannon_up"
    std::string ShortName() const override;
    // Raises its event at zero as well, unlike the Tick of the builder and the cloud.
    void Tick() { Ticks--, UpdateTicks.Invoke(); }
    void Fire();
    bool Break(float delay, bool ignoreEffect) override;
    void ToJson(JsonWriter& writer) const override;
    // Undoes ShortName, so that the direction can be read back from a block's name.
    static Direction GetDirFromStr(std::string_view name);
    BlockPtr Copy() const override { return CopyOf(*this); }
    void TakeOver(const CoverCannonModel& from) {
        LayeredBlockModel::TakeOver(from), Ticks = from.Ticks, MyDir = from.MyDir;
    }
    void Describe(engine::Fields& fields);
};
