// Boosters that the player aims at a cell. The animal's show comes first; the board changes at once and tells its views
// when.
#include "board/level/board_util.h"
#include "board/level/spawner_model.h"
#include "board/model/board_config.h"
#include "board/model/game_resource_manager.h"
#include "board/rules/board_model.h"
#include "board/rules/specials/breakers.h"
#include "board/rules/specials/rainbows.h"
#include "board/rules/specials/rockets.h"
#include "engine/base/random.h"

using enum BlockTypes;
using Modifier = BlockModel::BlockModifier;

void BoardModel::ApplyBoosterAt(TileModel& tile, BoosterType type) {
    auto piece = tile.KeepPiece();
    bool known = type == BoosterType::ROCKET || type == BoosterType::BOMB || type == BoosterType::CROSS ||
                 (type == BoosterType::RAINBOW && piece);
    if (_myState != BoardState::AWAITING_MOVE || !known) return;
    SetMyState(BoardState::USING_BOOSTER);
    auto& config = BoardConfig::instance();
    float arrival = config.BoosterSequenceStartEffectDuration + config.BoosterSequenceJumpDuration +
                    config.BoosterSequenceAnticipationDuration;
    float show = arrival + config.BoosterSequencFollowThroughDuration + config.BoosterSingleCelebrateDuration;
    switch (type) {
    case BoosterType::ROCKET:
    case BoosterType::BOMB:
        (type == BoosterType::ROCKET ? SingleBoosterAppliedEvent : BombBoosterAppliedEvent).Invoke(&tile);
        _boosterCell = tile.BoardPos;
        return NextStep(show,
                        type == BoosterType::ROCKET ? &BoardModel::BreakBoosterRocket : &BoardModel::BreakBoosterBomb);
    case BoosterType::CROSS: BreakBoosterCross(tile, {}, SourceOfHits(ROW_BREAKER)); break;
    default:
        if (piece->IsRainbow()) {
            piece->Break(arrival + 0.3f, true);
            float breakDelay = config.BoosterSequencFollowThroughDuration +
                               config.BoosterDoubleRainbowCelebrateDuration + config.BoosterDoubleRainbowJumpDuration +
                               config.BoosterDoubleRainbowExplodeDelay;
            BreakBoosterDoubleRainbow(tile, breakDelay, arrival, config.DoubleRainbowCascadeMultiplier, piece.get());
        } else {
            detonateExplodeQueue(BreakBoosterRainbow(tile, *piece));
        }
    }
    ReduceAgain();
}

void BoardModel::BreakBoosterRocket() {
    BreakBlock(_boosterCell.x, _boosterCell.y, 0, {.source = SourceOfHits(ROCKET)});
    ReduceAgain();
}
void BoardModel::BreakBoosterBomb() {
    Breakers.BreakBomb(GetTile(_boosterCell), 1, {.playSound = true, .source = SourceOfHits(BOMB_BREAKER)});
    ReduceAgain();
}

void BoardModel::BreakBoosterCross(TileModel& tile, Colors colors, BlockModel* source) {
    auto& config = BoardConfig::instance();
    float cascade = config.BoosterCrossCascadeDelay,
          start = config.BoosterSequenceStartEffectDuration + config.BoosterCrossBreakDelay;
    int beforeRow = config.BoosterCrossLandscapeRowStartOffset;
    int beforeColumn = beforeRow + ActiveMaxX - ActiveMinX + config.BoosterCrossLandscapeRowEndOffset +
                       config.BoosterCrossLandscapeColumnStartOffset;
    Tiles tiles;
    for (int x = ActiveMinX; x < ActiveMaxX; x++) tiles.push_back(GetTile(x, tile.Y()));
    for (int y = ActiveMinY; y < ActiveMaxY; y++)
        if (y != tile.Y()) tiles.push_back(GetTile(tile.X(), y));
    CrossBoosterAppliedEvent.Invoke(&tile, tiles);
    bool grass = tile.HasGrassLayer() && tile.IsSwapLayerExposed();
    Breakers.breakerExpand({ActiveMinX, tile.Y()}, Vector2Int::Right,
                  {colors, start + cascade * float(beforeRow), cascade, false, source}, true, grass);
    Breakers.breakerExpand({tile.X(), ActiveMaxY - 1}, Vector2Int::Down,
                  {colors, start + cascade * float(beforeColumn), cascade, false, source}, true, grass);
    maxDelay += 0.25f;
}

// ---------------------------------------------------------------------- Rainbow

// The animal jumps from one part of the board to the next and changes the pieces of the colour there; then they break
// one after another.
float BoardModel::BreakBoosterRainbow(TileModel& target, BlockModel& block) {
    auto keep = block.Keep();
    auto& config = BoardConfig::instance();
    if (block.Color == BlockColors::NONE) block.ChangeColor(SpawnerModel::GetColorFromRatio(*ColorRatios));
    float width = float(ActiveMaxX - ActiveMinX), height = float(ActiveMaxY - ActiveMinY);
    std::array<Tiles, 9> sections;
    for (int y = ActiveMinY; y < ActiveMaxY; y++)
        for (int x = ActiveMinX; x < ActiveMaxX; x++) {
            auto* tile = GetTile(x, y);
            auto* piece =
                tile == &target || tile->GetBlanket() || tile->HasSpreadable() ? nullptr : tile->SwappableBlock();
            if (!piece || !piece->Matchable() || piece->Color != block.Color) continue;
            int section = int(float(x - ActiveMinX) / (width / 3)) + 3 * int(float(y - ActiveMinY) / (height / 3));
            if (section < int(sections.size()))
                sections[std::size_t(section)].push_back(tile);
            else
                Log::Error(this, "Invalid rainbow booster section array index {0} for length {1}", section,
                           int(sections.size()));
        }
    float delay = config.BoosterSequenceStartEffectDuration + config.BoosterSequenceAnticipationDuration +
                  config.BoosterSequenceJumpDuration + config.BoosterSequencFollowThroughDuration;
    float diagonal = Vector2Int::Distance({ActiveMinX, ActiveMinY}, {ActiveMaxX, ActiveMaxY});
    std::vector<BoosterRainbowJumpData> jumps;
    auto* from = &target;
    for (auto& tiles : sections) {
        if (tiles.empty()) continue;
        float share = Vector2Int::Distance(from->BoardPos, tiles[0]->BoardPos) / diagonal;
        jumps.push_back({from, tiles[0], share * config.BoosterRainbowMaxJumpDuration + 0.5f,
                         share * config.BoosterRainbowMaxJumpHeight + 0.5f, tiles});
        delay += jumps.back().jumpDuration;
        for (auto* tile : tiles) ChangeBoosterRainbowBlock(*tile, block, delay);
        from = tiles[0];
    }
    target.Break(delay, {.fromMatch = true});
    RainbowBoosterAppliedEvent.Invoke(&target, jumps);
    for (auto& jump : jumps)
        for (auto* tile : jump.activationTiles) {
            BreakBoosterRainbowBlock(*tile, block, delay);
            delay += 0.05f;
        }
    return delay;
}

void BoardModel::ChangeBoosterRainbowBlock(TileModel& tile, BlockModel& block, float delay) {
    auto piece = tile.KeepPiece();
    if (!piece) return;
    if (!block.IsPowerUp()) {
        if (block.Has(Modifier::METER) && !piece->Has(Modifier::METER))
            piece->Set(Modifier::METER), piece->PassMeterOn = false;
        return piece->BoosterRainbowImpactEvent.Invoke(delay);
    }
    if (tile.HasCage()) {
        BreakBlock(tile.X(), tile.Y(), delay, {});
        if (piece->Type() == SHOE) BreakBlock(tile.X(), tile.Y(), delay, {});
    }
    auto type = block.Type();
    if (type == ROW_BREAKER || type == COLUMN_BREAKER)
        type = engine::Random->Range(0, 2) ? COLUMN_BREAKER : ROW_BREAKER;
    auto copy = NewBlock(BlockModel::TypeStrFromTypeColor(type, BlockColors::NONE));
    if (!copy) return;
    piece->Set(Modifier::METER, false);
    piece->CollectForGoal = true;
    BreakBlock(tile.X(), tile.Y(), delay, {});
    copy->Set(Modifier::METER, block.Has(Modifier::METER));
    copy->ChangeColor(BlockColors::NONE);
    tile.AddBlock(copy);
    tile.SpawnBlockFromBoosterRainbowEvent.Invoke(delay);
    if (copy->Type() == ROCKET) Rockets.LockedDestinations.push_back(&tile);
    ExplodeQueue.push_back(copy);
}

void BoardModel::BreakBoosterRainbowBlock(TileModel& tile, BlockModel& block, float delay) {
    auto piece = tile.KeepPiece();
    if (!piece) return;
    if (tile.HasCage()) return tile.Break(delay, {.fromMatch = true});
    if (block.Type() != MATCH && block.Type() != SHOE && !block.IsPowerUp()) return;
    auto color = piece->Color;
    BreakBlock(tile.X(), tile.Y(), delay, {});
    if (!block.IsContained()) ClearAdjacentBlocks(tile.X(), tile.Y(), nullptr, color, delay);
}

void BoardModel::BreakBoosterDoubleRainbow(TileModel& tile, float breakDelay, float animalJumpDuration,
                                           float cascadeMultiplier, BlockModel* source) {
    DoubleRainbowBoosterAppliedEvent.Invoke(&tile);
    Rainbows.BreakAll(tile, breakDelay + animalJumpDuration, cascadeMultiplier, source);
    BoardUtil::After(*this, animalJumpDuration,
                     [this, cell = tile.BoardPos] { BoosterDoubleRainbowActivatedEvent.Invoke(GetTile(cell)); });
}

// ---------------------------------------------------------------------- The others

void BoardModel::ApplySwapBooster(BlockModel& b1, BlockModel& b2) {
    auto *t1 = b1.MyTileModel(), *t2 = b2.MyTileModel();
    if (!t1 || !t2) return;
    TileModel::SwapPieces(*t1, *t2);
    SwapPieceBoosterEvent.Invoke(t1, t2);
    NextStep(0.1f, &BoardModel::ReduceAfterSwap);
}

void BoardModel::ApplyBoosterFailAt(TileModel& tile) {
    if (_myState == BoardState::AWAITING_MOVE) IllegalBoosterAppliedEvent.Invoke(&tile);
}

std::vector<BlockColors> BoardModel::getSwappableBlockColors(std::span<TileModel* const> tiles) {
    std::vector<BlockColors> colors;
    for (auto* tile : tiles)
        if (auto* piece = tile ? tile->SwappableBlock() : nullptr; piece && piece->Color != BlockColors::NONE)
            colors.push_back(piece->Color);
    return colors;
}
