/*
 * Moves the web builders a cell per move and wraps the cell where they end up. For each builder
 * moveSource asks FindValidDestinations, which follows a way point if there is a usable one and
 * otherwise gathers adjacent cells. The test of a cell is virtual, so derived carriers steer the
 * same search by their own rules. Breaking a carrier clears NeedMoveObstacleSources, and nothing
 * moves until TurnEnded sets it again.
 */
#include "board/obstacles/web_builders.h"
#include "board/rules/board_model.h"
#include "core/util/random.h"
#include "engine/base/registry.h"

static const engine::Register<ObstacleCarrierModel> carrier("ObstacleCarrierModel");
static const engine::Register<ObstacleBuilderModel> builder("ObstacleBuilderModel");
static const engine::Register<WebBuilders> builders("WebBuilders");

ObstacleCarrierModel::ObstacleCarrierModel() {
    _type = BlockTypes::OBSTACLE_CARRIER;
    TileLayer = TileModel::OBSTACLE_BUILDER_LAYER;
}

bool ObstacleCarrierModel::HoldsObstacle(const TileModel& tile) {
    auto* piece = tile.SwappableBlock();
    return piece && (piece->Type() == BlockTypes::FLAN || piece->Type() == BlockTypes::BLOCK_HIDER);
}
bool ObstacleCarrierModel::isValidDestination(const TileModel* tile) const {
    return tile && tile->Active && !tile->InvisibleBrick && tile->HasSwappableBlock() && !HoldsObstacle(*tile);
}
// True means that the way point is ignored and the carrier chooses freely among the adjacent
// cells, as if it stood on a plain cell.
bool ObstacleCarrierModel::shouldAbandonWaypoint(const TileModel* tile) const {
    if (!tile || HoldsObstacle(*tile)) return true;
    // Its own snow is no hindrance, or it could go round a loop only once.
    return tile->IsOpenForFallIn() && !tile->HasSwappableBlock() && !tile->HasSpreadable() && !tile->HasGold();
}

TileModel::Tiles ObstacleCarrierModel::FindValidDestinations() {
    auto* here = MyTileModel();
    if (!here) return {};
    auto* next = here->IsWayPoint() ? here->GetWaypointDestination() : nullptr;
    if (next && !shouldAbandonWaypoint(next)) {
        // A way point that still holds but whose cell can't be entered now gives an empty list:
        // the carrier waits there and doesn't stray from its path.
        if (!isValidDestination(next)) return {};
        return {next};
    }
    TileModel::Tiles ways, others;
    for (auto* tile : here->GetAdjacentTiles()) {
        if (!isValidDestination(tile)) continue;
        // Single-use way points come first: with one of them and three plain cells around, the
        // answer is that one cell, so a carrier beside a path joins it.
        auto& list = tile->IsSingleUseWayPoint() ? ways : others;
        list.push_back(tile);
    }
    return ways.empty() ? others : ways;
}

bool ObstacleCarrierModel::Break(float delay, bool ignoreEffect) {
    auto self = Keep();
    auto* board = MyBoardModel();
    if (ContainerModel::Break(delay, ignoreEffect) && board) board->WebBuilders.NeedMoveObstacleSources = false;
    return Broken;
}

ObstacleBuilderModel::ObstacleBuilderModel() {
    _type = BlockTypes::OBSTACLE_BUILDER;
    _pointValue = GameConst::POINTVAL_CLOUD;
}

bool ObstacleBuilderModel::isValidDestination(const TileModel* tile) const {
    if (!tile || tile->BuilderBlock()) return false;
    // Something spreadable on the cell is enough by itself. The base test, which wants a piece
    // there, is then not asked.
    return tile->HasSpreadable() || ObstacleCarrierModel::isValidDestination(tile);
}

bool ObstacleBuilderModel::Break(float delay, bool ignoreEffect) {
    auto self = Keep();
    auto* board = MyBoardModel();
    if (ObstacleCarrierModel::Break(delay, ignoreEffect) && board) board->WebBuilders.Remove(*this);
    return Broken;
}

// ---------------------------------------------------------------------- The web builders of a board

std::optional<float> WebBuilders::StepAfterMove() {
    if (!NeedMoveObstacleSources || OnBoard.empty()) return {};
    // Whoever hears of a move may end others.
    auto sources = AllOnBoard();
    for (auto& source : sources)
        if (IsPlayed(*source) && !source->Broken) moveSource(*source);
    return 0.5f;
}

void WebBuilders::moveSource(ObstacleBuilderModel& source) {
    auto* from = source.MyTileModel();
    auto destinations = source.FindValidDestinations();
    // With nowhere to go it stays: its own cell is wrapped once more, and the event is raised with
    // the same tile as start and end.
    auto* to = from;
    if (!destinations.empty()) {
        to = CGUtil::PickRandom(destinations);
        // The search above reads the way point, so it can go only now. A builder that can't move
        // keeps it for the next try.
        if (from->IsSingleUseWayPoint()) from->RemoveWayPoint();
        to->AddBlock(from->RemoveBlockFromLayer(source.TileLayer));
    }
    bool added = SpreadingObstacleModel::Wrap(*to, 0.5f);
    Board.CarrierMoveEvent.Invoke(from, to, source.TileLayer, added);
}
