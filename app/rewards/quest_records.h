#pragma once
#include "core/util/json.h"
#include <string>

// The quests in content/Configs/QuestConfig.json, field by field, for those who edit them. The SDK reads the same text
// as a tree (gs/quest/quest_engine.h).

struct QuestUnlock {
    // The formula that unlocks the quest.
    std::string eval;
    void Describe(engine::Fields& fields);
};

struct QuestRequirement {
    // The formula that must reach the target.
    std::string eval;
    int target = 0;

    // How the progress is written. {0} is the number.
    std::string label;

    void Describe(engine::Fields& fields);
};

struct QuestReward {
    // As RedeemableItem::Create reads it.
    std::string type;
    int value = 0;
    std::string id;
    void Describe(engine::Fields& fields);
};

struct Quest {
    QuestUnlock unlock;
    JsonBackedSerializableDictionary<QuestRequirement> completion;
    JsonBackedSerializableDictionary<QuestReward> rewards;

    // A quest with an icon is a feat: a step of a chain. The name is a term, the target an animal.
    std::string icon, name, chain, target;
    int order = 0;

    void Describe(engine::Fields& fields);
};
