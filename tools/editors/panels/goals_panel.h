#pragma once
#include "board/level/goal.h"
#include "tools/editors/panels/block_values.h"

class BoardFocalPointModel;
class RewardPanel;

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

    // Estimates a score from the goals.
    Ref<RewardPanel> Rewards;

protected:
    // Those that the panel shows. None where there is nothing to edit.
    virtual std::vector<Goal>* Goals() const;

    // What a goal asks for was chosen.
    virtual void Choose(Goal& goal, const std::string& type);

private:
    void OnLevelChanged();
    void Prepare(const Ref<BlockValueEntry>& row);
    void Arrange();
    void OnRemoveGoalEntry(const Ref<BlockValueEntry>& entry);
    void OnSelectTypeForGoal(const Ref<BlockValueEntry>& entry);
    void OnGoalEdited(const Ref<BlockValueEntry>&) { TakeEdits(); }
    void TakeEdits();

    // What the rows show.
    std::vector<Goal> _shown;
};

// The goals of one area.
class FocalGoalsPanel : public SetGoalsPanel {
public:
    void SetArea(std::shared_ptr<BoardFocalPointModel> area);

protected:
    std::vector<Goal>* Goals() const override;
    void Choose(Goal& goal, const std::string& type) override;

private:
    std::shared_ptr<BoardFocalPointModel> _area;
};
