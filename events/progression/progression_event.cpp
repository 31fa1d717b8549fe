/*
 * Runs an event in which wins add up to stages, each with a reward. Two stored counters hold the
 * state, what is counted and how many stages are paid, and the next stage is derived from the
 * first. SetConfig comes before all else, as it builds the keys and the stages. A won level then
 * raises the count through CountWins, the tick notices an unpaid stage and opens the rewards when
 * the world is idle, and CollectReward pays one stage at a time until the last one ends the event.
 */
#include "events/progression/progression_event.h"
#include "app/config/game_config.h"
#include "app/config/notification_config.h"
#include "app/game/current_level.h"
#include "app/game/game_manager.h"
#include "app/game/world_touch.h"
#include "app/player/player_change.h"
#include "app/player/player_state.h"
#include "app/store/player_rewards.h"
#include "app/store/redeemable_item.h"
#include "core/constants/menus.h"
#include "core/events/global_event.h"
#include "core/text/localizer.h"
#include "events/out_of_levels_event.h"
#include "events/social_events_manager.h"
#include "events/steps/event_reward_steps.h"
#include "services/service_manager.h"
#include "ui/novelty.h"
#include "ui/rewards_menu.h"
#include "ui/steps/menu_steps.h"

using Stage = ProgressionEventMilestone;

engine::Ref<ProgressionEvent> ProgressionEvent::instance() {
    auto events = SocialEventsManager::instance();
    return events ? events->GetActiveScheduledEvent<ProgressionEvent>() : nullptr;
}
OzmEvent<>& ProgressionEvent::EventStatusChanged() const { return GlobalEvent->ProgressionEventChanged; }

void ProgressionEvent::SetConfig(const ProgressionEventConfig& config) {
    SetStages(std::make_shared<TimedScheduleConfig>(config.Schedule), config.Milestones);
}
void ProgressionEvent::SetConfig(const WeekdayEventConfig& config) {
    SetStages(std::make_shared<EventScheduleConfig>(config._scheduleConfig), config.Milestones);
}
void ProgressionEvent::SetStages(std::shared_ptr<const IScheduleConfig> schedule, std::vector<Stage> milestones) {
    // The counters are read and written under these keys, so they must be set before any call that
    // touches the count.
    _winsKey = EventKey() + WINS;
    _rewardsKey = EventKey() + REWARDS;
    _scheduleConfig = std::move(schedule);
    _milestones = std::move(milestones);
    // It points into the list that was just replaced. It stays null, and no win counts, until
    // setMilestoneForWins looks it up again.
    _milestone = nullptr;
    int before = 0;
    for (auto& stage : _milestones) {
        // Wins is the total from the start, IncrementalWins the step from the stage before. Totals
        // of 3, 8 and 15 give steps of 3, 5 and 7.
        stage.IncrementalWins = stage.Wins - before;
        before = stage.Wins;
    }
}

bool ProgressionEvent::IsInCharge() const {
    auto events = SocialEventsManager::instance();
    return events && events->IsInCharge(*this);
}

// ---------------------------------------------------------------------- Stages

int ProgressionEvent::GetPlayerWins() const { return PlayerState::GetInt(_winsKey); }
void ProgressionEvent::SetPlayerWins(int wins) { PlayerState::SetValue(_winsKey, wins); }
// Below 0 each missing one would be paid.
int ProgressionEvent::GetRewardsCollected() const { return std::max(PlayerState::GetInt(_rewardsKey), 0); }
void ProgressionEvent::ClearCounters() {
    SetPlayerWins(0);
    PlayerState::SetValue(_rewardsKey, 0);
}

void ProgressionEvent::setMilestoneForWins() {
    int wins = GetPlayerWins();
    // The stages must be in rising order, since the first match is taken. A stage whose number is
    // reached exactly is done, so at 3 wins the next one after 3 is found.
    auto next = std::ranges::find_if(_milestones, [wins](auto& stage) { return stage.Wins > wins; });
    _milestone = next == _milestones.end() ? nullptr : &*next;
}

int ProgressionEvent::GetWinsTowardsMilestone() const {
    // With stages at 3 and 8 and 5 wins, this is 5 + 5 - 8 = 2 of the 5 needed.
    return _milestone ? GetPlayerWins() + _milestone->IncrementalWins - _milestone->Wins : 1;
}
float ProgressionEvent::GetMilestoneProgress() const {
    int needed = GetWinsToCompleteMilestone();
    return needed > 0 ? float(GetWinsTowardsMilestone()) / float(needed) : 1;
}
float ProgressionEvent::GetTotalProgress() const {
    int needed = GetWinsToCompleteAllMilestones();
    return needed > 0 ? float(GetPlayerWins()) / float(needed) : 1;
}

int ProgressionEvent::GetMilestonesCompletedForWins(int wins) const {
    return int(std::ranges::count_if(_milestones, [wins](auto& stage) { return stage.Wins <= wins; }));
}
const Stage* ProgressionEvent::GetMilestoneForWins(int wins) const {
    auto stage = std::ranges::find(_milestones, wins, &Stage::Wins);
    return stage == _milestones.end() ? nullptr : &*stage;
}
const Stage* ProgressionEvent::GetLastMilestone() const {
    if (_milestones.empty()) return nullptr;
    int reached = GetMilestonesCompleted();
    // With no stage reached, the index is held at 0 instead of falling to -1.
    return &_milestones[std::max(reached - 1, 0)];
}

// ---------------------------------------------------------------------- Rewards

// A stage that needs nothing is reached before the first run, too.
bool ProgressionEvent::CanCollectReward() const {
    return Initialized() && _eventSchedule->GetStartTime() > 0 && !IsComplete() &&
           GetRewardsCollected() < GetMilestonesCompleted() && IsInCharge();
}

std::vector<SerializedRedeemableItem> ProgressionEvent::GetRewards() const {
    // Stages are paid in order, so the number paid is also the index of the next one. Past the end
    // there is nothing to give.
    std::size_t next = GetRewardsCollected();
    return next < _milestones.size() ? _milestones[next].Rewards : std::vector<SerializedRedeemableItem>();
}

std::vector<std::shared_ptr<RedeemableItem>> ProgressionEvent::GetNextChest() const {
    RewardsToShow chest;
    std::size_t next = GetRewardsCollected();
    // Stages with the same total are reached by the same win. With totals of 3, 8, 8 and 15 and
    // one stage paid, both stages at 8 go in. If all are paid, the bound is tested first and
    // nothing is read.
    for (std::size_t i = next; i < _milestones.size() && _milestones[i].Wins == _milestones[next].Wins; i++)
        chest.Add(RedeemableItem::Create(_milestones[i].Rewards));
    return chest.Rewards;
}

void ProgressionEvent::CollectReward() {
    PlayerChange payment;
    // GetRewards goes by the number paid, so it must be read before that number rises, or the
    // stage after would be given.
    PlayerState::AddGameBonus(RedeemableItem::Create(GetRewards()), EventKey() + "_reward", false);
    PlayerState::SetValue(_rewardsKey, GetRewardsCollected() + 1);
    if (IsAllPaid()) End();
}

bool ProgressionEvent::IsAllPaid() const {
    // Without stages 0 would equal 0, so an empty list is kept from passing as paid.
    return !_milestones.empty() && GetRewardsCollected() >= int(_milestones.size());
}

// A server may take away the stages that were left, and on a new device its further ones come after those that ship. So
// the event only rests without them.
bool ProgressionEvent::IsActive() const { return BaseEvent::IsActive() && !IsAllPaid(); }

void ProgressionEvent::CollectRewardsAction() {
    GameManager->PushState(std::make_shared<ActionProgressionEventRewards>());
}

// ---------------------------------------------------------------------- Runs

void ProgressionEvent::loadExistingData() {
    // The next stage is not stored, so it is found again from the loaded count.
    setMilestoneForWins();
    if (!IsOwed()) return BaseEvent::loadExistingData();
    // The tick pays, and then ends the run.
    _isActive = CanCollectReward();
    EventStatusChanged().Invoke();
}

void ProgressionEvent::loadNewData() {
    // The counters go first, or the next stage would be looked up with the wins of the old run.
    ClearCounters();
    setMilestoneForWins();
    BaseEvent::loadNewData();
}

// All events of a kind share their counters, so a stage that one of them owes keeps all others from a new run.
bool ProgressionEvent::IsOwed() const {
    auto events = SocialEventsManager::instance();
    // typeid of the object gives its real class, so a derived event asks about its own kind and
    // not about this base.
    return events && events->IsOwed(typeid(*this));
}

void ProgressionEvent::onTick() {
    // Another device has been paid the last stage that is known here, and may know further ones. Or another event of its
    // kind has begun, whose run must not end with this one.
    if (IsAllPaid() || !IsInCharge()) _isActive = false;
    // As long as a stage is owed, the usual tick is left out. If the world is busy or this event
    // can't pay, nothing happens and the next tick tries again.
    if (!IsOwed()) return BaseEvent::onTick();
    if (CanCollectReward() && ServiceManager::WorldTouch().IsWorldIdle()) CollectRewardsAction();
}

void ProgressionEvent::SetKnown() { PlayerState::Remove(EventKey() + NEWS); }
void ProgressionEvent::OpenMenu(std::string menu) {
    SetKnown();
    GameManager->PushState(std::make_shared<ActionMenu>(std::move(menu), GameStateGroup::NONE));
}

void ProgressionEvent::Tapped() { OpenMenu(Announcement()); }
const char* ProgressionEvent::Announcement() const { return GameConst::PROGRESSION_EVENT_MENU; }

// It counts from now on. The player is told of it when there is time.
void ProgressionEvent::StartEvent() {
    SetEventStarted(true);
    // The mark is stored, so the news outlasts a restart until SetKnown removes it.
    PlayerState::SetValue(EventKey() + NEWS, true);
}
bool ProgressionEvent::Announce() {
    // The mark stays when the answer is false, so a later call can still announce the run.
    if (!PlayerState::GetBool(EventKey() + NEWS) || !IsActive() || !IsInCharge()) return false;
    OpenMenu(Announcement());
    return true;
}

static const Novelty eventNews(Novelty::Event, [] {
    auto events = SocialEventsManager::instance();
    // The search stops at the first event that opens its menu, so no two are opened by one call.
    return events && std::ranges::any_of(events->GetScheduledEventsList(), [](auto& each) {
               auto* event = dynamic_cast<ProgressionEvent*>(each.get());
               return event && event->Announce();
           });
});

// ---------------------------------------------------------------------- Levels

void ProgressionEvent::registerForEvents() {
    BaseEvent::registerForEvents();
    // The handler is virtual, so a win reaches the override of a derived event. Each entry here
    // needs its counterpart in unregisterForEvents.
    GlobalEvent->MovesLeftInLevel.Register(this, &ProgressionEvent::onWinLevel);
    GlobalEvent->StartLevel.Register(this, &ProgressionEvent::onStartLevel);
}
void ProgressionEvent::unregisterForEvents() {
    BaseEvent::unregisterForEvents();
    GlobalEvent->MovesLeftInLevel.UnRegister(this, &ProgressionEvent::onWinLevel);
    GlobalEvent->StartLevel.UnRegister(this, &ProgressionEvent::onStartLevel);
}

void ProgressionEvent::onStartLevel(LevelLocation) {
    // Events of one kind share the key, and without this check one start could be counted by
    // several of them.
    if (IsInCharge()) IncrementLevelAttempts(GameManager->CurrentLevel.get(), EventKey());
}

int ProgressionEvent::GetAttempts() const {
    auto* level = GameManager->CurrentLevel.get();
    // The same few key levels come again and again, so their tries count from the day on which they were dealt.
    auto keys = CurrentLevel::IsLocation(LevelLocation::OUT_OF_LEVELS) ? OutOfLevelsEvent::instance() : nullptr;
    // Without a running event for key levels, the tries under this event's own key are used.
    return keys ? keys->GetAttempts(level->Name()) : GetLevelAttempts(level, EventKey());
}

// The test for a next stage is also what allows CountWins to use it without a check of its own.
bool ProgressionEvent::CanCount() const { return IsActive() && _milestone && GetEventStarted() && IsInCharge(); }

void ProgressionEvent::CountWins(int wins) {
    // Both values are kept before the count changes, as the badge animates from them.
    _lastMilestoneWins = GetWinsToCompleteMilestone();
    _lastWinsTowardsMilestone = GetWinsTowardsMilestone();
    SetPlayerWins(GetPlayerWins() + wins);
    // One call may pass a stage by more than it needs. With stages at 3 and 8, 2 wins and 3 more
    // make 5: the next stage is then 8, and the 2 left over already count towards it. After the
    // last stage it becomes null.
    if (GetPlayerWins() >= _milestone->Wins) setMilestoneForWins();
}

void ProgressionEvent::onWinLevel(const std::string&, int) {
    if (CanCount()) CountWins(1);
}

// ---------------------------------------------------------------------- Notices

void ProgressionEvent::registerForNotifications() {
    AnswerFor(NotificationCategory::ProgressionEvent_Start);
    AnswerFor(NotificationCategory::ProgressionEvent_End);
}

std::vector<NotificationDispatchInfo> ProgressionEvent::SetupNotifications(const DynamicDelayNotificationData& data) {
    constexpr int day = 86400;
    std::vector<std::string> replacements;
    if (data.Category == NotificationCategory::ProgressionEvent_Start)
        replacements = {std::to_string(GetWinsToCompleteAllMilestones()), std::to_string(TimeLeft() / day)};
    return MakeNotice(data, NotificationCategory::ProgressionEvent_Start, NotificationCategory::ProgressionEvent_End,
                      replacements);
}

std::vector<NotificationDispatchInfo> ProgressionEvent::MakeNotice(const DynamicDelayNotificationData& data,
                                                                   NotificationCategory start, NotificationCategory end,
                                                                   const std::vector<std::string>& replacements) const {
    if (!IsEnabled() || !_eventSchedule || !_scheduleConfig || (data.Category != start && data.Category != end))
        return {};
    constexpr int beforeTheEnd = 7200;
    bool isStart = data.Category == start;
    if (!isStart && (IsComplete() || IsAllPaid()) && _eventSchedule->IsEventDuplicate()) return {};
    // Who reads it on a day from midnight on is told of the next one.
    std::int64_t moment = isStart ? TimeOfStartNotice() : _eventSchedule->GetScheduledEndTime() - beforeTheEnd;
    // With an end at 10000 and the time at 2000, the notice comes in 800 seconds. At 4000 its
    // moment is past, the delay is negative, and none is made.
    std::int64_t delay = moment - _eventSchedule->GetNow();
    // The upper bound keeps the value within the int it is cast to below.
    if (delay < 1 || delay > INT32_MAX) return {};
    auto& pictures = GameConfig::instance().Notifications;
    auto* picture = pictures ? pictures->Find(data.NotificationId) : nullptr;
    return {{int(delay), Localizer::Key(data.TitleMessage), Localizer::Key(data.BodyMessage, replacements),
             picture ? picture->ImageUrl : "", "event" + EventKey()}};
}
