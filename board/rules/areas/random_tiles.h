#pragma once
#include "board/model/mechanic.h"
#include <functional>

// Draws cells and pieces by chance, from the part of the board that is played. Each answers none if nothing fits.
class RandomTiles : public Mechanic {
public:
    using Mechanic::Mechanic;

    // Goes through a deck of all cells, so that each comes as often as any other.
    TileModel* GetRandomTile(const std::function<bool(TileModel&)>& predicate, int maxTries);

    // For a special piece that the player gets for a move that was left when the level was won.
    TileModel* GetTileForBonusMoves(int maxTries);
    TileModel* GetAnimalBoosterTile();

    // All cells with a plain piece that loot can upgrade.
    TileModel::Tiles GetTilesToBuff(std::span<TileModel* const> excludes) const;
    bool CanBuff(const TileModel& tile) const;

    // Each colour that lies there is as likely as any other.
    BlockColors GetRandomColorOnBoard() const;

private:
    void CheckShuffle();

    // The deck, the next card, and the size of the area that it was made for.
    std::vector<int> _shuffledTiles;
    int _shuffledIndex = 0;
    int _shuffledRangeX = 0;
    int _shuffledRangeY = 0;
};
