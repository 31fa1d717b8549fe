#pragma once
#include "board/level/moves_model.h"
#include "core/constants/level_kinds.h"

// The last finished level, as the screens after it show it. Each end of a level writes its own fields over those of the
// one before.
struct PostGameInfo {
    int level = 0;
    std::string levelName, levelType;
    bool wonGame = false;
    LevelLocation location = LevelLocation::NONE;
    int score = 0, oldHighScore = 0;

    // The level shows what follows it: a win its rewards, a loss the offer to try again.
    bool showPost = false;

    bool newHighScore = false, firstTimeLevelCompleted = false;
    MovesModel::FinishType finishType = MovesModel::FinishType::NONE;
    bool infinitePath = false;

    // Leaves that the win was worth.
    int amountWon = 0;

    // Coins, which the player has as well.
    int CoinsWon = 0;

    // Nobody had come so far before.
    bool isLevelUp = false;

    int attempts = 0;

    // What was left on the board when the goals were met.
    int MovesRemaining = 0, ButterflyBreakersLeft = 0, LineBreakersLeft = 0, CrossBreakersLeft = 0,
        BombBreakersLeft = 0, RainbowBreakersLeft = 0, RoarburstFull = 0;

    int GetBoardMetricFromType(PostGameBoardTrackingType type) const;
};
