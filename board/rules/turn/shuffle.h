#pragma once
#include "board/model/mechanic.h"
#include "board/rules/turn/match_finder.h"

// Knows whether the player can still move, and gives the pieces other places when not.
class Shuffler : public Mechanic {
public:
    using Mechanic::Mechanic;

    bool HasValidMove();
    bool IsValidSwap(int x1, int y1, int x2, int y2);
    bool MatchExists();

    // Whether the pieces, which have changed places already, are worth the move.
    bool MatchExistsFromSwap(const BlockModel* b1, const BlockModel* b2);

    // Whether both hold pieces that do something without a match.
    bool IsSpecialSwap(int x1, int y1, int x2, int y2) const;
    bool IsPowerUpMatch(int x1, int y1, int x2, int y2) const;

    // Until nothing matches and a move is left. Where no order gives one, the level is over.
    void Shuffle();
};
