/*
 * Carries out the joint effect when two special pieces are swapped together. ResolveSpecialMatch
 * sorts both pieces into a few kinds, clears the neighbours, removes the pair without their own
 * effects, and then picks one effect by the pair of kinds. Rainbow and rocket pairs go to those
 * mechanics; the other pairs go to the private methods here, which break rows, columns, diagonals
 * or bomb areas through Board.Breakers and then tell the board's listeners. The timing comes
 * mostly from BoardConfig and is passed down as delays. The pair has to be removed before its
 * effect starts.
 */
#include "board/rules/specials/combos.h"
#include "board/model/board_config.h"
#include "board/rules/board_model.h"
#include "board/rules/specials/breakers.h"
#include "board/rules/specials/rainbows.h"
#include "board/rules/specials/rockets.h"
#include "core/events/global_event.h"

using enum BlockTypes;
using SpecialCombos = MatchCombo::SpecialCombos;

namespace {

// What a special piece brings into a combination.
enum Part { Line, X, Bomb, Rocket, Rainbow, Other };

// Rows and columns become one kind, so the direction of a line breaker makes no difference to the
// choice of effect.
Part PartOf(const BlockModel& block) {
    switch (block.Type()) {
    case ROW_BREAKER:
    case COLUMN_BREAKER: return Line;
    case X_BREAKER: return X;
    case BOMB_BREAKER: return Bomb;
    case ROCKET: return Rocket;
    case RAINBOW: return Rainbow;
    default: return Other;
    }
}
}

void Combos::ResolveSpecialMatch(const SpecialSwap& special) {
    // This copy holds on to both pieces, so their type and colour can still be read below after
    // they have been broken off their tiles.
    auto [t1, t2, b1, b2] = special;
    if (!t1 || !t2 || !b1 || !b2) return;
    // Listeners hear of the pair before anything breaks, and also when the pair turns out to have
    // no joint effect.
    GlobalEvent->CombinePieces.Tell(b1->Type(), b2->Type());
    auto none = BlockColors::NONE;
    // A colourless piece borrows the other's colour for clearing its neighbours. For a red line
    // breaker and a colourless rainbow both are red, and the list below holds red once. If both
    // lack a colour, both stay NONE and the list is empty.
    auto colorA = b1->Color == none ? b2->Color : b1->Color, colorB = b2->Color == none ? b1->Color : b2->Color;
    engine::RecycledVector<BlockColors> colors;
    if (b1->Color != none) colors.push_back(b1->Color);
    if (b2->Color != none && b2->Color != b1->Color) colors.push_back(b2->Color);
    auto spreadGrass = [&, b1 = b1, b2 = b2] { b1->SpreadGrass = b2->SpreadGrass = true; };
    bool grass1 = b1->CanSpreadGrass(), grass2 = b2->CanSpreadGrass();
    // One piece that can spread grass is enough to make both do so.
    if (grass1 || grass2) spreadGrass();

    Part p1 = PartOf(*b1), p2 = PartOf(*b2);
    auto are = [&](Part a, Part b) { return (p1 == a && p2 == b) || (p1 == b && p2 == a); };
    // These two do nothing together.
    if (p1 != Rainbow && p2 != Rainbow && (p1 == Other || p2 == Other)) return;

    Board.ClearAdjacentBlocks(t1->X(), t1->Y(), nullptr, colorA, 0);
    Board.ClearAdjacentBlocks(t2->X(), t2->Y(), nullptr, colorB, 0);
    // Both go without their own effect.
    TileModel::Hit away{.fromMatch = true, .ignoreEffect = true, .colors = colors};
    Board.BreakBlock(t1->X(), t1->Y(), 0, away);
    Board.BreakBlock(t2->X(), t2->Y(), 0, away);

    auto& config = BoardConfig::instance();
    if (are(Rainbow, Rainbow)) {
        // With two rainbows, grass under either tile is enough as well.
        if (t1->HasGrassLayer() || t2->HasGrassLayer()) spreadGrass();
        Board.Rainbows.BreakDoubleRainbow(*t1, *t2, config.DoubleRainbowExplodeDelay + config.DoubleRainbowBreakDelay,
                                          config.DoubleRainbowCascadeMultiplier, b1.get());
    } else if (p1 == Rainbow) {
        // The rainbow goes off where it stands now.
        Board.Rainbows.BreakRainbow(t2, b2.get(), b1.get(), 0);
    } else if (p2 == Rainbow) {
        Board.Rainbows.BreakRainbow(t1, b1.get(), b2.get(), 0);
    } else if (are(Rocket, Rocket)) {
        Board.Rockets.BreakRocket(t1, *b1, colors, 0, nullptr, true);
    } else if (p1 == Rocket || p2 == Rocket) {
        // The rocket is passed as the acting piece and its partner separately, whichever way round
        // they were swapped. The tile is t1 in both cases.
        Board.Rockets.BreakRocket(t1, p1 == Rocket ? *b1 : *b2, colors, 0, p1 == Rocket ? b2.get() : b1.get(), false);
    } else if (are(Line, Line)) {
        BreakCross(t1, colors, config.LineLineMatchBreakDelay, config.LineLineMatchCascadeDelay, b1.get());
    } else if (are(Line, X)) {
        BreakAsterisk(t1, colors, config.LineXMatchBreakDelay, b1.get());
    } else if (are(X, X)) {
        BreakAsterisk(t1, colors, config.XXMatchBreakDelay, b1.get());
    } else if (are(Line, Bomb)) {
        float first = config.LineBombMatchExplosionDelay;
        // Rows break first, and the columns follow after one more explosion delay plus the
        // duration. With a delay of 0.1, a duration of 0.5 and a break delay of 0.2, the rows go
        // at 0.3 and the columns at 0.9.
        BreakCrossBomb(t1, *b1, *b2, colors, first + config.LineBreakerBreakDelay,
                       2 * first + config.LineBombMatchExplosionDuration + config.LineBreakerBreakDelay,
                       config.LineBreakerCascadeDelay);
    } else if (are(X, Bomb)) {
        BreakXBomb(t1, *b1, *b2, colors, config.LineBombMatchExplosionDelay,
                   config.LineBombMatchExplosionDuration + config.LineBombMatchExplosionDelay,
                   config.XBreakerCascadeDelay);
    } else {
        // Two bombs are the only pair left, as all others were caught above. A new kind of piece
        // would land here unless it gets its own branch.
        BreakDoubleBomb(t1, *b1, *b2, colors, config.BombBombMatchFirstDelay, config.BombBombMatchCascadeMultiplier,
                        b1.get());
    }
}

void Combos::BreakCross(TileModel* tile, Colors colors, float delay, float cascadeDelay, BlockModel* source) {
    if (!tile) return;
    Board.SpecialComboSoundEvent.Invoke(SpecialCombos::LINE_LINE, delay);
    // The row and the column share these settings and so break in step. The sound and the event
    // get the plain delay, without the break delay that is added here.
    Breakers::Line line{colors, BoardConfig::instance().LineBreakerBreakDelay + delay, cascadeDelay, false, source};
    auto row = Board.Breakers.BreakRow(tile, 0, line);
    auto column = Board.Breakers.BreakColumn(tile, 0, line);
    // The lists are made only for whoever looks, here and below.
    if (Board.CrossBreakEvent.Count()) Board.CrossBreakEvent.Invoke(source, tile, {row, column}, delay);
}

void Combos::BreakAsterisk(TileModel* tile, Colors colors, float delay, BlockModel* source) {
    if (!tile) return;
    auto& config = BoardConfig::instance();
    Board.SpecialComboSoundEvent.Invoke(SpecialCombos::LINE_LINE, delay);
    // The delay is used as it comes, whereas BreakCross adds the line breaker's own delay to it.
    Breakers::Line line{colors, delay, config.LineBreakerCascadeDelay, false, source};
    auto row = Board.Breakers.BreakRow(tile, 0, line);
    auto column = Board.Breakers.BreakColumn(tile, 0, line);
    // The diagonals start LineXComboSecondDelay after the row and column, and run at the X
    // breaker's own cascade speed.
    auto diagonals = Board.Breakers.BreakX(
        tile, {colors, config.LineXComboSecondDelay + delay, config.XBreakerCascadeDelay, false, source});
    if (Board.AsteriskBreakEvent.Count()) Board.AsteriskBreakEvent.Invoke(source, tile, {row, column, diagonals});
}

void Combos::BreakCrossBomb(TileModel* tile, BlockModel& b1, BlockModel& b2, Colors colors, float firstBreakDelay,
                            float secondBreakDelay, float cascadeDelay) {
    if (!tile) return;
    Board.SpecialComboSoundEvent.Invoke(SpecialCombos::LINE_BOMB, 0);
    auto rows = Board.Breakers.BreakRow(tile, 1, {colors, firstBreakDelay, cascadeDelay, false, &b1});
    auto columns = Board.Breakers.BreakColumn(tile, 1, {colors, secondBreakDelay, cascadeDelay, false, &b1});
    // Listeners get the columns first here, while BreakCross and BreakAsterisk pass the row first.
    if (Board.CrossBombBreakEvent.Count())
        Board.CrossBombBreakEvent.Invoke(tile, {b1.Keep(), b2.Keep()}, {columns, rows});
}

void Combos::BreakXBomb(TileModel* tile, BlockModel& b1, BlockModel& b2, Colors colors, float firstBreakDelay,
                        float secondBreakDelay, float cascadeDelay) {
    if (!tile) return;
    Board.SpecialComboSoundEvent.Invoke(SpecialCombos::LINE_BOMB, 0);
    auto reaches =
        Board.Breakers.BreakTripleX(tile, secondBreakDelay, {colors, firstBreakDelay, cascadeDelay, false, &b1});
    Board.XBombBreakEvent.Invoke(tile, {b1.Keep(), b2.Keep()}, reaches);
}

void Combos::BreakDoubleBomb(TileModel* tile, BlockModel& b1, BlockModel& b2, Colors colors, float delay,
                             float cascadeMultiplier, BlockModel* source) {
    if (!tile) return;
    Board.SpecialComboSoundEvent.Invoke(SpecialCombos::BOMB_BOMB, delay);
    // Two blasts follow each other by a fixed 0.2. With a delay of 0.1 and a configured second
    // delay of 0.3, they come at 0.4 and 0.6. The sound is timed by the delay alone.
    float second = BoardConfig::instance().BombBombMatchSecondDelay + delay;
    Board.Breakers.BreakBomb(tile, 1, {colors, second, cascadeMultiplier, false, source});
    Board.Breakers.BreakBomb(tile, 2, {colors, second + 0.2f, cascadeMultiplier, false, source});
    Board.DoubleBombActivatedEvent.Invoke(tile, {b1.Keep(), b2.Keep()});
}
