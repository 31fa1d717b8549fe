#pragma once
#include "gs/data/value.h"
#include <optional>
#include <string>

// What players see of one another.
class PlayerData {
public:
    PlayerData() = default;

    // Foul words in the name are masked.
    PlayerData(std::string playerId, int highestLevel, std::string creatureData, std::string_view displayName,
               int version);

    // From an answer of the server. None without an id.
    static std::optional<PlayerData> FromObject(const gs::data::Value& object);

    std::string PlayerId;
    int HighestLevel = 0;
    std::string DisplayName;

    // Of the form in which the player's device has written this. 0 is the oldest.
    int Version = 0;

    // The name of the animal that stands for the player.
    std::string CreatureData() const;

private:
    std::string _creatureData = "Lion";
};
