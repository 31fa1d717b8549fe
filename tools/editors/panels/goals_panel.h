#pragma once
#include "board/level/goal.h"
#include "tools/editors/panels/block_values.h"

// The goals of the working level: what has to be done, and how often.
class SetGoalsPanel : public EditorPanel {
public:
    void Describe(Fields& fields) override;
    void OnCreated() override;
    void OnStart() override;
    void OnDestroyed() override;
    void InitWithData() override;

    // Writes all rows into the level. One that can't be read keeps its goal.
    void OnSave() override;

    void OnAddGoal();
    void OnSelectHelperGoal();
    void RemoveAllGoalEntries();

    std::vector<Ref<BlockValueEntry>> GoalObjects;
    std::shared_ptr<Template> EntryTemplate;
    Ref<engine::Button> HelperGoal, AddButton;
    Ref<engine::Label> GoalsText, WeightText;

private:
    void OnLevelChanged();
    Ref<BlockValueEntry> AddRow();
    void Arrange();
    void OnRemoveGoalEntry(const Ref<BlockValueEntry>& entry);
    void OnSelectTypeForGoal(const Ref<BlockValueEntry>& entry);
    void OnGoalEdited(const Ref<BlockValueEntry>&) { Write(); }
    void Write();

    // What the rows show.
    std::vector<Goal> _shown;
};
