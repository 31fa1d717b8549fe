#include "backend/accounts.h"
#include "backend/digest.h"
#include "backend/operation.h"
#include "gs/data/data.h"
#include <algorithm>

// Players whose devices keep nothing. They get everything when they start, and send what changes. One player can have
// several pages open at once, so each page gets a name of its own as a writer.

namespace backend {
namespace {

using gs::data::Data;

std::string NewPage(const Player& player) { return player.id + "/" + RandomKey().substr(0, 8); }

// The part of a state manager that counts versions with names. It takes along its tree, in case there is none here.
Dictionary BeginState(Player& player, const Dictionary& part) {
    player.treeKey = Data::Get<std::string>(part, "s");
    Tree& tree = player.CurrentTree();
    auto page = NewPage(player);
    if (!tree.state) {
        tree.Change(Data::Get<Dictionary>(part, "0"), page);
        player.Save(tree);
    }
    player.Save();
    return Data::Obj("a", page, "v", tree.version, "u", tree.state);
}

// The part of one that counts operations.
Dictionary BeginJournal(Player& player) {
    Tree& tree = player.TreeOf("journal " + player.treeKey);
    return tree.state ? Data::Obj("v", std::stoi(tree.version), "d", tree.state) : Data::Obj();
}

Dictionary BeginStore(Player& player, const Dictionary& part) {
    Tree& store = player.TreeOf("store " + Data::Get<std::string>(part, "k"));
    auto page = NewPage(player);
    if (!store.state) store.Change(Dictionary::New(), page);
    return Data::Obj("a", page, "v", store.version, "d", store.state);
}

// A device that has lost its state tells whose it was.
Dictionary BeginOldPlayer(Player& player, const Dictionary& part) {
    auto id = Data::Opt<std::string>(part, "s");
    if (!id.empty()) player.treeKey = id;
    player.Save();
    Tree& tree = player.CurrentTree();
    Dictionary answer = Data::Obj("s", true, "sc", !id.empty());
    if (tree.state) {
        answer.Set("v", tree.version);
        answer.Set("u", tree.state);
    }
    return answer;
}

// Whether all that the parts ask for may be had by this device.
bool MayBegin(const Player& player, const Dictionary& params) {
    constexpr std::pair<const char*, const char*> names[] = {{"s", "s"}, {"p", "k"}, {"sm", "s"}};
    return std::ranges::all_of(names, [&](auto& name) {
        auto part = Data::Opt<Dictionary>(params, name.first);
        return !part || MayUse(player, Data::Opt<std::string>(part, name.second));
    });
}

// Answers all services of a device at once, each under its key.
const Request start("sbs", [](Player& player, const Dictionary& params) {
    if (!MayBegin(player, params)) return Data::Obj("s", false);
    Dictionary answer = Dictionary::New();
    if (auto part = Data::Opt<Dictionary>(params, "s"))
        answer.Set("s", part.Has("V") ? BeginState(player, part) : BeginJournal(player));
    else
        answer.Set("s", true);
    if (auto part = Data::Opt<Dictionary>(params, "p")) answer.Set("p", BeginStore(player, part));
    if (auto part = Data::Opt<Dictionary>(params, "sm")) answer.Set("sm", BeginOldPlayer(player, part));
    return answer;
});

const Request state("wsu",
                    [](Player& player, const Dictionary& params) { return Request::Find("dsu")(player, params); });

// What another page has to change in its store, of which only the own changes are known, so that it is equal to this one.
// Where nobody knows what that page began with, keys that are gone here stay there.
List ChangesFor(const Dictionary& before, const Dictionary& now) {
    return Data::GetDelta(before ? before : Dictionary::New(), now);
}

// The changes of a store, its whole contents, or nothing but a sign of life.
const Request store("rsc", [](Player& player, const Dictionary& params) {
    if (!MayUse(player, Data::Get<std::string>(params, "k"))) return Data::Obj("s", false);
    Tree& store = player.TreeOf("store " + Data::Get<std::string>(params, "k"));
    auto from = Data::Get<std::string>(params, "v");
    auto page = Data::Opt<std::string>(params, "a", player.id);
    const Value* data = params.Find("d");
    auto changes = data ? data->AsList() : nullptr;
    auto whole = data ? data->AsDictionary() : nullptr;
    bool isPresent = from == store.version;
    auto last = store.before ? store.before : Dictionary::New();
    // The last answer was lost. What comes now takes the place of what came then.
    bool isRepeated = store.writer == page && Data::Opt<std::string>(last, "v") == from;
    // Another page has changed the store meanwhile. The changes of both count, and this one learns of the others, also when
    // the answer that told of them was lost.
    bool hasHeardAll = isRepeated && Data::Opt<std::string>(last, "of") == from;
    bool isBehind = !isPresent && !hasHeardAll && store.HasHad(from);
    if (!whole && !isPresent && !isRepeated && !isBehind) return Data::Obj("s", true);

    Dictionary before = isRepeated ? Data::Get<Dictionary>(last, "d") : store.state;
    auto versionBefore = isRepeated ? Data::Opt<std::string>(last, "of") : store.version;
    Dictionary known = Data::Opt<std::string>(last, "of") == from ? Data::Get<Dictionary>(last, "d") : nullptr;
    bool isChanged = isRepeated || (changes && changes.Count());
    if (!whole && isChanged) whole = changes ? Data::ApplyDelta(before, changes).AsDictionary() : before;
    if (whole) {
        store.Change(whole, page);
        store.before = Data::Obj("v", from, "d", before, "of", versionBefore);
        player.Save(store);
    }
    auto answer = Data::Obj("s", true, "v", store.version);
    if (!isBehind) return answer;
    if (known && changes) known = Data::ApplyDelta(known, changes).AsDictionary();
    answer.Set("d", ChangesFor(known, store.state));
    return answer;
});
}
}
