#pragma once
#include "board/level/goal_tracker_model.h"
#include "board/rules/board_events.h"
#include "core/engine.h"

namespace engine {
class Image;
class Label;
}

// Shows one goal of the level: its picture, and how many are missing. What is collected flies from the board into the
// picture, and the count follows when it arrives. On paths and in races the last one is the trophy.
class GoalTrackerView : public Component {
public:
    void Describe(Fields& fields) override;
    void OnDestroyed() override;

    // In the popup form it shows what is left, and follows nothing.
    void InitFromGoalTracker(GoalTrackerModel& tracker, bool isPopup);

    // It counts the shoes that the companion still needs, and turns grey and gets its check mark when the goals are met.
    void InitTrophyTracker(bool isPopup);
    void TrophyCollected();

    // For a lost level: the companion was nearly there.
    void ShowOnlyTrophyOnLose();

    bool Counts(BlockTypes goal) const { return _goalTracker && _goalTracker->MyGoal.BlockType == goal; }

    // Where it is in the world, which is where collected pieces fly to. Zero without a picture.
    Vector3 GetGoalImagePosition() const;

    Ref<engine::Image> GoalImage;
    Ref<engine::Label> GoalText;
    Ref<SceneObject> GoalCheckmark;

private:
    void Unregister();
    void ShowText();
    void onProgressChanged(int collected, float delay);
    void ShowProgress(int collected);
    void reduceGoalCount(int collected);
    void ShowCheckmark();
    void onCollectGoal(TileModel* tile, BlockModel* block, float delay);
    void CollectGoal(TileModel& tile, BlockModel& block);
    void ShowSteps(BoardEvents::BoardState state);

    Ref<GoalTrackerModel> _goalTracker;
    Ref<class InGameModel> _trophyLevel;
    Ref<class BoardModel> _trophyBoard;
    bool _outOfMovesPanel = false;

    // The number that shows, and the progress that the view has heard of.
    int _numGoal = 0, _heardProgress = 0;

    // One effect at a time.
    bool _goalTextEffectPlaying = false;

    // Pieces that fly later are drawn over the earlier ones.
    int _goalSortingOrder = 22;
};
