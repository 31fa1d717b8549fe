/*
 * Gives players who have finished the main levels a set of levels to win, where each win is a key
 * and keys open chests. When all keys are won the event rests until midnight UTC, and onTick then
 * deals a new set. If main levels are added meanwhile, an unfinished set may be played for one
 * more day before End. Levels, attempts, dates and marks live in PlayerState under EventKey(), so
 * loadExistingData can decide after a restart whether to resume, deal or end. Chests that are
 * still owed are paid before a set is replaced or the event ends.
 */
#include "events/out_of_levels_event.h"
#include "app/config/game_config.h"
#include "app/config/notification_config.h"
#include "app/game/current_level.h"
#include "app/game/game_manager.h"
#include "app/game/world_touch.h"
#include "app/player/player_change.h"
#include "app/player/player_state.h"
#include "app/player/state_key.h"
#include "app/store/player_rewards.h"
#include "app/store/redeemable_item.h"
#include "app/store/reward_kinds.h"
#include "core/constants/menus.h"
#include "core/constants/times.h"
#include "core/events/global_event.h"
#include "core/text/localizer.h"
#include "core/util/time.h"
#include "engine/base/random.h"
#include "events/event_menu.h"
#include "events/social_events_manager.h"
#include "gs/data/date_text.h"
#include "services/service_manager.h"
#include "services/time_manager.h"
#include "ui/menu_manager.h"
#include "ui/steps/common_steps.h"
#include "ui/steps/reward_steps.h"

// ---------------------------------------------------------------------- Its days

// Moments before the first date that can be written count as that.
static std::int64_t ReadTime(const std::string& key) {
    return CGUtil::GetUTCSecondsFromDateTime(CGUtil::ParseDateTime(PlayerState::GetString(key)));
}
// Dates are stored as text and have to be in the form that ReadTime parses.
static void WriteTime(const std::string& key, std::int64_t seconds) {
    std::string text;
    gs::data::AppendDate(text, CGUtil::GetDateTimeFromSeconds(seconds));
    PlayerState::SetValue(key, text);
}

std::int64_t OutOfLevelsSchedule::GetStartTime() const { return ReadTime(_startKey); }
void OutOfLevelsSchedule::SetStartTime(std::int64_t time) { WriteTime(_startKey, time); }
std::int64_t OutOfLevelsSchedule::GetSavedEndTime() const { return ReadTime(_endKey); }
void OutOfLevelsSchedule::SaveEndTime(std::int64_t time) { WriteTime(_endKey, time); }
std::int64_t OutOfLevelsSchedule::GetNow() const {
    return CGUtil::GetUTCSecondsFromDateTime(DefaultServerTime::GetServerDate());
}

std::unique_ptr<EventSchedule> OutOfLevelsEvent::MakeSchedule() const {
    return std::make_unique<OutOfLevelsSchedule>(EventKey());
}
void OutOfLevelsEvent::setEventTime() {
    // Taking off the remainder gives the start of the UTC day. With 86400 seconds in a day, a time
    // of 200000 has a remainder of 27200, so the day runs from 172800 to 259200.
    auto now = _eventSchedule->GetNow(), midnight = now - now % GameConst::DAY_IN_SECONDS;
    _eventSchedule->SetStartTime(midnight);
    _eventSchedule->SaveEndTime(midnight + GameConst::DAY_IN_SECONDS);
}
std::int64_t OutOfLevelsEvent::TimeLeft() const {
    // The saved end means something only during the rest or the added day. At other times the hunt
    // has no limit and this returns 0, so 0 alone does not mean that time has run out.
    bool hasEnd = _eventSchedule && (IsOnCooldown() || GetEventExtended());
    return hasEnd ? std::max<std::int64_t>(_eventSchedule->GetSavedEndTime() - _eventSchedule->GetNow(), 0) : 0;
}

// A clock that was ahead for a while would have the player wait until its date.
void OutOfLevelsEvent::KeepEndWithinADay() {
    // setEventTime moves the start to today's midnight, which is not after now, so the next tick
    // leaves the dates alone. The schedule must exist here.
    if (_eventSchedule->GetStartTime() > _eventSchedule->GetNow()) setEventTime();
}

// ---------------------------------------------------------------------- Questions

engine::Ref<OutOfLevelsEvent> OutOfLevelsEvent::instance() {
    auto events = SocialEventsManager::instance();
    // May be null, and an event that is found need not be active, so callers check both.
    return events ? events->GetScheduledEvent<OutOfLevelsEvent>() : nullptr;
}
OzmEvent<>& OutOfLevelsEvent::EventStatusChanged() const { return GlobalEvent->OutOfLevelsEventChanged; }

std::string OutOfLevelsEvent::Name() const { return Localizer::Key("keys_title"); }
void OutOfLevelsEvent::SetConfig(const OutOfLevelsEventConfig& config) {
    _config = config;
    SetStages(nullptr, config.Milestones);
}

// Whoever waited for a clock that can be trusted would have nothing to play.
void OutOfLevelsEvent::Init() {
    if (IsEnabled())
        Begin();
    else
        SwitchOff();
}

// Another device may have dealt new levels.
void OutOfLevelsEvent::Refresh() {
    // fetchLevels empties the list first. Without a saved record that would throw away the levels
    // held in memory.
    if (PlayerState::HasValue(EventKey() + LEVELS)) fetchLevels();
    ProgressionEvent::Refresh();
}

bool OutOfLevelsEvent::IsOutOfLevels() { return PlayerState::MaxLevelCompleted() >= GameConfig::MaxPlayableLevel(); }

int OutOfLevelsEvent::GetMaxLevel() const { return PlayerState::GetInt(EventKey() + MAX_LEVEL); }
void OutOfLevelsEvent::SetMaxLevel(int level) {
    if (level != GetMaxLevel()) PlayerState::SetValue(EventKey() + MAX_LEVEL, level);
}
bool OutOfLevelsEvent::GetEventExtended() const { return PlayerState::GetBool(EventKey() + EXTENDED); }
void OutOfLevelsEvent::SetEventExtended(bool extended) {
    if (extended != GetEventExtended()) PlayerState::SetValue(EventKey() + EXTENDED, extended);
}
bool OutOfLevelsEvent::CanExtendEvent() const {
    // Holds the main level reached when the set was dealt, and End sets it to 0. Say a set was
    // dealt at 500 and more main levels then appear: the player is no longer out of levels but
    // still at 500 or beyond, so the unfinished set may go on for a day.
    int dealtAt = GetMaxLevel();
    return dealtAt && PlayerState::CurrentLevel() >= dealtAt && !GetEventExtended() && !IsComplete() &&
           !IsOutOfLevels();
}

// Without levels or chests there is nothing to play for.
bool OutOfLevelsEvent::IsEnabled() const {
    bool canRun = _config.Enabled && GetWinsToCompleteAllMilestones() > 0 && _config.GetLevelCount() > 0;
    // The last condition keeps the added day running, because CanExtendEvent turns false as soon
    // as that day is granted.
    return canRun && (IsOutOfLevels() || CanExtendEvent() || GetEventExtended());
}
bool OutOfLevelsEvent::IsActive() const { return IsEnabled() && _isActive && Initialized(); }

std::string OutOfLevelsEvent::GetLevel() const {
    // The number of wins is also the index of the next level: after 3 wins it is _levels[3], the
    // fourth. A lost level therefore comes again until it is won. The name is empty when there is
    // nothing to play.
    std::size_t next = GetPlayerWins();
    return IsActive() && !IsOnCooldown() && next < _levels.size() ? _levels[next] : "";
}

void OutOfLevelsEvent::IncrementAttempts(std::string_view levelName) {
    PlayerState::IncrementInt(StateKey(EventKey() + LEVEL_ATTEMPTS, levelName), 1);
}
int OutOfLevelsEvent::GetAttempts(std::string_view levelName) const {
    return PlayerState::GetInt(StateKey(EventKey() + LEVEL_ATTEMPTS, levelName));
}

std::optional<PrefailData> OutOfLevelsEvent::GetPrefailData() const {
    if (!IsActive() || !CurrentLevel::IsLocation(LevelLocation::OUT_OF_LEVELS)) return std::nullopt;
    return PrefailData{RedeemableItem::Sprite("reward_key")};
}

// ---------------------------------------------------------------------- Its levels

void OutOfLevelsEvent::loadExistingData() {
    KeepEndWithinADay();
    if (IsOutOfLevels()) {
        // Main levels finished since the last deal call for a fresh set, even if the old one is
        // not done.
        bool isNew = PlayerState::MaxLevelCompleted() > GetMaxLevel();
        bool hasRested = IsComplete() && _eventSchedule->IsSavedTimeExpired();
        if (isNew || hasRested) return DealForToday();
        Resume();
        // The configuration may ask for more keys than there were levels.
        if (!IsComplete() && GetLevel().empty()) DealForToday();
        return;
    }
    if (IsComplete()) {
        // Has to come before End, which clears _initialized. CanCollectReward would then be false
        // and the chests would go unpaid.
        PayAll();
        return End();
    }
    if (!GetEventExtended()) {
        // The mark is saved together with the dates, so loading again during the added day does
        // not start that day anew.
        SetEventExtended(true);
        setEventTime();
    }
    Resume();
}

void OutOfLevelsEvent::Resume() {
    _isActive = true;
    // Where that can't be read, no key would count, and a hunt has no end.
    SetEventStarted(true);
    fetchLevels();
    setMilestoneForWins();
    // Comes last, because an open menu redraws itself from the levels and milestones on this
    // signal.
    EventStatusChanged().Invoke();
}

void OutOfLevelsEvent::DealForToday() {
    // StartEvent does nothing while this mark is set, so a new set would not be announced.
    SetEventStarted(false);
    // Remembered so that the next load does not take the same progress for new and deal again.
    SetMaxLevel(PlayerState::MaxLevelCompleted());
    loadNewData();
}

void OutOfLevelsEvent::loadNewData() {
    // Pays by the old wins and milestones, so it has to run before anything of the new set is put
    // in place.
    PayAll();
    SetEventExtended(false);
    selectLevels();
    saveLevels();
    ProgressionEvent::loadNewData();
}

void OutOfLevelsEvent::StartEvent() {
    if (GetEventStarted()) return;
    SetEventStarted(true);
    IsTold = false;
    // Midnight may come in the middle of another level, and Play may lead to the page before.
    WhenWorldIsQuiet([] {
        // This may run much later, so the event is looked up again instead of being captured.
        // IsTold is checked only now, as the player may have opened the menu in the meantime.
        if (auto keys = instance(); keys && !keys->IsTold)
            MenuManager->PushMenuState(GameConst::OUT_OF_LEVELS_EVENT_POPUP, GameStateGroup::NONE);
    });
}

// None comes twice, unless there are too few.
void OutOfLevelsEvent::selectLevels() {
    std::vector<std::string> all, left;
    for (auto& pool : _config.LevelPools)
        for (auto& name : pool.Names()) all.push_back(name);
    _levels.clear();
    for (int i = 0; i < GetWinsToCompleteAllMilestones() && !all.empty(); i++) {
        // Draws are taken out of left, which is refilled when it runs dry. With 5 names and 7 wins
        // needed, the first five draws use up the list and two more come from a fresh copy.
        if (left.empty()) left = all;
        // The upper bound has to be exclusive, since an index equal to the size would point past
        // the last name.
        auto drawn = left.begin() + engine::Random->Range(0, int(left.size()));
        _levels.push_back(*drawn);
        left.erase(drawn);
    }
}

void OutOfLevelsEvent::saveLevels() {
    // Attempts of the last set go first, so a level that is dealt again starts from zero.
    PlayerState::Remove(EventKey() + LEVEL_ATTEMPTS);
    std::string names;
    for (auto& level : _levels) {
        PlayerState::SetValue(StateKey(EventKey() + LEVEL_ATTEMPTS, level), 0);
        // Names are joined as "a,b,c" and fetchLevels splits them at the commas, so a level name
        // must not contain one.
        if (!names.empty()) names += ',';
        names += level;
    }
    PlayerState::SetValue(EventKey() + LEVELS, names);
}

void OutOfLevelsEvent::fetchLevels() {
    _levels.clear();
    auto names = PlayerState::GetString(EventKey() + LEVELS);
    for (std::size_t begin = 0; begin < names.size();) {
        // After the last name find returns npos, which min turns into the length. For "a1,b2" the
        // pieces are 0 to 2 and 3 to 5, then begin is 6 and the loop ends. An empty text gives no
        // levels.
        auto end = std::min(names.find(',', begin), names.size());
        _levels.push_back(names.substr(begin, end - begin));
        begin = end + 1;
    }
}

bool OutOfLevelsEvent::PurchaseReset() {
    PlayerChange purchase;
    auto reset = std::make_shared<ResetOutOfLevelsItem>(1);
    if (!PlayerState::Exchange("ResetOutOfLevels", ResourceType::Coins, _config.ResetCost, {reset})) {
        MenuManager->PushMenuState(GameConst::Menu_OutOfCoinsMenu, GameStateGroup::WORLD);
        return false;
    }
    // Reached only once the payment has gone through. On failure the old set stays, and false
    // tells the menu to make way for the one about coins.
    loadNewData();
    return true;
}

// ---------------------------------------------------------------------- Keys and chests

void OutOfLevelsEvent::onStartLevel(LevelLocation location) {
    if (location == LevelLocation::OUT_OF_LEVELS) IncrementAttempts(GameManager->CurrentLevel->Name());
}

void OutOfLevelsEvent::onWinLevel(const std::string&, int) {
    if (!CurrentLevel::IsLocation(LevelLocation::OUT_OF_LEVELS)) return;
    if (CanCount()) CountWins(1);
    if (GetPlayerWins() < GetWinsToCompleteAllMilestones()) return;
    SetComplete(true);
    // Sets the end of the rest: whoever wins the last key at 15:00 UTC waits nine hours. On an
    // added day the dates are already set and must not move.
    if (!GetEventExtended()) setEventTime();
    EventStatusChanged().Invoke();
}

// The last chest is still to be opened when all keys are won.
bool OutOfLevelsEvent::CanCollectReward() const {
    return Initialized() && GetRewardsCollected() < GetMilestonesCompleted();
}

void OutOfLevelsEvent::PayAll() {
    RewardsToShow chests{.Title = Localizer::Key("congratulations"), .Subtitle = Localizer::Key(RewardText())};
    while (CanCollectReward()) {
        // GetRewards stands for the chest that is next in line, so it is read before CollectReward
        // moves on. The loop ends only because collecting brings the count up to the milestones
        // completed.
        chests.Add(RedeemableItem::Create(GetRewards()));
        CollectReward();
    }
    // All chests appear in one menu, and none is pushed when nothing was owed. Without a state
    // machine they are still collected, just not shown.
    if (auto& machine = GameManager->ActionFSM; machine && !chests.Rewards.empty())
        machine->PushLast(std::make_shared<ActionRewardsMenu>(std::move(chests)));
}

void OutOfLevelsEvent::Tapped() {
    if (!IsActive()) return;
    // Otherwise it would wait there until the level is left.
    if (EventMenu::IsAroundLevel())
        OpenMenu(GameConst::OUT_OF_LEVELS_EVENT_MENU);
    else
        GameManager->ActionFSM->PushNext(
            std::make_shared<ActionMenu>(GameConst::OUT_OF_LEVELS_EVENT_MENU, GameStateGroup::NONE));
}

// ---------------------------------------------------------------------- Its end

void OutOfLevelsEvent::onTick() {
    if (!_eventSchedule) return;
    KeepEndWithinADay();
    if (CanCollectReward()) {
        // Chests come before everything else. Until the world is idle and they are collected, no
        // new set is dealt and the event does not end.
        if (ServiceManager::WorldTouch().IsWorldIdle()) CollectRewardsAction();
        return;
    }
    bool isOver = _eventSchedule->IsSavedTimeExpired();
    // The key of the level that the player is in still counts.
    bool isInLevel = CurrentLevel::IsLocation(LevelLocation::OUT_OF_LEVELS);
    // A finished set is replaced once its rest is over. On an added day the event ends when time
    // is up, though not while one of its levels is being played, or as soon as the set is
    // complete.
    if (IsOnCooldown() && isOver)
        DealForToday();
    else if (!IsOutOfLevels() && GetEventExtended() && ((isOver && !isInLevel) || IsComplete()))
        End();
}

void OutOfLevelsEvent::End() {
    _initialized = false;
    // With no level and no extension on record, CanExtendEvent stays false, so the event can't be
    // enabled again until the player runs out of main levels.
    SetMaxLevel(0);
    SetEventExtended(false);
    _isActive = false;
    unregisterForEvents();
    // Sent after _isActive is cleared, so an open menu finds the event inactive and closes.
    EventStatusChanged().Invoke();
}

// ---------------------------------------------------------------------- Notices

void OutOfLevelsEvent::registerForNotifications() { AnswerFor(NotificationCategory::OutOfLevels_Refresh); }

std::vector<NotificationDispatchInfo> OutOfLevelsEvent::SetupNotifications(const DynamicDelayNotificationData& data) {
    if (data.Category != NotificationCategory::OutOfLevels_Refresh || !IsOnCooldown()) return {};
    auto delay = TimeLeft();
    // The delay is passed on as an int, and a rest that is already over needs no notice.
    if (delay < 1 || delay > INT32_MAX) return {};
    auto& pictures = GameConfig::instance().Notifications;
    auto* picture = pictures ? pictures->Find(data.NotificationId) : nullptr;
    return {{int(delay), Localizer::Key(data.TitleMessage), Localizer::Key(data.BodyMessage),
             picture ? picture->ImageUrl : "", "event" + EventKey()}};
}
