#include "tools/editors/panels/goals_panel.h"
#include "board/model/game_resource_manager.h"
#include "core/log/assert.h"
#include "engine/render/text/label.h"
#include "engine/ui/controls.h"
#include "tools/editors/level/editor_util.h"
#include "tools/editors/level/level_editing.h"
#include "tools/editors/panels/block_selector.h"
#include "tools/editors/panels/goal_edits.h"

static const Register<SetGoalsPanel> registered("SetGoalsPanel");

void SetGoalsPanel::Describe(Fields& fields) {
    fields("EntryTemplate", EntryTemplate);
    fields("HelperGoal", HelperGoal);
    fields("AddButton", AddButton);
    fields("GoalsText", GoalsText);
    fields("WeightText", WeightText);
    fields("OnAddGoal", &SetGoalsPanel::OnAddGoal);
    fields("OnSelectHelperGoal", &SetGoalsPanel::OnSelectHelperGoal);
}

void SetGoalsPanel::OnCreated() {
    Assert::That(EntryTemplate != nullptr, "SetGoalsPanel: EntryTemplate reference not set");
    Assert::That(bool(GoalsText), "SetGoalsPanel: GoalsText reference not set");
    Assert::That(bool(WeightText), "SetGoalsPanel: WeightText reference not set");
}
void SetGoalsPanel::OnStart() { Editing->Changed.Register(this, &SetGoalsPanel::OnLevelChanged); }
void SetGoalsPanel::OnDestroyed() { Editing->Changed.UnRegister(this, &SetGoalsPanel::OnLevelChanged); }

// ---------------------------------------------------------------------- The rows

static bool AreSame(const std::vector<Goal>& a, const std::vector<Goal>& b) {
    return std::ranges::equal(a, b, [](auto& x, auto& y) { return x.Equals(y); });
}

// Something was placed that has to be asked for, or counted.
void SetGoalsPanel::OnLevelChanged() {
    if (!AreSame(_shown, Editing->LevelDef->Goals)) InitWithData();
}

Ref<BlockValueEntry> SetGoalsPanel::AddRow() {
    auto made = engine::Instantiate(EntryTemplate, &Object());
    auto row = made ? made->Find<BlockValueEntry>() : nullptr;
    if (!row) return row;
    row->SetContentType(engine::TextInput::WholeNumber);
    row->Removed.Register(this, &SetGoalsPanel::OnRemoveGoalEntry);
    row->Choosing.Register(this, &SetGoalsPanel::OnSelectTypeForGoal);
    row->ValueEdited.Register(this, &SetGoalsPanel::OnGoalEdited);
    GoalObjects.push_back(row);
    return row;
}

void SetGoalsPanel::Arrange() {
    constexpr float first = -46, step = 37;
    for (std::size_t i = 0; i < GoalObjects.size(); i++)
        if (auto rect = GoalObjects[i]->Object().Find<engine::UIRect>())
            rect->SetPosition({0, first - step * float(i)});
    if (AddButton) AddButton->SetInteractable(GoalObjects.size() < Goal::MAX_GOALS);
    // The panels below follow.
    if (auto rect = Object().Find<engine::UIRect>())
        rect->SetSize({rect->Size().x, 73 + step * float(GoalObjects.size())});
}

void SetGoalsPanel::RemoveAllGoalEntries() {
    for (auto& row : GoalObjects)
        if (row) engine::Destroy(&row->Object());
    GoalObjects.clear();
}

void SetGoalsPanel::InitWithData() {
    _shown = Editing->LevelDef->Goals;
    while (GoalObjects.size() > _shown.size()) {
        engine::Destroy(&GoalObjects.back()->Object());
        GoalObjects.pop_back();
    }
    for (std::size_t i = 0; i < _shown.size(); i++) {
        auto row = i < GoalObjects.size() ? GoalObjects[i] : AddRow();
        if (!row) return;
        auto name = GoalEdits::NameOf(_shown[i]);
        row->SetMyBlock(NewBlock(name));
        if (row->PieceName() != name) row->ShowPiece(name);
        row->SetInputText(std::to_string(_shown[i].Value));
    }
    Arrange();
}

// ---------------------------------------------------------------------- What somebody edits

void SetGoalsPanel::OnSave() {
    auto& goals = Editing->LevelDef->Goals;
    for (std::size_t i = 0; i < std::min(goals.size(), GoalObjects.size()); i++) {
        auto& row = GoalObjects[i];
        if (i < _shown.size() && row->InputText() == std::to_string(_shown[i].Value)) continue;
        auto count = row->InputText().empty() ? std::optional(1) : EditorFields::Number(row->MyValue);
        if (count) goals[i].Value = *count;
    }
}

void SetGoalsPanel::Write() {
    OnSave();
    if (AreSame(_shown, Editing->LevelDef->Goals)) return;
    _shown = Editing->LevelDef->Goals;
    Editing->Record();
}

void SetGoalsPanel::OnAddGoal() {
    auto& goals = Editing->LevelDef->Goals;
    if (goals.size() >= Goal::MAX_GOALS) return Log::Error(this, "You can't have more than 4 goals");
    goals.push_back(GoalEdits::GetGoalFromTypeStr("red", 10));
    Editing->Record();
}

void SetGoalsPanel::OnRemoveGoalEntry(const Ref<BlockValueEntry>& row) {
    auto found = std::ranges::find(GoalObjects, row);
    auto& goals = Editing->LevelDef->Goals;
    auto place = found - GoalObjects.begin();
    if (found == GoalObjects.end() || place >= std::ssize(goals)) return;
    goals.erase(goals.begin() + place);
    engine::Destroy(&row->Object());
    GoalObjects.erase(found);
    Editing->Record();
}

void SetGoalsPanel::OnSelectTypeForGoal(const Ref<BlockValueEntry>& row) {
    auto selector = BlockSelector::Find();
    auto found = std::ranges::find(GoalObjects, row);
    if (!selector || found == GoalObjects.end()) return;
    auto place = std::size_t(found - GoalObjects.begin());
    Editing->MyState = LevelEditing::State::GOAL_SELECT;
    selector->Ask("goal " + std::to_string(place + 1), Editing->EditorTemplate.GoalTypes, BlockSelectType::GOAL, this,
                  [this, place](const BlockPtr& block, const std::string& name) {
                      auto type = block ? block->ToString() : name;
                      auto& goals = Editing->LevelDef->Goals;
                      if (type.empty() || place >= goals.size()) return;
                      Editing->MyState = LevelEditing::State::EDITING;
                      int onBoard = GoalEdits::CountOnBoard(*Editing->LevelDef, type);
                      Log::Info(this, "{0} {1} on board", onBoard, type);
                      bool isCounted = GoalEdits::IsAutoUpdateGoalType(type);
                      goals[place] = GoalEdits::GetGoalFromTypeStr(type, isCounted ? onBoard : goals[place].Value);
                      Editing->Record();
                  });
}

void SetGoalsPanel::OnSelectHelperGoal() {
    auto selector = BlockSelector::Find();
    if (!selector || !HelperGoal) return;
    selector->Ask("the helper", Editing->EditorTemplate.GoalTypes, selector->CurrentSelectionType, this,
                  [this](const BlockPtr& block, const std::string& name) {
                      auto& button = HelperGoal->Object();
                      button.SetName(block ? block->ToString() : name);
                      LevelEditorUtil::ShowPiece(&button, button.Name());
                  });
}
