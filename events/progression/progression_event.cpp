#include "events/progression/progression_event.h"
#include "app/config/game_config.h"
#include "app/config/notification_config.h"
#include "app/game/game_manager.h"
#include "app/player/player_change.h"
#include "app/player/player_state.h"
#include "app/store/player_rewards.h"
#include "app/store/redeemable_item.h"
#include "core/constants/menus.h"
#include "core/events/global_event.h"
#include "core/text/localizer.h"
#include "events/social_events_manager.h"
#include "events/steps/event_reward_steps.h"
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
void ProgressionEvent::SetStages(std::shared_ptr<const IScheduleConfig> schedule, std::vector<Stage> milestones) {
    _scheduleConfig = std::move(schedule);
    _milestones = std::move(milestones);
    _milestone = nullptr;
    int before = 0;
    for (auto& stage : _milestones) {
        stage.IncrementalWins = stage.Wins - before;
        before = stage.Wins;
    }
}

bool ProgressionEvent::IsInCharge() const {
    auto events = SocialEventsManager::instance();
    return events && events->IsInCharge(*this);
}

// ---------------------------------------------------------------------- Stages

int ProgressionEvent::GetPlayerWins() const { return PlayerState::GetInt(EventKey() + WINS); }
void ProgressionEvent::SetPlayerWins(int wins) { PlayerState::SetValue(EventKey() + WINS, wins); }
int ProgressionEvent::GetRewardsCollected() const { return PlayerState::GetInt(EventKey() + REWARDS); }
void ProgressionEvent::ClearCounters() {
    SetPlayerWins(0);
    PlayerState::SetValue(EventKey() + REWARDS, 0);
}

void ProgressionEvent::setMilestoneForWins() {
    int wins = GetPlayerWins();
    auto next = std::ranges::find_if(_milestones, [wins](auto& stage) { return stage.Wins > wins; });
    _milestone = next == _milestones.end() ? nullptr : &*next;
}

int ProgressionEvent::GetWinsTowardsMilestone() const {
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
    return &_milestones[std::max(reached - 1, 0)];
}

// ---------------------------------------------------------------------- Rewards

bool ProgressionEvent::CanCollectReward() const {
    return Initialized() && !IsComplete() && GetRewardsCollected() < GetMilestonesCompleted() && IsInCharge();
}

std::vector<SerializedRedeemableItem> ProgressionEvent::GetRewards() const {
    std::size_t next = GetRewardsCollected();
    return next < _milestones.size() ? _milestones[next].Rewards : std::vector<SerializedRedeemableItem>();
}

void ProgressionEvent::CollectReward() {
    PlayerChange payment;
    PlayerState::AddGameBonus(RedeemableItem::Create(GetRewards()), EventKey() + "_reward", false);
    int paid = PlayerState::IncrementInt(EventKey() + REWARDS, 1);
    if (paid >= int(_milestones.size())) End();
}

void ProgressionEvent::CollectRewardsAction() {
    GameManager->PushState(std::make_shared<ActionProgressionEventRewards>());
}

// ---------------------------------------------------------------------- Runs

void ProgressionEvent::loadExistingData() {
    setMilestoneForWins();
    if (!IsOwed()) return BaseEvent::loadExistingData();
    // The tick pays, and then ends the run.
    _isActive = CanCollectReward();
    EventStatusChanged().Invoke();
}

void ProgressionEvent::loadNewData() {
    ClearCounters();
    setMilestoneForWins();
    BaseEvent::loadNewData();
}

// All events of a kind share their counters, so a stage that one of them owes keeps all others from a new run.
bool ProgressionEvent::IsOwed() const {
    auto events = SocialEventsManager::instance();
    return events && events->IsOwed(typeid(*this));
}

void ProgressionEvent::onTick() {
    if (!IsOwed()) return BaseEvent::onTick();
    if (CanCollectReward() && GameManager->IsWorldIdle()) CollectRewardsAction();
}

void ProgressionEvent::OpenMenu(std::string menu) {
    GameManager->PushState(std::make_shared<ActionMenu>(std::move(menu), GameStateGroup::NONE));
}
void ProgressionEvent::OpenMenuLast(std::string menu) {
    if (auto& machine = GameManager->ActionFSM)
        machine->PushLast(std::make_shared<ActionMenu>(std::move(menu), GameStateGroup::NONE));
}

void ProgressionEvent::Tapped() { OpenMenu(GameConst::PROGRESSION_EVENT_MENU); }
void ProgressionEvent::StartEvent() {
    SetEventStarted(true);
    OpenMenuLast(GameConst::PROGRESSION_EVENT_MENU);
}

// ---------------------------------------------------------------------- Levels

void ProgressionEvent::registerForEvents() {
    BaseEvent::registerForEvents();
    GlobalEvent->MovesLeftInLevel.Register(this, &ProgressionEvent::onWinLevel);
    GlobalEvent->StartLevel.Register(this, &ProgressionEvent::onStartLevel);
}
void ProgressionEvent::unregisterForEvents() {
    BaseEvent::unregisterForEvents();
    GlobalEvent->MovesLeftInLevel.UnRegister(this, &ProgressionEvent::onWinLevel);
    GlobalEvent->StartLevel.UnRegister(this, &ProgressionEvent::onStartLevel);
}

void ProgressionEvent::onStartLevel(LevelLocation) {
    if (IsInCharge()) IncrementLevelAttempts(GameManager->CurrentLevel.get(), EventKey());
}

void ProgressionEvent::RememberProgress() {
    _lastMilestoneWins = GetWinsToCompleteMilestone();
    _lastWinsTowardsMilestone = GetWinsTowardsMilestone();
}

void ProgressionEvent::onWinLevel(const std::string&, int) {
    if (!IsActive() || !_milestone || !GetEventStarted() || !IsInCharge()) return;
    RememberProgress();
    int wins = PlayerState::IncrementInt(EventKey() + WINS, 1);
    if (wins >= _milestone->Wins) setMilestoneForWins();
}

// ---------------------------------------------------------------------- Notices

void ProgressionEvent::registerForNotifications() {
    AnswerFor(NotificationCategory::ProgressionEvent_Start);
    AnswerFor(NotificationCategory::ProgressionEvent_End);
}

std::vector<NotificationDispatchInfo> ProgressionEvent::SetupNotifications(const DynamicDelayNotificationData& data) {
    if (!IsEnabled() || !_eventSchedule) return {};
    constexpr int twoHours = 7200, day = 86400;
    std::int64_t now = _eventSchedule->GetNow(), untilEnd = _eventSchedule->GetScheduledEndTime() - now, delay = 0;
    std::vector<std::string> replacements;
    if (data.Category == NotificationCategory::ProgressionEvent_End) {
        delay = untilEnd - twoHours;
    } else if (data.Category == NotificationCategory::ProgressionEvent_Start) {
        delay = _eventSchedule->GetScheduledStartTime() - now;
        replacements = {std::to_string(GetWinsToCompleteAllMilestones()), std::to_string(untilEnd / day)};
    }
    if (delay < 1 || delay > INT32_MAX) return {};
    auto& pictures = GameConfig::instance().Notifications;
    auto* picture = pictures ? pictures->Find(data.NotificationId) : nullptr;
    return {{int(delay), Localizer::Key(data.TitleMessage), Localizer::Key(data.BodyMessage, replacements),
             picture ? picture->ImageUrl : "", "event" + EventKey()}};
}
