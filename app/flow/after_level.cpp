#include "app/config/game_config.h"
#include "app/game/current_level.h"
#include "app/game/game_manager.h"
#include "app/player/player_flags.h"
#include "app/player/player_levels.h"
#include "app/player/player_state.h"
#include "board/level/board_util.h"
#include "board/level/in_game_model.h"
#include "core/constants/state_keys.h"
#include "core/events/global_event.h"
#include "services/achievement_service.h"
#include "services/analytics.h"
#include "services/crm.h"
#include "services/service_manager.h"
#include "services/social_events_manager.h"
#include "story/board_steps.h"
#include "story/flow_steps.h"

void GameFlow::OnGameFinished(RoundResultType result, int score, int movesLeft, int pathStepsRemaining, bool showPost,
                              const std::vector<std::shared_ptr<ResourceTrackerModel>>&) {
    bool won = result == RoundResultType::win;
    auto* definition = BoardUtil::GetLevelDef();
    auto& achievements = ServiceManager::Achievement();
    if (won) {
        GlobalEvent->MovesLeftInLevel.Invoke(PlayerState::GetString(GameConst::PLAYER_CURRENT_ANIMAL), movesLeft);
        achievements.IncrementIntStat(GameConst::STATS_WINS, 1);
    } else {
        GlobalEvent->LevelLost.Invoke();
    }
    if (definition && definition->GetLevelType() == "race")
        achievements.IncrementIntStat(GameConst::STATS_WIN_TROPHIES, 1);

    auto level = CurrentLevel;
    if (!level) return;
    PostGameInfo.location = level->LevelLocation;
    // The events end their own levels.
    if (level->LevelLocation != LevelLocation::MAIN && level->LevelLocation != LevelLocation::NONE) return;

    auto record = PlayerState::GetLevelRecord(level->Name());
    int attempts = record ? record->Attempts : 0;
    PlayerState::SetHasQuitLastLevel(result == RoundResultType::quit);
    PostGameInfo.wonGame = won;
    PostGameInfo.score = score;
    PostGameInfo.showPost = showPost;
    PostGameInfo.levelName = level->Name();
    PostGameInfo.levelType = level->LevelType;
    PostGameInfo.level = level->Num;
    PostGameInfo.newHighScore = false;
    PostGameInfo.firstTimeLevelCompleted = won && (!record || attempts == 1);
    PostGameInfo.finishType = getFinishType(won);

    // The player's progress stands before anybody hears of the end.
    bool isLevelUp = won && level->Num > PlayerState::MaxLevelCompleted();
    if (isLevelUp) PlayerState::SetMaxLevelCompleted(level->Num);
    if (won) PlayerState::SetValueNow(GameConst::CONSECUTIVE_LOSSES, 0);
    PlayerState::CompleteLevel(level->Name(), won ? score : 0, won);

    ServiceManager::SocialEventsManager().CompleteLevel(won, *level);
    RoundReport report{
        level->Name(), definition ? definition->Signature : "", result, score, movesLeft, pathStepsRemaining,
        attempts,      PostGameInfo.firstTimeLevelCompleted};
    ServiceManager::Analytics().RoundEnd(report);
    if (isLevelUp) ServiceManager::Analytics().LevelUp(level->Num);
    if (won)
        ServiceManager::CRM().CheckWonLevelTrigger(level->Num);
    else
        ServiceManager::CRM().CheckLostLevelTrigger(level->Num);
    ExitBoardState(showPost, won);
}

MovesModel::FinishType GameFlow::getFinishType(bool won) const {
    auto* level = BoardUtil::InGameModel();
    return level && level->MyMovesModel ? level->MyMovesModel->GetFinishType(won) : MovesModel::FinishType::NONE;
}

// ---------------------------------------------------------------------- The chain that follows

static void ChainRateApp(FSM& chain) {
    auto& config = GameConfig::instance();
    int sinceFirst = PlayerState::MaxLevelCompleted() - config.RateAppLevel;
    int interval = config.AppRaterRequestInterval;
    bool isTime = sinceFirst == 0 || (interval > 0 && sinceFirst > 0 && sinceFirst % interval == 0);
    if (isTime) chain.Chain(std::make_shared<ActionRateApp>());
}

void GameFlow::ExitBoardState(bool allowPrompt, bool won) {
    if (!ActionFSM) return;
    auto& chain = *ActionFSM;
    auto add = [&]<class T>(std::shared_ptr<T> step) { chain.Chain(std::move(step)); };
    if (allowPrompt && !won && PostGameInfo.showPost && !PlayerState::HasQuitLastLevel()) {
        add(std::make_shared<ActionTransitionOutro>(false));
        add(std::make_shared<ActionRetryPregameMenu>());
    }
    if (allowPrompt && won) {
        add(std::make_shared<ActionHideBoardForPostGame>());
        add(std::make_shared<ActionRazirevizezEventBanner>());
        add(std::make_shared<ActionPostGameMenu>());
    }
    add(std::make_shared<ActionExitBoardMode>());
    if (PostGameInfo.level != 1) add(std::make_shared<ActionTransitionOutro>());
    add(std::make_shared<ActionUpdatePlayer>());
    add(std::make_shared<ActionNotify>());
    add(std::make_shared<ActionEndOfContentMenu>(false));
    add(std::make_shared<ActionCalendarRewardsMenu>(false));
    ServiceManager::SocialEventsManager().ChainEventDialogs();
    if (!won) add(std::make_shared<ActionBackToMap>());
    add(std::make_shared<ActionProgressionEventRewards>());
    add(std::make_shared<ActionLostLoreEventRewards>());
    add(std::make_shared<ActionFirstWinEventRewards>());
    add(std::make_shared<ActionRazirevizezEventRewards>());
    add(std::make_shared<ActionRazirevizezEventPostgame>());
    add(std::make_shared<ActionNoteOptinCheckMenu>());
    add(std::make_shared<ActionPostGameEventActiveCheck>());
    add(std::make_shared<ActionSetHUDState>(::HUDState::ALL));
    add(std::make_shared<ActionShowResourcesHUD>(true));
    add(std::make_shared<ActionTaskButtonFTUE>());
    if (won) ChainRateApp(chain);
    add(std::make_shared<ActionHandleContextLink>());
    chain.PushChain();
}

bool GameFlow::OnQuit() {
    if (!CurrentLevel) return false;
    auto* level = BoardUtil::InGameModel();
    int movesLeft = level ? level->MyMovesModel->MovesLeft() : -1;
    auto* board = BoardUtil::BoardModel();
    int steps = board ? board->PathStepsRemaining() : -1;
    ShutdownBoard(true);
    OnGameFinished(RoundResultType::quit, 0, movesLeft, steps, true);
    return true;
}
