/*
 * Builds the level that the player is about to enter and answers questions about the current one.
 * The constructor works in a fixed order: it settles number and name, then the difficulty, then
 * whether a player with many attempts gets another file, and last it reads a few facts from the
 * level's text. The static questions go through GameManager->CurrentLevel instead of an object of
 * their own.
 */
#include "app/game/current_level.h"
#include "app/config/game_config.h"
#include "app/config/level_config.h"
#include "app/game/game_manager.h"
#include "app/game/level_filter.h"
#include "app/player/player_levels.h"
#include "core/constants/board_words.h"
#include "core/util/lists.h"
#include "engine/base/json.h"

static const engine::Register<CurrentLevel> registeredCurrentLevel("CurrentLevel");

CurrentLevel::CurrentLevel(std::string fileName, int number, ::LevelLocation location)
    : ResourceLevel(std::move(fileName)), LevelLocation(location), Num(number) {
    bool isMain = location == ::LevelLocation::MAIN;
    if (isMain && _name.empty()) {
        // If 500 is the highest playable level, 620 becomes 500 and -3 becomes 0. A level that
        // came with a file name keeps its number as given.
        Num = std::clamp(number, 0, GameConfig::MaxPlayableLevel());
        _name = LevelConfig::LevelNameFromNum(Num);
    }
    if (isMain) {
        // A number that stands in both lists counts as hard, since that list is asked first.
        if (IsHardLevel(Num))
            Difficulty = LevelDifficulty::HARD;
        else if (IsSuperHardLevel(Num))
            Difficulty = LevelDifficulty::SUPERHARD;
        // Must come before ReadFacts, so that the alternate name is set when the text is fetched.
        HelpThoseWhoFailed();
    }
    ReadFacts();
}

void CurrentLevel::HelpThoseWhoFailed() {
    auto* tuning = getLevelTuningConfig(_name);
    if (!tuning) return;
    // Set for whoever plays a level with such an entry. ChurnHelp needs the attempts as well: at a
    // threshold of 5, four attempts bring nothing and the fifth brings the other file. A missing
    // record counts as 0.
    ChurnTarget = true;
    auto record = PlayerState::GetLevelRecord(Num);
    int attempts = record ? record->Attempts : 0;
    if (attempts < tuning->AttemptThreshold || tuning->LevelAlternate.empty()) return;
    ChurnHelp = true;
    _alternateJsonName = tuning->LevelAlternate;
}

void CurrentLevel::ReadFacts() {
    auto text = GetJson();
    // Without a text the type, goals and animals stay empty.
    if (!text) return;
    try {
        auto facts = LevelFilterUtils::FromJsonLite(*text, true);
        LevelType = facts->GetLevelType();
        Goals = facts->Goals;
        SuggestedAnimals.assign(facts->SuggestedAnimals.begin(), facts->SuggestedAnimals.end());
    } catch (const std::exception& error) {
        // The second try can't repeat itself: exchange turns the flag off, so if the shipped text
        // fails too, the call ends with a warning.
        Log::Warning(this, "Level {0} can't be read: {1}", _name, error.what());
        // It is played as it ships.
        if (std::exchange(OverlayOTAChanges, false)) ReadFacts();
    }
}

// The result points into the configuration's own list and is null for a level without an entry.
const LevelTuningConfig* CurrentLevel::getLevelTuningConfig(std::string_view levelName) {
    auto& all = GameConfig::instance().LevelTuning;
    auto found = std::ranges::find(all, levelName, &LevelTuningConfig::Level);
    return found == all.end() ? nullptr : &*found;
}

// "gold_12" gives "gold". A name without "_" comes back whole, since find then returns npos.
std::string CurrentLevel::GetPrefix() const { return _name.substr(0, _name.find('_')); }

static bool Contains(const std::vector<int>& numbers, int number) {
    return std::ranges::find(numbers, number) != numbers.end();
}
bool CurrentLevel::IsPathOrRace(std::string_view levelType) {
    return levelType == GameConst::LVL_PATH || levelType == GameConst::LVL_RACE;
}
bool CurrentLevel::IsHardLevel(int number) { return Contains(GameConfig::instance().HardLevels, number); }
bool CurrentLevel::IsSuperHardLevel(int number) { return Contains(GameConfig::instance().SuperHardLevels, number); }

bool CurrentLevel::IsLocation(::LevelLocation location) {
    auto& level = GameManager->CurrentLevel;
    return level && level->LevelLocation == location;
}
bool CurrentLevel::IsDifficulty(LevelDifficulty difficulty) {
    auto& level = GameManager->CurrentLevel;
    return level && level->Difficulty == difficulty;
}
bool CurrentLevel::IsNum(int number) {
    auto& level = GameManager->CurrentLevel;
    return level && level->Num == number;
}
bool CurrentLevel::IsPathOrRace() {
    auto& level = GameManager->CurrentLevel;
    return level && IsPathOrRace(level->LevelType);
}
bool CurrentLevel::IsLocationAndDifficulty(::LevelLocation location, LevelDifficulty difficulty) {
    return IsLocation(location) && IsDifficulty(difficulty);
}
bool CurrentLevel::IsNumAndLocation(int number, ::LevelLocation location) {
    return IsNum(number) && IsLocation(location);
}
