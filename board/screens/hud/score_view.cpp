/*
 * Shows either a score that counts up or the steps taken on an endless path, depending on which
 * method sets it up. A change of score waits for its delay and then raises the target, and a tween
 * carries the shown value there. Steps are written at once.
 */
#include "board/screens/hud/score_view.h"
#include "board/level/board_util.h"
#include "board/level/in_game_model.h"
#include "core/util/objects.h"
#include "engine/render/text/label.h"
#include "engine/ui/ui_rect.h"

static const Register<ScoreView> registered("ScoreView");

void ScoreView::Describe(Fields& fields) { ENGINE_FIELDS(ScoreLabel); }

void ScoreView::InitFromScoreModel(ScoreModel* score) {
    Object().SetActive(score != nullptr);
    if (!score) return;
    _scoreModel = score;
    _target = score->Score();
    score->ScoreChangedEvent.RegisterOnce(this, &ScoreView::OnScoreChange);
    // Sets _shown as well, so that the next count starts from this score and not from 0.
    UpdateScoreText(float(_target));
}

void ScoreView::InitFromInfinitePathTracker(InfinitePathTracker& tracker) {
    _infinitePathTracker = &tracker;
    _level = BoardUtil::InGameModel();
    tracker.StepTakenEvent.Register(this, &ScoreView::handleStepTaken);
    if (!ScoreLabel) return;
    // Shows the steps taken so far, without waiting for the next one.
    handleStepTaken(tracker.StepsTaken);
    ScoreLabel->SetSize(44);
    // There is no caption above it.
    if (auto rect = ScoreLabel->Object().Find<engine::UIRect>()) rect->SetPosition(rect->Position() + Vector2(0, 14));
}

void ScoreView::OnDestroyed() {
    if (_scoreModel) _scoreModel->ScoreChangedEvent.UnRegister(this, &ScoreView::OnScoreChange);
    // The tracker is a bare pointer. It is used only while the level is there and still owns this
    // very tracker; comparing the addresses doesn't touch it.
    if (_level && _level->MyInfinitePathTracker.get() == _infinitePathTracker && _infinitePathTracker)
        _infinitePathTracker->StepTakenEvent.UnRegister(this, &ScoreView::handleStepTaken);
}

void ScoreView::handleStepTaken(int steps) { CGUtil::SetText(ScoreLabel, steps); }

void ScoreView::OnScoreChange(int, int newScore, float delay) {
    After(delay, [=, this] { CountTo(newScore); });
}

// Points are seen in another order than they were won, so what comes late may be counted already.
void ScoreView::CountTo(int newScore) {
    // If 300 is counted before 200, the 200 is dropped here, so that the number doesn't run back.
    if (!ScoreLabel || newScore <= _target) return;
    _target = newScore;
    auto& label = ScoreLabel->Object();
    // Once for points that come one after the other: digits that never keep their size can't be read.
    if (!_count.Alive()) {
        engine::CancelTweens(&label);
        label.SetLocalScale(1);
        engine::Scale(&label, {1.2f, 0.95f, 1}, 0.1f).Then(&label, [&label] {
            engine::Scale(&label, 1, 0.5f).With(Ease::OutElastic);
        });
    }
    // The new count takes over from what shows: if 150 shows on the way to 200 when 260 comes, it
    // runs from 150 to 260 in half a second.
    _count.Cancel();
    _count =
        engine::Schedule->Value(&label, _shown, float(newScore), 0.5f, [this](float value) { UpdateScoreText(value); });
}

void ScoreView::UpdateScoreText(float value) {
    _shown = value;
    // The fraction is cut off, so 149.9 still shows as 149.
    CGUtil::SetText(ScoreLabel, std::int64_t(value));
}
