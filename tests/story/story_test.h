#pragma once
#include "app/config/world/story_graph.h"
#include "app/config/world/world_config.h"
#include "app/config/world/world_data.h"
#include "app/game/game_manager.h"
#include "core/events/global_event.h"
#include "core/flow/fsm_manager.h"
#include "engine/base/json.h"
#include "story/steps/chapter_steps.h"
#include "story/story_script_manager.h"
#include "tests/support/player_test.h"
#include "world/story_util.h"
#include "world/world_manager.h"

// A player in a world with a story, without anything to be seen.
class StoryTest : public PlayerTest {
protected:
    StoryTest() {
        for (auto* machine : {&GameManager->ActionFSM, &GameManager->StoryFSM}) *machine = FSMManager::CreateFSM();
        GlobalEvent->StoryEnded.Register(&told, &Ends::Hear);
        GlobalEvent->ChapterFinished.Register(&EndChapter);
    }

    // Enters the world with these graphs: first that of events, then one for each chapter.
    void Enter(const std::vector<std::string>& graphs, std::shared_ptr<WorldData> layout = {}) {
        WorldConfigEntry entry{.Name = "Test", .DataRef = layout ? layout : std::make_shared<WorldData>()};
        entry.DataRef->Heights = {.map = {0}, .gridSize = 1};
        for (auto& graph : graphs)
            entry.StoryGraphs.push_back(StoryGraph::Read(engine::Json::Parse(graph, "graph"), "graph"));
        WorldConfig::instance()->WorldList = {entry};
        GameManager->SetWorldEntry(entry);
        GameManager->CurrentWorld = engine::SceneObject::Make("World")->Add<WorldManager>();
        GameManager->CurrentWorld->Init(entry.DataRef);
    }

    // What the game does as soon as nothing happens in the world.
    void BeIdle() { GlobalEvent->WorldIdle.Invoke(); }

    // The GUIDs of the stories that have ended since the last call.
    std::string Told() { return std::exchange(told.guids, ""); }

    // What was logged since the last call, a line each.
    std::string Logged() {
        std::string text;
        for (auto& line : log.Take()) text += line + "\n";
        return text;
    }

private:
    struct Ends : engine::Owner {
        void Hear(const std::string& guid) { guids += guid + " "; }
        std::string guids;
    };
    Ends told;
    LogLines log;
};
