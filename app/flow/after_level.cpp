/*
 * Books the end of a round and queues the steps that lead from the board back to the world.
 * OnGameFinished records the result, fills GameManager->PostGameInfo and picks a Finish method by
 * the level's location; that method tells the events and calls an Exit method. The Exit methods
 * append steps to GameManager->ActionFSM and close with one PushChain. PostGameInfo carries the
 * facts between these stages, so it has to be filled before the Exit methods read it. RecordWin
 * can run ahead of the rest, and OnQuit feeds an abandoned round into the same path.
 */
#include "app/config/animals/animal_config.h"
#include "app/config/game_config.h"
#include "app/flow/level_flow.h"
#include "app/game/current_level.h"
#include "app/game/game_manager.h"
#include "app/player/player_animals.h"
#include "app/player/player_change.h"
#include "app/player/player_flags.h"
#include "app/player/player_levels.h"
#include "app/player/player_state.h"
#include "app/player/player_tutorials.h"
#include "app/rewards/login_calendar.h"
#include "app/rewards/spirit_chest.h"
#include "board/level/board_util.h"
#include "board/level/in_game_model.h"
#include "board/screens/board_steps.h"
#include "board/screens/level_reward_util.h"
#include "core/constants/state_keys.h"
#include "core/constants/tutorials.h"
#include "core/events/global_event.h"
#include "engine/base/random.h"
#include "events/end_of_content_event.h"
#include "events/gold_guise_event.h"
#include "events/out_of_levels_event.h"
#include "events/spirit_chest_button.h"
#include "events/steps/event_reward_steps.h"
#include "events/steps/event_steps.h"
#include "events/steps/race_steps.h"
#include "services/achievement_service.h"
#include "services/analytics.h"
#include "services/crm.h"
#include "services/service_manager.h"
#include "services/social/social_events_manager.h"
#include "story/flow/after_level_steps.h"
#include "story/flow/idle_steps.h"
#include "story/flow/promotion_steps.h"
#include "story/steps/conversation_steps.h"
#include "story/steps/presentation_steps.h"
#include "story/tutorials/tutorial_steps.h"
#include "ui/steps/common_steps.h"
#include "ui/steps/reward_steps.h"
#include "ui/steps/transition_steps.h"
#include "world/story_util.h"
#include "world/stream_loader.h"
#include "world/world_animal_animations.h"
#include "world/world_manager.h"

// On the main path. The other events end their own levels.
static bool IsMainLevel(const CurrentLevel& level) {
    // A level whose location is NONE is treated as one of the main path too.
    return level.LevelLocation == LevelLocation::MAIN || level.LevelLocation == LevelLocation::NONE;
}

// "win_trophies" is an old name: it counts all races that have ended, lost ones too.
static void CountRace() {
    // RecordWin calls this for a won race and RecordResult for a lost one. Without a level
    // definition nothing is counted.
    auto* definition = BoardUtil::GetLevelDef();
    if (definition && definition->GetLevelType() == "race")
        ServiceManager::Achievement().Stats.IncrementIntStat(GameConst::STATS_WIN_TROPHIES, 1);
}

// Books a win once per level. The exchange sets IsWon and hands back its old value, so a second
// call, such as that of RecordResult after an earlier one, leaves before anything is counted or
// paid again.
void LevelFlow::RecordWin(int score, int movesLeft) {
    auto level = GameManager->CurrentLevel;
    if (level && std::exchange(level->IsWon, true)) return;
    // Everybody hears of it when all of it stands.
    PlayerChange win;
    PlayerChange::Raise(GlobalEvent->MovesLeftInLevel, PlayerState::GetCurrentAnimal(), movesLeft);
    ServiceManager::Achievement().Stats.IncrementIntStat(GameConst::STATS_WINS, 1);
    CountRace();
    // The statistics above count without a level too. What follows needs one.
    if (!level) return;
    ServiceManager::SocialEventsManager().WinLevel(*level);
    auto& info = GameManager->PostGameInfo;
    info.levelName = level->Name();
    info.isLevelUp = false;
    if (IsMainLevel(*level)) {
        // True for a win at the first attempt: there is no record yet, or one with a single
        // attempt. After a loss and then a win the record has two attempts, and this is false.
        auto record = PlayerState::GetLevelRecord(level->Name());
        info.firstTimeLevelCompleted = !record || record->Attempts == 1;
        // Compared before the maximum is raised. With 41 levels completed, winning 42 gives 42 >
        // 41, a level up, and the maximum becomes 42; asked afterwards it would be 42 > 42 and the
        // level up would be lost. Replaying level 30 leaves both alone.
        info.isLevelUp = level->Num > PlayerState::MaxLevelCompleted();
        if (info.isLevelUp) PlayerState::SetMaxLevelCompleted(level->Num);
        PlayerState::CompleteLevel(level->Name(), score, true);
    } else if (level->LevelLocation != LevelLocation::OUT_OF_LEVELS) {
        // Wins at other locations, such as the gold guise, get neither the pay nor the reset of
        // the losses below.
        return;
    }
    LevelRewardUtil::PayWin();
    PlayerState::SetValueNow(GameConst::CONSECUTIVE_LOSSES, 0);
}

// Takes the end of a round, whether won, lost or quit. The result is recorded before the level is
// looked at, so a round without a current level still counts in the statistics, but no chain
// follows it.
void LevelFlow::OnGameFinished(RoundResultType result, int score, int movesLeft, int pathStepsRemaining, bool showPost,
                               const std::vector<std::shared_ptr<ResourceTrackerModel>>&) {
    // The event may have named a board without a path.
    bool isRun = BoardUtil::IsInfinitePath() || CurrentLevel::IsLocation(LevelLocation::ENDOFCONTENT);
    // On a test board an endless path goes the ordinary way below. Otherwise it is recorded
    // neither as a win nor as a loss here.
    if (isRun && !GameManager->IsTestBoard) return FinishInfinitePath();
    Round round{result, score, movesLeft, pathStepsRemaining, showPost};
    RecordResult(round);
    auto level = GameManager->CurrentLevel;
    if (!level) return;
    auto& info = GameManager->PostGameInfo;
    info.location = level->LevelLocation;
    info.wonGame = round.IsWon();
    info.score = score;
    info.showPost = showPost;
    // RecordWin doesn't run for a lost round, so the value of an earlier win could still stand
    // here.
    if (!round.IsWon()) info.firstTimeLevelCompleted = false;
    // FinishInfinitePath has taken its rounds already. A location that matches none of these three
    // gets no way back from here.
    if (level->LevelLocation == LevelLocation::OUT_OF_LEVELS)
        FinishOutOfLevels(round, *level);
    else if (level->LevelLocation == LevelLocation::GOLDGUISE)
        FinishGoldGuise(round, *level);
    else if (IsMainLevel(*level))
        FinishMainLevel(round, *level);
}

void LevelFlow::FinishInfinitePath() {
    // If the event is no longer there, its tracker is passed to nobody, but the player is still
    // led back to the world.
    if (auto path = EndOfContentEvent::Played())
        path->CompleteLevel(BoardUtil::InGameModel()->MyInfinitePathTracker.get());
    ExitInfinitePathBoardState();
}

void LevelFlow::RecordResult(const Round& round) {
    GameManager->PostGameInfo.infinitePath = false;
    if (round.IsWon()) {
        // If the win was recorded earlier, this call does nothing, and the board is still paid for
        // by the next line.
        RecordWin(round.score, round.movesLeft);
        LevelRewardUtil::PayBoard();
    } else {
        GlobalEvent->LevelLost.Invoke();
        CountRace();
    }
}

// The caller passes the attempts because they come from two places: the event counts them for its
// own levels, PostGameInfo holds them for the main path. firstTimeLevelCompleted must be settled
// before this is called.
void LevelFlow::Report(const Round& round, const CurrentLevel& level, int attempts) {
    auto* definition = BoardUtil::GetLevelDef();
    // Filled by position, so the order here has to follow the order of the fields in RoundReport.
    RoundReport report{level.Name(),    definition ? definition->Signature : "",
                       round.result,    round.score,
                       round.movesLeft, round.pathStepsRemaining,
                       attempts,        GameManager->PostGameInfo.firstTimeLevelCompleted};
    ServiceManager::Analytics().RoundEnd(report);
}

void LevelFlow::FinishOutOfLevels(const Round& round, const CurrentLevel& level) {
    auto event = OutOfLevelsEvent::instance();
    // Without the event the attempts are 0, and the next line then doesn't call a win the first
    // one.
    int attempts = event ? event->GetAttempts(level.Name()) : 0;
    // RecordWin sets this for the main path alone, so it is worked out here from the event's own
    // count, before Report reads it.
    GameManager->PostGameInfo.firstTimeLevelCompleted = round.IsWon() && attempts == 1;
    Report(round, level, attempts);
    ServiceManager::SocialEventsManager().CompleteLevel(round.IsWon(), level);
    ExitOutOfLevels();
}

// Tells the events and leaves. No round report is sent for these levels from here.
void LevelFlow::FinishGoldGuise(const Round& round, const CurrentLevel& level) {
    ServiceManager::SocialEventsManager().CompleteLevel(round.IsWon(), level);
    ExitGoldGuiseEvent();
}

void LevelFlow::FinishMainLevel(const Round& round, const CurrentLevel& level) {
    bool won = round.IsWon();
    auto& info = GameManager->PostGameInfo;
    // ExitBoardState reads this to decide whether to offer another try, so it is set well before
    // that.
    PlayerState::SetHasQuitLastLevel(round.result == RoundResultType::quit);
    info.levelName = level.Name();
    info.levelType = level.LevelType;
    // The check for the first win and the praise of the lion go by this number.
    info.level = level.Num;
    info.finishType = getFinishType(won);
    // The feast has added to the score.
    if (won)
        PlayerState::RecordScore(level.Name(), round.score);
    else
        PlayerState::CompleteLevel(level.Name(), 0, false);

    ServiceManager::SocialEventsManager().CompleteLevel(won, level);
    Report(round, level, info.attempts);
    // On a loss isLevelUp may still hold the answer of an earlier round, hence the test for a win
    // beside it.
    if (won && info.isLevelUp) ServiceManager::Analytics().LevelUp(level.Num);
    if (won)
        ServiceManager::CRM().CheckWonLevelTrigger(level.Num);
    else
        ServiceManager::CRM().CheckLostLevelTrigger(level.Num);
    ExitBoardState(round.showPost, won);
}

// NONE where the board or its moves no longer exist, so this can also be asked after the board has
// gone.
MovesModel::FinishType LevelFlow::getFinishType(bool won) {
    auto* level = BoardUtil::InGameModel();
    return level && level->MyMovesModel ? level->MyMovesModel->GetFinishType(won) : MovesModel::FinishType::NONE;
}

// ---------------------------------------------------------------------- The chain that follows

static void ChainRateApp(FSM& chain) {
    auto& config = GameConfig::instance();
    // Goes by the highest level completed, not by the one just played. It is negative until
    // RateAppLevel is reached.
    int sinceFirst = PlayerState::MaxLevelCompleted() - config.RateAppLevel;
    int interval = config.AppRaterRequestInterval;
    // With RateAppLevel 20 and an interval of 30 it is time at 20, 50 and 80: at 50 the difference
    // is 30, and 30 % 30 is 0. An interval of 0 asks at the first level only and must not reach
    // the division. Negative differences are kept out because -30 % 30 is 0 as well.
    bool isTime = sinceFirst == 0 || (interval > 0 && sinceFirst > 0 && sinceFirst % interval == 0);
    if (isTime) chain.Chain(std::make_shared<ActionRateApp>());
}

static void ExplainChest() {
    // This runs once the world is quiet, long after the chain was built. By then the button may be
    // missing or the tutorial done, so both are asked again.
    auto chest = engine::FindComponent<SpiritChestButton>();
    if (chest && !PlayerState::IsTutorialCompleted(GameConst::TUTORIAL_SpiritChestFTUE_1)) chest->StartTutorial();
}

// The chest has been filled for the first time.
static void ChainChestTutorial(FSM& chain) {
    using enum SpiritChestConfig::SpiritChestProgress;
    // The chain is left as it is unless the chest can be shown, its tutorial is still open and at
    // least one milestone is completed.
    if (!SpiritChestConfig::IsShowable() || PlayerState::IsTutorialCompleted(GameConst::TUTORIAL_SpiritChestFTUE_1) ||
        SpiritChestConfig::GetMilestones(Completed).empty())
        return;
    // A page of an event over the chest would leave nothing to press.
    chain.Chain(std::make_shared<ActionFunction>([] { WhenWorldIsQuiet(&ExplainChest); }));
}

// New players are shown how to go on.
static void CheckFTUEActions() {
    // Asked when the step is reached, not when the chain is built. With 4 levels completed the
    // button is still pointed out, with 5 no longer, whether the last round was won or lost.
    if (PlayerState::MaxLevelCompleted() <= 4)
        GameManager->ActionFSM->PushNext(std::make_shared<ActionHighlightStatusMenu>(
            ForegroundManipulator::MoveableTutorialItem::MapPlayButton, false));
}

// A story may come first.
static void OfferNextLevel() {
    // At the last playable level there is nothing further to start.
    if (PlayerState::MaxLevelCompleted() >= GameConfig::MaxPlayableLevel()) return;
    WhenWorldIsQuiet([] { GameManager->PushState(std::make_shared<ActionStartLatestLevel>(false)); });
}

// Appends the steps in the order they are written; the fold runs from left to right. It follows
// ActionFSM without a check, which is why the Exit methods return early when there is none.
template <class... Steps> static void Chain(std::shared_ptr<Steps>... steps) {
    (GameManager->ActionFSM->Chain(std::move(steps)), ...);
}
// Arguments are taken by value, so a menu name written as a literal arrives as a plain pointer to
// its text.
template <class Step, class... Args> static auto New(Args... args) { return std::make_shared<Step>(args...); }

static void ChainPostGame() {
    Chain(New<ActionHideBoardForPostGame>(), New<ActionMeadowRaceBanner>(), New<ActionPostGameMenu>());
}
// The step of the race comes after whatever the events have added, so its place depends on this
// order.
static void ChainEventRewards() {
    ServiceManager::SocialEventsManager().ChainEventRewards();
    Chain(New<ActionMeadowRacePostgame>());
}

// Null when no world is loaded. ChainPraise asks while it builds the chain and PutLionIntoTheOpen
// asks again when it runs, since the world may have changed in between.
static Ref<WorldAnimalAnimations> LionOfWorld() {
    auto world = GameManager->CurrentWorld;
    return world ? world->Animals.GetWorldAnimal(AnimalConfig::LION) : nullptr;
}

// Where he strolled, a tree may stand before him.
static void PutLionIntoTheOpen() {
    auto lion = LionOfWorld();
    if (lion && lion->IsStrolling()) lion->PutTo(StreamLoader::GetLocator("LionMeadow", true));
}

// The lion has watched a hard level to its end.
static void ChainPraise() {
    int level = GameManager->PostGameInfo.level;
    bool isHard = CurrentLevel::IsHardLevel(level) || CurrentLevel::IsSuperHardLevel(level);
    int lines = AnimalConfig::instance()->NumGreatWinMessages;
    // Without a line to say or a lion to say it, the whole scene is left out, so the buttons
    // aren't put away for nothing.
    if (!isHard || lines < 1 || !LionOfWorld()) return;
    // A page before it brings the balances back once it has closed.
    constexpr float toClose = 0.4f;
    // With 3 lines this is Range(1, 4), meant for greatwin_1 to greatwin_3. It relies on Range
    // leaving out its upper end.
    auto line = "greatwin_" + std::to_string(engine::Chance->Range(1, lines + 1));
    // An event may have brought the buttons back.
    Chain(New<ActionSetHUDState>(::HUDState::NONE), New<ActionDelay>(toClose), New<ActionShowResourcesHUD>(false),
          New<ActionLetterBox>(true), New<ActionFunction>(&PutLionIntoTheOpen),
          New<ActionStartConversation>(std::vector<std::string>{AnimalConfig::LION}),
          New<ActionAddConversation>(line, true, AnimalConfig::LION), New<ActionEndConversation>(),
          New<ActionLetterBox>(false));
}

// The story that follows the very first win opens the screen itself.
static bool HasOpeningStory() {
    // Without a graph there is no story. A graph with no startup nodes has none either, because
    // all_of is true for an empty list.
    auto* graph = StoryUtil::CurrentGraph();
    return graph && !std::ranges::all_of(graph->GetAllStartupNodes(), &BaseNode::IsComplete);
}

// The order is the order the player sees: prompts over the board, leaving it, dialogs and praise,
// rewards, the buttons, and last the hints and offers. Results are booked by now, so returning
// early without an ActionFSM loses only the show.
void LevelFlow::ExitBoardState(bool allowPrompt, bool won) {
    if (!GameManager->ActionFSM) return;
    // Whoever tries again and again comes by the world for the present of the day.
    bool offersRetry = !PlayerState::HasQuitLastLevel() && !CalendarDayReward::IsWaiting();
    // The outro comes first so that the menu for another try isn't behind the closed picture.
    // Players who quit, or who have a present waiting, go straight on to the steps below.
    if (allowPrompt && !won && GameManager->PostGameInfo.showPost && offersRetry)
        Chain(New<ActionTransitionOutro>(false), New<ActionRetryPregameMenu>());
    if (allowPrompt && won) ChainPostGame();
    Chain(New<ActionExitBoardMode>());
    // Winning level 1 again passes this test too. HasOpeningStory then decides: once its startup
    // nodes are complete, the outro is queued as usual.
    bool isFirstWin = won && GameManager->PostGameInfo.level == 1;
    if (!isFirstWin || !HasOpeningStory()) Chain(New<ActionTransitionOutro>());
    Chain(New<ActionUpdatePlayer>(), New<ActionNotify>(), New<ActionEndOfContentMenu>(false),
          New<ActionCalendarRewardsMenu>(false));
    ServiceManager::SocialEventsManager().ChainEventDialogs();
    // A win leaves room for the lion's words, which add nothing unless the level was hard. A loss
    // goes back to the map instead.
    if (won)
        ChainPraise();
    else
        Chain(New<ActionBackToMap>());
    // Play in the menu of an event drops what comes after it.
    Chain(New<ActionPostGameEventActiveCheck>());
    ChainEventRewards();
    // Brings back the buttons and balances that ChainPraise puts away. It has to follow that
    // scene.
    Chain(New<ActionNoteOptinCheckMenu>(), New<ActionSetHUDState>(::HUDState::ALL), New<ActionShowResourcesHUD>(true),
          New<ActionTaskButtonFTUE>());
    // Asked after wins only, and once the buttons are back.
    if (won) ChainRateApp(*GameManager->ActionFSM);
    ChainChestTutorial(*GameManager->ActionFSM);
    Chain(New<ActionFunction>(&CheckFTUEActions), New<ActionHandleContextLink>());
    // Last in the chain, because starting a level would come before whatever stood behind it.
    if (won && GameConfig::instance().AutoPopupPreGame) Chain(New<ActionFunction>(&OfferNextLevel));
    // Pushed once, after the last step has been added. Steps belong above this line.
    GameManager->ActionFSM->PushChain();
}

// The end of the chain: the player has the world back.
static void ChainWorld() {
    // Pushes the chain itself, so callers add their own steps first and call this last.
    Chain(New<ActionNotify>(), New<ActionPostGameEventActiveCheck>(), New<ActionSetHUDState>(::HUDState::ALL),
          New<ActionShowResourcesHUD>(true));
    GameManager->ActionFSM->PushChain();
}

// Shorter than the way back from the main path: no dialogs of other events, no praise and no
// request to rate.
void LevelFlow::ExitInfinitePathBoardState() {
    if (!GameManager->ActionFSM) return;
    Chain(New<ActionExitBoardMode>(), New<ActionTransitionOutro>(), New<ActionCalendarRewardsMenu>(false),
          New<ActionEndOfContentEventMenu>(false, true));
    ChainWorld();
}

void LevelFlow::ExitOutOfLevels() {
    if (!GameManager->ActionFSM) return;
    // After a loss the player goes straight back to the world, with no menu over the board.
    if (GameManager->PostGameInfo.wonGame) ChainPostGame();
    Chain(New<ActionExitBoardMode>(), New<ActionTransitionOutro>(), New<ActionCalendarRewardsMenu>(false));
    ServiceManager::SocialEventsManager().ChainEventDialogs();
    ChainEventRewards();
    Chain(New<ActionMenu>("OutOfLevelsEventMenu", GameStateGroup::NONE));
    ChainWorld();
}

void LevelFlow::ExitGoldGuiseEvent() {
    if (!GameManager->ActionFSM) return;
    // After a lost one the leaves are closed already.
    if (GameManager->PostGameInfo.wonGame) Chain(New<ActionTransitionIntro>(TransitionType::LEAVES));
    Chain(New<ActionExitBoardMode>(), New<ActionTransitionOutro>());
    ServiceManager::SocialEventsManager().ChainEventDialogs();
    // Once all the gold is found, it is among those dialogs.
    auto gold = GoldGuiseEvent::Get();
    // Without the event no menu is queued, and the chain goes on to the world.
    if (gold && !gold->CanShowRewards()) Chain(New<ActionMenu>("GoldGuiseMenu", GameStateGroup::NONE));
    ChainWorld();
}

// Ends the current level as a quit with score 0, through the same path as a finished round. It
// returns false when there is no level, so the caller can tell that nothing was ended.
bool LevelFlow::OnQuit() {
    if (!GameManager->CurrentLevel) return false;
    auto* level = BoardUtil::InGameModel();
    // -1 stands for a count that can't be read because the model is missing; 0 would mean that no
    // moves were left.
    int movesLeft = level ? level->MyMovesModel->MovesLeft() : -1;
    auto* board = BoardUtil::BoardModel();
    int steps = board ? board->PathStepsRemaining() : -1;
    // The moves and steps are read above this line, while the board still stands.
    ShutdownBoard(true);
    OnGameFinished(RoundResultType::quit, 0, movesLeft, steps, true, {});
    return true;
}
