#include "backend/profile.h"
#include "gs/data/data.h"

// Small things that players ask for: somebody to play against, votes on stories, and rewards.

namespace backend {
namespace {

using gs::data::Data;

// The dictionary under a key, which is made if there is none. Keys come from outside and are no paths.
Dictionary Inner(const Dictionary& tree, std::string_view key) {
    if (!tree.Has(key)) tree.Set(key, Dictionary::New());
    return tree.Find(key)->AsDictionary();
}

// The scores of all players in a challenge.
Dictionary ScoresIn(Player& player, const Dictionary& params) {
    return Inner(Inner(player.Shared("skirmishes"), Data::Get<std::string>(params, "challengeId")),
                 Data::Get<std::string>(params, "scoreType"));
}

const Operation score("skirmish.setScore", [](Player& player, const Dictionary& params) {
    ScoresIn(player, params).Set(player.treeKey, Data::Get<int>(params, "score"));
    player.SaveShared("skirmishes");
    return Value(Data::Obj());
});

// The higher the competitiveness, from 0 to 1, the better is the challenger: from half the player's score to half as much
// again.
const Operation challenger("skirmish.getChallenger", [](Player& player, const Dictionary& params) {
    constexpr int noChallenger = 1;
    auto scores = ScoresIn(player, params);
    const Value* own = scores.Find(player.treeKey);
    double wanted = (own ? double(own->Signed()) : 0) * (0.5 + Data::Opt<double>(params, "competitiveness"));
    std::string best;
    double distance = 0;
    for (auto [id, value] : scores) {
        double away = std::abs(double(value.Signed()) - wanted);
        if (id == player.treeKey || (!best.empty() && away >= distance)) continue;
        best = id;
        distance = away;
    }
    if (best.empty()) throw Refusal{noChallenger, "SkirmishError", "Nobody else has played"};
    return Value(Data::Obj("id", best, "score", *scores.Find(best), "display", DisplayOf(player.All(), best)));
});

// Each player has one vote on a story.
const Operation vote("rating.vote", [](Player& player, const Dictionary& params) {
    Inner(player.Shared("votes"), Data::Get<std::string>(params, "sid")).Set(player.treeKey, params);
    player.SaveShared("votes");
    return Value(Data::Obj());
});

const Operation votes("rating.getVotes", [](Player& player, const Dictionary& params) {
    auto stories = List::New();
    for (const Value& id : Data::Get<List>(params, "sids")) {
        if (!id.IsText()) continue;
        int likes = 0, rated = 0;
        double sum = 0;
        if (const Value* known = player.Shared("votes").Find(id.Text()))
            for (auto [voter, given] : known->AsDictionary()) {
                bool isLike = Data::Opt<std::string>(given, "type") == "LIKE";
                likes += isLike;
                rated += !isLike;
                sum += Data::Opt<double>(given, "score");
            }
        stories.Add(Data::Obj("sid", id, "likes", likes, "score", rated ? sum / rated : 0));
    }
    return Value(Data::Obj("stories", stories));
});

// Which rewards there are stands in events.json under "rewards". Each player gets each of them once.
const Operation reward("reward.getReward", [](Player& player, const Dictionary& params) {
    constexpr int badReward = 1;
    auto id = Data::Get<std::string>(params, "rewardId");
    const Value* known = player.All().Offered("rewards").Find(id);
    if (!known) throw Refusal{badReward, "RewardError", "There is no such reward"};
    return Once(player, "reward", params, [&] {
        auto owners = Inner(player.Shared("rewards"), id);
        if (owners.Has(player.treeKey)) throw Refusal{badReward, "RewardError", "The player has had this reward"};
        owners.Set(player.treeKey, player.Now());
        player.SaveShared("rewards");
        return Value(Data::Obj("reward", *known));
    });
});
}
}
