/*
 * Looks up the worlds of one shipped record, and the stories of its first world. The static entry
 * getters fetch the record themselves and return copies, which still share the layout, graphs and
 * story lists with it. The story getters run one common search and return pointers into those
 * lists, so a result holds only while its list stays unchanged.
 */
#include "app/config/world/world_config.h"
#include "app/config/world/story_graph.h"
#include "app/config/world/world_data.h"

static const engine::Register<StoryConfig> storyConfig("StoryConfig");
static const engine::Register<WorldConfig> registered("WorldConfig");

void StoryEntry::Describe(engine::Fields& fields) { ENGINE_FIELDS(Name, Chapter, Script, StoryCommands, GUID); }
void StoryConfig::Describe(engine::Fields& fields) { ENGINE_FIELDS(Stories); }

void WorldConfigEntry::Describe(engine::Fields& fields) {
    ENGINE_FIELDS(Name, ScenePath, DataRef, StoryGraphs, StoryConfigs);
}
void WorldConfig::Describe(engine::Fields& fields) { ENGINE_FIELDS(WorldList); }

// "Scenes/Diorama.scene" gives "Diorama". Without a slash, npos + 1 wraps to 0, so the name starts
// at the beginning.
std::string WorldConfigEntry::ShortScenePath() const {
    auto file = ScenePath.substr(ScenePath.rfind('/') + 1);
    return file.substr(0, file.rfind('.'));
}

engine::Ref<WorldConfig> WorldConfig::instance() { return Shipped<WorldConfig>("WorldConfig"); }

WorldConfigEntry WorldConfig::GetWorldEntry(int index) {
    auto config = instance();
    bool isKnown = config && index >= 0 && std::size_t(index) < config->WorldList.size();
    return isKnown ? config->WorldList[std::size_t(index)] : WorldConfigEntry();
}
WorldConfigEntry WorldConfig::GetWorldEntry(std::string_view worldName) {
    if (auto config = instance())
        for (auto& world : config->WorldList)
            if (world.Name == worldName) return world;
    // This is still an empty entry when the record is null or lists no world.
    return GetWorldEntry(0);
}

const StoryEntry* WorldConfig::FindStory(std::string StoryEntry::*field, std::string_view wanted) const {
    const StoryEntry* found = nullptr;
    if (WorldList.empty()) return found;
    for (auto& chapter : WorldList[0].StoryConfigs) {
        if (!chapter) continue;
        auto story = std::ranges::find(chapter->Stories, wanted, field);
        // The loop goes on after a match, so one in chapter 2 replaces one in chapter 0. Within a
        // chapter the first match wins.
        if (story != chapter->Stories.end()) found = &*story;
    }
    return found;
}
const StoryEntry* WorldConfig::GetStoryByName(std::string_view name) const {
    return FindStory(&StoryEntry::Name, name);
}
const StoryEntry* WorldConfig::GetStoryByGuid(std::string_view guid) const {
    return FindStory(&StoryEntry::GUID, guid);
}
