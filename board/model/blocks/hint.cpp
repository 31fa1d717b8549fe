/*
 * Sums up a possible move for the player: the cells to light up, the power-ups and shoes among
 * them, and a priority by which Compare ranks it against others.
 */
#include "board/model/blocks/hint.h"
#include "core/log.h"

Hint::Hint(MatchCombo::MatchTypes type, std::span<const SimplePiece* const> matches, Vector2Int source, Vector2Int destination)
    : SourceX(source.x), SourceY(source.y), DestinationX(destination.x), DestinationY(destination.y) {
    HighlightCoordinates.reserve(matches.size());
    for (auto* piece : matches) {
        HighlightCoordinates.push_back(piece->BoardPos);
        if (BlockModel::IsPowerUpType(piece->Type())) Powerups.push_back(piece->Type());
        ShoeCount += piece->Type() == BlockTypes::SHOE;
    }
    // A shoe settles the priority before the kind of match is looked at: two shoes with a rocket
    // give SHOE_AND_POWERUP, without it MULTIPLE_SHOES.
    if (ShoeCount) {
        Priority = !Powerups.empty() ? SHOE_AND_POWERUP : ShoeCount > 1 ? MULTIPLE_SHOES : HintPriority::SHOE;
        return;
    }
    switch (type) {
    // Only here do power-ups in the match count; the other kinds go by shape alone.
    case MatchCombo::MatchTypes::MATCH_3: Priority = Powerups.empty() ? RANDOM_MATCH : POWERUP_TRIGGER; break;
    case MatchCombo::MatchTypes::MATCH_4_COLUMN:
    case MatchCombo::MatchTypes::MATCH_4_ROW: Priority = CREATE_ROW_OR_COLUMN_BREAKER; break;
    case MatchCombo::MatchTypes::MATCH_4_SQUARE: Priority = CREATE_SQUARE_BREAKER; break;
    case MatchCombo::MatchTypes::MATCH_5:
    case MatchCombo::MatchTypes::MATCH_6_7: Priority = CREATE_5_MATCH; break;
    case MatchCombo::MatchTypes::MATCH_L:
    case MatchCombo::MatchTypes::MATCH_T: Priority = CREATE_XBREAKER_OR_BOMB_BREAKER; break;
    }
}

// Positive if a stands before b in HINT_PRIORITY: places 1 and 4 give 3. A priority that isn't
// listed ranks behind all that are.
int Hint::Compare(HintPriority a, HintPriority b) {
    auto place = [](HintPriority priority) { return std::find(std::begin(HINT_PRIORITY), std::end(HINT_PRIORITY), priority); };
    return int(place(b) - place(a));
}
