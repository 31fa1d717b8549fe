#pragma once
#include "gs/data/value.h"
#include <optional>
#include <string_view>

// What the player did in a level.
struct LevelRecord {
    // The best one.
    int Score = 0;

    int Attempts = 0;

    // When it was last completed, in seconds since 1970. It isn't read back.
    std::int64_t Timestamp = 0;

    gs::data::Dictionary ToObject() const;
    static LevelRecord FromObject(const gs::data::Value& stored);
    std::string ToString() const;
};

// The records of all main levels, by the names of their files.
namespace PlayerState {

// A level was loaded.
void IncrementLevelAttempts(std::string_view level);

// Records the end of a level: a won one as soon as its last goal is met, a lost one when it is left. A win pays one leaf
// here, and GlobalEvent->LevelComplete tells of it.
void CompleteLevel(std::string_view level, int score, bool won);

// For a score that has grown since. Only the best one is kept.
void RecordScore(std::string_view level, int score);

// None for a level that was never loaded.
std::optional<LevelRecord> GetLevelRecord(std::string_view level);
std::optional<LevelRecord> GetLevelRecord(int level);

// Whether it was loaded before the present attempt.
bool HasPlayedLevel(std::string_view level);

void clearAllScores();

// Notes the furthest level that had a tutorial.
void PlayFtue(int level, bool hasPlayed);
}
