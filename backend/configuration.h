#pragma once
#include "gs/data/value.h"
#include <string>

namespace backend {

// The remote configuration. It stands in the file configuration.json of the backend's folder:
//     {"tree": {...}, "labels": ["..."], "otherGames": {"orchard": {...}}}
// The file is read anew for each request, and each change of it is a new version. The last part holds states that all
// players are said to have in other games. What the backend itself has to say completes the tree.
class Configuration {
public:
    static constexpr const char* FileName = "/configuration.json";

    // The time is in milliseconds since 1970.
    Configuration(std::string folder, std::int64_t now);

    // From now on the tree holds this, too, where the file doesn't say otherwise.
    void Complete(const gs::data::Dictionary& more);

    // Answers what a device has to learn, by what it says of itself: "cmd" if it needs the whole tree, or the version
    // "a" that it has. Null means nothing.
    gs::data::Value Answer(const gs::data::Value& part);

    // None if players have no state in that game.
    gs::data::Dictionary StateIn(const std::string& gameId);

private:
    void Read();

    // Without room on the disk the last version goes on, and the next request tries it again.
    void Keep(const gs::data::List& versions);

    const std::string _folder;

    // What the file held last, and what completes it.
    std::string _text, _more = "{}";
    gs::data::Dictionary _otherGames;

    // The last versions, with their "version", "tree" and "labels". The newest stands at the end.
    gs::data::List _versions = gs::data::List::New();

    // New versions without others before them are counted from here. Devices may still know those of an older folder, or
    // of a file that is lost, and no new one may bear the number of one of them.
    const int _lastLost;
};
}
