/*
 * Picks the count that belongs to a kind of leftover, so that callers can go by the type instead
 * of the field. A type without a case here counts as 0.
 */
#include "app/game/post_game_info.h"

int PostGameInfo::GetBoardMetricFromType(PostGameBoardTrackingType type) const {
    switch (type) {
    case PostGameBoardTrackingType::Moves: return MovesRemaining;
    case PostGameBoardTrackingType::ButterflyBreaker: return ButterflyBreakersLeft;
    case PostGameBoardTrackingType::LineBreaker: return LineBreakersLeft;
    case PostGameBoardTrackingType::CrossBreaker: return CrossBreakersLeft;
    case PostGameBoardTrackingType::BombBreaker: return BombBreakersLeft;
    case PostGameBoardTrackingType::RainbowBreaker: return RainbowBreakersLeft;
    case PostGameBoardTrackingType::Roarburst: return RoarburstFull;
    }
    return 0;
}
