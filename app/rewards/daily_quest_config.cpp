/*
 * Lists the fields that the configuration fills in for daily quests, and turns what was drawn for
 * a player into a small dictionary and back.
 */
#include "app/rewards/daily_quest_config.h"
#include "engine/base/registry.h"
#include "gs/data/convert.h"
#include "gs/data/data.h"

using gs::data::Data;

void QuestCriteria::Describe(engine::Fields& fields) {
    ENGINE_FIELDS(Quantity, Range, Moves, BlockColor, BlockType, BlockType2, BoosterType, Animal, Food, Toy);
}

// Moves and animal are left out when unset, which FromObject reads back as 0 and empty. Five
// events with nothing else become {"q": 5}.
gs::data::Dictionary QuestCriteria::ToObject() const {
    auto stored = Data::Obj("q", Quantity);
    if (Moves > 0) stored.Set("m", Moves);
    if (!Animal.empty()) stored.Set("a", Animal);
    return stored;
}
// All three fields are overwritten, even by what is missing: {"q": 3} over a configured Moves of
// 10 leaves 0. Without a readable "q" one event completes the quest.
void QuestCriteria::FromObject(const gs::data::Dictionary& stored) {
    auto number = [&](const char* key) { return gs::data::TryConvert<int>(Data::Opt<gs::data::Value>(stored, key)); };
    Quantity = number("q").value_or(1);
    Moves = number("m").value_or(0);
    Animal = gs::data::TryConvert<std::string>(Data::Opt<gs::data::Value>(stored, "a")).value_or("");
}

void DailyQuest::Describe(engine::Fields& fields) {
    ENGINE_FIELDS(Name, Description, IconName, Type, Frequency, Criteria, Rewards);
}

void DailyQuestConfig::QuestSize::Describe(engine::Fields& fields) { ENGINE_FIELDS(Level, NumQuests); }
void DailyQuestConfig::Describe(engine::Fields& fields) {
    ENGINE_FIELDS(Enabled, UnlockLevel, QuestSizeConfig, Quests);
}
