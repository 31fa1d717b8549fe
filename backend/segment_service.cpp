/*
 * Tells devices which segment settings to apply and hands out the archives for them. The part "c2"
 * remembers in the shared records what each device is and has applied, while AnswerPoll finds both
 * in the request and stores nothing. Either way Segments::For picks the settings for the client,
 * and an answer with content goes out only if the token or the whitelist differs from what the
 * device has. Requests below "/config/" are split at their slashes and led on by AnswerPath.
 */
#include "backend/operation.h"
#include "gs/data/binary_data.h"
#include "gs/data/data.h"
#include "gs/data/json.h"

// How devices get the settings of their segments: what they have to apply comes along with other answers or on request,
// and the archives have addresses below "/config/".

namespace backend {
namespace {

using gs::data::Data;
using gs::data::JSON;

// What the side channel says of a client, by the names that a poll has for the same.
Dictionary ClientIn(const Dictionary& said) {
    constexpr std::pair<const char*, const char*> names[] = {
        {"appVersion", "version.app"},   {"osVersion", "version.os"}, {"store", "version.store"},
        {"deviceModel", "device.model"}, {"deviceId", "device.id"},   {"platform", "device.platform"},
        {"locale", "locale.gameLocale"}, {"timezone", "locale.tz"},   {"country", "locale.country"}};
    // A clone, so that the names set below don't end up in the message itself. They come after the
    // free entries and replace those of the same name.
    Dictionary client = Data::Clone(Data::Opt<Dictionary>(said, "arbitrary", Dictionary::New()));
    for (auto& [name, path] : names) client.Set(name, Data::Opt<Value>(said, path));
    return client;
}

// Devices say what they are once, and what they have applied each time. Those that have never asked hear nothing.
const Part part("c2", [](Player& player, const Value& part) {
    auto devices = player.Shared("segments");
    // Kept by the device's id and not by the treeKey, since each device applies settings for
    // itself.
    const Value* known = devices.Find(player.id);
    auto device = known ? known->As<Dictionary>() : Dictionary::New();
    // Taken as text before any change: device may be the kept dictionary itself, and then
    // comparing the two later would show no difference.
    std::string before = JSON::Stringify(device);
    // Without "h" the description from an earlier message stays in use.
    if (auto client = Data::Opt<Dictionary>(player.said, "h")) device.Set("client", ClientIn(client));
    // "at" is the token and "aw" the whitelist that the device has applied, as the comparison
    // below shows. Both are set even if the part lacks them.
    if (part.IsDictionary())
        for (const char* name : {"at", "aw"}) device.Set(name, Data::Opt<std::string>(part, name));
    // Only a part that is a dictionary sets "aw", so its presence marks a device that has asked
    // before. The others leave here, before anything is saved.
    if (!device.Has("aw")) return Value();
    // Devices repeat themselves with each poll; records are saved only when something is new.
    if (JSON::Stringify(device) != before) {
        devices.Set(player.id, device);
        player.SaveShared("segments");
    }
    auto wanted = player.All().Groups().For(Data::Opt<Dictionary>(device, "client", Dictionary::New()));
    // Both must match. A new whitelist under the same token is sent as well.
    bool isApplied = wanted && Data::Opt<std::string>(device, "at") == wanted->token &&
                     Data::Opt<std::string>(device, "aw") == wanted->whitelist;
    if (!wanted || isApplied) return Value();
    return Value(Data::Obj("t", wanted->token, "l", wanted->labels, "w", wanted->whitelist));
});

// The same for a device that asks by itself.
HttpAnswer AnswerPoll(Segments& segments, const HttpQuestion& question) {
    auto body = JsonIn(question).As<Dictionary>();
    auto wanted = segments.For(Data::Opt<Dictionary>(body, "client", Dictionary::New()));
    bool isApplied = wanted && Data::Opt<std::string>(body, "token") == wanted->token &&
                     Data::Opt<std::string>(body, "whitelist") == wanted->whitelist;
    // 204 means success without content, here both for no matching settings and for nothing new.
    if (!wanted || isApplied) return {.status = 204};
    // Made from token and whitelist alone, so the same settings have the same mark each time.
    std::string mark = gs::data::BinaryData(wanted->token + wanted->whitelist).Base64URLSafe();
    return {.body = JSON::Stringify(Data::Obj("pushID", mark, "token", wanted->token, "labels", wanted->labels,
                                              "whitelist", wanted->whitelist))};
}

// bases/NAME
// games/ID/bases/current
// games/ID/tokens
// games/ID/xforms/BASE/TOKEN, and behind that /wl/WHITELIST
HttpAnswer AnswerPath(Segments& segments, const HttpQuestion& question, const std::vector<std::string>& path) {
    std::size_t count = path.size();
    auto archive = [](std::string bytes) {
        return HttpAnswer{.type = "application/octet-stream", .body = std::move(bytes)};
    };
    if (count == 2 && path[0] == "bases") return archive(segments.Base(path[1]));
    // This must stay ahead of the lines below, which read path[2].
    if (count < 3 || path[0] != "games") return {.status = 404};
    if (count == 3 && path[2] == "tokens") return AnswerPoll(segments, question);
    if (count == 4 && path[2] == "bases" && path[3] == "current") {
        HttpAnswer answer = archive(segments.Base(segments.CurrentBase()));
        // The name under which "bases/NAME" gives out the same archive.
        answer.headers.emplace_back("X-GS-Fingerprint", segments.CurrentBase());
        return answer;
    }
    if (count == 5 && path[2] == "xforms") return archive(segments.Xforms(path[3], path[4]));
    // The path holds games, ID, xforms, BASE, TOKEN, wl, WHITELIST. BASE plays no part in the
    // choice of this archive.
    if (count == 7 && path[2] == "xforms" && path[5] == "wl")
        return archive(segments.WhitelistXforms(path[4], path[6]));
    return {.status = 404};
}

const Address service("/config/", [](Records& records, const HttpQuestion& question) {
    std::vector<std::string> path;
    std::string rest = question.target.substr(std::string_view("/config/").size());
    // "bases/a" gives "bases" and "a". For the last piece end is npos, and substr stops at the end
    // of the text by itself. An empty rest still gives one empty piece, which AnswerPath answers
    // with 404.
    for (std::size_t at = 0, end = 0; end != rest.npos; at = end + 1) {
        end = rest.find('/', at);
        path.push_back(rest.substr(at, end - at));
    }
    // A Refusal thrown on the way becomes a 404 with its code and message as JSON.
    try {
        return AnswerPath(records.Groups(), question, path);
    } catch (const Refusal& refusal) {
        return HttpAnswer{.status = 404,
                          .body = JSON::Stringify(Data::Obj("code", refusal.code, "message", refusal.what()))};
    }
});
}
}
