/*
 * Keeps track of the clan the player is in, and lets the game create clans and search for them.
 * The state lives in _member, which a saved record fills first, and later the answer to clan.user,
 * server events and the answer to clan.create. _toldClanId is the clan that listeners last heard
 * of; TellClan compares the two and raises OnConnect or OnDisconnect, so _member has to change
 * before it is called. While a sync runs, membership events only mark _syncAgain, and TakeUser
 * starts the next round once it has told its own result.
 */
#include "gs/clients/clan/async_op_clan_manager.h"
#include "engine/base/log.h"
#include "gs/clients/clan/clan_error.h"
#include "gs/clients/reply.h"
#include "gs/core/backend/backend.h"
#include "gs/core/events/server_events.h"
#include "gs/core/servertime/server_time.h"
#include "gs/core/util/optional_text.h"

namespace gs::clan {

using data::Data;

namespace {
// The types stand in the order of the constructor's parameters.
const di::Register<AsyncOpClanManager, backend::Backend, events::ServerEvents, async::AsyncOpManager,
                   persist::MandatoryPersistence, system::SystemServices, servertime::ServerTime>
    registered("gs.clan.AsyncOpClanManager");

data::Dictionary ResultIn(const data::Dictionary& answer) {
    const data::Value* result = answer.Find("r");
    return result ? result->AsDictionary() : nullptr;
}

// The text of a failure below the server's operation, or none.
std::optional<std::string> MessageIn(const data::Value& error) {
    auto record = error.AsDictionary();
    const data::Value* message = record ? record.Find("message") : nullptr;
    return message && message->IsText() ? std::optional<std::string>(message->Text()) : std::nullopt;
}

// Wraps the shared pointer in a value, so that a clan can travel in the dictionaries that events
// and callbacks receive.
data::Value Held(ClanPtr clan) { return data::Value::Hold(std::move(clan)); }
}

AsyncOpClanManager::AsyncOpClanManager(backend::Backend& backend, events::ServerEvents& events,
                                       async::AsyncOpManager& manager, persist::MandatoryPersistence& persistence,
                                       system::SystemServices& sys, servertime::ServerTime& serverTime)
    : _backend(backend), _events(events), _manager(manager), _persistence(persistence), _sys(sys),
      _serverTime(serverTime) {}

void AsyncOpClanManager::Init() {
    _handle = _persistence.Register(*this);
    _events.OnEvent.Register(this, &AsyncOpClanManager::HandleEvent);
    // Does nothing unless the last sync was given up, so frequent time updates start no needless
    // requests. The parameter is generic because two kinds of event arrive here.
    auto findAgain = [this](const auto&) {
        if (_isLost) syncUser();
    };
    // The server tells its time with each answer, so it can be reached again.
    _serverTime.OnServerTimeUpdate.Register(this, findAgain);
    // If a retry is waiting, the network's return cuts the wait short and gives the sync its full
    // number of attempts again.
    _sys.registerGSEventHandler(GSEvent::NETWORK_AVAILABLE, this, [this, findAgain](const system::GSEventArgs& event) {
        if (!_nextAttempt) return findAgain(event);
        _attempts = 0;
        _backOff->Reset();
        AskAgain();
    });
}

void AsyncOpClanManager::OnStartup() {
    if (_backend.ClientId()) _sys.DelayedExecution(this, 0, [this] { syncUser(); });
    _backend.OnClientIdChange.Register(this, &AsyncOpClanManager::syncUser);
}

// The id that the server has named goes before the client id. The result is empty if neither is
// known.
std::optional<std::string> AsyncOpClanManager::userId() const {
    return _member.userId ? _member.userId : _backend.ClientId();
}

data::Dictionary AsyncOpClanManager::persist(const std::string&) {
    auto record = data::Dictionary::New();
    if (_member.bans.Count()) record.Set("bans", _member.bans);
    if (_member.invites.Count()) record.Set("invites", _member.invites);
    if (_member.requests.Count()) record.Set("requests", _member.requests);
    if (_member.userId) record.Set("userId", *_member.userId);
    if (_member.clanId) record.Set("clanId", *_member.clanId);
    if (_member.clan) record.Set("clan", _member.clan->toObj());
    return record;
}

// The record is read into a local first, so an exception on the way leaves _member as it was.
void AsyncOpClanManager::recover(const std::string&, std::uint32_t storedVersion, const data::Dictionary& blob) {
    if (!storedVersion) return;
    Member member = ReadMember(blob);
    if (member.clanId) member.clan = createClan(*member.clanId, Data::Get<data::Dictionary>(blob, "clan"));
    _member = member;
    // A stored clan counts as told. A sync that confirms it raises no OnConnect, while one that
    // finds another clan or none does raise an event.
    _toldClanId = member.clanId;
}

AsyncOpClanManager::Member AsyncOpClanManager::ReadMember(const data::Dictionary& record) {
    Member member;
    member.userId = Data::GetProperty<std::string>(record, "userId");
    member.clanId = Data::GetProperty<std::string>(record, "clanId");
    // One that can't be read costs nobody the clan that the record names.
    auto read = [&](const char* key, data::Dictionary& list) {
        // The clan id has to be read before the lists, as this depends on it. With {"clanId": "7",
        // "bans": 3}, the bans are passed over and keep their default, and clan 7 stays.
        if (!member.clanId || Data::Has<data::Dictionary>(record, key))
            list = Data::Opt<data::Dictionary>(record, key, list);
    };
    read("bans", member.bans);
    read("invites", member.invites);
    read("requests", member.requests);
    return member;
}

// The check also guarantees that userId() has a value to dereference, since it falls back on the
// client id.
std::shared_ptr<AsyncOpClan> AsyncOpClanManager::createClan(const std::string& clanId, const data::Dictionary& record) {
    if (!_backend.ClientId()) throw APIError("Client id must be assigned before clans can be created");
    return std::make_shared<AsyncOpClan>(*this, *userId(), clanId, record);
}

ClanPtr AsyncOpClanManager::createLocal(const data::Dictionary& clanData) {
    return createClan(Data::Get<std::string>(clanData, "id"), clanData);
}

// How the device learns who the player is.

void AsyncOpClanManager::syncUser() {
    // Tests and sets the flag in one step: a call during a sync returns without starting a second
    // one.
    if (std::exchange(_syncing, true)) return;
    _isLost = false;
    _attempts = 0;
    _backOff.emplace(_sys, 1000, 30000);
    // A listener may destroy the manager. The reference shows whether it still exists before a
    // member is touched.
    engine::Ref<AsyncOpClanManager> self(this);
    OnSyncStart.Invoke({});
    if (self) AskForUser();
}

void AsyncOpClanManager::AskForUser() {
    // _attempts counts failed answers since the sync began or the network came back.
    if (_attempts == MAX_USER_SYNC_RETRIES) return GiveUp();
    _manager.AsyncOp("clan.user", _member.clanId ? Data::Obj("id", *_member.clanId) : Data::Obj(), this,
                     [this](const data::Dictionary& answer) { TakeUser(answer); });
}

void AsyncOpClanManager::AskAgain() {
    // Empties _nextAttempt before asking, so that a network event during the request doesn't send
    // another.
    std::exchange(_nextAttempt, nullptr)();
    AskForUser();
}

void AsyncOpClanManager::GiveUp() {
    // Say clan 7 was told. It moves to _lostClanId, and nothing counts as told. If a later sync
    // finds clan 7, OnConnect is raised again; if it finds none, TakeUser puts 7 back and
    // OnDisconnect names it. The condition keeps a second failure in a row from overwriting 7 with
    // nothing.
    if (_toldClanId) _lostClanId = std::exchange(_toldClanId, std::nullopt);
    _syncing = false;
    _syncAgain = false;
    _isLost = true;
    Forget();
    OnSyncFail.Invoke({});
}

// Throws on every kind of failure and leaves _member alone, so TakeUser can retry with the old
// state intact. If ErrorIn calls syncUser on the way, that returns at once, because _syncing is
// still set.
AsyncOpClanManager::Member AsyncOpClanManager::MemberIn(const data::Dictionary& answer) {
    if (const data::Value* error = answer.Find("_error"))
        throw APIError(error->IsText() ? std::string(error->Text())
                                       : MessageIn(*error).value_or("unknown error response type"));
    // A refusal has a result, too, which would read as that of a player without a clan.
    if (auto refusal = ErrorIn(answer)) throw APIError(refusal->Message());
    auto result = ResultIn(answer);
    if (!result) throw APIError("no result");
    Member member = ReadMember(result);
    // The same clan keeps its object, so references that the game holds stay current. A new one is
    // made only for a different id.
    if (member.clanId && member.clanId == _member.clanId)
        member.clan = _member.clan;
    else if (member.clanId)
        member.clan = createClan(*member.clanId, Data::Opt<data::Dictionary>(result, "clan"));
    return member;
}

void AsyncOpClanManager::TakeUser(const data::Dictionary& answer) {
    Member member;
    try {
        member = MemberIn(answer);
    } catch (const std::exception& failure) {
        // A missing connection is retried like other failures, but not logged as an error.
        if (!Data::Has<bool>(answer, "connect_failure"))
            _logger.Error("Error during Clan User Sync - " + std::string(failure.what()));
        _attempts++;
        _nextAttempt = _sys.DelayedExecution(this, _backOff->NextBackOff(), [this] { AskAgain(); });
        return;
    }
    auto before = std::exchange(_member, member).userId;
    // Has to be cleared before the events below: TellClan stays silent during a sync, and a
    // listener may want to start a new one.
    _syncing = false;
    auto lost = std::exchange(_lostClanId, std::nullopt);
    if (!member.clanId && !_toldClanId) _toldClanId = lost;
    flush();

    engine::Ref<AsyncOpClanManager> self(this);
    // A clan kept from before the sync still carries the earlier user id.
    if (member.clan) member.clan->SetUserId(*userId());
    if (self && member.userId != before) OnUserIdChange.Invoke({Data::Obj("userId", ValueOf(member.userId))});
    if (self) TellClan();
    if (self) OnSyncSuccess.Invoke({});
    if (self && std::exchange(_syncAgain, false)) syncUser();
}

void AsyncOpClanManager::TellClan() {
    if (_syncing || _toldClanId == _member.clanId) return;
    auto before = std::exchange(_toldClanId, _member.clanId);
    // Going from clan 3 to clan 7 raises only OnConnect for 7. In the other branch the clan id is
    // empty and differs from the one told, so before has a value. This relies on clan and clanId
    // being set and cleared together.
    if (_member.clan)
        OnConnect.Invoke({Data::Obj("clan", Held(_member.clan))});
    else
        OnDisconnect.Invoke({Data::Obj("clanId", *before)});
}

// What the server tells on its own account.

void AsyncOpClanManager::HandleEvent(const GSServerEvent& event) {
    bool isConnect = event.Type == GSServerEvent::CLAN_CONNECT, isChange = event.Type == GSServerEvent::CLAN_CHANGE;
    bool isDisconnect = event.Type == GSServerEvent::CLAN_DISCONNECT;
    if (!isConnect && !isChange && !isDisconnect && event.Type != GSServerEvent::CLAN_USER_CHANGE) return;
    const data::Value* told = event.Data ? event.Data.Find("id") : nullptr;
    auto id = told ? data::TryConvert<std::string>(*told) : std::nullopt;
    // The first test matters: two empty optionals would compare equal, and an event without an id
    // would pass for one about the current clan.
    bool isCurrent = id && id == _member.clanId;
    // A change to the current clan goes straight to it, even during a sync. One to another clan
    // shows that the device's view is out of date and is handled below.
    if (isChange && isCurrent) {
        bool isReadable = Data::Has<data::List>(event.Data, "d") && Data::Has<std::int64_t>(event.Data, "v");
        // After a change that can't be read, the whole clan is asked for.
        if (!isReadable) return _member.clan->fetchFromVersion(-1);
        return _member.clan->applyDelta(Data::Get<data::List>(event.Data, "d"),
                                        Data::Get<std::int64_t>(event.Data, "v"));
    }
    // The answer under way may be older than this event, hence another round. Otherwise only the
    // plain cases are settled here: entering a clan when there is none, or leaving the current
    // one. The rest, such as a connect while in a clan, is left to the server's answer.
    if (_syncing)
        _syncAgain = true;
    else if (isConnect && id && !_member.clanId)
        Enter(event.Data);
    else if (isDisconnect && isCurrent)
        Forget();
    else
        syncUser();
    TellClan();
}

void AsyncOpClanManager::Enter(const data::Dictionary& record) {
    auto id = Data::Get<std::string>(record, "id");
    // Comes before the id is set: if the clan can't be made, the exception leaves _member
    // unchanged.
    _member.clan = createClan(id, record);
    _member.clanId = id;
    // The answer of a sync that is under way may be older than this.
    _syncAgain |= _syncing;
    flush();
}

// Raises no event itself. User id, bans, invites and requests stay.
void AsyncOpClanManager::Forget() {
    _member.clan = nullptr;
    _member.clanId = std::nullopt;
    flush();
}

// What the game asks for.

std::unique_ptr<APIError> AsyncOpClanManager::mapErrorCode(const async::AsyncOpError& error) {
    auto known = ClanError::create(error.Code);
    // The server knows a clan that the device has missed.
    if (dynamic_cast<AlreadyInClanError*>(known.get())) syncUser();
    if (known) return known;
    return std::make_unique<APIError>(
        data::Format("Unexpected error: {0} {1} {2}", error.CodeString, error.Class, error.Message));
}

std::unique_ptr<APIError> AsyncOpClanManager::ErrorIn(const data::Dictionary& answer) {
    // The answer itself is examined before its result. "_error" stands for a failure below the
    // operation, with {"message": "timeout"} giving "timeout" and a missing message giving
    // "connection"; "error" carries a code for mapErrorCode. Null means that no failure was found.
    for (auto& tree : {answer, ResultIn(answer)}) {
        if (!tree) continue;
        if (const data::Value* error = tree.Find("_error"))
            return std::make_unique<APIError>(MessageIn(*error).value_or("connection"));
        if (tree.Has("error")) return mapErrorCode(async::AsyncOpError(tree));
    }
    if (!async::IsRefusal(answer)) return nullptr;
    return std::make_unique<APIError>(async::ReasonIn(answer));
}

void AsyncOpClanManager::Send(const char* operation, const data::Dictionary& params, engine::OwnerRef owner,
                              Success success, Failure failure, Take take) {
    Reply<const data::Dictionary&> succeed(owner, std::move(success));
    Reply<const APIError&> fail(owner, std::move(failure));
    // This holds more than a callback has room for.
    auto read = std::make_shared<std::function<void(const data::Dictionary&)>>([=, this](auto& answer) {
        // The result is taken over only if there is no error. What take throws becomes a failure
        // for the caller, so that a request doesn't end without a reply.
        if (auto error = ErrorIn(answer)) return fail(*error);
        data::Dictionary taken;
        try {
            taken = take(ResultIn(answer));
        } catch (const std::exception& unreadable) {
            _logger.Error("Error during response parsing on {0}", operation, std::current_exception());
            return fail(APIError(data::Format("Error during response parsing on {0}", operation)));
        }
        // The callback may destroy the manager. It runs before TellClan, so whoever creates a clan
        // receives it before OnConnect is raised.
        engine::Ref<AsyncOpClanManager> self(this);
        engine::Guard("the callback of a request", [&] { succeed(taken); });
        if (self) TellClan();
    });
    _manager.AsyncOp(operation, params, this, [read](const data::Dictionary& answer) { (*read)(answer); });
}

void AsyncOpClanManager::create(const std::string& name, engine::OwnerRef owner, Success success, Failure failure) {
    create(name, data::Dictionary::New(), owner, std::move(success), std::move(failure));
}

void AsyncOpClanManager::create(const std::string& name, const data::Dictionary& data, engine::OwnerRef owner,
                                Success success, Failure failure) {
    // Refusals here reach the caller before create returns, without a request.
    auto refuse = [&](const APIError& error) {
        if (failure) failure(error);
    };
    // Until the sync ends, it isn't certain whether the player already has a clan.
    if (_syncing) return refuse(CurrentlySyncingError());
    if (name.empty()) return refuse(InvalidIdError());
    if (_member.clan) return refuse(AlreadyInClanError());
    auto fields = Data::Obj("name", name);
    // The keys are paths into the fields. They are set after the name, so an entry "name" replaces
    // it.
    if (data)
        for (auto [path, value] : data) Data::Set(fields, path, value);
    Send("clan.create", Data::Obj("data", fields), owner, std::move(success), std::move(failure),
         [this](const data::Dictionary& record) {
             // Makes the new clan the current one before the success callback sees it.
             Enter(record);
             return Data::Obj("clan", Held(_member.clan));
         });
}

void AsyncOpClanManager::search(const data::List& filters, const data::List& ordering, int limit, int offset,
                                engine::OwnerRef owner, Success success, Failure failure) {
    Send("clan.search", Data::Obj("filters", filters, "ordering", ordering, "size", limit, "offset", offset), owner,
         std::move(success), std::move(failure), [this](const data::Dictionary& result) {
             auto clans = data::List::New();
             for (const data::Value& record : Data::Get<data::List>(result, "clans")) {
                 try {
                     // These clans don't touch _member. Each record is caught on its own: with one
                     // bad record among three, two clans are returned, whereas an exception
                     // leaving the loop would make Send fail the whole search.
                     clans.Add(Held(createLocal(record.AsDictionary())));
                 } catch (const gs::Error& unreadable) {
                     _logger.Error("A clan is left out: " + unreadable.Message());
                 }
             }
             return Data::Obj("clans", clans);
         });
}
}
