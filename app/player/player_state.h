#pragma once
#include "core/events/event.h"
#include "gs/data/value.h"

// The player's progress: a tree that the game services keep on the device and on the server. Keys are paths, such as
// "main.first_launch".
//     PlayerState::SetValue(GameConst::PLAYER_ICON, 3);
//     int icon = PlayerState::GetInt(GameConst::PLAYER_ICON);
// Reads see the latest write. Until the client has started there is no state: reads give their defaults, and writes are
// dropped. This header is the core. Each family of keys has its own operations in this namespace, and a header for
// them.
namespace PlayerState {

bool HasState();

// False for null.
bool HasValue(std::string_view key);

gs::data::Value GetValue(std::string_view key);

// Numbers convert from any width and from text, rounded to the nearest, halves to the even one. What doesn't convert is
// a warning and gives the default.
int GetInt(std::string_view key, int fallback = 0);
float GetFloat(std::string_view key);
std::int64_t GetLong(std::string_view key);

// These don't convert: a stored 42 is no text, and a 1 is not true.
std::string GetString(std::string_view key);
bool GetBool(std::string_view key, bool defaultValue = false);

// Reads a text such as "2024-02-29T07:05:00Z".
gs::data::DateTime GetTime(std::string_view key);

// Writing what is there already does nothing. A number equals only one of the same width, and a list or map only
// itself.

// Sends the change soon, together with others.
void SetValue(std::string_view key, gs::data::Value value);

// Sends the change at once.
void SetValueNow(std::string_view key, gs::data::Value value);

// Does either of them, and tells whether anything changed.
bool onChangeSetValue(std::string_view key, gs::data::Value value, bool updateServer);

// Whether writing the value changes nothing.
bool IsSame(const gs::data::Value& stored, const gs::data::Value& value);

bool Remove(std::string_view key);

// Gives the new value.
int IncrementInt(std::string_view key, int amount);

// Sends changes less often while a level is played.
void UseSlowUpdateFrequency(bool slow);

// Call it each frame. It sends what has changed, when it is time.
void CheckServerUpdate();

void UpdateServer();

// Writes the state onto the device now.
void Flush();

// Call it once the client has started.
void Init();

// The server has changed the state under the game.
OzmEvent<>& PlayerStateChanged();

// How far the player has come.
bool FirstPlay();

// The next level to play, from 1.
int CurrentLevel();

void SetCurrentLevel(int level);

// 0 before the first.
int MaxLevelCompleted();

void SetMaxLevelCompleted(int level);
int VersionedProgress();
void SetVersionedProgress(int level);

// Takes over the progress of an older version.
void CheckServiceLevelProgress();

// Goes back to the first play.
void ResetBase();
}
