#pragma once
#include "app/config/story_config.h"
#include "engine/base/math.h"

// The heights of the land, row by row.
struct HeightMap {
    std::vector<float> map;

    // Samples on each side.
    int gridSize = 0;

    engine::Vector2 scale;
    float offset = 0;
    void Describe(engine::Fields& fields);
};

// The shape of a world, as its tools make it. Lengths are in units, angles in degrees.
class WorldData : public engine::Record {
public:
    int Version = 101;
    float Size = 500;

    // Rings of hexagonal tiles around the middle.
    int RingCount = 0;
    float TileSize = 27;

    engine::Vector3 CameraStartPosition, CameraStartRotation;

    // How far the camera leans while it zooms.
    float ZoomTiltAmount = 30;

    float MinHeight = 0, MaxHeight = 0;
    HeightMap Heights;

    // The order in which tiles are revealed.
    std::vector<int> UnlockOrder;

    void Describe(engine::Fields& fields) override;
};

struct WorldConfigEntry {
    std::string Name;

    // Such as "Scenes/Diorama.scene".
    std::string ScenePath;

    std::shared_ptr<WorldData> DataRef;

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
