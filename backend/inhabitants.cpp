/*
 * Turns the inhabitants of a file into stored players and lets them write letters. Settle signs
 * them in and notes their ids by name; Deliver uses these ids to find a letter's sender.
 * BringLetters decides what a player gets on a day, and every letter goes through Post, which puts
 * it into the box and saves that.
 */
#include "backend/inhabitants.h"
#include "backend/digest.h"
#include "gs/data/data.h"
#include <algorithm>

namespace backend {

using gs::data::Data;

namespace {

// What the file says, and the ids of those in it, by their names.
constexpr const char* Subject = "inhabitants";

// For each player the day of the last letter, and how many daily ones have come.
constexpr const char* Letters = "letters";

List ListIn(Records& records, const char* name) { return Data::Opt<List>(records.Shared(Subject), name, List::New()); }

// Needs the "ids" that Settle stores. A sender who isn't among them is named as the letter has it.
void Deliver(Records& records, Tree& box, const Value& letter) {
    auto from = Data::Get<std::string>(letter, "from");
    const Value* id = Data::Get<Dictionary>(records.Shared(Subject), "ids").Find(from);
    Post(records, box, id ? std::string(id->Text()) : from, letter.AsDictionary());
}

// Expects a record for this box, which both callers make sure of, and leaves saving it to them.
// The letters go round: with 3 of them, a count of 5 gives index 2.
void BringNext(Records& records, Tree& box) {
    auto daily = ListIn(records, "daily");
    auto received = records.Shared(Letters).Find(box.key)->AsDictionary();
    int count = Data::Get<int>(received, "count");
    if (daily.Count()) Deliver(records, box, daily[std::size_t(count) % daily.Count()]);
    received.Set("count", count + 1);
}

const Order letter("letter", [](Records& records, const std::string&) -> std::string {
    int count = 0;
    records.ForEach([&](Player& player) {
        // Without a record BringNext would have nothing to count in. The day stays untouched, so
        // this letter doesn't replace the daily one.
        if (!records.Shared(Letters).Has(player.treeKey)) return;
        BringNext(records, player.CurrentTree());
        count++;
    });
    records.SaveShared(Letters);
    return std::to_string(count) + " players have a letter. Clients ask for letters when they come into the world.";
});
}

void Settle(Records& records, const Dictionary& inhabitants) {
    auto stored = records.Shared(Subject), profiles = records.Shared("profiles");
    // Must come first, since ListIn reads the players from this shared data.
    Data::AddAll(stored, inhabitants);
    auto ids = Dictionary::New();
    for (const Value& entry : ListIn(records, "players")) {
        auto name = Data::Get<std::string>(entry, "name");
        int level = Data::Get<int>(entry, "level");
        Player& player = records.SignIn(std::string(InhabitantDevice) + name);
        ids.Set(name, player.id);
        Tree& tree = player.CurrentTree();
        // Whoever has a state keeps it and the profile; only the id above is noted again.
        if (tree.state) continue;
        tree.Change(Data::Obj("maxLevel", level), player.device);
        records.Save(tree);
        profiles.Set(
            player.treeKey,
            Data::Obj("n", name, "d",
                      Data::Obj("maxLevel", level, "creature", Data::Get<std::string>(entry, "animal"), "version", 3,
                                "playerName", name, "playerIcon", Data::Get<int>(entry, "icon"))));
    }
    stored.Set("ids", ids);
    records.SaveShared(Subject);
    records.SaveShared("profiles");
}

std::vector<std::string> Inhabitants(Records& records) {
    std::vector<std::string> all;
    for (auto [name, id] : Data::Opt<Dictionary>(records.Shared(Subject), "ids", Dictionary::New()))
        all.emplace_back(id.Text());
    return all;
}

void Post(Records& records, Tree& box, const std::string& from, const Dictionary& letter) {
    // Devices know by the id which letters are paid, also those of an older folder.
    auto sent = Data::Obj("id", "m" + RandomKey().substr(0, 12), "fromId", from, "type",
                          Data::Opt<std::string>(letter, "type"), "subject", Data::Opt<std::string>(letter, "subject"));
    // A letter without data is stored without the key.
    if (auto data = Data::Opt<Dictionary>(letter, "data")) sent.Set("data", data);
    box.inbox.Add(sent);
    records.Save(box);
}

void BringLetters(Player& player) {
    constexpr std::int64_t day = 24 * 3'600'000;
    Records& records = player.All();
    // No record is made here, so the welcome letters still come once there are inhabitants.
    if (!records.Shared(Subject).Count()) return;
    Tree& box = player.CurrentTree();
    auto letters = records.Shared(Letters);
    // Whole days of 86,400,000 ms: 172,799,999 gives 1, and a millisecond later it is 2.
    std::int64_t today = player.Now() / day;
    if (!letters.Has(box.key)) {
        // The first time brings all welcome letters and no daily one. Later a new day brings one,
        // however many were missed.
        letters.Set(box.key, Data::Obj("day", today, "count", 0));
        for (const Value& welcome : ListIn(records, "welcome")) Deliver(records, box, welcome);
    } else {
        auto received = letters.Find(box.key)->AsDictionary();
        if (Data::Get<std::int64_t>(received, "day") == today) return;
        received.Set("day", today);
        BringNext(records, box);
    }
    records.SaveShared(Letters);
}

void Thank(Player& giver, const std::string& playerId) {
    Records& records = giver.All();
    // Only inhabitants thank by themselves; for other receivers nothing is posted.
    if (!std::ranges::count(Inhabitants(records), playerId)) return;
    Post(records, giver.CurrentTree(), playerId, Data::Get<Dictionary>(records.Shared(Subject), "thanks"));
}
}
