#pragma once
#include "board/model/directions.h"
#include "board/model/mechanic.h"
#include "board/obstacles/layered_blocks.h"

// Stands still, and every few moves covers the line before it with ice.
class CoverCannonModel : public LayeredBlockModel {
public:
    static constexpr int NUM_TICKS = 3;
    int Ticks = NUM_TICKS;
    Direction MyDir = Direction::UP;
    BoardEvent<> UpdateTicks, FireEvent;

    CoverCannonModel();
    bool IsStationary() const override { return true; }

    // For example "covercannon_up".
    std::string ShortName() const override;
    void Tick();
    void Fire();
    bool Break(float delay, bool ignoreEffect) override;
    void ToJson(JsonWriter& writer) const override;
    static Direction GetDirFromStr(std::string_view name);
    BlockPtr Copy() const override { return CopyOf(*this); }
    void TakeOver(const CoverCannonModel& from);
    void Describe(engine::Fields& fields);
};

// The cover cannons of a board.
class CoverCannons : public MechanicOf<CoverCannonModel, TileModel::STATIONARY_LAYER> {
public:
    using MechanicOf::MechanicOf;

    // Cleared when a cannon is destroyed: then the others skip their next step.
    bool AllowTickCoverCannons = true;
    std::optional<float> StepAfterMove() override;
};
