// Rainbows, and what two special pieces do together.
#include "board/level/board_util.h"
#include "board/model/board_config.h"
#include "board/model/board_game.h"
#include "board/model/game_resource_manager.h"
#include "board/model/haptic_feedback_helper.h"
#include "board/obstacles/large_obstacles.h"
#include "board/rules/board_model.h"
#include "core/events/global_event.h"
#include "engine/base/random.h"
#include <cmath>

using enum BlockTypes;
using engine::Random;

// ---------------------------------------------------------------------- Rainbows

float BoardModel::BreakRainbow(TileModel* tile, BlockModel* mix, BlockModel* rainbow, float delay) {
    if (!tile || !mix) return -delay;
    auto& config = BoardConfig::instance();
    auto color = mix->Color == BlockColors::NONE ? GetRainbowBlockTypeColor() : mix->Color;
    PlayRainbowSounds(*mix);
    auto blocks = GetRainbowBlocks(color);
    bool spreadGrass = mix->CanSpreadGrass() || (rainbow && rainbow->CanSpreadGrass());
    float spawnDelay = delay + config.RainbowActivateDelay + config.RainbowTendrilReachAnimLength;
    float breakDelay = spawnDelay + config.RainbowPieceBreakDelay + config.RainbowTendrilIdleAnimLength +
                       config.RainbowTendrilRetractAnimLength +
                       config.RainbowTendrilCascadeDelay * float(blocks.size());
    auto tendrils = BreakRainbowBlocks(blocks, *mix, rainbow, breakDelay, spawnDelay, false, spreadGrass);
    RainbowActivatedEvent.Invoke(tile, tendrils, delay);
    return breakDelay - delay;
}

// A rainbow that goes off alone takes one of the common colours.
BlockColors BoardModel::GetRainbowBlockTypeColor() const {
    std::array<std::pair<int, BlockColors>, BlockColorCount> counts{};
    for (int i = 0; i < BlockColorCount; i++) counts[std::size_t(i)] = {0, BlockColors(i)};
    ForAllActiveTiles([&](TileModel& tile) {
        auto* piece = tile.GetBlanket() ? nullptr : tile.SwappableBlock();
        if (piece && piece->Color != BlockColors::NONE) counts[std::size_t(piece->Color)].first++;
    });
    std::stable_sort(counts.begin(), counts.end(), [](auto& a, auto& b) { return a.first < b.first; });
    auto first = std::find_if(counts.begin(), counts.end(), [](auto& count) { return count.first > 0; });
    if (first == counts.end()) return BlockColors::RED;
    first += std::min<std::ptrdiff_t>(2, counts.end() - first - 1);
    return first[Random->Range(0, int(counts.end() - first))].second;
}

void BoardModel::PlayRainbowSounds(const BlockModel& mix) {
    using enum MatchCombo::SpecialCombos;
    if (!mix.IsPowerUp() || mix.Type() == ROCKET)
        SpecialComboSoundEvent.Invoke(MatchCombo::SpecialCombos::RAINBOW, 0);
    else if (mix.Type() == ROW_BREAKER || mix.Type() == COLUMN_BREAKER)
        SpecialComboSoundEvent.Invoke(LINE_RAINBOW, 0);
    else if (mix.Type() == X_BREAKER || mix.Type() == BOMB_BREAKER)
        SpecialComboSoundEvent.Invoke(BOMB_RAINBOW, 0);
}

BlockQueue BoardModel::GetRainbowBlocks(BlockColors color) const {
    return GetRainbowBlocksFromRange(ActiveMinX, ActiveMinY, ActiveMaxX, ActiveMaxY, color);
}

BlockQueue BoardModel::GetRainbowBlocksFromRange(int minX, int minY, int maxX, int maxY, BlockColors color) const {
    BlockQueue blocks;
    for (int y = std::max(ActiveMinY, minY); y <= std::min(ActiveMaxY, maxY); y++)
        for (int x = std::max(ActiveMinX, minX); x <= std::min(ActiveMaxX, maxX); x++) {
            auto* tile = GetActiveTile(x, y);
            auto* piece = tile && !tile->GetBlanket() && !tile->HasSpreadable() ? tile->SwappableBlock() : nullptr;
            if (piece && piece->Matchable() && piece->Color == color) blocks.push_back(piece->Keep());
        }
    return blocks;
}

float BoardModel::RainbowPowerUpCascadeDelay(float start, float end, float value) {
    return start + (end - start) * (1 - std::exp2(-4 * value));
}

std::vector<BoardModel::RainbowBlockBreakData> BoardModel::BreakRainbowBlocks(const BlockQueue& blocks, BlockModel& mix,
                                                                              BlockModel* breaker, float breakDelay,
                                                                              float spawnDelay, bool miniAmulet,
                                                                              bool spreadGrass) {
    using Modifier = BlockModel::BlockModifier;
    auto& config = BoardConfig::instance();
    float cascade = config.RainbowBreakCascadeDelay, running = breakDelay;
    float tendrilSpacing = miniAmulet ? config.MiniAmuletRainbowTendrilCascadeDelay : config.RainbowTendrilCascadeDelay;
    bool mixContained = mix.IsContained();
    TileModel::Hit hit{.source = breaker};
    std::vector<RainbowBlockBreakData> tendrils;
    for (std::size_t i = 0; i < blocks.size(); i++) {
        auto& block = blocks[i];
        auto cell = block->BoardPos;
        auto* tile = GetActiveTile(cell);
        auto from = breaker ? engine::Normalized(Vector3(cell - breaker->BoardPos)) : Vector3();
        float breaksAt = 0;
        if (tile->HasCage()) {
            breaksAt = running;
            tile->Break(running, {.fromMatch = true, .source = breaker});
        } else if (mix.Type() == MATCH || mix.Type() == SHOE) {
            // every piece of the colour breaks
            breaksAt = running;
            if (mix.Has(Modifier::METER) && !block->Has(Modifier::METER))
                block->Set(Modifier::METER), block->PassMeterOn = false;
            block->RainbowImpactEvent.Invoke(spawnDelay, false, from);
            block->SpreadGrass = spreadGrass;
            BreakBlock(cell.x, cell.y, running, hit);
            if (!mixContained) ClearAdjacentBlocks(cell.x, cell.y, nullptr, block->Color, running);
        } else if (mix.IsPowerUp()) {
            // every piece becomes such a special piece, and goes off
            cascade = config.RainbowPowerUpBreakCascadeDelay;
            block->RainbowImpactEvent.Invoke(spawnDelay, true, from);
            block->CollectForGoal = true;
            auto color = block->Color;
            BreakBlock(cell.x, cell.y, spawnDelay + config.RainbowPowerupDespawnDuration, hit);
            float share = blocks.size() > 1 ? float(i) / float(blocks.size() - 1) : 0;
            breaksAt = RainbowPowerUpCascadeDelay(
                breakDelay, breakDelay + config.RainbowPowerUpBreakCascadeDelay * float(blocks.size()), share);
            if (!mixContained) ClearAdjacentBlocks(cell.x, cell.y, nullptr, color, breaksAt);
            if (!tile->GetWildBox()) {
                PlaceRainbowCopy(*tile, mix, spawnDelay, from, spreadGrass);
                BreakBlock(cell.x, cell.y, breaksAt, hit);
            }
        }
        tendrils.push_back({block, breaksAt});
        spawnDelay += tendrilSpacing;
        running += cascade;
    }
    return tendrils;
}

void BoardModel::PlaceRainbowCopy(TileModel& tile, BlockModel& mix, float delay, Vector3 from, bool spreadGrass) {
    // each turns its own way
    if (mix.Type() == ROW_BREAKER || mix.Type() == COLUMN_BREAKER)
        mix.SetType(Random->Range(0, 2) ? COLUMN_BREAKER : ROW_BREAKER);
    auto copy = NewBlock(mix.ToString());
    if (!copy) return;
    copy->SpreadGrass = spreadGrass;
    copy->ChangeColor(BlockColors::NONE);
    copy->Set(BlockModel::BlockModifier::METER, mix.Has(BlockModel::BlockModifier::METER));
    tile.AddBlock(copy);
    tile.SpawnBlockFromRainbowEvent.Invoke(delay);
    IBoardFeedback::Get().Pulse(HapticFeedbackHelper::GetHapticFeedbackLevel(*copy));
    copy->RainbowImpactEvent.Invoke(delay, true, from);
    if (copy->Type() == ROCKET) LockedDestinations.push_back(&tile);
}

// Amulets of one colour share its pieces among themselves.
void BoardModel::BreakMiniAmuletsByColor(const std::vector<std::shared_ptr<MiniAmuletModel>>& amulets,
                                         BlockModel* target, float delay) {
    if (!target) return;
    PlayRainbowSounds(*target);
    auto& config = BoardConfig::instance();
    auto blocks = GetRainbowBlocks(target->Color);
    std::size_t share = (blocks.size() + amulets.size() - 1) / std::max<std::size_t>(amulets.size(), 1), next = 0;
    for (auto& amulet : amulets) {
        share = std::min(share, blocks.size() - next);
        BlockQueue own(blocks.begin() + std::ptrdiff_t(next), blocks.begin() + std::ptrdiff_t(next + share));
        next += share;
        auto* tile = amulet->MyTileModel();
        if (!tile) continue;
        float start = config.MiniAmuletRainbowActivateDelay + delay,
              spawnDelay = start + config.MiniAmuletRainbowTendrilReachDuration;
        float breakDelay = spawnDelay + config.RainbowTendrilIdleAnimLength +
                           config.MiniAmuletRainbowTendrilRetractDuration +
                           config.MiniAmuletRainbowTendrilCascadeDelay * float(share);
        auto tendrils = BreakRainbowBlocks(own, *target, amulet.get(), breakDelay, spawnDelay, true, false);
        MiniAmuletActivateEvent.Invoke(tile, tendrils, delay);
        tile->RemoveStationaryBlock();
        BoardUtil::After(*this, start + breakDelay, [amulet] { amulet->Destroy(); });
    }
}

// ---------------------------------------------------------------------- The whole board

void BoardModel::BreakAll(TileModel& tile, float delay, float cascadeMultiplier, BlockModel* source) {
    SpecialComboSoundEvent.Invoke(SpecialCombos::RAINBOW_RAINBOW, 0);
    for (int y = ActiveMinY; y < ActiveMaxY; y++)
        for (int x = ActiveMinX; x < ActiveMaxX; x++)
            BreakBlock(x, y, delay + cascadeMultiplier * Vector2Int::Distance({x, y}, tile.BoardPos),
                       {.source = source});
}
void BoardModel::BreakDoubleRainbow(TileModel& tile1, TileModel& tile2, float breakDelay, float cascadeMultiplier,
                                    BlockModel* source) {
    BreakAll(tile1, breakDelay, cascadeMultiplier, source);
    DoubleRainbowActivatedEvent.Invoke(&tile1, &tile2);
}
void BoardModel::BreakColorPie(TileModel& tile, float breakDelay, float cascadeMultiplier, BlockModel* source) {
    BreakAll(tile, breakDelay, cascadeMultiplier, source);
    ColorPieActivatedEvent.Invoke(&tile);
}

// ---------------------------------------------------------------------- Two special pieces

void BoardModel::BreakCross(TileModel* tile, Colors colors, float delay, float cascadeDelay, BlockModel* source) {
    if (!tile) return;
    SpecialComboSoundEvent.Invoke(SpecialCombos::LINE_LINE, delay);
    Line line{colors, BoardConfig::instance().LineBreakerBreakDelay + delay, cascadeDelay, false, source};
    auto row = BreakRow(tile, 0, line);
    auto column = BreakColumn(tile, 0, line);
    CrossBreakEvent.Invoke(source, tile, {row, column});
}

void BoardModel::BreakAsterisk(TileModel* tile, Colors colors, float delay, BlockModel* source) {
    if (!tile) return;
    auto& config = BoardConfig::instance();
    SpecialComboSoundEvent.Invoke(SpecialCombos::LINE_LINE, delay);
    Line line{colors, delay, config.LineBreakerCascadeDelay, false, source};
    auto row = BreakRow(tile, 0, line);
    auto column = BreakColumn(tile, 0, line);
    auto diagonals =
        BreakX(tile, {colors, config.LineXComboSecondDelay + delay, config.XBreakerCascadeDelay, false, source});
    AsteriskBreakEvent.Invoke(source, tile, {row, column, diagonals});
}

void BoardModel::BreakCrossBomb(TileModel* tile, BlockModel& b1, BlockModel& b2, Colors colors, float firstBreakDelay,
                                float secondBreakDelay, float cascadeDelay) {
    if (!tile) return;
    SpecialComboSoundEvent.Invoke(SpecialCombos::LINE_BOMB, 0);
    auto rows = BreakRow(tile, 1, {colors, firstBreakDelay, cascadeDelay, false, &b1});
    auto columns = BreakColumn(tile, 1, {colors, secondBreakDelay, cascadeDelay, false, &b1});
    CrossBombBreakEvent.Invoke(tile, {b1.Keep(), b2.Keep()}, {columns, rows});
}

void BoardModel::BreakXBomb(TileModel* tile, BlockModel& b1, BlockModel& b2, Colors colors, float firstBreakDelay,
                            float secondBreakDelay, float cascadeDelay) {
    if (!tile) return;
    SpecialComboSoundEvent.Invoke(SpecialCombos::LINE_BOMB, 0);
    auto reaches = BreakTripleX(tile, secondBreakDelay, {colors, firstBreakDelay, cascadeDelay, false, &b1});
    XBombBreakEvent.Invoke(tile, {b1.Keep(), b2.Keep()}, reaches);
}

void BoardModel::BreakDoubleBomb(TileModel* tile, BlockModel& b1, BlockModel& b2, Colors colors, float delay,
                                 float cascadeMultiplier, BlockModel* source) {
    if (!tile) return;
    SpecialComboSoundEvent.Invoke(SpecialCombos::BOMB_BOMB, delay);
    float second = BoardConfig::instance().BombBombMatchSecondDelay + delay;
    BreakBomb(tile, 1, {colors, second, cascadeMultiplier, false, source});
    BreakBomb(tile, 2, {colors, second + 0.2f, cascadeMultiplier, false, source});
    DoubleBombActivatedEvent.Invoke(tile, {b1.Keep(), b2.Keep()});
}

void BoardModel::ResolveSpecialMatch(const SpecialSwap& special) {
    auto [t1, t2, b1, b2] = special;
    if (!t1 || !t2 || !b1 || !b2) return;
    GlobalEvent->CombinePieces.Invoke(b1->Type(), b2->Type());
    auto none = BlockColors::NONE;
    auto colorA = b1->Color == none ? b2->Color : b1->Color, colorB = b2->Color == none ? b1->Color : b2->Color;
    std::vector<BlockColors> colors;
    if (b1->Color != none) colors.push_back(b1->Color);
    if (b2->Color != none && b2->Color != b1->Color) colors.push_back(b2->Color);
    auto spreadGrass = [&, b1 = b1, b2 = b2] { b1->SpreadGrass = b2->SpreadGrass = true; };
    bool grass1 = b1->CanSpreadGrass(), grass2 = b2->CanSpreadGrass();
    if (grass1 || grass2) spreadGrass();

    enum Part { Line, X, Bomb, Rocket, Rainbow, Other };
    auto partOf = [](const BlockModel& block) {
        switch (block.Type()) {
        case ROW_BREAKER:
        case COLUMN_BREAKER: return Line;
        case X_BREAKER: return X;
        case BOMB_BREAKER: return Bomb;
        case ROCKET: return Rocket;
        case RAINBOW: return Rainbow;
        default: return Other;
        }
    };
    Part p1 = partOf(*b1), p2 = partOf(*b2);
    auto are = [&](Part a, Part b) { return (p1 == a && p2 == b) || (p1 == b && p2 == a); };
    // these two do nothing together
    if (p1 != Rainbow && p2 != Rainbow && (p1 == Other || p2 == Other)) return;

    ClearAdjacentBlocks(t1->X(), t1->Y(), nullptr, colorA, 0);
    ClearAdjacentBlocks(t2->X(), t2->Y(), nullptr, colorB, 0);
    // both go without their own effect
    TileModel::Hit away{.fromMatch = true, .ignoreEffect = true, .colors = colors};
    BreakBlock(t1->X(), t1->Y(), 0, away);
    BreakBlock(t2->X(), t2->Y(), 0, away);

    auto& config = BoardConfig::instance();
    if (are(Rainbow, Rainbow)) {
        if (t1->HasGrassLayer() || t2->HasGrassLayer()) spreadGrass();
        BreakDoubleRainbow(*t1, *t2, config.DoubleRainbowExplodeDelay + config.DoubleRainbowBreakDelay,
                           config.DoubleRainbowCascadeMultiplier, b1.get());
    } else if (p1 == Rainbow) {
        // where it stands now
        BreakRainbow(t2, b2.get(), b1.get(), 0);
    } else if (p2 == Rainbow) {
        BreakRainbow(t1, b1.get(), b2.get(), 0);
    } else if (are(Rocket, Rocket)) {
        BreakRocket(t1, *b1, colors, 0, nullptr, true);
    } else if (p1 == Rocket || p2 == Rocket) {
        BreakRocket(t1, p1 == Rocket ? *b1 : *b2, colors, 0, p1 == Rocket ? b2.get() : b1.get(), false);
    } else if (are(Line, Line)) {
        BreakCross(t1, colors, config.LineLineMatchBreakDelay, config.LineLineMatchCascadeDelay, b1.get());
    } else if (are(Line, X)) {
        BreakAsterisk(t1, colors, config.LineXMatchBreakDelay, b1.get());
    } else if (are(X, X)) {
        BreakAsterisk(t1, colors, config.XXMatchBreakDelay, b1.get());
    } else if (are(Line, Bomb)) {
        float first = config.LineBombMatchExplosionDelay;
        BreakCrossBomb(t1, *b1, *b2, colors, first + config.LineBreakerBreakDelay,
                       2 * first + config.LineBombMatchExplosionDuration + config.LineBreakerBreakDelay,
                       config.LineBreakerCascadeDelay);
    } else if (are(X, Bomb)) {
        BreakXBomb(t1, *b1, *b2, colors, config.LineBombMatchExplosionDelay,
                   config.LineBombMatchExplosionDuration + config.LineBombMatchExplosionDelay,
                   config.XBreakerCascadeDelay);
    } else {
        BreakDoubleBomb(t1, *b1, *b2, colors, config.BombBombMatchFirstDelay, config.BombBombMatchCascadeMultiplier,
                        b1.get());
    }
}
