#include "backend/operation.h"
#include "gs/data/data.h"

// The states of players whose devices count operations. A device sends how many there were since the version that it
// knows, and what they have changed.

namespace backend {
namespace {

using gs::data::Data;

// What the answer to an operation of the server changes in the whole tree, or none if it can't be done.
List DoOperation(Player& player, const Dictionary& params) {
    auto* operation = Operation::Find(Data::Opt<std::string>(params, "an"));
    if (!operation) return {};
    try {
        return operation(player, Data::Opt<Dictionary>(params, "ap", Dictionary::New())).AsList();
    } catch (const Refusal&) {
        return {};
    }
}

// The tree that the device's changes begin at, or none if it isn't known any more.
Dictionary TreeAt(const Player& player, const Tree& tree, const std::string& version) {
    if (tree.version == version) return tree.state;
    // The last answer was lost. What comes now takes the place of what came then, so nothing counts twice.
    bool isRepeated = tree.writer == player.id && tree.before && Data::Get<std::string>(tree.before, "v") == version;
    return isRepeated ? Data::Get<Dictionary>(tree.before, "d") : nullptr;
}

const Request upload("stu", [](Player& player, const Dictionary& params) {
    Tree& tree = player.TreeOf("journal " + player.treeKey);
    int from = Data::Get<int>(params, "v");
    int count = Data::Opt<int>(params, "sn");
    auto whole = Data::Opt<Dictionary>(params, "s");
    auto changes = Data::Opt<List>(params, "sd");
    // With the first upload comes the tree that its changes begin at.
    Dictionary before = from == 0 && whole ? whole : TreeAt(player, tree, std::to_string(from));
    Dictionary state = count && !changes ? whole : before;
    if (!state) return Data::Obj("s", true, "cmd", "get");
    if (changes) state = Data::ApplyDelta(before, changes).AsDictionary();
    if (!IsReadable(state)) throw gs::Error("Too many containers inside each other");

    Dictionary answer = Data::Obj("s", true);
    if (List done = DoOperation(player, params)) {
        state = Data::ApplyDelta(state, done).AsDictionary();
        answer.Set("ad", done);
        count++;
    }
    if (!count) return answer;
    tree.before = before ? Data::Obj("v", std::to_string(from), "d", before) : nullptr;
    tree.state = state;
    tree.version = std::to_string(from + count);
    tree.writer = player.id;
    player.Save(tree);
    // Others, and a new device of this player, see the user's part.
    player.CurrentTree().Change(Data::Clone(Data::Get<Dictionary>(state, "u")), player.id);
    player.Save(player.CurrentTree());
    return answer;
});

// Connects the player to a social network.
const Operation connect("_sc", [](Player&, const Dictionary& params) {
    auto social = Data::Obj("connected", true, "network", Data::Get<std::string>(params, "n"), "networkId",
                            Data::Get<std::string>(params, "i"));
    return Value(Data::Arr(Data::Arr("social", social)));
});
const Operation disconnect("_sd", [](Player&, const Dictionary&) { return Value(Data::Arr(Data::Arr("social"))); });

// Everything is in step already.
const Operation synchronise("_ss", [](Player&, const Dictionary&) { return Value(Data::Arr()); });
}
}
