#include "backend/inhabitants.h"
#include "backend/texts.h"
#include "gs/data/data.h"
#include "gs/data/json.h"
#include <algorithm>

// What players send to each other, and what they learn of their friends. A friend is named by the social id or, without
// one, by the client id. The results carry a "status" of their own, which this game wants.

namespace backend {
namespace {

using gs::data::Data, gs::data::JSON;

Dictionary Ok() { return Data::Obj("status", "ok"); }

// The friends that are known, with what is stored of each.
template <class F> void ForEachFriend(Player& player, const Dictionary& params, const char* key, F call) {
    for (const Value& id : Data::Opt<List>(params, key, List::New()))
        if (id.IsText())
            if (Tree& tree = player.TreeOf(std::string(id.Text())); tree.state) call(tree);
}

// A number in somebody's state, which says whatever its player wants. 0 if there is none.
int NumberIn(const Tree& tree, const gs::data::Keys& place) {
    return Data::Has<int>(tree.state, place) ? Data::Get<int>(tree.state, place) : 0;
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

// What a player can write to others. Whoever writes letters without the game's help gives no more than the game would.
Dictionary LetterIn(const Dictionary& params) {
    constexpr int tooLong = 1, largestGift = 100;
    constexpr std::size_t longestSubject = 400, most = 2048;
    auto data = Data::Opt<Dictionary>(params, "params", Dictionary::New()).Copy();
    if (JSON::Stringify(data).size() > most) throw Refusal{tooLong, "LetterError", "That is too much for a letter"};
    for (const char* amount : {"num", "quantity"})
        if (data.Has(amount)) data.Set(amount, std::clamp(Data::Opt<int>(data, amount), 0, largestGift));
    return Data::Obj("type", Data::Opt<std::string>(params, "type").substr(0, 64), "subject",
                     Shortened(Data::Opt<std::string>(params, "subject"), longestSubject), "data", data);
}

// The sender is always the player, whatever the letter says.
Value Send(Player& player, const Dictionary& params) {
    // A fuller box would be too long for an answer, and there must be room for the gifts of others.
    constexpr std::size_t mostLetters = 200, mostOfOne = 10;
    return Once(player, "letter", params, [&] {
        auto letter = LetterIn(params);
        ForEachFriend(player, params, "target", [&](Tree& tree) {
            std::size_t own = 0;
            for (const Value& known : tree.inbox) own += Data::Get<std::string>(known, "fromId") == player.treeKey;
            if (own >= mostOfOne || tree.inbox.Count() >= mostLetters) return;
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
        int score = NumberIn(tree, {"levels", level, "score"});
        if (score > 0) friends.Add(Data::Obj("id", tree.key, "score", score));
    });
    auto answer = Ok();
    answer.Set("friends", friends);
    return Value(answer);
});

const Operation mapData("GetFriendsMapDataOp", [](Player& player, const Dictionary& params) {
    List friends = List::New();
    ForEachFriend(player, params, "friends", [&](Tree& tree) {
        friends.Add(Data::Obj("id", tree.key, "data", Data::Obj("maxLevel", NumberIn(tree, "maxLevel"))));
    });
    auto answer = Ok();
    answer.Set("friends", friends);
    return Value(answer);
});
}
}
