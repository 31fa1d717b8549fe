/*
 * Builds the events from the configuration and the server's answer, wakes and ends them by the
 * clock, and passes levels, finds and questions on to them. There are three groups: _events with
 * single windows, _scheduledEvents with the shops, series and races, and the team events, which
 * are asked of the challenge service each time. LoadEventData replaces the first two groups, and
 * onTick and InitScheduledEvents call it once a new configuration is flagged. The order within
 * _scheduledEvents matters, because Find takes the first match and so decides which event speaks
 * for its kind. The Chain methods line up dialogs and rewards for the return to the world.
 */
#include "events/social_events_manager.h"
#include "app/config/events/collection_config.h"
#include "app/config/game_config.h"
#include "app/game/current_level.h"
#include "app/game/game_manager.h"
#include "app/game/world_touch.h"
#include "app/player/player_state.h"
#include "app/player/player_tutorials.h"
#include "app/player/state_key.h"
#include "board/model/block_model.h"
#include "core/constants/links.h"
#include "core/constants/times.h"
#include "core/events/global_event.h"
#include "core/log/log.h"
#include "core/util/time.h"
#include "events/catwalk_event.h"
#include "events/collection/collection_event.h"
#include "events/end_of_content_event.h"
#include "events/gold_guise_event.h"
#include "events/mine_event.h"
#include "events/out_of_levels_event.h"
#include "events/progression/first_win_event.h"
#include "events/progression/lost_lore_event.h"
#include "events/race/meadow_race_event.h"
#include "events/steps/event_reward_steps.h"
#include "events/steps/event_steps.h"
#include "events/steps/race_steps.h"
#include "events/streaks/slow_and_steady_event.h"
#include "events/team_collection_event.h"
#include "gs/data/errors.h"
#include "gs/data/json.h"
#include "services/qubo_client.h"
#include "services/service_factory.h"
#include "services/service_manager.h"
#include "services/social/challenge_service.h"
#include "services/time_manager.h"
#include "ui/novelty.h"
#include "ui/steps/common_steps.h"

static const DefaultService<ISocialEventsManager, SocialEventsManager> usual;

// The class of events whose instances the server names: "RazirevizezEvent_12".
static constexpr std::string_view raceKind = "RazirevizezEvent";

// Null if the registered service is of another class, so callers have to test the result.
engine::Ref<SocialEventsManager> SocialEventsManager::instance() {
    return dynamic_cast<SocialEventsManager*>(&ServiceManager::SocialEventsManager());
}

SocialEventsManager::SocialEventsManager() {
    GlobalEvent->Tick.Register(this, &SocialEventsManager::onTick);
    PlayerState::PlayerStateChanged().Register(this, &SocialEventsManager::onStateChanged);
}
SocialEventsManager::~SocialEventsManager() {
    // Both sources of events can live longer than this object, so what the constructor registered
    // is taken back here. Otherwise the next tick would call into a destroyed manager.
    GlobalEvent->Tick.UnRegister(this, &SocialEventsManager::onTick);
    PlayerState::PlayerStateChanged().UnRegister(this, &SocialEventsManager::onStateChanged);
}

// ---------------------------------------------------------------------- Which events there are

void SocialEventsManager::Init() {
    // Just a flag is set here, since the news may come in the middle of a level. The loading waits
    // for onTick or InitScheduledEvents.
    ServiceManager::QuboClient().ConfigChangedEvent.Register(this, [this] { _hasNewConfig = true; });
    LoadEventData();
}

void SocialEventsManager::LoadData() { LoadEventData(); }

void SocialEventsManager::LoadEventData() {
    // Cleared before anything else, because CreateScheduledEvents can lead into
    // InitScheduledEvents, which would load everything a second time while the flag still stands.
    _hasNewConfig = false;
    _events.clear();
    for (auto& config : GameConfig::instance().Events->Collection.Events)
        _events.push_back(std::make_shared<::CollectionEvent>(config));
    for (auto& config : GameConfig::instance().Events->GoldGuise.Events)
        _events.push_back(std::make_shared<GoldGuiseEvent>(config));
    for (auto& config : GameConfig::instance().Events->BalloonPlatform.Events)
        _events.push_back(std::make_shared<EndOfContentEvent>(config));
    for (auto& event : _events) {
        // Init sets the window, so a status printed before it would show an event without its
        // times.
        event->Init();
        event->PrintEventStatus();
    }
    // This empties _scheduledEvents, the races included. That is why the races are built again
    // from _pvpData afterwards and not before.
    CreateScheduledEvents();
    // The last answer counts until the next one comes.
    InitPVPEvents();
    AskForPVPEvents();
}

bool SocialEventsManager::LacksPVPEvents() const {
    // True after a failed request, or when the last one was sent a day ago or more.
    return _lacksPVPEvents || CGUtil::GetUTCSeconds() - _askedForPVPEvents >= GameConst::DAY_IN_SECONDS;
}
void SocialEventsManager::AskForPVPEvents() {
    // Both are set before the request goes out, so that one still under way isn't sent again by
    // the next caller. A failure sets the flag again and so allows another try.
    _lacksPVPEvents = false;
    _askedForPVPEvents = CGUtil::GetUTCSeconds();
    auto keep = [this](const gs::data::Dictionary& answer) {
        Log::Debug("SocialEventsManager", "GET PVP EVENTS DATA {0}", gs::data::JSON::Stringify(answer));
        SetPVPEvents(answer);
    };
    auto fail = [this](const gs::APIError& error) {
        _lacksPVPEvents = true;
        Log::Debug("SocialEventsManager", error.what());
    };
    ServiceManager::QuboClient().GetPVPEvents(this, keep, fail);
}

// An event that stands alone in its section.
template <class Event, class Config>
static void AddShop(std::vector<SocialEventsManager::ScheduledEvent>& events, const Config& config) {
    // A shop that is switched off gets no object at all, so Find has nothing to return for it.
    if (!config.Enabled) return;
    auto event = std::make_shared<Event>();
    event->SetConfig(config);
    events.push_back(std::move(event));
}

static bool HasPresentRun(const SocialEventsManager::ScheduledEvent& event) {
    // Asks whether the start stored in the player's state still fits a window of this
    // configuration, which means that the player's run came from it.
    return event->ScheduleConfig()->HasWindowAt(PlayerState::GetLong(event->EventKey() + EventSchedule::START_TS));
}

template <class Event, class List>
static void Add(std::vector<SocialEventsManager::ScheduledEvent>& events, const Section<List>& section) {
    if (!section) return;
    // A position and not an iterator, because push_back may move the vector. It also keeps the
    // partition below to the events of this call: if A, B and C are added and the stored run
    // belongs to C, they end as C, A, B, and those added earlier stay where they are.
    auto before = std::ptrdiff_t(events.size());
    for (auto& config : section->Events) {
        auto event = std::make_shared<Event>();
        event->SetEnabled(section->Enabled, section->LevelRequirement);
        event->SetConfig(config);
        events.push_back(std::move(event));
    }
    // It may still have to pay, before another one of its kind begins.
    std::stable_partition(events.begin() + before, events.end(), &HasPresentRun);
}

void SocialEventsManager::CreateScheduledEvents() {
    // Has to be asked before the list is emptied. It tells a reload during play from the first
    // load, where the events wait for InitScheduledEvents to be called from outside.
    bool wereInUse = std::ranges::any_of(_scheduledEvents, &BaseEvent::Initialized);
    // The old events step down before their successors are made, so that two objects never act for
    // the same run.
    for (auto& event : _scheduledEvents) event->StepDown();
    _scheduledEvents.clear();
    auto& config = GameConfig::instance();
    Add<ProgressionEvent>(_scheduledEvents, config.ProgressionEvents);
    Add<FirstWinEvent>(_scheduledEvents, config.FirstWinEvents);
    Add<WinStreakEvent>(_scheduledEvents, config.WinStreakEvents);
    Add<LostLoreEvent>(_scheduledEvents, config.LostLoreEvents);
    Add<SlowAndSteadyEvent>(_scheduledEvents, config.SlowAndSteadyEvents);
    if (auto& keys = config.OutOfLevelsEvent) {
        auto event = std::make_shared<OutOfLevelsEvent>();
        event->SetConfig(*keys);
        _scheduledEvents.push_back(std::move(event));
    }
    AddShop<::MineEvent>(_scheduledEvents, config.Events->Mine);
    AddShop<::CatwalkEvent>(_scheduledEvents, config.Events->Catwalk);
    // The new objects haven't been initialized, and when the old ones already were, nobody else
    // may call for it soon.
    if (wereInUse) InitScheduledEvents();
}

// These events wait for a feature instead of a level, and nothing else unlocks it.
static void Unlock(const char* feature, const auto& config) {
    // The last condition makes repeated calls harmless: a feature that is already unlocked isn't
    // unlocked again.
    if (config.Enabled && PlayerState::CurrentLevel() >= config.LevelRequirement &&
        !PlayerState::IsTutorialCompleted({}, feature))
        PlayerState::TutorialFeatureUnlock(feature, true);
}
static void UnlockShops() {
    auto& events = *GameConfig::instance().Events;
    Unlock(::MineEvent::FEATURE, events.Mine);
    Unlock(::CatwalkEvent::FEATURE, events.Catwalk);
}

void SocialEventsManager::InitScheduledEvents() {
    // A reload asks for the races itself, hence the else. It also has to come before the loop,
    // which would otherwise initialize events that are about to be replaced.
    if (_hasNewConfig)
        LoadEventData();
    else if (LacksPVPEvents())
        AskForPVPEvents();
    UnlockShops();
    // The list is a copy that shares ownership, so an Init that changes _scheduledEvents neither
    // breaks the loop nor destroys the event it runs on.
    for (auto& event : GetScheduledEventsList()) event->Init();
}
void SocialEventsManager::InitWaitingEvents() {
    UnlockShops();
    // Unlike InitScheduledEvents this leaves running events alone and loads nothing.
    for (auto& event : GetScheduledEventsList())
        if (!event->Initialized()) event->Init();
}

void SocialEventsManager::onTick() {
    // What counts a level, or still has something to show of it, isn't replaced meanwhile.
    if (_hasNewConfig && ServiceManager::WorldTouch().IsWorldIdle() && TimeManager::IsSyncedNow()) LoadEventData();
    // Both checks compare the last SetActive with the present state, so a change is reported until
    // SetActive has taken note of it.
    auto changes = [](auto& event) { return event->CheckChangeToActive() || event->CheckChangeToInactive(); };
    // Most ticks end here, before the lists are joined and copied.
    if (std::ranges::none_of(_events, changes) && std::ranges::none_of(GetTeamEvents(), changes)) return;
    auto events = AllSocialEvents();
    for (auto& event : events)
        if (event->CheckChangeToActive()) event->SetActive(true);
    // Those that begin are told first, those that end after them. Both loops go over the same
    // copy, so a handler may change the manager's own lists.
    for (auto& event : events)
        if (event->CheckChangeToInactive()) event->SetActive(false);
}

// What another device of the player did comes after the start, or in the middle of a level.
void SocialEventsManager::onStateChanged() {
    for (auto& event : _events) event->Refresh();
    for (auto& event : _scheduledEvents)
        if (event->Initialized()) event->Refresh();
}

// ---------------------------------------------------------------------- Questions

std::vector<SocialEventsManager::ScheduledEvent> SocialEventsManager::GetScheduledEventsList() const {
    return _scheduledEvents;
}

BaseEvent* SocialEventsManager::Find(const std::type_info& kind, bool (*isWanted)(const BaseEvent&)) const {
    // The class has to match exactly; an event of a derived class isn't found. With several
    // matches the first in the list wins, which gives the order made by Add and InitPVPEvents its
    // meaning. The pointer is owned by the list and doesn't outlast a reload.
    for (auto& event : _scheduledEvents)
        if (auto& candidate = *event; typeid(candidate) == kind && isWanted(candidate)) return event.get();
    return nullptr;
}

bool SocialEventsManager::IsInCharge(const BaseEvent& event) const {
    auto& kind = typeid(event);
    // One event speaks for its kind: the first active one, else the first with a run of its own,
    // else simply the first. If A has a run to settle and B is active, B is in charge; once B is
    // over, A is, if it stands before B or B has no run.
    auto* inCharge = Find(kind, [](const BaseEvent& other) { return other.IsActive(); });
    if (!inCharge)
        inCharge = Find(kind, [](const BaseEvent& other) { return other.Schedule() && other.Schedule()->IsOwnRun(); });
    if (!inCharge) inCharge = Find(kind, [](const BaseEvent&) { return true; });
    return &event == inCharge;
}
bool SocialEventsManager::IsOwed(const std::type_info& kind) const {
    return Find(kind, [](const BaseEvent& event) { return event.CanCollectReward(); });
}

std::vector<std::shared_ptr<TeamCollectionEvent>> SocialEventsManager::GetTeamEvents() const {
    std::vector<std::shared_ptr<TeamCollectionEvent>> events;
    for (auto& event : ServiceManager::ChallengeService().CurrentTeamEvents())
        if (auto team = std::dynamic_pointer_cast<TeamCollectionEvent>(event)) events.push_back(std::move(team));
    return events;
}
std::vector<std::shared_ptr<SocialEvent>> SocialEventsManager::AllSocialEvents() const {
    // The manager's own events come first and the team events after them. WarnOnGameEnd counts on
    // this when it uses the size of _events as the border.
    auto events = _events;
    for (auto& event : GetTeamEvents()) events.push_back(event);
    return events;
}

SocialEventsManager::Events SocialEventsManager::GetActiveEvents() const {
    Events active;
    for (auto& event : AllSocialEvents())
        if (event->IsActive()) active.push_back(event);
    return active;
}
SocialEventsManager::Events SocialEventsManager::GetUpcomingEvents() const {
    Events upcoming;
    const std::type_info* last = nullptr;
    for (auto& owned : _events) {
        SocialEvent& event = *owned;
        auto& kind = typeid(event);
        // One upcoming event is shown for each unbroken row of a kind. With three collections, the
        // first active and two to come, just the second is listed. This relies on LoadEventData
        // adding the events kind by kind, and takes the first by position, not by time.
        if (event.IsActive() || event.TimeToStart() <= 0 || (last && *last == kind)) continue;
        upcoming.push_back(owned);
        last = &kind;
    }
    for (auto& event : ServiceManager::ChallengeService().UpcomingTeamEvents()) upcoming.push_back(event);
    return upcoming;
}

namespace {
// An event with a schedule, as lists show it.
class ListedEvent : public ISocialEvent {
public:
    // The event is tested before each use, so a null one is shown as inactive and without time
    // left, and a tap on it does nothing.
    explicit ListedEvent(BaseEvent& event) : _event(&event) {}
    std::string Name() const override {
        // Only the harvest has none.
        std::string name = _event ? _event->Name() : "";
        return name.empty() ? "Progression" : name;
    }
    bool IsActive() const override { return _event && _event->IsActive(); }
    std::int64_t TimeLeft() const override { return _event ? _event->TimeLeft() : 0; }
    void ShowEventInfo() override {
        if (_event) _event->Tapped();
    }
    bool CanShowIntro() const override { return false; }
    bool CanShowRewards() const override { return false; }
    void SetIntroSeen(bool) override {}

private:
    engine::Ref<BaseEvent> _event;
};
}

SocialEventsManager::Events SocialEventsManager::GetRunningEvents() const {
    Events running;
    // Several events of a kind can stand in the list, and IsInCharge lets one of them through, so
    // that a kind isn't shown twice.
    for (auto& event : GetScheduledEventsList())
        if (event->IsActive() && IsInCharge(*event)) running.push_back(std::make_shared<ListedEvent>(*event));
    auto others = GetActiveEvents();
    running.insert(running.end(), others.begin(), others.end());
    return running;
}

// A run on the endless path isn't won: it counts for none of them.
static bool IsOnEndlessPath() { return CurrentLevel::IsLocation(LevelLocation::ENDOFCONTENT); }

std::vector<PrefailData> SocialEventsManager::GetPrefailData() const {
    std::vector<PrefailData> losses;
    if (IsOnEndlessPath()) return losses;
    // Without IsInCharge two events of the same kind could both announce a loss for the same
    // level.
    for (auto& event : _scheduledEvents)
        if (auto loss = event->GetPrefailData(); loss && IsInCharge(*event)) losses.push_back(std::move(*loss));
    return losses;
}

std::optional<LevelMedal> SocialEventsManager::GetLevelMedal() const {
    if (IsOnEndlessPath()) return std::nullopt;
    if (auto lore = LostLoreEvent::instance())
        return LevelMedal{lore->GetPrefailData()->Sprite, lore->GetTextForCurrentLevel(),
                          lore->GetNumForCurrentLevel()};
    // Only first tries are golden. In a race later ones count, too.
    auto first = FirstWinEvent::instance();
    auto race = MeadowRaceEvent::instance();
    auto medal = first ? first->GetMedalForLevel() : Medal::NONE;
    // A first win counts here just with gold. If it offers anything less, the race decides, and
    // without a race there is no medal. With gold from the first win the race isn't asked.
    if (medal != Medal::GOLD) medal = race ? race->GetMedalForLevel() : Medal::NONE;
    if (medal == Medal::NONE) return std::nullopt;
    return LevelMedal{FirstWinEvent::GetSpriteForMedal(medal), FirstWinEvent::GetTextForMedal(medal)};
}

std::vector<PrefailData> SocialEventsManager::GetLevelGains() const {
    std::vector<PrefailData> gains;
    if (auto first = FirstWinEvent::instance(); first && first->GetAnimatePostGameWin())
        gains.push_back({FirstWinEvent::GetSpriteForMedal(Medal::GOLD), 1});
    if (auto lore = LostLoreEvent::instance(); lore && lore->GetAnimatePostGameWin())
        gains.push_back({lore->GetPrefailData()->Sprite, lore->BooksEarnedInRound()});
    return gains;
}

// Its stage is paid already. The talk about it and the chest wait in the world.
static bool IsNestNext() {
    // Before the state machine exists nothing can wait in it, so the answer is no.
    auto& machine = GameManager->ActionFSM;
    return machine && machine->ContainsStateInStack("ActionCollectionEventRewards");
}

bool SocialEventsManager::IsPendingPostGameRewards() const {
    return IsNestNext() || std::ranges::any_of(_scheduledEvents, [](auto& event) {
               return event->CanCollectReward() || event->CanCollectLeaderboardRewards();
           });
}

std::string SocialEventsManager::EndOfContentLevel() const {
    auto path = EndOfContentEvent::Get();
    return path ? path->GetLevelName() : "";
}
int SocialEventsManager::EndOfContentBestScore() const {
    auto path = EndOfContentEvent::Get();
    return path ? path->BestScore() : 0;
}
bool SocialEventsManager::IsEndOfContentTimeOver() const {
    // Away from the endless path the answer is false. On it, a missing event counts as time that
    // is over, so that the run can end.
    return IsOnEndlessPath() && (!EndOfContentEvent::Get() || EndOfContentEvent::Played()->IsPlayTimeOver());
}

// The leading colons are needed: inside this class the bare name means the method and not the
// event's class.
ICatwalkEvent* SocialEventsManager::CatwalkEvent() { return ::CatwalkEvent::instance().Get(); }
IMineEvent* SocialEventsManager::MineEvent() { return ::MineEvent::instance().Get(); }
ICollectionEvent* SocialEventsManager::CollectionEvent() { return ::CollectionEvent::Get().Get(); }

void SocialEventsManager::OpenEvent(std::string_view link) {
    BaseEvent* event = nullptr;
    if (link == GameConst::LINK_FASHION) event = ::CatwalkEvent::instance().Get();
    if (link == GameConst::LINK_VOV) event = ::MineEvent::instance().Get();
    // Reached for an unknown link as well as for a shop that has no instance.
    if (!event) return;
    // The notice tells that it begins, and may have brought the player back just now.
    event->CatchUp();
    if (event->IsActive()) event->Tapped();
}

// ---------------------------------------------------------------------- Levels

// Without a network no event is active, but levels begin and end all the same.
static bool HearsOfLevels(const SocialEvent& event) { return event.IsActive() || event.IsOpen(); }

void SocialEventsManager::StartLevel(const CurrentLevel& level) {
    for (auto& event : AllSocialEvents())
        if (HearsOfLevels(*event)) event->HandleLevelStart(level);
}
void SocialEventsManager::WinLevel(const CurrentLevel& level) {
    for (auto& event : AllSocialEvents())
        if (HearsOfLevels(*event)) event->HandleLevelWon(level);
}
void SocialEventsManager::CompleteLevel(bool won, const CurrentLevel& level) {
    // The answer is there when the world asks which events begin.
    if (LacksPVPEvents()) AskForPVPEvents();
    // Social events hear of lost levels, too, and the return below must not come before them.
    for (auto& event : AllSocialEvents())
        if (HearsOfLevels(*event)) event->HandleLevelComplete(won, level);
    // The lion has few golden levels, and draws each of them anew.
    if (!won || level.LevelLocation != LevelLocation::GOLDGUISE) return;
    for (auto& event : _scheduledEvents) event->ForgetLevelAttempts(level);
}

void SocialEventsManager::Collect(std::string_view name) {
    // The same find can count for the player's own collection and for each team event at once.
    if (auto event = ::CollectionEvent::Get()) event->Collect(name);
    for (auto& event : GetTeamEvents()) event->Collect(name);
}
void SocialEventsManager::CollectFeedback() {
    if (auto event = ::CollectionEvent::Get()) event->ResetCollectedForFeedback();
    for (auto& event : GetTeamEvents()) event->ResetCollectedForFeedback();
}
bool SocialEventsManager::Needs(const BlockModel& piece) const {
    // Asks the player's own collection alone; what team events collect has no say here.
    auto event = ::CollectionEvent::Get();
    return event && event->Needs(piece.ToString());
}

bool SocialEventsManager::WarnOnGameEnd(const Answer& accept, const Answer& decline) {
    auto events = AllSocialEvents();
    // What the clan would lose comes first.
    std::ranges::rotate(events, events.begin() + std::ptrdiff_t(_events.size()));
    // One warning at most is shown, because exactly one of the two callbacks may come. With three
    // own events and one team event the rotation puts the team event in front. If nobody warns,
    // neither callback is called and the caller has to go on by itself.
    auto event = std::ranges::find_if(events, &SocialEvent::ShouldWarnOnGameEnd);
    if (event == events.end()) return false;
    (*event)->ShowWarningOnGameEnd(accept, decline);
    return true;
}

// An introduction waits for a return to the world on which nothing else opens. But a match of clans is soon over.
static void ChainIntro(const std::shared_ptr<SocialEvent>& event) {
    // The lambda holds a share of the event, so it survives a reload between chaining and running.
    Chain<ActionFunction>([event] {
        bool hasTime = !std::dynamic_pointer_cast<TeamCollectionEvent>(event);
        // CanShowIntro is asked again because time passes before this step runs: the event may be
        // over by then, or its introduction seen.
        if ((hasTime && !Novelty::HasRoom()) || !event->CanShowIntro()) return;
        event->ShowIntro();
        // ShowIntro only chains its steps. This pushes them, so that they run now and not behind
        // what else is waiting.
        GameManager->ActionFSM->PushChain();
    });
}

void SocialEventsManager::ChainEventDialogs() {
    for (auto& event : AllSocialEvents()) {
        // The thanks for a stage introduce the next one. Whoever was asked for that first would be asked twice.
        if (event->CanShowRewards()) event->ShowRewards();
        if (event->CanShowIntro()) ChainIntro(event);
    }
}

void SocialEventsManager::ChainEventRewards() {
    // The chest of the nest brings these, too.
    if (!IsNestNext()) Chain<ActionProgressionEventRewards>();
    Chain<ActionWinStreakEventRewards>();
    Chain<ActionCollectMineReward>();
    Chain<ActionCatwalkProgress>();
    Chain<ActionCollectCatwalkReward>();
}

// ---------------------------------------------------------------------- Races

static gs::data::Dictionary RacesOf(const gs::data::Dictionary& answer) {
    // A missing answer and an answer without events both give null, which callers take as no news
    // and not as an empty list.
    auto* events = answer ? answer.Find("events") : nullptr;
    return events ? events->AsDictionary() : nullptr;
}

void SocialEventsManager::SetPVPEvents(const gs::data::Dictionary& answer) {
    // Stored first, since both calls below read it. New races are added before the old ones are
    // dropped.
    _pvpData = answer;
    InitPVPEvents();
    RemoveOldPVPEvents();
}

gs::data::Dictionary SocialEventsManager::GetPVPEvent(std::string_view eventId) const {
    auto events = RacesOf(_pvpData);
    auto* event = events ? events.Find(eventId) : nullptr;
    return event ? event->AsDictionary() : nullptr;
}

std::vector<SerializedRedeemableItem> SocialEventsManager::GetRewardsForPVPEvent(std::string_view eventId) const {
    std::vector<SerializedRedeemableItem> rewards;
    auto event = GetPVPEvent(eventId);
    auto list = event ? gs::data::Data::Opt<gs::data::List>(event, "finalRewards") : nullptr;
    if (!list) return rewards;
    for (auto& entry : list) {
        SerializedRedeemableItem item{gs::data::Data::Opt<std::string>(entry, "type"),
                                      gs::data::Data::Opt<int>(entry, "amount")};
        // Entries without a type or with an amount below 1 are left out, so the list can be
        // shorter than the server's.
        if (!item.Id.empty() && item.Count >= 1) rewards.push_back(std::move(item));
    }
    return rewards;
}

static std::shared_ptr<MeadowRaceEvent> AsRace(const SocialEventsManager::ScheduledEvent& event) {
    return std::dynamic_pointer_cast<MeadowRaceEvent>(event);
}

// Those without a schedule come last.
static std::int64_t StartOf(const SocialEventsManager::ScheduledEvent& event) {
    return event->ScheduleConfig() ? event->ScheduleConfig()->GetStartTime() : INT64_MAX;
}

void SocialEventsManager::InitPVPEvents() {
    auto events = RacesOf(_pvpData);
    if (!events) return;
    // Settled before races are added. Outside of an idle world new races stay uninitialized until
    // InitWaitingEvents or InitScheduledEvents reaches them.
    bool areInUse =
        std::ranges::any_of(_scheduledEvents, &BaseEvent::Initialized) && ServiceManager::WorldTouch().IsWorldIdle();
    for (auto [id, value] : events) {
        auto entry = value.AsDictionary();
        if (!entry) continue;
        // Exactly one underscore is allowed. RazirevizezEvent_12 splits into the kind and 12,
        // while RazirevizezEvent and RazirevizezEvent_1_2 are logged and skipped.
        auto split = id.find('_');
        if (split == id.npos || id.find('_', split + 1) != id.npos) {
            Log::Error("SocialEventsManager",
                       "initPVPEvents: event id is wrong format: {0}. Format must be '<EventType>_<SubId>'", id);
            continue;
        }
        if (id.substr(0, split) != raceKind) continue;
        // Found by its full id, a known race is updated in place, so a repeated answer doesn't
        // double it.
        auto known = std::ranges::find_if(_scheduledEvents,
                                          [&](auto& event) { return AsRace(event) && event->EventId() == id; });
        bool isNew = known == _scheduledEvents.end();
        auto race = isNew ? std::make_shared<MeadowRaceEvent>() : AsRace(*known);
        try {
            race->SetEnabled(gs::data::Data::Opt<bool>(entry, "Enabled"),
                             gs::data::Data::Opt<int>(entry, "LevelRequirement"));
            race->InitFromJson(std::string(id), std::string(id.substr(split + 1)), entry);
        } catch (const gs::Error& malformed) {
            // The way into the world leads through here.
            Log::Error("SocialEventsManager", "{0} can't be read: {1}", id, malformed.what());
            continue;
        }
        // Comes after the try block, so a new race that couldn't be read never enters the list. A
        // known one stays in it.
        if (isNew) _scheduledEvents.push_back(race);
        if (areInUse) race->Init();
    }
    // The partition moves the races to the end and returns just that part, which is then sorted by
    // start. So Find meets the earliest race first, and the other events keep their order.
    auto races = std::ranges::stable_partition(_scheduledEvents, [](auto& event) { return !AsRace(event); });
    std::ranges::stable_sort(races, {}, &StartOf);
}

// What the player did in a race goes once the server has forgotten it. One that still runs is only missing in an answer
// from before it began: another device of the player has joined it.
void SocialEventsManager::RemoveOldPVPEvents() {
    auto events = RacesOf(_pvpData);
    // Without a list nothing may be removed, or a faulty answer would wipe out every race of the
    // player.
    if (!events) return;
    // Without what is stored it would begin anew.
    std::erase_if(_scheduledEvents, [&](auto& event) {
        bool isOld = AsRace(event) && !events.Has(event->EventId());
        if (isOld) event->StepDown();
        return isOld;
    });
    // This second part looks at the stored records, which may belong to races that have no object
    // in the list.
    auto known = PlayerState::GetValue(raceKind).AsDictionary();
    if (!known) return;
    // The ids are gathered first, so that nothing is removed from the player's state while its
    // dictionary is being walked.
    std::vector<std::string> old;
    for (auto [id, race] : known) {
        bool isOver = PlayerState::GetLong(StateKey(raceKind, id) + EventSchedule::END_TS) <= CGUtil::GetUTCSeconds();
        // Records are kept under the short id, but the server uses the full one: 12 has to become
        // RazirevizezEvent_12 before it can be looked up.
        if (isOver && !events.Has(gs::data::Format("{0}_{1}", raceKind, id))) old.emplace_back(id);
    }
    for (auto& id : old) PlayerState::Remove(StateKey(raceKind, id));
}
