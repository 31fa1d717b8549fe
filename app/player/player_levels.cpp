/*
 * Keeps a record of score and attempts for each level and fills in PostGameInfo when a game ends.
 * CompleteLevel first stores the score through RecordScore, then hands out the bonus and tells the
 * listeners if the level was won.
 */
#include "app/player/player_levels.h"
#include "app/config/level_config.h"
#include "app/game/game_manager.h"
#include "app/player/player_change.h"
#include "app/player/player_state.h"
#include "app/player/state_key.h"
#include "app/store/player_rewards.h"
#include "app/store/redeemable_item.h"
#include "core/constants/state_keys.h"
#include "core/events/global_event.h"
#include "core/util/read_field.h"
#include "core/util/time.h"
#include "gs/data/format.h"

using gs::data::Dictionary, gs::data::Value;

Dictionary LevelRecord::ToObject() const {
    auto stored = Dictionary::New();
    stored.Set("score", Score);
    stored.Set("updatedAt", Timestamp);
    stored.Set("attempts", Attempts);
    return stored;
}

// What is no dictionary gives an empty record. The time is written by ToObject but not read back.
LevelRecord LevelRecord::FromObject(const Value& stored) {
    LevelRecord record;
    auto fields = stored.AsDictionary();
    if (!fields) return record;
    record.Score = CGUtil::ReadField<int>(fields, "score");
    record.Attempts = CGUtil::ReadField<int>(fields, "attempts");
    return record;
}

std::string LevelRecord::ToString() const {
    return gs::data::Format("[LevelRecord: score={0}, attempts={1}]", Score, Attempts);
}

namespace PlayerState {

static std::string RecordKey(std::string_view level) { return StateKey(GameConst::PLAYER_LEVELS_PREFIX, level); }

// Changes one field inside the stored record, whose name must match the one in ToObject.
void IncrementLevelAttempts(std::string_view level) { IncrementInt(RecordKey(level) + ".attempts", 1); }

// Replaces the whole record, so the attempts are carried over. With 500 stored, a score of 300
// keeps 500 and is no high score; another 500 equals the best and counts as one.
void RecordScore(std::string_view level, int score) {
    auto old = GetLevelRecord(level);
    LevelRecord record{old ? std::max(old->Score, score) : score, old ? old->Attempts : 0, CGUtil::GetUTCSeconds()};
    auto& info = GameManager->PostGameInfo;
    info.attempts = record.Attempts;
    info.newHighScore = record.Score == score;
    SetValue(RecordKey(level), record.ToObject());
}

void CompleteLevel(std::string_view level, int score, bool won) {
    RecordScore(level, score);
    auto& info = GameManager->PostGameInfo;
    if (!won) {
        // RecordScore may just have set this. A lost game keeps its score in the record, but isn't
        // celebrated.
        info.newHighScore = false;
        return;
    }
    info.amountWon = 1;
    AddGameBonus(RedeemableItem::Create("Leaves", 1), "LeavesReward", false);
    // Comes last, after the record and the bonus.
    PlayerChange::Raise(GlobalEvent->LevelComplete);
}

std::optional<LevelRecord> GetLevelRecord(std::string_view level) {
    auto stored = GetValue(RecordKey(level));
    if (stored.IsNull()) return {};
    return LevelRecord::FromObject(stored);
}
std::optional<LevelRecord> GetLevelRecord(int level) { return GetLevelRecord(LevelConfig::LevelNameFromNum(level)); }

// One attempt isn't enough: 1 answers false, 2 answers true.
bool HasPlayedLevel(std::string_view level) {
    auto record = GetLevelRecord(level);
    return record && record->Attempts > 1;
}

// Takes the attempts along with the scores.
void clearAllScores() { SetValue(GameConst::PLAYER_LEVELS_PREFIX, Dictionary::New()); }

// The step only rises: with 3 stored, 2 and 3 change nothing, while 4 is stored with a new time.
void PlayFtue(int level, bool) {
    if (GetInt(GameConst::PLAYER_FTUE_LEVEL) >= level) return;
    SetValue(GameConst::PLAYER_FTUE_LEVEL, level);
    SetValue(GameConst::PLAYER_FTUE_TS, CGUtil::GetUTCSeconds());
}
}
