#pragma once
#include "core/event.h"
#include "gs/data/value.h"

// The player's progress: a tree that the game services keep on the device and on the server. Keys are paths, such as "main.first_launch".
//     PlayerState::SetValue(GameConst::PLAYER_ICON, 3);
//     int icon = PlayerState::GetInt(GameConst::PLAYER_ICON);
// Reads see the latest write. Until the client has started there is no state: reads give their defaults, and writes are dropped.
// This header is the core. Each family of keys has its own operations in this namespace, and a header for them.
namespace PlayerState {

bool HasState();
bool HasValue(std::string_view key); // false for null
gs::data::Value GetValue(std::string_view key);

// Numbers convert from any width and from text, rounded to the nearest, halves to the even one. What doesn't convert is a warning and gives the default.
int GetInt(std::string_view key, int fallback = 0);
float GetFloat(std::string_view key);
std::int64_t GetLong(std::string_view key);
// These don't convert: a stored 42 is no text, and a 1 is not true.
std::string GetString(std::string_view key);
bool GetBool(std::string_view key, bool defaultValue = false);
gs::data::DateTime GetTime(std::string_view key); // of a text such as "2024-02-29T07:05:00Z"

// Writing what is there already does nothing. A number equals only one of the same width, and a list or map only itself.
void SetValue(std::string_view key, gs::data::Value value);                            // sent soon, together with other changes
void SetValueNow(std::string_view key, gs::data::Value value);                         // sent at once
bool onChangeSetValue(std::string_view key, gs::data::Value value, bool updateServer); // both, for those who need to know whether anything changed
bool IsSame(const gs::data::Value& stored, const gs::data::Value& value);              // whether writing the value changes nothing
bool Remove(std::string_view key);
int IncrementInt(std::string_view key, int amount); // the new value

void UseSlowUpdateFrequency(bool slow); // while a level is played
void CheckServerUpdate();               // each frame: sends what has changed, when it is time
void UpdateServer();
void Flush(); // onto the device, now

void Init();                      // once the client has started
OzmEvent<>& PlayerStateChanged(); // the server has changed the state under the game

// How far the player has come.
bool FirstPlay();
int CurrentLevel(); // the next one to play, from 1
void SetCurrentLevel(int level);
int MaxLevelCompleted(); // 0 before the first
void SetMaxLevelCompleted(int level);
int VersionedProgress();
void SetVersionedProgress(int level);
void CheckServiceLevelProgress(); // takes over the progress of an older version
void ResetBase();                 // back to the first play
}
