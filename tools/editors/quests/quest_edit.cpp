/*
 * Binds the fields of the quest editor to the data tree, so that the requirements, rewards and
 * unlock condition of a quest are edited in place. QuestEditPanel::Init keeps the record and
 * refills both lists: Fill walks one part of the quest, and AddRow makes a row for each record in
 * it. A new requirement or reward goes into the tree first and then takes the same AddRow, while
 * the deletion event of a row takes its record out again. The fields of a row write under their
 * keys in the row's own Context, which leaves the panel nothing to gather.
 */
#include "tools/editors/quests/quest_edit.h"
#include "app/config/animals/animal_config.h"
#include "core/constants/item_kinds.h"
#include "engine/render/text/label.h"
#include "engine/ui/text_field.h"
#include "gs/data/data.h"
#include "gs/data/json.h"

static const Register<QuestRequirementElement> requirement("QuestRequirementElement");
static const Register<QuestRewardElement> reward("QuestRewardElement");
static const Register<QuestEditPanel> panel("QuestEditPanel");

using gs::data::Data, gs::data::Dictionary, gs::data::JSON, gs::data::Value;

// ---------------------------------------------------------------------- New records

Dictionary DefaultQuestFactory::CreateDefaultQuest() {
    // The parts have the names under which the panel looks them up: completion, rewards and
    // unlock.eval.
    return JSON::LaxParse<Dictionary>("{completion:{requirement1:{target:1,eval:'first_launch',label:''}},"
                                      "rewards:{reward1:{type:'None',id:'',value:1}},unlock:{eval:'true'}}");
}
Dictionary DefaultQuestFactory::CreateDefaultRequirement() {
    return JSON::LaxParse<Dictionary>("{target:1,eval:'',label:''}");
}
Dictionary DefaultQuestFactory::CreateDefaultReward() {
    return JSON::LaxParse<Dictionary>("{type:'None',id:'',value:1}");
}

// ---------------------------------------------------------------------- Rows

void QuestRequirementElement::Describe(Fields& fields) {
    ObjectMapElementBase::Describe(fields);
    fields("IdText", _id);
    fields("Evaluation", _evaluation);
    fields("Target", _target);
    fields("LabelField", _labelField);
}
void QuestRequirementElement::initInternal() {
    // A field that the template leaves out is skipped, so a template may show only some of the
    // values.
    if (_id) _id->SetText(Id);
    if (_evaluation) _evaluation->Init("Condition", EVAL_KEY, Context, BackingDataType::String);
    if (_target) _target->Init("Target Value", TARGET_KEY, Context, BackingDataType::Int);
    if (_labelField) _labelField->Init("Text Label", LABEL_KEY, Context, BackingDataType::String);
}

void QuestRewardElement::Describe(Fields& fields) {
    ObjectMapElementBase::Describe(fields);
    fields("IdText", _id);
    fields("Type", _type);
    fields("BoosterType", _boosterType);
    fields("AnimalType", _animalType);
    fields("UnlockId", _unlockId);
    fields("Value", _value);
}

static std::vector<std::string> BoosterNames() {
    std::vector<std::string> names;
    // Counts up from zero until a value has no name, so the enum values must follow each other
    // without a gap: whatever came after one would be left out. NONE is skipped by its value,
    // wherever it stands.
    for (int i = 0; !engine::NameOf(BoosterType(i)).empty(); i++)
        if (BoosterType(i) != BoosterType::NONE) names.emplace_back(engine::NameOf(BoosterType(i)));
    return names;
}
static std::vector<std::string> AnimalNames() {
    auto config = AnimalConfig::instance();
    return config ? config->GetNames() : std::vector<std::string>();
}

// What a reward can be. The names are those that RedeemableItem::Create reads.
static std::vector<std::string> RewardTypes() {
    std::vector<std::string> types{"None", "Coins", "Leaves"};
    for (auto& names : {BoosterNames(), AnimalNames()}) types.insert(types.end(), names.begin(), names.end());
    return types;
}

// A list shows its first entry for whatever it doesn't know.
static std::vector<std::string> OrNone(std::vector<std::string> names) {
    // Puts the none entry first. An id that is no booster, such as the name of an animal, then
    // shows as none in the booster list instead of as the first booster.
    names.insert(names.begin(), std::string(engine::NameOf(BoosterType::NONE)));
    return names;
}

void QuestRewardElement::initInternal() {
    if (_id) _id->SetText(Id);
    if (_type) _type->Init("Type", TYPE_KEY, Context, BackingDataType::String, RewardTypes());
    if (_unlockId) _unlockId->Init("Unlock", UNLOCK_ID_KEY, Context, BackingDataType::String);
    if (_boosterType)
        _boosterType->Init("Booster Type", UNLOCK_ID_KEY, Context, BackingDataType::String, OrNone(BoosterNames()));
    if (_animalType)
        _animalType->Init("Animal Type", UNLOCK_ID_KEY, Context, BackingDataType::String, OrNone(AnimalNames()));
    if (_value) _value->Init("Amount", VALUE_KEY, Context, BackingDataType::Int);
    for (auto& field : {_boosterType, _animalType})
        if (field) field->ChangedEvent.Register(this, &QuestRewardElement::ShowThing);
    if (_unlockId) _unlockId->ChangedEvent.Register(this, &QuestRewardElement::ShowThing);
}

void QuestRewardElement::ShowThing(const std::string&) {
    // After one of the three fields has written the id, all of them show it anew. Picking an
    // animal puts its name in the unlock field and sends the booster list back to its none entry.
    // The type has a key of its own and needs no refresh.
    if (_unlockId) _unlockId->ShowStored();
    if (_boosterType) _boosterType->ShowStored();
    if (_animalType) _animalType->ShowStored();
}

// ---------------------------------------------------------------------- The panel

void QuestEditPanel::Describe(Fields& fields) {
    fields("Root", _root);
    fields("Id", _id);
    fields("Completions", _completions);
    fields("Rewards", _rewards);
    fields("Unlock", _unlock);
    fields("CreateNewRequirement", &QuestEditPanel::CreateNewRequirement);
    fields("CreateNewReward", &QuestEditPanel::CreateNewReward);
}

void QuestEditPanel::Clear() {
    // An empty record takes the place of the old one, so the rows go and the fields no longer
    // write into the quest shown before. Hiding must come second, since Init switches the root on.
    Init("", Dictionary::New());
    if (_root) _root->SetActive(false);
}

void QuestEditPanel::Init(const std::string& id, const Dictionary& context) {
    if (_root) _root->SetActive(true);
    Id = id;
    Context = context;
    if (_id) _id->SetSilently(id);
    if (_unlock) _unlock->Init("Unlock Condition", UNLOCK_KEY, context, BackingDataType::String);
    if (!_completions || !_rewards) return;
    Fill(_completions, REQUIREMENTS_KEY);
    Fill(_rewards, REWARDS_KEY);
}

void QuestEditPanel::Fill(const List& list, const char* key) {
    // Clears before the lookup, so a quest without this part shows an empty list and not the rows
    // of the previous quest.
    list->Clear();
    auto records = Context ? Data::Opt<Value>(Context, key).AsDictionary() : nullptr;
    if (!records) return;
    for (auto [id, record] : records) AddRow(list, key, std::string(id), record.AsDictionary());
}

void QuestEditPanel::AddRow(const List& list, const char* key, const std::string& id, const Dictionary& record) {
    auto row = list->Add(id, record);
    if (!row) return;
    // By then the list may have destroyed the row.
    row->DeletedEvent.Register(this, [this, key, id](const Ref<ObjectMapElementBase>&) {
        // The records are looked up when the row is deleted, by the id copied into the handler.
        // The key can be kept as a pointer, because it is one of the class constants.
        if (auto records = Data::Opt<Value>(Context, key).AsDictionary()) records.Remove(id);
    });
}

void QuestEditPanel::Create(const List& list, const char* key, const char* base, const Dictionary& record) {
    if (!Context || !list) return;
    auto id = list->CreateUniqueId(base);
    // The path joins part and id, as in "completion." and the new id. The row then gets the same
    // record that was stored, since its fields write straight into what they are given.
    Data::Set(Context, std::string(key) + "." + id, record);
    AddRow(list, key, id, record);
}
void QuestEditPanel::CreateNewRequirement() {
    Create(_completions, REQUIREMENTS_KEY, "requirement", DefaultQuestFactory::CreateDefaultRequirement());
}
void QuestEditPanel::CreateNewReward() {
    Create(_rewards, REWARDS_KEY, "reward", DefaultQuestFactory::CreateDefaultReward());
}
