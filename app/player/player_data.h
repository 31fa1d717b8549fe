#pragma once
#include "gs/data/value.h"
#include <optional>
#include <string>

// What players see of one another.
class PlayerData {
public:
    // Of the form in which this app writes its own.
    static constexpr int CurrentVersion = 3;

    // Where the data that others see have the name that the player has chosen.
    static constexpr const char* PLAYER_NAME = "playerName";

    PlayerData() = default;

    // Foul words in the names are masked.
    PlayerData(std::string playerId, int highestLevel, std::string creatureData, std::string_view displayName,
               int version);

    // From an answer of the server. What can't be read keeps its default. None for what is no record; in the second form,
    // whose records hold their id, also without one.
    static std::optional<PlayerData> FromObject(std::string_view id, const gs::data::Value& object);
    static std::optional<PlayerData> FromObject(const gs::data::Value& object);

    // What others shall see of the player here.
    static gs::data::Dictionary FromPlayerState();

    // Takes over what a later record of this player tells. The level never falls; icon and player name stay. Answers
    // whether anything has changed.
    bool Update(const PlayerData& newData);

    std::string PlayerId;
    int HighestLevel = 0;

    // The name at the game services, and the one that the player has chosen in the game.
    std::string DisplayName, PlayerName;

    // The address of a picture.
    std::string DisplayImage;

    // The id of the icon (PlayerIconConfig).
    int PlayerIcon = 0;

    // Of the form in which the player's device has written this. 0 is the oldest.
    int Version = 0;

    // The name of the animal that stands for the player.
    std::string CreatureData() const;

    // What to call a player who hasn't chosen a name, the same on all devices. Empty for everybody else.
    std::string SpareName() const;

private:
    std::string _creatureData = "Lion";
};
