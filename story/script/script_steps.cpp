/*
 * Steps that frame a story and let one story start another. ActionStoryBegin and ActionStoryEnd
 * set and clear the story in progress and the skip flags on GameManager. The end also invokes
 * GlobalEvent->StoryEnded, which ActionPlayStory listens for to know when the story it started is
 * over. The steps that go by name find their story in WorldConfig.
 */
#include "story/script/script_steps.h"
#include "app/config/world/world_config.h"
#include "app/player/player_state.h"
#include "core/events/global_event.h"
#include "story/dialogue/zk_dialog_box.h"
#include "story/play_story.h"
#include "story/skip_cutscene_button.h"
#include "story/story_script_manager.h"
#include "ui/camera_manager.h"
#include "ui/steps/common_steps.h"
#include "world/story_util.h"
#include "world/world_manager.h"

static const engine::Register<ActionStoryBegin> storyBegin("ActionStoryBegin");
static const engine::Register<ActionStoryEnd> storyEnd("ActionStoryEnd");
static const engine::Register<ActionSetSkippable> setSkippable("ActionSetSkippable");
static const engine::Register<ActionSetStoryValue> setStoryValue("ActionSetStoryValue");
static const engine::Register<ActionPlayStory> playStory("ActionPlayStory");
static const engine::Register<ActionPlayNodeByName> playNodeByName("ActionPlayNodeByName");
static const engine::Register<ActionPlayStoryByName> playStoryByName("ActionPlayStoryByName");

void ActionStoryBegin::OnEnter() {
    if (auto world = GameManager->CurrentWorld) world->Story.SetStoryInProgress(_storyGUID);
    GameManager->CutsceneCanSkip = true;
    // Cleared so that a skip in an earlier story doesn't carry over into this one.
    GameManager->CutsceneDidSkip = false;
    // The GUID may belong to no node or to one of another kind. The cast then gives null, and the
    // skip menu is left alone.
    auto* node = dynamic_cast<StoryNode*>(StoryUtil::GetNodeByGUID(_storyGUID));
    auto* entry = node ? node->GetStoryEntry() : nullptr;
    if (entry && entry->Chapter >= 1) SkipCutsceneButton::CheckSkipMenu();
    ExitState();
}

void ActionStoryEnd::OnEnter() {
    // A skip ends with its story, and so do a talk and a close view that the script has forgotten to end.
    GameManager->CutsceneCanSkip = false;
    GameManager->CutsceneDidSkip = false;
    if (auto box = ZkDialogBox::Find()) box->Close();
    CameraManager->SetOnTrack(true);
    // A story that ends without being complete skips this part but still goes through the rest.
    // The completion is stored before the event, so listeners already find the story complete.
    if (_complete) {
        StoryUtil::SetComplete(_nodeGuid);
        GlobalEvent->StoryCompleted.Invoke(_nodeGuid);
    }
    if (auto world = GameManager->CurrentWorld) world->Story.SetStoryInProgress("");
    // Invoked for every ending, complete or not, since a waiting ActionPlayStory would otherwise
    // never leave. The story in progress is cleared before it, so a listener can begin another
    // one.
    GlobalEvent->StoryEnded.Invoke(_nodeGuid);
    ExitState();
}

void ActionSetSkippable::OnEnter() {
    GameManager->CutsceneCanSkip = _canSkip;
    // Forbidding the skip also stops one that is running: true and false gives false. Allowing it
    // leaves the flag as it was.
    GameManager->CutsceneDidSkip &= _canSkip;
    SkipCutsceneButton::CheckSkipMenu();
    ExitState();
}

void ActionSetStoryValue::OnEnter() {
    StoryUtil::SetStoryValue(_key);
    // A flag may bear a name under which the player has more, such as "inventory".
    auto known = PlayerState::GetValue(_key);
    // Only an empty slot or an existing flag is overwritten. A number or an object under the same
    // name stays, and the key then lives as a story value alone.
    if (known.IsNull() || known.Is<bool>()) PlayerState::SetValue(_key, true);
    ExitState();
}

void ActionPlayStory::OnEnter() {
    if (!GameManager->CurrentWorld) return ExitState();
    // Registered before the story is played, so that an end which comes during PlayStory isn't
    // missed.
    GlobalEvent->StoryEnded.Register(this, &ActionPlayStory::OnStoryEnded);
    // A story that didn't start will never report its end, so the step has to leave by itself.
    if (!StoryScriptManager::PlayStory(_storyGuid, false, _storyCmds)) ExitState();
}
void ActionPlayStory::OnStoryEnded(const std::string& guid) {
    // The event is shared by all stories, so the ends of others are passed over.
    if (guid == _storyGuid) ExitState();
}
// Done on exit so that the event doesn't call a step that has finished.
void ActionPlayStory::OnExit() { GlobalEvent->StoryEnded.UnRegister(this, &ActionPlayStory::OnStoryEnded); }

static const StoryEntry* FindStory(std::string_view name) {
    auto config = WorldConfig::instance();
    return config ? config->GetStoryByName(name) : nullptr;
}
// An unknown name gives an empty string instead of a null access.
static std::string CommandsOf(const StoryEntry* story) { return story ? story->GetStoryCommands() : ""; }

ActionPlayNodeByName::ActionPlayNodeByName(std::string_view storyName)
    : ActionPlayStory(CommandsOf(FindStory(storyName))) {}

// The story is played from the constructor, so it happens as soon as the step is built, not when
// its turn in the chain comes. An unknown name plays nothing.
ActionPlayStoryByName::ActionPlayStoryByName(std::string_view storyName) {
    if (auto* story = FindStory(storyName)) StoryScriptManager::PlayStory(story->GUID, true, story->GetStoryCommands());
}

void ChainStoryByName(std::string_view name) { Chain<ActionPlayStoryByName>(name); }
