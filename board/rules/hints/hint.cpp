/*
 * Describes a suggested move and ranks it by what its match holds and makes. The constructor
 * derives the rank from the pieces, and Compare orders two ranks by their place in HINT_PRIORITY.
 */
#include "board/rules/hints/hint.h"
#include "core/log/log.h"

Hint::Hint(MatchCombo::MatchTypes type, std::span<BlockModel* const> pieces, std::vector<Vector2Int> cells,
           Vector2Int source, Vector2Int destination)
    : HighlightCoordinates(std::move(cells)), Priority(PriorityOf(type, pieces)), SourceX(source.x), SourceY(source.y),
      DestinationX(destination.x), DestinationY(destination.y) {
    for (auto* piece : pieces) {
        if (BlockModel::IsPowerUpType(piece->Type())) Powerups.push_back(piece->Type());
        ShoeCount += piece->Type() == BlockTypes::SHOE;
    }
}

// Shoes count before the shape: a five with one shoe is SHOE, not CREATE_5_MATCH. Special pieces
// without a shoe matter only in a match of three.
Hint::HintPriority Hint::PriorityOf(MatchCombo::MatchTypes type, std::span<BlockModel* const> pieces) {
    auto shoes =
        std::count_if(pieces.begin(), pieces.end(), [](auto* piece) { return piece->Type() == BlockTypes::SHOE; });
    bool powerups =
        std::any_of(pieces.begin(), pieces.end(), [](auto* piece) { return BlockModel::IsPowerUpType(piece->Type()); });
    if (shoes && powerups) return SHOE_AND_POWERUP;
    if (shoes) return shoes > 1 ? MULTIPLE_SHOES : HintPriority::SHOE;
    switch (type) {
    case MatchCombo::MatchTypes::MATCH_3: return powerups ? POWERUP_TRIGGER : RANDOM_MATCH;
    case MatchCombo::MatchTypes::MATCH_4_COLUMN:
    case MatchCombo::MatchTypes::MATCH_4_ROW: return CREATE_ROW_OR_COLUMN_BREAKER;
    case MatchCombo::MatchTypes::MATCH_4_SQUARE: return CREATE_SQUARE_BREAKER;
    case MatchCombo::MatchTypes::MATCH_5:
    case MatchCombo::MatchTypes::MATCH_6_7: return CREATE_5_MATCH;
    case MatchCombo::MatchTypes::MATCH_L:
    case MatchCombo::MatchTypes::MATCH_T: return CREATE_XBREAKER_OR_BOMB_BREAKER;
    }
    return INVALID;
}

// A smaller place is better, so b's place comes first. POWERUP_COMBINE is at 4 and
// CREATE_SQUARE_BREAKER at 5: comparing them in this order gives 1, although the former is
// declared earlier.
int Hint::Compare(HintPriority a, HintPriority b) {
    auto place = [](HintPriority priority) {
        return std::find(std::begin(HINT_PRIORITY), std::end(HINT_PRIORITY), priority);
    };
    return int(place(b) - place(a));
}
