#include "backend/chat.h"
#include "backend/clans.h"
#include "backend/digest.h"
#include "gs/data/data.h"
#include "gs/data/json.h"

// Gifts within a clan: one member asks, another one gives, and the first one accepts. Each may do so again after a lost
// answer.

namespace backend {
namespace {

using gs::data::Data, gs::data::JSON;

constexpr const char* Subject = "gifts";
constexpr std::size_t MostRequests = 200, MostOfOne = 5;

// The kind of line that asks for a gift.
constexpr int GiftRequest = 2;

// The requests of the player's clan: {id: {"from", "type", "p", "by", "accepted"}}. An empty one if nobody has asked yet.
Dictionary RequestsOf(Player& player, const Dictionary& params) {
    constexpr int badClanOrUser = 10;
    auto clanId = Data::Get<std::string>(params, "gid");
    if (!IsInClan(player.All(), player.treeKey, clanId))
        throw Refusal{badClanOrUser, "GiftError", "The player isn't in this clan"};
    const Value* known = player.Shared(Subject).Find(clanId);
    return known ? known->AsDictionary() : Dictionary::New();
}

Dictionary RequestIn(Player& player, const Dictionary& params) {
    const Value* request = RequestsOf(player, params).Find(Data::Get<std::string>(params, "rid"));
    return request ? request->AsDictionary() : nullptr;
}

// What is wished for, and what the game notes of it. All members read both.
void Check(const Dictionary& params) {
    constexpr int tooLong = 1;
    constexpr std::size_t longestType = 64, longestNote = 1024;
    if (Data::Get<std::string>(params, "type").size() > longestType ||
        JSON::Stringify(Data::Opt<Value>(params, "p")).size() > longestNote)
        throw Refusal{tooLong, "GiftError", "No gift has such a name"};
}

// Also for a player who has got a social id since.
bool IsFrom(const Player& player, const Dictionary& request) {
    auto from = Data::Get<std::string>(request, "from");
    return from == player.treeKey || from == player.id;
}

Value Refused(const char* why) { return Data::Obj("s", false, "m", why); }

const Operation request("gift.request", [](Player& player, const Dictionary& params) {
    Check(params);
    return Once(player, "gift", params, [&] {
        auto requests = RequestsOf(player, params);
        std::string id = RandomKey().substr(0, 12);
        auto type = Data::Get<std::string>(params, "type");
        // The oldest ones make room, first those of the player. So nobody wishes others out of their gifts.
        std::vector<std::string> own;
        for (auto [known, wish] : requests)
            if (IsFrom(player, wish.AsDictionary())) own.emplace_back(known);
        if (own.size() >= MostOfOne) requests.Remove(own.front());
        if (requests.Count() >= MostRequests) requests.Remove(std::string((*requests.begin()).key));
        requests.Set(id, Data::Obj("from", player.treeKey, "type", type, "p", Data::Opt<Value>(params, "p")));
        player.Shared(Subject).Set(Data::Get<std::string>(params, "gid"), requests);
        player.SaveShared(Subject);
        WriteLine(player, Data::Get<std::string>(params, "gid"),
                  Data::Obj("t", GiftRequest, "b", "", "i", type, "r", id), player.treeKey);
        return Value(Data::Obj("s", true, "rid", id));
    });
});

const Operation fulfill("gift.fulfill", [](Player& player, const Dictionary& params) {
    auto request = RequestIn(player, params);
    if (!request) return Refused("There is no such request");
    if (IsFrom(player, request)) return Refused("Nobody gives to oneself");
    auto giver = Data::Opt<std::string>(request, "by");
    if (!giver.empty() && giver != player.treeKey) return Refused("Somebody else was faster");
    request.Set("by", player.treeKey);
    player.SaveShared(Subject);
    return Value(Data::Obj("s", true));
});

const Operation accept("gift.accept", [](Player& player, const Dictionary& params) {
    auto request = RequestIn(player, params);
    if (!request || !IsFrom(player, request)) return Refused("The player hasn't asked for it");
    auto giver = Data::Opt<std::string>(request, "by");
    if (giver.empty()) return Refused("Nobody has given it yet");
    request.Set("accepted", true);
    player.SaveShared(Subject);
    return Value(Data::Obj("s", true, "type", Data::Get<Value>(request, "type"), "by", giver));
});

const Operation list("gift.list", [](Player& player, const Dictionary& params) {
    auto items = List::New();
    for (auto [id, request] : RequestsOf(player, params)) {
        auto item = request.AsDictionary().Copy();
        item.Set("rid", id);
        items.Add(item);
    }
    return Value(Data::Obj("s", true, "items", items));
});
}
}
