#pragma once
#include "engine/base/enum.h"

// Where a level is played from. Numbers are stored: never change one.
ENGINE_ENUM(LevelLocation, NONE, MAIN, HABITAT, GOLDGUISE, ENDOFCONTENT, CHALLENGE_AREA, WHERESKEVIN, OUT_OF_LEVELS)

ENGINE_ENUM(LevelDifficulty, EASY, MEDIUM, HARD, SUPERHARD)

ENGINE_ENUM(RoundResultType, win, lose, quit)

// What may be left on the board of a won level.
ENGINE_ENUM(PostGameBoardTrackingType, Moves, ButterflyBreaker, LineBreaker, CrossBreaker, BombBreaker, RainbowBreaker,
            Roarburst)
