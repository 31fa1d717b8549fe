/*
 * Brings random pieces from loot pools into the cells of gateways. Taking up a tile ties its
 * gateway to a pool and puts in a first piece, and TriggerGatewayWarps later lets each gateway
 * fill its cell again if that is open.
 */
#include "board/obstacles/gateways.h"
#include "board/rules/areas/loot.h"
#include "board/rules/areas/spawners.h"
#include "board/rules/board_model.h"
#include "core/log/assert.h"
#include "engine/base/registry.h"

static const engine::Register<GatewayModel> gateway("GatewayModel");

GatewayModel::GatewayModel() {
    _type = BlockTypes::GATEWAY;
    SetBreakable(false);
}

void GatewayModel::TakeOver(const GatewayModel& from) {
    ContainerModel::TakeOver(from);
    PowerupPoolId = from.PowerupPoolId;
}

// The gateway itself stays, so the answer is false even when the piece inside was hit.
bool GatewayModel::Break(float, bool) {
    auto* tile = MyTileModel();
    if (auto* piece = tile ? tile->SwappableBlock() : nullptr) piece->Break(0, false);
    return false;
}

bool GatewayModel::WarpIn() {
    auto* board = MyBoardModel();
    auto* tile = board ? MyTileModel() : nullptr;
    if (!tile || !tile->IsOpenForWarpIn()) return false;
    auto block = Loot::SelectRandomLoot(PowerupSpawns.get(), *board->Spawners.ColorRatios, BlockColors::NONE);
    if (!block) return false;
    tile->WarpInBlockFromGateway(block);
    return true;
}

void Gateways::TakeUp(TileModel& tile) {
    auto* gateway = dynamic_cast<GatewayModel*>(tile.ContainerBlock());
    if (!gateway) return;
    MechanicOf::TakeUp(tile);
    auto pool = std::size_t(gateway->PowerupPoolId);
    // An id outside the list of pools leaves PowerupSpawns as it was.
    if (gateway->PowerupPoolId >= 0 && pool < Board.Loot.LootPools.size())
        gateway->PowerupSpawns = Board.Loot.LootPools[pool];
    if (!tile.IsOpenForWarpIn()) return;
    auto piece = Loot::SelectRandomLoot(gateway->PowerupSpawns.get(), *Board.Spawners.ColorRatios, BlockColors::NONE);
    Assert::That(piece != nullptr, "Gateway at {0} has empty loot pool! Please fix!", tile.ToString());
    tile.AddBlock(piece);
}

bool Gateways::TriggerGatewayWarps() {
    bool warped = false;
    // The |= doesn't cut short, so WarpIn runs for each gateway even after one has succeeded.
    for (std::size_t i = OnBoard.size(); i-- > 0;) warped |= OnBoard[i]->WarpIn();
    if (warped) Board.maxDelay = 0.5f;
    return warped;
}
