#pragma once
#include "gs/data/data.h"

// The names in quests and their records that several parts of the engine read.

namespace gs::quest {

inline constexpr const char* QUESTS_KEY = "quests";
inline constexpr const char* VARIABLES_KEY = "vars";
inline constexpr const char* X_PROMO_VARIABLES_KEY = "xPromoVars";
inline constexpr const char* X_PROMO_GAME_ID_KEY = "xPromoGameId";
inline constexpr const char* RECURRENCE_KEY = "recurrence";
inline constexpr const char* RECURRENCE_START_KEY = "recurrenceStart";
inline constexpr const char* RECURRENCE_COUNT_KEY = "recurrenceCount";
inline constexpr const char* COMPLETION_REQUIREMENTS_KEY = "completion";
inline constexpr const char* REWARDS_VERSION_KEY = "rewardsVersion";

// Where the quests lie in the remote configuration, and what lies around them.
inline constexpr const char* DELTA_CONFIG_PATH = "__gs.quests";
inline constexpr const char* FULL_SYNC_CONFIG_PATH = "__gs";

// The keys of a tree that may change while its entries are looked after.
inline std::vector<std::string> KeysOf(const data::Dictionary& tree) {
    std::vector<std::string> keys;
    if (tree)
        for (auto entry : tree) keys.emplace_back(entry.key);
    return keys;
}

inline std::vector<std::string> SubquestsOf(const data::Dictionary& definition) {
    std::vector<std::string> ids;
    auto listed = definition ? data::Data::Opt<data::List>(definition, "subquests") : nullptr;
    if (listed)
        for (const data::Value& id : listed) ids.emplace_back(id.Text());
    return ids;
}

// The variables in a quest's record. They are made if there are none.
inline data::Dictionary VariablesOf(const data::Dictionary& record) {
    return data::Data::GetOSD<data::Dictionary>(record, VARIABLES_KEY, data::Dictionary::New());
}
}
