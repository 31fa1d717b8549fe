#include "app/game/game_manager.h"
#include "app/game/world_touch.h"
#include "app/player/player_world.h"
#include "engine/physics/colliders.h"
#include "services/input_controller.h"
#include "services/service_manager.h"
#include "story/flow/world_steps.h"
#include "story/story_script_manager.h"
#include "world/aardvark_crane.h"

namespace {

// Hangs a crane's load onto its hook. A tap on it raises the beam, the next one lowers it.
class CraneLever : public Component {
public:
    void Describe(Fields& fields) override { fields("OnTouchUp", &CraneLever::OnTouchUp); }
    void OnStart() override { Object().Find<AardvarkCrane>()->LoadProp(); }
    void OnTouchUp() {
        if (!ServiceManager::WorldTouch().IsInteractive() || !InputController::Now->IsTap()) return;
        bool isUp = PlayerState::GetWorldObjectProgress(AardvarkCrane::Id) == 1;
        GameManager->PushState(std::make_shared<ActionUpdateCrane>(isUp ? 0 : 1, true));
    }
};
const Register<CraneLever> lever("CraneLever");

// Stands beside the start of the game in a scene of its own. It brings things into the world that no story has used yet,
// and can play what happens with them.
class WorldShow : public Component {
public:
    struct Thing {
        std::shared_ptr<engine::Template> Template;
        Vector3 Position;
        void Describe(Fields& fields) { ENGINE_FIELDS(Template, Position); }
    };
    std::vector<Thing> Things;

    // What is played then, as the commands of a story.
    std::string Story;

    void Describe(Fields& fields) override { ENGINE_FIELDS(Things, Story); }
    void OnCreated() override { Object().SetPersistent(true); }
    void OnUpdate() override {
        if (!GameManager->WorldRoot || !ServiceManager::WorldTouch().IsWorldIdle()) return;
        for (auto& thing : Things) engine::Instantiate(thing.Template, thing.Position, {}, GameManager->WorldRoot);
        if (!Story.empty()) StoryScriptManager::PlayStory("show", false, Story);
        engine::Destroy(&Object());
    }
};
const Register<WorldShow> show("WorldShow");

}
