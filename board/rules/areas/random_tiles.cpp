/*
 * Chooses random cells and colours within the area in play. GetRandomTile deals from a shuffled
 * deck that CheckShuffle makes on first use and again when the size of the area changes;
 * GetTileForBonusMoves draws through it. GetAnimalBoosterTile and GetRandomColorOnBoard instead
 * scan the area and pick from what fits, while GetTilesToBuff returns the whole list. CanBuff is
 * the rule for that list, and loot asks it again after each piece it places.
 */
#include "board/rules/areas/random_tiles.h"
#include "board/rules/areas/goals.h"
#include "board/rules/board_model.h"
#include "core/util/random.h"

using enum BlockTypes;
using Modifier = BlockModel::BlockModifier;

void RandomTiles::CheckShuffle() {
    int width = Board.ActiveMaxX - Board.ActiveMinX;
    int height = Board.ActiveMaxY - Board.ActiveMinY;
    int cells = width * height;
    // Cards are offsets from the corner of the area, so the deck stays valid when an area of the
    // same size comes into play elsewhere.
    if (!_shuffledTiles.empty() && width == _shuffledRangeX && height == _shuffledRangeY) return;
    _shuffledTiles.resize(std::size_t(10 * cells));
    // Each cell gets ten cards: an area of 9 by 9 has 81 cells and 810 cards, and card 100 stands
    // for cell 100 % 81 = 19.
    for (std::size_t i = 0; i < _shuffledTiles.size(); i++) _shuffledTiles[i] = int(i) % cells;
    CGUtil::ShuffleList(_shuffledTiles);
    _shuffledIndex = 0;
    _shuffledRangeX = width;
    _shuffledRangeY = height;
}

TileModel* RandomTiles::GetRandomTile(const std::function<bool(TileModel&)>& predicate, int maxTries) {
    CheckShuffle();
    for (int i = 1; i < maxTries && !_shuffledTiles.empty(); i++) {
        int cell = _shuffledTiles[std::size_t(_shuffledIndex)];
        _shuffledIndex = (_shuffledIndex + 1) % int(_shuffledTiles.size());
        // Cells are numbered row by row: with a width of 9, cell 19 lies at 19 % 9 = 1 across and
        // 19 / 9 = 2 up from the corner.
        auto* tile =
            Board.GetActiveTile(Board.ActiveMinX + cell % _shuffledRangeX, Board.ActiveMinY + cell / _shuffledRangeX);
        if (tile && predicate(*tile)) return tile;
    }
    return nullptr;
}

TileModel* RandomTiles::GetTileForBonusMoves(int maxTries) {
    TileModel* tile = nullptr;
    for (int i = 0; i < maxTries; i++) {
        tile = GetRandomTile(
            [](TileModel& t) {
                return t.Active || !t.SwappableBlock() || !BlockModel::CanShuffleBlock(t.SwappableBlock());
            },
            1000);
        auto* piece = tile ? tile->SwappableBlock() : nullptr;
        if (piece && !piece->IsPowerUp() && piece->Type() != RAINBOW) break;
    }
    // If no try found a suitable piece, this is the last cell drawn, which may hold a power-up, or
    // null.
    return tile;
}

TileModel* RandomTiles::GetAnimalBoosterTile() {
    BoardEvents::Tiles candidates;
    Board.ForAllActiveTiles([&](TileModel& tile) {
        if (TileModel::CanReplaceTile(tile) && tile.HasSwappableBlock() && tile.SwappableBlock()->Type() == MATCH &&
            !tile.BuilderBlock())
            candidates.push_back(&tile);
    });
    return CGUtil::PickRandom(candidates);
}

TileModel::Tiles RandomTiles::GetTilesToBuff(std::span<TileModel* const> excludes) const {
    TileModel::Tiles tiles;
    tiles.reserve(64);
    Board.ForAllActiveTiles([&](TileModel& tile) {
        if (CanBuff(tile) && std::ranges::find(excludes, &tile) == excludes.end()) tiles.push_back(&tile);
    });
    return tiles;
}
// Loot overwrites the piece of a cell that passes, so pieces that count as goals or carry one of
// these modifiers are spared.
bool RandomTiles::CanBuff(const TileModel& tile) const {
    auto* piece = tile.SwappableBlock();
    return piece && piece->Type() == MATCH && TileModel::CanReplaceTile(tile) && !tile.ContainerBlock() &&
           !tile.BuilderBlock() && !piece->Has(Modifier::PLUS2) && !piece->Has(Modifier::STUN) &&
           !piece->Has(Modifier::BAHBAH) && !BlockModel::IsGoalBlock(*piece, Board.Goals.MyGoalTrackers.get());
}

BlockColors RandomTiles::GetRandomColorOnBoard() const {
    std::vector<BlockColors> colors;
    for (int y = Board.ActiveMinY; y < Board.ActiveMaxY; y++)
        for (int x = Board.ActiveMinX; x < Board.ActiveMaxX; x++)
            if (auto* block = Board.GetSwappableBlock(x, y); block && block->Color != BlockColors::NONE)
                if (std::find(colors.begin(), colors.end(), block->Color) == colors.end())
                    colors.push_back(block->Color);
    // Each colour is listed once, however many pieces have it: with 40 red pieces and one blue,
    // blue still comes up half the time.
    return colors.empty() ? BlockColors::NONE : CGUtil::PickRandom(colors);
}
