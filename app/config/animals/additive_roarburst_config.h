#pragma once
#include "core/constants/piece_kinds.h"
#include "engine/render/picture.h"
#include <string>
#include <vector>

// What an animal can do for the player on the board: broken pieces of one colour fill its meter, and when that is full
// it throws pieces onto the board.
struct AdditiveRoarburstConfig {
    // It holds a piece for each entry of the output, or a heap of snowballs.
    ENGINE_INNER_ENUM(AdditiveRoarburstType, GAMEPIECE, SNOWBALL)
    AdditiveRoarburstType Type = AdditiveRoarburstType::GAMEPIECE;

    // What fills the meter, and how many of them. A level may ask for another number.
    BlockTypes BlockType = BlockTypes::MATCH;
    BlockColors BlockColor = BlockColors::RED;
    int FillNum = 0;

    // The text that tells players what it does.
    std::string DescKey;

    // In the order in which they are thrown.
    std::vector<BlockTypes> Output;

    // Shown in place of the output, with this number beside it; of snowballs it is also how many are thrown.
    std::shared_ptr<engine::Picture> IconOverride;
    int NumOverride = 0;

    // Of the animal's voice when it throws, in seconds.
    float SFXDelay = 0;

    void Describe(engine::Fields& fields);
};
