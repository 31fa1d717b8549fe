/*
 * Breaks the special pieces and starts what each does to the board. LineBreaker does the breaking
 * itself, while the others go through BlockModel::Break; then the effect is handed to Breakers,
 * Combos, Rockets or Walkers, which choose the cells to hit. Broken limits the effect of Break to
 * the first call, even if the hits come back to the piece. BreakAsButterflyCombo is a second way
 * in, for a piece that a rocket carries: it works on the cell it is given and doesn't ask for
 * Broken.
 */
#include "board/rules/specials/special_pieces.h"
#include "board/model/board_config.h"
#include "board/rules/board_model.h"
#include "board/rules/companion/companion_and_rival.h"
#include "board/rules/specials/breakers.h"
#include "board/rules/specials/combos.h"
#include "board/rules/specials/rockets.h"
#include "engine/base/registry.h"

using engine::Register;
// Nothing refers to these objects by name. They do their work when they are constructed, so taking
// one out as unused would leave its class unregistered.
static const Register<RowBreakerModel> row("RowBreakerModel");
static const Register<ColumnBreakerModel> column("ColumnBreakerModel");
static const Register<XBreakerModel> x("XBreakerModel");
static const Register<BombBreakerModel> bomb("BombBreakerModel");
static const Register<SmallXBreakerModel> smallX("SmallXBreakerModel");
static const Register<SmallBombBreakerModel> smallBomb("SmallBombBreakerModel");
static const Register<CrossBreakerModel> cross("CrossBreakerModel");
static const Register<RocketBreakerModel> rocket("RocketBreakerModel");
static const Register<ShoeBreakerModel> shoe("ShoeBreakerModel");

// Its effect comes before it tells that it broke, so that its view knows how far the lines went.
bool LineBreaker::Break(float delay, bool ignoreEffect) {
    // A second call answers true without a second effect; a piece that can't be broken answers
    // false.
    if (!Breakable() || Broken) return Broken;
    // The tile may hold the last reference to the piece, and the steps after its removal still use
    // its members.
    auto self = Keep();
    Broken = true;
    IgnoreBreakEffect = ignoreEffect;
    auto* board = MyBoardModel();
    auto* tile = MyTileModel();
    if (board) board->BreakBlockEvent(*this, ignoreEffect, delay);
    if (tile) tile->RemoveBlockFromLayer(TileLayer);
    if (board && tile && !ignoreEffect) EffectDistances = Fire(*board, *tile, delay);
    Events.Invoke(&PieceEvents::BreakEvent, delay);
    return true;
}

void LineBreaker::BreakAsButterflyCombo(TileModel* tile, BoardModel* board, float delay) {
    if (!tile || !board) return;
    // The lines start from the target, not from the piece's own cell, and the distances are set
    // before the base class is told.
    EffectDistances = Fire(*board, *tile, delay);
    BlockModel::BreakAsButterflyCombo(tile, board, delay);
}
void RowBreakerModel::BreakAsButterflyCombo(TileModel* tile, BoardModel* board, float delay) {
    // The view of a row starts before its effect.
    if (tile && board) BlockModel::BreakAsButterflyCombo(tile, board, delay);
    LineBreaker::BreakAsButterflyCombo(tile, board, delay);
}

namespace {
Breakers::Line OfLineBreaker(BlockModel& source, float delay) {
    auto& config = BoardConfig::instance();
    // The colours are a pointer to the piece's own Color and a count of one, so the piece has to
    // outlive the Line.
    return {{&source.Color, 1},
            config.LineBreakerActivateDelay + delay + config.LineBreakerBreakDelay,
            config.LineBreakerCascadeDelay,
            true,
            &source};
}
Breakers::Line OfBomb(BlockModel& source, float delay) {
    auto& config = BoardConfig::instance();
    return {{&source.Color, 1},
            config.BombBreakerActivateDelay + delay + config.BombBreakerBreakDelay,
            config.BombBreakerCascadeDelay,
            true,
            &source};
}
}
BoardEvents::Reaches RowBreakerModel::Fire(BoardModel& board, TileModel& tile, float delay) {
    return board.Breakers.BreakRow(&tile, 0, OfLineBreaker(*this, delay));
}
BoardEvents::Reaches ColumnBreakerModel::Fire(BoardModel& board, TileModel& tile, float delay) {
    return board.Breakers.BreakColumn(&tile, 0, OfLineBreaker(*this, delay));
}
BoardEvents::Reaches XBreakerModel::Fire(BoardModel& board, TileModel& tile, float delay) {
    auto& config = BoardConfig::instance();
    return board.Breakers.BreakX(&tile, {{&Color, 1},
                                         config.XBreakerActivateDelay + delay + config.XBreakerBreakDelay,
                                         config.XBreakerCascadeDelay,
                                         true,
                                         this});
}

bool BombBreakerModel::Break(float delay, bool ignoreEffect) {
    auto self = Keep();
    auto* board = MyBoardModel();
    auto* tile = MyTileModel();
    // Afterwards Broken no longer tells a first break from a repeated one, so it is read here.
    bool fresh = !Broken;
    if (BlockModel::Break(delay + BoardConfig::instance().BombBreakerActivateDelay, ignoreEffect) && fresh && board &&
        tile && !ignoreEffect) {
        // OfBomb adds the activation delay itself, so it gets the bare delay. With a delay of 1,
        // an activation of 0.5 and a break delay of 0.25, the bomb breaks at 1.5 and its blast
        // starts at 1.75.
        board->Breakers.BreakBomb(tile, 1, OfBomb(*this, delay));
        if (BoardConfig::instance().BombSpawnAnotherBomb && SpawnAnotherBomb) board->SpawnBombFromBomb(*tile);
    }
    return Broken;
}
void BombBreakerModel::BreakAsButterflyCombo(TileModel* tile, BoardModel* board, float delay) {
    if (!tile || !board) return;
    board->Breakers.BreakBomb(tile, 1, OfBomb(*this, delay));
    BlockModel::BreakAsButterflyCombo(tile, board, delay);
}

namespace {
// Breaks a piece and, if that really broke it, starts its effect.
template <class Effect> bool BreakWithEffect(BlockModel& piece, float delay, bool ignoreEffect, Effect effect) {
    auto self = piece.Keep();
    // The base version is named outright. A plain Break would call the override, which calls this
    // function again without end.
    bool broken = !piece.Broken && piece.BlockModel::Break(delay, ignoreEffect);
    // Unlike in the bomb, board and tile are read after the break, so the effect depends on the
    // piece still knowing them then.
    auto* board = piece.MyBoardModel();
    auto* tile = piece.MyTileModel();
    if (broken && board && tile) effect(*board, tile);
    return piece.Broken;
}
}

bool SmallXBreakerModel::Break(float delay, bool ignoreEffect) {
    return BreakWithEffect(*this, delay, ignoreEffect, [&](BoardModel& board, TileModel* tile) {
        // The flag is tested here and not in BreakWithEffect, because the shoe shares that
        // function and acts in spite of it.
        if (!ignoreEffect) board.Breakers.BreakSmallX(tile, {{&Color, 1}, delay});
    });
}
bool SmallBombBreakerModel::Break(float delay, bool ignoreEffect) {
    return BreakWithEffect(*this, delay, ignoreEffect, [&](BoardModel& board, TileModel* tile) {
        if (!ignoreEffect) board.Breakers.BreakSmallBomb(tile, {{&Color, 1}, delay});
    });
}
bool CrossBreakerModel::Break(float delay, bool ignoreEffect) {
    return BreakWithEffect(*this, delay, ignoreEffect, [&](BoardModel& board, TileModel* tile) {
        if (!ignoreEffect) board.Combos.BreakCross(tile, {&Color, 1}, delay, 0, nullptr);
    });
}
bool RocketBreakerModel::Break(float delay, bool ignoreEffect) {
    return BreakWithEffect(*this, delay, ignoreEffect, [&](BoardModel& board, TileModel* tile) {
        // Triggered isn't asked here: Break fires at once, and the waiting is done by the queue in
        // Rockets. The rocket flies without a carried piece or bonus.
        if (!ignoreEffect) board.Rockets.BreakRocket(tile, *this, {&Color, 1}, delay, nullptr, false);
    });
}
bool ShoeBreakerModel::Break(float delay, bool ignoreEffect) {
    // A step is a step, whatever effects are left out.
    return BreakWithEffect(*this, delay, ignoreEffect,
                           [](BoardModel& board, TileModel*) { board.Walkers.BreakShoe(); });
}
