#pragma once
#include "board/model/block_model.h"
#include "board/model/directions.h"

// Tells what walks over the board which way to leave this cell.
class WayPointModel : public BlockModel {
public:
    static constexpr const char *JSON_DIRECTION = "dir", *JSON_DURABLE = "single_use";
    Direction MyDirection = Direction::UP;
    bool SingleUse = false;

    WayPointModel();

    // For example "waypoint_up", or "waypoint_up_loop" for one that stays.
    std::string ToString() const override;
    bool Break(float delay, bool ignoreEffect) override;
    void ToJson(JsonWriter& writer) const override;
    BlockPtr Copy() const override { return CopyOf(*this); }
    void TakeOver(const WayPointModel& from) {
        BlockModel::TakeOver(from);
        MyDirection = from.MyDirection;
        SingleUse = from.SingleUse;
    }
    void Describe(engine::Fields& fields);
};

// A pit on the companion's path, which catches it once.
class PitfallModel : public engine::Owner {
public:
    ENGINE_INNER_ENUM(PitState, TRAP_SET, OPEN, CLOSED)
    BoardEvent<PitState> PitStateChanged;
    PitState MyState() const { return _state; }
    void SetMyState(PitState state) {
        _state = state;
        PitStateChanged.Invoke(state);
    }

private:
    PitState _state = PitState::TRAP_SET;
};
