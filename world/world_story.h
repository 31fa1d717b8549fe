#pragma once
#include "app/config/world/story_graph.h"
#include "world/world_base.h"

// Tells the story while the player is in the world. Whenever the world is idle it looks for what comes next: the end of
// the chapter, its next story, or one that follows a won level or a started task.
class WorldStory : public WorldBase {
public:
    void Init(WorldManager& manager) override;
    void Shutdown();

    // Loads the graphs for the player's chapter.
    void SetGraph();

    // Null before that, and for a chapter without a story.
    StoryGraph* GetGraph() const { return _storyGraph.get(); }
    StoryGraph* GetGlobalGraph() const { return _globalStoryGraph.get(); }

    // Something has happened that a story may follow.
    void PushIdleEvent(NodeEventType event);

    // A story begins, or ends with an empty text.
    void SetStoryInProgress(std::string_view storyGuid);

    // Without a GUID, whether any story is told.
    bool IsStoryInProgress(std::string_view storyGuid = {}) const;

    void IncrementNumSkips() { _numSkips++; }

    // Shows the land of the first two chapters, whoever the player is. Nobody needs it now: WorldManager::ClearFog knows
    // how far the player has come, and stories say clear_fog.
    void ClearFog();

private:
    void OnStoryCompleted(const std::string&) { PushIdleEvent(NodeEventType::EVENT_RESUME); }
    void OnLevelComplete();
    void OnTaskPlayed();
    void OnWorldIdle();

    // These answer whether something is told now.
    bool PlayIdleEvent(NodeEventType event);
    bool ContinueEvent(NodeEventType event);

    // Takes what was pushed. False when it wasn't.
    bool Take(NodeEventType event);

    void trackProdecuralEnd() const;

    std::string _storyInProgress;
    std::shared_ptr<StoryGraph> _globalStoryGraph, _storyGraph;
    int _numSkips = 0;
    int _idleEventFlags = 0;
};
