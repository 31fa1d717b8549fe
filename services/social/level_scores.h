#pragma once
#include "gs/data/value.h"
#include "services/response_code.h"
#include <optional>
#include <string>
#include <vector>

// How well a friend has played a level, or the player himself.
struct PlayerLevelInfo {
    static constexpr const char* LOCAL_PLAYER_ID = "me";

    PlayerLevelInfo() = default;
    explicit PlayerLevelInfo(int highScore) : PlayerLevelInfo(LOCAL_PLAYER_ID, highScore) {}
    PlayerLevelInfo(std::string friendId, int highScore) : FriendId(std::move(friendId)), HighScore(highScore) {}

    std::string FriendId;
    int HighScore = 0;

    bool IsMyInfo() const { return FriendId == LOCAL_PLAYER_ID; }

    // Below 0 when this one comes first: the higher score does.
    int CompareTo(const PlayerLevelInfo& other) const {
        return int(other.HighScore > HighScore) - int(other.HighScore < HighScore);
    }

    // None for what is no such record.
    static std::optional<PlayerLevelInfo> FromObject(const gs::data::Value& object);
    std::string ToString() const;
};

// How well friends have played a level, the best first.
struct LevelScoresResult {
    ResponseCode Response = ResponseCode::Failed;
    std::vector<PlayerLevelInfo> LevelScores;
    int Count() const { return int(LevelScores.size()); }
};
