/*
 * Fills the panel of the team events and lets them take turns. Init fetches the events and starts
 * the cycle timer, and each tick may move on to the next event and renews the time left.
 * loadNextEvent shows what is known locally at once, then asks the challenge service for the
 * members' or the clans' standings. Those answers come later, so each is compared with the event
 * shown by then before the rows are built.
 */
#include "social/challenges/clan_event_controller.h"
#include "core/events/global_event.h"
#include "core/text/localizer.h"
#include "core/util/objects.h"
#include "core/util/safe_call.h"
#include "core/util/time.h"
#include "engine/base/clock.h"
#include "engine/render/text/label.h"
#include "engine/ui/image.h"
#include "events/placement_view.h"
#include "events/social_events_manager.h"
#include "services/device_manager.h"
#include "services/response_code.h"
#include "services/service_manager.h"
#include "services/social/clan_service.h"
#include "social/friends/clan_leaderboard_element.h"
#include "ui/menu_manager.h"
#include "ui/text_fixer.h"

static const Register<ClanEventController> registered("ClanEventController");

// In ticks of 100 nanoseconds: 30 s.
static constexpr std::int64_t Turn = 300000000;

void ClanEventController::Describe(Fields& fields) {
    ENGINE_FIELDS(IsPackLeaderboard, EventPrizeIcon, EventNameLabel, EventTimeLeftLabel, Placements);
    Rows.Describe(fields);
}
void ClanEventController::OnStart() { GlobalEvent->Tick.Register(this, &ClanEventController::onTick); }
void ClanEventController::OnDestroyed() { GlobalEvent->Tick.UnRegister(this, &ClanEventController::onTick); }

void ClanEventController::Init() {
    _isFailureTold = false;
    _cycleTimer.reset();
    auto events = SocialEventsManager::instance();
    _teamEvents = events ? events->GetTeamEvents() : decltype(_teamEvents)();
    // Returns before the timer exists, so onTick never picks an event from an empty list.
    if (_teamEvents.empty()) return;
    _cycleTimer.emplace(Turn, int(_teamEvents.size()));
    loadNextEvent();
    onTick();
}

void ClanEventController::loadNextEvent() {
    constexpr float CACHE_TIME = 3;
    // The timer's index was limited to the size of this list in Init, so the list must not be
    // replaced without a new timer.
    _currentEvent = _teamEvents[std::size_t(_cycleTimer->Index)];
    if (EventPrizeIcon) EventPrizeIcon->SetPicture(_currentEvent->GetIcon());
    if (EventNameLabel) FixedText(EventNameLabel, Localizer::Key("event_team_collection_title"));
    float now = float(engine::Time->RealTime());
    // Saves a request when the panel is opened again shortly after. Asked at 10.0 s, the same
    // event is not asked for again at 12.5 s, but it is at 13.5 s. Picture and name are set before
    // this and don't depend on it.
    if (_loadedEvent == _currentEvent->EventId() && now - _cacheTime <= CACHE_TIME) return;
    // Without an answer, the rows of another event would pass for its own.
    if (std::exchange(_loadedEvent, _currentEvent->EventId()) != _currentEvent->EventId()) Rows.Begin();
    _cacheTime = now;
    auto placements = IsPackLeaderboard ? _currentEvent->GetPersonalPlacements() : _currentEvent->GetClanPlacements();
    // A view whose rank has no placement is hidden: with prizes for ranks 1 and 2, the view of
    // rank 3 disappears. An unset view takes the end iterator too and is thus never dereferenced.
    for (auto& view : Placements) {
        auto placement = view ? placements.find(view->Rank) : placements.end();
        // It would promise what another event gives.
        CGUtil::SetActive(view, placement != placements.end());
        if (placement != placements.end()) view->InitFromPlacement(*placement->second);
    }
    LoadStandings();
}

void ClanEventController::LoadStandings() {
    auto& service = ServiceManager::ChallengeService();
    // Remembers the id at the time of asking. If the event has changed by the time the answer
    // comes, the answer is dropped.
    auto isCurrent = [this, id = _loadedEvent] { return _currentEvent && _currentEvent->EventId() == id; };
    auto showMembers = [this, isCurrent](bool success, const IChallengeService::Leaderboard& rows) {
        if (!isCurrent()) return;
        if (success) return LoadEventPackLeaderboard(rows);
        // The flag is touched only if the panel is visible, so a failure while it is hidden
        // doesn't use up the one message.
        if (Object().ActiveInTree() && !std::exchange(_isFailureTold, true))
            MenuManager->MessageUserIfError(ResponseCode::Failed);
    };
    // May run twice for one request, with the cached standings and with the new ones, and builds
    // the rows anew each time.
    auto showClans = [this, isCurrent](const IChallengeService::Standings& clans) {
        if (isCurrent()) loadedMatchLeaderboard(clans);
    };
    if (IsPackLeaderboard)
        service.GetClanLeaderboard(_loadedEvent, CGUtil::SafeAction(this, showMembers));
    else
        service.GetClansWithMatchLeaderboard(_loadedEvent, CGUtil::SafeAction(this, showClans));
}

void ClanEventController::LoadEventPackLeaderboard(const IChallengeService::Leaderboard& rows) {
    Rows.Begin();
    auto clan = ServiceManager::ClanService().MyClan();
    for (auto& row : rows) {
        auto member = clan ? clan->ClanPlayers.find(row.Id) : ClanModel::Players::iterator();
        // The test for the clan must come first, because without one the iterator belongs to no
        // container. Rows of players who are not in the clan now are left out.
        if (!clan || member == clan->ClanPlayers.end()) continue;
        // The function holds copies of row, player and event, so it stays valid after the answer
        // and the list of events are gone.
        Rows.Add([row, player = member->second, event = _currentEvent](ClanLeaderboardElement& entry) {
            entry.InitPlayerElement(row, player, event->GetPlayerRewards(row.Rank), event->GoalName());
        });
    }
    Rows.End();
}

void ClanEventController::loadedMatchLeaderboard(const IChallengeService::Standings& clans) {
    Rows.Begin();
    for (auto& standing : clans)
        Rows.Add([standing, event = _currentEvent](ClanLeaderboardElement& entry) {
            entry.InitClanElement(standing, standing.ClanData, event->GetClanRewards(standing.Rank), event->GoalName());
        });
    Rows.End();
}

void ClanEventController::onTick() {
    // Comes before the label is written, so that the time shown already belongs to the new event.
    if (_cycleTimer && _cycleTimer->OnTick()) {
        _cycleTimer->Next();
        loadNextEvent();
    }
    if (!EventTimeLeftLabel) return;
    // Without a network no event counts as active, but it goes on.
    bool runs = _currentEvent && (_currentEvent->IsActive() ||
                                  (!DeviceManager::IsDeviceConnectedToNetwork() && _currentEvent->TimeLeft() > 0));
    // Offline with 120 left the time is shown; with 0 left, or without an event, it is the text
    // for what is still to come.
    FixedText(EventTimeLeftLabel,
              runs ? Localizer::Key("challenge_time_left", {CGUtil::GetTimerString(double(_currentEvent->TimeLeft()))})
                   : Localizer::Key("event_coming_soon"));
}
