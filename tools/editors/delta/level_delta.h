#pragma once
#include <string>
#include <vector>

// A file that was chosen, with the name of its level: "mt_6" from "/levels/mt_6.json".
struct FileLoadInfo {
    std::string Path, FileName, Text;
};

// What has changed between two states of levels and settings, as one text that a server can send to games that ship the
// old state. See services/client/level_deltas.cpp for what they make of it.
//     auto delta = LevelDelta::Make(old, today);
class LevelDelta {
public:
    // Files belong together when they have the same name. What only one side has is left out.
    static LevelDelta Make(const std::vector<FileLoadInfo>& original, const std::vector<FileLoadInfo>& changed);

    // A list of changes to the configuration. Those of a level are the value of "deltaConfigs." and its name.
    std::string Json;

    // The levels that are in it.
    struct Level {
        FileLoadInfo Original;

        // As a text.
        std::string Delta;
    };
    std::vector<Level> Levels;

    // What became of each level that isn't as it was.
    std::vector<std::string> Log;

    // Whether a level is missing because something went wrong with it.
    bool HasFailures() const;
};
