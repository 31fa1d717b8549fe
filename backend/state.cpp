#include "backend/accounts.h"
#include "backend/clans.h"
#include "backend/digest.h"
#include "backend/operation.h"
#include "gs/data/data.h"
#include "gs/data/json.h"
#include <cstdlib>

// The players' states. A device sends what has changed since the version that it knows.

namespace backend {
namespace {

using gs::data::Data;
using gs::data::JSON;

// What became of an upload.
enum class Outcome {
    // The device and the server are in step.
    Taken,
    // The device doesn't know the stored tree.
    NeedsTree,
    // The device has to send its whole tree.
    AsksForAll
};

Outcome TakeChanges(Player& player, Tree& tree, const std::string& writer, const std::string& from,
                    const Value& changes) {
    auto delta = changes.AsList();
    auto whole = changes.AsDictionary();
    bool wroteLast = tree.writer == writer;
    bool isPresent = tree.state && from == tree.version;
    // An old request may arrive again, so a tree from the past counts only when it was asked for.
    bool isAwaited = std::exchange(player.isAskedForAll, false) && wroteLast;
    // A tree without a version comes from a new installation, which can't know what there is.
    if (whole && from.empty() && tree.state) return Outcome::NeedsTree;
    // Older files were put back here, and the device still has what came after them. Nobody makes more changes than this.
    constexpr std::int64_t most = 1'000'000'000;
    std::int64_t known = tree.HasHad(from) ? std::strtoll(from.c_str(), nullptr, 10) : 0;
    if (known > tree.changes && known < most) {
        if (!whole) return Outcome::AsksForAll;
        tree.changes = known;
        tree.Change(whole, writer);
        return Outcome::Taken;
    }
    if (whole && (!tree.state || isPresent || isAwaited)) {
        tree.Change(whole, writer);
        return Outcome::Taken;
    }
    // Older files were put back on the device, or a full disk has kept them. They mustn't take back what came since.
    // After a kill, though, a device may only lack the version that its own last upload has made. One that has nothing to
    // add may lack that upload, too. Who knows another tree's version was led here by an old request.
    bool isLastOwn = delta && delta.Count() && player.last.from == from && player.last.to == tree.version;
    bool isPast = !isLastOwn && from.find('@') != from.npos && known < tree.changes;
    if (!isPresent) return (wroteLast && !isPast) || !tree.state ? Outcome::AsksForAll : Outcome::NeedsTree;
    // Without changes the version stays, or both sides would answer each other for ever.
    if (!delta || !delta.Count()) return Outcome::Taken;
    Value changed = Data::ApplyDelta(tree.state, delta);
    if (!IsReadable(changed)) throw gs::Error("Too many containers inside each other");
    tree.Change(changed.AsDictionary(), writer);
    return Outcome::Taken;
}

// Puts the device on the tree of another player. Answers whether the device has to learn that tree.
bool Switch(Player& player, const std::string& key, bool isSocial) {
    Tree& before = player.CurrentTree();
    Tree& next = player.TreeOf(key);
    FollowPlayer(player, std::exchange(player.treeKey, key));
    if (isSocial && next.state) return true;
    // A new player takes over the state, and so does a device that leaves a player.
    if (before.state) next.Change(Data::Clone(before.state), player.id);
    return false;
}

// The tree that an upload is about: the one that the device works on, or, after an old request has led elsewhere, the one
// whose version it knows. After somebody has signed out, that is the device's own one.
Tree& TreeFor(Player& player, const std::string& key, const std::string& from) {
    // The answer to a sign-in may have been lost.
    if (key == player.treeKey && from == player.last.from) return player.CurrentTree();
    for (auto& each : {player.treeKey, key, player.id}) {
        if (!player.TreeOf(each).HasHad(from)) continue;
        player.treeKey = each;
        break;
    }
    return player.CurrentTree();
}

const Request upload("dsu", [](Player& player, const Dictionary& params) {
    auto social = Data::Opt<std::string>(params, "s");
    if (!MayUse(player, social)) return Data::Obj("s", true, "e", 2, "m", "This account isn't signed in here");
    auto from = Data::Opt<std::string>(params, "v");
    const Value* changes = params.Find("u");
    // Pages of one player have a name each.
    auto writer = Data::Opt<std::string>(params, "a", player.id);
    std::string digest = HexOf(DigestOf(writer + (changes ? JSON::Stringify(*changes) : "")));

    std::string key = social.empty() ? player.id : social;
    Tree& tree = TreeFor(player, key, from);
    auto outcome = Outcome::Taken;
    bool isRepeated =
        from != tree.version && !player.last.to.empty() && player.last.from == from && player.last.changes == digest;
    if (isRepeated) {
        // The answer was lost. The changes count once, however often they come.
        if (player.last.hadTree || player.last.to != tree.version) outcome = Outcome::NeedsTree;
    } else {
        try {
            outcome = TakeChanges(player, tree, writer, from, changes ? *changes : Value());
        } catch (const gs::Error& error) {
            return Data::Obj("s", true, "e", 1, "m", error.Message());
        }
    }
    // The device stays with its player until the server has everything.
    player.isAskedForAll = outcome == Outcome::AsksForAll;
    if (player.isAskedForAll) return Data::Obj("s", true, "sc", player.treeKey != player.id);
    Dictionary answer = Data::Obj("s", true, "sc", !social.empty());

    // The changes were still those of the player before.
    player.Save(tree);
    bool isSwitched = key != player.treeKey;
    if (isSwitched && Switch(player, key, !social.empty())) outcome = Outcome::NeedsTree;
    Tree& now = player.CurrentTree();
    answer.Set("v", now.version);
    if (outcome == Outcome::NeedsTree) {
        answer.Set("u", now.state);
        // The device can't tell whether the tree has its changes: another one may have made the same.
        answer.Set("had", isRepeated);
    }
    // An old request that arrives late and is refused mustn't hide the last one that counted. Nor may another page that
    // has only heard of it: the writer may still have to ask what became of it.
    if (isSwitched || (outcome == Outcome::Taken && now.writer == writer))
        player.last = {from, digest, now.version, outcome == Outcome::NeedsTree};
    player.Save(now);
    player.Save();
    return answer;
});

// Tells what is kept of a player who is new on this device.
const Request recovery("srcv", [](Player& player, const Dictionary&) {
    Dictionary answer = Data::Obj("s", true);
    if (auto& stored = player.CurrentTree().state) answer.Set("u", stored);
    return answer;
});

// Carries nothing but the side channel.
const Request nothing("nop", [](Player&, const Dictionary&) { return Data::Obj("s", true); });
}
}
