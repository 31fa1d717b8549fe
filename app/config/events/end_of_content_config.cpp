#include "app/config/events/end_of_content_config.h"
#include "engine/base/record.h"

void EndOfContentEventConfig::Describe(engine::Fields& fields) {
    SocialEventConfig::Describe(fields);
    fields("EventId", EventId);
    fields("PVPRewards", PVPRewards);
    fields("StartLevels", StartLevels);
    fields("SecondLevels", SecondLevels);
    fields("Levels", Levels);
    fields("HardLevels", HardLevels);
    fields("DesperationLevels", DesperationLevels);
    fields("LowMoves", LowMoves);
    fields("MovesTrigger", MovesTrigger);
    fields("Moves", Moves);
    fields("EndGameBuffer", EndGameBuffer);
    fields("StartGameBuffer", StartGameBuffer);
    fields("RoarburstAmount", RoarburstAmount);
}
void BalloonPlatformEventConfig::Describe(engine::Fields& fields) { fields("Events", Events); }
