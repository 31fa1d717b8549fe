#pragma once
#include "app/config/events/event_configs.h"

// A race on a path without end, for those who have won all levels. Its names of levels are files.
struct EndOfContentEventConfig : SocialEventConfig {
    // Under which the server knows it. Left out, it follows from the start.
    std::string EventId;

    // For each place, from the first on.
    std::vector<std::vector<SerializedRedeemableItem>> PVPRewards;

    // For the first board of a run, the next one, and all others.
    std::vector<std::string> StartLevels, SecondLevels, Levels;

    // For players with so many moves left, and once in a run for those with so few.
    std::vector<std::string> HardLevels, DesperationLevels;
    int MovesTrigger = 30, LowMoves = 0;

    // Of a run. Boards and good matches add to them.
    int Moves = 10;

    // In seconds: so long before the end no board is played any more, and no run begins.
    int EndGameBuffer = 30, StartGameBuffer = 60;

    int RoarburstAmount = 0;

    void Describe(engine::Fields& fields);
};

struct BalloonPlatformEventConfig {
    std::vector<EndOfContentEventConfig> Events;
    void Describe(engine::Fields& fields);
};
