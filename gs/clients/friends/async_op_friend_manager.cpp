#include "gs/clients/friends/async_op_friend_manager.h"
#include "gs/clients/ids.h"
#include "gs/core/backend/backend.h"
#include "gs/data/data.h"
#include "gs/state/state_manager.h"

namespace gs::friends {

using data::Data;

namespace {
const di::Register<AsyncOpFriendManager, async::AsyncOpManager, backend::Backend, state::StateManager>
    registered("gs.friend.AsyncOpFriendManager");
}

void AsyncOpFriendManager::Init() {
    _clientId = _backend.ClientId();
    _backend.OnClientIdChange.Register(this, [this] {
        // A new player gets the first id with the first answer, and stays the same.
        auto former = std::exchange(_clientId, _backend.ClientId());
        if (former && former != _clientId) Forget();
    });
    _stateManager.OnSocialConnect.Register(this, &AsyncOpFriendManager::Forget);
    _stateManager.OnSocialDisconnect.Register(this, &AsyncOpFriendManager::Forget);
}

void AsyncOpFriendManager::Forget() {
    _friends = nullptr;
    _blocked = nullptr;
    _formerPlayers++;
}

void AsyncOpFriendManager::getPlayers(engine::OwnerRef owner, Success success, Failure failure) {
    Read(Friends, owner, std::move(success), std::move(failure));
}
void AsyncOpFriendManager::getBlockedPlayers(engine::OwnerRef owner, Success success, Failure failure) {
    Read(Blocked, owner, std::move(success), std::move(failure));
}
void AsyncOpFriendManager::update(const data::Dictionary& players, engine::OwnerRef owner, Success success,
                                  Failure failure) {
    Put("friend.update", Friends, players, owner, std::move(success), std::move(failure));
}
void AsyncOpFriendManager::block(const data::Dictionary& players, engine::OwnerRef owner, Success success,
                                 Failure failure) {
    Put("friend.block", Blocked, players, owner, std::move(success), std::move(failure));
}
void AsyncOpFriendManager::remove(const std::vector<std::string>& playerIds, engine::OwnerRef owner, Success success,
                                  Failure failure) {
    TakeOut("friend.remove", Friends, playerIds, owner, std::move(success), std::move(failure));
}
void AsyncOpFriendManager::unblock(const std::vector<std::string>& playerIds, engine::OwnerRef owner, Success success,
                                   Failure failure) {
    TakeOut("friend.unblock", Blocked, playerIds, owner, std::move(success), std::move(failure));
}

void AsyncOpFriendManager::Read(ListName name, engine::OwnerRef owner, Success success, Failure failure) {
    if (auto& known = Known(name)) return success(Data::Obj(name, known));
    Send("friend.fetch", data::Dictionary::New(), name, owner, std::move(success), std::move(failure),
         [this](const data::Dictionary& answer) {
             auto friends = Data::Get<data::Dictionary>(answer, "r.friends");
             _blocked = Data::Get<data::Dictionary>(answer, "r.blocked");
             _friends = friends;
         });
}

void AsyncOpFriendManager::Put(const char* operation, ListName name, const data::Dictionary& players,
                               engine::OwnerRef owner, Success success, Failure failure) {
    Change(operation, name, players, owner, std::move(success), std::move(failure),
           [this, name](const data::Dictionary& answer) {
               auto& list = Known(name);
               auto& other = Known(name == Friends ? Blocked : Friends);
               for (auto [id, value] : Data::Get<data::Dictionary>(answer, {"r", name})) {
                   if (value.IsNull())
                       list.Remove(id);
                   else
                       list.Set(id, value);
                   other.Remove(id);
               }
           });
}

void AsyncOpFriendManager::TakeOut(const char* operation, ListName name, const std::vector<std::string>& playerIds,
                                   engine::OwnerRef owner, Success success, Failure failure) {
    Change(operation, name, ListOf(playerIds), owner, std::move(success), std::move(failure),
           [this, name, playerIds](const data::Dictionary&) {
               for (auto& id : playerIds) Known(name).Remove(id);
           });
}

void AsyncOpFriendManager::Change(const char* operation, ListName name, const data::Value& params,
                                  engine::OwnerRef owner, Success success, Failure failure,
                                  std::function<void(const data::Dictionary& answer)> apply) {
    if (!_friends) return failure(APIError("Players have not been fetched yet"));
    Send(operation, Data::Obj(name, params), name, owner, std::move(success), std::move(failure), std::move(apply));
}

void AsyncOpFriendManager::Send(const char* operation, const data::Dictionary& params, ListName name,
                                engine::OwnerRef owner, Success success, Failure failure,
                                std::function<void(const data::Dictionary& answer)> apply) {
    Reply<const data::Dictionary&> succeed(owner, std::move(success));
    Reply<const APIError&> fail(owner, std::move(failure));
    // This holds more than a callback has room for.
    auto read = std::make_shared<std::function<void(const data::Dictionary&)>>(
        [=, this, player = _formerPlayers](auto& answer) {
            if (player != _formerPlayers) return fail(APIError("Another player has logged in"));
            const data::Value* status = answer.Find("status");
            if (!status || !status->Is<bool>() || !status->As<bool>())
                return fail(APIError(answer.Has("m") ? async::ReasonIn(answer) : "Unknown Error"));
            try {
                apply(answer);
                succeed(Data::Obj(name, Known(name)));
            } catch (...) {
                fail(APIError(MessageOf(std::current_exception())));
            }
        });
    _manager.AsyncOp(operation, params, this, [read](const data::Dictionary& answer) { (*read)(answer); });
}
}
