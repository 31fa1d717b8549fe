// Obstacles that spread between moves: each source counts down and acts on the part that is played.
#include "board/model/game_resource_manager.h"
#include "board/obstacles/spreaders.h"
#include "board/rules/board_model.h"
#include "core/constants/sprite_names.h"
#include "core/util/random.h"

// Must run before sources move, as SpreaderSample is what their new cocoons are copied from.
// CoverCannonsOnBoard is not among the lists emptied here.
void BoardModel::initObstacleSpreaderManager() {
    SpreaderSample = NewBlock(SpriteNames::COCOON_1);
    ObstacleSources.clear();
    AdjacentBuilders.clear();
    ZoomClouds.clear();
    _hatchList.clear();
}
void BoardModel::MarkForHatch(TileModel& tile) { _hatchList.push_back(&tile); }

namespace {
// the last one there
template <class T> void RemoveAt(std::vector<std::shared_ptr<T>>& sources, Vector2Int cell) {
    // Matches by cell, not by identity, so BoardPos must be current when a source is removed.
    for (std::size_t i = sources.size(); i-- > 0;)
        if (sources[i]->BoardPos == cell) {
            sources.erase(sources.begin() + std::ptrdiff_t(i));
            return;
        }
}
}
void BoardModel::RemoveSource(const ObstacleBuilderModel& source) { RemoveAt(ObstacleSources, source.BoardPos); }
void BoardModel::RemoveZoomCloud(const ZoomCloudModel& cloud) { RemoveAt(ZoomClouds, cloud.BoardPos); }

void BoardModel::MoveObstacleSource() {
    // Works on a copy, which keeps the sources alive and the loop valid should the list change
    // underway.
    auto sources = ObstacleSources;
    for (auto& source : sources) moveSource(*source);
}

void BoardModel::moveSource(ObstacleBuilderModel& source) {
    auto* origin = GetActiveTile(source.BoardPos);
    if (!origin) return;
    auto destinations = source.FindValidDestinations();
    // Without a destination the source stays, but still adds to the cocoon in its own cell.
    auto* to = origin;
    if (!destinations.empty()) {
        to = CGUtil::PickRandom(destinations);
        // A single-use waypoint is spent when the source leaves it, not when it arrives.
        if (origin->IsSingleUseWayPoint()) origin->RemoveWayPoint();
        to->AddBlock(origin->RemoveBlockFromLayer(source.TileLayer));
    }
    bool added = true;
    if (auto* cocoon = dynamic_cast<SpreadingObstacleModel*>(to->ContainerBlock())) {
        // The only way added becomes false: the cocoon already has the most layers allowed.
        added = cocoon->AddLayer(0.5f);
    } else if (auto cocoon = SpreaderSample ? SpreaderSample->Copy() : nullptr) {
        to->AddBlock(cocoon);
        if (ActiveWeightBalance) ActiveWeightBalance->UpdateProgress(cocoon->MyKind(), false);
    }
    CarrierMoveEvent.Invoke(origin, to, source.TileLayer, added);
}

namespace {
// Lets each source on the played part count down; those at zero act.
template <class T, class Act> bool TickAll(const BoardModel& board, std::vector<std::shared_ptr<T>> sources, Act act) {
    bool acted = false;
    // The list came by value, so an action may take sources off the board's own list.
    for (auto& source : sources) {
        // Sources outside the played part keep their count until it reaches them.
        if (!board.IsActiveRange(source->X(), source->Y())) continue;
        source->Tick();
        // From 1, the tick gives 0 and the source acts at once. The action has to set Ticks again,
        // or it would repeat on each call.
        if (source->Ticks > 0) continue;
        act(*source);
        acted = true;
    }
    return acted;
}
}
bool BoardModel::TriggerAdjacentBuilders() {
    bool built = TickAll(*this, AdjacentBuilders,
                         [this](AdjacentBuilderModel& builder) { builder.Build(ActiveWeightBalance.get()); });
    // Sent once after all builders are done, with the whole list, including those still counting.
    if (built) AdjacentBuildEvent.Invoke(AdjacentBuilders);
    return built;
}
bool BoardModel::TriggerZoomClouds() {
    return TickAll(*this, ZoomClouds, [](ZoomCloudModel& cloud) { cloud.Zoom(); });
}
bool BoardModel::shootCoverCannons() {
    // one was destroyed in this turn
    if (!std::exchange(AllowTickCoverCannons, true)) return false;
    // The flag was set back to true above, so a destroyed cannon costs the others one call: a
    // count of 2 is still 2 afterwards.
    return TickAll(*this, CoverCannonsOnBoard, [](CoverCannonModel& cannon) { cannon.Fire(); });
}
