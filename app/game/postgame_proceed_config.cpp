/*
 * Offers the next level only after a main level whose number has reached the configured start,
 * that level included.
 */
#include "app/game/postgame_proceed_config.h"
#include "app/game/post_game_info.h"
#include "engine/base/registry.h"

bool PostgameProceedConfig::Offers(const PostGameInfo& ended) const {
    return Enabled && ended.location == LevelLocation::MAIN && ended.level >= StartingLevel;
}

void PostgameProceedConfig::Describe(engine::Fields& fields) { ENGINE_FIELDS(Enabled, StartingLevel); }
