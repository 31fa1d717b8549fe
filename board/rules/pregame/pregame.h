#pragma once
#include "board/model/mechanic.h"
#include "board/rules/board_events.h"
#include "core/constants/item_kinds.h"

// What the player brings along into a level: special pieces that are placed before the first move, extra moves, and
// items that clear an obstacle. What each item does stands in pregame_actions.
class Pregame : public Mechanic {
public:
    using Mechanic::Mechanic;
    using Tiles = BoardEvents::Tiles;

    // Cells that a tutorial lights up. No item goes there.
    Tiles LightBoxedTiles;

    // Places the items and answers where, and when each shows.
    std::vector<BoardEvents::PregameTileData> CreatePregameActions(std::span<const PregameItemType> items,
                                                                   float initialDelay);

    // Plain pieces, rather near a goal, and rather where they spoil no move. With avoidFtue none that a tutorial lights
    // up.
    Tiles GetTilesToPlaceBreakers(int count, bool avoidFtue);
    void SetPregamePieceOnTile(PregameItemType type, TileModel& tile);

    // Puts the item's piece where a move is left afterwards, and answers where that is.
    TileModel* chooseTile(PregameItemType type);

    // The item's piece takes the colour of the piece that it replaces.
    void SetSwappableByItemType(PregameItemType type, TileModel& tile);

private:
    BlockPtr NewPregamePiece(PregameItemType type) const;
    bool isTileReplaceable(const TileModel& tile) const;

    // Cells that already have an item.
    Tiles _chosenTileList;
};
