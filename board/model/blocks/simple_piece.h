#pragma once
#include "core/piece_kinds.h"
#include "core/vector2_int.h"

// What matching and looking ahead need to know of a piece. The pieces on a board begin with one; a search for hints works on plain copies of them.
class SimplePiece {
public:
    Vector2Int BoardPos; // column from the left, row from the bottom
    int X() const { return BoardPos.x; }
    int Y() const { return BoardPos.y; }
    BlockColors Color = BlockColors::NONE;
    int TileLayer = 0; // of the tile that holds it
    int LastMove = 1;  // the frame in which a tile took it
    bool Swappable = true, Broken = false;

    BlockTypes Type() const { return _type; }
    bool Matchable() const { return _matchable; } // here and now: as it is, and as the lock of its cell lets it
    bool Breakable() const { return _breakable; }

protected:
    BlockTypes _type = BlockTypes::MATCH;
    bool _matchable = true, _breakable = true;
};
