#pragma once
#include "tools/editors/quests/object_map_fields.h"
#include "tools/editors/quests/object_map_list.h"

// What new parts of the quests begin as. Each call makes a record of its own.
namespace DefaultQuestFactory {
gs::data::Dictionary CreateDefaultQuest();
gs::data::Dictionary CreateDefaultRequirement();
gs::data::Dictionary CreateDefaultReward();
}

// One thing that a quest asks for: a formula, and the number that it must reach.
class QuestRequirementElement : public ObjectMapElementBase {
public:
    static constexpr auto EVAL_KEY = "eval", TARGET_KEY = "target", LABEL_KEY = "label";
    void Describe(Fields& fields) override;
    void initInternal() override;

private:
    Ref<engine::Label> _id;
    Ref<ObjectMapInputField> _evaluation, _target, _labelField;
};

// One reward of a quest. The game pays by type and value alone.
class QuestRewardElement : public ObjectMapElementBase {
public:
    static constexpr auto TYPE_KEY = "type", UNLOCK_ID_KEY = "id", VALUE_KEY = "value";
    void Describe(Fields& fields) override;
    void initInternal() override;

private:
    void ShowThing(const std::string&);
    Ref<engine::Label> _id;

    // The last two and the unlock write the same value.
    Ref<ObjectMapDropdown> _type, _boosterType, _animalType;
    Ref<ObjectMapInputField> _unlockId, _value;
};

// Shows one quest: what unlocks it, what it asks for and what it gives. Edits go straight into its record.
class QuestEditPanel : public Component {
public:
    static constexpr auto REQUIREMENTS_KEY = "completion", REWARDS_KEY = "rewards", UNLOCK_KEY = "unlock.eval";
    void Describe(Fields& fields) override;
    void OnCreated() override { Clear(); }
    void Init(const std::string& id, const gs::data::Dictionary& context);
    void Clear();
    void CreateNewRequirement();
    void CreateNewReward();

    std::string Id;
    gs::data::Dictionary Context;

private:
    using List = Ref<ObjectMapList>;
    void Fill(const List& list, const char* key);
    void AddRow(const List& list, const char* key, const std::string& id, const gs::data::Dictionary& record);
    void Create(const List& list, const char* key, const char* base, const gs::data::Dictionary& record);
    Ref<SceneObject> _root;
    Ref<engine::TextField> _id;
    List _completions, _rewards;
    Ref<ObjectMapInputField> _unlock;
};
