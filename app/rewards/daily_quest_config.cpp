#include "app/rewards/daily_quest_config.h"
#include "engine/base/registry.h"
#include "gs/data/data.h"

using gs::data::Data;

void QuestCriteria::Describe(engine::Fields& fields) {
    fields("Quantity", Quantity);
    fields("Range", Range);
    fields("Moves", Moves);
    fields("BlockColor", BlockColor);
    fields("BlockType", BlockType);
    fields("BlockType2", BlockType2);
    fields("BoosterType", BoosterType);
    fields("Animal", Animal);
    fields("Food", Food);
    fields("Toy", Toy);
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
    fields("Name", Name);
    fields("Description", Description);
    fields("IconName", IconName);
    fields("Type", Type);
    fields("Frequency", Frequency);
    fields("Criteria", Criteria);
    fields("Rewards", Rewards);
}

void DailyQuestConfig::QuestSize::Describe(engine::Fields& fields) {
    fields("Level", Level);
    fields("NumQuests", NumQuests);
}
void DailyQuestConfig::Describe(engine::Fields& fields) {
    fields("Enabled", Enabled);
    fields("UnlockLevel", UnlockLevel);
    fields("QuestSizeConfig", QuestSizeConfig);
    fields("Quests", Quests);
}
