#include "ui/steps/transition_steps.h"
#include "app/config/config_sections.h"
#include "app/config/game_config.h"
#include "app/player/player_state.h"
#include "core/constants/menus.h"
#include "core/flow/fsm_manager.h"
#include "core/util/safe_call.h"
#include "engine/scene/scenes.h"
#include "services/asset_manager.h"
#include "services/service_manager.h"
#include "ui/menu_manager.h"

static const Register<ActionTransitionIntro> transitionIntro("ActionTransitionIntro");
static const Register<ActionTransitionOutro> transitionOutro("ActionTransitionOutro");

namespace {
struct Durations {
    float intro, outro;
};
Durations DurationsOf(TransitionType type) {
    auto& ui = *GameConfig::instance().UI;
    switch (type) {
    case TransitionType::FADE:
    case TransitionType::LOGO: return {ui.TransitionIntroDuration, ui.TransitionOutroDuration};
    case TransitionType::LEAVES: return {ui.LeavesTransitionIntroDuration, ui.LeavesTransitionOutroDuration};
    case TransitionType::CLOUD: return {ui.CloudTransitionIntroDuration, ui.CloudTransitionOutroDuration};
    }
    Log::Info("TransitionManager", "Transition called with default duration of 0.5");
    return {0.5f, 0.5f};
}
}

void ActionTransitionIntro::OnEnter() {
    auto* transition = TransitionManager::GetTransitionInfo();
    // While one opens the screen, this one waits, so that the next steps are covered as well.
    if (!transition || transition->isEnding) return;
    // A cutscene may have covered the screen just so.
    if (!transition->isCovered || transition->type != _type)
        Log::Warning(this, "Warning: ActionTransitionIntro called while transition active");
    ExitState();
}

void ActionTransitionIntro::OnUpdate() {
    if (_hasBegun || TransitionManager::HasTransition()) return;
    _hasBegun = true;
    TransitionManager::Begin(_type, DurationsOf(_type).intro, CGUtil::SafeAction(this, [this] { ExitState(); }),
                             _color);
}

void ActionTransitionOutro::OnUpdate() {
    auto* transition = TransitionManager::GetTransitionInfo();
    if (!transition) return ExitState();
    if (_hasBegun || ServiceManager::AssetManager().IsBusy()) return;
    _hasBegun = true;
    float duration = DurationsOf(transition->type).outro;
    if (_waitAnim) return TransitionManager::End(CGUtil::SafeAction(this, [this] { ExitState(); }), duration);
    TransitionManager::End({}, duration);
    ExitState();
}

// The machine is a new one, since the others end with the scene. So does the start-up, which shuts GameManager down;
// the scene's launcher then makes the next one.
void ReturnToSplash() {
    auto machine = FSMManager::CreateFSM();
    if (!machine) return;
    if (GameManager->State() != GameState::TITLE)
        machine->Chain(std::make_shared<ActionTransitionIntro>(TransitionType::LEAVES));
    machine->Chain(std::make_shared<ActionFunction>([] {
        GameManager->DoomedBoard = nullptr;
        // They stay closed until the world is back, unless the player has something to see or to answer first.
        bool leadsToWorld = MenuManager->SkipTitleLaunchPrompt && !PlayerState::FirstPlay() &&
                            !GameConfig::instance().Mode->DownloadOnLaunch;
        if (auto leaves = MenuManager->GetMenu(GameConst::Menu_LeavesTransitionMenu))
            leaves->SetPersistent(leadsToWorld);
        engine::LoadScene("GameMain");
    }));
    machine->PushChain();
}
