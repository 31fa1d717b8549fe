/*
 * Runs a level without a player's moves and shows its state as text. InitFromInGameModel keeps the
 * model and creates a LevelPlayer. OnUpdate then refreshes the counts until that player stops, and
 * one second later Finish hands the result to GameManager.
 */
#include "board/screens/level_stage.h"
#include "app/game/current_level.h"
#include "app/game/game_manager.h"
#include "board/level/board_util.h"
#include "core/text/localizer.h"
#include "core/util/objects.h"
#include "engine/render/text/label.h"

static const Register<LevelStage> registered("LevelStage");

void LevelStage::Describe(Fields& fields) {
    fields("Title", Title);
    fields("Moves", Moves);
    fields("Goals", Goals);
    fields("QuitPressed", &LevelStage::QuitPressed);
}

void LevelStage::InitFromInGameModel(InGameModel& level) {
    _level = level;
    BoardUtil::SetInGameModel(level);
    if (GameManager->CurrentLevel)
        CGUtil::SetText(Title, Localizer::Key("level_title_v0", {std::to_string(GameManager->CurrentLevel->Num)}));
    level.GoToFocalPointEvent.Register(this, &LevelStage::StartNextArea);
    _player = std::make_unique<LevelPlayer>(level, LevelPlayer::Style::HINT);
}

// Matches are reduced only after the time a board shift takes, and only if the level is still
// there by then.
void LevelStage::StartNextArea() {
    After(InGameModel::SHIFT_BOARD_TIME, [this] {
        if (_level) _level->MyBoardModel->ReduceMatches(nullptr, false);
    });
}

void LevelStage::OnUpdate() {
    if (!_player || !_level) return;
    ShowCounts();
    if (_player->Playing()) return;
    // The result is read before the player is let go. Without a player OnUpdate returns early, so
    // Finish is scheduled once.
    bool won = _player->GetResult() == LevelPlayer::Result::GOALS_MET;
    _player = nullptr;
    After(1, [this, won] { Finish(won); });
}

void LevelStage::ShowCounts() {
    CGUtil::SetText(Moves, std::to_string(_level->MyMovesModel->MovesLeft()));
    std::string goals;
    for (auto& tracker : _level->GoalTrackers) {
        auto& goal = tracker->MyGoal;
        if (!goals.empty()) goals += "\n";
        // Shown as 0 at the least, even when more was collected than the goal asked for.
        goals += std::to_string(std::max(tracker->GoalsRemaining(), 0)) + " " +
                 BlockModel::TypeStrFromTypeColor(goal.BlockType, goal.Color);
    }
    CGUtil::SetText(Goals, goals);
}

void LevelStage::Finish(bool won) {
    if (!_level) return;
    GameManager->OnGameFinished(won ? RoundResultType::win : RoundResultType::lose, _level->MyScoreModel->Score(),
                                _level->MyMovesModel->GetMovesLeftBeforeFanfare(),
                                _level->MyBoardModel->PathStepsRemaining(), true);
}

void LevelStage::QuitPressed() {
    // The player, the waiting calls and the tweens all stop before the quit is reported, so a
    // Finish that is still waiting can't add a result afterwards.
    _player = nullptr;
    CancelCalls();
    engine::CancelTweens(this);
    GameManager->OnQuit();
}
