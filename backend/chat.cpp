#include "backend/chat.h"
#include "backend/clans.h"
#include "backend/digest.h"
#include "backend/profile.h"
#include "gs/data/data.h"
#include "gs/data/json.h"
#include <algorithm>
#include <charconv>

// A chat server: numbered lines by channel, and a session for each device that is in one. Each clan has a channel, which
// bears its id and is for its members.
//
// A poll says nothing of what has arrived. The session id does: it ends in the number of the last line that its answer
// brings. When an answer is lost, the next poll bears the old id, and the lines come again.

namespace backend {

using gs::data::Data;
using gs::data::JSON;

namespace {

constexpr const char* Sessions = "chat-sessions";
constexpr const char* Reports = "reports";

constexpr std::size_t MostLines = 1000, MostReports = 100;

// How many lines somebody gets who is new in the channel.
constexpr int FirstLines = 50;

// In bytes. Clients take no answer of a megabyte, so more lines come in several ones.
constexpr std::size_t LongestLine = 4096, LargestPage = 256 << 10;
constexpr std::int64_t LongestWait = 60'000;

// The kinds of lines that players write themselves: texts, two about gifts, and notices. All others tell what happened to
// a clan, and nobody can make them up.
constexpr int FirstKind = 1, LastKind = 4;

// The codes that clients know.
enum Code { BadRequest = 7, BadSession = 8, UnknownSession = 9, BadClanOrUser = 10 };

HttpAnswer Refuse(Code code, const char* why) {
    return {.status = 403, .body = JSON::Stringify(Data::Obj("e", why, "c", int(code)))};
}
HttpAnswer Answered(const Dictionary& body) { return {.body = JSON::Stringify(body)}; }

// Each line is written at once, so each channel is a record of its own.
std::string SubjectOf(const std::string& channelName) { return "channel-" + channelName; }

int LastOf(const Dictionary& channel) { return Data::Get<int>(channel, "last"); }

// Some of a channel's lines, and the number of the last one.
struct Page {
    List lines = List::New();
    int last = 0;
};

// The lines from a number on, at most so many and as many as one answer holds.
Page LinesFrom(const Dictionary& channel, std::int64_t start, std::int64_t count) {
    auto lines = Data::Get<List>(channel, "lines");
    std::int64_t first = LastOf(channel) - std::int64_t(lines.Count()) + 1;
    std::int64_t next = std::clamp<std::int64_t>(start, first, LastOf(channel) + 1);
    Page page;
    std::size_t size = 0;
    for (; next <= LastOf(channel) && count > 0; next++) {
        auto line = Data::Get<Value>(lines[std::size_t(next - first)], "line");
        std::size_t length = JSON::Stringify(line).size();
        // Nobody could read it.
        if (length > LargestPage) continue;
        size += length;
        if (size > LargestPage) break;
        page.lines.Add(line);
        count--;
    }
    page.last = int(next - 1);
    return page;
}

// Adds a line unless it has come already.
void Add(Records& records, const std::string& channelName, const Dictionary& line, const std::string& origin) {
    auto channel = ChannelOf(records, channelName);
    auto lines = Data::Get<List>(channel, "lines");
    for (const Value& known : lines)
        if (Data::Get<std::string>(known, "origin") == origin) return;
    auto kept = List::New();
    for (std::size_t i = lines.Count() < MostLines ? 0 : 1; i < lines.Count(); i++) kept.Add(lines[i]);
    kept.Add(Data::Obj("line", line, "origin", origin));
    channel.Set("lines", kept);
    channel.Set("last", LastOf(channel) + 1);
    records.SaveShared(SubjectOf(channelName));
}

// Says who writes, and where.
void Sign(Records& records, const Dictionary& line, const std::string& playerId, const std::string& dest) {
    line.Set("s", playerId);
    line.Set("n", playerId == SystemWriter ? playerId : NameOf(records, playerId));
    line.Set("d", dest);
}

// What a player has written, under the player's real name. None for a line that the player may not write.
Dictionary Checked(Records& records, const Dictionary& written, const std::string& playerId, const std::string& dest) {
    const Value* kind = written.Find("t");
    bool isAllowed = kind && kind->IsInteger() && kind->Signed() >= FirstKind && kind->Signed() <= LastKind;
    if (!isAllowed || JSON::Stringify(written).size() > LongestLine) return nullptr;
    auto line = written.Copy();
    Sign(records, line, playerId, dest);
    return line;
}

// Somebody in a channel.
struct Visitor {
    Player* player = nullptr;
    std::string channel;

    // The secret part of the session id, and the last line that the client has.
    std::string secret;
    int last = 0;

    // Where the client's lines go to, as they tell it themselves.
    std::string dest;
};

// Answers no player if there is no such session.
Visitor VisitorOf(Records& records, const HttpQuestion& question) {
    Visitor visitor;
    std::string session = question.Header("x-gs-sessionid"), clientId = question.Header("x-gs-userid");
    std::size_t dash = session.rfind('-');
    const Value* known = records.Shared(Sessions).Find(clientId);
    if (dash == session.npos || !known) return visitor;
    visitor.secret = session.substr(0, dash);
    std::from_chars(session.data() + dash + 1, session.data() + session.size(), visitor.last);
    if (Data::Get<std::string>(*known, "secret") != HexOf(DigestOf(visitor.secret))) return visitor;
    visitor.player = records.Find(clientId);
    if (visitor.player) visitor.player->seenAt = records.Now();
    visitor.channel = Data::Get<std::string>(*known, "channel");
    visitor.dest = question.Header("x-gs-gameid") + "." + visitor.channel;
    return visitor;
}

// Why somebody can't go on in the channel, or none.
std::optional<HttpAnswer> RefusalOf(Records& records, const Visitor& visitor) {
    if (!visitor.player) return Refuse(UnknownSession, "Connect first");
    if (!IsInClan(records, visitor.player->treeKey, visitor.channel))
        return Refuse(BadClanOrUser, "The player isn't in this clan");
    return std::nullopt;
}

// What doesn't fit comes with the next poll, since the session id tells how far the client is.
HttpAnswer Bring(const Dictionary& channel, const std::string& secret, std::int64_t known) {
    auto page = LinesFrom(channel, known + 1, MostLines);
    auto answer = Answered(Data::Obj("r", "c", "m", page.lines, "l", page.last));
    answer.headers.emplace_back("X-GS-SessionId", secret + "-" + std::to_string(page.last));
    return answer;
}

const Address connect("/chat/connect", [](Records& records, const HttpQuestion& question) {
    Player* player = PlayerIn(records, question, question.Header("x-gs-userid"));
    if (!player) return Refuse(BadSession, "Sign in first");
    auto body = JsonIn(question).As<Dictionary>();
    auto channelName = Data::Opt<std::string>(body, "d");
    if (channelName.empty()) return Refuse(BadRequest, "Which channel?");
    if (!IsInClan(records, player->treeKey, channelName)) return Refuse(BadClanOrUser, "The player isn't in this clan");
    std::string secret = RandomKey();
    records.Shared(Sessions).Set(player->id, Data::Obj("secret", HexOf(DigestOf(secret)), "channel", channelName));
    records.SaveShared(Sessions);
    auto channel = ChannelOf(records, channelName);
    int known = Data::Opt<int>(body, "l", -1);
    bool isNew = known < 0 || known > LastOf(channel);
    return Bring(channel, secret, isNew ? LastOf(channel) - FirstLines : known);
});

const Address disconnect("/chat/disconnect", [](Records& records, const HttpQuestion& question) {
    if (auto visitor = VisitorOf(records, question); visitor.player) {
        records.Shared(Sessions).Remove(visitor.player->id);
        records.SaveShared(Sessions);
    }
    return Answered(Data::Obj());
});

// Has the client wait until there is a line.
const Address poll("/chat/poll", [](Records& records, const HttpQuestion& question) {
    if (auto refusal = RefusalOf(records, VisitorOf(records, question))) return *refusal;
    auto life = std::weak_ptr(records.Life);
    std::int64_t end = records.Now() + LongestWait;
    HttpAnswer answer;
    answer.later = [&records, life, question, end]() -> std::optional<HttpAnswer> {
        if (life.expired()) return HttpAnswer{.manner = HttpAnswer::Lost};
        if (!records.IsCommitted()) return std::nullopt;
        auto visitor = VisitorOf(records, question);
        // The client has left, or has come back with another session.
        if (!visitor.player) return Answered(Data::Obj());
        if (auto refusal = RefusalOf(records, visitor)) return refusal;
        auto channel = ChannelOf(records, visitor.channel);
        // After older files were put back here, the client has heard more than there is.
        if (LastOf(channel) != visitor.last) return Bring(channel, visitor.secret, visitor.last);
        if (records.Now() < end) return std::nullopt;
        return Answered(Data::Obj("r", "c"));
    };
    return answer;
});

const Address send("/chat/send", [](Records& records, const HttpQuestion& question) {
    auto visitor = VisitorOf(records, question);
    if (auto refusal = RefusalOf(records, visitor)) return *refusal;
    auto answer = Data::Obj();
    for (const Value& written : Data::Get<List>(JsonIn(question), "m")) {
        const std::string& writer = visitor.player->treeKey;
        auto line = written.IsDictionary() ? Checked(records, written.AsDictionary(), writer, visitor.dest) : nullptr;
        // Clients that don't know whether a line has arrived send it again, unchanged.
        if (line)
            Add(records, visitor.channel, line, HexOf(DigestOf(visitor.player->id + JSON::Stringify(written))));
        else
            answer.Set("f", true);
    }
    return Answered(answer);
});

const Address get("/chat/get", [](Records& records, const HttpQuestion& question) {
    auto visitor = VisitorOf(records, question);
    if (auto refusal = RefusalOf(records, visitor)) return *refusal;
    auto body = JsonIn(question).As<Dictionary>();
    auto page = LinesFrom(ChannelOf(records, visitor.channel), Data::Opt<int>(body, "i"), Data::Opt<int>(body, "c"));
    return Answered(Data::Obj("m", page.lines, "l", page.last));
});

const Address report("/chat/report", [](Records& records, const HttpQuestion& question) {
    auto visitor = VisitorOf(records, question);
    if (auto refusal = RefusalOf(records, visitor)) return *refusal;
    auto reports = records.Shared(Reports);
    auto known = Data::Opt<List>(reports, "reports", List::New());
    auto kept = List::New();
    for (std::size_t i = known.Count() < MostReports ? 0 : 1; i < known.Count(); i++) kept.Add(known[i]);
    kept.Add(Data::Obj("by", visitor.player->treeKey, "report", JsonIn(question)));
    reports.Set("reports", kept);
    records.SaveShared(Reports);
    return Answered(Data::Obj());
});
}

Dictionary ChannelOf(Records& records, const std::string& name) {
    auto channel = records.Shared(SubjectOf(name));
    if (channel.Count()) return channel;
    // Earlier versions kept all channels in one record.
    const Value* known = records.Shared("channels").Find(name);
    Data::AddAll(channel, known ? known->AsDictionary() : Data::Obj("last", 0, "lines", List::New()));
    return channel;
}

void Clear(Records& records, const std::string& channelName) {
    records.Shared(SubjectOf(channelName)).Clear();
    records.SaveShared(SubjectOf(channelName));
}

void WriteLine(Player& player, const std::string& channel, const Dictionary& line, const std::string& writer) {
    auto whole = line.Copy();
    whole.Set("ts", player.Now());
    Sign(player.All(), whole, writer, player.game + "." + channel);
    Add(player.All(), channel, whole, RandomKey());
}
}
