/*
 * Collects events as bits in one set of flags and plays at most one thing for them whenever the
 * world goes idle. Init must run first, since it picks the chapter's graph and registers the
 * handlers that push events; Shutdown undoes both. A push also asks the game manager for an idle
 * event, and OnWorldIdle then works through the flags in a fixed order. A finished story pushes a
 * resume, which is how one story leads to the next.
 */
#include "world/world_story.h"
#include "app/config/game_config.h"
#include "app/config/world/world_config.h"
#include "app/game/game_manager.h"
#include "core/constants/state_keys.h"
#include "core/events/global_event.h"
#include "core/log/log.h"
#include "services/analytics.h"
#include "services/service_manager.h"
#include "world/story_util.h"
#include "world/world_manager.h"

void WorldStory::Init(WorldManager& manager) {
    WorldBase::Init(manager);
    SetGraph();
    GlobalEvent->StoryCompleted.Register(this, &WorldStory::OnStoryCompleted);
    GlobalEvent->WorldIdle.Register(this, &WorldStory::OnWorldIdle);
    GlobalEvent->LevelComplete.Register(this, &WorldStory::OnLevelComplete);
    GlobalEvent->TaskPlayed.Register(this, &WorldStory::OnTaskPlayed);
}
void WorldStory::Shutdown() {
    GlobalEvent->StoryCompleted.UnRegister(this, &WorldStory::OnStoryCompleted);
    GlobalEvent->WorldIdle.UnRegister(this, &WorldStory::OnWorldIdle);
    GlobalEvent->LevelComplete.UnRegister(this, &WorldStory::OnLevelComplete);
    GlobalEvent->TaskPlayed.UnRegister(this, &WorldStory::OnTaskPlayed);
    _storyGraph = _globalStoryGraph = nullptr;
}

void WorldStory::SetGraph() {
    auto& graphs = GameManager->WorldEntry().StoryGraphs;
    // A negative chapter turns into a huge unsigned number here, so the size check below also
    // catches it.
    auto chapter = std::size_t(StoryUtil::GetPlayerChapter());
    _storyGraph = _globalStoryGraph = nullptr;
    // Chapters may lie there before they are released.
    if (chapter >= graphs.size() || int(chapter) > GameConfig::MaxChapter()) return;
    // Entry 0 is the global graph, so the chapters' own graphs are found by their number without
    // an offset.
    _globalStoryGraph = graphs[0];
    _storyGraph = graphs[chapter];
    if (!_storyGraph) Log::Error("WorldStory", "Story graph is not set.");
    PushIdleEvent(NodeEventType::EVENT_RESUME);
}

// ---------------------------------------------------------------------- What a story may follow

void WorldStory::PushIdleEvent(NodeEventType event) {
    // Pushing the same event twice before the next idle counts once.
    _idleEventFlags |= int(event);
    GameManager->RequestIdleEvent();
}
bool WorldStory::Take(NodeEventType event) {
    bool wasPushed = _idleEventFlags & int(event);
    _idleEventFlags &= ~int(event);
    return wasPushed;
}
void WorldStory::OnLevelComplete() {
    // The story value is a second mark beside the flag. A resume reads it in PlayIdleEvent, so the
    // story after a win can be found even when the flag is not set.
    StoryUtil::SetStoryValue(GameConst::STORYVAL_HAS_EVENT_WINGAME);
    PushIdleEvent(NodeEventType::EVENT_WIN_GAME);
}
void WorldStory::OnTaskPlayed() {
    StoryUtil::SetStoryValue(GameConst::STORYVAL_HAS_EVENT_POSTTASK);
    PushIdleEvent(NodeEventType::EVENT_POST_TASK);
}
void WorldStory::OnWorldIdle() {
    // Nothing is taken without a graph, so pushed events wait until SetGraph finds one.
    if (!_storyGraph) return;
    // The order is the priority: a resume goes before a win, and a win before a task. Events after
    // the one that plays keep their flags for a later idle.
    for (auto event : {NodeEventType::EVENT_RESUME, NodeEventType::EVENT_WIN_GAME, NodeEventType::EVENT_POST_TASK})
        if (PlayIdleEvent(event)) return;
}

// ---------------------------------------------------------------------- What comes next

static StoryNode* StoryAfter(NodeEventType event) {
    auto* node = StoryUtil::GetEventNode(event);
    return node ? node->GetNextStory() : nullptr;
}

bool WorldStory::PlayIdleEvent(NodeEventType event) {
    // The flag is gone from here on, even if nothing plays. A win event after a lost game, for
    // example, is dropped and the loop tries the task event.
    if (!Take(event)) return false;
    if (event != NodeEventType::EVENT_RESUME) {
        auto* story = StoryAfter(event);
        bool wasWon = event != NodeEventType::EVENT_WIN_GAME || GameManager->PostGameInfo.wonGame;
        return story && wasWon && story->Play();
    }
    if (_storyGraph->IsChapterComplete()) {
        GlobalEvent->ChapterFinished.Invoke();
        return true;
    }
    // Read before Play, so that the answer is the one from before the story began.
    bool hasTask = StoryUtil::HasStoryValue(GameConst::STORYVAL_HAS_EVENT_POSTTASK);
    if (_storyGraph->Play()) {
        // The chapter's story goes first; this keeps the task's story due at a later idle.
        if (hasTask) PushIdleEvent(NodeEventType::EVENT_POST_TASK);
        return true;
    }
    if (StoryUtil::HasStoryValue(GameConst::STORYVAL_HAS_EVENT_WINGAME) && ContinueEvent(NodeEventType::EVENT_WIN_GAME))
        return true;
    return hasTask && ContinueEvent(NodeEventType::EVENT_POST_TASK);
}

bool WorldStory::ContinueEvent(NodeEventType event) {
    auto* story = StoryAfter(event);
    // Play stands last because it has an effect: a finished story that doesn't repeat must never
    // reach it.
    if (!story || story->IsCompleteNoRepeat() || !story->Play()) return false;
    // Cleared only once the story plays, so that a flag still set for the same event doesn't start
    // it again.
    Take(event);
    return true;
}

// ---------------------------------------------------------------------- The story that is told now

void WorldStory::SetStoryInProgress(std::string_view storyGuid) {
    // Must come before the two lines below, which overwrite the GUID and the skip count it
    // reports.
    if (storyGuid.empty()) trackProdecuralEnd();
    _storyInProgress = storyGuid;
    _numSkips = 0;
}
bool WorldStory::IsStoryInProgress(std::string_view storyGuid) const {
    return storyGuid.empty() ? !_storyInProgress.empty() : storyGuid == _storyInProgress;
}
void WorldStory::trackProdecuralEnd() const {
    // The GUID stays as the name if no story node is found for it.
    std::string name = _storyInProgress;
    if (auto* story = dynamic_cast<StoryNode*>(StoryUtil::GetNodeByGUID(name))) {
        auto* entry = story->GetStoryEntry();
        name = entry ? entry->Name : story->NodeName;
    }
    // The name of nodes that got none.
    if (name != "Story") ServiceManager::Analytics().ProceduralEnded(name, _numSkips);
}

void WorldStory::ClearFog() {
    for (int chapter : {1, 2}) Manager->State.RevealChapter(chapter, false, 0);
    Manager->Render.UpdateMeshes(0, false, false);
}
