/*
 * Founds the inhabitants' clans once and then keeps them busy. In a round, Step lets LookAround
 * note who is connected, carries out the plans whose time has come, sends Live through the clans
 * and commits. Read and AnswerRequests don't act at once but queue their reaction with Later; a
 * plan looks up who is in the clan only when it runs, because that may have changed meanwhile.
 * Clan and gift operations go through Do, which turns a refusal into false. Timers, plans and the
 * count of read lines live in memory only.
 */
#include "backend/clan_life.h"
#include "backend/chat.h"
#include "backend/clans.h"
#include "backend/inhabitants.h"
#include "backend/profile.h"
#include "gs/data/data.h"
#include <algorithm>
#include <cstdlib>

namespace backend {

using gs::data::Data;

namespace {

// What the file said last, whether the clans were founded, and who has come to which clan as a guest.
constexpr const char* Subject = "clan-life";

// Records::Now counts milliseconds, while the waits in the file are seconds, so Wait multiplies by
// this.
constexpr std::int64_t Second = 1000;

// A device that has said nothing for so long has gone. Those in a chat come back each minute.
constexpr std::int64_t LongestSilence = 75 * Second;

// The kinds of lines that somebody reacts to.
enum Line { Text = 1, Wish = 2, Given = 3, Joined = 10 };

// Devices tell once what they are.
const Part facts("h", [](Player& player, const Value& part) {
    auto locale = part.IsDictionary() ? Data::Opt<std::string>(part, "locale.gameLocale") : "";
    if (locale.empty()) return Value();
    // "de_DE" is kept as "de", the form in which Say looks for a language. It stands under the
    // device's id, where LookAround searches for it.
    player.Shared("languages").Set(player.id, locale.substr(0, 2));
    player.SaveShared("languages");
    return Value();
});

Dictionary Clans(Records& records) { return records.Shared("clans"); }

// What a player has written in a line. Only the server's own parts of it are sure to be there.
std::string RequestIn(const Dictionary& line) {
    const Value* request = line.Find("r");
    return request && request->IsText() ? std::string(request->Text()) : "";
}

Dictionary MembersOf(const Dictionary& document) { return Data::Get<Dictionary>(document, "players"); }
}

// An empty file gives way to the copy that was saved last. If there is none either, _inhabitants
// stays empty and Step does nothing. _file must stay declared before _inhabitants, since members
// are set up in the order of their declaration.
ClanLife::ClanLife(Records& records, const Dictionary& file)
    : _records(records), _file(file.Count() ? file : Data::Opt<Dictionary>(records.Shared(Subject), "file", file)),
      _inhabitants(_file.Count() ? Inhabitants(records) : std::vector<std::string>()),
      _chance(std::minstd_rand::result_type(records.Now() / Second)) {
    if (_inhabitants.empty()) return;
    auto noted = records.Shared(Subject);
    noted.Set("file", _file);
    // A later start with a new file takes over what is said and how long the waits are, but founds
    // no more clans.
    if (!noted.Has("founded")) Found();
    noted.Set("founded", true);
    records.SaveShared(Subject);
}

// Hands out the inhabitants in their order. If two clans want 3 and 2 members and there are 4
// inhabitants, the second clan gets only one.
void ClanLife::Found() {
    auto next = _inhabitants.begin();
    for (const Value& entry : Data::Opt<List>(_file, "clans", List::New())) {
        // A copy, because the file is saved as it came, while clan.create refuses a field like
        // "members" that it doesn't know.
        auto fields = entry.AsDictionary().Copy();
        int members = Data::Get<int>(fields, "members");
        bool isOpen = Data::Get<int>(fields, "joinPermission") == 0;
        fields.Remove("members");
        // All come in at once. Later ones may have to ask.
        fields.Set("joinPermission", 0);
        std::string clan;
        for (int i = 0; i < members && next != _inhabitants.end(); i++, ++next) {
            Player* player = _records.Find(*next);
            auto level = Data::Opt<int>(player->CurrentTree().state, "maxLevel");
            if (i == 0) {
                // After a refusal next stays where it is, so the same inhabitant tries to found
                // the next clan.
                if (!Do(*next, "clan.create", Data::Obj("data", fields))) break;
                clan = ClanOf(_records, *next);
                // clan.create notes only the founder's rank and time, so the level has to follow.
                // The others bring it along when they join.
                Do(*next, "clan.updatePlayer",
                   Data::Obj("id", clan, "player", *next, "data", Data::Obj("maxLevel", level)));
            } else {
                Do(*next, "clan.join", Data::Obj("id", clan, "data", Data::Obj("maxLevel", level)));
            }
        }
        if (clan.empty()) continue;
        // Members came in by the order of the list, so the first one found is the founder. The
        // others rank too low for clan.updateClan.
        auto leader = *std::ranges::find_if(_inhabitants, [&](auto& id) { return IsInClan(_records, id, clan); });
        if (!isOpen) Do(leader, "clan.updateClan", Data::Obj("id", clan, "data", Data::Obj("joinPermission", 1)));
        // Nobody wants to read who came long ago.
        Clear(_records, clan);
    }
}

// ---------------------------------------------------------------------- Rounds

void ClanLife::Step() {
    std::int64_t now = _records.Now();
    if (std::abs(now - _lastLook) < Second / 2 || _inhabitants.empty()) return;
    // Otherwise a plan made while the clock was an hour ahead would wait for that hour. After a
    // step back of a minute or less, plans are kept and just come later.
    if (now < _lastLook - 60 * Second) {
        // The clock was far ahead, and so is all that was planned by it.
        _clans.clear();
        _plans.clear();
        _thoughtAbout.clear();
    }
    _lastLook = now;
    LookAround(now);
    // Plans that fall due while nobody is there stay queued until a device is back.
    if (_present.empty()) return;
    // Each may plan more.
    std::vector<Plan> due;
    std::erase_if(_plans, [&](Plan& plan) {
        if (plan.due > now) return false;
        due.push_back(std::move(plan));
        return true;
    });
    for (auto& plan : due) plan.act();
    // Goes over a copy, because Live can change the shared clans on the way.
    for (auto [id, record] : Clans(_records).Copy()) Live(std::string(id), Data::Get<Dictionary>(record, "d"), now);
    try {
        _records.Commit();
    } catch (const std::exception&) {
        // It goes along with the next request, which is answered with the reason.
    }
}

void ClanLife::LookAround(std::int64_t now) {
    _present.clear();
    _records.ForEach([&](Player& player) {
        // Who was seen exactly 75 seconds ago still counts. Inhabitants don't, or they would keep
        // each other company without any device.
        if (player.seenAt + LongestSilence < now || IsInhabitant(player.id)) return;
        // Clans list their players by treeKey, which can differ from the device's own id once
        // somebody has signed in.
        _present.push_back(player.treeKey);
        _game = player.game;
        if (const Value* language = player.Shared("languages").Find(player.id)) _language = language->Text();
    });
}

void ClanLife::Live(const std::string& clan, const Dictionary& document, std::int64_t now) {
    // Has to come before the check for members, since whoever asks to join isn't one yet.
    AnswerRequests(clan, document);
    auto members = MembersOf(document);
    if (std::ranges::none_of(_present, [&](auto& id) { return members.Has(id); })) return;
    auto& watch = _clans[clan];
    auto channel = ChannelOf(_records, clan);
    auto lines = Data::Get<List>(channel, "lines");
    int last = Data::Get<int>(channel, "last");
    if (watch.linesRead < 0) {
        // Whoever has just come in stands in the last lines.
        watch.linesRead = std::max(0, last - 3);
        watch.nextTalk = now + Wait("talk");
        watch.nextWish = now + Wait("wish");
        watch.nextGuest = now + Wait("join");
    }
    int first = last - int(lines.Count());
    for (int i = std::max(watch.linesRead, first); i < last; i++)
        Read(clan, Data::Get<Dictionary>(lines[std::size_t(i - first)], "line"));
    watch.linesRead = last;
    // Must come before the search for somebody, because a clan that a player founded has no
    // inhabitant until a guest joins. The next time is set first, so a refused guest waits as
    // well.
    if (watch.nextGuest <= now) {
        watch.nextGuest = now + Wait("join");
        SendGuest(clan);
    }
    auto somebody = Anybody(clan);
    if (somebody.empty()) return;
    if (watch.nextTalk <= now) {
        watch.nextTalk = now + Wait("talk");
        Say(clan, somebody, "talk");
    }
    if (watch.nextWish <= now) {
        watch.nextWish = now + Wait("wish");
        auto wishes = Data::Get<List>(_file, "wishes");
        // The file needs at least one wish, since Chance divides by their number.
        Do(somebody, "gift.request",
           Data::Obj("gid", clan, "type", wishes[Chance(wishes.Count())].Text(), "p", Dictionary::New()));
    }
}

// ---------------------------------------------------------------------- What they do

void ClanLife::Read(const std::string& clan, const Dictionary& line) {
    auto writer = Data::Opt<std::string>(line, "s");
    // Otherwise the inhabitants would answer their own lines, and each reply would bring on
    // another.
    if (IsInhabitant(writer) || writer == SystemWriter) return;
    auto name = NameOf(_records, writer);
    switch (Data::Opt<int>(line, "t")) {
    // The plan holds copies, since clan and line are references that may be gone when it runs. If
    // no inhabitant is in the clan by then, Say stays silent.
    case Joined: return Later("hello", [=, this] { Say(clan, Anybody(clan), "hello", name); });
    case Text: return Later("reply", [=, this] { Say(clan, Anybody(clan), "reply", name); });
    case Wish: return Later("help", [=, this] { Help(clan, RequestIn(line)); });
    case Given:
        // The members try in turn to accept the gift, and the first one who isn't refused thanks
        // the giver.
        return Later("hello", [=, this] {
            auto request = RequestIn(line);
            for (auto& id : _inhabitants)
                if (IsInClan(_records, id, clan) && Do(id, "gift.accept", Data::Obj("gid", clan, "rid", request)))
                    return Say(clan, id, "thanks", name);
        });
    default: return;
    }
}

void ClanLife::Help(const std::string& clan, const std::string& requestId) {
    auto helper = Anybody(clan);
    if (helper.empty() || !Do(helper, "gift.fulfill", Data::Obj("gid", clan, "rid", requestId))) return;
    WriteLine(*_records.Find(helper), clan, Data::Obj("t", int(Given), "b", "", "r", requestId), helper);
}

void ClanLife::AnswerRequests(const std::string& clan, const Dictionary& document) {
    for (auto [id, entry] : Data::Get<Dictionary>(document, "pending")) {
        std::string player(id), thought = clan + " " + player;
        // An entry with only an invitation is no request. Clan and player are noted together, so a
        // request isn't planned again each round, yet the player can be considered by two clans at
        // once.
        bool isNew = entry.AsDictionary().Has("requestedAt") && !std::ranges::count(_thoughtAbout, thought);
        if (!isNew || !std::ranges::count(_present, player)) continue;
        _thoughtAbout.push_back(thought);
        Later("answer", [=, this] {
            // Comes first, so that a request nobody managed to answer is planned anew in a later
            // round.
            std::erase(_thoughtAbout, thought);
            // Whoever has found another clan meanwhile doesn't want to come here on the day it is left.
            auto* answer = ClanOf(_records, player).empty() ? "clan.accept" : "clan.decline";
            // Members are tried in turn, because both operations refuse anyone ranking below an
            // admin.
            for (auto& member : _inhabitants)
                if (IsInClan(_records, member, clan) &&
                    Do(member, answer, Data::Obj("id", clan, "player", player, "data", Dictionary::New())))
                    return;
        });
    }
}

// Those without a clan come to one that a player has founded, one after the other. Who was sent away comes again only if
// he is invited.
void ClanLife::SendGuest(const std::string& clan) {
    const Value* record = Clans(_records).Find(clan);
    if (!record || IsInhabitant(Data::Opt<std::string>(*record, "d.createdBy"))) return;
    auto noted = _records.Shared(Subject);
    auto guests = Data::Opt<Dictionary>(noted, "guests", Data::Obj());
    auto pending = Data::Get<Dictionary>(*record, "d.pending");
    auto mayCome = [&](const std::string& id) {
        // Open requests are pending too, so who has asked remains a candidate until he is
        // answered.
        return ClanOf(_records, id).empty() && (pending.Has(id) || !guests.Has(clan + " " + id));
    };
    auto guest = std::ranges::find_if(_inhabitants, mayCome);
    if (guest == _inhabitants.end()) return;
    auto level = Data::Opt<int>(_records.Find(*guest)->CurrentTree().state, "maxLevel");
    if (!Do(*guest, "clan.join", Data::Obj("id", clan, "data", Data::Obj("maxLevel", level)))) return;
    // Noted only after clan.join went through, so a refused inhabitant can try again. On the first
    // visit guests is a new dictionary, which is why it is put back into noted.
    guests.Set(clan + " " + *guest, true);
    noted.Set("guests", guests);
    _records.SaveShared(Subject);
    Later("hello", [=, this, id = *guest] {
        // Where players have to ask, clan.join leaves only a request. Who isn't let in by now says
        // nothing.
        if (IsInClan(_records, id, clan)) Say(clan, id, "arrival");
    });
}

void ClanLife::Say(const std::string& clan, const std::string& playerId, const char* kind, const std::string& name) {
    auto all = Data::Get<Dictionary>(_file, "says");
    // The file must have "en", as there is nothing to fall back on after it.
    auto said = (all.Find(_language) ? all.Find(_language) : all.Find("en"))->AsDictionary();
    // Who hasn't chosen a name bears one that nobody would speak.
    bool isNamed = !name.empty() && !name.starts_with("ozm");
    auto lines = List::New();
    for (const Value& line : Data::Opt<List>(said, kind, List::New()))
        if (isNamed || line.Text().find("%v0") == std::string_view::npos) lines.Add(line);
    if (playerId.empty() || !lines.Count()) return;
    auto& last = _clans[clan].said;
    // With three lines, a repeated choice of 2 moves on to 0. A single line can only repeat
    // itself.
    auto chosen = Chance(lines.Count());
    // Nobody says the same as the one before.
    if (lines[chosen].Text() == last) chosen = (chosen + 1) % lines.Count();
    // Remembers the line before the name goes in, so the same words to somebody else count as a
    // repeat.
    std::string text(last = lines[chosen].Text());
    if (auto place = text.find("%v0"); place != text.npos) text.replace(place, 3, name);
    WriteLine(*_records.Find(playerId), clan, Data::Obj("t", int(Text), "b", text), playerId);
}

// Success is whatever is neither a Refusal nor a dictionary with a false "s". The inhabitant plays
// the game of the device that LookAround saw last. Other exceptions pass through.
bool ClanLife::Do(const std::string& playerId, const char* operation, const Dictionary& params) {
    Player& player = *_records.Find(playerId);
    player.game = _game;
    try {
        auto answer = (*Operation::Find(operation))(player, params);
        return !answer.IsDictionary() || Data::Opt<bool>(answer, "s", true);
    } catch (const Refusal&) {
        return false;
    }
}

// ---------------------------------------------------------------------- Chance

std::size_t ClanLife::Chance(std::size_t count) { return _chance() % count; }

// Both ends are possible: [5, 9] gives 5 plus 0 to 4, so 5000 to 9000 milliseconds. The first
// number must not be above the second.
std::int64_t ClanLife::Wait(const char* kind) {
    auto range = Data::Get<List>(Data::Get<Dictionary>(_file, "waits"), kind);
    auto least = range[0].Signed(), most = range[1].Signed();
    return (least + std::int64_t(Chance(std::size_t(most - least + 1)))) * Second;
}
void ClanLife::Later(const char* wait, std::function<void()> act) {
    _plans.push_back({_records.Now() + Wait(wait), std::move(act)});
}

bool ClanLife::IsInhabitant(std::string_view playerId) const { return std::ranges::count(_inhabitants, playerId); }

std::string ClanLife::Anybody(const std::string& clan) {
    std::vector<std::string> members;
    std::ranges::copy_if(_inhabitants, std::back_inserter(members),
                         [&](auto& id) { return IsInClan(_records, id, clan); });
    return members.empty() ? "" : members[Chance(members.size())];
}
}
