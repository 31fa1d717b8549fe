#pragma once
#include "core/engine.h"

class InfinitePathTracker;
class ScoreModel;
namespace engine {
class Label;
}

// The score of the level, or the steps made on a path that has no end.
class ScoreView : public Component {
public:
    void Describe(Fields& fields) override;
    void OnDestroyed() override;

    // Without a model there is no score to show.
    void InitFromScoreModel(ScoreModel* score);
    void InitFromInfinitePathTracker(InfinitePathTracker& tracker);

    // Counts up.
    void OnScoreChange(int oldScore, int newScore, float delay);
    void UpdateScoreText(float value);

    Ref<engine::Label> ScoreLabel;

private:
    void handleStepTaken(int steps);
    void CountTo(int newScore);
    Ref<ScoreModel> _scoreModel;
    InfinitePathTracker* _infinitePathTracker = nullptr;
    Ref<class InGameModel> _level;

    // What shows now, and where it counts to.
    float _shown = 0;
    int _target = 0;
    Tween _count;
};
