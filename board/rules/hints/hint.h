#pragma once
#include "board/model/match_combo.h"
#include <span>

// A move that the board suggests.
class Hint : public engine::Owner {
public:
    ENGINE_INNER_ENUM(HintPriority, INVALID, RANDOM_MATCH, POWERUP_TRIGGER, POWERUP_COMBINE,
                      CREATE_ROW_OR_COLUMN_BREAKER, CREATE_XBREAKER_OR_BOMB_BREAKER, CREATE_SQUARE_BREAKER,
                      CREATE_5_MATCH, SHOE, MULTIPLE_SHOES, SHOE_AND_POWERUP)
    using enum HintPriority;
    static constexpr HintPriority HINT_PRIORITY[] = {// the best first: numbers don't give the ranking
                                                     SHOE_AND_POWERUP,
                                                     MULTIPLE_SHOES,
                                                     SHOE,
                                                     CREATE_5_MATCH,
                                                     POWERUP_COMBINE,
                                                     CREATE_SQUARE_BREAKER,
                                                     CREATE_XBREAKER_OR_BOMB_BREAKER,
                                                     CREATE_ROW_OR_COLUMN_BREAKER,
                                                     POWERUP_TRIGGER,
                                                     RANDOM_MATCH,
                                                     INVALID};

    // The pieces of the match.
    std::vector<Vector2Int> HighlightCoordinates;

    // The special ones among them.
    std::vector<BlockTypes> Powerups;
    int ShoeCount = 0;
    HintPriority Priority = INVALID;

    // The swap that it shows.
    int SourceX = 0, SourceY = 0, DestinationX = 0, DestinationY = 0;

    Hint() = default;

    // From the pieces of a match that a swap would make, and the cells where they would stand.
    Hint(MatchCombo::MatchTypes type, std::span<BlockModel* const> pieces, std::vector<Vector2Int> cells,
         Vector2Int source, Vector2Int destination);
    Hint(std::vector<Vector2Int> cells, std::vector<BlockTypes> powerups, HintPriority priority, Vector2Int source,
         Vector2Int destination)
        : HighlightCoordinates(std::move(cells)), Powerups(std::move(powerups)), Priority(priority), SourceX(source.x),
          SourceY(source.y), DestinationX(destination.x), DestinationY(destination.y) {}

    static HintPriority PriorityOf(MatchCombo::MatchTypes type, std::span<BlockModel* const> pieces);

    // It is positive if a ranks higher.
    static int Compare(HintPriority a, HintPriority b);
    bool IsBreakerSetup() const { return Priority >= CREATE_ROW_OR_COLUMN_BREAKER && Priority <= CREATE_5_MATCH; }
};
