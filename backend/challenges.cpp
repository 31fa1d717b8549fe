#include "backend/clans.h"
#include "backend/digest.h"
#include "backend/inhabitants.h"
#include "gs/data/data.h"
#include <algorithm>
#include <charconv>

// Challenges of the clans: each clan that has a player in it meets three others, who gain points as time goes by. There is
// one from each Monday to Saturday, and others on command. What they are like stands in events.json under "challenge":
//     "config"         how the game's configuration calls what is collected
//     "threshold"      how many pieces somebody has to bring to be paid
//     "clans"          how many pieces the other clans end with
//     "members"        how many the inhabitants bring at most who are in the player's clan
//     "clanRewards"    what clans get by their ranks, and "playerRewards" their members: {"rank", "id", "amount"}. Rank 0
//                      stands for all that aren't named

namespace backend {
namespace {

using gs::data::Data;

// {id: {"known", "start", "end", "clans": {id: {"others", "members": {id: pieces}}}}}
constexpr const char* Subject = "challenges";
constexpr std::int64_t Minute = 60'000, Day = 24 * 60 * Minute, Week = 7 * Day;

// For so long rewards can be collected.
constexpr std::int64_t Afterwards = 14 * Day;

// More than anybody can collect in a level.
constexpr std::int64_t MostPieces = 1000;

[[noreturn]] void Refuse(const char* why) { throw Refusal{1, "ChallengeError", why}; }

std::int64_t TimeIn(const Value& challenge, const char* key) { return Data::Get<std::int64_t>(challenge, key); }

void Begin(Records& records, const std::string& id, std::int64_t start, std::int64_t end) {
    auto challenges = records.Shared(Subject);
    if (challenges.Has(id)) return;
    challenges.Set(id, Data::Obj("known", records.Now(), "start", start, "end", end, "clans", Dictionary::New()));
    records.SaveShared(Subject);
}

// Those that come, that run, or that can still pay.
Dictionary Challenges(Records& records) {
    auto challenges = records.Shared(Subject);
    std::int64_t now = records.Now();
    for (auto [id, challenge] : challenges.Copy())
        if (TimeIn(challenge, "end") + Afterwards < now) challenges.Remove(id);
    if (!records.Offered("challenge").Count()) return challenges;
    // The fifth of January 1970 was a Monday. On Sunday the next one is known.
    std::int64_t week = (now - 3 * Day) / Week, monday = 4 * Day + week * Week;
    Begin(records, "week" + std::to_string(week), monday, monday + 6 * Day);
    return challenges;
}

// A number from 0 to most that is always the same for this text.
std::int64_t Drawn(const std::string& text, std::int64_t most) {
    std::uint64_t number = 0;
    auto digits = HexOf(DigestOf(text)).substr(0, 8);
    std::from_chars(digits.data(), digits.data() + digits.size(), number, 16);
    return std::int64_t(number % std::uint64_t(most + 1));
}

struct Place {
    std::string id;
    std::int64_t score;
};

// Equal scores keep the order of their ids.
std::vector<Place> Ranked(std::vector<Place> places) {
    std::ranges::sort(places, [](const Place& a, const Place& b) {
        return std::pair(-a.score, std::string_view(a.id)) < std::pair(-b.score, std::string_view(b.id));
    });
    return places;
}
int RankIn(const std::vector<Place>& places, const std::string& id) {
    auto place = std::ranges::find(places, id, &Place::id);
    return place == places.end() ? 0 : int(place - places.begin()) + 1;
}
Value Told(const std::vector<Place>& places) {
    auto rows = List::New();
    for (auto& place : places) rows.Add(Data::Obj("id", place.id, "rank", int(rows.Count()) + 1, "score", place.score));
    return Value(Data::Obj("l", rows));
}

// One clan's part in one challenge. Its id is made of both.
class Match {
public:
    Match(Player& player, const std::string& challengeId) : _player(player), _challengeId(challengeId) {
        const Value* challenge = Challenges(player.All()).Find(challengeId);
        if (!challenge) Refuse("There is no such challenge");
        _challenge = challenge->AsDictionary();
        _clanId = ClanOf(player.All(), player.treeKey);
        if (_clanId.empty()) Refuse("The player has no clan");
        auto clans = Data::Get<Dictionary>(_challenge, "clans");
        if (!clans.Has(_clanId)) {
            if (!HasBegun() || IsOver()) Refuse("The clan takes no part");
            clans.Set(_clanId, Data::Obj("others", Others(), "members", Data::Obj()));
            Save();
        }
        _own = clans.Find(_clanId)->AsDictionary();
    }

    // By the match's own id, which only its clan may use.
    static Match ById(Player& player, const Dictionary& params) {
        auto id = Data::Get<std::string>(params, "id");
        Match match(player, id.substr(0, id.find('_')));
        if (match.Id() != id) Refuse("The match is for another clan");
        return match;
    }

    std::string Id() const { return _challengeId + "_" + _clanId; }
    bool HasBegun() const { return _player.Now() >= TimeIn(_challenge, "start"); }
    bool IsOver() const { return _player.Now() >= TimeIn(_challenge, "end"); }
    bool HasTakenPart() const {
        std::int64_t threshold = Data::Opt<int>(Settings(), "threshold", 1);
        return BroughtBy(_player.treeKey) >= std::max<std::int64_t>(threshold, 1);
    }

    void Bring(std::int64_t pieces) {
        if (!HasBegun() || IsOver()) Refuse("The challenge doesn't run");
        if (pieces < 1 || pieces > MostPieces) Refuse("Nobody collects that many");
        Members().Set(_player.treeKey, BroughtBy(_player.treeKey) + pieces);
        Save();
    }

    // The members of the clan who have brought something.
    std::vector<Place> Fellows() const {
        std::vector<Place> places;
        auto inhabitants = Inhabitants(_player.All());
        std::int64_t most = Data::Opt<int>(Settings(), "members");
        auto members = ClanMembers(_player.All())[_clanId];
        for (auto& id : members) {
            bool livesHere = std::ranges::count(inhabitants, id);
            std::int64_t pieces = livesHere ? GrownTo(Drawn(_challengeId + id, most)) : BroughtBy(id);
            if (pieces) places.push_back({id, pieces});
        }
        return Ranked(places);
    }
    std::vector<Place> Clans() const {
        std::int64_t own = 0;
        for (auto& fellow : Fellows()) own += fellow.score;
        std::vector<Place> places{{_clanId, own}};
        auto finals = Data::Opt<List>(Settings(), "clans", List::New());
        auto others = Data::Get<List>(_own, "others");
        for (std::size_t i = 0; i < std::min(others.Count(), finals.Count()); i++)
            places.push_back(
                {std::string(others[i].Text()), GrownTo(gs::data::TryConvert<std::int64_t>(finals[i]).value_or(0))});
        return Ranked(places);
    }

    Value Rewards() const {
        if (!IsOver()) Refuse("The challenge isn't over yet");
        if (!HasTakenPart()) Refuse("The player has brought nothing");
        auto clans = Clans(), fellows = Fellows();
        int clanRank = RankIn(clans, _clanId), playerRank = RankIn(fellows, _player.treeKey);
        auto rewards = List::New();
        AddFor(rewards, "clanRewards", clanRank);
        AddFor(rewards, "playerRewards", playerRank);
        return Value(Data::Obj("m", Id(), "cr", clanRank, "cc", clans[std::size_t(clanRank) - 1].score, "pr",
                               playerRank, "pc", BroughtBy(_player.treeKey), "r", rewards));
    }

private:
    Dictionary Settings() const { return _player.All().Offered("challenge"); }
    Dictionary Members() const { return Data::Get<Dictionary>(_own, "members"); }
    void Save() const { _player.SaveShared(Subject); }
    std::int64_t BroughtBy(const std::string& playerId) const {
        const Value* pieces = Members().Find(playerId);
        return pieces ? pieces->Signed() : 0;
    }

    // What an inhabitant or another clan has by now.
    std::int64_t GrownTo(std::int64_t final) const {
        if (IsOver()) return final;
        std::int64_t start = TimeIn(_challenge, "start"), length = TimeIn(_challenge, "end") - start;
        return std::int64_t(double(final) * double(_player.Now() - start) / double(length));
    }

    List Others() const {
        std::vector<std::pair<std::string, std::string>> order;
        for (auto& [id, members] : ClanMembers(_player.All()))
            if (id != _clanId) order.emplace_back(HexOf(DigestOf(_challengeId + id)), id);
        std::ranges::sort(order);
        auto others = List::New();
        for (auto& [digest, id] : order)
            if (others.Count() < 3) others.Add(id);
        return others;
    }

    void AddFor(const List& rewards, const char* kind, int rank) const {
        auto others = List::New();
        bool isNamed = false;
        for (const Value& reward : Data::Opt<List>(Settings(), kind, List::New())) {
            int place = Data::Get<int>(reward, "rank");
            isNamed |= place == rank;
            if (place == rank) rewards.Add(reward);
            if (place == 0) others.Add(reward);
        }
        if (isNamed) return;
        for (const Value& reward : others) rewards.Add(reward);
    }

    Player& _player;
    const std::string _challengeId;
    std::string _clanId;
    Dictionary _challenge, _own;
};

std::string IdIn(const Dictionary& params) { return Data::Get<std::string>(params, "id"); }

const Operation match("challenge.match", [](Player& player, const Dictionary& params) {
    Match match(player, IdIn(params));
    return Value(Data::Obj("m", Data::Obj("id", match.Id(), "p", match.HasTakenPart(), "expired", match.IsOver())));
});

const Operation update("challenge.update", [](Player& player, const Dictionary& params) {
    Match match(player, IdIn(params));
    match.Bring(Data::Get<int>(params, "amount"));
    return Value(Data::Obj("p", match.HasTakenPart()));
});

const Operation leaderboard("challenge.leaderboard", [](Player& player, const Dictionary& params) {
    return Told(Match(player, IdIn(params)).Clans());
});
const Operation subLeaderboard("challenge.subLeaderboard", [](Player& player, const Dictionary& params) {
    return Told(Match(player, IdIn(params)).Fellows());
});

const Operation rewards("challenge.rewards",
                        [](Player& player, const Dictionary& params) { return Match::ById(player, params).Rewards(); });

// The game pays when this succeeds, also when it comes again after a lost answer.
const Operation collect("challenge.collect", [](Player& player, const Dictionary& params) {
    Match::ById(player, params).Rewards();
    return Value(Data::Obj());
});

// The list of challenges goes along when the device asks for it. Else it only hears when that has changed last.
const Part list("chm", [](Player& player, const Value& part) {
    Records& records = player.All();
    if (ClanOf(records, player.treeKey).empty()) return Value();
    auto settings = records.Offered("challenge");
    std::int64_t now = player.Now(), changed = 0;
    auto told = List::New();
    for (auto [id, challenge] : Challenges(records)) {
        for (const char* moment : {"known", "start", "end"})
            if (auto time = TimeIn(challenge, moment); time <= now) changed = std::max(changed, time);
        if (TimeIn(challenge, "end") <= now) continue;
        told.Add(Data::Obj("c", id, "startdate", TimeIn(challenge, "start"), "enddate", TimeIn(challenge, "end"), "cid",
                           Data::Opt<std::string>(settings, "config"), "threshold",
                           Data::Opt<int>(settings, "threshold", 1), "clanRewards",
                           Data::Opt<List>(settings, "clanRewards", List::New()), "playerRewards",
                           Data::Opt<List>(settings, "playerRewards", List::New())));
    }
    if (!changed) return Value();
    bool isAsked = part.IsDictionary() && Data::Opt<std::string>(part, "cmd") == "fcc";
    return Value(isAsked ? Data::Obj("ts", changed, "c", told) : Data::Obj("ts", changed));
});

const Order challenge("challenge", [](Records& records, const std::string& rest) -> std::string {
    int minutes = 0;
    std::from_chars(rest.data(), rest.data() + rest.size(), minutes);
    if (minutes < 1) return "For how many minutes?";
    std::int64_t now = records.Now();
    Begin(records, "c" + std::to_string(now / 1000), now, now + minutes * Minute);
    return "It begins. The players of all clans hear of it along with the next answer.";
});
}
}
