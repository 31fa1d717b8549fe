/*
 * Makes rainbows, mini amulets and whole-board blasts go off. BreakRainbow settles on a colour,
 * gathers the pieces that have it with GetRainbowBlocks, works out the times, and hands them to
 * BreakRainbowBlocks, which breaks each piece or first turns it into a copy of the special piece
 * it was mixed with. BreakMiniAmuletsByColor takes the same road, but splits the pieces among
 * several amulets. The resulting list of pieces and times goes to the listeners. Between calls,
 * _spare keeps a used list for the next one.
 */
#include "board/rules/specials/rainbows.h"
#include "board/level/board_util.h"
#include "board/model/board_config.h"
#include "board/model/board_game.h"
#include "board/model/game_resource_manager.h"
#include "board/model/haptic_feedback_helper.h"
#include "board/obstacles/large_obstacles.h"
#include "board/rules/board_model.h"
#include "board/rules/specials/rockets.h"
#include "engine/base/random.h"
#include <cmath>

using enum BlockTypes;
using engine::Random;
using SpecialCombos = MatchCombo::SpecialCombos;

float Rainbows::BreakRainbow(TileModel* tile, BlockModel* mix, BlockModel* rainbow, float delay) {
    // The result is a time counted from the delay. Here it cancels the delay, so a caller that
    // adds the two gets zero.
    if (!tile || !mix) return -delay;
    auto& config = BoardConfig::instance();
    auto color = mix->Color == BlockColors::NONE ? GetRainbowBlockTypeColor() : mix->Color;
    PlayRainbowSounds(*mix);
    auto blocks = GetRainbowBlocks(color);
    bool spreadGrass = mix->CanSpreadGrass() || (rainbow && rainbow->CanSpreadGrass());
    float spawnDelay = delay + config.RainbowActivateDelay + config.RainbowTendrilReachAnimLength;
    // The first piece breaks only after the tendrils have had time to reach every piece. With 10
    // pieces and a spacing of 0.05, that adds 0.5 to the wait.
    float breakDelay = spawnDelay + config.RainbowPieceBreakDelay + config.RainbowTendrilIdleAnimLength +
                       config.RainbowTendrilRetractAnimLength +
                       config.RainbowTendrilCascadeDelay * float(blocks.size());
    auto tendrils = BreakRainbowBlocks(blocks, *mix, rainbow, breakDelay, spawnDelay, false, spreadGrass);
    Board.RainbowActivatedEvent.Invoke(tile, tendrils, delay);
    // The list is emptied and handed back only after the listeners have had it. BreakRainbowBlocks
    // picks it up next time instead of starting with a new one.
    tendrils.clear();
    _spare = std::move(tendrils);
    return breakDelay - delay;
}

// A rainbow that goes off alone takes one of the common colours.
BlockColors Rainbows::GetRainbowBlockTypeColor() const {
    std::array<std::pair<int, BlockColors>, BlockColorCount> counts{};
    for (int i = 0; i < BlockColorCount; i++) counts[std::size_t(i)] = {0, BlockColors(i)};
    Board.ForAllActiveTiles([&](TileModel& tile) {
        auto* piece = tile.GetBlanket() ? nullptr : tile.SwappableBlock();
        if (piece && piece->Color != BlockColors::NONE) counts[std::size_t(piece->Color)].first++;
    });
    // Sorting puts the rarest colour first, and equal counts go by the value of the colour.
    // Colours with no visible piece stand at the front and are skipped. On a board without
    // coloured pieces the answer is RED.
    std::sort(counts.begin(), counts.end());
    auto first = std::find_if(counts.begin(), counts.end(), [](auto& count) { return count.first > 0; });
    if (first == counts.end()) return BlockColors::RED;
    // Up to two of the rarest colours are dropped, but at least one always remains. Counts of 3,
    // 5, 7 and 9 leave a draw between the last two; with only two colours the rarer one goes and
    // the other is certain.
    first += std::min<std::ptrdiff_t>(2, counts.end() - first - 1);
    return first[Random->Range(0, int(counts.end() - first))].second;
}

void Rainbows::PlayRainbowSounds(const BlockModel& mix) {
    using enum MatchCombo::SpecialCombos;
    // Mixed with an ordinary piece or a rocket, the rainbow has its plain sound. A power-up that
    // isn't named in any branch plays none.
    if (!mix.IsPowerUp() || mix.Type() == ROCKET)
        Board.SpecialComboSoundEvent.Invoke(MatchCombo::SpecialCombos::RAINBOW, 0);
    else if (mix.Type() == ROW_BREAKER || mix.Type() == COLUMN_BREAKER)
        Board.SpecialComboSoundEvent.Invoke(LINE_RAINBOW, 0);
    else if (mix.Type() == X_BREAKER || mix.Type() == BOMB_BREAKER)
        Board.SpecialComboSoundEvent.Invoke(BOMB_RAINBOW, 0);
}

BlockQueue Rainbows::GetRainbowBlocks(BlockColors color) const {
    BlockQueue blocks;
    for (int y = Board.ActiveMinY; y < Board.ActiveMaxY; y++)
        for (int x = Board.ActiveMinX; x < Board.ActiveMaxX; x++) {
            auto* tile = Board.GetTile(x, y);
            // Pieces under a blanket or on a tile with a spreadable are out of reach. The order of
            // this scan is also the order in which the tendrils go out.
            auto* piece = tile->GetBlanket() || tile->HasSpreadable() ? nullptr : tile->SwappableBlock();
            if (piece && piece->Matchable() && piece->Color == color) blocks.push_back(piece->Keep());
        }
    return blocks;
}

float Rainbows::RainbowPowerUpCascadeDelay(float start, float end, float value) {
    // The curve rises fast and then flattens, so breaks come closer and closer together. From 1 to
    // 2, a value of 0 gives 1, 0.5 gives 1.75 and 1 gives 1.9375, so the end itself isn't quite
    // reached.
    return start + (end - start) * (1 - std::exp2(-4 * value));
}

// Two clocks run through the loop: spawnDelay is when a tendril reaches its piece, and running is
// when pieces break one after another. Each piece is listed with its time, and one that no branch
// handles is listed with 0.
Rainbows::Broken Rainbows::BreakRainbowBlocks(const BlockQueue& blocks, BlockModel& mix, BlockModel* breaker,
                                              float breakDelay, float spawnDelay, bool miniAmulet, bool spreadGrass) {
    using Modifier = BlockModel::BlockModifier;
    auto& config = BoardConfig::instance();
    float cascade = config.RainbowBreakCascadeDelay;
    float running = breakDelay;
    float tendrilSpacing = miniAmulet ? config.MiniAmuletRainbowTendrilCascadeDelay : config.RainbowTendrilCascadeDelay;
    bool mixContained = mix.IsContained();
    TileModel::Hit hit{.source = breaker};
    // The spare list is taken out of the member, so a call made while this one runs would start
    // with its own empty list.
    Broken tendrils = std::exchange(_spare, {});
    tendrils.reserve(std::size_t(Board.TileWidth * Board.TileHeight));
    for (std::size_t i = 0; i < blocks.size(); i++) {
        auto& block = blocks[i];
        // The position is read before anything breaks, because it is needed again after the piece
        // may have left its tile.
        auto cell = block->BoardPos;
        auto* tile = Board.GetActiveTile(cell);
        auto from = breaker ? engine::Normalized(Vector3(cell - breaker->BoardPos)) : Vector3();
        float breaksAt = 0;
        // What a cage of any kind holds can't become a special piece.
        if (tile->HasCage() || (mix.IsPowerUp() && !block->Breakable())) {
            breaksAt = running;
            tile->Break(running, {.fromMatch = true, .source = breaker});
        } else if (mix.Type() == MATCH || mix.Type() == SHOE) {
            // Every piece of the colour breaks.
            breaksAt = running;
            // A mix with METER passes it on to each piece that lacks it, before that piece breaks.
            if (mix.Has(Modifier::METER) && !block->Has(Modifier::METER)) {
                block->Set(Modifier::METER);
                block->PassMeterOn = false;
            }
            block->Events.Invoke(&PieceEvents::RainbowImpactEvent, spawnDelay, false, from);
            Board.BreakBlock(cell.x, cell.y, running, hit);
            if (!mixContained) Board.ClearAdjacentBlocks(cell.x, cell.y, nullptr, block->Color, running);
        } else if (mix.IsPowerUp()) {
            // Every piece becomes such a special piece, and goes off.
            cascade = config.RainbowPowerUpBreakCascadeDelay;
            block->Events.Invoke(&PieceEvents::RainbowImpactEvent, spawnDelay, true, from);
            block->CollectForGoal = true;
            // The colour is saved, as the neighbours are cleared by it only after the piece has
            // been broken.
            auto color = block->Color;
            Board.BreakBlock(cell.x, cell.y, spawnDelay + config.RainbowPowerupDespawnDuration, hit);
            // Runs from 0 for the first piece to 1 for the last; five pieces get 0, 0.25, 0.5,
            // 0.75 and 1. A single piece gets 0, which avoids a division by zero.
            float share = blocks.size() > 1 ? float(i) / float(blocks.size() - 1) : 0;
            // With a breakDelay of 2, a cascade of 0.1 and five pieces, the copies go off from 2
            // up to about 2.47.
            breaksAt = RainbowPowerUpCascadeDelay(
                breakDelay, breakDelay + config.RainbowPowerUpBreakCascadeDelay * float(blocks.size()), share);
            if (!mixContained) Board.ClearAdjacentBlocks(cell.x, cell.y, nullptr, color, breaksAt);
            // A gift leaves its own piece there.
            bool isGift = block->Type() == MYSTERY_BOX && tile->SwappableBlock();
            // The tile is looked at after the first break. Where a wild box stands or a gift has
            // left its piece, no copy is placed and the second break is left out.
            if (!tile->GetWildBox() && !isGift) {
                PlaceRainbowCopy(*tile, mix, spawnDelay, from, spreadGrass);
                // This second break of the same cell is meant for the copy just placed, and sets
                // off its effect. The first one removed the original piece.
                Board.BreakBlock(cell.x, cell.y, breaksAt, hit);
            }
        }
        tendrils.push_back({block, breaksAt});
        spawnDelay += tendrilSpacing;
        running += cascade;
    }
    return tendrils;
}

void Rainbows::PlaceRainbowCopy(TileModel& tile, BlockModel& mix, float delay, Vector3 from, bool spreadGrass) {
    // Each turns its own way.
    if (mix.Type() == ROW_BREAKER || mix.Type() == COLUMN_BREAKER)
        mix.SetType(Random->Range(0, 2) ? COLUMN_BREAKER : ROW_BREAKER);
    // Some types have no general name, and then the mix's own text form names the block. If no
    // block comes of it, the tile stays as it is.
    auto name = BlockModel::GeneralName(mix.Type());
    auto copy = name.empty() ? NewBlock(mix.ToString()) : NewBlock(name);
    if (!copy) return;
    copy->SpreadGrass = spreadGrass;
    // The copy drops any colour it was made with, but takes over METER from the mix.
    copy->ChangeColor(BlockColors::NONE);
    copy->Set(BlockModel::BlockModifier::METER, mix.Has(BlockModel::BlockModifier::METER));
    Board.ReplacePiece(tile, copy);
    tile.Events.Invoke(&TileEvents::SpawnBlockFromRainbowEvent, delay);
    IBoardFeedback::Get().Pulse(HapticFeedbackHelper::GetHapticFeedbackLevel(*copy));
    copy->Events.Invoke(&PieceEvents::RainbowImpactEvent, delay, true, from);
    // A rocket's tile is noted with the rocket mechanic, which keeps the list of locked
    // destinations.
    if (copy->Type() == ROCKET) Board.Rockets.LockedDestinations.push_back(&tile);
}

void Rainbows::BreakMiniAmuletsByColor(const std::vector<std::shared_ptr<MiniAmuletModel>>& amulets, BlockModel* target,
                                       float delay) {
    if (!target) return;
    PlayRainbowSounds(*target);
    auto& config = BoardConfig::instance();
    auto blocks = GetRainbowBlocks(target->Color);
    // The share is rounded up so that no piece is left over: 10 pieces among 3 amulets make shares
    // of 4, 4 and 2. The lower limit of 1 avoids a division by zero when there are no amulets.
    std::size_t share = (blocks.size() + amulets.size() - 1) / std::max<std::size_t>(amulets.size(), 1);
    std::size_t next = 0;
    for (auto& amulet : amulets) {
        // Cuts the share to what is left, so the range below can't run past the end. Later amulets
        // may get an empty share, and still go off.
        share = std::min(share, blocks.size() - next);
        BlockQueue own(blocks.begin() + std::ptrdiff_t(next), blocks.begin() + std::ptrdiff_t(next + share));
        next += share;
        auto* tile = amulet->MyTileModel();
        if (!tile) continue;
        float start = config.MiniAmuletRainbowActivateDelay + delay;
        float spawnDelay = start + config.MiniAmuletRainbowTendrilReachDuration;
        float breakDelay = spawnDelay + config.RainbowTendrilIdleAnimLength +
                           config.MiniAmuletRainbowTendrilRetractDuration +
                           config.MiniAmuletRainbowTendrilCascadeDelay * float(share);
        auto tendrils = BreakRainbowBlocks(own, *target, amulet.get(), breakDelay, spawnDelay, true, false);
        Board.MiniAmuletActivateEvent.Invoke(tile, tendrils, delay);
        // The amulet leaves the board now but is destroyed later. The callback holds its own
        // shared pointer, which keeps it alive until then.
        tile->RemoveStationaryBlock();
        BoardUtil::After(Board, start + breakDelay, [amulet] { amulet->Destroy(); });
        // Where no piece has its colour, nothing else holds the turn up for it.
        Board.maxDelay = std::max(Board.maxDelay, start + breakDelay);
    }
}

// ---------------------------------------------------------------------- The whole board

void Rainbows::BreakAll(TileModel& tile, float delay, float cascadeMultiplier, BlockModel* source) {
    // Every active cell is hit, later the farther it lies from the tile. With a multiplier of 0.1,
    // a cell 3 across and 4 up is 5 away and breaks 0.5 after the delay.
    Board.SpecialComboSoundEvent.Invoke(SpecialCombos::RAINBOW_RAINBOW, 0);
    for (int y = Board.ActiveMinY; y < Board.ActiveMaxY; y++)
        for (int x = Board.ActiveMinX; x < Board.ActiveMaxX; x++)
            Board.BreakBlock(x, y, delay + cascadeMultiplier * Vector2Int::Distance({x, y}, tile.BoardPos),
                             {.source = source});
}
void Rainbows::BreakDoubleRainbow(TileModel& tile1, TileModel& tile2, float breakDelay, float cascadeMultiplier,
                                  BlockModel* source) {
    // The blast spreads from the first tile alone; the second matters only to the listeners.
    BreakAll(tile1, breakDelay, cascadeMultiplier, source);
    Board.DoubleRainbowActivatedEvent.Invoke(&tile1, &tile2);
}
void Rainbows::BreakColorPie(TileModel& tile, float breakDelay, float cascadeMultiplier, BlockModel* source) {
    BreakAll(tile, breakDelay, cascadeMultiplier, source);
    Board.ColorPieActivatedEvent.Invoke(&tile);
}
