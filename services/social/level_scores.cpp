#include "services/social/level_scores.h"
#include "gs/data/data.h"
#include "gs/data/format.h"

std::optional<PlayerLevelInfo> PlayerLevelInfo::FromObject(const gs::data::Value& object) {
    auto fields = object.AsDictionary();
    if (!fields) return {};
    const gs::data::Value* id = fields.Find("id");
    return PlayerLevelInfo(id ? gs::data::TryConvert<std::string>(*id).value_or("") : "",
                           gs::data::Data::Opt<int>(fields, "score"));
}

std::string PlayerLevelInfo::ToString() const {
    return gs::data::Format("[PlayerLevelInfo: id={0}, score={1}]", FriendId, HighScore);
}
