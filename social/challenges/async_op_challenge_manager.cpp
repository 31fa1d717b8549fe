/*
 * Keeps the challenges of the player's clan in step with the server and remembers them between
 * runs. A list comes in through oobProcessResponse, ProcessUpcoming notes which of its challenges
 * run now, and FetchPendingMatches asks for their matches. TakeMatch then moves a challenge from
 * the upcoming ones to _currentMatches, where GetRewards and ConfirmReward find it. _ts is the
 * stamp of the list last taken over, and _oobState decides what the next request says.
 */
#include "social/challenges/async_op_challenge_manager.h"
#include "core/constants/times.h"
#include "core/log/log.h"
#include "core/util/time.h"
#include "engine/base/scheduler.h"
#include "gs/clients/clan/clan_manager.h"
#include "gs/core/client.h"
#include "gs/core/servertime/server_time.h"
#include "gs/data/data.h"
#include "social/challenges/async_op_challenge_match.h"
#include "social/challenges/challenge_async_op.h"

using gs::data::Data, gs::data::Dictionary, gs::data::List, gs::data::Value;

// What travels beside the server's answers, and what is stored.
static constexpr auto OOB_KEY = "chm", OOB_CHALLENGELIST = "c", OOB_TS = "ts", OOB_ACK = "a", OOB_FETCH = "fcc",
                      OOB_MATCH = "m";
// Stored records are read by these keys, so a changed key would leave earlier records unread.
static constexpr auto UPCOMING = "up", MATCHES = "m", COMPLETED = "c", CLAN = "clan";

// In milliseconds after the end of a match. Later the server refuses its reward.
static constexpr std::int64_t PAID_FOR = 14ll * GameConst::DAY_IN_SECONDS * 1000;

AsyncOpChallengeManager::AsyncOpChallengeManager(gs::Client& client)
    : _client(client), _clientLife(dynamic_cast<engine::Owner*>(&client)) {
    // _stored has to be set before the clan's events are registered, since OnDisconnect persists
    // through it.
    _stored = client.Persistence().Register(*this, "AsyncOpChallengeManager");
    client.ClanManager().OnDisconnect.Register(this, [this](const gs::clan::ClanManagerEventArgs&) { OnDisconnect(); });
    client.ClanManager().OnConnect.Register(this, [this](const gs::clan::ClanManagerEventArgs&) { OnConnect(); });
    client.OOB().Register(OOB_KEY, *this);
}
AsyncOpChallengeManager::~AsyncOpChallengeManager() {
    // The client may be gone before this manager, and its OOB must not be touched then.
    if (_clientLife.Alive()) _client.OOB().Unregister(OOB_KEY);
}

void AsyncOpChallengeManager::OnConnect() {
    // The player may have changed the clan on another device.
    auto clan = _client.ClanManager().currentClan();
    // What is held belongs to the earlier clan and is dropped before the new id is taken. Without
    // a remembered id there is nothing to compare, and everything stays.
    if (clan && !_clanId.empty() && clan->id() != _clanId) OnDisconnect();
    if (clan) _clanId = clan->id();
    // With the old stamp kept, a list that bears the same one would only be acknowledged, and what
    // OnDisconnect has emptied would stay empty.
    _ts = 0;
    _oobState = OOBState::REQUEST;
}
void AsyncOpChallengeManager::OnDisconnect() {
    _upcomingChallenges.clear();
    _currentMatches.clear();
    _pendingChallengeIds.clear();
    _completedChallengeMatches.clear();
    TellOfChange();
}

void AsyncOpChallengeManager::TellOfChange() {
    _stored->Persist();
    OnChallengeChanges.Tell();
}

// ---------------------------------------------------------------------- The list

Value AsyncOpChallengeManager::oobBuildRequest() {
    // Each state is sent once, as building the request sets it back to IDLE. ACK sends the stamp
    // alone, REQUEST adds the command to fetch the list.
    switch (std::exchange(_oobState, OOBState::IDLE)) {
    case OOBState::IDLE: return {};
    case OOBState::ACK: return Data::Obj(OOB_ACK, _ts);
    case OOBState::REQUEST: return Data::Obj("cmd", OOB_FETCH, OOB_ACK, _ts);
    }
    return {};
}

void AsyncOpChallengeManager::oobProcessResponse(const Value& part) {
    if (!part.IsDictionary() || !Data::Has<std::int64_t>(part, OOB_TS)) return;
    auto ts = Data::Get<std::int64_t>(part, OOB_TS);
    auto list = Data::Has<List>(part, OOB_CHALLENGELIST) ? Data::Get<List>(part, OOB_CHALLENGELIST) : nullptr;
    // With _ts at 100, a part stamped 100 is only acknowledged. One stamped 120 with a list is
    // taken over and _ts becomes 120; without a list it makes the next request ask for one. A
    // lower stamp is ignored unless it brings a list.
    if (ts == _ts) {
        _oobState = OOBState::ACK;
    } else if (list) {
        // Nobody has anything to get from these any more.
        auto forgotten = IsClockValid() ? CGUtil::GetEpochMilliseconds() - PAID_FOR : 0;
        // A finished match without participation goes at once, one with it 14 days after its end.
        // Without a valid clock the limit is 0, so none goes for its age.
        std::erase_if(_currentMatches, [=](auto& match) {
            return match->Finished() && (!match->Participated() || match->EndDate < forgotten);
        });
        ProcessUpcoming(list);
        _ts = ts;
        _oobState = OOBState::ACK;
        TellOfChange();
        FetchPendingMatches();
    } else if (ts > _ts) {
        _oobState = OOBState::REQUEST;
    }
}

void AsyncOpChallengeManager::ProcessUpcoming(const List& list) {
    _upcomingChallenges.clear();
    _pendingChallengeIds.clear();
    for (auto& record : list) {
        auto challenge = std::make_shared<Challenge>(record.AsDictionary());
        // A challenge without an id can't be asked for, and one that already has a match must not
        // be listed as upcoming too.
        if (challenge->ChallengeId.empty() || Find(challenge->ChallengeId)) continue;
        // Of two with the same id the later one counts.
        std::erase_if(_upcomingChallenges,
                      [&](auto& earlier) { return earlier->ChallengeId == challenge->ChallengeId; });
        _upcomingChallenges.push_back(std::move(challenge));
    }
    // Both ends of the period count as running. A challenge that starts later becomes pending only
    // when this method runs again after its start.
    auto now = CGUtil::GetEpochMilliseconds();
    for (auto& challenge : _upcomingChallenges)
        if (challenge->StartDate <= now && now <= challenge->EndDate)
            _pendingChallengeIds.insert(challenge->ChallengeId);
}

std::vector<std::shared_ptr<Challenge>> AsyncOpChallengeManager::UpcomingChallenges() const {
    return _upcomingChallenges;
}

// ---------------------------------------------------------------------- Matches

void AsyncOpChallengeManager::Ask(const char* operation, const Dictionary& data, Success success, Callback failure) {
    // This holds more than the SDK's callbacks have room for.
    auto read = std::make_shared<std::function<void(const Dictionary&)>>(
        [success = std::move(success), failure = std::move(failure)](const Dictionary& result) {
            ChallengeAsyncOp::HandleAsyncResponse(result, success, failure);
        });
    // Only the shared pointer is captured, and it keeps both callbacks alive until the answer
    // comes.
    _client.AsyncOp(operation, data, this, [read](const Dictionary& result) { (*read)(result); });
}
bool AsyncOpChallengeManager::HasClan() const { return bool(_client.ClanManager().currentClan()); }
bool AsyncOpChallengeManager::IsClockValid() const { return _client.ServerTime().IsClockValid(); }

// What can't be fetched waits for the next list.
void AsyncOpChallengeManager::FetchPendingMatches() {
    // TakeMatch erases from the set this loop walks, so answers have to come after the loop and
    // not from within Ask. Each callback has its own copy of the id, as the set may be cleared in
    // the meantime.
    for (auto& id : _pendingChallengeIds)
        Ask(
            "challenge.match", Data::Obj("id", id), [this, id](const Dictionary& payload) { TakeMatch(id, payload); },
            [](ChallengeError) {});
}

void AsyncOpChallengeManager::TakeMatch(const std::string& challengeId, const Dictionary& payload) {
    auto* given = payload.Find(OOB_MATCH);
    auto match = given ? given->AsDictionary() : nullptr;
    if (!match)
        return Log::Warning("AsyncOpChallengeManager",
                            "There was a match received for a missing challenge: " + challengeId);
    auto challenge = std::ranges::find(_upcomingChallenges, challengeId, &Challenge::ChallengeId);
    // The challenge may have gone while the answer was under way, for instance through
    // OnDisconnect. Its match is then dropped.
    if (challenge == _upcomingChallenges.end()) return;
    // The match is made from the server's record together with the fields of its challenge. The
    // clone keeps the payload as it came.
    auto record = Data::Clone(match);
    Data::AddAll(record, (*challenge)->ToObject());
    // The challenge's fields are read before this, since the iterator is invalid afterwards.
    _upcomingChallenges.erase(challenge);
    _pendingChallengeIds.erase(challengeId);
    auto taken = std::make_shared<AsyncOpChallengeMatch>(*this, record);
    // Another device of the player has brought something.
    if (taken->Participated()) _completedChallengeMatches.insert(taken->Id());
    _currentMatches.push_back(std::move(taken));
    // The clan is noted along with its match, so that OnConnect can later tell whether the match
    // still belongs to the player's clan.
    if (auto clan = _client.ClanManager().currentClan()) _clanId = clan->id();
    TellOfChange();
}

std::vector<std::shared_ptr<IChallengeMatch>> AsyncOpChallengeManager::CurrentMatches() const {
    return {_currentMatches.begin(), _currentMatches.end()};
}
std::shared_ptr<AsyncOpChallengeMatch> AsyncOpChallengeManager::Find(std::string_view challengeId) const {
    auto match = std::ranges::find(_currentMatches, challengeId, &Challenge::ChallengeId);
    return match == _currentMatches.end() ? nullptr : *match;
}
std::shared_ptr<IChallengeMatch> AsyncOpChallengeManager::GetMatch(std::string_view challengeId) const {
    return Find(challengeId);
}

void AsyncOpChallengeManager::MarkComplete(const std::string& matchId) {
    // Marking the same match again writes nothing, as insert reports whether the id is new.
    if (_completedChallengeMatches.insert(matchId).second) _stored->Persist();
}

// ---------------------------------------------------------------------- Rewards

ChallengeError AsyncOpChallengeManager::Check(const std::shared_ptr<AsyncOpChallengeMatch>& match) const {
    // The order decides which error is given: without a clan even an unknown challenge yields
    // NotInClan. The null test must come before the id is read.
    if (!HasClan()) return ChallengeError::NotInClan;
    if (!match) return ChallengeError::NotFound;
    if (!match->Id().empty()) return ChallengeError::None;
    Log::Error("AsyncOpChallengeManager", "Missing match id for challenge: " + match->ChallengeId);
    return ChallengeError::Unknown;
}

void AsyncOpChallengeManager::GetRewards(std::string_view challengeId, RewardsCallback callback) {
    auto match = Find(challengeId);
    // These errors are answered before the method returns, without asking the server.
    if (auto error = Check(match); error != ChallengeError::None) return callback(error, nullptr);
    Ask(
        "challenge.rewards", Data::Obj("id", match->Id()),
        [callback](const Dictionary& payload) { callback(ChallengeError::None, payload); },
        [callback](ChallengeError error) { callback(error, nullptr); });
}

void AsyncOpChallengeManager::ConfirmReward(std::string_view challengeId, Callback callback) {
    auto match = Find(challengeId);
    if (auto error = Check(match); error != ChallengeError::None) return callback(error);
    // Only a match that counts as completed can be collected. Its id comes from MarkComplete, from
    // TakeMatch or from the stored record.
    if (!_completedChallengeMatches.contains(match->Id())) return callback(ChallengeError::InvalidState);
    auto end = [this, match, callback](const Dictionary&) {
        // The captured pointer keeps the match alive after this, so its id can still be read
        // below.
        std::erase(_currentMatches, match);
        _completedChallengeMatches.erase(match->Id());
        // TellOfChange isn't used here because it would persist before the callback has run.
        OnChallengeChanges.Tell();
        callback(ChallengeError::None);
        // What was paid reaches the disk first. If the game ends in between, it asks for the same reward again.
        engine::After(this, 1, [this] { _stored->Persist(); });
    };
    Ask("challenge.collect", Data::Obj("id", match->Id()), end, callback);
}

// ---------------------------------------------------------------------- What it remembers

template <class Items> static List ListOf(const Items& items) {
    auto list = List::New();
    for (auto& item : items) list.Add(item);
    return list;
}

Dictionary AsyncOpChallengeManager::persist(const std::string&) {
    auto record = Dictionary::New();
    auto upcoming = List::New(), matches = List::New();
    for (auto& challenge : _upcomingChallenges) upcoming.Add(challenge->ToObject());
    for (auto& match : _currentMatches) matches.Add(match->ToObject());
    if (upcoming.Count()) record.Set(UPCOMING, upcoming);
    if (matches.Count()) record.Set(MATCHES, matches);
    if (!_completedChallengeMatches.empty()) record.Set(COMPLETED, ListOf(_completedChallengeMatches));
    // The clan's id is stored only to say whose matches these are. Without matches it is left out,
    // and OnConnect has nothing to compare after the next start.
    if (matches.Count()) record.Set(CLAN, _clanId);
    return record;
}

void AsyncOpChallengeManager::recover(const std::string&, std::uint32_t storedVersion, const Dictionary& blob) {
    // A stored version of 0 leaves everything as it is.
    if (!storedVersion) return;
    _currentMatches.clear();
    _completedChallengeMatches.clear();
    _clanId = Data::Opt<std::string>(blob, CLAN);
    for (auto& record : Data::Opt<List>(blob, MATCHES, List::New())) {
        if (!record.IsDictionary()) continue;
        _currentMatches.push_back(std::make_shared<AsyncOpChallengeMatch>(*this, record.AsDictionary()));
    }
    for (auto& id : Data::Opt<List>(blob, COMPLETED, List::New()))
        if (id.IsText()) _completedChallengeMatches.emplace(id.Text());
    // The matches are restored before this, because ProcessUpcoming leaves out challenges that
    // already have one. It also works out the pending ids by the present time, as persist doesn't
    // store them.
    ProcessUpcoming(Data::Opt<List>(blob, UPCOMING, List::New()));
    OnChallengeChanges.Tell();
    FetchPendingMatches();
}
