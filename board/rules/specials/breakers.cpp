// What special pieces hit, and after how many seconds.
#include "board/model/board_config.h"
#include "board/obstacles/hiders.h"
#include "board/obstacles/large_obstacles.h"
#include "board/rules/board_model.h"
#include "board/rules/specials/special_pieces.h"
#include "core/util/random.h"
#include <cmath>

using enum BlockTypes;
static constexpr float OutOfBoard = 10, Sqrt2 = 1.4142135f;

float BoardModel::breakerExpand(Vector2Int cell, Vector2Int step, const Line& line, bool piercing, bool spreadGrass) {
    float stepLength = step.x && step.y ? Sqrt2 : 1, distance = stepLength, delay = line.initialDelay;
    for (; IsActiveRange(cell.x, cell.y); cell += step, distance += stepLength) {
        delay += line.cascadeDelay;
        auto* tile = GetTile(cell);
        // from here on
        if (tile->GrassBlock() && tile->IsSwapLayerExposed() && !tile->GetBlanket()) spreadGrass = true;
        bool stopped = !piercing && !tile->IsPenetrable();
        if (auto* rock = stopped ? tile->GetMetalRock() : nullptr) {
            auto from = line.source ? cell - line.source->BoardPos : Vector2Int();
            rock->StationaryBlockBlockingEvent.Invoke(delay, engine::Normalized(Vector3(from)));
        }
        if (spreadGrass) tile->AddGrass(delay);
        BreakBlock(cell.x, cell.y, delay, {.colors = line.colors, .source = line.source});
        if (stopped) return distance;
    }
    return OutOfBoard;
}

// Lines that run from a cell to both sides, with as many beside them as the thickness says. Those start a step further
// on.
BoardModel::Reaches BoardModel::BreakLines(TileModel* tile, int thickness, const Line& line, Vector2Int forwards,
                                           Vector2Int beside) {
    if (!tile) return {};
    if (line.playSound) SpecialComboSoundEvent.Invoke(SpecialCombos::LINE, line.initialDelay);
    bool grass = tile->HasGrassLayer() && tile->IsSwapLayerExposed();
    auto cell = tile->BoardPos;
    int width = 2 * thickness + 1;
    Reaches reaches(std::size_t(2 * width));
    for (int d = 0; d < 2; d++) {
        auto step = d ? -forwards : forwards;
        reaches[std::size_t(d * width + thickness)] = breakerExpand(cell + step, step, line, false, grass);
        for (int o = 1; o <= thickness; o++)
            for (int side : {-o, o})
                reaches[std::size_t(d * width + thickness + side)] =
                    breakerExpand(cell + step + Vector2Int(beside.x * side, beside.y * side), step, line, false, grass);
    }
    return reaches;
}
BoardModel::Reaches BoardModel::BreakRow(TileModel* tile, int thickness, const Line& line) {
    return BreakLines(tile, thickness, line, Vector2Int::Left, Vector2Int::Up);
}
BoardModel::Reaches BoardModel::BreakColumn(TileModel* tile, int thickness, const Line& line) {
    return BreakLines(tile, thickness, line, Vector2Int::Up, Vector2Int::Right);
}

BoardModel::Reaches BoardModel::BreakX(TileModel* tile, const Line& line) {
    Reaches reaches(4);
    if (!tile) return reaches;
    if (line.playSound) SpecialComboSoundEvent.Invoke(SpecialCombos::LINE, line.initialDelay);
    bool grass = tile->HasGrassLayer() && tile->IsSwapLayerExposed();
    constexpr Vector2Int steps[] = {{1, 1}, {1, -1}, {-1, -1}, {-1, 1}};
    for (std::size_t i = 0; i < 4; i++)
        reaches[i] = breakerExpand(tile->BoardPos + steps[i], steps[i], line, false, grass);
    return reaches;
}

BoardModel::Reaches BoardModel::BreakTripleX(TileModel* tile, float secondDelay, const Line& line) {
    if (!tile) return {};
    Reaches reaches;
    bool grass = tile->HasGrassLayer() && tile->IsSwapLayerExposed();
    Line diagonal = line;
    for (auto step : {Vector2Int(-1, 1), Vector2Int(1, -1), Vector2Int(1, 1), Vector2Int(-1, -1)}) {
        if (reaches.size() == 6) diagonal.initialDelay += secondDelay;
        for (auto start : {step, Vector2Int(0, step.y), Vector2Int(step.x, 0)})
            reaches.push_back(breakerExpand(tile->BoardPos + start, step, diagonal, false, grass));
    }
    return reaches;
}

void BoardModel::BreakAround(TileModel* tile, const Line& line, SpecialCombos sound,
                             std::initializer_list<Vector2Int> offsets) {
    if (!tile) return;
    float delay = line.initialDelay + line.cascadeDelay;
    SpecialComboSoundEvent.Invoke(sound, delay);
    for (auto offset : offsets)
        BreakBlock(tile->X() + offset.x, tile->Y() + offset.y, delay, {.colors = line.colors, .source = line.source});
}
void BoardModel::BreakSmallX(TileModel* tile, const Line& line) {
    BreakAround(tile, line, SpecialCombos::LINE, {{-1, -1}, {-1, 1}, {1, 1}, {1, -1}});
}
void BoardModel::BreakSmallBomb(TileModel* tile, const Line& line) {
    BreakAround(tile, line, SpecialCombos::BOMB, {{0, -1}, {0, 1}, {1, 0}, {-1, 0}});
}

void BoardModel::BreakBomb(TileModel* tile, int t, const Line& line) {
    if (!tile) return;
    if (line.playSound) SpecialComboSoundEvent.Invoke(SpecialCombos::BOMB, line.initialDelay);
    int x = tile->X(), y = tile->Y();
    TileModel::Hit hit{.colors = line.colors, .source = line.source};
    for (int i = x - t; i <= x + t; i++)
        for (int j = y - t; j <= y + t; j++)
            if (IsActiveRange(i, j))
                BreakBlock(i, j, line.initialDelay + line.cascadeDelay * Vector2Int::Distance({i, j}, {x, y}), hit);
    float edge = line.initialDelay + 2 * line.cascadeDelay;
    int o = t + 1;
    for (auto offset : {Vector2Int(o, 0), Vector2Int(o, 1), Vector2Int(o, -1), Vector2Int(0, o), Vector2Int(1, o),
                        Vector2Int(-1, o), Vector2Int(-o, 0), Vector2Int(-o, 1), Vector2Int(-o, -1), Vector2Int(0, -o),
                        Vector2Int(1, -o), Vector2Int(-1, -o)})
        BreakBlock(x + offset.x, y + offset.y, edge, hit);
}

void BoardModel::BreakHippo(LargeObstacleModel& obstacle, float delay) {
    if (obstacle.Locations.empty()) return;
    Tiles tiles;
    for (auto cell : obstacle.Locations)
        if (auto* tile = GetActiveTile(cell)) {
            tiles.push_back(tile);
            BreakBlock(cell.x, cell.y, delay, {.source = &obstacle});
        }
    HippoBreakEvent.Invoke(tiles);
}

// ---------------------------------------------------------------------- Rockets

void BoardModel::BreakRocket(TileModel* tile, BlockModel& rocket, Colors colors, float initialDelay,
                             BlockModel* mixType, bool bonus) {
    if (!tile) return;
    TileModel::Hit hit{.colors = colors, .source = &rocket};
    auto hitAround = [&](std::initializer_list<Vector2Int> offsets) {
        for (auto offset : offsets) BreakBlock(tile->X() + offset.x, tile->Y() + offset.y, initialDelay, hit);
    };
    hitAround({{1, 0}, {0, 1}, {-1, 0}, {0, -1}});
    int rockets = NumButterfliesSpawned;
    if (bonus) {
        SpecialComboSoundEvent.Invoke(SpecialCombos::BUTTERFLY_BUTTERFLY, initialDelay);
        hitAround({{1, 1}, {1, -1}, {-1, 1}, {-1, -1}});
        rockets = 2 * rockets + 1;
    } else if (!mixType) {
        SpecialComboSoundEvent.Invoke(SpecialCombos::BUTTERFLY, initialDelay);
    } else if (mixType->Type() == ROW_BREAKER || mixType->Type() == COLUMN_BREAKER || mixType->Type() == X_BREAKER) {
        SpecialComboSoundEvent.Invoke(SpecialCombos::LINE_BUTTERFLY, initialDelay);
    } else if (mixType->Type() == BOMB_BREAKER) {
        SpecialComboSoundEvent.Invoke(SpecialCombos::BOMB_BUTTERFLY, initialDelay);
    }

    auto& config = BoardConfig::instance();
    bool launched = false;
    for (int i = 0; i < rockets; i++) {
        auto* target = GetRocketDestination(rocket.CanSpreadGrass());
        if (!target) {
            Log::Warning(this, "Rocket destination NULL! Did you just see a rocket disappear?");
            continue;
        }
        float arrival = config.ButterflyInitialDelay + config.ButterflySpeed + initialDelay;
        BreakBlock(target->X(), target->Y(), arrival, hit);
        auto* carried = i == 0 ? mixType : nullptr;
        if (carried) carried->BreakAsButterflyCombo(target, this, arrival);
        FireRocketEvent.Invoke(tile, target, carried ? carried : &rocket, initialDelay, !std::exchange(launched, true),
                               bonus);
    }
}

TileModel* BoardModel::GetRocketDestination(bool spreadGrass) {
    using enum RocketTargetType;
    priorityIndex = int(CustomPriority.size()) - 1;
    auto locked = [this](TileModel* tile) {
        return std::find(LockedDestinations.begin(), LockedDestinations.end(), tile) != LockedDestinations.end();
    };
    for (int y = ActiveMinY; y < ActiveMaxY; y++)
        for (int x = ActiveMinX; x < ActiveMaxX; x++) {
            auto* tile = GetTile(x, y);
            if (!tile->IsTargetableByRocket() || locked(tile)) continue;
            auto* piece = tile->SwappableBlock();
            auto type = piece ? piece->Type() : MATCH;
            if (spreadGrass && !tile->HasGrassLayer() && tile->CanHaveGrass())
                addTarget(GOALS, *tile);
            else if (IsGoalType(tile->GetMagicHat()) || IsGoalType(tile->GetBox()) || IsGoalType(tile->GetStatue()))
                addTarget(GOALS, *tile);
            else if (tile->HasWaffleLayer() || tile->HasLargeObstacle() || IsGoalType(tile->GetFlanBlock()) ||
                     IsMatchGoal(piece, false) || (tile->HasRockBlock() && tile->HasFlower()))
                addTarget(GOALS, *tile);
            // a pet comes down when what lies under it goes
            else if (IsGoalType(tile->GetDropBlock())) {
                for (int below = y - 1; below >= ActiveMinY; below--)
                    if (auto* under = GetTile(x, below);
                        !under->HasDropBlock() && under->IsTargetableByRocket() && !locked(under)) {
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
        if (auto& tiles = Targets[std::size_t(type)]; !tiles.empty()) {
            destination = CGUtil::PickRandom(tiles);
            LockedDestinations.push_back(destination);
            break;
        }
    for (auto& tiles : Targets) tiles.clear();
    return destination;
}

// ---------------------------------------------------------------------- What lies beside a match

void BoardModel::ClearAdjacentBlocks(int x, int y, MatchCombo* combo, BlockColors color, float delay) {
    for (auto step : {Vector2Int::Up, Vector2Int::Down, Vector2Int::Left, Vector2Int::Right}) {
        auto* tile = GetActiveTile(x + step.x, y + step.y);
        if (!tile || tile->GetBlanket()) continue;
        if (combo && std::any_of(combo->matches.begin(), combo->matches.end(),
                                 [&](auto& piece) { return piece->BoardPos == tile->BoardPos; }))
            continue;
        for (int layer = TileModel::LAYERS - 1; layer >= 0; layer--)
            if (auto* block = tile->GetBlockFromLayer(layer); block && HitFromBeside(*block, {x, y}, color, delay))
                break;
    }
}

bool BoardModel::HitFromBeside(BlockModel& block, Vector2Int source, BlockColors color, float delay) {
    if (block.Type() == COLORED_PIE) {
        auto pie = std::dynamic_pointer_cast<ColoredPieModel>(block.Keep());
        if (pie) pie->BreakForColor(color, source, delay);
        return pie != nullptr;
    }
    // which covers several cells beside a match, and loses one layer to it
    if (block.IsLarge()) {
        auto& large = static_cast<LargeObstacleModel&>(block);
        if (large.LayerRemoved) return false;
        if (block.Type() == LARGE_AMULET || block.Type() == FRUIT_BASKET) large.LayerRemoved = true;
    } else if (block.Type() == STATIONARY_COLOR_BLOCK) {
        if (!block.IsLayered() || block.Color != color) return false;
    } else if (!block.AdjacentlyBreakable()) {
        return false;
    }
    block.Keep()->Break(delay, false);
    return true;
}
