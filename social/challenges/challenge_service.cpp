/*
 * Joins the challenges of the client's manager with the configured events and offers them to the
 * game as team events. Each change that the manager tells of rebuilds both event lists, reusing
 * the event objects that are already there. Requests about progress, rewards and leaderboards are
 * passed on to the manager or to the match, and their errors are reduced to a success flag or a
 * null. The clan standings take two steps, first the match's leaderboard and then a search for the
 * clans in it, and are cached by challenge until the match is no longer current.
 */
#include "social/challenges/challenge_service.h"
#include "app/config/events/collection_config.h"
#include "app/config/game_config.h"
#include "app/store/redeemable_item.h"
#include "core/events/global_event.h"
#include "core/log/log.h"
#include "core/util/read_field.h"
#include "core/util/safe_call.h"
#include "events/placement_reward.h"
#include "events/team_collection_event.h"
#include "services/qubo_client.h"
#include "services/service_factory.h"
#include "services/social/clan_service.h"

using CGUtil::ReadField, gs::data::Dictionary, gs::data::List;

static const Register<ChallengeService> registered("ChallengeService");
static const DefaultService<IChallengeService, ChallengeService> usual("ChallengeService");

IChallengeManager* ChallengeService::Manager() const {
    return _enabled ? ServiceManager::QuboClient().ChallengeManager() : nullptr;
}

void ChallengeService::Init() {
    if (auto* manager = Manager()) manager->OnChallengeChanges.Register(this, &ChallengeService::updateCurrentMatches);
    updateCurrentMatches();
}
void ChallengeService::OnDestroyed() {
    // Asks the client directly and not through Manager(), which gives null while this is switched
    // off. The registration from Init would otherwise stay behind after Disable.
    if (auto* manager = ServiceManager::QuboClient().ChallengeManager())
        manager->OnChallengeChanges.UnRegister(this, &ChallengeService::updateCurrentMatches);
}
ChallengeService::Events ChallengeService::CurrentTeamEvents() const { return {_current.begin(), _current.end()}; }
ChallengeService::Events ChallengeService::UpcomingTeamEvents() const { return {_upcoming.begin(), _upcoming.end()}; }
void ChallengeService::Enable() {
    _enabled = true;
    updateCurrentMatches();
}
void ChallengeService::Disable() {
    _enabled = false;
    // Manager() is null from here on, so this empties both lists and the cache, and tells the
    // listeners that there is no event.
    updateCurrentMatches();
}

// ---------------------------------------------------------------------- Events

std::shared_ptr<TeamCollectionEvent> ChallengeService::EventFor(const std::shared_ptr<const Challenge>& challenge,
                                                                const TeamEvents& before) {
    auto known = std::ranges::find(before, challenge->ChallengeId, &TeamCollectionEvent::EventId);
    // The same object is handed on with new data, so whoever holds the event from an earlier list
    // sees the change too.
    if (known != before.end()) {
        (*known)->UpdateChallenge(challenge);
        return *known;
    }
    auto& configured = GameConfig::instance().Events->TeamCollection.Events;
    auto config = std::ranges::find(configured, challenge->ConfigId, &TeamCollectionEventConfig::_configId);
    // An empty ConfigId is refused even if it was found, since a configured event without an id
    // would match it.
    if (!challenge->ConfigId.empty() && config != configured.end())
        return std::make_shared<TeamCollectionEvent>(*config, challenge);
    Log::Warning("ChallengeService", "missing config for challenge");
    return nullptr;
}

void ChallengeService::updateCurrentMatches() {
    // A null manager leads through the same steps with empty lists, so nothing of the old state
    // remains.
    auto* manager = Manager();
    TeamEvents current, upcoming;
    // EventFor searches the lists of the previous run, so the members may be replaced only after
    // both loops. A challenge that moves from upcoming to current is not found in _current and
    // gets a new event object.
    for (auto& match : manager ? manager->CurrentMatches() : std::vector<std::shared_ptr<IChallengeMatch>>())
        if (auto event = EventFor(match, _current))
            current.push_back(std::move(event));
        else
            Log::Warning(this, "Invalid Match found for client, missing challenge event: " + match->ConfigId);
    // One whose time has come waits for its match.
    for (auto& challenge : manager ? manager->UpcomingChallenges() : std::vector<std::shared_ptr<Challenge>>())
        if (auto event = EventFor(challenge, _upcoming); event && event->TimeToStart() > 0)
            upcoming.push_back(std::move(event));
    _current = std::move(current);
    _upcoming = std::move(upcoming);
    // This also drops the callbacks that still wait for standings of a match that is gone. They
    // are not called.
    std::erase_if(_cachedLeaderboards, [this](auto& entry) {
        return std::ranges::find(_current, entry.first, &TeamCollectionEvent::EventId) == _current.end();
    });
    // Told after the members are set, so a listener that asks for the events gets the new ones. It
    // is told on each run, even if nothing has changed.
    GlobalEvent->TeamCollectionEventChanged.Tell(!_current.empty());
}

std::shared_ptr<IChallengeMatch> ChallengeService::GetMatch(std::string_view challengeId) const {
    auto* manager = Manager();
    return manager ? manager->GetMatch(challengeId) : nullptr;
}

void ChallengeService::UpdateProgress(std::string_view challengeId, int amount, const ProgressCallback& callback) {
    auto match = GetMatch(challengeId);
    if (!match) return callback(false, false);
    match->UpdateProgress(amount, [callback](ChallengeError error, bool participated) {
        callback(error == ChallengeError::None, participated);
    });
}

// ---------------------------------------------------------------------- Rewards

static std::optional<PlacementReward> PlacementIn(const Dictionary& payload) {
    // A placement needs a match id and at least one reward with an id. With the match "a" and two
    // rewards, one of them without an id, the other one is kept and the placement counts; with
    // none left the result is empty.
    constexpr auto REWARDS = "r", MATCHID = "m", CLANRANK = "cr", CLANAMOUNT = "cc", PLAYERRANK = "pr",
                   PLAYERAMOUNT = "pc";
    if (!payload) return std::nullopt;
    PlacementReward placement{.MatchId = ReadField<std::string>(payload, MATCHID),
                              .ClanRank = ReadField<int>(payload, CLANRANK),
                              .ClanCollected = ReadField<std::int64_t>(payload, CLANAMOUNT),
                              .PlayerRank = ReadField<int>(payload, PLAYERRANK),
                              .PlayerContribution = ReadField<int>(payload, PLAYERAMOUNT)};
    for (auto& entry : ReadField<List>(payload, REWARDS, List::New())) {
        auto reward = entry.AsDictionary();
        if (auto id = ReadField<std::string>(reward, "id"); !id.empty())
            placement.Rewards.push_back(RedeemableItem::Create(id, ReadField<int>(reward, "amount")));
    }
    if (!placement.MatchId.empty() && !placement.Rewards.empty()) return placement;
    Log::Warning("ChallengeService", "invalid reward object received - could not find necessary data");
    return std::nullopt;
}

void ChallengeService::GetRewards(std::string_view challengeId, const RewardsCallback& callback) {
    auto* manager = Manager();
    if (!manager) return callback(nullptr);
    manager->GetRewards(challengeId, [callback](ChallengeError error, const Dictionary& payload) {
        auto placement = error == ChallengeError::None ? PlacementIn(payload) : std::nullopt;
        // The pointer leads to a local value, so it is valid only during the callback. Who needs
        // the placement later must copy it.
        callback(placement ? &*placement : nullptr);
    });
}
void ChallengeService::ConfirmReward(std::string_view challengeId, const ConfirmCallback& callback) {
    auto* manager = Manager();
    if (!manager) return callback(false);
    manager->ConfirmReward(challengeId, [callback](ChallengeError error) { callback(error == ChallengeError::None); });
}

// ---------------------------------------------------------------------- Leaderboards

void ChallengeService::GetMatchLeaderboard(std::string_view challengeId, const LeaderboardCallback& callback) {
    auto match = GetMatch(challengeId);
    if (!match) return callback(false, {});
    match->GetMatchLeaderboard(
        [callback](ChallengeError error, const Leaderboard& rows) { callback(error == ChallengeError::None, rows); });
}

void ChallengeService::GetClanLeaderboard(std::string_view challengeId, const LeaderboardCallback& callback) {
    auto match = GetMatch(challengeId);
    if (!match) return callback(false, {});
    // Takes the rows by value because members without a row are added at the end. If the server
    // ranks a and b and the clan has a, b and c, then c follows with nothing but its id set.
    match->GetClanLeaderboard([callback](ChallengeError error, Leaderboard rows) {
        if (error != ChallengeError::None) return callback(false, rows);
        if (auto clan = ServiceManager::ClanService().MyClan())
            for (auto& [id, member] : clan->ClanPlayers)
                if (std::ranges::find(rows, id, &ChallengeLeaderboardData::Id) == rows.end())
                    rows.push_back({.Id = id});
        callback(true, rows);
    });
}

void ChallengeService::GetClansWithMatchLeaderboard(std::string_view challengeId, const StandingsCallback& callback) {
    // The view may end with this call, but the answer comes later, so the id is copied.
    std::string id(challengeId);
    auto& cached = _cachedLeaderboards[id];
    // Copied before the request, which can change the cache entry. The caller may be called twice,
    // first with these older standings and then with the new ones. If the request fails, the new
    // ones don't come.
    auto known = cached.standings;
    // Queued before the request is made, because GetMatchLeaderboard calls back at once when there
    // is no match, and that clears the queue.
    cached.waiting.push_back(callback);
    // Looks the entry up again by its id instead of holding the reference, since
    // updateCurrentMatches may have erased it before the answer.
    auto refresh = [this, id](bool success, const Leaderboard& rows) {
        if (success)
            FindClans(id, rows);
        else
            _cachedLeaderboards[id].waiting.clear();
    };
    GetMatchLeaderboard(id, CGUtil::SafeAction(this, refresh));
    if (known) callback(*known);
}

void ChallengeService::FindClans(const std::string& challengeId, const Leaderboard& rows) {
    std::vector<std::string> ids;
    for (auto& row : rows) ids.push_back(row.Id);
    auto take = [this, challengeId, rows](const ClanSearchResult& found) { TakeStandings(challengeId, rows, found); };
    ServiceManager::ClanService().Search(ids, CGUtil::SafeAction(this, take));
}

void ChallengeService::TakeStandings(const std::string& challengeId, const Leaderboard& rows,
                                     const ClanSearchResult& found) {
    auto& cached = _cachedLeaderboards[challengeId];
    // The queue is emptied before anyone is called, so a callback that asks again lands in a new
    // queue and doesn't disturb the loop below. One answer serves all who wait by then.
    auto waiting = std::exchange(cached.waiting, {});
    // The older standings stay in the cache; those who waited are not called.
    if (found.error) return;
    Standings standings;
    // Keeps the order of the leaderboard and leaves out clans that the search didn't return: rows
    // A, B, C with C and A found give A, C.
    for (auto& row : rows) {
        auto clan = std::ranges::find(found.clans, row.Id, &ClanModel::UniqueID);
        if (clan != found.clans.end()) standings.push_back({row, *clan});
    }
    cached.standings = standings;
    // Passes the local copy, as a callback may cause the cache entry to be replaced or erased.
    for (auto& callback : waiting) callback(standings);
}
