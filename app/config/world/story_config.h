#pragma once
#include "core/records/config.h"
#include <memory>
#include <string>
#include <vector>

// One of the stories that the player goes through, as a script.
struct StoryEntry {
    std::string Name;
    int Chapter = 0;

    // Either as a file of its own, or right here.
    std::shared_ptr<engine::Text> Script;
    std::string StoryCommands;
    const std::string& GetStoryCommands() const { return Script ? Script->Content : StoryCommands; }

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
