/*
 * Works out which cells a breaker hits and when, and passes the hits to Board.BreakBlock. Rows,
 * columns and diagonals go through breakerExpand, which walks from cell to cell until something
 * stops it; BreakLines, BreakX and BreakTripleX choose the starting cells and gather how far each
 * line went. Bombs and the small shapes hit a fixed set of cells instead, whatever stands between.
 * The delays grow from the initial delay of the Line.
 */
#include "board/rules/specials/breakers.h"
#include "board/model/board_config.h"
#include "board/obstacles/hiders.h"
#include "board/obstacles/large_obstacles.h"
#include "board/rules/board_model.h"

using SpecialCombos = MatchCombo::SpecialCombos;

namespace {
// What a line answers that nothing stopped.
constexpr float OutOfBoard = 10;
// From a cell to its neighbour on a diagonal.
constexpr float Diagonal = 1.4142135f;
}

// Expects the cell next to the centre, so the first cell already counts as one step. With an
// initial delay of 0.5 and a cascade delay of 0.1, it is hit at 0.6 and the next at 0.7. Time goes
// by cells, also on a diagonal, but distance by length: stopped at the second diagonal cell, the
// answer is about 2.83.
float Breakers::breakerExpand(Vector2Int cell, Vector2Int step, const Line& line, bool piercing, bool spreadGrass) {
    float stepLength = step.x && step.y ? Diagonal : 1;
    float distance = 0;
    float delay = line.initialDelay;
    for (; Board.IsActiveRange(cell.x, cell.y); cell += step) {
        distance += stepLength;
        delay += line.cascadeDelay;
        auto* tile = Board.GetTile(cell);
        // Grass spreads from here on.
        if (tile->GrassBlock() && tile->IsSwapLayerExposed() && !tile->GetBlanket()) spreadGrass = true;
        // Decided before the hit, which may clear the obstacle: the line still ends here. The
        // stopping cell itself is hit too.
        bool stopped = !piercing && !tile->IsPenetrable();
        if (auto* rock = stopped ? tile->GetMetalRock() : nullptr) {
            // Points from the source to the rock: from (2, 4) to (5, 4) gives (3, 0), normalized
            // to (1, 0).
            auto from = line.source ? cell - line.source->BoardPos : Vector2Int();
            rock->Events.Invoke(&PieceEvents::StationaryBlockBlockingEvent, delay, engine::Normalized(Vector3(from)));
        }
        if (spreadGrass) tile->AddGrass(delay);
        Board.BreakBlock(cell.x, cell.y, delay, {.colors = line.colors, .source = line.source});
        if (stopped) return distance;
    }
    // Also the answer when the first cell is already outside, and for a piercing line in each
    // case.
    return OutOfBoard;
}

// Lines that run from a cell to both sides, with as many beside them as the thickness says. Those start a step further
// on.
Breakers::Reaches Breakers::BreakLines(TileModel* tile, int thickness, const Line& line, Vector2Int forwards,
                                       Vector2Int beside) {
    if (!tile) return {};
    if (line.playSound) Board.SpecialComboSoundEvent.Invoke(SpecialCombos::LINE, line.initialDelay);
    bool grass = tile->HasGrassLayer() && tile->IsSwapLayerExposed();
    auto cell = tile->BoardPos;
    int width = 2 * thickness + 1;
    // The first half holds the lines forwards, the second those backwards, each with the middle
    // line in its centre. A thickness of 1 gives a width of 3: the middle lines are at 1 and 4,
    // side -1 at 0 and 3, side 1 at 2 and 5. The tile itself isn't hit.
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
Breakers::Reaches Breakers::BreakRow(TileModel* tile, int thickness, const Line& line) {
    return BreakLines(tile, thickness, line, Vector2Int::Left, Vector2Int::Up);
}
Breakers::Reaches Breakers::BreakColumn(TileModel* tile, int thickness, const Line& line) {
    return BreakLines(tile, thickness, line, Vector2Int::Up, Vector2Int::Right);
}

Breakers::Reaches Breakers::BreakX(TileModel* tile, const Line& line) {
    // Without a tile the answer is four zeros, whereas BreakLines and BreakTripleX answer an empty
    // list.
    Reaches reaches(4);
    if (!tile) return reaches;
    if (line.playSound) Board.SpecialComboSoundEvent.Invoke(SpecialCombos::LINE, line.initialDelay);
    bool grass = tile->HasGrassLayer() && tile->IsSwapLayerExposed();
    constexpr Vector2Int steps[] = {{1, 1}, {1, -1}, {-1, -1}, {-1, 1}};
    for (std::size_t i = 0; i < 4; i++)
        reaches[i] = breakerExpand(tile->BoardPos + steps[i], steps[i], line, false, grass);
    return reaches;
}

Breakers::Reaches Breakers::BreakTripleX(TileModel* tile, float secondDelay, const Line& line) {
    if (!tile) return {};
    Reaches reaches;
    bool grass = tile->HasGrassLayer() && tile->IsSwapLayerExposed();
    Line diagonal = line;
    for (auto step : {Vector2Int(-1, 1), Vector2Int(1, -1), Vector2Int(1, 1), Vector2Int(-1, -1)}) {
        // Each direction adds three parallel lines, so six are there once both directions of the
        // first diagonal are done. The second diagonal then starts later, from 0.2 to 0.5 with a
        // secondDelay of 0.3. The size is 6 at just one check, so the delay is added once.
        if (reaches.size() == 6) diagonal.initialDelay += secondDelay;
        for (auto start : {step, Vector2Int(0, step.y), Vector2Int(step.x, 0)})
            reaches.push_back(breakerExpand(tile->BoardPos + start, step, diagonal, false, grass));
    }
    return reaches;
}

void Breakers::BreakAround(TileModel* tile, const Line& line, MatchCombo::SpecialCombos sound,
                           std::initializer_list<Vector2Int> offsets) {
    if (!tile) return;
    // Sound and hits come together, one cascade step after the initial delay. playSound isn't
    // asked here.
    float delay = line.initialDelay + line.cascadeDelay;
    Board.SpecialComboSoundEvent.Invoke(sound, delay);
    for (auto offset : offsets)
        Board.BreakBlock(tile->X() + offset.x, tile->Y() + offset.y, delay,
                         {.colors = line.colors, .source = line.source});
}
void Breakers::BreakSmallX(TileModel* tile, const Line& line) {
    BreakAround(tile, line, SpecialCombos::LINE, {{-1, -1}, {-1, 1}, {1, 1}, {1, -1}});
}
void Breakers::BreakSmallBomb(TileModel* tile, const Line& line) {
    BreakAround(tile, line, SpecialCombos::BOMB, {{0, -1}, {0, 1}, {1, 0}, {-1, 0}});
}

void Breakers::BreakBomb(TileModel* tile, int t, const Line& line) {
    if (!tile) return;
    if (line.playSound) Board.SpecialComboSoundEvent.Invoke(SpecialCombos::BOMB, line.initialDelay);
    int x = tile->X(), y = tile->Y();
    TileModel::Hit hit{.colors = line.colors, .source = line.source};
    // The square includes the tile itself, at distance 0 and so without extra delay. With a
    // cascade delay of 0.1, a neighbour follows after 0.1 and a corner cell after about 0.14.
    for (int i = x - t; i <= x + t; i++)
        for (int j = y - t; j <= y + t; j++)
            if (Board.IsActiveRange(i, j))
                Board.BreakBlock(i, j, line.initialDelay + line.cascadeDelay * Vector2Int::Distance({i, j}, {x, y}),
                                 hit);
    // Beyond each side of the square three more cells are hit, at one time whatever the thickness.
    // With t = 1 that makes 9 + 12 = 21 cells, a 5 by 5 square without its corners.
    float edge = line.initialDelay + 2 * line.cascadeDelay;
    int o = t + 1;
    for (auto offset : {Vector2Int(o, 0), Vector2Int(o, 1), Vector2Int(o, -1), Vector2Int(0, o), Vector2Int(1, o),
                        Vector2Int(-1, o), Vector2Int(-o, 0), Vector2Int(-o, 1), Vector2Int(-o, -1), Vector2Int(0, -o),
                        Vector2Int(1, -o), Vector2Int(-1, -o)})
        Board.BreakBlock(x + offset.x, y + offset.y, edge, hit);
}
