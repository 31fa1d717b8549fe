#pragma once
#include "app/game/level_selection.h"
#include "board/level/goal.h"
#include "core/constants/level_kinds.h"
#include <vector>

struct LevelTuningConfig;

// The level that the player enters or plays. Beside its text it knows its number, where it is played from, and a few
// facts that its file tells.
//     GameManager->CurrentLevel = std::make_shared<CurrentLevel>("", 12, LevelLocation::MAIN);
class CurrentLevel : public ResourceLevel {
public:
    // Without a file name it is the main level of that number, or the nearest that can be played.
    CurrentLevel(std::string fileName, int number, ::LevelLocation location);

    ::LevelLocation LevelLocation;
    LevelDifficulty Difficulty = LevelDifficulty::EASY;

    // Such as "race", "path" or "gold".
    std::string LevelType;

    std::vector<Goal> Goals;
    int Num;
    std::vector<std::string> SuggestedAnimals;

    // The configuration has another file for players who fail often. Whether this player gets it says ChurnHelp.
    bool ChurnTarget = false, ChurnHelp = false;

    // The player has won it, and has been paid for that. What was left on the board is paid a little later.
    bool IsWon = false, IsBoardPaid = false;

    // The part of the name before the first "_".
    std::string GetPrefix() const;

    // Whether levels of that type are won by walking to a goal.
    static bool IsPathOrRace(std::string_view levelType);

    static bool IsHardLevel(int number);
    static bool IsSuperHardLevel(int number);

    // Questions about the game's current level. Without one they answer false.
    static bool IsLocation(::LevelLocation location);
    static bool IsDifficulty(LevelDifficulty difficulty);
    static bool IsNum(int number);
    static bool IsPathOrRace();
    static bool IsLocationAndDifficulty(::LevelLocation location, LevelDifficulty difficulty);
    static bool IsNumAndLocation(int number, ::LevelLocation location);

private:
    static const LevelTuningConfig* getLevelTuningConfig(std::string_view levelName);
    void HelpThoseWhoFailed();
    void ReadFacts();
};
