#pragma once
#include "core/engine.h"
#include "gs/data/value.h"

class ObjectMapRowElementBase;

// What is wrong with the quests.
struct ValidationResult {
    std::vector<std::string> Errors;
    bool IsValid() const { return Errors.empty(); }
};

// Tries out the formulas of quests in the game's own language. Without the game's quest manager none is valid.
namespace QuestValidationUtil {
bool IsExpressionValid(const std::string& expression);
ValidationResult ValidateQuests(const gs::data::Dictionary& quests);
}

// Rings a field as long as its text is no formula.
class ValidateExpressionField : public Component {
public:
    void Describe(Fields& fields) override;
    void OnEnabled() override;
    void OnDisabled() override;
    bool IsValid = true;

private:
    void OnChanged(const std::string& text);
    Ref<ObjectMapRowElementBase> _field;
    Ref<SceneObject> _outline;
};
