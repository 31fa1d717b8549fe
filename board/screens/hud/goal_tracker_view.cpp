/*
 * Keeps a goal's number, picture and check mark in step with its tracker, or with the level and
 * the board when it shows the trophy. Events drive it: progress is held back until the pieces have
 * landed and then lowers _numGoal, while collected blocks are sent flying to GoalImage. The number
 * on show therefore lags behind the tracker, and _heardProgress marks what is already on its way.
 * Both ways of setting it up begin with Unregister(), so that a view can change its goal without
 * hearing the old one.
 */
#include "board/screens/hud/goal_tracker_view.h"
#include "app/game/game_manager.h"
#include "board/level/board_util.h"
#include "board/level/in_game_model.h"
#include "board/model/board_config.h"
#include "board/model/game_resource_manager.h"
#include "board/rules/board_model.h"
#include "board/rules/companion/companion_and_rival.h"
#include "board/screens/hud/hud_effects.h"
#include "board/view/block_view.h"
#include "board/view/board_scene.h"
#include "board/view/board_view.h"
#include "core/text/localizer.h"
#include "core/util/objects.h"
#include "engine/render/text/label.h"
#include "engine/ui/image.h"
#include "services/sound_manager.h"
#include "ui/text_fixer.h"

static const Register<GoalTrackerView> registered("GoalTrackerView");

void GoalTrackerView::Describe(Fields& fields) { ENGINE_FIELDS(GoalImage, GoalText, GoalCheckmark); }

// ---------------------------------------------------------------------- Set-up

void GoalTrackerView::InitFromGoalTracker(GoalTrackerModel& tracker, bool isPopup) {
    // Has to run while the old references are still there, since they are what the handlers are
    // taken off from.
    Unregister();
    _goalTracker = tracker;
    _outOfMovesPanel = isPopup;
    _numGoal = tracker.MyGoal.Value;
    // Progress made before this point counts as heard, so that later events bring only what is
    // new.
    _heardProgress = tracker.Progress();
    if (!isPopup) {
        tracker.ProgressChangedEvent.Register(this, &GoalTrackerView::onProgressChanged);
        if (BoardConfig::instance().CollectAnimation)
            tracker.GoalCollectedEvent.Register(this, &GoalTrackerView::onCollectGoal);
    }
    ShowText();
    auto& goal = tracker.MyGoal;
    if (GoalImage) GoalImage->SetPicture(BlockView::GetSpriteFromBlockTypeAndColor(goal.BlockType, goal.Color));
}

void GoalTrackerView::InitTrophyTracker(bool isPopup) {
    Unregister();
    CGUtil::SetText(GoalText, "");
    _trophyLevel = BoardUtil::InGameModel();
    // The popup form stops here: it has no board, so ShowSteps() isn't called for it.
    if (isPopup || !_trophyLevel) return;
    _trophyLevel->GoalCompletedEvent.Register(this, &GoalTrackerView::TrophyCollected);
    _trophyBoard = _trophyLevel->MyBoardModel.get();
    if (!_trophyBoard) return;
    // The companion walks before the board is at rest.
    _trophyBoard->BoardStateChangeEvent.Register(this, &GoalTrackerView::ShowSteps);
    // The event tells of changes only, so the first number is fetched by hand.
    ShowSteps({});
}
void GoalTrackerView::ShowSteps(BoardEvents::BoardState) {
    // Reads _trophyBoard without a check. That holds because it is called, or registered, only
    // after the board was found, and Unregister() takes the handler off before it clears the
    // reference.
    int steps = _trophyBoard->Walkers.CompanionStepsFromGoal();
    CGUtil::SetText(GoalText, steps > 0 ? Localizer::Number(steps) : "");
}

void GoalTrackerView::Unregister() {
    if (_goalTracker) {
        // Both handlers are taken off without asking whether they were registered. The popup form
        // registers neither, and the second depends on CollectAnimation.
        _goalTracker->ProgressChangedEvent.UnRegister(this, &GoalTrackerView::onProgressChanged);
        _goalTracker->GoalCollectedEvent.UnRegister(this, &GoalTrackerView::onCollectGoal);
    }
    if (_trophyLevel) _trophyLevel->GoalCompletedEvent.UnRegister(this, &GoalTrackerView::TrophyCollected);
    if (_trophyBoard) _trophyBoard->BoardStateChangeEvent.UnRegister(this, &GoalTrackerView::ShowSteps);
    _goalTracker = nullptr;
    _trophyLevel = nullptr;
    _trophyBoard = nullptr;
}
void GoalTrackerView::OnDestroyed() { Unregister(); }

void GoalTrackerView::ShowText() {
    if (!_goalTracker || !GoalText) return;
    // The popup asks the tracker itself. On the board _numGoal is shown, which leaves out pieces
    // that are still flying.
    CGUtil::SetText(GoalText, _outOfMovesPanel
                                  ? Localizer::Key("items_left", {std::to_string(_goalTracker->GoalsRemaining())})
                                  : Localizer::Number(_numGoal));
    CGUtil::SetActive(GoalCheckmark, false);
}

Vector3 GoalTrackerView::GetGoalImagePosition() const { return GoalImage ? GoalImage->Object().Position() : Vector3(); }

// ---------------------------------------------------------------------- The count

void GoalTrackerView::onProgressChanged(int, float delay) {
    // The pieces have to fly here first. Grass stays where it is.
    constexpr float flight = 1;
    if (!_goalTracker) return;
    // The event tells one for each piece, but some count for several.
    int grown = _goalTracker->Progress() - std::exchange(_heardProgress, _goalTracker->Progress());
    // A delay of 0.2 seconds becomes 1.2, or stays 0.2 for grass.
    float wait = delay + (_goalTracker->GoalType() == BlockTypes::GRASS ? 0 : flight);
    // With 4 heard of and the tracker at 7, grown is 3, and a second event at the same 7 gives 0.
    // The amount is fixed now, because the next event moves _heardProgress on.
    After(wait, [this, grown] { ShowProgress(grown); });
}

void GoalTrackerView::ShowProgress(int collected) {
    constexpr float untilTheNextEffect = 0.5f;
    // Pieces that land while an effect plays don't start another, but the count goes down for them
    // all the same.
    if (!_goalTextEffectPlaying && GoalText && GoalText->Object().ActiveInTree()) {
        ShowHudEffect(EffectId::GoalActivateEffect, GoalText->Object());
        _goalTextEffectPlaying = true;
    }
    After(untilTheNextEffect, [this] { _goalTextEffectPlaying = false; });
    reduceGoalCount(collected);
}

void GoalTrackerView::reduceGoalCount(int collected) {
    // This may fall below zero: with 3 missing, a step of 4 leaves -1. Hence the goal is met at
    // zero or less.
    _numGoal -= collected;
    if (_numGoal > 0) {
        ShowText();
    } else {
        CGUtil::SetText(GoalText, "");
        ShowCheckmark();
    }
    if (!GoalImage) return;
    auto& image = GoalImage->Object();
    engine::CancelTweens(&image);
    // A short squash, wide and flat, that springs back within a second. The picture is tested
    // again because it may be gone when the first part ends.
    engine::Scale(&image, {1.3f, 0.9f, 1}, 0.1f).Then(this, [this] {
        if (GoalImage) engine::Scale(&GoalImage->Object(), 1, 1).With(Ease::OutElastic);
    });
    if (_numGoal <= 0) ShowHudEffect(EffectId::BoostIconFlash, image);
}

void GoalTrackerView::ShowCheckmark() {
    // Pieces beyond the goal come here too, and must not make a visible check mark grow again.
    if (!GoalText || !GoalCheckmark || GoalCheckmark->Active()) return;
    GoalCheckmark->SetActive(true);
    GoalCheckmark->SetLocalScale({});
    engine::Scale(GoalCheckmark, 1, 0.75f).With(Ease::OutElastic);
    ShowHudEffect(EffectId::CheckMarkExplosionEffect, *GoalCheckmark);
}

// ---------------------------------------------------------------------- What flies here

void GoalTrackerView::onCollectGoal(TileModel* tile, BlockModel* block, float delay) {
    if (!tile || !block || !GoalImage || !GoalImage->Object().ActiveInTree()) return;
    if (delay <= 0) return CollectGoal(*tile, *block);
    // The tile may be gone after the delay, so it is held by a reference that is tested.
    After(delay, [this, tile = Ref<TileModel>(tile), block = block->Keep()] {
        if (tile) CollectGoal(*tile, *block);
    });
}

void GoalTrackerView::CollectGoal(TileModel& tile, BlockModel& block) {
    if (!GoalImage || GameManager->BoardShutdownPending()) return;
    // Grass just rustles and sends nothing, which is why onProgressChanged() adds no flight time
    // for it.
    if (block.Type() == BlockTypes::GRASS) return SoundManager::PlaySFX("spread_leaves");
    if (BlockModel::IsAnimalType(block.Type())) return;
    // Large pieces fly off from their middle.
    float toTheMiddle = block.IsLarge() ? 0.5f : 0;
    // A large piece at column 3, row 4 starts from 3.5, 4.5.
    Vector3 start = BoardView::BoardTransform({float(tile.X()) + toTheMiddle, float(tile.Y()) + toTheMiddle, 0});
    int order = _goalSortingOrder++;
    if (auto* board = BoardScene::BoardView()) board->FindFlightStart(block, start, order);
    // A block with NumInCombo 3 flies for 1.3 seconds, so the pieces of a combo arrive one after
    // another.
    float seconds = 1 + 0.1f * float(block.NumInCombo);
    BoardView::FlyBlockToGoal(block.BlockName(), start, GetGoalImagePosition(), seconds, order);
}

// ---------------------------------------------------------------------- The trophy

void GoalTrackerView::TrophyCollected() {
    if (!GoalCheckmark || !GoalImage) return;
    auto* pieces = GameResourceManager::instance();
    // The tint makes sense to this material only, so both are set or neither. It leaves no colour,
    // a quarter of the light and half of the contrast, and keeps the picture's alpha.
    if (pieces && pieces->UIGreyedOutMaterial) {
        // Its material reads these as what is left of colour, light and contrast.
        GoalImage->SetTint(Color{0, 0.25f, 0.5f}.WithAlpha(GoalImage->Alpha()));
        GoalImage->SetSharedMaterial(pieces->UIGreyedOutMaterial);
    }
    GoalCheckmark->SetActive(true);
}

void GoalTrackerView::ShowOnlyTrophyOnLose() { FixedText(GoalText, Localizer::Key("lost_almost_trophy")); }
