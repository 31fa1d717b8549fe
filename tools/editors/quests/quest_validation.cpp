/*
 * Tries out the formulas of quests and tells which of them fail. ValidateQuests collects a line
 * for each failing formula, and a result without errors counts as valid. ValidateExpressionField
 * puts the same test, IsExpressionValid, on a text field whenever its text changes. Both depend on
 * the client having a DefaultQuestManager, without which each formula counts as invalid.
 */
#include "tools/editors/quests/quest_validation.h"
#include "core/log/log.h"
#include "gs/core/system/default_time_service.h"
#include "gs/data/data.h"
#include "gs/expr/engine.h"
#include "gs/expr/engine_parser.h"
#include "gs/quest/default_quest_manager.h"
#include "services/qubo_client.h"
#include "services/service_manager.h"
#include "tools/editors/quests/quest_edit.h"

static const Register<ValidateExpressionField> registered("ValidateExpressionField");

using gs::data::Data, gs::data::Dictionary, gs::data::Format, gs::data::Value;

bool QuestValidationUtil::IsExpressionValid(const std::string& expression) {
    auto* manager = ServiceManager::QuboClient().QuestManager();
    // The cast also gives null for a missing manager, so both cases end here.
    if (!dynamic_cast<gs::quest::DefaultQuestManager*>(manager)) return false;
    try {
        gs::system::DefaultTimeService clock;
        gs::expr::Engine engine(clock);
        engine.load(gs::expr::EngineParser().parse(expression));
        // Parsing alone isn't enough, for some mistakes may show only when a formula runs. Both
        // dictionaries are empty and the result is dropped: what counts is that nothing throws.
        engine.evaluate(Dictionary::New(), Dictionary::New(), false);
        return true;
    } catch (const std::exception& error) {
        Log::Debug("QuestPanel", std::string("Requirements parse failed: ") + error.what());
        return false;
    }
}

ValidationResult QuestValidationUtil::ValidateQuests(const Dictionary& quests) {
    ValidationResult result;
    if (!quests) return result;
    // What is missing, or no text at all, reads as an empty formula.
    auto isValid = [](const Value& record, const char* key) {
        auto text = record.IsDictionary() ? Data::Opt<Value>(record, key) : Value();
        return IsExpressionValid(gs::data::TryConvert<std::string>(text).value_or(""));
    };
    for (auto [id, quest] : quests) {
        // The unlock formula is tested even if its record is missing, while a quest without
        // requirements passes that part untested.
        if (!isValid(quest, QuestEditPanel::UNLOCK_KEY))
            result.Errors.push_back(Format("Unlock condition for quest '{0}'", id));
        auto requirements =
            quest.IsDictionary() ? Data::Opt<Value>(quest, QuestEditPanel::REQUIREMENTS_KEY).AsDictionary() : nullptr;
        if (!requirements) continue;
        for (auto [name, requirement] : requirements)
            if (!isValid(requirement, QuestRequirementElement::EVAL_KEY))
                result.Errors.push_back(Format("Requirement condition '{0}' for quest '{1}'", name, id));
    }
    return result;
}

void ValidateExpressionField::Describe(Fields& fields) {
    fields("Field", _field);
    fields("Outline", _outline);
}
void ValidateExpressionField::OnEnabled() {
    if (_field) _field->ChangedEvent.Register(this, &ValidateExpressionField::OnChanged);
}
void ValidateExpressionField::OnDisabled() {
    if (_field) _field->ChangedEvent.UnRegister(this, &ValidateExpressionField::OnChanged);
}
void ValidateExpressionField::OnChanged(const std::string& text) {
    // Without an outline the text isn't tested either, and IsValid keeps its value.
    if (!_outline) return;
    IsValid = QuestValidationUtil::IsExpressionValid(text);
    _outline->SetActive(!IsValid);
}
