#pragma once
#include "board/level/files/weights.h"
#include "board/model/mechanic.h"
#include "board/obstacles/containers.h"

// Lies around an empty cell, into which it brings special pieces of its pool.
class GatewayModel : public ContainerModel {
public:
    static constexpr const char* JSON_POWERUP_SPAWNS = "l_t";

    // One of the board's loot pools.
    std::shared_ptr<BlockTable> PowerupSpawns;
    int PowerupPoolId = 0;

    GatewayModel();
    CellLock MyLockType() const override { return CellLock::Exposed; }
    std::string ShortName() const override { return "gateway"; }
    std::string ToString() const override { return ShortName(); }

    // Hits what stands in it.
    bool Break(float delay, bool ignoreEffect) override;
    bool WarpIn();
    void ToJson(JsonWriter& writer) const override;
    BlockPtr Copy() const override { return CopyOf(*this); }
    void TakeOver(const GatewayModel& from);
};

// The gateways of a board. Each begins with a piece, and brings in the next whenever the board comes to rest.
class Gateways : public MechanicOf<GatewayModel, TileModel::CONTAINER_LAYER> {
public:
    using MechanicOf::MechanicOf;
    void TakeUp(TileModel& tile) override;

    // Whether any piece came in. The next step then waits until that has been seen.
    bool TriggerGatewayWarps();

    // The goals are met: nothing comes any more.
    void DeactivateGateways() { OnBoard.clear(); }
};
