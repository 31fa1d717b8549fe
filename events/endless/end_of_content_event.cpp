/*
 * Runs a timed race in which the player's best run counts. GetLevelName picks one board after
 * another by the state of the run in play, CompleteLevel stores the score if it is a new best, and
 * after the end the final rank decides the box. Two buffers before the end set the times from
 * which no run may begin and no board is played. The choice of boards also depends on
 * _usedDesperation and _prevLevel, which last from one call to the next.
 */
#include "events/end_of_content_event.h"
#include "app/config/config_sections.h"
#include "app/config/game_config.h"
#include "app/game/game_manager.h"
#include "app/player/player_events.h"
#include "app/player/player_state.h"
#include "board/level/board_util.h"
#include "board/level/in_game_model.h"
#include "core/events/global_event.h"
#include "core/log/log.h"
#include "core/text/localizer.h"
#include "core/util/time.h"
#include "engine/base/random.h"
#include "events/social_events_manager.h"
#include "events/steps/event_steps.h"
#include "gs/data/data.h"
#include "gs/data/json.h"
#include "services/analytics.h"
#include "services/service_manager.h"
#include "ui/steps/common_steps.h"

using gs::data::Data;
using gs::data::Dictionary;

static const engine::Register<EndOfContentEvent> registered("EndOfContentEvent");
static constexpr auto title = "turtle_tracks_event_name";

EndOfContentEvent::EndOfContentEvent(EndOfContentEventConfig config) : PVPEvent(config), _path(std::move(config)) {
    _eventId = _path.EventId;
    PVPRewards = _path.PVPRewards;
    // Without another one in its entry, it is for those who have won all levels.
    if (_path._minLevel <= 0) _path._minLevel = GameConfig::MaxPlayableLevel();
}

engine::Ref<EndOfContentEvent> EndOfContentEvent::Get() {
    auto events = SocialEventsManager::instance();
    return events ? events->GetActiveEvent<EndOfContentEvent>() : nullptr;
}

static constinit engine::Global<engine::Ref<EndOfContentEvent>> played;
engine::Ref<EndOfContentEvent> EndOfContentEvent::Played() { return *played ? *played : Get(); }

std::string EndOfContentEvent::Name() const { return Localizer::Key(title); }
int EndOfContentEvent::BestScore() const { return PlayerState::GetEventScore(_eventId); }

void EndOfContentEvent::Init() {
    // An empty id is replaced by one made from the start time: a start of 5000 gives
    // "EndOfContentEvent_5000". Without an id IsActive would stay false.
    PVPEvent::Init();
    // The server pays each id once.
    if (_eventId.empty()) _eventId = "EndOfContentEvent_" + std::to_string(GetStartTime());
}

void EndOfContentEvent::InitFromJson(const std::string& eventId, const Dictionary& entry) {
    PVPEvent::InitFromJson(eventId, entry);
    // A list that the entry lacks ends up empty, not as it was before. ChooseLevels passes over
    // the special lists when they are empty.
    auto read = [&](const char* key, std::vector<std::string>& levels) {
        levels.clear();
        if (auto list = Data::Opt<gs::data::List>(entry, key))
            for (auto& name : list) levels.push_back(name.As<std::string>());
    };
    read("start_levels", _path.StartLevels);
    read("second_levels", _path.SecondLevels);
    read("levels", _path.Levels);
    read("hard_levels", _path.HardLevels);
    read("desperation_levels", _path.DesperationLevels);
    _path.LowMoves = Data::Opt<int>(entry, "low_moves", 0);
    _path.MovesTrigger = Data::Opt<int>(entry, "moves_trigger", 30);
    _path.Moves = Data::Opt<int>(entry, "moves", 10);
    _path.EndGameBuffer = Data::Opt<int>(entry, "end_buffer", 30);
    _path.StartGameBuffer = Data::Opt<int>(entry, "start_buffer", 60);
    _path._minLevel = Data::Opt<int>(entry, "min_level", GameConfig::MaxPlayableLevel());
}

// ---------------------------------------------------------------------- Its time

// Who has walked some way stays on the path, also when an update brings new levels.
bool EndOfContentEvent::IsOpenToPlayer() const {
    // A stored score opens the path even below the minimum level, but not when the marathon is
    // missing from the config or disabled.
    auto& marathon = GameConfig::instance().MatchMarathon;
    bool mayEnter = PlayerState::MaxLevelCompleted() >= _path._minLevel || BestScore() > 0;
    return marathon && marathon->Enabled && mayEnter;
}
bool EndOfContentEvent::IsActive() const { return TimeLeft() > 0 && !_eventId.empty() && IsOpenToPlayer(); }
std::int64_t EndOfContentEvent::TimeToStart() const { return IsOpenToPlayer() ? PVPEvent::TimeToStart() : 0; }
bool EndOfContentEvent::GoalsMet() const { return CGUtil::GetUTCSeconds() >= GetEndTime(); }
bool EndOfContentEvent::IsStartTimeOver() const {
    // With an end at 1000, a start buffer of 60 and an end buffer of 30, no run begins from 940 on
    // and no board is played from 970 on.
    return CGUtil::GetUTCSeconds() >= GetEndTime() - _path.StartGameBuffer;
}
bool EndOfContentEvent::IsPlayTimeOver() const { return CGUtil::GetUTCSeconds() >= GetEndTime() - _path.EndGameBuffer; }
std::int64_t EndOfContentEvent::TimeLeftBefore(int buffer) const {
    // With 45 seconds left, a buffer of 60 gives 0 and one of 30 gives 15.
    return std::max<std::int64_t>(TimeLeft() - buffer, 0);
}

void EndOfContentEvent::SetActive(bool active) {
    PVPEvent::SetActive(active);
    GlobalEvent->EndOfContentEventChanged.Invoke(active);
    if (!active && GameManager->State() == GameState::WORLD && CanShowRewards()) ShowRewards();
}

bool EndOfContentEvent::CanShowIntro() const {
    return SocialEvent::CanShowIntro() && !BestScore() && !IsStartTimeOver();
}
void EndOfContentEvent::ShowIntro() { Chain<ActionEndOfContentEventMenu>(true, false); }
void EndOfContentEvent::ShowEventInfo() {
    GameManager->PushState(std::make_shared<ActionEndOfContentEventMenu>(false, false));
}

void EndOfContentEvent::PrintEventStatus() const { Log::Debug(this, "{0} is {1}", Name(), IsActive() ? "ON" : "OFF"); }

// ---------------------------------------------------------------------- A run

const std::vector<std::string>& EndOfContentEvent::ChooseLevels() {
    // The first list that fits wins: start boards, boards for few moves, the second board, hard
    // ones, then the ordinary ones. If no board is in play, the start boards are due.
    auto* level = BoardUtil::InGameModel();
    auto* tracker = level ? level->MyInfinitePathTracker.get() : nullptr;
    // Without a moves model the count is taken as INT_MAX, so that it doesn't pass for a run with
    // few moves left.
    int movesLeft = level && level->MyMovesModel ? level->MyMovesModel->MovesLeft() : INT_MAX;
    if (!_path.StartLevels.empty() && (!level || (tracker && tracker->StepsTaken == 0))) {
        _usedDesperation = false;
        return _path.StartLevels;
    }
    // Once in a run: the flag is set here and lowered when the start boards are chosen.
    if (!_path.DesperationLevels.empty() && !_usedDesperation && movesLeft <= _path.LowMoves) {
        _usedDesperation = true;
        return _path.DesperationLevels;
    }
    if (!_path.SecondLevels.empty() && tracker && tracker->BoardsCleared == 0) return _path.SecondLevels;
    // With a trigger of 30, 32 moves left and 2 boards cleared lead to the hard boards; 29 moves
    // or 1 board cleared lead to the ordinary ones.
    bool isHard = movesLeft >= _path.MovesTrigger && tracker && tracker->BoardsCleared > 1;
    return isHard && !_path.HardLevels.empty() ? _path.HardLevels : _path.Levels;
}

std::string EndOfContentEvent::GetLevelName() {
    *played = this;
    // A copy, so that taking out the previous board leaves the config's list whole. With b played
    // last, a, b and c leave a or c; a single board is repeated.
    auto levels = ChooseLevels();
    if (levels.size() > 1) std::erase(levels, _prevLevel);
    if (!levels.empty()) _prevLevel = levels[std::size_t(engine::Random->Range(0, int(levels.size())))];
    return _prevLevel;
}

void EndOfContentEvent::CompleteLevel(const InfinitePathTracker* tracker) {
    if (!tracker) return;
    ServiceManager::Analytics().MatchMarathonRoundEnd(tracker->StepsTaken, tracker->BoardsCleared);
    auto& info = GameManager->PostGameInfo;
    info.score = tracker->StepsTaken;
    // Read before SetEventScore replaces the old best. A run that only equals it isn't a new high
    // score.
    info.oldHighScore = BestScore();
    info.infinitePath = true;
    info.newHighScore = info.oldHighScore < info.score;
    if (info.newHighScore) PlayerState::SetEventScore(_eventId, info.score);
    UpdateScore();
}

// ---------------------------------------------------------------------- Its end

bool EndOfContentEvent::CanShowRewards() const { return GoalsMet() && PlayerState::HasEventScore(_eventId); }

GiftBoxType EndOfContentEvent::GetGiftBoxTypeFromRank(int rank) {
    constexpr GiftBoxType boxes[] = {GiftBoxType::GOLD, GiftBoxType::SILVER, GiftBoxType::BRONZE};
    // Ranks 1 to 3 map to indexes 0 to 2; 0, negative ranks and those from 4 on get DEFAULT.
    return rank >= 1 && rank <= 3 ? boxes[rank - 1] : GiftBoxType::DEFAULT;
}

void EndOfContentEvent::successClaimReward(const Dictionary& answer) {
    Log::Debug(this, "CLAIM REWARD FOR EOC EVENT {0}", gs::data::JSON::Stringify(answer));
    PayFinalRank(GetGiftBoxTypeFromRank(FinalRank()), title);
}
void EndOfContentEvent::DEBUG_GiveRewards(int rank) { GiveRewardForRank(rank, GetGiftBoxTypeFromRank(rank), title); }
