#include "app/game/postgame_proceed_config.h"
#include "app/game/post_game_info.h"
#include "app/rewards/login_calendar.h"
#include "engine/base/registry.h"

bool PostgameProceedConfig::Offers(const PostGameInfo& ended) const {
    // Whoever only goes on from level to level comes by the world for the present of the day, and for its goals.
    return Enabled && ended.location == LevelLocation::MAIN && ended.level >= StartingLevel &&
           !CalendarDayReward::IsWaiting();
}

void PostgameProceedConfig::Describe(engine::Fields& fields) { ENGINE_FIELDS(Enabled, StartingLevel); }
