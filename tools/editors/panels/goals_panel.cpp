/*
 * Shows a list of goals as rows and takes what is typed or chosen there back into it. Goals() says
 * which list that is, the level's or an area's, and null means there is nothing to edit. Row i
 * stands for goal i throughout, so both lists must keep the same order. _shown is a copy of what
 * the rows display: TakeEdits compares with it to see whether somebody edited, and OnLevelChanged
 * to see whether the rows are out of date.
 */
#include "tools/editors/panels/goals_panel.h"
#include "board/model/game_resource_manager.h"
#include "board/rules/areas/goals.h"
#include "board/rules/board_model.h"
#include "core/log/assert.h"
#include "engine/render/text/label.h"
#include "engine/ui/controls.h"
#include "tools/editors/level/editor_util.h"
#include "tools/editors/level/level_editing.h"
#include "tools/editors/panels/block_selector.h"
#include "tools/editors/panels/goal_edits.h"
#include "tools/editors/panels/reward_panel.h"

static const Register<SetGoalsPanel> registered("SetGoalsPanel");
static const Register<FocalGoalsPanel> ofArea("FocalGoalsPanel");

void SetGoalsPanel::Describe(Fields& fields) {
    ENGINE_FIELDS(EntryTemplate, HelperGoal, AddButton, GoalsText, WeightText, Rewards);
    fields("OnAddGoal", &SetGoalsPanel::OnAddGoal);
    fields("OnSelectHelperGoal", &SetGoalsPanel::OnSelectHelperGoal);
}

void SetGoalsPanel::OnCreated() {
    Assert::That(EntryTemplate != nullptr, "SetGoalsPanel: EntryTemplate reference not set");
    Assert::That(bool(GoalsText), "SetGoalsPanel: GoalsText reference not set");
    Assert::That(bool(WeightText), "SetGoalsPanel: WeightText reference not set");
}
// The signal holds on to this panel, so OnDestroyed has to take the registration back.
void SetGoalsPanel::OnStart() { Editing->Changed.Register(this, &SetGoalsPanel::OnLevelChanged); }
void SetGoalsPanel::OnDestroyed() { Editing->Changed.UnRegister(this, &SetGoalsPanel::OnLevelChanged); }

// ---------------------------------------------------------------------- The rows

static bool AreSame(const std::vector<Goal>& a, const std::vector<Goal>& b) {
    return std::ranges::equal(a, b, [](auto& x, auto& y) { return x.Equals(y); });
}

std::vector<Goal>* SetGoalsPanel::Goals() const { return &Editing->LevelDef->Goals; }

// Something was placed that has to be asked for, or counted.
void SetGoalsPanel::OnLevelChanged() {
    // Rows are rebuilt just when the goals differ from those shown, which leaves a field alone
    // while other parts of the level change. The estimate is renewed in either case, as it also
    // depends on the board.
    auto* goals = Goals();
    if (goals && !AreSame(_shown, *goals)) InitWithData();
    if (Rewards) Rewards->SetTierFromEditorGoals(GoalObjects, Editing->Board());
}

void SetGoalsPanel::Prepare(const Ref<BlockValueEntry>& row) {
    row->SetContentType(engine::TextInput::WholeNumber);
    row->Removed.Register(this, &SetGoalsPanel::OnRemoveGoalEntry);
    row->Choosing.Register(this, &SetGoalsPanel::OnSelectTypeForGoal);
    row->ValueEdited.Register(this, &SetGoalsPanel::OnGoalEdited);
}

// Three rows stand at -46, -83 and -120, and the panel becomes 73 + 3 * 37 = 184 high.
void SetGoalsPanel::Arrange() {
    constexpr float first = -46, step = 37;
    for (std::size_t i = 0; i < GoalObjects.size(); i++)
        if (auto rect = GoalObjects[i]->Object().Find<engine::UIRect>())
            rect->SetPosition({0, first - step * float(i)});
    if (AddButton) AddButton->SetInteractable(Goals() && GoalObjects.size() < Goal::MAX_GOALS);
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
    auto* goals = Goals();
    // Copied before the rows are filled, so that later comparisons start from exactly what they
    // display.
    _shown = goals ? *goals : std::vector<Goal>();
    ResizeRows(GoalObjects, _shown.size(), EntryTemplate, &Object(), [this](auto& row) { Prepare(row); });
    for (std::size_t i = 0; i < std::min(_shown.size(), GoalObjects.size()); i++) {
        auto& row = GoalObjects[i];
        auto name = GoalEdits::NameOf(_shown[i]);
        row->SetMyBlock(NewBlock(name));
        // Some goals have a name from which no block comes, or one that reads differently. Those
        // are shown by the name itself.
        if (row->PieceName() != name) row->ShowPiece(name);
        row->SetInputText(std::to_string(_shown[i].Value));
    }
    Arrange();
    if (Rewards) Rewards->SetTierFromEditorGoals(GoalObjects, Editing->Board());
}

// ---------------------------------------------------------------------- What somebody edits

void SetGoalsPanel::OnSave() {
    if (!Goals()) return;
    auto& goals = *Goals();
    for (std::size_t i = 0; i < std::min(goals.size(), GoalObjects.size()); i++) {
        auto& row = GoalObjects[i];
        // An untouched row must not write. If it shows 10 and the level has meanwhile counted 12,
        // the goal stays at 12.
        if (i < _shown.size() && row->InputText() == std::to_string(_shown[i].Value)) continue;
        // An emptied field means 1. Text that can't be read gives no count, and the goal keeps its
        // number.
        auto count = row->InputText().empty() ? std::optional(1) : EditorFields::Number(row->MyValue);
        if (count) goals[i].Value = *count;
    }
}

// OnSave writes first, and the comparison then tells whether that changed anything, so leaving a
// field as it was records no step. _shown is renewed before Record, so that a Changed that follows
// finds no difference and leaves the rows standing.
void SetGoalsPanel::TakeEdits() {
    OnSave();
    if (!Goals() || AreSame(_shown, *Goals())) return;
    _shown = *Goals();
    Editing->Record();
}

// Makes no row itself. The new goal is missing from _shown, so OnLevelChanged rebuilds the rows
// when the change is announced.
void SetGoalsPanel::OnAddGoal() {
    if (!Goals()) return;
    auto& goals = *Goals();
    if (goals.size() >= Goal::MAX_GOALS) return Log::Error(this, "You can't have more than 4 goals");
    goals.push_back(GoalEdits::GetGoalFromTypeStr("red", 10));
    Editing->Record();
}

void SetGoalsPanel::OnRemoveGoalEntry(const Ref<BlockValueEntry>& row) {
    auto found = std::ranges::find(GoalObjects, row);
    auto place = found - GoalObjects.begin();
    if (found == GoalObjects.end() || !Goals() || place >= std::ssize(*Goals())) return;
    // A goal that waits for its piece is known by its place.
    BlockSelector::DropAnyRequest();
    // Goal and row go together, or the rows below would edit their neighbours' goals. _shown still
    // has the removed goal, which makes the next OnLevelChanged lay out the rest anew.
    auto& goals = *Goals();
    goals.erase(goals.begin() + place);
    engine::Destroy(&row->Object());
    GoalObjects.erase(found);
    Editing->Record();
}

void SetGoalsPanel::OnSelectTypeForGoal(const Ref<BlockValueEntry>& row) {
    auto selector = BlockSelector::Find();
    auto found = std::ranges::find(GoalObjects, row);
    if (!selector || found == GoalObjects.end()) return;
    // The answer comes later, when this row may have been replaced. So the callback keeps the
    // place, not the row, and checks it again against the length of the list.
    auto place = std::size_t(found - GoalObjects.begin());
    Editing->MyState = LevelEditing::State::GOAL_SELECT;
    selector->Ask("goal " + std::to_string(place + 1), Editing->EditorTemplate.GoalTypes, BlockSelectType::GOAL, this,
                  [this, place](const BlockPtr& block, const std::string& name) {
                      // Pieces without a block are known by their name alone.
                      auto type = block ? block->ToString() : name;
                      if (type.empty() || !Goals() || place >= Goals()->size()) return;
                      Editing->MyState = LevelEditing::State::EDITING;
                      Choose((*Goals())[place], type);
                      Editing->Record();
                  });
}

// Turning a goal of 10 red into "waffle_1" with six on the board makes it ask for 6, while turning
// it into "blue" keeps the 10.
void SetGoalsPanel::Choose(Goal& goal, const std::string& type) {
    int onBoard = GoalEdits::CountOnBoard(*Editing->LevelDef, type);
    Log::Info(this, "{0} {1} on board", onBoard, type);
    goal = GoalEdits::GetGoalFromTypeStr(type, GoalEdits::IsAutoUpdateGoalType(type) ? onBoard : goal.Value);
    // Has to follow the assignment above, because AskForAnimals finds its goals by block type and
    // this one has just become such a goal.
    if (type == "hippo") GoalEdits::AskForAnimals(*Editing->LevelDef, onBoard);
}

// The choice is kept as the name of the button's object. No goal changes, so nothing is recorded.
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

// ---------------------------------------------------------------------- Of an area

void FocalGoalsPanel::SetArea(std::shared_ptr<BoardFocalPointModel> area) {
    // Without an area Goals() is null: the rows go away and the add button is disabled.
    _area = std::move(area);
    InitWithData();
}
std::vector<Goal>* FocalGoalsPanel::Goals() const { return _area ? &_area->Goals : nullptr; }

// The count within the area's active bounds is logged but not taken over, so the goal keeps its
// number for any type. Reached after Goals() was found not null, so there is an area.
void FocalGoalsPanel::Choose(Goal& goal, const std::string& type) {
    int inside = Editing->Board().Goals.CountTypeOnBoard(type, _area->ActiveMinX(), _area->ActiveMaxX(),
                                                         _area->ActiveMinY(), _area->ActiveMaxY());
    Log::Info(this, "{0} {1} within focal point bounds", inside, type);
    goal = GoalEdits::GetGoalFromTypeStr(type, goal.Value);
}
