/*
 * Gives the spreading obstacles their behaviour: how cocoons thicken, how carriers choose where to
 * go, and what builders, clouds and cannons do when their countdown ends. Destination searches go
 * through the virtual isValidDestination, so each kind of carrier applies its own rule to the same
 * waypoint logic. The Break methods also keep the board's lists and its turn flags in step with
 * what has been destroyed.
 */
#include "board/obstacles/spreaders.h"
#include "board/model/board_config.h"
#include "board/model/board_game.h"
#include "board/model/game_resource_manager.h"
#include "board/obstacles/generators.h"
#include "board/rules/board_model.h"
#include "core/constants/sprite_names.h"
#include "engine/base/random.h"
#include "engine/base/registry.h"
#include "engine/base/text.h"

using engine::Register;
using enum BlockTypes;
static const Register<SpreadingObstacleModel> cocoon("SpreadingObstacleModel");
static const Register<ObstacleCarrierModel> carrier("ObstacleCarrierModel");
static const Register<ObstacleBuilderModel> builder("ObstacleBuilderModel");
static const Register<AdjacentBuilderModel> adjacentBuilder("AdjacentBuilderModel");
static const Register<ZoomCloudModel> zoomCloud("ZoomCloudModel");
static const Register<CoverCannonModel> coverCannon("CoverCannonModel");

// in place of a piece: nothing walks into it
static bool HoldsObstacle(const TileModel& tile) {
    auto* piece = tile.SwappableBlock();
    return piece && (piece->Type() == FLAN || piece->Type() == BLOCK_HIDER);
}

bool SpreadingObstacleModel::AddLayer(float delay) {
    auto* board = MyBoardModel();
    // The limit is checked first, so a refused layer raises no event. With a limit of 3, Breaks
    // goes from 2 to 3 and the next call answers false.
    if (!board || Breaks >= board->MaxObstacleLayers) return false;
    Breaks++;
    BuildUpEvent.Invoke(delay);
    return true;
}

bool SpreadingObstacleModel::Break(float delay, bool ignoreEffect) {
    // Holds the object alive, as the base Break may drop the last other reference. Tile and board
    // are looked up beforehand for the same reason: the block may have left its tile afterwards.
    auto self = Keep();
    auto* tile = MyTileModel();
    auto* board = MyBoardModel();
    if (!ContainerModel::Break(delay, ignoreEffect) || !board || !tile) return Broken;
    if (BoardConfig::instance().BreakWebStopSpiders) board->NeedMoveObstacleSources = false;
    // An egg in the same cell is collected along with the cocoon. The tile lets go of it last,
    // since the steps before still work with it.
    if (auto egg = tile->MyGold(); egg && !egg->Collected) {
        board->CollectEgg(*tile, delay);
        egg->Collect(delay);
        IBoardReports::Get().GoldCollected(BoardPos);
        tile->SetGold(nullptr);
    }
    return Broken;
}

ObstacleCarrierModel::ObstacleCarrierModel() {
    _type = OBSTACLE_CARRIER;
    TileLayer = TileModel::OBSTACLE_BUILDER_LAYER;
}

bool ObstacleCarrierModel::isValidDestination(const TileModel* tile) const {
    // An empty cell is refused: a carrier needs a piece to sit on.
    return tile && tile->Active && !tile->InvisibleBrick && tile->SwappableBlock() && !HoldsObstacle(*tile);
}
bool ObstacleCarrierModel::shouldAbandonWaypoint(const TileModel* tile) const {
    // Giving up a waypoint opens the search to the neighbours. A waypoint that is invalid but not
    // given up makes the carrier wait instead.
    return !tile || HoldsObstacle(*tile) || (tile->IsOpenForFallIn() && !tile->SwappableBlock() && !tile->HasGold());
}

std::vector<TileModel*> ObstacleCarrierModel::FindValidDestinations() {
    auto* here = MyTileModel();
    if (!here) return {};
    // A waypoint that still holds decides alone: either it is the single answer, or the list is
    // empty and the carrier stays.
    if (auto* next = here->IsWayPoint() ? here->GetWaypointDestination() : nullptr;
        next && !shouldAbandonWaypoint(next))
        return isValidDestination(next) ? std::vector{next} : std::vector<TileModel*>();
    std::vector<TileModel*> ways, others;
    // Neighbours that are single-use waypoints come first, which draws a wandering carrier onto a
    // marked path; the others count only if there are none.
    for (auto* tile : here->GetAdjacentTiles())
        if (isValidDestination(tile)) (tile->IsSingleUseWayPoint() ? ways : others).push_back(tile);
    return ways.empty() ? others : ways;
}

bool ObstacleCarrierModel::Break(float delay, bool ignoreEffect) {
    auto self = Keep();
    auto* board = MyBoardModel();
    if (ContainerModel::Break(delay, ignoreEffect) && board) {
        // Of the carriers, only builders are kept in ObstacleSources, hence the cast.
        if (auto* source = dynamic_cast<ObstacleBuilderModel*>(this)) board->RemoveSource(*source);
        board->NeedMoveObstacleSources = false;
    }
    return Broken;
}

bool ObstacleBuilderModel::isValidDestination(const TileModel* tile) const {
    // Two builders never share a cell by this rule, while a cell with a spreadable is accepted
    // even without a piece.
    if (!tile || tile->BuilderBlock()) return false;
    return tile->HasSpreadable() || ObstacleCarrierModel::isValidDestination(tile);
}

void AdjacentBuilderModel::Tick() {
    // No event at zero: the caller sees that Ticks has run out and calls Build.
    if (--Ticks > 0) TicksChangedEvent.Invoke(0);
}

void AdjacentBuilderModel::Build(ObjectiveWeightModel* weight) {
    auto* here = MyBoardModel() ? MyTileModel() : nullptr;
    if (!here) return;
    auto& config = BoardConfig::instance();
    for (auto* tile : here->GetAdjacentTiles()) {
        if (!TileModel::IsValidBuildTile(tile)) continue;
        // A neighbour that already has a cocoon gets one layer more. Only a newly made cocoon is
        // reported to the weight.
        if (auto* cocoon = dynamic_cast<SpreadingObstacleModel*>(tile->ContainerBlock())) {
            cocoon->AddLayer(config.AdjacentBuilderBuildupDuration);
        } else if (auto added = NewBlock(SpriteNames::COCOON_1)) {
            tile->AddBlock(added);
            if (weight) weight->UpdateProgress(added->MyKind(), false);
        }
    }
    Ticks = config.NumTicksForAdjacentBuilder;
    BuildAdjacentIceEvent.Invoke();
}

bool AdjacentBuilderModel::Break(float delay, bool ignoreEffect) {
    auto self = Keep();
    if (auto* board = MyBoardModel()) {
        board->NeedMoveObstacleSources = false;
        // The list holds shared pointers, so self serves both to find the entry and to outlive its
        // removal.
        std::erase(board->AdjacentBuilders, self);
    }
    return ObstacleCarrierModel::Break(delay, ignoreEffect);
}

void ZoomCloudModel::Tick() {
    if (--Ticks > 0) TicksChangedEvent.Invoke(0);
}

bool ZoomCloudModel::isValidDestination(const TileModel* tile) const {
    if (!tile || !tile->Active || tile->InvisibleBrick) return false;
    // A piece settles the matter by itself. Without one, the cell must hold a spreadable and no
    // builder, or be unoccupied.
    if (tile->SwappableBlock()) return !HoldsObstacle(*tile);
    return (!tile->BuilderBlock() && tile->HasSpreadable()) || !tile->IsOccupied();
}

Direction ZoomCloudModel::FindDestination() {
    auto* here = MyTileModel();
    // Clears the memory first, so every way out without a move answers NONE and leaves the next
    // search free on both axes.
    auto last = std::exchange(_lastDir, Direction::NONE);
    if (!here) return _lastDir;
    if (auto* next = here->IsWayPoint() ? here->GetWaypointDestination() : nullptr;
        next && !shouldAbandonWaypoint(next)) {
        if (isValidDestination(next)) _lastDir = here->GetWayPointDirection();
        return _lastDir;
    }
    std::vector<Direction> free;
    for (auto direction : {Direction::LEFT, Direction::RIGHT, Direction::DOWN, Direction::UP}) {
        auto across = [](Direction d) { return d == Direction::LEFT || d == Direction::RIGHT; };
        // Keeps to the axis of the last slide: after LEFT, only LEFT and RIGHT are tried, even if
        // UP is free.
        if ((last == Direction::NONE || across(last) == across(direction)) &&
            isValidDestination(here->GetAdjacentTileByDirection(direction)))
            free.push_back(direction);
    }
    if (!free.empty()) _lastDir = free[std::size_t(engine::Random->Range(0, int(free.size())))];
    return _lastDir;
}

void ZoomCloudModel::Zoom() {
    auto self = Keep();
    auto* board = MyBoardModel();
    auto* here = MyTileModel();
    // Reset before the early returns, so a cloud that cannot move waits a full countdown before
    // trying again.
    Ticks = NUM_TICKS;
    if (!board || !here || !board->IsActiveRange(X(), Y())) return;
    auto direction = FindDestination();
    if (direction == Direction::NONE) return Log::Warning(this, "zoom cloud cannot move");

    auto next = [&](TileModel& tile) { return board->GetActiveTile(tile.BoardPos + Step(direction)); };
    TileModel* landing = nullptr;
    int step = 0;
    // The cloud leaves its cell only once the first cell ahead has proved valid. Over three valid
    // cells, ice is added with steps 0, 1 and 2 and the third becomes the landing. Meanwhile self
    // keeps the cloud alive, as it sits on no tile.
    for (auto* tile = next(*here); isValidDestination(tile); tile = next(*tile)) {
        if (!landing) {
            if (here->IsSingleUseWayPoint()) here->RemoveWayPoint();
            here->RemoveBuilderBlock();
        }
        tile->AddIceFromZoomCloud(step++);
        landing = tile;
    }
    // its way leads out of the part that is played: it waits
    if (!landing) return;
    landing->AddBlock(self, false, true);
    ZoomEvent.Invoke(landing);
}

bool ZoomCloudModel::Break(float delay, bool ignoreEffect) {
    auto self = Keep();
    auto* board = MyBoardModel();
    // The cloud is looked up by its BoardPos, which must therefore still be that of the cell it
    // stood on.
    if (ObstacleCarrierModel::Break(delay, ignoreEffect) && board) board->RemoveZoomCloud(*this);
    return Broken;
}

CoverCannonModel::CoverCannonModel() {
    _type = COVERCANNON;
    TileLayer = TileModel::STATIONARY_LAYER;
    _pointValue = 400;
}
void CoverCannonModel::Describe(engine::Fields& fields) {
    LayeredBlockModel::Describe(fields);
    fields("MyDir", MyDir);
}
std::string CoverCannonModel::ShortName() const { return "covercannon_" + engine::ToLower(engine::NameOf(MyDir)); }
// Reads what follows the first underscore, in either case: "covercannon_left" gives LEFT. Without
// an underscore or a known direction, it is DOWN.
Direction CoverCannonModel::GetDirFromStr(std::string_view name) {
    auto bar = name.find('_');
    auto direction =
        bar == name.npos ? std::nullopt : engine::EnumOf<Direction>(name.substr(bar + 1), engine::Case::Ignored);
    return direction.value_or(Direction::DOWN);
}

void CoverCannonModel::Fire() {
    // With NONE there is no line to follow: the null board skips the loop, yet the countdown
    // restarts and the event fires.
    auto* board = MyDir == Direction::NONE ? nullptr : MyBoardModel();
    int step = 0;
    for (auto cell = BoardPos + Step(MyDir); board && board->IsActiveRange(cell.x, cell.y);
         cell += Step(MyDir), step++) {
        auto* tile = board->GetTile(cell);
        // Skipped cells still count as steps: if the second of three cells has a conveyor, the
        // others get 0 and 2.
        if (!tile || !tile->Active || tile->HasConveyor()) continue;
        // A stationary block ends the line and is not covered itself.
        if (tile->HasStationaryBlock()) break;
        tile->AddCoverFromCannon(step);
    }
    Ticks = 3;
    FireEvent.Invoke();
}

bool CoverCannonModel::Break(float delay, bool ignoreEffect) {
    auto self = Keep();
    LayeredBlockModel::Break(delay, ignoreEffect);
    if (auto* board = Broken ? MyBoardModel() : nullptr) {
        // Makes the next shootCoverCannons skip its turn, in which no cannon counts down.
        board->AllowTickCoverCannons = false;
        std::erase(board->CoverCannonsOnBoard, self);
    }
    return Broken;
}
