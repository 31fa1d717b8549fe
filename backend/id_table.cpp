#include "backend/accounts.h"
#include "backend/operation.h"
#include "gs/data/data.h"

// Under which ids players are known in other social networks. Each id begins with the key of its network.

namespace backend {
namespace {

using gs::data::Data;

constexpr const char* Subject = "id-table";

// The codes that clients know.
enum Code { NetworkPropertyNotFound = 3, NetworkNotFound = 4, UserNotSociallyConnected = 5 };
[[noreturn]] void Refuse(Code code, const char* why) { throw Refusal{code, "IdMapperError", why}; }

// The ids of the player, by network. Only those with a social id have some.
Dictionary IdsOf(Player& player) {
    if (player.treeKey == player.id) Refuse(UserNotSociallyConnected, "The player has no social id");
    auto all = player.Shared(Subject);
    if (const Value* known = all.Find(player.treeKey)) return known->AsDictionary();
    auto ids = Dictionary::New();
    all.Set(player.treeKey, ids);
    return ids;
}

std::string_view KnownNetworkOf(const std::string& id) {
    auto network = NetworkOf(id);
    if (network.empty()) Refuse(NetworkNotFound, "Nobody knows this network");
    if (id == network) Refuse(NetworkPropertyNotFound, "The id is empty");
    return network;
}

// Those who are unknown are left out.
const Operation get("idmapper.get", [](Player& player, const Dictionary& params) {
    auto found = Dictionary::New();
    for (const Value& id : Data::Get<List>(params, "ids")) {
        if (!id.IsText()) continue;
        if (id.Text() == player.treeKey) IdsOf(player);
        if (const Value* ids = player.Shared(Subject).Find(id.Text())) found.Set(id.Text(), *ids);
    }
    return Value(found);
});

const Operation addition("idmapper.add", [](Player& player, const Dictionary& params) {
    auto ids = IdsOf(player);
    auto id = Data::Get<std::string>(params, "to");
    ids.Set(KnownNetworkOf(id), id);
    player.SaveShared(Subject);
    return Value(ids);
});

const Operation deletion("idmapper.del", [](Player& player, const Dictionary& params) {
    auto ids = IdsOf(player);
    auto id = Data::Get<std::string>(params, "to");
    const Value* known = ids.Find(KnownNetworkOf(id));
    if (known && known->Text() == id) ids.Remove(KnownNetworkOf(id));
    player.SaveShared(Subject);
    return Value(ids);
});
}
}
