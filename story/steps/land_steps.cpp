/*
 * These steps change the land while a story runs: fog, weather effects and the Tree of Life. Each
 * acts on an object of the world if it is there, and ends within OnEnter, so the story goes on
 * while an effect is still running.
 */
#include "story/steps/land_steps.h"
#include "app/player/player_world.h"
#include "effects/particle_manager.h"
#include "ui/steps/story_command.h"
#include "world/tree_of_life.h"
#include "world/world_manager.h"

static const Register<ActionClearFog> clearFog("ActionClearFog");
static const Register<ActionStoryWeatherEffect> storyWeatherEffect("ActionStoryWeatherEffect");
static const Register<ActionUpdateTreeOfLife> updateTreeOfLife("ActionUpdateTreeOfLife");

static const StoryCommand clear("clear_fog", "Clear fog", {"Chapter,Int"},
                                [](const StoryLine& line) { Tell<ActionClearFog>(line.Int(1)); });
static const StoryCommand weather("weather", "", {}, [](const StoryLine& line) {
    Tell<ActionStoryWeatherEffect>(line.Text(1), line.Text(2), line.Text(3), line.Float(4));
});
static const StoryCommand updateTree("update_tree", "", {},
                                     [](const StoryLine& line) { Tell<ActionUpdateTreeOfLife>(line.Int(1)); });

void ActionClearFog::OnEnter() {
    if (auto world = GameManager->CurrentWorld) {
        // The state is revealed first, so that the meshes are updated from the new one.
        world->State.RevealChapter(_chapter, false, 0.5f);
        world->Render.UpdateMeshes(0, false, false);
    }
    ExitState();
}

void ActionStoryWeatherEffect::OnEnter() {
    if (auto effects = ParticleManager::instance()) {
        // Any other word for the action does nothing. The duration counts only for "destroy".
        if (_action == "create") effects->InstantiateWorldEffect(_type, _tile);
        if (_action == "destroy") effects->ClearWorldEffect(_type, _tile, _duration);
    }
    ExitState();
}

void ActionUpdateTreeOfLife::OnEnter() {
    if (auto tree = engine::FindComponent<TreeOfLife>()) {
        // The progress has to be set first, since UpdateTree is given no value of its own.
        tree->UpdateProgress(_progress);
        tree->UpdateTree();
    } else {
        // It will look so as soon as the camera comes near.
        PlayerState::SetWorldObjectProgress(TreeOfLife::Id, _progress);
    }
    ExitState();
}
