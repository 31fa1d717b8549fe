#include "backend/configuration.h"
#include "backend/operation.h"
#include "backend/races.h"
#include "backend/shared_file.h"
#include "gs/data/data.h"
#include "gs/data/json.h"
#include <filesystem>
#include <fstream>
#include <iostream>
#include <iterator>

namespace backend {

using gs::data::Data;
using gs::data::JSON;

namespace {

constexpr const char* VersionsName = "/configuration.versions";

// Devices with an older version get the whole tree.
constexpr std::size_t MostVersions = 20;

std::string TextOf(const std::string& path) {
    std::ifstream stream(path, std::ios::binary);
    return {std::istreambuf_iterator<char>(stream), {}};
}
}

Configuration::Configuration(std::string folder, std::int64_t now)
    : _folder(std::move(folder)), _lastLost(int(now / 1000)) {
    if (!std::filesystem::exists(_folder + VersionsName)) return;
    try {
        _versions = JSON::Parse<List>(TextOf(_folder + VersionsName));
    } catch (const gs::Error& error) {
        std::cerr << VersionsName + 1 << " can't be read: " << error.Message().substr(0, 200) << "\n";
    }
}

void Configuration::Keep(const List& versions) {
    // No device may know a version that a later start would make anew, of something else.
    if (SharedFile::Replace(_folder + VersionsName, JSON::Stringify(versions)))
        _versions = versions;
    else
        _text.clear();
}

void Configuration::Complete(const Dictionary& more) {
    std::string text = JSON::Stringify(more);
    if (text == _more) return;
    _more = text;
    // The file counts as new.
    _text.clear();
}

void Configuration::Read() {
    std::string text = TextOf(_folder + FileName);
    if (text == _text) return;
    _text = text;
    try {
        auto file = JSON::Parse<Dictionary>(text);
        auto tree = Data::MergeData(JSON::Parse<Dictionary>(_more), Data::Get<Dictionary>(file, "tree"));
        auto labels = Data::Opt<List>(file, "labels", List::New());
        _otherGames = Data::Opt<Dictionary>(file, "otherGames");
        std::size_t count = _versions.Count();
        Dictionary last = count ? _versions[count - 1].AsDictionary() : Data::Obj("version", _lastLost);
        auto next = Data::Obj("version", Data::Get<int>(last, "version"), "tree", tree, "labels", labels);
        // After a restart it can still be the same.
        if (JSON::Stringify(next) == JSON::Stringify(last)) return;
        next.Set("version", Data::Get<int>(last, "version") + 1);
        List versions = List::New();
        for (std::size_t i = count < MostVersions ? 0 : 1; i < count; i++) versions.Add(_versions[i]);
        versions.Add(next);
        Keep(versions);
    } catch (const gs::Error& error) {
        // Somebody is still writing. The last version goes on.
        std::cerr << FileName + 1 << " can't be read: " << error.Message().substr(0, 200) << "\n";
    }
}

Value Configuration::Answer(const Value& part) {
    Read();
    if (!part.IsDictionary() || !_versions.Count()) return {};
    Value now = _versions[_versions.Count() - 1];
    int version = Data::Get<int>(now, "version");
    auto tree = Data::Get<Dictionary>(now, "tree");
    auto command = Data::Opt<std::string>(part, "cmd");
    int known = Data::Opt<int>(part, "a", -1);
    if (known == version || (known < 0 && command != "bsp" && command != "sfc")) return {};
    Dictionary answer = Data::Obj("v", version, "l", Data::Get<List>(now, "labels"));
    for (const Value& old : _versions)
        if (Data::Get<int>(old, "version") == known) {
            answer.Set("b", known);
            answer.Set("d", Data::GetDelta(Data::Get<Dictionary>(old, "tree"), tree));
        }
    if (!answer.Has("d")) answer.Set("c", tree);
    return answer;
}

Dictionary Configuration::StateIn(const std::string& gameId) {
    Read();
    const Value* state = _otherGames ? _otherGames.Find(gameId) : nullptr;
    return state ? state->AsDictionary() : nullptr;
}

namespace {

// What players are asked to do on this day. events.json has it under "goals", in a list for each type of goal. Those of
// a list take turns, and players get the first ones of what is sent. All follow, so that whoever still has another one
// can end it; the usual one, with which each list begins, comes last.
Dictionary GoalsForClients(Records& records) {
    constexpr std::int64_t aDay = 24 * 60 * 60'000;
    auto day = std::size_t(records.Now() / aDay);
    auto goals = List::New(), all = List::New();
    for (const Value& type : Data::Opt<List>(records.Offered("goals"), "types", List::New())) {
        auto turns = type.AsList();
        if (!turns || !turns.Count()) continue;
        goals.Add(turns[day % turns.Count()]);
        for (std::size_t i = turns.Count(); i--;) all.Add(turns[i]);
    }
    for (const Value& goal : all) goals.Add(goal);
    return goals.Count() ? Data::Obj("DailyQuests", Data::Obj("Quests", goals)) : Dictionary::New();
}

const Part part("c", [](Player& player, const Value& part) {
    Records& records = player.All();
    player.Settings().Complete(Data::MergeData(GoalsForClients(records), PathsForClients(records)));
    return player.Settings().Answer(part);
});

const Operation stateOfOtherGame("quests.userState", [](Player& player, const Dictionary& params) {
    Dictionary state = player.Settings().StateIn(Data::Opt<std::string>(params, "gid"));
    if (!state) throw Refusal{404, "NoState", "The player has no state in that game"};
    return Value(Data::Obj("userState", state));
});
}
}
