/*
 * Runs the player's part in PVP events through operations of the AsyncOpManager and keeps the
 * known events and the last answer for each event across sessions. A request about one event first
 * refreshes the player's id, then starts its operation and returns at once what is kept. The
 * server's answer comes through the callbacks and replaces the kept one if the player is still the
 * same. Requests with a score write it into the kept group beforehand. Init must run first, since
 * it sets the handle through which all this is saved.
 */
#include "gs/clients/pvp/async_op_pvp_event_manager.h"
#include "gs/clients/pvp/pvp_error.h"
#include "gs/config/configurationv2/configuration_v2.h"
#include "gs/core/backend/backend.h"
#include "gs/core/system/system_services.h"
#include "gs/data/data.h"
#include "gs/expr/parser.h"
#include "gs/state/state_manager.h"

namespace gs::pvp {

using data::Data;

namespace {
const di::Register<AsyncOpPVPEventManager, async::AsyncOpManager, backend::Backend, persist::DeviceOnlyPersistence,
                   system::SystemServices, state::StateManager, expr::Parser, configuration::Configuration,
                   configurationv2::ConfigurationV2>
    registered("gs.pvp.AsyncOpPVPEventManager");

// The dictionary under a key as it stands, or none.
data::Dictionary Inner(const data::Dictionary& tree, std::string_view key) {
    const data::Value* value = tree ? tree.Find(key) : nullptr;
    return value ? value->AsDictionary() : nullptr;
}

// The same, but made if there is none.
data::Dictionary MakeInner(const data::Dictionary& tree, std::string_view key) {
    if (auto found = Inner(tree, key)) return found;
    auto made = data::Dictionary::New();
    // The new dictionary is hung into the tree and returned itself, so what the caller sets in it
    // shows up in the tree. Unlike for Inner, the tree must exist.
    tree.Set(key, made);
    return made;
}

// A time in milliseconds. 0 if there is none.
std::int64_t TimeAt(const data::Dictionary& tree, std::string_view key) {
    const data::Value* time = tree ? tree.Find(key) : nullptr;
    return time ? data::TryConvert<std::int64_t>(*time).value_or(0) : 0;
}

// Searches on behind the inserted text, so a replacement that contains the word is not replaced
// again. With "x+x", "x" and "12" the first round gives "12+x"; the search from 2 finds the word
// at 3 and gives "12+12". The word must not be empty, or the loop would not end.
std::string Replaced(std::string text, std::string_view word, const std::string& by) {
    for (std::size_t at = text.find(word); at != text.npos; at = text.find(word, at + by.size()))
        text.replace(at, word.size(), by);
    return text;
}
}

AsyncOpPVPEventManager::AsyncOpPVPEventManager(async::AsyncOpManager& manager, backend::Backend& backend,
                                               persist::DeviceOnlyPersistence& persistence, system::SystemServices& sys,
                                               state::StateManager& stateManager, expr::Parser& parser,
                                               configuration::Configuration& configuration,
                                               configurationv2::ConfigurationV2& configurationV2)
    : _manager(manager), _backend(backend), _persistence(persistence), _sys(sys), _stateManager(stateManager),
      _parser(parser), _configuration(configuration), _configurationV2(configurationV2) {}

void AsyncOpPVPEventManager::Init() {
    // Comes first, since RemoveExpiredEvents saves through this handle.
    _handle = _persistence.Register(*this);
    RemoveExpiredEvents();
    auto change = [this](const configuration::ConfigChangedArgs&) { _events.ConfigChanged = true; };
    _configuration.OnChange.Register(this, change);
    _configurationV2.ConfigChanged.Register(this, change);
}

// Writes only the parts that hold something; recover puts empty dictionaries in place of a missing
// "c" or "e". The keys are the stored format, so both methods must agree on them.
data::Dictionary AsyncOpPVPEventManager::persist(const std::string&) {
    auto record = data::Dictionary::New();
    if (_events.All.Count()) record.Set("c", _events.All);
    if (_cachedResponses.Count()) record.Set("e", _cachedResponses);
    if (_lastUserId) record.Set("u", *_lastUserId);
    if (_events.LastRefresh > 0) record.Set("l", _events.LastRefresh);
    return record;
}

void AsyncOpPVPEventManager::recover(const std::string&, std::uint32_t storedVersion, const data::Dictionary& blob) {
    _events.All = Data::Opt<data::Dictionary>(blob, "c", data::Dictionary::New());
    _lastUserId = Data::GetProperty<std::string>(blob, "u");
    _events.LastRefresh = Data::Opt<std::int64_t>(blob, "l");
    auto stored = Data::Opt<data::Dictionary>(blob, "e", data::Dictionary::New());
    // From version 2 on, the records have the shape that KeepAnswer writes. An older "e1" with the
    // group G is turned into "e1" with "group" set to G.
    if (storedVersion > 1) {
        _cachedResponses = stored;
        return;
    }
    // The first version kept the bare groups.
    for (auto [eventId, group] : stored) _cachedResponses.Set(eventId, Data::Obj("group", group));
}

void AsyncOpPVPEventManager::RemoveExpiredEvents() {
    if (!_cachedResponses.Count()) return;
    std::int64_t now = _sys.EpochMilliseconds();
    auto isExpired = [&](const data::Dictionary& event) {
        if (std::int64_t expiresAt = TimeAt(event, "expiresAt")) return expiresAt < now;
        // An event without an end keeps its group.
        std::int64_t end = TimeAt(event, "endTime");
        // Without an expiresAt the event stays a while after its end. With an end of 1000 and a
        // length of L, it is kept at 1000 + L and goes at 1001 + L.
        return end && end < now - DEFAULT_EXPIRES_AT_LENGTH;
    };
    // Walks over a copy, since the loop removes entries from the original. Answers whose event is
    // no longer known go, too.
    for (auto [eventId, answer] : _cachedResponses.Copy()) {
        auto event = Inner(_events.All, eventId);
        if (!event || isExpired(event)) _cachedResponses.Remove(eventId);
    }
    _handle->Persist();
}

void AsyncOpPVPEventManager::RefreshUserId() {
    auto userId = _stateManager.SocialId();
    if (!userId) userId = _backend.ClientId();
    // The new id is stored before anything else, so a handler of OnUserIdChange that asks for
    // UserId finds no further change and does not start this again.
    auto before = std::exchange(_lastUserId, userId);
    // The first id seen replaces nobody, so the kept answers stay. A change from "c1" to "fb7"
    // drops them, and so does the loss of an id.
    if (!before || before == userId) return;
    _cachedResponses = data::Dictionary::New();
    _handle->Persist();
    // Comes last so that the handlers find the answers of the former player gone already.
    OnUserIdChange.Invoke();
}

std::optional<std::string> AsyncOpPVPEventManager::UserId() {
    RefreshUserId();
    return _lastUserId;
}

data::Dictionary AsyncOpPVPEventManager::CachedInfo(const std::string& eventId) const {
    auto kept = Inner(_cachedResponses, eventId);
    // Works on a copy, so neither the added id nor changes by the caller reach the kept answer. An
    // event without one yields just its id.
    auto info = kept ? Data::Clone(kept) : data::Dictionary::New();
    info.Set("eventId", eventId);
    return info;
}

data::Dictionary AsyncOpPVPEventManager::getCachedInfo(const std::string& eventId) {
    RefreshUserId();
    return CachedInfo(eventId);
}

void AsyncOpPVPEventManager::KeepAnswer(const std::string& eventId, const std::optional<std::string>& userId,
                                        const data::Dictionary& answer) {
    // The answer belongs to the player who was current when the request started. If the id has
    // changed since, it is dropped, or the new player would see a foreign group. An answer to a
    // request made without an id is kept.
    if (userId && userId != _lastUserId) return;
    auto record = Data::Obj("group", Data::Clone(Data::Opt<data::Dictionary>(answer, "group")));
    if (auto opponents = Data::Opt<data::Dictionary>(answer, "opponents"))
        record.Set("opponents", Data::Clone(opponents));
    // Replaces the whole record: opponents from an earlier answer are gone if this one has none.
    _cachedResponses.Set(eventId, record);
    _handle->Persist();
}

AsyncOpPVPEventManager::Helper AsyncOpPVPEventManager::MakeHelper(engine::OwnerRef owner, Success success,
                                                                  Failure failure) {
    return std::make_shared<CodedErrorHelper<PvpError>>(_manager, owner, std::move(success), std::move(failure));
}

data::Dictionary AsyncOpPVPEventManager::getEvents(engine::OwnerRef owner, Success success, Failure failure) {
    auto helper = MakeHelper(owner, std::move(success), std::move(failure));
    // The caller gets what is known now, even if it is outdated; the callback brings the current
    // events.
    auto known = Data::Obj("events", Data::Clone(_events.All));
    // Whoever hears of the events at once may end the SDK.
    if (_events.AreFresh(_sys.EpochMilliseconds()))
        helper->CallSuccess(Data::Obj("events", _events.All));
    else
        helper->CallAsyncOp("pvp.getEvents", nullptr, [this](const data::Dictionary& answer) {
            _events.Refresh(Data::Get<data::Dictionary>(answer, "events"), _sys.EpochMilliseconds());
            _handle->Persist();
            return answer;
        });
    return known;
}

data::Dictionary AsyncOpPVPEventManager::Send(const Helper& helper, const char* operation, const std::string& eventId,
                                              const data::Dictionary& params) {
    // Takes the id along as it is now, for KeepAnswer to compare when the answer arrives. So
    // RefreshUserId must run before Send.
    helper->CallAsyncOp(operation, params, [this, eventId, userId = _lastUserId](const data::Dictionary& answer) {
        KeepAnswer(eventId, userId, answer);
        return answer;
    });
    return CachedInfo(eventId);
}

data::Dictionary AsyncOpPVPEventManager::getGroup(const std::string& eventId, engine::OwnerRef owner, Success success,
                                                  Failure failure) {
    auto helper = MakeHelper(owner, std::move(success), std::move(failure));
    RefreshUserId();
    helper->CallAsyncOp("pvp.getGroup", Data::Obj("eventId", eventId),
                        [this, eventId, userId = _lastUserId](const data::Dictionary& answer) -> data::Dictionary {
                            // An empty group must not replace a kept one, so the kept answer stays
                            // and is passed on in its place.
                            if (!Data::Get<data::Dictionary>(answer, "group").Count()) return CachedInfo(eventId);
                            KeepAnswer(eventId, userId, answer);
                            return answer;
                        });
    return CachedInfo(eventId);
}

data::Dictionary AsyncOpPVPEventManager::fetchGroupInfo(const std::string& eventId, engine::OwnerRef owner,
                                                        Success success, Failure failure) {
    auto helper = MakeHelper(owner, std::move(success), std::move(failure));
    RefreshUserId();
    // The same operation as in getGroup, but with "join" set to false.
    helper->CallAsyncOp("pvp.getGroup", Data::Obj("eventId", eventId, "join", false),
                        [this, eventId, userId = _lastUserId](const data::Dictionary& answer) {
                            // Here the callback gets the answer itself even if its group is
                            // missing or empty; only the storing is left out then.
                            auto group = Inner(answer, "group");
                            if (group && group.Count()) KeepAnswer(eventId, userId, answer);
                            return answer;
                        });
    return CachedInfo(eventId);
}

data::Dictionary AsyncOpPVPEventManager::updateScore(const std::string& eventId, engine::OwnerRef owner,
                                                     Success success, Failure failure) {
    return updateScore(eventId, NoLevel, owner, std::move(success), std::move(failure));
}

data::Dictionary AsyncOpPVPEventManager::updateScore(const std::string& eventId, std::int64_t levelId,
                                                     engine::OwnerRef owner, Success success, Failure failure) {
    auto helper = MakeHelper(owner, std::move(success), std::move(failure));
    RefreshUserId();
    // ScoreParams runs before Send and puts a new score into the kept group, so the info returned
    // at once has it already.
    return Send(helper, "pvp.updateScore", eventId, ScoreParams(eventId, levelId));
}

data::Dictionary AsyncOpPVPEventManager::claimReward(const std::string& eventId, engine::OwnerRef owner,
                                                     Success success, Failure failure) {
    auto helper = MakeHelper(owner, std::move(success), std::move(failure));
    RefreshUserId();
    return Send(helper, "pvp.claimReward", eventId, ScoreParams(eventId));
}

data::Dictionary AsyncOpPVPEventManager::calculateReward(const std::string& eventId, engine::OwnerRef owner,
                                                         Success success, Failure failure) {
    auto helper = MakeHelper(owner, std::move(success), std::move(failure));
    RefreshUserId();
    auto params = ScoreParams(eventId);
    // This flag is all that sets the request apart from that of claimReward.
    params.Set("ack", false);
    return Send(helper, "pvp.claimReward", eventId, params);
}

data::Dictionary AsyncOpPVPEventManager::ackReward(const std::string& eventId, engine::OwnerRef owner, Success success,
                                                   Failure failure) {
    auto helper = MakeHelper(owner, std::move(success), std::move(failure));
    RefreshUserId();
    return Send(helper, "pvp.ackReward", eventId, Data::Obj("eventId", eventId));
}

data::Dictionary AsyncOpPVPEventManager::ScoreParams(const std::string& eventId, std::int64_t levelId) {
    auto params = Data::Obj("eventId", eventId);
    if (levelId != NoLevel) params.Set("levelId", levelId);
    // A score that cannot be computed does not stop the request; it goes out without "clientScore"
    // then.
    try {
        if (auto score = TakeScore(eventId, levelId)) params.Set("clientScore", *score);
    } catch (...) {
        _logger.Error("Error calculating clientScore for event {0}", eventId, std::current_exception());
    }
    return params;
}

// Computes the score and notes it in the kept group: for the player "fb7" and 120, "currentVal"
// under "users" and "fb7" becomes 120, with missing levels made on the way. Nothing is saved here.
// None means that the formula, the kept answer, the player's id or the score itself is missing.
std::optional<std::int64_t> AsyncOpPVPEventManager::TakeScore(const std::string& eventId, std::int64_t levelId) {
    auto expression = _events.ClientExpr(eventId);
    auto known = Inner(_cachedResponses, eventId);
    if (!expression || !known || !_lastUserId) return std::nullopt;
    auto group = Inner(known, "group");
    if (!group) throw APIError("There is no group");
    // The level is put into the formula as text before the score is computed; without a level it
    // is the number of NoLevel.
    auto score = ClientScore(_parser, _sys, Replaced(*expression, LEVELID_KEY, std::to_string(levelId)),
                             _stateManager.UserState());
    // The ids of players hold any letters, so they are no part of a path.
    if (score) MakeInner(MakeInner(group, "users"), *_lastUserId).Set("currentVal", *score);
    return score;
}
}
