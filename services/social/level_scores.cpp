/*
 * Reads a friend's score from a map, and writes such a record as text.
 */
#include "services/social/level_scores.h"
#include "core/util/read_field.h"
#include "gs/data/format.h"

std::optional<PlayerLevelInfo> PlayerLevelInfo::FromObject(const gs::data::Value& object) {
    auto fields = object.AsDictionary();
    if (!fields) return {};
    // Only the map itself is checked: one without "id" or "score" still gets this far.
    return PlayerLevelInfo(CGUtil::ReadField<std::string>(fields, "id"), CGUtil::ReadField<int>(fields, "score"));
}

std::string PlayerLevelInfo::ToString() const {
    return gs::data::Format("[PlayerLevelInfo: id={0}, score={1}]", FriendId, HighScore);
}
