#include "backend/inhabitants.h"
#include "gs/data/data.h"

// What players send to each other, and what they learn of their friends. A friend is named by the social id or, without
// one, by the client id. The results carry a "status" of their own, which this game wants.

namespace backend {
namespace {

using gs::data::Data;

Dictionary Ok() { return Data::Obj("status", "ok"); }

// The friends that are known, with what is stored of each.
template <class F> void ForEachFriend(Player& player, const Dictionary& params, const char* key, F call) {
    for (const Value& id : Data::Opt<List>(params, key, List::New()))
        if (id.IsText())
            if (Tree& tree = player.TreeOf(std::string(id.Text())); tree.state) call(tree);
}

// Letters. Each has two names for each operation: the game's and the SDK's. They share one mailbox.

void Delete(Player& player, const Dictionary& params) {
    auto ids = Data::Opt<List>(params, "ids", List::New());
    Tree& tree = player.CurrentTree();
    List left = List::New();
    for (const Value& message : tree.inbox) {
        bool isMeant = false;
        for (const Value& id : ids) isMeant |= id.IsText() && id.Text() == Data::Opt<std::string>(message, "id");
        if (!isMeant) left.Add(message);
    }
    tree.inbox = left;
    player.Save(tree);
}

// The sender is always the player, whatever the letter says.
Value Send(Player& player, const Dictionary& params) {
    return Once(player, "letter", params, [&] {
        ForEachFriend(player, params, "target", [&](Tree& tree) {
            auto letter =
                Data::Obj("type", Data::Opt<std::string>(params, "type"), "subject",
                          Data::Opt<std::string>(params, "subject"), "data", Data::Opt<Dictionary>(params, "params"));
            Post(player.All(), tree, player.treeKey, letter);
            if (Data::Get<std::string>(letter, "type") == "Gift") Thank(player, tree.key);
        });
        return Value(Ok());
    });
}

const Operation inbox("RetrieveInboxMessagesOp", [](Player& player, const Dictionary& params) {
    BringLetters(player);
    Tree& tree = player.CurrentTree();
    auto answer = Ok();
    answer.Set("messages", tree.inbox);
    if (Data::Opt<bool>(params, "clear")) {
        tree.inbox = List::New();
        player.Save(tree);
    }
    return Value(answer);
});

// Only a part of the box.
const Operation part("_rm", [](Player& player, const Dictionary& params) {
    Tree& tree = player.CurrentTree();
    auto offset = std::size_t(std::max(0, Data::Opt<int>(params, "offset")));
    auto end = offset + std::size_t(std::max(0, Data::Opt<int>(params, "max")));
    auto given = List::New(), left = List::New();
    for (std::size_t i = 0; i < tree.inbox.Count(); i++) (i >= offset && i < end ? given : left).Add(tree.inbox[i]);
    if (Data::Opt<bool>(params, "clear")) {
        tree.inbox = left;
        player.Save(tree);
    }
    return Value(Data::Obj("messages", given));
});

const Operation deletion("DeleteMessagesOp", [](Player& player, const Dictionary& params) {
    Delete(player, params);
    return Value(Ok());
});
const Operation plainDeletion("_dm", [](Player& player, const Dictionary& params) {
    Delete(player, params);
    return Value(Data::Obj());
});

const Operation message("SendMessageToFriendsOp", Send);
const Operation plainMessage("_sm", Send);

const Operation levelData("GetFriendsLevelDataOp", [](Player& player, const Dictionary& params) {
    List friends = List::New();
    std::string level = "mt_" + std::to_string(Data::Opt<int>(params, "level"));
    ForEachFriend(player, params, "friends", [&](Tree& tree) {
        int score = Data::Opt<int>(tree.state, {"levels", level, "score"});
        if (score > 0) friends.Add(Data::Obj("id", tree.key, "score", score));
    });
    auto answer = Ok();
    answer.Set("friends", friends);
    return Value(answer);
});

const Operation mapData("GetFriendsMapDataOp", [](Player& player, const Dictionary& params) {
    List friends = List::New();
    ForEachFriend(player, params, "friends", [&](Tree& tree) {
        friends.Add(Data::Obj("id", tree.key, "data", Data::Obj("maxLevel", Data::Opt<int>(tree.state, "maxLevel"))));
    });
    auto answer = Ok();
    answer.Set("friends", friends);
    return Value(answer);
});
}
}
