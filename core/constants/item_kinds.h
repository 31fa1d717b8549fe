#pragma once
#include "engine/base/enum.h"

// What players pay with, and the boosters they own. Names and numbers are stored: never change them.

ENGINE_ENUM(ResourceType, Gems, Leaves, Coins, Special, Keys)

// Boosters to use in a level.
ENGINE_ENUM(BoosterType, ROCKET, CROSS, RAINBOW, NONE, ROARBURST_METER, SWAP_PIECE, BOMB)

// Boosters to take along into a level.
ENGINE_ENUM(PregameItemType, None, PregameMoves, PregameBomb, PregameRainbow, PregameCross, PregameLowLuckyChest,
            PregameLine, PregameTortoiseToken, PregameClearFrog, PregameClearEgg, PregameClearStormCloud,
            PregameClearWaffle, PregameClearStone, PregameClearCage, PregameClearClay, PregameClearCoconut,
            PostGameMoves, PregameButterfly, PregameClearMysteryPiece, PregameClearVine, PregameClearCoverCannon,
            PregameFreezeHare, PregameClearDiagonalSpecial, PregameCrocTier1, RainbowSpawnBooster, BombSpawnBooster,
            ButterflyMultiplierBooster)
