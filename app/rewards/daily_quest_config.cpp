#include "app/rewards/daily_quest_config.h"
#include "engine/base/registry.h"
#include "gs/data/data.h"

using gs::data::Data;

void QuestCriteria::Describe(engine::Fields& fields) {
    ENGINE_FIELDS(Quantity, Range, Moves, BlockColor, BlockType, BlockType2, BoosterType, Animal, Food, Toy);
}

gs::data::Dictionary QuestCriteria::ToObject() const {
    auto stored = Data::Obj("q", Quantity);
    if (Moves > 0) stored.Set("m", Moves);
    if (!Animal.empty()) stored.Set("a", Animal);
    return stored;
}
void QuestCriteria::FromObject(const gs::data::Dictionary& stored) {
    Quantity = Data::Opt<int>(stored, "q", 1);
    Moves = Data::Opt<int>(stored, "m");
    Animal = Data::Opt<std::string>(stored, "a");
}

void DailyQuest::Describe(engine::Fields& fields) {
    ENGINE_FIELDS(Name, Description, IconName, Type, Frequency, Criteria, Rewards);
}

void DailyQuestConfig::QuestSize::Describe(engine::Fields& fields) { ENGINE_FIELDS(Level, NumQuests); }
void DailyQuestConfig::Describe(engine::Fields& fields) {
    ENGINE_FIELDS(Enabled, UnlockLevel, QuestSizeConfig, Quests);
}
