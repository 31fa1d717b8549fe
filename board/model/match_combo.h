#pragma once
#include "board/model/block_model.h"

// One match found on the board.
class MatchCombo : public engine::Owner {
public:
    ENGINE_INNER_ENUM(MatchTypes, MATCH_3, MATCH_4_COLUMN, MATCH_4_SQUARE, MATCH_4_ROW, MATCH_5, MATCH_L, MATCH_T,
                      MATCH_6_7)

    // What special pieces sound like, alone and together. BUTTERFLY is the rocket.
    ENGINE_INNER_ENUM(SpecialCombos, LINE, LINE_LINE, LINE_BOMB, LINE_RAINBOW, LINE_BUTTERFLY, BOMB, BOMB_BOMB,
                      BOMB_RAINBOW, BOMB_BUTTERFLY, BUTTERFLY, BUTTERFLY_BUTTERFLY, RAINBOW, RAINBOW_RAINBOW)

    // Of two matches that become one, the kind that comes first here wins.
    static constexpr MatchTypes MATCH_PRIORITY[] = {
        MatchTypes::MATCH_6_7,   MatchTypes::MATCH_5,        MatchTypes::MATCH_T,        MatchTypes::MATCH_L,
        MatchTypes::MATCH_4_ROW, MatchTypes::MATCH_4_COLUMN, MatchTypes::MATCH_4_SQUARE, MatchTypes::MATCH_3};

    MatchTypes type = MatchTypes::MATCH_3;
    BlockQueue matches;

    // Where a special piece is born. Without it the match earns none.
    BlockPtr matchPiece;

    std::string ToString() const;
    bool IsCreateType() const { return matchPiece && type != MatchTypes::MATCH_3; }
    int GetPoints() const;
    std::vector<TileModel*> GetTilesAroundMatch() const;
};

// Two special pieces that the player swapped, and their cells: b1 has moved from t1 to t2, and b2 from t2 to t1.
struct SpecialSwap {
    TileModel* t1 = nullptr;
    TileModel* t2 = nullptr;
    BlockPtr b1;
    BlockPtr b2;
};
