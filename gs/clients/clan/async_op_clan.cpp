/*
 * Holds a local copy of one clan's document and sends to the server what members do. An operation
 * is first checked against the copy, so that a clear refusal costs no request, and then goes
 * through Call and Helper, which adds the clan's id. The operations don't change the copy
 * themselves: it follows the server through applyDelta and the fetches, by version. A gap or a
 * delta that doesn't fit starts a fetch, and until that is over, _fetching makes applyDelta note
 * versions only.
 */
#include "gs/clients/clan/async_op_clan.h"
#include "gs/clients/clan/async_op_clan_manager.h"
#include "gs/clients/clan/clan_error.h"

namespace gs::clan {

using data::Data;

namespace {

// Shows a part of the document, and its later changes, without a way to change it.
class ReadOnly : public data::DictionaryView {
public:
    explicit ReadOnly(data::Dictionary shown) : _shown(std::move(shown)) {}
    std::size_t Count() const override { return _shown.Count(); }
    const data::Value* Find(std::string_view key) const override { return _shown.Find(key); }
    // The position is all that is kept between two calls, so each call walks there from the start.
    // A pass over 100 entries takes 0 + 1 + ... + 99 = 4950 steps.
    bool Next(std::size_t& position, std::string_view& key, const data::Value*& value) const override {
        if (position >= _shown.Count()) return false;
        auto entry = _shown.begin();
        for (std::size_t i = 0; i < position; i++) ++entry;
        key = (*entry).key;
        value = &(*entry).value;
        position++;
        return true;
    }

private:
    const data::Dictionary _shown;
};

data::Dictionary Shown(const data::Dictionary& part) { return data::Dictionary::Of(std::make_shared<ReadOnly>(part)); }

// Refuses an operation with one of the ClanErrors.
template <class Error> void Check(bool isAllowed) {
    // The error's type is the whole message. It reaches the caller's failure handler through Call.
    if (!isAllowed) throw Error();
}
}

// All operations of a clan name it.
class AsyncOpClan::Helper : public async::AsyncOpHelper {
public:
    Helper(AsyncOpClanManager& manager, std::string clanId, engine::OwnerRef owner, Success success, Failure failure)
        : AsyncOpHelper(manager.Operations(), owner, std::move(success), std::move(failure)), _manager(manager),
          _clanId(std::move(clanId)) {}
    void CallAsyncOp(const std::string& name, const data::Dictionary& arguments, Handler handler) override {
        // This writes into the caller's dictionary, so the arguments have to be made for one call.
        if (arguments) arguments.Set("id", _clanId);
        AsyncOpHelper::CallAsyncOp(name, arguments, std::move(handler));
    }

protected:
    std::unique_ptr<APIError> MapErrorCode(const async::AsyncOpError& error) const override {
        return _manager.mapErrorCode(error);
    }

private:
    AsyncOpClanManager& _manager;
    const std::string _clanId;
};

AsyncOpClan::AsyncOpClan(AsyncOpClanManager& manager, std::string userId, std::string clanId,
                         const data::Dictionary& record)
    : _cm(manager), _userId(std::move(userId)), _clanId(std::move(clanId)) {
    // Both parts are needed. A record with "d" but without "v" leaves _document unset, and the
    // whole document is fetched.
    try {
        auto document = Data::Get<data::Dictionary>(record, "d");
        _version = Data::Get<std::int64_t>(record, "v");
        _document = document;
    } catch (const gs::Error&) {
        fetchFromVersion(-1);
    }
}

data::Dictionary AsyncOpClan::players() const { return Shown(Get<data::Dictionary>("players")); }
data::Dictionary AsyncOpClan::pending() const { return Shown(Get<data::Dictionary>("pending")); }
data::Dictionary AsyncOpClan::banned() const { return Shown(Get<data::Dictionary>("banned")); }
// A copy, unlike the views above. A caller can change it and hand it to updateData, which finds
// the difference.
data::Dictionary AsyncOpClan::data() const { return Data::Clone(Get<data::Dictionary>("data")); }

data::Dictionary AsyncOpClan::toObj() const {
    auto record = Data::Obj("v", _version);
    // Before the first fetch there is no document. A record without "d" makes the constructor
    // fetch when it is read again.
    if (_document) record.Set("d", _document);
    return record;
}

void AsyncOpClan::SetUserId(const std::string& userId) {
    // The checks ask about this user, so a new id changes what is allowed, though the document
    // stays the same.
    if (std::exchange(_userId, userId) != userId) TellChange();
}

void AsyncOpClan::TellChange() { OnChange.Invoke({}); }

// What the checks ask.

data::Dictionary AsyncOpClan::RecordIn(const char* field, const std::string& playerId) const {
    // Gives a null dictionary for a player without an entry, so callers test it before they read
    // from it.
    const data::Value* record = Get<data::Dictionary>(field).Find(playerId);
    return record ? record->AsDictionary() : nullptr;
}

// Requests and invitations share "pending", and the time that is set tells them apart. A player
// may have both.
bool AsyncOpClan::HasAsked(const std::string& playerId) const {
    auto record = RecordIn("pending", playerId);
    return record && record.Has("requestedAt");
}
bool AsyncOpClan::IsInvited(const std::string& playerId) const {
    auto record = RecordIn("pending", playerId);
    return record && record.Has("invitedAt");
}

// A smaller number is a higher rank. Someone without an entry, or without a rank in it, counts as
// a recruit.
Rank AsyncOpClan::RankOf(const std::string& playerId) const {
    auto record = RecordIn("players", playerId);
    return Rank(record ? Data::Opt<int>(record, "rank", int(Rank::Recruit)) : int(Rank::Recruit));
}
bool AsyncOpClan::IsAtLeast(Rank rank) const { return RankOf(_userId) <= rank; }
// Equals aren't above each other: 1 is above 2, but 2 isn't above 2.
bool AsyncOpClan::IsAbove(const std::string& playerId) const { return RankOf(_userId) < RankOf(playerId); }

// A missing rank doesn't count as recruit here. Get throws, and Call then leaves the decision to
// the server.
bool AsyncOpClan::IsLeader(const std::string& playerId) const {
    return Data::Get<int>(RecordIn("players", playerId), "rank") == int(Rank::Leader);
}
bool AsyncOpClan::HasOtherLeader() const {
    for (auto [id, player] : Get<data::Dictionary>("players"))
        if (id != _userId && IsLeader(std::string(id))) return true;
    return false;
}

// The ban is over in the very millisecond that it names. If it ends at 1000 and it is 1000 now,
// the player is no longer held off.
bool AsyncOpClan::IsHeldOff(const std::string& playerId) const {
    auto record = RecordIn("banned", playerId);
    return record && Data::Opt<std::int64_t>(record, "bannedTo") > _cm->System().EpochMilliseconds();
}
// More generous than IsHeldOff: at 1000 a ban that ends at 1000 can still be lifted, and so can
// one without an end, as the present time takes its place.
bool AsyncOpClan::CanBeUnbanned(const std::string& playerId) const {
    std::int64_t now = _cm->System().EpochMilliseconds();
    auto record = RecordIn("banned", playerId);
    return record && Data::Opt<std::int64_t>(record, "bannedTo", now) >= now;
}

// What members do.

void AsyncOpClan::Call(const char* operation, const data::Dictionary& params, engine::OwnerRef owner, Success success,
                       Failure failure, const std::function<void()>& check) {
    // The helper is made before the check, so that a refusal from here reaches the failure handler
    // by the same object as one from the server.
    auto helper = std::make_shared<Helper>(*_cm, _clanId, owner, std::move(success), std::move(failure));
    try {
        // The checks refer to the caller's arguments, so they must run before Call returns and
        // can't be kept. The first one that fails decides which error is told, so their order
        // matters.
        check();
    } catch (const ClanError& refusal) {
        return helper->CallFailure(refusal);
    } catch (const data::DataError&) {
        // What the document lacks, only the server knows.
    }
    // No handler is needed for the answer, as the changed document comes by applyDelta.
    helper->CallAsyncOp(operation, params, nullptr);
}

void AsyncOpClan::join(const data::Dictionary& data, engine::OwnerRef owner, Success success, Failure failure) {
    Call("clan.join", Data::Obj("data", data), owner, std::move(success), std::move(failure), [&] {
        Check<AlreadyConnectedError>(!IsPlayer(_userId));
        Check<AlreadyBannedError>(!IsHeldOff(_userId));
        // A private clan lets in invited players only. In a protected one, joining without an
        // invitation is a request, and a second request is refused. An invited player gets past
        // both, even after a request.
        if (joinPermission() == JoinPermission::Private) Check<NotInvitedError>(IsInvited(_userId));
        if (joinPermission() == JoinPermission::Protected && !IsInvited(_userId))
            Check<AlreadyRequestedError>(!HasAsked(_userId));
    });
}

void AsyncOpClan::leave(engine::OwnerRef owner, Success success, Failure failure) {
    Call("clan.leave", Data::Obj(), owner, std::move(success), std::move(failure), [&] {
        Check<NotConnectedError>(IsPlayer(_userId));
        // The last member may leave, even as leader. Otherwise a leader needs another one to stay
        // behind: with three members and one leader, that leader is refused.
        bool isAlone = Get<data::Dictionary>("players").Count() == 1;
        if (!isAlone && IsLeader(_userId)) Check<NotAllowedError>(HasOtherLeader());
    });
}

void AsyncOpClan::accept(const std::string& playerId, const data::Dictionary& data, engine::OwnerRef owner,
                         Success success, Failure failure) {
    auto params = Data::Obj("player", playerId, "data", data);
    Call("clan.accept", params, owner, std::move(success), std::move(failure), [&] {
        Check<NotConnectedError>(IsPlayer(_userId));
        // Requests are accepted in protected clans only, so this comes before the look for one.
        Check<InvalidJoinPermissionError>(joinPermission() == JoinPermission::Protected);
        Check<NotAuthorizedError>(IsAtLeast(Rank::Admin));
        Check<AlreadyConnectedError>(!IsPlayer(playerId));
        Check<NotRequestedError>(HasAsked(playerId));
    });
}

void AsyncOpClan::invite(const std::string& playerId, const data::Dictionary& data, engine::OwnerRef owner,
                         Success success, Failure failure) {
    auto params = Data::Obj("player", playerId, "data", data);
    Call("clan.invite", params, owner, std::move(success), std::move(failure), [&] {
        Check<NotConnectedError>(IsPlayer(_userId));
        Check<NotAuthorizedError>(IsAtLeast(Rank::Admin));
        Check<AlreadyConnectedError>(!IsPlayer(playerId));
        // A ban has to end or be lifted before an invitation. A request that is still open doesn't
        // stand in the way.
        Check<AlreadyBannedError>(!IsHeldOff(playerId));
        Check<AlreadyInvitedError>(!IsInvited(playerId));
    });
}

void AsyncOpClan::uninvite(const std::string& playerId, engine::OwnerRef owner, Success success, Failure failure) {
    Call("clan.uninvite", Data::Obj("player", playerId), owner, std::move(success), std::move(failure), [&] {
        Check<NotConnectedError>(IsPlayer(_userId));
        Check<NotAuthorizedError>(IsAtLeast(Rank::Admin));
        Check<AlreadyConnectedError>(!IsPlayer(playerId));
        // The join permission doesn't matter here, unlike in decline.
        Check<NotInvitedError>(IsInvited(playerId));
    });
}

void AsyncOpClan::decline(const std::string& playerId, engine::OwnerRef owner, Success success, Failure failure) {
    Call("clan.decline", Data::Obj("player", playerId), owner, std::move(success), std::move(failure), [&] {
        Check<NotConnectedError>(IsPlayer(_userId));
        Check<InvalidJoinPermissionError>(joinPermission() == JoinPermission::Protected);
        Check<NotAuthorizedError>(IsAtLeast(Rank::Admin));
        Check<AlreadyConnectedError>(!IsPlayer(playerId));
        // A player who is invited as well can't be declined, and uninvite is the call that asks
        // for an invitation.
        Check<AlreadyInvitedError>(!IsInvited(playerId));
        Check<NotRequestedError>(HasAsked(playerId));
    });
}

void AsyncOpClan::promote(const std::string& playerId, Rank rank, engine::OwnerRef owner, Success success,
                          Failure failure) {
    auto params = Data::Obj("player", playerId, "rank", int(rank));
    Call("clan.promote", params, owner, std::move(success), std::move(failure), [&] {
        Check<NotConnectedError>(IsPlayer(_userId) && IsPlayer(playerId));
        Check<NotAllowedError>(playerId != _userId);
        // The new rank can't be a lower one, and a smaller number is higher. A user of rank 1 can
        // raise a player from 3 to 2 or to 1, as far as the ranks of the two go. Rank 0 fails at
        // IsAtLeast(rank), so nobody raises others above themselves.
        Check<NotAllowedError>(RankOf(playerId) >= rank);
        Check<NotAllowedError>(IsAbove(playerId));
        Check<NotAuthorizedError>(IsAtLeast(rank));
        Check<NotAuthorizedError>(IsAtLeast(Rank::Admin));
    });
}

void AsyncOpClan::demote(const std::string& playerId, Rank rank, engine::OwnerRef owner, Success success,
                         Failure failure) {
    auto params = Data::Obj("player", playerId, "rank", int(rank));
    Call("clan.demote", params, owner, std::move(success), std::move(failure), [&] {
        Check<NotConnectedError>(IsPlayer(_userId) && IsPlayer(playerId));
        // The other way round than in promote: a player of rank 2 can go to 3, but not to 1. The
        // same rank passes.
        Check<NotAllowedError>(RankOf(playerId) <= rank);
        // Members may lower their own rank, where IsAbove could never hold. A leader who does so
        // needs another leader, so that the clan isn't left without one.
        if (playerId != _userId)
            Check<NotAllowedError>(IsAbove(playerId));
        else if (IsLeader(_userId))
            Check<NotAllowedError>(HasOtherLeader());
        Check<NotAuthorizedError>(IsAtLeast(Rank::Admin));
    });
}

void AsyncOpClan::kick(const std::string& playerId, engine::OwnerRef owner, Success success, Failure failure) {
    Call("clan.kick", Data::Obj("player", playerId), owner, std::move(success), std::move(failure), [&] {
        Check<NotConnectedError>(IsPlayer(_userId));
        // Nobody kicks themselves. To go, there is leave, with its own rule for leaders.
        Check<NotAllowedError>(playerId != _userId);
        Check<NotConnectedError>(IsPlayer(playerId));
        Check<NotAuthorizedError>(IsAtLeast(Rank::Admin));
        // Two admins can't kick each other, since neither is above the other.
        Check<NotAllowedError>(IsAbove(playerId));
    });
}

void AsyncOpClan::ban(const std::string& playerId, std::int64_t duration, const data::Dictionary& data,
                      engine::OwnerRef owner, Success success, Failure failure) {
    auto params = Data::Obj("player", playerId, "duration", duration, "data", data);
    Call("clan.ban", params, owner, std::move(success), std::move(failure), [&] {
        Check<NotConnectedError>(IsPlayer(_userId));
        Check<NotAllowedError>(playerId != _userId);
        // A ban takes a higher rank than a kick, and unban asks for the same one.
        Check<NotAuthorizedError>(IsAtLeast(Rank::Master));
        // Players outside the clan can be banned too. They have no rank here to compare, so only a
        // ban that still runs is in the way.
        if (IsPlayer(playerId))
            Check<NotAllowedError>(IsAbove(playerId));
        else
            Check<AlreadyBannedError>(!IsHeldOff(playerId));
    });
}

void AsyncOpClan::unban(const std::string& playerId, engine::OwnerRef owner, Success success, Failure failure) {
    Call("clan.unban", Data::Obj("player", playerId), owner, std::move(success), std::move(failure), [&] {
        Check<NotConnectedError>(IsPlayer(_userId));
        Check<NotAuthorizedError>(IsAtLeast(Rank::Master));
        Check<NotBannedError>(CanBeUnbanned(playerId));
    });
}

void AsyncOpClan::update(const std::optional<std::string>& playerId, const data::Dictionary& data,
                         engine::OwnerRef owner, Success success, Failure failure) {
    // Without a player the user is meant, and the server is told the id in either case.
    auto params = Data::Obj("player", playerId.value_or(_userId), "data", data);
    Call("clan.updatePlayer", params, owner, std::move(success), std::move(failure), [&] {
        Check<NotConnectedError>(IsPlayer(_userId));
        // Members may change their own entry whatever their rank, so the checks end here.
        if (!playerId || *playerId == _userId) return;
        Check<NotConnectedError>(IsPlayer(*playerId));
        Check<NotAuthorizedError>(IsAtLeast(Rank::Admin));
        Check<NotAllowedError>(IsAbove(*playerId));
    });
}

void AsyncOpClan::updateData(const data::Dictionary& data, engine::OwnerRef owner, Success success, Failure failure) {
    // Only the difference from the local copy is sent. Membership is enough for this, while change
    // asks for an admin.
    auto params = Data::Obj("delta", Data::GetDelta(Get<data::Dictionary>("data"), data));
    Call("clan.updateData", params, owner, std::move(success), std::move(failure),
         [&] { Check<NotConnectedError>(IsPlayer(_userId)); });
}

void AsyncOpClan::change(const data::Dictionary& fields, engine::OwnerRef owner, Success success, Failure failure) {
    Call("clan.updateClan", Data::Obj("data", fields), owner, std::move(success), std::move(failure), [&] {
        // The clan's "data" has its own way through updateData, which sends a difference and not
        // the whole.
        Check<NotAllowedError>(!fields.Has("data"));
        Check<NotConnectedError>(IsPlayer(_userId));
        Check<NotAuthorizedError>(IsAtLeast(Rank::Admin));
    });
}

// How the document follows the server.

void AsyncOpClan::Apply(const data::List& delta) {
    // Whoever looks at a part of the document sees its changes. So it is changed in place, but only with what fits.
    Data::ApplyDelta(_document, delta);
    // If the trial before this throws, the document is untouched and the caller can fetch instead.
    Data::ApplyDeltaInPlace(_document, delta);
}

void AsyncOpClan::applyDelta(const data::List& delta, std::int64_t version) {
    // The delta itself is dropped while a fetch is under way. Its version is kept, and
    // TakeDocument fetches once more if the answer is older than that.
    if (_fetching) {
        _fetching->told = std::max(_fetching->told, version);
        return;
    }
    // At version 7, a delta for 7 is old news, 8 is applied, and 9 shows that 8 is missing, so
    // everything after 7 is fetched.
    if (version <= _version) return;
    if (version > _version + 1) return fetchFromVersion(_version);
    try {
        Apply(delta);
    } catch (const gs::Error&) {
        // The copy can't be trusted to match the server's, so -1 asks for the whole document.
        return fetchFromVersion(-1);
    }
    // The version moves on only after the delta has been applied. Listeners come last and find the
    // new state stored.
    _version = version;
    _cm->flush();
    TellChange();
}

void AsyncOpClan::fetchFromVersion(std::int64_t version) {
    // There is one fetch at a time. _fetching lasts over all its attempts, until TakeDocument
    // succeeds or TryAgain gives up.
    if (_fetching) return;
    _fetching.emplace(Fetching{version, util::ExponentialBackOff(_cm->System(), 1000)});
    AskForDocument();
}

void AsyncOpClan::AskForDocument() {
    // The success handler has nothing to do, as the answer is taken in the handler below. What
    // that throws still counts as a failure and leads to TryAgain.
    auto helper = std::make_shared<Helper>(
        *_cm, _clanId, this, [](const data::Dictionary&) {}, [this](const APIError&) { TryAgain(); });
    // The clan may be gone when the answer comes.
    auto take = [self = engine::Ref(this)](const data::Dictionary& answer) {
        if (self) self->TakeDocument(answer);
        return answer;
    };
    // The version is read anew for each attempt, as TakeDocument may have set it to -1 after the
    // last one.
    helper->CallAsyncOp("clan.fetch", Data::Obj("v", _fetching->from), take);
}

void AsyncOpClan::TakeDocument(const data::Dictionary& answer) {
    try {
        auto version = Data::Get<std::int64_t>(answer, "v");
        auto told = Data::Get<data::Value>(answer, "d");
        // A list is a delta from the version that was asked for, and anything else has to be the
        // whole document. That one replaces the old, so views made before go on showing the old
        // parts.
        if (auto delta = told.AsList())
            Apply(delta);
        else
            _document = Data::Get<data::Dictionary>(answer, "d");
        _version = version;
    } catch (...) {
        // What doesn't fit counts as a failure. The next attempt is for the whole document.
        _fetching->from = -1;
        throw;
    }
    // Read before the reset, which destroys it. The reset in turn has to come before
    // fetchFromVersion, which does nothing while a fetch is under way. With 12 fetched and 14 told
    // meanwhile, the rest is fetched from 12.
    std::int64_t told = _fetching->told;
    _fetching.reset();
    if (told > _version) fetchFromVersion(_version);
    _cm->flush();
    TellChange();
}

void AsyncOpClan::TryAgain() {
    _fetching->failures++;
    // The first attempt isn't a retry: if MAX_RETRIES were 3, the fourth failure would end it.
    // After that a delta that leaves a gap can start a new fetch.
    if (_fetching->failures > MAX_RETRIES) return _fetching.reset();
    _cm->System().DelayedExecution(this, _fetching->backOff.NextBackOff(), [this] { AskForDocument(); });
}
}
