#pragma once
#include "app/config/world/story_config.h"
#include <memory>

class StoryGraph;
class WorldData;

struct WorldConfigEntry {
    std::string Name;

    // Such as "Scenes/Diorama.scene".
    std::string ScenePath;

    // The layout.
    std::shared_ptr<WorldData> DataRef;

    // The first holds the stories that follow events, each other one those of the chapter with its index.
    std::vector<std::shared_ptr<StoryGraph>> StoryGraphs;

    // One for each chapter.
    std::vector<std::shared_ptr<StoryConfig>> StoryConfigs;

    // The name of the scene, and of the bundle that holds it.
    std::string ShortScenePath() const;

    void Describe(engine::Fields& fields);
};

// The worlds around the board: content/WorldConfig.record.
class WorldConfig : public CorvaneConfig {
public:
    static engine::Ref<WorldConfig> instance();
    void Describe(engine::Fields& fields) override;

    // An empty entry for an unknown index. A name that no world has means the first.
    static WorldConfigEntry GetWorldEntry(int index);
    static WorldConfigEntry GetWorldEntry(std::string_view worldName);

    // A story of the first world. Of several the last one counts. Null without any.
    const StoryEntry* GetStoryByName(std::string_view name) const;
    const StoryEntry* GetStoryByGuid(std::string_view guid) const;

    std::vector<WorldConfigEntry> WorldList;

private:
    const StoryEntry* FindStory(std::string StoryEntry::*field, std::string_view wanted) const;
};
