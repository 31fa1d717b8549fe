/*
 * Applies a booster aimed at a cell, or swaps two pieces, and then hands the board to match
 * reduction. ApplyBoosterAt checks the board and the cell, moves the state to USING_BOOSTER and
 * branches by type. Rocket and bomb hit in a scheduled step after the show, while cross and
 * rainbow change the board at once and pass on delays that tell when a hit is seen. A rainbow on a
 * coloured piece makes two passes, first changing the tiles section by section and then breaking
 * them. Both boosters and swaps are refused unless the board is AWAITING_MOVE.
 */
#include "board/rules/boosters/boosters.h"
#include "board/level/board_util.h"
#include "board/model/board_config.h"
#include "board/model/game_resource_manager.h"
#include "board/rules/board_model.h"
#include "board/rules/specials/breakers.h"
#include "board/rules/specials/rainbows.h"
#include "board/rules/specials/rockets.h"
#include "engine/base/random.h"

using enum BlockTypes;
using BoardState = BoardEvents::BoardState;
using Modifier = BlockModel::BlockModifier;

bool Boosters::ApplyBoosterAt(TileModel& tile, BoosterType type) {
    auto piece = tile.KeepPiece();
    // A rainbow needs a piece to take its colour from, so an empty cell refuses it here. That also
    // lets the default case below use piece without a null check.
    bool known = type == BoosterType::ROCKET || type == BoosterType::BOMB || type == BoosterType::CROSS ||
                 (type == BoosterType::RAINBOW && piece);
    if (Board.MyState() != BoardState::AWAITING_MOVE || !known) return false;
    // The fail event is sent only while the board still awaits a move, so this has to come before
    // the state changes.
    if (type == BoosterType::ROCKET && !tile.TakesHits()) {
        ApplyBoosterFailAt(tile);
        return false;
    }
    Board.SetMyState(BoardState::USING_BOOSTER);
    auto& config = BoardConfig::instance();
    float arrival = config.BoosterSequenceStartEffectDuration + config.BoosterSequenceJumpDuration +
                    config.BoosterSequenceAnticipationDuration;
    float show = arrival + config.BoosterSequencFollowThroughDuration + config.BoosterSingleCelebrateDuration;
    auto reduce = [this] { Board.ReduceMatches(nullptr, false); };
    auto cell = tile.BoardPos;
    switch (type) {
    case BoosterType::ROCKET:
        Board.SingleBoosterAppliedEvent.Invoke(&tile);
        // The callback runs later, so it captures the cell by value rather than a reference to the
        // tile, and reduces matches only after the hit.
        Board.NextStep(show, [this, cell, reduce] {
            Board.BreakBlock(cell.x, cell.y, 0, {.source = Board.SourceOfHits(ROCKET)});
            reduce();
        });
        return true;
    case BoosterType::BOMB:
        Board.BombBoosterAppliedEvent.Invoke(&tile);
        Board.NextStep(show, [this, cell, reduce] {
            auto* source = Board.SourceOfHits(BOMB_BREAKER);
            Board.Breakers.BreakBomb(Board.GetTile(cell), 1, {.playSound = true, .source = source});
            reduce();
        });
        return true;
    case BoosterType::CROSS: BreakBoosterCross(tile, Board.SourceOfHits(ROW_BREAKER)); break;
    default:
        // Here two rainbows meet: the aimed one breaks just after the animal arrives, then
        // Rainbows.BreakAll takes over. The local piece keeps the block alive, so the raw pointer
        // given as source stays valid during the call.
        if (piece->IsRainbow()) {
            piece->Break(arrival + 0.3f, true);
            float breakDelay = config.BoosterSequencFollowThroughDuration +
                               config.BoosterDoubleRainbowCelebrateDuration + config.BoosterDoubleRainbowJumpDuration +
                               config.BoosterDoubleRainbowExplodeDelay;
            BreakBoosterDoubleRainbow(tile, breakDelay, arrival, config.DoubleRainbowCascadeMultiplier, piece.get());
        } else {
            // A power-up as target has filled ExplodeQueue with copies of itself; the time
            // returned here is handed on to set them off.
            Board.detonateExplodeQueue(BreakBoosterRainbow(tile, *piece));
        }
    }
    reduce();
    return true;
}

void Boosters::BreakBoosterCross(TileModel& tile, BlockModel* source) {
    auto& config = BoardConfig::instance();
    float cascade = config.BoosterCrossCascadeDelay;
    float start = config.BoosterSequenceStartEffectDuration + config.BoosterCrossBreakDelay;
    int beforeRow = config.BoosterCrossLandscapeRowStartOffset;
    // The column waits until the row has been swept. With a row offset of 2, a width of 9, and 1
    // each for the row end and column start, this is 13; at a cascade of 0.05 the column begins
    // 0.55 seconds after the row.
    int beforeColumn = beforeRow + Board.ActiveMaxX - Board.ActiveMinX + config.BoosterCrossLandscapeRowEndOffset +
                       config.BoosterCrossLandscapeColumnStartOffset;
    BoardEvents::Tiles tiles;
    auto add = [&](TileModel* hit) {
        if (hit->Active) tiles.push_back(hit);
    };
    for (int x = Board.ActiveMinX; x < Board.ActiveMaxX; x++) add(Board.GetTile(x, tile.Y()));
    // The target's own cell came with the row, so the column skips it and the event lists it once.
    for (int y = Board.ActiveMinY; y < Board.ActiveMaxY; y++)
        if (y != tile.Y()) add(Board.GetTile(tile.X(), y));
    Board.CrossBoosterAppliedEvent.Invoke(&tile, tiles);
    bool grass = tile.HasGrassLayer() && tile.IsSwapLayerExposed();
    Board.Breakers.breakerExpand({Board.ActiveMinX, tile.Y()}, Vector2Int::Right,
                                 {{}, start + cascade * float(beforeRow), cascade, false, source}, true, grass);
    Board.Breakers.breakerExpand({tile.X(), Board.ActiveMaxY - 1}, Vector2Int::Down,
                                 {{}, start + cascade * float(beforeColumn), cascade, false, source}, true, grass);
    Board.maxDelay += config.BoosterCrossFallDelay;
}

// ---------------------------------------------------------------------- Rainbow

// The animal jumps from one part of the board to the next and changes the pieces of the colour there; then they break
// one after another.
float Boosters::BreakBoosterRainbow(TileModel& target, BlockModel& block) {
    auto keep = block.Keep();
    auto& config = BoardConfig::instance();
    if (block.Color == BlockColors::NONE) block.ChangeColor(Board.Rainbows.GetRainbowBlockTypeColor());
    float width = float(Board.ActiveMaxX - Board.ActiveMinX), height = float(Board.ActiveMaxY - Board.ActiveMinY);
    std::array<BoardEvents::Tiles, 9> sections;
    for (int y = Board.ActiveMinY; y < Board.ActiveMaxY; y++)
        for (int x = Board.ActiveMinX; x < Board.ActiveMaxX; x++) {
            auto* tile = Board.GetTile(x, y);
            // The target is left out because it gets its own hit after the last jump. Tiles under
            // a blanket or with a spreadable are passed over as well.
            auto* piece =
                tile == &target || tile->GetBlanket() || tile->HasSpreadable() ? nullptr : tile->SwappableBlock();
            if (!piece || !piece->Matchable() || piece->Color != block.Color) continue;
            // Splits the area into three by three sections, numbered along x and then y. In a 9 by
            // 9 area each is 3 wide, so the offset (4, 7) gives 1 + 3 * 2 = 7.
            int section =
                int(float(x - Board.ActiveMinX) / (width / 3)) + 3 * int(float(y - Board.ActiveMinY) / (height / 3));
            if (section < int(sections.size()))
                sections[std::size_t(section)].push_back(tile);
            else
                Log::Error(&Board, "Invalid rainbow booster section array index {0} for length {1}", section,
                           int(sections.size()));
        }
    float delay = config.BoosterSequenceStartEffectDuration + config.BoosterSequenceAnticipationDuration +
                  config.BoosterSequenceJumpDuration + config.BoosterSequencFollowThroughDuration;
    float diagonal = Vector2Int::Distance({Board.ActiveMinX, Board.ActiveMinY}, {Board.ActiveMaxX, Board.ActiveMaxY});
    std::vector<BoardEvents::BoosterRainbowJumpData> jumps;
    auto* from = &target;
    // Empty sections cost no jump. The animal lands on a section's first tile, the one with the
    // lowest y and then the lowest x, and the next jump starts there.
    for (auto& tiles : sections) {
        if (tiles.empty()) continue;
        float share = Vector2Int::Distance(from->BoardPos, tiles[0]->BoardPos) / diagonal;
        // Distance is measured against the area's diagonal: a jump over half of it takes half of
        // the Max duration plus the whole Min duration.
        jumps.push_back({from, tiles[0],
                         share * config.BoosterRainbowMaxJumpDuration + config.BoosterRainbowMinJumpDuration,
                         share * config.BoosterRainbowMaxJumpHeight + 0.5f, tiles});
        delay += jumps.back().jumpDuration;
        for (auto* tile : tiles) ChangeBoosterRainbowBlock(*tile, block, delay);
        from = tiles[0];
    }
    Board.BreakBlock(target.X(), target.Y(), delay, {.fromMatch = true});
    Board.RainbowBoosterAppliedEvent.Invoke(&target, jumps);
    // The second pass starts where the jumps ended. Three tiles with burst delay b are hit at d, d
    // + b and d + 2b, and d + 3b is returned.
    for (auto& jump : jumps)
        for (auto* tile : jump.activationTiles) {
            BreakBoosterRainbowBlock(*tile, block, delay);
            delay += config.BoosterRainbowBurstDelay;
        }
    return delay;
}

void Boosters::ChangeBoosterRainbowBlock(TileModel& tile, BlockModel& block, float delay) {
    auto piece = tile.KeepPiece();
    if (!piece) return;
    // An ordinary piece creates no power-ups; it only hands on its meter, and PassMeterOn is
    // cleared just for pieces that had no meter before.
    if (!block.IsPowerUp()) {
        if (block.Has(Modifier::METER) && !piece->Has(Modifier::METER)) {
            piece->Set(Modifier::METER);
            piece->PassMeterOn = false;
        }
        return piece->Events.Invoke(&PieceEvents::BoosterRainbowImpactEvent, delay);
    }
    if (tile.HasCage()) {
        Board.BreakBlock(tile.X(), tile.Y(), delay, {});
        if (piece->Type() == SHOE) Board.BreakBlock(tile.X(), tile.Y(), delay, {});
    }
    // What would stay after a hit can't change. It takes one when the others break.
    if (tile.GetWildBox() || !piece->Breakable()) return;
    auto type = block.Type();
    // Drawn per tile, so one line breaker can turn its colour into a mix of rows and columns.
    if (type == ROW_BREAKER || type == COLUMN_BREAKER)
        type = engine::Random->Range(0, 2) ? COLUMN_BREAKER : ROW_BREAKER;
    auto copy = NewBlock(BlockModel::TypeStrFromTypeColor(type, BlockColors::NONE));
    if (!copy) return;
    // The old piece loses its meter before it breaks; the copy below takes its meter state from
    // the aimed block instead.
    piece->Set(Modifier::METER, false);
    piece->CollectForGoal = true;
    Board.BreakBlock(tile.X(), tile.Y(), delay, {});
    // A gift leaves its own piece there.
    if (piece->Type() == MYSTERY_BOX && tile.SwappableBlock()) return;
    copy->Set(Modifier::METER, block.Has(Modifier::METER));
    copy->ChangeColor(BlockColors::NONE);
    Board.ReplacePiece(tile, copy);
    tile.Events.Invoke(&TileEvents::SpawnBlockFromBoosterRainbowEvent, delay);
    if (copy->Type() == ROCKET) Board.Rockets.LockedDestinations.push_back(&tile);
    Board.ExplodeQueue.push_back(copy);
}

bool Boosters::TakesColorOf(const BlockModel& piece) {
    return piece.Type() == MATCH || piece.Type() == SHOE || piece.IsPowerUp();
}

void Boosters::BreakBoosterRainbowBlock(TileModel& tile, BlockModel& block, float delay) {
    auto piece = tile.KeepPiece();
    if (!piece) return;
    if (tile.HasCage()) return Board.BreakBlock(tile.X(), tile.Y(), delay, {.fromMatch = true});
    if (!TakesColorOf(block)) return;
    // Taken before the hit, since the neighbours are cleared by the colour the piece had.
    auto color = piece->Color;
    Board.BreakBlock(tile.X(), tile.Y(), delay, {});
    if (!block.IsContained()) Board.ClearAdjacentBlocks(tile.X(), tile.Y(), nullptr, color, delay);
}

void Boosters::BreakBoosterDoubleRainbow(TileModel& tile, float breakDelay, float animalJumpDuration,
                                         float cascadeMultiplier, BlockModel* source) {
    Board.DoubleRainbowBoosterAppliedEvent.Invoke(&tile);
    Board.Rainbows.BreakAll(tile, breakDelay + animalJumpDuration, cascadeMultiplier, source);
    BoardUtil::After(Board, animalJumpDuration, [this, cell = tile.BoardPos] {
        Board.BoosterDoubleRainbowActivatedEvent.Invoke(Board.GetTile(cell));
    });
}

// ---------------------------------------------------------------------- The others

bool Boosters::ApplySwapBooster(BlockModel& b1, BlockModel& b2) {
    auto *t1 = b1.MyTileModel(), *t2 = b2.MyTileModel();
    if (!t1 || !t2 || Board.MyState() != BoardState::AWAITING_MOVE) return false;
    // The pieces trade places now and only the reduction waits 0.1 seconds. The event below names
    // the tiles as b1 and b2 held them before the swap.
    TileModel::SwapPieces(*t1, *t2);
    Board.NextStep(0.1f, [this] { Board.ReduceMatches(nullptr, true); });
    // Until then nobody else may begin a turn.
    Board.SetMyState(BoardState::USING_BOOSTER);
    Board.SwapPieceBoosterEvent.Invoke(t1, t2);
    return true;
}

void Boosters::ApplyBoosterFailAt(TileModel& tile) {
    if (Board.MyState() == BoardState::AWAITING_MOVE) Board.IllegalBoosterAppliedEvent.Invoke(&tile);
}
