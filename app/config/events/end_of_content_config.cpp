/*
 * Describes the entries of the endless race: the start, duration and lowest level that
 * SocialEventConfig passes on, then the race's own rewards, level files and move limits.
 */
#include "app/config/events/end_of_content_config.h"
#include "engine/base/record.h"

void EndOfContentEventConfig::Describe(engine::Fields& fields) {
    SocialEventConfig::Describe(fields);
    ENGINE_FIELDS(EventId, PVPRewards, StartLevels, SecondLevels, Levels, HardLevels, DesperationLevels, LowMoves,
                  MovesTrigger, Moves, EndGameBuffer, StartGameBuffer, RoarburstAmount);
}
void BalloonPlatformEventConfig::Describe(engine::Fields& fields) { ENGINE_FIELDS(Events); }
