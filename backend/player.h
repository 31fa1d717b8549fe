#pragma once
#include "backend/configuration.h"
#include "backend/database.h"
#include "backend/events.h"
#include "backend/segments.h"
#include <cstdint>
#include <functional>
#include <map>
#include <memory>
#include <string>
#include <string_view>

namespace backend {

class Records;

// A player's state, as the last upload left it.
struct Tree {
    // The social id, or the client id of a player without one.
    std::string key;

    // None before the first upload.
    gs::data::Dictionary state;

    // The name of this state, which no other one has, of whatever tree: "7.", something random, "@" and the name of the tree.
    std::string version;

    // Made up with the first state. It tells nothing of the player.
    std::string name;

    // How many uploads have changed it.
    std::int64_t changes = 0;

    // Who wrote last: the client id of a device, or the name of a page.
    std::string writer;

    // What was there before the last change: the state "d", and the version "v" that the writer knew. Some uploads take the
    // place of the last one when its answer was lost. Stores also note of which version "d" is, under "of".
    gs::data::Dictionary before;

    // What others have sent to the player.
    gs::data::List inbox = gs::data::List::New();

    // Takes over a new state and gives it a version.
    void Change(gs::data::Dictionary newState, const std::string& device);

    // Whether this was ever a version of this tree.
    bool HasHad(const std::string& someVersion) const;
};

// One device that has signed in.
class Player {
public:
    explicit Player(Records& records) : _records(records) {}

    // The client id.
    std::string id;

    std::string device;

    // The name of the game that it plays.
    std::string game;

    // Which tree the device works on.
    std::string treeKey;

    // Milliseconds since 1970.
    std::int64_t installedAt = 0;

    // When it was last heard of in this run, by the clock of the records.
    std::int64_t seenAt = 0;

    // The secret of the session, which every request brings along as a cookie. Friends learn the client id, so the id
    // alone is nothing. Empty without a session.
    std::string session;

    // The last upload that counted: against which version and with which changes, and what became of it.
    struct Upload {
        std::string from, changes, to;

        // The answer brought the whole tree.
        bool hadTree = false;
    };
    Upload last;

    // The last answer has asked for the whole tree.
    bool isAskedForAll = false;

    // The events that the device hasn't acknowledged, and the number of the last one.
    gs::data::List events = gs::data::List::New();
    int lastEvent = 0;

    // The server's time, in milliseconds since 1970.
    std::int64_t Now() const;

    Tree& CurrentTree() const;
    Tree& TreeOf(const std::string& key) const;

    // What the request at hand brings along for all services, by their keys.
    gs::data::Dictionary said;

    // Sends the player an event along with the next answer, or not before the one after that.
    void Notify(const std::string& type, const gs::data::Dictionary& data, bool isLater = false);

    // The configuration that all players share.
    Configuration& Settings() const;

    // What is known of one subject, such as "gifts", whoever it is about. Whoever changes it has it saved.
    gs::data::Dictionary Shared(const std::string& subject) const;
    void SaveShared(const std::string& subject) const;

    Records& All() const { return _records; }

    // Keeps the player and the tree for the next run of the backend.
    void Save() const;
    void Save(const Tree& tree) const;

private:
    Records& _records;
};

// All players and trees, and what is known of each subject. They stay in memory, and what was saved goes into a database
// in the same folder.
class Records {
public:
    // The clock tells milliseconds since 1970.
    Records(std::string folder, std::function<std::int64_t()> now);
    ~Records();

    // The same device is always the same player.
    Player& SignIn(const std::string& device);

    // Null for an unknown client id.
    Player* Find(const std::string& id);

    Tree& TreeOf(const std::string& key);
    std::int64_t Now() const { return _now(); }
    const std::string& Folder() const { return _folder; }
    Configuration& Settings() { return _settings; }

    Segments& Groups() { return _segments; }

    // See events.h.
    gs::data::Dictionary Offered(const char* part) { return _events.Part(part); }

    // See Player::Shared.
    gs::data::Dictionary Shared(const std::string& subject);
    void SaveShared(const std::string& subject);

    // Gone together with the records. Whoever waits for something of them asks it first.
    const std::shared_ptr<const bool> Life = std::make_shared<const bool>(true);

    // Shows a line on the backend's terminal.
    std::function<void(const std::string& line)> Print = [](const std::string&) {};

    void ForEach(const std::function<void(Player&)>& call);
    void Save(const Player& player);
    void Save(const Tree& tree);

    // Writes all that was saved since the last call, or nothing: then it is a std::runtime_error, and the next call tries
    // it again. Nobody may be told of what isn't written.
    void Commit();
    bool IsCommitted() const { return _saved.empty(); }

    Database& File() { return _file; }

private:
    // Earlier versions had a file for each record. A new database takes them over.
    std::map<std::string, std::string> OldFiles() const;
    void Read();
    void Read(const std::string& name, const gs::data::Dictionary& record);
    void Write(std::string_view kind, const std::string& key, const gs::data::Dictionary& record);
    const std::string _folder;
    const std::function<std::int64_t()> _now;
    std::map<std::string, std::unique_ptr<Player>> _players;
    std::map<std::string, Tree> _trees;
    std::map<std::string, gs::data::Dictionary> _shared;
    Database _file;

    // By name, what waits for the next commit.
    std::map<std::string, std::string> _saved;
    Configuration _settings;
    Events _events;
    Segments _segments;
};
}
