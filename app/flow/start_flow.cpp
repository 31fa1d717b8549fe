/*
 * Answers start-up, shutdown and the start of play, and reacts when config or player state changes
 * meanwhile. The machine, the started flag and the reload request belong to GameManager; this
 * service keeps only the mark for an outdated config. Handlers registered in OnInit have to be
 * taken off in OnShutdown.
 */
#include "app/game/start_flow.h"
#include "app/config/game_config.h"
#include "app/flow/balance_report.h"
#include "app/flow/world_entry_steps.h"
#include "app/flow/world_state.h"
#include "app/game/game_manager.h"
#include "app/player/player_settings.h"
#include "app/player/player_state.h"
#include "app/player/state_branch.h"
#include "app/start/common_startup.h"
#include "app/start/force_update.h"
#include "core/events/global_event.h"
#include "core/text/localizer.h"
#include "effects/particle_manager.h"
#include "services/partners.h"
#include "services/qubo_client.h"
#include "services/service_factory.h"
#include "story/flow/idle_steps.h"
#include "story/steps/chapter_steps.h"
#include "ui/steps/common_steps.h"
#include "ui/steps/menu_steps.h"
#include "ui/steps/transition_steps.h"

// Partners learn how far the player is.
static void ReportProgress() {
    // Below the last playable level the player's own level is sent, otherwise the last one. With a
    // last level of 80, reaching 79 sends level 79, and reaching 85 sends maxLevel 80.
    auto parameters = gs::data::Dictionary::New();
    int reached = PlayerState::MaxLevelCompleted(), last = GameConfig::MaxPlayableLevel();
    bool isAtEnd = reached >= last;
    parameters.Set(isAtEnd ? "maxLevel" : "level", isAtEnd ? last : reached);
    Partners->Telemetry->SendAnalyticTelemetry(isAtEnd ? "endOfContentReached" : "currentLevel", parameters);
}

// It waits for what else the world has to tell.
static void TellOfOtherDevice() {
    // Without a machine to show the warning, the second test is skipped and the notice isn't
    // taken.
    if (!GameManager->ActionFSM || !PlayerState::TakeLossNotice()) return;
    GameManager->ActionFSM->PushLast(std::make_shared<ActionWarningMenu>(
        Localizer::Key("two_devices_title"), Localizer::Key("two_devices_message"),
        WarningController::ButtonCategories::Okay, std::function<void()>(), std::function<void()>()));
}

namespace {

// The overrides are private, so callers work through the IStartFlow interface and not with this
// class.
class StartFlow : public IStartFlow, public engine::Owner {
    void OnInit() override;
    void OnShutdown() override;
    void StartGame() override;
    void LoadLaunchBundles() override;
    void OnConfigChanged();
    void OnPlayerStateChanged();
    // Raised by OnConfigChanged and lowered by the first StartGame, which then creates the new
    // config.
    bool _isConfigDirty = false;
};
const DefaultService<IStartFlow, StartFlow> usual;

void StartFlow::OnInit() {
    GameManager->InitColorBlind();
    PlayerState::RefreshSettings();
    ServiceManager::QuboClient().ConfigChangedEvent.Register(this, &StartFlow::OnConfigChanged);
    PlayerState::PlayerStateChanged().Register(this, &StartFlow::OnPlayerStateChanged);
    GlobalEvent->WorldGivenBack.Register(&TellNews);
    GlobalEvent->WorldGivenBack.Register(&TellOfOtherDevice);
    GlobalEvent->ChapterFinished.Register(&EndChapter);
    TrackGameBalance();
    ReportProgress();
}

// Takes off the same five handlers that OnInit registers. One left behind would still be called
// after the shutdown.
void StartFlow::OnShutdown() {
    ParticleManager::ClearWorldEffects();
    ServiceManager::QuboClient().ConfigChangedEvent.UnRegister(this, &StartFlow::OnConfigChanged);
    PlayerState::PlayerStateChanged().UnRegister(this, &StartFlow::OnPlayerStateChanged);
    GlobalEvent->WorldGivenBack.UnRegister(&TellNews);
    GlobalEvent->WorldGivenBack.UnRegister(&TellOfOtherDevice);
    GlobalEvent->ChapterFinished.UnRegister(&EndChapter);
}

void StartFlow::StartGame() {
    auto& machine = GameManager->WorldFSM;
    if (!machine) return;
    // The first start goes straight into the world state; any later one plays the way out of the
    // title.
    if (!GameManager->GameStarted()) {
        GameManager->SetGameStarted();
        // Has to come before StateWorld is made, so that the world starts with the new config. The
        // exchange keeps it from being created twice.
        if (std::exchange(_isConfigDirty, false)) GameConfig::CreateInstance();
        machine->Chain(std::make_shared<StateWorld>());
        machine->PushChain();
        return;
    }
    machine->Chain(std::make_shared<ActionTransitionIntro>(TransitionType::LEAVES));
    machine->Chain(std::make_shared<ActionExitTitle>());
    machine->Chain(std::make_shared<ActionTransitionOutro>());
    // WORLD is set only once the outro step is through, so checks that ask for this state fail
    // during the transition.
    machine->Chain(std::make_shared<ActionFunction>([] { GameManager->SetState(GameState::WORLD); }));
    // The last step may lead on to a visit, which hides the balances.
    machine->Chain(std::make_shared<ActionShowResourcesHUD>(true));
    machine->Chain(std::make_shared<ActionSetHUDState>(HUDState::ALL));
    machine->PushChain();
}

void StartFlow::LoadLaunchBundles() {
    if (auto startup = CommonStartup::instance()) startup->LoadLaunchBundles();
}

void StartFlow::OnConfigChanged() {
    // The config in use stays in place for now, so the steps below still run with it unless they
    // fetch a new one themselves.
    _isConfigDirty = true;
    CommonStartup::UpdateBundleAdditions();
    ForceUpdate::CheckForceUpdate();
    PolicyHelper::CheckPolicyAcceptance();
    GameManager->RequestReload();
}

// Before the game has started the world is preloaded anew. Colours and settings are refreshed in
// either case, without waiting for a reload.
void StartFlow::OnPlayerStateChanged() {
    GameManager->RequestReload();
    // The world behind the title has taken its looks from the old state.
    if (!GameManager->GameStarted()) ActionLoadWorld::Preload(0);
    GameManager->InitColorBlind();
    PlayerState::RefreshSettings();
}
}
