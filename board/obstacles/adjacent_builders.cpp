/*
 * Counts cloud blocks down after moves and lets them put cocoons around their neighbour cells.
 * StepAfterMove hands Build to TickAll, and Build starts the countdown again. The flag
 * NeedMoveObstacleSources is kept in WebBuilders and shared by all clouds: once a hit on one of
 * them clears it, StepAfterMove does nothing.
 */
#include "board/obstacles/adjacent_builders.h"
#include "board/model/board_config.h"
#include "board/rules/board_model.h"
#include "engine/base/registry.h"

static const engine::Register<AdjacentBuilderModel> builder("AdjacentBuilderModel");
static const engine::Register<AdjacentBuilders> builders("AdjacentBuilders");

void AdjacentBuilderModel::TakeOver(const AdjacentBuilderModel& from) {
    ContainerModel::TakeOver(from);
    Ticks = from.Ticks;
}

void AdjacentBuilderModel::Tick() {
    Ticks--;
    // The tick that reaches zero raises no event here; Build raises its own and sets Ticks back.
    if (Ticks > 0) TicksChangedEvent.Invoke(0);
}

void AdjacentBuilderModel::Build() {
    auto* here = MyBoardModel() ? MyTileModel() : nullptr;
    if (!here) return;
    auto& config = BoardConfig::instance();
    // Wrap decides whether a neighbour gets a new cocoon or one more layer.
    for (auto* tile : here->GetAdjacentTiles())
        if (TileModel::IsValidBuildTile(tile))
            SpreadingObstacleModel::Wrap(*tile, config.AdjacentBuilderBuildupDuration);
    Ticks = config.NumTicksForAdjacentBuilder;
    BuildAdjacentIceEvent.Invoke();
}

// Any hit keeps it from building, also one that leaves layers.
bool AdjacentBuilderModel::Break(float delay, bool ignoreEffect) {
    auto self = Keep();
    if (auto* board = MyBoardModel()) {
        board->WebBuilders.NeedMoveObstacleSources = false;
        board->AdjacentBuilders.Remove(*this);
    }
    return ObstacleCarrierModel::Break(delay, ignoreEffect);
}

// The first countdown is as long as all others.
void AdjacentBuilders::TakeUp(TileModel& tile) {
    MechanicOf::TakeUp(tile);
    if (auto* builder = dynamic_cast<AdjacentBuilderModel*>(tile.BuilderBlock()))
        builder->Ticks = BoardConfig::instance().NumTicksForAdjacentBuilder;
}

std::optional<float> AdjacentBuilders::StepAfterMove() {
    if (!Board.WebBuilders.NeedMoveObstacleSources) return {};
    bool built = TickAll([](AdjacentBuilderModel& builder) { builder.Build(); });
    // An empty answer means that nothing was built, so no event is raised either.
    if (!built) return {};
    Board.AdjacentBuildEvent.Invoke(OnBoard);
    return 1.5f;
}
