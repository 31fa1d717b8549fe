#pragma once
#include "core/records/config.h"
#include <string>
#include <vector>

// One of the stories that the player goes through, as a script.
struct StoryEntry {
    std::string Name;
    int Chapter = 0;
    std::string StoryCommands;

    // Progress is stored under it: never change one.
    std::string GUID;

    void Describe(engine::Fields& fields);
};

// The stories of one chapter.
class StoryConfig : public CorvaneConfig {
public:
    std::vector<StoryEntry> Stories;
    void Describe(engine::Fields& fields) override;
};
