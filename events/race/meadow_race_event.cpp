/*
 * Runs a race for points: it reads the race from the server's JSON, gives points for won levels
 * and opens the screens. InitFromJson builds a configuration and hands it to SetConfig, which sets
 * up the stages and the rewards by place. A win goes through onWinLevel to addPoints, which also
 * keeps the total from before the win, so that the banner can show the gain.
 */
#include "events/race/meadow_race_event.h"
#include "app/game/game_manager.h"
#include "app/player/player_state.h"
#include "app/player/state_key.h"
#include "app/store/player_rewards.h"
#include "core/constants/menus.h"
#include "core/events/global_event.h"
#include "core/text/localizer.h"
#include "core/util/time.h"
#include "events/event_menu.h"
#include "events/social_events_manager.h"
#include "gs/data/data.h"
#include "ui/steps/common_steps.h"
#include "ui/steps/menu_steps.h"

using gs::data::Data;

static const engine::Register<MeadowRaceEvent> registered("RazirevizezEvent");

int MeadowRaceConfig::GetPointsForAttempt(int attempt) const {
    if (attempt < 1 || PointsForAttempt.empty()) return 0;
    // Attempts count from 1. With {100, 50, 20}, attempt 2 reads index 1 and gives 50, and attempt
    // 7 is cut to 3 and gives 20. The check above keeps attempt 0 from wrapping round to a huge
    // index.
    return PointsForAttempt[std::min(std::size_t(attempt), PointsForAttempt.size()) - 1];
}

engine::Ref<MeadowRaceEvent> MeadowRaceEvent::instance() {
    auto events = SocialEventsManager::instance();
    // Null when there is no events manager yet.
    return events ? events->GetActiveScheduledEvent<MeadowRaceEvent>() : nullptr;
}

std::string MeadowRaceEvent::Name() const { return Localizer::Key("race_title"); }
std::string MeadowRaceEvent::EventKey() const { return StateKey("RazirevizezEvent", _subId); }
OzmEvent<>& MeadowRaceEvent::EventStatusChanged() const { return GlobalEvent->MeadowRaceChanged; }

// ---------------------------------------------------------------------- What the server says

void MeadowRaceEvent::SetConfig(MeadowRaceConfig config) {
    // The argument is moved from here, so all that follows must read _config.
    _config = std::move(config);
    // Start and duration must both be positive, or the stages get no schedule. If the end reads as
    // 0, the duration comes out negative and there is no window either.
    bool hasWindow = _config.Schedule.StartTime > 0 && _config.Schedule.Duration > 0;
    SetStages(hasWindow ? std::make_shared<TimedScheduleConfig>(_config.Schedule) : nullptr, _config.Milestones);
    // The server may tell of a race that the player is in already.
    setMilestoneForWins();
    LeaderboardRewards = _config.Rewards;
    // Of the five who race, the first moves up and the last down.
    RatingData = {1, 5};
}

static std::int64_t SecondsIn(const gs::data::Dictionary& entry, const char* key) {
    auto time = Data::Opt<std::int64_t>(entry, key);
    // A number above the limit is taken as milliseconds and cut to whole seconds; a smaller one
    // counts as seconds already.
    return time > CGUtil::MAX_TIME_IN_SECONDS ? time / 1000 : time;
}

void MeadowRaceEvent::InitFromJson(const std::string& eventId, const std::string& subId,
                                   const gs::data::Dictionary& entry) {
    _subId = subId;
    MeadowRaceConfig config{.EventId = eventId};
    config.Schedule.StartTime = SecondsIn(entry, "startTime");
    // Needs the start from the line above: a start of 1000 and an end of 4600 give 3600 seconds.
    config.Schedule.Duration = SecondsIn(entry, "endTime") - config.Schedule.StartTime;
    if (auto milestones = Data::Opt<gs::data::List>(entry, "Milestones"))
        for (auto& each : milestones)
            config.Milestones.push_back(
                {.Wins = Data::Opt<int>(each, "Wins"), .Rewards = ParseRewardList(each.AsDictionary())});
    // An entry that can't be converted stays in the list as 0, so that those after it keep their
    // attempt number.
    if (auto points = Data::Opt<gs::data::List>(entry, "PointsForAttempt"))
        for (auto& each : points) config.PointsForAttempt.push_back(gs::data::TryConvert<int>(each).value_or(0));
    config.Rewards = ParseLeaderboardRewards(entry);
    SetConfig(std::move(config));
}

// ---------------------------------------------------------------------- Points

void MeadowRaceEvent::loadNewData() {
    // Whoever races has a league, be it the lowest.
    SetPVPRating(GetPVPRating());
    SetPoints(0);
    SetPointsLast(0);
    ClearLeaderboardRank();
    LeaderboardEvent::loadNewData();
}

void MeadowRaceEvent::onWinLevel(const std::string& animal, int movesLeft) {
    LeaderboardEvent::onWinLevel(animal, movesLeft);
    // The base class hears of the win in any case, but points and medal need a race that is active
    // and that the player has started.
    if (!IsActive() || !GetEventStarted()) return;
    int attempts = GetAttempts();
    _lastMedalEarned = GetMedalForAttempts(attempts);
    addPoints(_config.GetPointsForAttempt(attempts));
}

void MeadowRaceEvent::addPoints(int points) {
    // The old total must be read before SetPoints replaces it. A win of 50 on top of 120 stores
    // 170 as the points and 120 as the last points.
    int before = GetPoints();
    SetPoints(before + points);
    SetPointsLast(before);
    UpdateScore();
}

std::optional<PrefailData> MeadowRaceEvent::GetPrefailData() const {
    auto medal = GetMedalForLevel();
    if (!IsActive() || medal == Medal::NONE) return std::nullopt;
    return PrefailData{GetSpriteForMedal(medal), 1};
}

// ---------------------------------------------------------------------- Screens

const char* MeadowRaceEvent::Announcement() const { return GameConst::MEADOW_RACE_POPUP; }

void MeadowRaceEvent::Tapped() {
    if (!IsActive()) return;
    if (!GetPoints()) return OpenMenu(GameConst::MEADOW_RACE_POPUP);
    // There is nothing to hide, and nothing must show when the menu goes.
    if (EventMenu::IsAroundLevel()) return OpenMenu(GameConst::MEADOW_RACE_MENU);
    // The HUD and the resources are chained ahead of the menu, and PushChain hands over all three
    // steps together. MeadowRaceMenu::Close chains their return.
    Chain<ActionSetHUDState>(HUDState::NONE);
    Chain<ActionShowResourcesHUD>(false);
    Chain<ActionMenu>(GameConst::MEADOW_RACE_MENU, GameStateGroup::NONE);
    GameManager->ActionFSM->PushChain();
}
