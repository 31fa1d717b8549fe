#pragma once
#include "core/events/event.h"
#include "engine/base/enum.h"
#include <cstdint>
#include <map>
#include <memory>
#include <optional>
#include <string>
#include <vector>

// Who can come into a clan: everybody, or those whom it accepts. The numbers travel. The server knows more of them, which
// are kept as they come.
ENGINE_ENUM(ClanJoinPermission, Public, Protected)

// The lower the number, the more a member may do.
ENGINE_ENUM(ClanRank, Leader, Master, Admin, Member, Recruit)

ENGINE_ENUM(ClanRegion, International, NorthAmerica, SouthAmerica, Europe, Africa, Asia, Oceania)

// What players read of them. A number without a name is an error in the log.
namespace ClanJoinPermissionExtension {
std::string GetLocalizedString(ClanJoinPermission permission);
}
namespace ClanRankExtension {
std::string GetLocalizedString(ClanRank rank);
}
namespace ClanRegionExtension {
std::string GetLocalizedString(ClanRegion region);
}

// A player as clans know him. Ids are those of the game services.
struct PlayerModel {
    PlayerModel() = default;
    explicit PlayerModel(std::string uniqueID) : UniqueID(std::move(uniqueID)) {}

    std::string UniqueID, Location, Language;

    // The highest level that the player has completed, as far as the server knows.
    int MaxLevel = 0;

    // The server tells none of these yet.
    std::vector<int> LevelScores, LevelStars, GiftsAvailable;
    int GiftRefreshTimeUTC = 0, LastPlayedTimeUTC = 0;
    bool NameChangeNeeded = false;

    OzmEvent<> InfoChangedEvent;
    void ChangePlayerInfo() { InfoChangedEvent.Invoke(); }
};

// A member, or somebody who has asked to become one. The latter has no clan and no rank, and so may do nothing.
struct ClanPlayerModel : PlayerModel {
    using PlayerModel::PlayerModel;
    ClanPlayerModel(std::string clanID, std::string uniqueID)
        : PlayerModel(std::move(uniqueID)), ClanID(std::move(clanID)) {}

    std::string ClanID;
    std::optional<ClanRank> Rank;
    int GiftsGiven = 0;

    // The server has told more than the id.
    bool Active = false;

    std::int64_t JoinedTime = 0;

    bool CanManageClan() const { return Rank == ClanRank::Leader || Rank == ClanRank::Master; }
    bool CanManageBans() const { return CanManageClan(); }
    bool CanManagePlayers() const { return CanManageClan() || Rank == ClanRank::Admin; }
};

// A clan as it was last told. Changes go through IClanService; what comes of them is a new model.
struct ClanModel {
    // Of a clan that isn't founded yet.
    static constexpr const char* TEMP_ID = "temp";

    ClanModel() = default;
    explicit ClanModel(std::string uniqueID, std::string clanName = {})
        : UniqueID(std::move(uniqueID)), ClanName(std::move(clanName)) {}

    // The id names the clan's chat, too.
    std::string UniqueID, ClanName;

    // The name of a picture in Textures/ClanBadges.
    std::string Badge;
    std::vector<std::string> BadgesUnlocked;

    std::string Motto, Language;
    ClanJoinPermission JoinPermissions = ClanJoinPermission::Public;
    ClanRegion Region = ClanRegion::International;

    // By their ids.
    using Players = std::map<std::string, std::shared_ptr<ClanPlayerModel>, std::less<>>;
    Players ClanPlayers, PendingPlayers;

    // Who can't come in, and since when.
    std::map<std::string, int, std::less<>> Blacklist;

    // Of the members' MaxLevel.
    float AverageLevel = 0;

    std::int64_t CreationTimeUTC = 0;

    OzmEvent<> InfoChangedEvent;
    void ChangeMotto(std::string motto);
    void ChangeBadge(std::string badge);

    // Screens show at once that something is under way. The players change once the server has told so.
    void BanPlayer(std::string_view /*playerId*/, int /*timestamp*/) { InfoChangedEvent.Invoke(); }
    void KickPlayer(std::string_view /*playerId*/) { InfoChangedEvent.Invoke(); }
    void PromotePlayer(std::string_view /*playerId*/) { InfoChangedEvent.Invoke(); }
};

// Why something can't be done with a clan.
ENGINE_ENUM(ClanError, InvalidState, NotAuthorized, NotFound, NotConnected, PlayerNotFound, Profanity)

// Answers to requests. Without an error it has worked.
struct ClanSearchResult {
    ClanSearchResult(std::vector<std::shared_ptr<ClanModel>> clans) : clans(std::move(clans)) {}
    ClanSearchResult(ClanError error) : error(error) {}
    std::vector<std::shared_ptr<ClanModel>> clans;
    std::optional<ClanError> error;
};
struct ClanUpdateResult {
    ClanUpdateResult(std::shared_ptr<ClanModel> model) : model(std::move(model)) {}
    ClanUpdateResult(ClanError error) : error(error) {}
    std::shared_ptr<ClanModel> model;
    std::optional<ClanError> error;
};
struct ClanPlayerResult {
    std::optional<ClanError> error;
};
