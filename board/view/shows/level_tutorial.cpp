/*
 * Decides whether a level explains something before play, and shows the note about moves after the
 * second one. StartTutorial and ExplainMoves both pass the gate in MayShowTutorials. Each way
 * through StartTutorial ends either in a tutorial or in AdvanceState, because the startup of the
 * level waits for one of them; a new early return has to keep to that.
 */
#include "board/view/shows/level_tutorial.h"
#include "app/game/current_level.h"
#include "app/game/game_manager.h"
#include "app/player/player_levels.h"
#include "app/player/player_state.h"
#include "app/player/player_tutorials.h"
#include "board/level/board_util.h"
#include "board/level/level_definition.h"
#include "board/level/level_player.h"
#include "board/rules/companion/companion_and_rival.h"
#include "board/view/board_startup_manager.h"
#include "board/view/board_view.h"
#include "board/view/tile_view.h"
#include "core/constants/object_names.h"
#include "core/constants/state_keys.h"
#include "effects/particle_manager.h"
#include "services/sound_manager.h"
#include "ui/tutorials.h"

bool LevelTutorial::MayShowTutorials() const {
    // A missing board counts as over, which also keeps TopState from being asked of null.
    bool isOver = !_board || _board->TopState() == BoardModel::TopBoardState::GAMEOVER;
    return !*LevelPlayer::PlaysAll && Tutorials::HelpsBeginners() && BoardUtil::GetLevelDef() && !isOver;
}

// Who has lost a level has read what it explains.
static bool WasTold() {
    // A player with one loss in a row whose stored level is 12 was told about levels up to 12, but
    // not about 13. On a test board nobody was.
    return !GameManager->IsTestBoard && PlayerState::GetInt(GameConst::CONSECUTIVE_LOSSES) > 0 &&
           PlayerState::GetInt(GameConst::PLAYER_FTUE_LEVEL) >= GameManager->GetCurrentLevelNumber();
}

bool LevelTutorial::HasTutorial() const {
    if (!MayShowTutorials() || WasTold()) return false;
    // MayShowTutorials has already made sure that there is a definition.
    auto& tutorial = BoardUtil::GetLevelDef()->Tutorial;
    return !tutorial.empty() && !Tutorials::IsHintTutorial(tutorial);
}

void LevelTutorial::StartTutorial() {
    constexpr auto endlessPath = "TrackSeq";
    if (!MayShowTutorials()) return BoardStartupManager::AdvanceState();
    // Whoever tries a level out sees what it teaches, and the player's progress doesn't hear of it.
    bool isTried = GameManager->IsTestBoard;
    auto* level = BoardUtil::GetLevelDef();
    auto tutorials = Tutorials::instance();
    // The endless path goes before the level's own tutorial, and neither the location nor a loss
    // holds it back, only its completion.
    if (level->InfinitePath && (isTried || !PlayerState::IsTutorialCompleted(endlessPath)))
        return tutorials->PlayTutorial(endlessPath, true, true);
    if ((!isTried && !CurrentLevel::IsLocation(LevelLocation::MAIN)) || level->Tutorial.empty() || WasTold())
        return BoardStartupManager::AdvanceState();
    if (!isTried) PlayerState::PlayFtue(GameManager->GetCurrentLevelNumber(), true);
    tutorials->PlayTutorial(level->Tutorial, true, true);
}

// In the first level, when the second move has come to rest.
void LevelTutorial::ExplainMoves(int) {
    auto* level = BoardUtil::InGameModel();
    auto tutorials = Tutorials::instance();
    if (!level || !MayShowTutorials() || !CurrentLevel::IsNumAndLocation(1, LevelLocation::MAIN)) return;
    // The event comes after later cascades too, so the count has to be exactly two.
    if (level->MyMovesModel->MovesMade() != 2 || PlayerState::IsTutorialCompleted(GameConst::LEVEL_1_MOVES_FTUE))
        return;
    tutorials->PlayTutorial(GameConst::LEVEL_1_MOVES_FTUE, false, false);
}
