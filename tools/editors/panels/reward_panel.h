#pragma once
#include "tools/editors/panels/block_values.h"

class BoardModel;
namespace engine {
class DropDown;
}

// The scores that bring one, two and three stars.
class RewardPanel : public EditorPanel {
public:
    void Describe(Fields& fields) override;
    void InitWithData() override;

    // While somebody writes, clicks place nothing.
    void OnEdit();

    // A guess at the first score, from the rows of goals or from the way of the companion.
    void SetTierFromEditorGoals(const std::vector<Ref<BlockValueEntry>>& goals, const BoardModel& board) const;

    Ref<engine::TextField> ScoresInput1, ScoresInput2, ScoresInput3;
    Ref<engine::Label> Tier1Estimate;

protected:
    void Write() override;
};

// Which animal the level suggests to the player, and how its power works there.
class SuggestedAnimalEditorPanel : public EditorPanel {
public:
    void Describe(Fields& fields) override;
    void InitWithData() override;

    Ref<engine::DropDown> AnimalDropdown1;
    Ref<engine::TextField> FillMeterInput, MinTrigger, MaxTrigger, ObjectiveChance, BreakerChance;

protected:
    void Write() override;

private:
    std::array<Field, 5> Inputs() const {
        return {FillMeterInput, MinTrigger, MaxTrigger, ObjectiveChance, BreakerChance};
    }
};
