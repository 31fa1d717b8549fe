#include "board/rules/specials/rockets.h"
#include "board/level/goal_tracker_model.h"
#include "board/model/board_config.h"
#include "board/obstacles/collectibles.h"
#include "board/obstacles/hiders.h"
#include "board/rules/areas/goals.h"
#include "board/rules/board_model.h"
#include "board/rules/specials/special_pieces.h"
#include "core/util/random.h"

using enum BlockTypes;
using SpecialCombos = MatchCombo::SpecialCombos;

void Rockets::AddRocketsToFire(RocketAndDelay rocket) {
    rocket.Rocket->Triggered = true;
    _rocketsToFire.push_back(std::move(rocket));
}

void Rockets::FirePendingRockets() {
    // Rockets that are hit meanwhile join the list, and fire too.
    for (std::size_t i = 0; i < _rocketsToFire.size(); i++) {
        auto next = _rocketsToFire[i];
        next.Rocket->Break(next.Delay, next.IgnoreEffect);
    }
    _rocketsToFire.clear();
}

void Rockets::BreakRocket(TileModel* tile, BlockModel& rocket, std::span<const BlockColors> colors, float initialDelay,
                          BlockModel* mixType, bool bonus) {
    if (!tile) return;
    TileModel::Hit hit{.colors = colors, .source = &rocket};
    auto hitAround = [&](std::initializer_list<Vector2Int> offsets) {
        for (auto offset : offsets) Board.BreakBlock(tile->X() + offset.x, tile->Y() + offset.y, initialDelay, hit);
    };
    hitAround({{1, 0}, {0, 1}, {-1, 0}, {0, -1}});
    int rockets = NumButterfliesSpawned;
    if (bonus) {
        Board.SpecialComboSoundEvent.Invoke(SpecialCombos::BUTTERFLY_BUTTERFLY, initialDelay);
        hitAround({{1, 1}, {1, -1}, {-1, 1}, {-1, -1}});
        rockets = 2 * rockets + 1;
    } else if (!mixType) {
        Board.SpecialComboSoundEvent.Invoke(SpecialCombos::BUTTERFLY, initialDelay);
    } else if (mixType->Type() == ROW_BREAKER || mixType->Type() == COLUMN_BREAKER || mixType->Type() == X_BREAKER) {
        Board.SpecialComboSoundEvent.Invoke(SpecialCombos::LINE_BUTTERFLY, initialDelay);
    } else if (mixType->Type() == BOMB_BREAKER) {
        Board.SpecialComboSoundEvent.Invoke(SpecialCombos::BOMB_BUTTERFLY, initialDelay);
    }

    auto& config = BoardConfig::instance();
    bool launched = false;
    for (int i = 0; i < rockets; i++) {
        auto* target = GetRocketDestination(rocket.CanSpreadGrass());
        if (!target) {
            Log::Warning(&Board, "Rocket destination NULL! Did you just see a rocket disappear?");
            continue;
        }
        float arrival = config.ButterflyInitialDelay + config.ButterflySpeed + initialDelay;
        Board.BreakBlock(target->X(), target->Y(), arrival, hit);
        auto* carried = i == 0 ? mixType : nullptr;
        if (carried) carried->BreakAsButterflyCombo(target, &Board, arrival);
        Board.FireRocketEvent.Invoke(tile, target, carried ? carried : &rocket, initialDelay, !launched, bonus);
        launched = true;
    }
}

// ---------------------------------------------------------------------- How a rocket chooses its target

void Rockets::StartSearch() {
    _openGoals.clear();
    if (auto& goals = Board.Goals.MyGoalTrackers)
        for (auto& tracker : *goals)
            if (!tracker->IsComplete()) _openGoals.push_back({tracker->GoalType(), tracker->MyGoal.Color});
    for (std::size_t type = 0; type < _places.size(); type++)
        _places[type] = int(std::ranges::find(CustomPriority, RocketTargetType(type)) - CustomPriority.begin());
    _bestPlace = int(CustomPriority.size()) - 1;
}

void Rockets::addTarget(RocketTargetType type, TileModel& tile) {
    int place = _places[std::size_t(type)];
    // There is a better one.
    if (place > _bestPlace) return;
    auto& targets = _targets[std::size_t(type)];
    if (targets.empty()) targets.reserve(std::size_t(Board.TileWidth * Board.TileHeight));
    targets.push_back(&tile);
    _bestPlace = place;
}

bool Rockets::IsGoalType(const BlockModel* block) const {
    return block && std::ranges::any_of(_openGoals, [&](auto& goal) { return goal.Type == block->Type(); });
}
bool Rockets::IsMatchGoal(const BlockModel* block) const {
    return block && std::ranges::any_of(_openGoals, [&](auto& goal) {
               return goal == BlockModel::Kind{MATCH, block->Color};
           });
}

TileModel* Rockets::GetRocketDestination(bool spreadGrass) {
    using enum RocketTargetType;
    StartSearch();
    auto locked = [this](TileModel* tile) {
        return std::find(LockedDestinations.begin(), LockedDestinations.end(), tile) != LockedDestinations.end();
    };
    auto takesRocket = [&](TileModel* tile) {
        return tile->IsTargetableByRocket() && tile->TakesHits() && !locked(tile);
    };
    bool asksForPieces = spreadGrass || std::ranges::any_of(_openGoals, [](auto& goal) { return goal.Type == MATCH; });
    for (int y = Board.ActiveMinY; y < Board.ActiveMaxY; y++)
        for (int x = Board.ActiveMinX; x < Board.ActiveMaxX; x++) {
            auto* tile = &Board.TileAt(x, y);
            bool isPlain = tile->HasPlainPiece() && !tile->HasWaffleLayer();
            // By far the most, and of no interest once there is something better.
            if (isPlain && !asksForPieces && _places[std::size_t(VALID)] > _bestPlace) continue;
            if (!tile->IsTargetableByRocket() || locked(tile)) continue;
            auto* piece = tile->SwappableBlock();
            // One that goes off anyway needs no hit, least of all the rocket that is leaving. A pet feels none.
            auto* rocket = piece && piece->Type() == ROCKET ? dynamic_cast<RocketBreakerModel*>(piece) : nullptr;
            bool isPet = piece && piece->Type() == DROP;
            if (isPet || (rocket && rocket->Triggered)) piece = nullptr;
            auto type = piece ? piece->Type() : MATCH;
            if (spreadGrass && !tile->HasGrassLayer() && tile->CanHaveGrass())
                addTarget(GOALS, *tile);
            else if (!isPet && !tile->TakesHits())
                continue;
            else if (IsMatchGoal(piece))
                addTarget(GOALS, *tile);
            else if (isPlain)
                addTarget(VALID, *tile);
            else if (IsGoalType(tile->GetMagicHat()) || IsGoalType(tile->GetBox()) || IsGoalType(tile->GetStatue()))
                addTarget(GOALS, *tile);
            else if (tile->HasWaffleLayer() || tile->HasLargeObstacle() || IsGoalType(tile->GetFlanBlock()) ||
                     (tile->HasRockBlock() && tile->HasFlower()))
                addTarget(GOALS, *tile);
            // A pet comes down when what lies under it goes.
            else if (IsGoalType(tile->GetDropBlock())) {
                for (int below = y - 1; below >= Board.ActiveMinY; below--)
                    if (auto* under = Board.GetTile(x, below); !under->HasDropBlock() && takesRocket(under)) {
                        addTarget(GOALS, *under);
                        break;
                    }
            } else if (tile->HasCage() || tile->HasRockBlock())
                addTarget(OBSTACLES, *tile);
            else if (type == ROW_BREAKER || type == COLUMN_BREAKER || type == X_BREAKER || type == BOMB_BREAKER)
                addTarget(BREAKERS, *tile);
            else if (piece)
                addTarget(VALID, *tile);
        }
    TileModel* destination = nullptr;
    for (auto type : CustomPriority)
        if (auto& tiles = _targets[std::size_t(type)]; !tiles.empty()) {
            destination = CGUtil::PickRandom(tiles);
            if (LockedDestinations.empty()) LockedDestinations.reserve(tiles.capacity());
            LockedDestinations.push_back(destination);
            break;
        }
    for (auto& tiles : _targets) tiles.clear();
    return destination;
}
