/*
 * Five operations work on one shared record per player through two helpers. Put enters people into
 * one list and takes them out of the other, while TakeOut only removes. Both get the lists from
 * ListsOf, change them in place and then save the subject.
 */
#include "backend/operation.h"
#include "gs/data/data.h"

// Whom players count as friends, and whom they have blocked. Nobody is in both lists of a player.

namespace backend {
namespace {

using gs::data::Data;

constexpr const char* Subject = "friend-lists";

// {"friends": {id: whatever the game notes}, "blocked": {...}}
Dictionary ListsOf(Player& player) {
    auto all = player.Shared(Subject);
    if (const Value* known = all.Find(player.treeKey)) return known->AsDictionary();
    auto lists = Data::Obj("friends", Data::Obj(), "blocked", Data::Obj());
    // Stored before it is returned, so that what callers change in the lists is part of the shared
    // data when they save.
    all.Set(player.treeKey, lists);
    return lists;
}

// Answers what has changed. A null takes somebody out.
Value Put(Player& player, const Dictionary& params, const char* name, const char* other) {
    auto changes = Data::Get<Dictionary>(params, name);
    auto lists = ListsOf(player);
    auto list = Data::Get<Dictionary>(lists, name);
    for (auto [id, value] : changes) {
        if (value.IsNull())
            list.Remove(id);
        else
            list.Set(id, value);
        // Keeps the lists apart: blocking "a" puts it into "blocked" and drops it from "friends"
        // before the save.
        Data::Get<Dictionary>(lists, other).Remove(id);
    }
    player.SaveShared(Subject);
    return Data::Obj(name, changes);
}

// Takes an array of ids, where Put takes a dictionary. The other list stays as it is.
Value TakeOut(Player& player, const Dictionary& params, const char* name) {
    auto list = Data::Get<Dictionary>(ListsOf(player), name);
    for (const Value& id : Data::Get<List>(params, name))
        if (id.IsText()) list.Remove(id.Text());
    player.SaveShared(Subject);
    return Data::Obj();
}

const Operation fetch("friend.fetch", [](Player& player, const Dictionary&) { return Value(ListsOf(player)); });
const Operation update("friend.update", [](Player& player, const Dictionary& params) {
    return Put(player, params, "friends", "blocked");
});
const Operation block("friend.block", [](Player& player, const Dictionary& params) {
    return Put(player, params, "blocked", "friends");
});
const Operation removal("friend.remove",
                        [](Player& player, const Dictionary& params) { return TakeOut(player, params, "friends"); });
const Operation unblock("friend.unblock",
                        [](Player& player, const Dictionary& params) { return TakeOut(player, params, "blocked"); });
}
}
