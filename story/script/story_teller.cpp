/*
 * Passes the calls of IStoryTeller on to StoryScriptManager and TaskStateManager; stories played
 * this way are always told with `complete` set, down to their ActionStoryEnd.
 */
#include "app/config/world/story_teller.h"
#include "services/service_factory.h"
#include "story/story_script_manager.h"
#include "world/task_state_manager.h"

namespace {

class StoryTeller : public IStoryTeller {
    bool PlayStory(std::string_view guid, std::string_view script) override {
        return StoryScriptManager::PlayStory(guid, true, script);
    }
    void SaveSelection(std::string_view taskId) override { TaskStateManager::SaveSelection(taskId); }
};
const DefaultService<IStoryTeller, StoryTeller> usual;
}
