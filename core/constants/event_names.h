/*
 * Gives live events one shared spelling each, as plain strings with spaces between the words.
 */
#pragma once

// Live events by name.

namespace GameConst {
constexpr auto END_OF_CONTENT_EVENT_SCORE = "Score";
constexpr auto SOCIAL_EVENT_NAME = "Social Event";
constexpr auto PROGRESSION_EVENT_NAME = "Progression Event";
constexpr auto CONTENT_EVENT_NAME = "Content Event";
constexpr auto COLLECTION_EVENT_NAME = "Collection Event";
constexpr auto TEAM_COLLECTION_EVENT_NAME = "Team Collection Event";
constexpr auto STREAK_EVENT_NAME = "Streak Event";
// Written without spaces, unlike the names that end in Event above.
constexpr auto COLLECTION_EVENT_UPSELL_ITEM = "CollectionEventUpsellItem";
}
