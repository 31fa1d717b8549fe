/*
 * Sends each rocket that was hit at its neighbours and then at a cell picked at random from the
 * best kind of target on the board. AddRocketsToFire queues a rocket, and FirePendingRockets
 * breaks the queued ones, whose effect leads back into BreakRocket. For each flyer
 * GetRocketDestination scans the active cells, Consider sorts them into lists by kind, and
 * LockBestTarget draws from the best list that isn't empty. The lists serve one search, but the
 * locks stay until ClearLockedTiles.
 */
#include "board/rules/specials/rockets.h"
#include "board/level/goal_tracker_model.h"
#include "board/level/in_game_model.h"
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
    // PieceToHit passes over a triggered rocket, so no other flyer is sent at this one while it
    // waits for its turn.
    rocket.Rocket->Triggered = true;
    _rocketsToFire.push_back(std::move(rocket));
}

void Rockets::FirePendingRockets() {
    // Rockets that are hit meanwhile join the list, and fire too.
    for (std::size_t i = 0; i < _rocketsToFire.size(); i++) {
        // A copy, not a reference: Break can add to the list, which may move its entries. The copy
        // also keeps the rocket alive meanwhile.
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
        // One flyer becomes 2 * 1 + 1 = 3, and a setting of 2 gives 5.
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
        // Each flyer searches afresh, after the hit of the one before has been dealt with. The
        // lock on that one's cell keeps it out of the new search.
        auto* target = GetRocketDestination(rocket.CanSpreadGrass());
        if (!target) {
            Log::Warning(&Board, "Rocket destination NULL! Did you just see a rocket disappear?");
            continue;
        }
        float arrival = config.ButterflyInitialDelay + config.ButterflySpeed + initialDelay;
        Board.BreakBlock(target->X(), target->Y(), arrival, hit);
        // Only the first flyer carries the special piece, so its effect happens at one target,
        // however many rockets fly.
        auto* carried = i == 0 ? mixType : nullptr;
        if (carried) carried->BreakAsButterflyCombo(target, &Board, arrival);
        Board.FireRocketEvent.Invoke(tile, target, carried ? carried : &rocket, initialDelay, !launched, bonus);
        launched = true;
    }
}

// ---------------------------------------------------------------------- How a rocket chooses its target

void Rockets::StartSearch() {
    _openGoals.clear();
    // In a level of several areas only those of the present one.
    auto* level = Board.Level.Get();
    bool hasAreas = level && !level->FocalPointGoalTrackers.empty();
    if (auto* goals = hasAreas ? &level->FocalPointGoalTrackers : Board.Goals.MyGoalTrackers.get())
        for (auto& tracker : *goals)
            if (!tracker->IsComplete()) _openGoals.push_back({tracker->GoalType(), tracker->MyGoal.Color});
    // By default GOALS gets place 0 and VALID place 3. A kind that CustomPriority leaves out gets
    // its size, one more than the worst place allowed below, so addTarget turns it away.
    for (std::size_t type = 0; type < _places.size(); type++)
        _places[type] = int(std::ranges::find(CustomPriority, RocketTargetType(type)) - CustomPriority.begin());
    _bestPlace = int(CustomPriority.size()) - 1;
}

void Rockets::addTarget(RocketTargetType type, TileModel& tile) {
    // Equal places pass, so the draw is among all the cells of the best kind. Worse ones found
    // earlier stay in their lists, where LockBestTarget doesn't reach them.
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
// Only the colour of the piece is compared, not its type, so a special piece in a wanted colour
// counts as well.
bool Rockets::IsMatchGoal(const BlockModel* block) const {
    return block && std::ranges::any_of(_openGoals, [&](auto& goal) {
               return goal == BlockModel::Kind{MATCH, block->Color};
           });
}

bool Rockets::CanFlyTo(const TileModel& tile) const {
    return tile.IsTargetableByRocket() && std::ranges::find(LockedDestinations, &tile) == LockedDestinations.end();
}

// HoldsGoal counts a waffle as a goal, so such a cell must not pass for plain: Consider would rate
// it VALID, and the scan could skip it.
static bool IsPlain(const TileModel& tile) { return tile.HasPlainPiece() && !tile.HasWaffleLayer(); }

// One that goes off anyway needs no hit, least of all the rocket that is leaving. A pet feels none.
static BlockModel* PieceToHit(const TileModel& tile) {
    auto* piece = tile.SwappableBlock();
    if (!piece || piece->Type() == DROP) return nullptr;
    auto* rocket = piece->Type() == ROCKET ? dynamic_cast<RocketBreakerModel*>(piece) : nullptr;
    return rocket && rocket->Triggered ? nullptr : piece;
}

bool Rockets::HoldsGoal(const TileModel& tile) const {
    return IsGoalType(tile.GetMagicHat()) || IsGoalType(tile.GetBox()) || IsGoalType(tile.GetStatue()) ||
           IsGoalType(tile.GetFlanBlock()) || tile.HasWaffleLayer() || tile.HasLargeObstacle() ||
           (tile.HasRockBlock() && tile.HasFlower());
}

// The first rule that fits decides, so their order is the ranking. Grass comes before the question
// whether the cell takes hits, as a bare cell is worth flying to for itself. A cell with a pet
// passes that question too, or ConsiderBelow would never be reached.
void Rockets::Consider(TileModel& tile, bool spreadGrass) {
    using enum RocketTargetType;
    if (spreadGrass && !tile.HasGrassLayer() && tile.CanHaveGrass()) return addTarget(GOALS, tile);
    if (!tile.HasDropBlock() && !tile.TakesHits()) return;
    auto* piece = PieceToHit(tile);
    if (IsMatchGoal(piece)) return addTarget(GOALS, tile);
    if (IsPlain(tile)) return addTarget(VALID, tile);
    if (HoldsGoal(tile)) return addTarget(GOALS, tile);
    if (IsGoalType(tile.GetDropBlock())) return ConsiderBelow(tile);
    if (tile.HasCage() || tile.GetRocksBlock()) return addTarget(OBSTACLES, tile);
    if (!piece) return;
    auto type = piece->Type();
    bool isBreaker = type == ROW_BREAKER || type == COLUMN_BREAKER || type == X_BREAKER || type == BOMB_BREAKER;
    addTarget(isBreaker ? BREAKERS : VALID, tile);
}

// Takes the nearest cell below that can be hit, past other pets: with pets at y 5 and 4, the upper
// one leads to y 3. That cell may get into the list twice, once for itself.
void Rockets::ConsiderBelow(const TileModel& pet) {
    for (int y = pet.Y() - 1; y >= Board.ActiveMinY; y--)
        if (auto* under = Board.GetTile(pet.X(), y); !under->HasDropBlock() && CanFlyTo(*under) && under->TakesHits())
            return addTarget(RocketTargetType::GOALS, *under);
}

TileModel* Rockets::GetRocketDestination(bool spreadGrass) {
    StartSearch();
    bool asksForPieces = spreadGrass || std::ranges::any_of(_openGoals, [](auto& goal) { return goal.Type == MATCH; });
    for (int y = Board.ActiveMinY; y < Board.ActiveMaxY; y++)
        for (int x = Board.ActiveMinX; x < Board.ActiveMaxX; x++) {
            auto& tile = Board.TileAt(x, y);
            // By far the most, and of no interest once there is something better.
            bool hasBetter = !asksForPieces && _places[std::size_t(RocketTargetType::VALID)] > _bestPlace;
            // Plain cells can be skipped only while no goal asks for pieces and no grass is to
            // spread, as otherwise one of them may be a goal itself.
            if ((hasBetter && IsPlain(tile)) || !CanFlyTo(tile)) continue;
            Consider(tile, spreadGrass);
        }
    auto* destination = LockBestTarget();
    for (auto& tiles : _targets) tiles.clear();
    return destination;
}

TileModel* Rockets::LockBestTarget() {
    for (auto type : CustomPriority) {
        auto& tiles = _targets[std::size_t(type)];
        if (tiles.empty()) continue;
        if (LockedDestinations.empty()) LockedDestinations.reserve(tiles.capacity());
        return LockedDestinations.emplace_back(CGUtil::PickRandom(tiles));
    }
    return nullptr;
}
