#pragma once
#include "core/constants/piece_kinds.h"
#include "core/engine.h"
#include <memory>

class GoalTrackerModel;
class GoalTrackerView;

// What the level asks for: one large goal, or a row of small ones. A path or a race also wants its trophy.
class GoalsPanel : public Component {
public:
    void Describe(Fields& fields) override;
    void InitFromGoalTrackers(const std::vector<std::shared_ptr<GoalTrackerModel>>& trackers);
    void SetGoalImageVisible(bool isVisible);

    // What counts that type. Anything else belongs to the large one.
    Ref<class GoalTrackerView> ViewOf(BlockTypes goal) const;

    Ref<class GoalTrackerView> GoalTrackerView;
    std::vector<Ref<class GoalTrackerView>> GoalTrackerViews;
};
