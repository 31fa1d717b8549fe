/*
 * Holds all players, trees and shared subjects in memory and keeps them as JSON in a database. The
 * constructor reads everything back, after taking over older files if the database is new. From
 * then on saving only puts a record's text into _saved, and Commit writes what has gathered there
 * in one go. The Player's methods mostly pass on to the Records that it belongs to.
 */
#include "backend/player.h"
#include "backend/digest.h"
#include "gs/data/data.h"
#include "gs/data/json.h"
#include <filesystem>
#include <fstream>
#include <iostream>
#include <iterator>

namespace backend {

using gs::data::Data;
using gs::data::Dictionary;
using gs::data::JSON;

namespace {

// How the names of the records begin. The files of earlier versions bear the same ones.
constexpr std::string_view PlayerRow = "player-", TreeRow = "tree-", SharedRow = "shared-";

// The database needs the folder.
std::string Made(std::string folder) {
    std::filesystem::create_directories(folder);
    return folder;
}
}

// Only the first change makes up a name. Later versions keep it, which HasHad relies on. Neither
// before nor the database is touched: the caller sees to both.
void Tree::Change(Dictionary newState, const std::string& device) {
    if (name.empty()) name = RandomKey();
    state = std::move(newState);
    // The count alone would come again after older files were put back.
    version = std::to_string(++changes) + "." + RandomKey().substr(0, 8) + "@" + name;
    writer = device;
}

// Compares the ending alone, so "3.1a2b3c4d@k" belongs to the tree named "k" even if newer
// versions followed. Without a name, any text ending in "@" would match, hence the first check.
bool Tree::HasHad(const std::string& someVersion) const { return !name.empty() && someVersion.ends_with("@" + name); }

std::int64_t Player::Now() const { return _records.Now(); }
Tree& Player::CurrentTree() const { return _records.TreeOf(treeKey); }
Tree& Player::TreeOf(const std::string& key) const { return _records.TreeOf(key); }

void Player::Notify(const std::string& type, const Dictionary& data, bool isLater) {
    // A device that knows another folder drops all events up to the last number it has heard.
    lastEvent = std::max(lastEvent + 1, int(Now() / 1000));
    auto event = Data::Obj("s", lastEvent, "t", type, "d", data);
    if (isLater) event.Set("isLater", true);
    events.Add(event);
    Save();
}

Configuration& Player::Settings() const { return _records.Settings(); }

Dictionary Player::Shared(const std::string& subject) const { return _records.Shared(subject); }
void Player::SaveShared(const std::string& subject) const { _records.SaveShared(subject); }

void Player::Save() const { _records.Save(*this); }
void Player::Save(const Tree& tree) const { _records.Save(tree); }

// Members are set up in the order of their declaration, so the folder exists before _file needs
// it, and _now is set before Now() is asked for the settings.
Records::Records(std::string folder, std::function<std::int64_t()> now)
    : _folder(Made(std::move(folder))), _now(std::move(now)), _file(_folder + "/records.db"), _settings(_folder, Now()),
      _events(_folder), _segments(_folder) {
    Read();
}
Records::~Records() = default;

Player& Records::SignIn(const std::string& device) {
    // The id follows from the device alone: "c" and the first 16 hex digits of its digest.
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

// Makes an empty tree for an unknown key, without saving it. References stay valid while others
// are added, since a std::map doesn't move its elements.
Tree& Records::TreeOf(const std::string& key) {
    Tree& tree = _trees[key];
    tree.key = key;
    return tree;
}

void Records::ForEach(const std::function<void(Player&)>& call) {
    for (auto& [id, player] : _players) call(*player);
}

// The session, game, seenAt and isAskedForAll aren't kept, so after a restart a player begins
// without a session. The order in "last" must match the indices in Read.
void Records::Save(const Player& player) {
    auto& last = player.last;
    Write(PlayerRow, player.id,
          Data::Obj("id", player.id, "device", player.device, "tree", player.treeKey, "installedAt", player.installedAt,
                    "last", Data::Arr(last.from, last.changes, last.to, last.hadTree), "events", player.events,
                    "lastEvent", player.lastEvent));
}

void Records::Save(const Tree& tree) {
    Write(TreeRow, tree.key,
          Data::Obj("key", tree.key, "state", tree.state, "version", tree.version, "name", tree.name, "changes",
                    tree.changes, "writer", tree.writer, "before", tree.before, "inbox", tree.inbox));
}

// A new subject begins empty and stays in _shared, so that what callers set in it is what
// SaveShared writes.
Dictionary Records::Shared(const std::string& subject) {
    Dictionary& known = _shared[subject];
    if (!known) known = Dictionary::New();
    return known;
}

// The subject stands in the name as it is, since Read takes it from there: "shared-market" gives
// "market".
void Records::SaveShared(const std::string& subject) {
    _saved[std::string(SharedRow) + subject] = JSON::Stringify(Shared(subject));
}

// The name holds only a digest, from which Read can't get the key back, so the record has to
// contain it. A second save before the commit replaces the first, and changes made after a save
// need another.
void Records::Write(std::string_view kind, const std::string& key, const Dictionary& record) {
    _saved[std::string(kind) + HexOf(DigestOf(key)).substr(0, 32)] = JSON::Stringify(record);
}

void Records::Commit() {
    if (_saved.empty()) return;
    // Clearing comes afterwards: if this throws, everything still waits in _saved.
    _file.Write(_saved);
    _saved.clear();
}

std::map<std::string, std::string> Records::OldFiles() const {
    std::map<std::string, std::string> texts;
    for (auto& file : std::filesystem::directory_iterator(_folder)) {
        // "tree-ab.json" gives "tree-ab", which becomes the name of the row.
        std::string name = file.path().stem().string();
        bool isRecord = name.starts_with(TreeRow) || name.starts_with(PlayerRow) || name.starts_with(SharedRow);
        if (!isRecord || file.path().extension() != ".json") continue;
        std::ifstream stream(file.path(), std::ios::binary);
        // Nothing is taken over then, and the next start tries it again.
        if (!stream) throw std::runtime_error(file.path().string() + " can't be read");
        texts[name] = {std::istreambuf_iterator<char>(stream), {}};
    }
    return texts;
}

void Records::Read() {
    if (_file.IsNew()) _file.Write(OldFiles());
    for (auto& [name, text] : _file.Read()) {
        // A row that fails with a gs::Error is reported and left out, and the others are still
        // read.
        try {
            Read(name, JSON::Parse<Dictionary>(text));
        } catch (const gs::Error& error) {
            std::cerr << name << " can't be read: " << error.Message() << "\n";
        }
    }
}

void Records::Read(const std::string& name, const Dictionary& record) {
    if (name.starts_with(SharedRow)) {
        _shared[name.substr(SharedRow.size())] = record;
    } else if (name.starts_with(TreeRow)) {
        Tree& tree = TreeOf(Data::Get<std::string>(record, "key"));
        tree.state = Data::Opt<Dictionary>(record, "state");
        tree.version = Data::Get<std::string>(record, "version");
        tree.name = Data::Opt<std::string>(record, "name");
        tree.changes = Data::Get<std::int64_t>(record, "changes");
        tree.writer = Data::Get<std::string>(record, "writer");
        tree.before = Data::Opt<Dictionary>(record, "before");
        tree.inbox = Data::Opt<gs::data::List>(record, "inbox", gs::data::List::New());
    } else {
        // The player goes into _players only when complete, so an error halfway leaves none half
        // filled.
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
    }
}
}
