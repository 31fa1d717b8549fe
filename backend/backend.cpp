/*
 * Turns each HTTP question into an answer, and each typed command into a change of the records or
 * a fault. Answer chooses by path between registered addresses, downloads and "/gs/" requests. For
 * the last, AnswerPlayer has PlayerOf check signature and session before Do runs the request and
 * gathers the parts. Obey queues faults, and TakeFault hands them to later requests, where they
 * replace the work or spoil its result. Answer and Command both commit the records at their end
 * and turn exceptions into text.
 */
#include "backend/backend.h"
#include "backend/digest.h"
#include "backend/inhabitants.h"
#include "gs/data/data.h"
#include "gs/data/descent.h"
#include "gs/data/json.h"
#include <algorithm>
#include <charconv>
#include <filesystem>
#include <fstream>
#include <iterator>
#include <sstream>

namespace backend {

using gs::data::Data;
using gs::data::JSON;

namespace {

constexpr std::string_view Root = "/gs/";

// Below it lie the files of the folder "downloads".
constexpr std::string_view Downloads = "/downloads/";

constexpr const char* SessionCookie = "session";

HttpAnswer Refuse(int status, const std::string& why) { return {.status = status, .type = "text/plain", .body = why}; }

// The value behind a name in a header such as: Credential="abc",Signature="def".
std::string Quoted(const std::string& header, const std::string& name) {
    // For "Signature" the search is for the name with its equals sign and quote, so the value
    // starts 9 + 2 characters further on. If the closing quote is missing, the rest of the header
    // is taken.
    std::size_t start = header.find(name + "=\"");
    if (start == header.npos) return {};
    start += name.size() + 2;
    return header.substr(start, header.find('"', start) - start);
}

bool IsSigned(const HttpQuestion& question, const std::string& credential, const std::string& gameId) {
    std::string date = question.Header("x-gs-date");
    std::string url = question.Header("x-gs-url");
    // The signature covers the URL that the client names, so this must be the one that was really
    // asked for, query included.
    if (url != "http://" + question.Header("host") + question.target) return false;
    // The pieces are joined without separators, in the order in which the client signs them.
    // Another order gives another signature, and no request would pass.
    std::string text = question.body + date + url + question.method + question.Header("content-type") +
                       question.Header("content-encoding");
    // The game's id comes from the path, so a request signed for one game doesn't fit the path of
    // another.
    std::string key = credential + ":" + gameId + ":" + question.Header("x-gs-gameversion");
    return Quoted(question.Header("authorization"), "Signature") == Base64Of(Signed(text, key));
}

std::optional<int> NumberOf(std::string_view word) {
    int number = 0;
    // The whole word must be a number. "12a" stops before the end and gives none, as do an empty
    // word and one too large for an int. "-3" passes, so callers check the range.
    auto [end, error] = std::from_chars(word.data(), word.data() + word.size(), number);
    if (error != std::errc() || end != word.data() + word.size()) return std::nullopt;
    return number;
}
}

Player* PlayerIn(Records& records, const HttpQuestion& question, const std::string& clientId) {
    Player* player = records.Find(clientId);
    // An empty session has to be ruled out first. The command "end" empties them all, and an empty
    // cookie would be equal to that.
    bool isPresent = player && !player->session.empty() && player->session == question.Cookie(SessionCookie);
    return isPresent ? player : nullptr;
}

bool IsReadable(const Value& value) {
    // Devices keep 127 levels, some of which are their own.
    constexpr int deepest = 100;
    return gs::data::IsWithin(value, deepest);
}

Value JsonIn(const HttpQuestion& question) {
    auto body = JSON::Parse(question.body);
    if (!IsReadable(body)) throw gs::Error("Too many containers inside each other");
    return body;
}

HttpAnswer Backend::Answer(const HttpQuestion& question) {
    // "/gs/abc/aOp?x=1" gives the path "/gs/abc/aOp" and the name "aOp". Without a question mark
    // the whole target is the path.
    std::string path = question.target.substr(0, question.target.find('?'));
    std::string name = path.substr(path.rfind('/') + 1);
    std::string shown = path;
    HttpAnswer answer;
    try {
        if (auto* address = Address::ForPath(path)) {
            // What lies between can name the player.
            auto first = path.find('/', 1), last = path.rfind('/');
            // "/a/123/b" is printed as "/a/.../b". In "/a/b" both positions are the same slash,
            // and the path stays as it is.
            if (first < last) shown = path.substr(0, first) + "/..." + path.substr(last);
            auto fault = TakeFault(name);
            // A "status" fault keeps the address from being called. With "silent" it still does
            // its work, and only its answer is thrown away.
            answer = fault && fault->kind == "status" ? Refuse(fault->number, "A fault") : address(_records, question);
            if (fault && fault->kind == "silent") answer = {.manner = HttpAnswer::Silent};
            if (fault) Spoil(answer, *fault);
        } else if (path.starts_with(Downloads)) {
            answer = AnswerDownload(path.substr(Downloads.size()));
        } else if (path.starts_with(Root) && path.size() > Root.size() + name.size()) {
            // In "/gs/abc/aOp" there are 11 - 4 - 3 - 1 = 3 characters left for the game, "abc".
            // The condition above keeps this from going below zero: "/gs/aOp" has no room for a
            // game and gets a 404.
            std::string gameId = path.substr(Root.size(), path.size() - Root.size() - name.size() - 1);
            answer = AnswerPlayer(question, gameId, name, shown);
        } else {
            answer = Refuse(404, "There is nothing here");
        }
        // This stands inside the try, so that a failed commit replaces the finished answer with a
        // 500.
        _records.Commit();
    } catch (const std::exception& error) {
        // Whatever a request holds, the next one is answered. What can't be written yet is to the client a lost answer.
        answer = Refuse(500, error.what());
        _options.print(answer.body);
    }
    // The manner is the index, so the words must keep the order of HttpAnswer's values.
    constexpr const char* manners[] = {"", " lost", " silent", " half", " slow"};
    _options.print(shown + " " + std::to_string(answer.status) + manners[answer.manner]);
    return answer;
}

// The body is read before the player is known, because the operation's name can lie in it, and
// both the log and the faults go by that name.
HttpAnswer Backend::AnswerPlayer(const HttpQuestion& question, const std::string& gameId, const std::string& name,
                                 std::string& shown) {
    Dictionary body;
    try {
        body = JsonIn(question).AsDictionary();
    } catch (const gs::Error&) {
        return Refuse(400, "The body is no JSON");
    }
    if (!body) return Refuse(400, "There is no body");
    // Operations share the request "aOp" and carry their own name in "n". Other requests are named
    // by the path.
    std::string operation = name == "aOp" ? Data::Opt<std::string>(body, "n") : name;
    shown = operation;
    // The fault is taken before the signature is checked, so a request that is then refused uses
    // it up as well. "status" and "silent" end here with nothing done. The other kinds spoil the
    // answer after the work, so the player's state has changed although the client may not learn
    // of it.
    auto fault = TakeFault(operation);
    if (fault && fault->kind == "status") return Refuse(fault->number, "A fault");
    if (fault && fault->kind == "silent") return {.manner = HttpAnswer::Silent};

    HttpAnswer answer;
    // PlayerOf writes into this answer in both cases, either the refusal or the session's cookie.
    // So the rest is added to it instead of to a new one.
    Player* player = PlayerOf(question, gameId, answer);
    if (!player) return answer;
    player->game = gameId;
    player->seenAt = _records.Now();
    // Only the last four characters of the id are printed. A shorter id would make the start wrap
    // around, and substr would throw.
    shown += " ..." + player->id.substr(player->id.size() - 4);
    answer.headers.emplace_back("X-GS-ClientId", player->id);
    answer.body = JSON::Stringify(Do(*player, name, body));
    if (fault) Spoil(answer, *fault);
    return answer;
}

void Backend::Spoil(HttpAnswer& answer, const Fault& fault) {
    // An answer that comes later has nothing to spoil yet. Its function is wrapped, and the fault
    // is applied once there is a result. The fault is captured as a copy, because the caller's is
    // gone by then.
    if (answer.later) {
        answer.later = [later = answer.later, fault] {
            auto ready = later();
            if (ready) Spoil(*ready, fault);
            return ready;
        };
        return;
    }
    if (fault.kind == "lose") answer.manner = HttpAnswer::Lost;
    if (fault.kind == "half") answer.manner = HttpAnswer::Half;
    // Here the body itself is shortened, 9 bytes to 4, and sent in the usual manner. "half" leaves
    // the body whole and marks only the manner.
    if (fault.kind == "broken") answer.body.resize(answer.body.size() / 2);
    if (fault.kind == "trickle") {
        answer.manner = HttpAnswer::Slow;
        answer.bytesPerSecond = fault.number;
    }
}

HttpAnswer Backend::AnswerDownload(const std::string& name) {
    // The name is all that follows "/downloads/", folders included, so a fault has to name
    // "a/b.zip" and not just "b.zip".
    auto fault = TakeFault(name);
    if (fault && fault->kind == "status") return Refuse(fault->number, "A fault");
    if (fault && fault->kind == "silent") return {.manner = HttpAnswer::Silent};
    // The slashes around the name let ".." match only as a whole step. "..", "a/.." and "a/../b"
    // are refused, while "a..b" is an ordinary name.
    bool leadsOut = name.starts_with('/') || ("/" + name + "/").find("/../") != name.npos;
    std::filesystem::path path = _options.folder + "/downloads/" + name;
    if (leadsOut || !std::filesystem::is_regular_file(path)) return Refuse(404, "There is no such file");
    std::ifstream stream(path, std::ios::binary);
    HttpAnswer answer{.type = "application/octet-stream", .body = {std::istreambuf_iterator<char>(stream), {}}};
    if (fault) Spoil(answer, *fault);
    return answer;
}

Player* Backend::PlayerOf(const HttpQuestion& question, const std::string& gameId, HttpAnswer& answer) {
    std::string credential = Quoted(question.Header("authorization"), "Credential");
    // This shows only that the text was signed under the name in the credential. Whether that name
    // belongs to the player is checked below, differently with and without a client id.
    if (!IsSigned(question, credential, gameId)) {
        answer = Refuse(401, "The signature is wrong");
        return nullptr;
    }
    // With a session the client id is enough, and the client must sign under it.
    std::string id = question.Header("x-gs-clientid");
    if (!id.empty()) {
        Player* player = PlayerIn(_records, question, id);
        if (!player) answer = Refuse(403, "The session has ended");
        if (player && credential != id) answer = Refuse(401, "Signed by somebody else");
        return player && credential == id ? player : nullptr;
    }
    std::string device = question.Header("x-gs-deviceid");
    if (device.empty()) {
        answer = Refuse(400, "Who is there?");
        return nullptr;
    }
    // The names of those who live here are known to all.
    if (device.starts_with(InhabitantDevice)) {
        answer = Refuse(401, "Signed by somebody else");
        return nullptr;
    }
    // The player is needed before the credential can be judged, since its own id is one of the
    // three names that may sign.
    Player& player = _records.SignIn(device);
    // An installation that has lost its device's id still signs under the last client id that it was given. It becomes a
    // new player and uploads its state again. The old account stays closed, because friends know its client id, too.
    bool isOwn = credential == device || credential == player.id || credential == question.Header("x-gs-last-clientid");
    // An empty credential is refused separately, because it would be equal to an empty last client
    // id.
    if (credential.empty() || !isOwn) {
        answer = Refuse(401, "Signed by somebody else");
        return nullptr;
    }
    // Of several requests that sign in at once, any may be answered last. So they all get the same secret.
    if (player.session.empty()) player.session = RandomKey();
    // The inner brackets make a string first, since two character pointers can't be added.
    answer.headers.emplace_back("Set-Cookie", SessionCookie + ("=" + player.session) + "; Path=/; HttpOnly");
    return &player;
}

Dictionary Backend::Do(Player& player, const std::string& name, const Dictionary& body) {
    Dictionary answer;
    if (name == "aOp")
        answer = DoOperation(player, body);
    else if (auto* request = Request::Find(name))
        answer = request(player, body);
    else
        answer = Data::Obj("s", false, "m", "Unknown request " + name);

    // The parts run after the request, so they can tell of what it has just changed. Each
    // registered part is called, with null if the client sent nothing for it, and is left out of
    // the answer if it returns null.
    auto given = Data::Opt<Dictionary>(body, "_", Dictionary::New());
    player.said = given;
    Dictionary parts = Dictionary::New();
    for (auto* part = Part::first; part; part = part->next) {
        const Value* sent = given.Find(part->name);
        Value told = part->function(player, sent ? *sent : Value());
        if (!told.IsNull()) parts.Set(part->name, told);
    }
    if (parts.Count()) answer.Set("_", parts);
    return answer;
}

// "s" says whether the name is known, and "status" whether the operation went well. A refusal
// therefore still has "s" true. Exceptions other than Refusal pass through and become a 500 in
// Answer.
Dictionary Backend::DoOperation(Player& player, const Dictionary& body) {
    auto name = Data::Opt<std::string>(body, "n");
    auto* operation = Operation::Find(name);
    auto* wide = WideOperation::Find(name);
    if (!operation && !wide) return Data::Obj("s", false, "m", "Unknown operation " + name);
    auto params = Data::Opt<Dictionary>(body, "p", Dictionary::New());
    try {
        // A wide operation builds the whole inner answer itself, while the result of a plain one
        // is wrapped here. If a name is registered as both, the wide one runs.
        auto answer = wide ? wide(player, params) : Data::Obj("status", true, "r", operation(player, params));
        return Data::Obj("s", true, "r", answer);
    } catch (const Refusal& refusal) {
        auto error = Data::Obj("error", refusal.code, "cls", refusal.className, "message", refusal.what());
        return Data::Obj("s", true, "r", Data::Obj("status", false, "r", error, "m", refusal.what()));
    }
}

std::optional<Backend::Fault> Backend::TakeFault(const std::string& operation) {
    // The oldest fault that fits wins, and one without an operation fits every name. Two faults
    // for the same operation so take effect one after the other.
    auto found = std::ranges::find_if(
        _faults, [&](const Fault& fault) { return fault.operation.empty() || fault.operation == operation; });
    if (found == _faults.end()) return std::nullopt;
    // Copied first, because erasing ends the life of the entry.
    Fault fault = *found;
    // With 2 times the entry drops to 1 and stays, and the next request removes it. -1 isn't
    // counted and lasts until "mend".
    if (found->times > 0 && --found->times == 0) _faults.erase(found);
    return fault;
}

const char* Backend::Usage() {
    return "event TYPE {\"key\": 1}    tells all players of an event\n"
           "end                      ends all sessions\n"
           "race MINUTES             begins a race\n"
           "challenge MINUTES        begins a challenge of the clans\n"
           "path MINUTES             begins a race on a path without end\n"
           "letter                   brings all players the next letter of an inhabitant\n"
           "lose|silent|half|broken [OPERATION] [xTIMES]\n"
           "status CODE [OPERATION] [xTIMES]\n"
           "trickle BYTES [OPERATION] [xTIMES]\n"
           "mend                     ends all faults\n"
           "A fault hits the next request for the operation, or for any. x* means all of them.";
}

std::string Backend::Command(const std::string& line) {
    try {
        std::string said = Obey(line);
        _records.Commit();
        return said;
    } catch (const std::exception& error) {
        return error.what();
    }
}

std::string Backend::Obey(const std::string& line) {
    std::istringstream words(line);
    std::string word;
    Fault fault;
    // The first word goes into the fault even if it is another command. Only a line that reaches
    // the end of this method is queued.
    words >> fault.kind;
    if (fault.kind == "mend") {
        _faults.clear();
        return "All works again";
    }
    if (fault.kind == "end") {
        _records.ForEach([](Player& player) { player.session.clear(); });
        return "All sessions have ended";
    }
    if (auto* order = Order::Find(fault.kind)) {
        // An order gets the rest of the line as one text, without the blanks before it, or an
        // empty text if nothing follows.
        std::getline(words >> std::ws, word);
        return order(_records, word);
    }
    if (fault.kind == "event") {
        std::string type, data;
        words >> type;
        std::getline(words, data);
        try {
            bool isBare = data.find_first_not_of(' ') == data.npos;
            // The details are parsed before the first player is told, so bad JSON reaches nobody.
            auto details = isBare ? Dictionary::New() : JSON::Parse<Dictionary>(data);
            _records.ForEach([&](Player& player) { player.Notify(type, details); });
        } catch (const gs::Error& error) {
            return error.Message();
        }
        return "The next answers tell of it";
    }
    bool hasNumber = fault.kind == "status" || fault.kind == "trickle";
    constexpr std::string_view plain[] = {"lose", "silent", "half", "broken"};
    if (!hasNumber && std::ranges::find(plain, fault.kind) == std::end(plain)) return Usage();
    if (hasNumber) {
        words >> word;
        auto number = NumberOf(word);
        // A missing number leaves the word empty, which also ends in the usage.
        if (!number || *number < 1) return Usage();
        fault.number = *number;
    }
    while (words >> word) {
        // The rest may come in any order. "lose id.login x2" loses the next two answers to
        // id.login. "xray" holds no number after its x and is taken as an operation.
        auto times = word[0] == 'x' ? NumberOf(word.substr(1)) : std::nullopt;
        if (word == "x*")
            fault.times = -1;
        else if (times)
            fault.times = *times;
        else
            fault.operation = word;
    }
    _faults.push_back(fault);
    return "It will happen";
}
}
