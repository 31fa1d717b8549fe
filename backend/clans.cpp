#include "backend/clans.h"
#include "backend/chat.h"
#include "backend/clan_search.h"
#include "backend/digest.h"
#include "backend/texts.h"
#include "gs/data/data.h"
#include "gs/data/json.h"
#include <algorithm>

// Clans. Each has a document, which clients know as well. A change leads from one version to the next; whoever it is about
// learns of it along with the answer to the next request. Nobody is in two clans.
//
// Clients check what they ask for, too, but that proves nothing. An operation that comes again after a lost answer is
// refused, since it is done already.

namespace backend {

using gs::data::Data;
using gs::data::JSON;

namespace {

// {id: {"v": the version, "d": the document, "deltas": the last ones, each {"v", "d"}}}
constexpr const char* Subject = "clans";

constexpr std::size_t MostPlayers = 30, MostDeltas = 50;

// In bytes. Clients take no answer of a megabyte. A field is a name, a motto or a description; a note is what a clan knows
// of a player.
constexpr std::size_t LargestDocument = 64 << 10, LargestSearch = 640 << 10, LongestField = 512, LongestNote = 256;

// So many changes wait for a device that is away. After that it only learns that there were some, and fetches them.
constexpr std::size_t MostWaiting = 10;

// The codes that clients know.
enum Code {
    NotConnected = 1,
    AlreadyConnected,
    NotAuthorized,
    NotAllowed,
    NotRequested,
    AlreadyRequested,
    NotInvited,
    AlreadyInvited,
    NotBanned,
    AlreadyBanned,
    InvalidJoinPermission,
    ClanFull,
    NotFound,
    InvalidId,
    AlreadyInClan
};
[[noreturn]] void Refuse(Code code, const char* why) { throw Refusal{code, "ClanError", why}; }

enum Rank { Leader, Master, Admin, Member, Recruit };
enum JoinPermission { Public, Protected, Private };

// The kinds of chat lines that tell what has happened.
enum Line {
    Requested = 5,
    Invited = 6,
    Declined = 9,
    Joined = 10,
    Left = 11,
    Kicked = 12,
    Promoted = 15,
    Demoted = 16
};

constexpr const char* Connect = "OZM_CLAN_CONNECT";
constexpr const char* Change = "OZM_CLAN_CHANGE";
constexpr const char* Disconnect = "OZM_CLAN_DISCONNECT";
constexpr const char* UserChange = "OZM_CLAN_USER_CHANGE";

// What a part of a document notes of a player. Ids hold any letters, so they are no part of a path.
Dictionary RecordIn(const Dictionary& document, const char* part, const std::string& playerId) {
    const Value* record = Data::Get<Dictionary>(document, part).Find(playerId);
    return record ? record->AsDictionary() : Dictionary::New();
}

Dictionary PlayersIn(const Dictionary& document) { return Data::Get<Dictionary>(document, "players"); }

// The clan that each player was in last. It is never saved, but gathered after a start.
Dictionary LastClans(Records& records) {
    auto clans = records.Shared("last-clans");
    if (clans.Count()) return clans;
    for (auto [id, clan] : records.Shared(Subject))
        for (auto [playerId, player] : PlayersIn(Data::Get<Dictionary>(clan, "d"))) clans.Set(playerId, id);
    return clans;
}

// What a player notes of himself, without what only the clan may note.
Dictionary Noted(const Value& data) {
    auto given = data.AsDictionary();
    auto noted = given ? given.Copy() : Dictionary::New();
    for (const char* own : {"rank", "joinedAt", "requestedAt", "invitedAt", "bannedTo"}) noted.Remove(own);
    if (JSON::Stringify(noted).size() > LongestNote) Refuse(NotAllowed, "That is too much to note of a player");
    return noted;
}

// The fields that members can change, with what a new clan has in them. Only a value of the same type fits.
Dictionary UsualFields() {
    return Data::Obj("name", "", "image", "", "motto", "", "description", "", "visibility", 1, "joinPermission",
                     int(Public), "language", "", "country", "", "region", 0);
}

void TakeFields(const Dictionary& document, const Dictionary& fields) {
    auto usual = UsualFields();
    for (auto [field, value] : fields) {
        const Value* known = usual.Find(field);
        bool isFit = known && (known->IsText() ? value.IsText() : value.IsInteger());
        if (!isFit) Refuse(NotAllowed, "A clan has no such field");
        document.Set(field, value.IsText() ? Value(Shortened(value.Text(), LongestField)) : value);
    }
    if (Data::Get<std::string>(document, "name").empty()) Refuse(InvalidId, "A clan needs a name");
}

// What waits for a device, but for one kind of event.
List EventsBeside(const Player& device, std::string_view type) {
    auto others = List::New();
    for (const Value& event : device.events)
        if (Data::Get<std::string>(event, "t") != type) others.Add(event);
    return others;
}

void TellOfChange(Player& device, const Dictionary& change) {
    auto others = EventsBeside(device, Change);
    if (device.events.Count() - others.Count() >= MostWaiting) device.events = others;
    device.Notify(Change, change);
}

// The client asks for everything then, so the last such event is enough. A clan could invite somebody any number of times.
void TellOfUser(Player& device) {
    device.events = EventsBeside(device, UserChange);
    device.Notify(UserChange, Data::Obj());
}

std::size_t SizeOf(const Dictionary& document) { return JSON::Stringify(document).size(); }

// Refuses what clients or the server itself couldn't read any longer.
void CheckSize(const Dictionary& document, std::size_t most = LargestDocument) {
    if (!IsReadable(document) || SizeOf(document) > most) Refuse(NotAllowed, "That is too much");
}

// One clan, as one player asks for something about it. What is changed counts once it is kept.
class Clan {
public:
    Clan(Player& player, const std::string& id) : _player(player), _id(id) {
        const Value* known = player.Shared(Subject).Find(id);
        if (!known) Refuse(NotFound, "There is no such clan");
        _record = known->AsDictionary();
        _document = Data::Clone(Data::Get<Dictionary>(_record, "d"));
    }
    Clan(Player& player, const Dictionary& params) : Clan(player, Data::Get<std::string>(params, "id")) {}

    const Dictionary& Document() const { return _document; }
    Dictionary Players() const { return PlayersIn(_document); }
    Dictionary Pending() const { return Data::Get<Dictionary>(_document, "pending"); }
    Dictionary Banned() const { return Data::Get<Dictionary>(_document, "banned"); }
    int Permission() const { return Data::Get<int>(_document, "joinPermission"); }

    bool Has(const std::string& playerId) const { return Players().Has(playerId); }
    bool IsNoted(const std::string& playerId, const char* what) const {
        return RecordIn(_document, "pending", playerId).Has(what);
    }
    int RankOf(const std::string& playerId) const {
        return Data::Opt<int>(RecordIn(_document, "players", playerId), "rank", Recruit);
    }
    void SetRank(const std::string& playerId, int rank) { RecordIn(_document, "players", playerId).Set("rank", rank); }
    bool IsKeptOut(const std::string& playerId) const {
        return Data::Opt<std::int64_t>(RecordIn(_document, "banned", playerId), "bannedTo") > _player.Now();
    }
    bool HasLeaderBeside(const std::string& playerId) const {
        for (auto [id, player] : Players())
            if (id != playerId && RankOf(std::string(id)) == Leader) return true;
        return false;
    }

    // Who asks.
    const std::string& Me() const { return _player.treeKey; }
    void NeedMember() const {
        if (!Has(Me())) Refuse(NotConnected, "The player isn't in this clan");
    }
    void NeedRank(int rank) const {
        if (RankOf(Me()) > rank) Refuse(NotAuthorized, "The player's rank is too low");
    }
    void NeedRankAbove(const std::string& playerId) const {
        if (RankOf(Me()) >= RankOf(playerId)) Refuse(NotAllowed, "The other one's rank isn't lower");
    }
    void NeedFellow(const std::string& playerId) const {
        if (!Has(playerId)) Refuse(NotConnected, "The other one isn't in this clan");
    }
    void NeedStranger(const std::string& playerId) const {
        if (Has(playerId)) Refuse(AlreadyConnected, "The player is in this clan");
    }
    void NeedRequest(const std::string& playerId) const {
        if (!IsNoted(playerId, "requestedAt")) Refuse(NotRequested, "The player hasn't asked");
    }
    void NeedOtherLeader() const {
        if (!HasLeaderBeside(Me())) Refuse(NotAllowed, "Somebody else must lead the clan first");
    }

    void LetIn(const std::string& playerId, const Dictionary& noted) {
        if (!ClanOf(_player.All(), playerId).empty()) Refuse(AlreadyInClan, "The player is in another clan");
        if (Players().Count() >= MostPlayers) Refuse(ClanFull, "There is no room");
        noted.Set("rank", int(Member));
        noted.Set("joinedAt", _player.Now());
        Pending().Remove(playerId);
        Players().Set(playerId, noted);
    }

    // Gives the clan a new version, and tells everybody whom that is about. Too much is refused.
    void Keep() {
        // New names of its players may have made it too large before. They can leave it all the same.
        CheckSize(_document, std::max(LargestDocument, SizeOf(Data::Get<Dictionary>(_record, "d"))));
        KeepAnySize();
    }
    void KeepAnySize() {
        auto before = Data::Get<Dictionary>(_record, "d");
        auto delta = Data::GetDelta(before, _document);
        if (!delta.Count()) return;
        auto version = Data::Get<std::int64_t>(_record, "v") + 1;
        auto deltas = List::New();
        auto known = Data::Get<List>(_record, "deltas");
        for (std::size_t i = known.Count() < MostDeltas ? 0 : 1; i < known.Count(); i++) deltas.Add(known[i]);
        deltas.Add(Data::Obj("v", version, "d", delta));
        _record.Set("v", version);
        _record.Set("d", _document);
        _record.Set("deltas", deltas);
        for (auto [id, player] : Players()) LastClans(_player.All()).Set(id, _id);
        // A clan without players is gone.
        if (!Players().Count()) _player.Shared(Subject).Remove(_id);
        _player.SaveShared(Subject);
        _player.All().ForEach([&](Player& device) { Tell(device, before, delta); });
    }

    // Writes what has happened into the clan's chat. What players do themselves bears their name.
    void Write(Line kind, const std::string& playerId) const {
        if (!Players().Count()) return;
        auto line = Data::Obj("t", int(kind), "b", "");
        bool isOwn = kind == Requested || kind == Joined || kind == Left;
        if (!isOwn) line.Set("u", playerId);
        WriteLine(_player, _id, line, isOwn ? playerId : SystemWriter);
    }

    Dictionary Told() const { return Data::Obj("id", _id, "v", *_record.Find("v"), "d", *_record.Find("d")); }

private:
    void Tell(Player& device, const Dictionary& before, const List& delta) const {
        const std::string& key = device.treeKey;
        bool isIn = Has(key);
        // A player who has a new name now was in it under the old one.
        bool wasIn = PlayersIn(before).Has(key) || (isIn && PlayersIn(before).Has(device.id));
        if (wasIn && isIn) TellOfChange(device, Data::Obj("id", _id, "d", delta, "v", *_record.Find("v")));
        if (wasIn && !isIn) device.Notify(Disconnect, Data::Obj("id", _id));
        if (!wasIn && isIn) device.Notify(Connect, Told());
        // Those who are asked in, for example, see it in what is noted of them.
        bool isNoted = std::ranges::any_of(std::array{"pending", "banned"}, [&](const char* part) {
            return JSON::Stringify(RecordIn(before, part, key)) != JSON::Stringify(RecordIn(_document, part, key));
        });
        if (isNoted && !wasIn && !isIn) TellOfUser(device);
    }

    Player& _player;
    const std::string _id;
    Dictionary _record, _document;
};

std::string TargetIn(const Dictionary& params) {
    auto id = Data::Get<std::string>(params, "player");
    if (id.empty()) Refuse(InvalidId, "Who?");
    return id;
}

// Who the player is, and what all clans have noted of him.
const Operation user("clan.user", [](Player& player, const Dictionary& params) {
    const std::string& me = player.treeKey;
    auto bans = Data::Obj(), invites = Data::Obj(), requests = Data::Obj();
    for (auto [id, value] : player.Shared(Subject)) {
        Clan clan(player, std::string(id));
        if (clan.IsKeptOut(me)) bans.Set(id, *clan.Banned().Find(me));
        if (clan.IsNoted(me, "invitedAt")) invites.Set(id, *clan.Pending().Find(me));
        if (clan.IsNoted(me, "requestedAt")) requests.Set(id, *clan.Pending().Find(me));
    }
    auto answer = Data::Obj("userId", me, "bans", bans, "invites", invites, "requests", requests);
    auto own = ClanOf(player.All(), me);
    if (own.empty()) return Value(answer);
    answer.Set("clanId", own);
    if (own != Data::Opt<std::string>(params, "id")) answer.Set("clan", Clan(player, own).Told());
    return Value(answer);
});

const Operation creation("clan.create", [](Player& player, const Dictionary& params) {
    const std::string& me = player.treeKey;
    if (!ClanOf(player.All(), me).empty()) Refuse(AlreadyInClan, "The player is in a clan");
    auto fields = Data::Get<Dictionary>(params, "data").Copy();
    auto document = UsualFields();
    document.Set("data", Data::Opt<Dictionary>(fields, "data", Data::Obj()));
    fields.Remove("data");
    TakeFields(document, fields);
    std::int64_t now = player.Now();
    Data::AddAll(document, Data::Obj("createdBy", me, "createdAt", now, "updatedBy", me, "updatedAt", now, "players",
                                     Data::Obj(), "pending", Data::Obj(), "banned", Data::Obj()));
    PlayersIn(document).Set(me, Data::Obj("rank", int(Leader), "joinedAt", now));
    CheckSize(document);
    auto id = RandomKey().substr(0, 12);
    player.Shared(Subject).Set(id, Data::Obj("v", 1, "d", document, "deltas", List::New()));
    LastClans(player.All()).Set(me, id);
    player.SaveShared(Subject);
    auto told = Clan(player, id).Told();
    // The founder learns it from this answer. The event is there in case that one gets lost. Coming together, they would
    // let him in twice.
    player.All().ForEach([&](Player& device) {
        if (device.treeKey == me) device.Notify(Connect, told, &device == &player);
    });
    return Value(told);
});

const Operation search("clan.search", [](Player& player, const Dictionary& params) {
    std::vector<FoundClan> found;
    for (auto [id, clan] : player.Shared(Subject)) found.push_back({std::string(id), Data::Get<Dictionary>(clan, "d")});
    Search(found, Data::Opt<List>(params, "filters", List::New()), Data::Opt<List>(params, "ordering", List::New()));
    auto first = std::size_t(std::max(0, Data::Opt<int>(params, "offset")));
    auto count = std::size_t(std::max(0, Data::Opt<int>(params, "size")));
    auto clans = List::New();
    std::size_t size = 0;
    for (std::size_t i = first; i < found.size() && clans.Count() < count; i++) {
        auto told = Clan(player, found[i].id).Told();
        size += JSON::Stringify(told).size();
        if (size > LargestSearch) break;
        clans.Add(told);
    }
    return Value(Data::Obj("clans", clans));
});

// Answers what has changed since a version, or, if that is too long ago, the whole document.
const Operation fetch("clan.fetch", [](Player& player, const Dictionary& params) {
    Clan clan(player, params);
    auto told = clan.Told();
    auto from = Data::Opt<std::int64_t>(params, "v", -1), version = Data::Get<std::int64_t>(told, "v");
    auto deltas = Data::Get<List>(*player.Shared(Subject).Find(Data::Get<std::string>(params, "id")), "deltas");
    if (from < version - std::int64_t(deltas.Count()) || from > version) return Value(told);
    auto missed = List::New();
    for (const Value& delta : deltas)
        if (Data::Get<std::int64_t>(delta, "v") > from)
            for (const Value& entry : Data::Get<List>(delta, "d")) missed.Add(entry);
    return Value(Data::Obj("v", version, "d", missed));
});

const Operation join("clan.join", [](Player& player, const Dictionary& params) {
    Clan clan(player, params);
    const std::string& me = clan.Me();
    clan.NeedStranger(me);
    if (clan.IsKeptOut(me)) Refuse(AlreadyBanned, "The player is banned");
    bool isInvited = clan.IsNoted(me, "invitedAt");
    if (clan.Permission() == Private && !isInvited) Refuse(NotInvited, "This clan is for those who were invited");
    auto noted = Noted(Data::Opt<Value>(params, "data"));
    if (clan.Permission() == Protected && !isInvited) {
        if (clan.IsNoted(me, "requestedAt")) Refuse(AlreadyRequested, "The player has asked before");
        noted.Set("requestedAt", player.Now());
        clan.Pending().Set(me, noted);
        clan.Keep();
        clan.Write(Requested, me);
    } else {
        clan.LetIn(me, noted);
        clan.Keep();
        clan.Write(Joined, me);
    }
    return Value(Data::Obj());
});

const Operation leave("clan.leave", [](Player& player, const Dictionary& params) {
    Clan clan(player, params);
    const std::string me = clan.Me();
    clan.NeedMember();
    if (clan.Players().Count() > 1 && clan.RankOf(me) == Leader) clan.NeedOtherLeader();
    clan.Players().Remove(me);
    clan.Keep();
    clan.Write(Left, me);
    return Value(Data::Obj());
});

// Whose wish to join is decided. Only an admin may, and only where players ask.
std::string WhoAsks(Clan& clan, const Dictionary& params) {
    auto target = TargetIn(params);
    clan.NeedMember();
    if (clan.Permission() != Protected) Refuse(InvalidJoinPermission, "Nobody asks to join this clan");
    clan.NeedRank(Admin);
    clan.NeedStranger(target);
    return target;
}

const Operation acceptance("clan.accept", [](Player& player, const Dictionary& params) {
    Clan clan(player, params);
    auto target = WhoAsks(clan, params);
    clan.NeedRequest(target);
    auto noted = Noted(*clan.Pending().Find(target));
    Data::AddAll(noted, Noted(Data::Opt<Value>(params, "data")));
    clan.LetIn(target, noted);
    clan.Keep();
    clan.Write(Joined, target);
    return Value(Data::Obj());
});

const Operation refusal("clan.decline", [](Player& player, const Dictionary& params) {
    Clan clan(player, params);
    auto target = WhoAsks(clan, params);
    if (clan.IsNoted(target, "invitedAt")) Refuse(AlreadyInvited, "The player was invited");
    clan.NeedRequest(target);
    clan.Pending().Remove(target);
    clan.Keep();
    clan.Write(Declined, target);
    return Value(Data::Obj());
});

const Operation invitation("clan.invite", [](Player& player, const Dictionary& params) {
    Clan clan(player, params);
    auto target = TargetIn(params);
    clan.NeedMember();
    clan.NeedRank(Admin);
    clan.NeedStranger(target);
    if (clan.IsKeptOut(target)) Refuse(AlreadyBanned, "The player is banned");
    if (clan.IsNoted(target, "invitedAt")) Refuse(AlreadyInvited, "The player was invited before");
    const Value* known = clan.Pending().Find(target);
    auto noted = known ? known->AsDictionary() : Data::Obj();
    Data::AddAll(noted, Noted(Data::Opt<Value>(params, "data")));
    noted.Set("invitedAt", player.Now());
    clan.Pending().Set(target, noted);
    clan.Keep();
    clan.Write(Invited, target);
    return Value(Data::Obj());
});

const Operation withdrawal("clan.uninvite", [](Player& player, const Dictionary& params) {
    Clan clan(player, params);
    auto target = TargetIn(params);
    clan.NeedMember();
    clan.NeedRank(Admin);
    clan.NeedStranger(target);
    if (!clan.IsNoted(target, "invitedAt")) Refuse(NotInvited, "The player wasn't invited");
    // The player's own request stays.
    clan.Pending().Find(target)->AsDictionary().Remove("invitedAt");
    if (!clan.IsNoted(target, "requestedAt")) clan.Pending().Remove(target);
    clan.Keep();
    return Value(Data::Obj());
});

int RankIn(const Dictionary& params) {
    int rank = Data::Get<int>(params, "rank");
    if (rank < Leader || rank > Recruit) Refuse(NotAllowed, "There is no such rank");
    return rank;
}

const Operation promotion("clan.promote", [](Player& player, const Dictionary& params) {
    Clan clan(player, params);
    auto target = TargetIn(params);
    int rank = RankIn(params);
    clan.NeedMember();
    clan.NeedFellow(target);
    if (target == clan.Me() || clan.RankOf(target) < rank) Refuse(NotAllowed, "That is no promotion");
    clan.NeedRankAbove(target);
    clan.NeedRank(rank);
    clan.NeedRank(Admin);
    clan.SetRank(target, rank);
    clan.Keep();
    clan.Write(Promoted, target);
    return Value(Data::Obj());
});

const Operation demotion("clan.demote", [](Player& player, const Dictionary& params) {
    Clan clan(player, params);
    auto target = TargetIn(params);
    int rank = RankIn(params);
    clan.NeedMember();
    clan.NeedFellow(target);
    if (clan.RankOf(target) > rank) Refuse(NotAllowed, "That would be a promotion");
    if (target != clan.Me())
        clan.NeedRankAbove(target);
    else if (clan.RankOf(target) == Leader)
        clan.NeedOtherLeader();
    clan.NeedRank(Admin);
    clan.SetRank(target, rank);
    clan.Keep();
    clan.Write(Demoted, target);
    return Value(Data::Obj());
});

const Operation kick("clan.kick", [](Player& player, const Dictionary& params) {
    Clan clan(player, params);
    auto target = TargetIn(params);
    clan.NeedMember();
    if (target == clan.Me()) Refuse(NotAllowed, "Who wants to go leaves");
    clan.NeedFellow(target);
    clan.NeedRank(Admin);
    clan.NeedRankAbove(target);
    clan.Players().Remove(target);
    clan.Keep();
    clan.Write(Kicked, target);
    return Value(Data::Obj());
});

const Operation ban("clan.ban", [](Player& player, const Dictionary& params) {
    Clan clan(player, params);
    auto target = TargetIn(params);
    clan.NeedMember();
    if (target == clan.Me()) Refuse(NotAllowed, "Nobody bans himself");
    clan.NeedRank(Master);
    bool wasIn = clan.Has(target);
    if (wasIn) clan.NeedRankAbove(target);
    if (!wasIn && clan.IsKeptOut(target)) Refuse(AlreadyBanned, "The player is banned already");
    constexpr std::int64_t century = 3'155'760'000'000;
    auto duration = std::clamp<std::int64_t>(Data::Get<std::int64_t>(params, "duration"), 0, century);
    auto noted = Noted(Data::Opt<Value>(params, "data"));
    noted.Set("bannedTo", player.Now() + duration);
    clan.Players().Remove(target);
    clan.Pending().Remove(target);
    clan.Banned().Set(target, noted);
    clan.Keep();
    if (wasIn) clan.Write(Kicked, target);
    return Value(Data::Obj());
});

const Operation pardon("clan.unban", [](Player& player, const Dictionary& params) {
    Clan clan(player, params);
    auto target = TargetIn(params);
    clan.NeedMember();
    clan.NeedRank(Master);
    auto known = clan.Banned().Find(target);
    if (!known || Data::Opt<std::int64_t>(*known, "bannedTo", player.Now()) < player.Now())
        Refuse(NotBanned, "The player isn't banned");
    clan.Banned().Remove(target);
    clan.Keep();
    return Value(Data::Obj());
});

const Operation updateOfPlayer("clan.updatePlayer", [](Player& player, const Dictionary& params) {
    Clan clan(player, params);
    auto target = TargetIn(params);
    clan.NeedMember();
    if (target != clan.Me()) {
        clan.NeedFellow(target);
        clan.NeedRank(Admin);
        clan.NeedRankAbove(target);
    }
    Data::AddAll(clan.Players().Find(target)->AsDictionary(), Noted(Data::Opt<Value>(params, "data")));
    clan.Keep();
    return Value(Data::Obj());
});

const Operation updateOfData("clan.updateData", [](Player& player, const Dictionary& params) {
    Clan clan(player, params);
    clan.NeedMember();
    Data::ApplyDeltaInPlace(Data::Get<Dictionary>(clan.Document(), "data"), Data::Get<List>(params, "delta"));
    clan.Keep();
    return Value(Data::Obj());
});

const Operation updateOfClan("clan.updateClan", [](Player& player, const Dictionary& params) {
    Clan clan(player, params);
    auto fields = Data::Get<Dictionary>(params, "data");
    if (fields.Has("data")) Refuse(NotAllowed, "That has an operation of its own");
    clan.NeedMember();
    clan.NeedRank(Admin);
    TakeFields(clan.Document(), fields);
    clan.Document().Set("updatedBy", clan.Me());
    clan.Document().Set("updatedAt", player.Now());
    clan.Keep();
    return Value(Data::Obj());
});
}

std::string ClanOf(Records& records, const std::string& playerId) {
    const Value* last = LastClans(records).Find(playerId);
    std::string clan(last ? last->Text() : "");
    return IsInClan(records, playerId, clan) ? clan : "";
}

bool IsInClan(Records& records, const std::string& playerId, const std::string& clanId) {
    const Value* clan = records.Shared(Subject).Find(clanId);
    return clan && PlayersIn(Data::Get<Dictionary>(*clan, "d")).Has(playerId);
}

std::map<std::string, std::vector<std::string>> ClanMembers(Records& records) {
    std::map<std::string, std::vector<std::string>> clans;
    for (auto [id, clan] : records.Shared(Subject))
        for (auto [playerId, player] : PlayersIn(Data::Get<Dictionary>(clan, "d")))
            clans[std::string(id)].emplace_back(playerId);
    return clans;
}

void FollowPlayer(Player& player, const std::string& before) {
    const std::string& now = player.treeKey;
    auto clanId = ClanOf(player.All(), before);
    bool takesAlong = before == player.id && !clanId.empty() && ClanOf(player.All(), now).empty();
    if (takesAlong) {
        Clan clan(player, clanId);
        auto noted = *clan.Players().Find(before);
        clan.Players().Remove(before);
        clan.Players().Set(now, noted);
        // Whoever signs in can't be refused for it.
        clan.KeepAnySize();
    }
    TellOfUser(player);
}
}
