/*
 * Turns clan enums into localized text and tells listeners when a clan's motto or badge changes.
 * The three GetLocalizedString functions share one lookup, TextOf, and differ only in their table
 * and log texts.
 */
#include "services/social/clan_models.h"
#include "core/log/log.h"
#include "core/text/localizer.h"
#include <span>

// In the order of their numbers.
static constexpr const char* permissionTerms[] = {"clan_join_public", "clan_join_protected"};
static constexpr const char* rankTerms[] = {"clan_rank_leader", "clan_rank_master", "clan_rank_admin",
                                            "clan_rank_member", "clan_rank_recruit"};
static constexpr const char* regionTerms[] = {
    "clan_region_international", "clan_region_north_america", "clan_region_south_america", "clan_region_europe",
    "clan_region_africa",        "clan_region_asia",          "clan_region_oceania"};

// The enum's number is the index into terms, so a new enumerator needs its term at the same place.
// A join permission of 2 is past the two entries of permissionTerms, and ends in the log.
static std::string TextOf(std::span<const char* const> terms, int number, const char* sender, const char* problem) {
    // The test for 0 must come before the cast, which would make a huge index of -1.
    if (number >= 0 && number < int(terms.size())) return Localizer::Key(terms[std::size_t(number)]);
    Log::Error(sender, problem);
    return Localizer::Key("");
}

std::string ClanJoinPermissionExtension::GetLocalizedString(ClanJoinPermission permission) {
    return TextOf(permissionTerms, int(permission), "ClanJoinPermissionExtension",
                  "Missing Clan Join Permission localization mapping!");
}
std::string ClanRankExtension::GetLocalizedString(ClanRank rank) {
    return TextOf(rankTerms, int(rank), "ClanRankExtension", "Missing Clan Rank localization mapping!");
}
std::string ClanRegionExtension::GetLocalizedString(ClanRegion region) {
    return TextOf(regionTerms, int(region), "ClanRegionExtension", "Missing Clan Region localization mapping!");
}

void ClanModel::ChangeMotto(std::string motto) {
    Motto = std::move(motto);
    // Raised after the assignment, since the event carries no data and listeners read the new
    // motto from the model.
    InfoChangedEvent.Invoke();
}
void ClanModel::ChangeBadge(std::string badge) {
    Badge = std::move(badge);
    InfoChangedEvent.Invoke();
}
