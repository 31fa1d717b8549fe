#include "backend/player.h"
#include "backend/digest.h"
#include "gs/data/data.h"
#include "gs/data/json.h"
#include <filesystem>
#include <fstream>
#include <iostream>

namespace backend {

using gs::data::Data;
using gs::data::Dictionary;
using gs::data::JSON;

void Tree::Change(Dictionary newState, const std::string& device) {
    if (name.empty()) name = RandomKey();
    state = std::move(newState);
    version = std::to_string(++changes) + "@" + name;
    writer = device;
}

bool Tree::HasHad(const std::string& someVersion) const { return !name.empty() && someVersion.ends_with("@" + name); }

std::int64_t Player::Now() const { return _records.Now(); }
Tree& Player::CurrentTree() const { return _records.TreeOf(treeKey); }
Tree& Player::TreeOf(const std::string& key) const { return _records.TreeOf(key); }

void Player::Notify(const std::string& type, const Dictionary& data, bool isLater) {
    auto event = Data::Obj("s", ++lastEvent, "t", type, "d", data);
    if (isLater) event.Set("isLater", true);
    events.Add(event);
    Save();
}

Configuration& Player::Settings() const { return _records.Settings(); }

Dictionary Player::Shared(const std::string& subject) const { return _records.Shared(subject); }
void Player::SaveShared(const std::string& subject) const { _records.SaveShared(subject); }

void Player::Save() const { _records.Save(*this); }
void Player::Save(const Tree& tree) const { _records.Save(tree); }

Records::Records(std::string folder, std::function<std::int64_t()> now)
    : _folder(std::move(folder)), _now(std::move(now)), _settings(_folder), _events(_folder), _segments(_folder) {
    std::filesystem::create_directories(_folder);
    Read();
}
Records::~Records() = default;

Player& Records::SignIn(const std::string& device) {
    std::string id = "c" + HexOf(DigestOf(device)).substr(0, 16);
    if (Player* known = Find(id)) return *known;
    auto& player = _players[id] = std::make_unique<Player>(*this);
    player->id = id;
    player->device = device;
    player->treeKey = id;
    player->installedAt = Now();
    Save(*player);
    return *player;
}

Player* Records::Find(const std::string& id) {
    auto found = _players.find(id);
    return found == _players.end() ? nullptr : found->second.get();
}

Tree& Records::TreeOf(const std::string& key) {
    Tree& tree = _trees[key];
    tree.key = key;
    return tree;
}

void Records::ForEach(const std::function<void(Player&)>& call) {
    for (auto& [id, player] : _players) call(*player);
}

void Records::Save(const Player& player) {
    auto& last = player.last;
    Write("player", player.id,
          Data::Obj("id", player.id, "device", player.device, "tree", player.treeKey, "installedAt", player.installedAt,
                    "last", Data::Arr(last.from, last.changes, last.to, last.hadTree), "events", player.events,
                    "lastEvent", player.lastEvent));
}

void Records::Save(const Tree& tree) {
    Write("tree", tree.key,
          Data::Obj("key", tree.key, "state", tree.state, "version", tree.version, "name", tree.name, "changes",
                    tree.changes, "writer", tree.writer, "before", tree.before, "inbox", tree.inbox, "lastMessage",
                    tree.lastMessage));
}

std::string Records::SharedPath(const std::string& subject) const { return _folder + "/shared-" + subject + ".json"; }

Dictionary Records::Shared(const std::string& subject) {
    Dictionary& known = _shared[subject];
    if (known) return known;
    known = Dictionary::New();
    std::ifstream stream(SharedPath(subject), std::ios::binary);
    if (!stream) return known;
    try {
        known = JSON::Parse<Dictionary>(stream);
    } catch (const gs::Error& error) {
        std::cerr << SharedPath(subject) << " can't be read: " << error.Message() << "\n";
    }
    return known;
}

void Records::SaveShared(const std::string& subject) { Replace(SharedPath(subject), Shared(subject)); }

// Keys come from outside, so they don't become names of files as they are.
void Records::Write(const char* kind, const std::string& key, const Dictionary& record) {
    Replace(_folder + "/" + kind + "-" + HexOf(DigestOf(key)).substr(0, 32) + ".json", record);
}

void Records::Replace(const std::string& path, const Dictionary& record) {
    std::ofstream(path + ".new", std::ios::binary) << JSON::Stringify(record);
    std::filesystem::rename(path + ".new", path);
}

void Records::Read() {
    for (auto& file : std::filesystem::directory_iterator(_folder)) {
        std::string name = file.path().filename().string();
        bool isTree = name.starts_with("tree-") && name.ends_with(".json");
        bool isPlayer = name.starts_with("player-") && name.ends_with(".json");
        if (!isTree && !isPlayer) continue;
        try {
            std::ifstream stream(file.path(), std::ios::binary);
            auto record = JSON::Parse<Dictionary>(stream);
            if (isTree) {
                Tree& tree = TreeOf(Data::Get<std::string>(record, "key"));
                tree.state = Data::Opt<Dictionary>(record, "state");
                tree.version = Data::Get<std::string>(record, "version");
                tree.name = Data::Opt<std::string>(record, "name");
                tree.changes = Data::Get<std::int64_t>(record, "changes");
                tree.writer = Data::Get<std::string>(record, "writer");
                tree.before = Data::Opt<Dictionary>(record, "before");
                tree.inbox = Data::Opt<gs::data::List>(record, "inbox", gs::data::List::New());
                tree.lastMessage = Data::Opt<int>(record, "lastMessage");
                continue;
            }
            auto player = std::make_unique<Player>(*this);
            player->id = Data::Get<std::string>(record, "id");
            player->device = Data::Get<std::string>(record, "device");
            player->treeKey = Data::Get<std::string>(record, "tree");
            player->installedAt = Data::Get<std::int64_t>(record, "installedAt");
            player->last = {Data::Get<std::string>(record, "last[0]"), Data::Get<std::string>(record, "last[1]"),
                            Data::Get<std::string>(record, "last[2]"), Data::Get<bool>(record, "last[3]")};
            player->events = Data::Get<gs::data::List>(record, "events");
            player->lastEvent = Data::Get<int>(record, "lastEvent");
            std::string id = player->id;
            _players[id] = std::move(player);
        } catch (const gs::Error& error) {
            std::cerr << file.path() << " can't be read: " << error.Message() << "\n";
        }
    }
}
}
