#include "backend/races.h"
#include "backend/digest.h"
#include "backend/inhabitants.h"
#include "backend/profile.h"
#include "gs/data/data.h"
#include <algorithm>
#include <charconv>

// Races: each player runs against four rivals, who gain their points as time goes by. There is a race on each Sunday, and
// a path without end on each Saturday; others begin on command. What they are like stands in events.json under "race" and
// "path":
//     "type"     the first part of all ids, such as "Race" for "Race_w2900"
//     "event"    what clients learn of it. In its texts "%subId%" stands for the second part of the id
//     "rivals"   whom the players meet where there are no inhabitants: {"name", "data"}
//     "points"   how many points the best rival ends with, the second one and so on
//     "step"     in which steps these come
//     "settings" of a path: what its entry in the configuration of all players holds beside its window

namespace backend {
namespace {

using gs::data::Data;

constexpr const char* Subject = "races";
constexpr std::int64_t Minute = 60'000, Day = 24 * 60 * Minute, Week = 7 * Day;

// For so long results can be claimed.
constexpr std::int64_t Afterwards = 14 * Day;

constexpr std::size_t Rivals = 4;

// The codes that clients know.
enum Code {
    EventNotOver = 1,
    EventOver = 2,
    GroupAssignmentOver = 4,
    InvalidEvent = 5,
    UserNotInGroup = 10,
    FinalRewardNotCalculated = 11,
    FinalRewardAlreadyAcked = 12
};
[[noreturn]] void Refuse(Code code, const char* why) { throw Refusal{code, "PvpError", why}; }

std::int64_t TimeIn(const Dictionary& race, const char* key) { return Data::Get<std::int64_t>(race, key); }

// The parts of events.json, and when their first day was.
struct Kind {
    const char* part;
    std::int64_t firstDay;
};
constexpr Kind RaceKind{"race", 3 * Day}, PathKind{"path", 2 * Day};

void Begin(Records& records, const Kind& kind, const std::string& subId, std::int64_t start, std::int64_t end) {
    auto type = Data::Opt<std::string>(records.Offered(kind.part), "type", "Race");
    auto races = records.Shared(Subject);
    std::string id = type + "_" + subId;
    if (races.Has(id)) return;
    races.Set(id,
              Data::Obj("kind", kind.part, "subId", subId, "start", start, "end", end, "players", Dictionary::New()));
    records.SaveShared(Subject);
}

// What events.json says of races like this one.
Dictionary SettingsOf(Records& records, const Dictionary& race) {
    return records.Offered(Data::Opt<std::string>(race, "kind", RaceKind.part).c_str());
}

// All races that run, or whose results can be claimed.
Dictionary Races(Records& records) {
    auto races = records.Shared(Subject);
    std::int64_t now = records.Now();
    for (auto [id, race] : races.Copy())
        if (TimeIn(race.AsDictionary(), "end") + Afterwards < now) races.Remove(id);
    for (auto& kind : {RaceKind, PathKind}) {
        if (!records.Offered(kind.part).Count()) continue;
        // When one is over, the next is known.
        std::int64_t week = (now - kind.firstDay - Day) / Week + 1;
        std::int64_t start = kind.firstDay + week * Week;
        Begin(records, kind, "w" + std::to_string(week), start, start + Day);
    }
    return races;
}

std::string Replaced(std::string text, const std::string& subId) {
    constexpr std::string_view place = "%subId%";
    for (std::size_t at = text.find(place); at != text.npos; at = text.find(place, at + subId.size()))
        text.replace(at, place.size(), subId);
    return text;
}

const Operation events("pvp.getEvents", [](Player& player, const Dictionary&) {
    auto told = Dictionary::New();
    for (auto [id, value] : Races(player.All())) {
        auto race = value.AsDictionary();
        auto usual = Data::Opt<Dictionary>(SettingsOf(player.All(), race), "event", Dictionary::New());
        auto event = Data::Obj("startTime", TimeIn(race, "start"), "endTime", TimeIn(race, "end"));
        for (auto [key, setting] : usual)
            event.Set(key, setting.IsText()
                               ? Value(Replaced(std::string(setting.Text()), Data::Get<std::string>(race, "subId")))
                               : setting);
        told.Set(id, event);
    }
    return Value(Data::Obj("events", told));
});

// One player's part in one race.
class Run {
public:
    Run(Player& player, const Dictionary& params) : _player(player), _id(Data::Get<std::string>(params, "eventId")) {
        const Value* race = Races(player.All()).Find(_id);
        if (!race) Refuse(InvalidEvent, "There is no such race");
        _race = race->AsDictionary();
        const Value* own = Players().Find(player.treeKey);
        if (own) _own = own->AsDictionary();
    }

    bool IsOver() const { return _player.Now() >= TimeIn(_race, "end"); }
    bool IsIn() const { return bool(_own); }

    // {"score", "isClaimed", "isAcked"}
    const Dictionary& Own() const { return _own; }

    void Join() {
        if (_own) return;
        if (IsOver()) Refuse(GroupAssignmentOver, "The race is over");
        _own = Data::Obj("score", 0, "isClaimed", false, "isAcked", false);
        Players().Set(_player.treeKey, _own);
        Save();
    }

    // The score of the player's device. Without one the old score stays.
    void TakeScore(const Dictionary& params) {
        const Value* score = params.Find("clientScore");
        if (score && score->IsInteger()) _own.Set("score", score->Signed());
        Save();
    }

    void Save() { _player.SaveShared(Subject); }

    // The player and the rivals, with their scores, and at the end with their ranks.
    Value Group() const {
        auto users = Dictionary::New();
        AddRivals(users);
        users.Set(_player.treeKey, Data::Obj("display", DisplayOf(_player.All(), _player.treeKey), "currentVal",
                                             Data::Get<Value>(_own, "score")));
        if (IsOver()) Rank(users);
        return Data::Obj("group", Data::Obj("users", users));
    }

private:
    Dictionary Players() const { return Data::Get<Dictionary>(_race, "players"); }

    // Who they are and who ends where follows from the id of the race, so it is the same after a restart.
    void AddRivals(const Dictionary& users) const {
        Records& records = _player.All();
        auto settings = SettingsOf(records, _race);
        std::vector<std::pair<std::string, Value>> known;
        for (auto& id : Inhabitants(records)) known.emplace_back(id, DisplayOf(records, id));
        if (known.empty())
            for (const Value& rival : Data::Opt<List>(settings, "rivals", List::New()))
                known.emplace_back("rival" + std::to_string(known.size() + 1), rival);
        auto points = Data::Opt<List>(settings, "points", List::New());
        std::vector<std::pair<std::string, std::size_t>> order;
        for (std::size_t i = 0; i < known.size(); i++)
            order.emplace_back(HexOf(DigestOf(_id + " " + std::to_string(i))), i);
        std::ranges::sort(order);
        for (std::size_t place = 0; place < std::min({Rivals, order.size(), points.Count()}); place++) {
            auto& [id, display] = known[order[place].second];
            std::int64_t final = gs::data::TryConvert<std::int64_t>(points[place]).value_or(0);
            users.Set(id, Data::Obj("display", display, "currentVal", PointsNow(final, settings)));
        }
    }

    std::int64_t PointsNow(std::int64_t final, const Dictionary& settings) const {
        if (IsOver()) return final;
        if (_player.Now() < TimeIn(_race, "start")) return 0;
        std::int64_t start = TimeIn(_race, "start"), length = TimeIn(_race, "end") - start;
        std::int64_t step = std::max<std::int64_t>(1, Data::Opt<std::int64_t>(settings, "step", 1));
        return std::int64_t(double(final) * double(_player.Now() - start) / double(length)) / step * step;
    }

    // Equal scores share a rank.
    static void Rank(const Dictionary& users) {
        std::vector<std::int64_t> scores;
        for (auto [id, user] : users) scores.push_back(Data::Get<std::int64_t>(user, "currentVal"));
        std::ranges::sort(scores, std::greater());
        scores.erase(std::unique(scores.begin(), scores.end()), scores.end());
        for (auto [id, user] : users) {
            auto place = std::ranges::find(scores, Data::Get<std::int64_t>(user, "currentVal"));
            user.AsDictionary().Set("rank", int(place - scores.begin()) + 1);
        }
    }

    Player& _player;
    const std::string _id;
    Dictionary _race, _own;
};

const Operation group("pvp.getGroup", [](Player& player, const Dictionary& params) {
    Run run(player, params);
    if (!run.IsIn() && !Data::Opt<bool>(params, "join", true)) return Value(Data::Obj("group", Data::Obj()));
    run.Join();
    return run.Group();
});

const Operation score("pvp.updateScore", [](Player& player, const Dictionary& params) {
    Run run(player, params);
    if (run.IsOver()) Refuse(EventOver, "The race is over");
    run.Join();
    run.TakeScore(params);
    return run.Group();
});

// It may come any number of times, but only the first one can still bring a score.
const Operation claim("pvp.claimReward", [](Player& player, const Dictionary& params) {
    Run run(player, params);
    if (!run.IsOver()) Refuse(EventNotOver, "The race isn't over yet");
    if (!run.IsIn()) Refuse(UserNotInGroup, "The player wasn't in the race");
    if (!Data::Get<bool>(run.Own(), "isClaimed")) run.TakeScore(params);
    run.Own().Set("isClaimed", true);
    if (Data::Opt<bool>(params, "ack", true)) run.Own().Set("isAcked", true);
    run.Save();
    return run.Group();
});

// The game pays when this succeeds, so it does so only once.
const Operation acknowledge("pvp.ackReward", [](Player& player, const Dictionary& params) {
    Run run(player, params);
    if (!run.IsIn()) Refuse(UserNotInGroup, "The player wasn't in the race");
    if (!Data::Get<bool>(run.Own(), "isClaimed")) Refuse(FinalRewardNotCalculated, "Claim it first");
    if (Data::Get<bool>(run.Own(), "isAcked")) Refuse(FinalRewardAlreadyAcked, "It was acknowledged before");
    run.Own().Set("isAcked", true);
    run.Save();
    return run.Group();
});

std::string BeginNow(Records& records, const Kind& kind, const std::string& rest, const char* answer) {
    int minutes = 0;
    std::from_chars(rest.data(), rest.data() + rest.size(), minutes);
    if (minutes < 1) return "For how many minutes?";
    // Clients count in whole seconds. None may think that it is over before it is.
    std::int64_t second = records.Now() / 1000;
    Begin(records, kind, "r" + std::to_string(second), second * 1000, second * 1000 + minutes * Minute);
    return answer;
}

const Order race("race", [](Records& records, const std::string& rest) {
    return BeginNow(records, RaceKind, rest, "It begins. Games hear of it at their next start.");
});
const Order path("path", [](Records& records, const std::string& rest) {
    return BeginNow(records, PathKind, rest, "It begins. Clients hear of it with their next answer.");
});

}

// They stay there until nobody can claim their results any more.
Dictionary PathsForClients(Records& records) {
    if (!records.Offered(PathKind.part).Count()) return Dictionary::New();
    auto events = List::New();
    for (auto [id, value] : Races(records)) {
        auto race = value.AsDictionary();
        if (Data::Opt<std::string>(race, "kind") != PathKind.part) continue;
        std::int64_t start = TimeIn(race, "start") / 1000;
        auto event = Data::Obj("EventId", id, "_startTime", start, "_duration", TimeIn(race, "end") / 1000 - start);
        Data::AddAll(event, Data::Opt<Dictionary>(SettingsOf(records, race), "settings", Dictionary::New()));
        events.Add(event);
    }
    return Data::Obj("MatchMarathon", Data::Obj("Enabled", true), "Events",
                     Data::Obj("BalloonPlatform", Data::Obj("Events", events)));
}
}
