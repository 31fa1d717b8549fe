/*
 * Runs three steps in a chain on one state machine: wait for the game services, log the configured
 * level limit, set up the player's state. OnStart builds the chain and pushes it; a step ends by
 * calling ExitState. Beside the chain, OnUpdate looks for server updates once the services are
 * initialized.
 */
#include "app/start/headless_start.h"
#include "app/config/game_config.h"
#include "app/player/player_state.h"
#include "core/flow/fsm_manager.h"
#include "core/log/log.h"
#include "services/qubo_client.h"
#include "services/service_manager.h"

static const engine::Register<HeadlessStart> registered("HeadlessStart");

namespace {

class ActionStartClient : public FSMBase {
    void OnEnter() override {
        Log::Debug("HeadlessStart", "Starting the game services");
        ServiceManager::QuboClient().InitService();
    }
    // InitService only begins the work, so the step polls here and leaves once the services report
    // that they are initialized. There is no time limit: until then the later steps don't run.
    void OnUpdate() override {
        if (ServiceManager::QuboClient().IsGSInitialized()) ExitState();
    }
};
const engine::Register<ActionStartClient> startClient("ActionStartClient");

class ActionReadConfig : public FSMBase {
    void OnEnter() override {
        Log::Debug("HeadlessStart", "The configuration is read: levels up to {0} can be played",
                   GameConfig::MaxPlayableLevel());
        ExitState();
    }
};
const engine::Register<ActionReadConfig> readConfig("ActionReadConfig");

class ActionStartPlayer : public FSMBase {
    void OnEnter() override {
        // Init comes before the log line, which already reads FirstPlay and CurrentLevel from the
        // player's state.
        PlayerState::Init();
        Log::Debug("HeadlessStart",
                   PlayerState::FirstPlay() ? "A new player begins with level {0}"
                                            : "The player goes on with level {0}",
                   PlayerState::CurrentLevel());
        ExitState();
    }
};
const engine::Register<ActionStartPlayer> startPlayer("ActionStartPlayer");
}

void HeadlessStart::OnStart() {
    _steps = FSMManager::CreateFSM();
    if (!_steps) return Log::Error(this, "Nothing starts without an FSMManager.");
    _steps->Chain(std::make_shared<ActionStartClient>());
    _steps->Chain(std::make_shared<ActionReadConfig>());
    _steps->Chain(std::make_shared<ActionStartPlayer>());
    // The steps are queued in the order in which they shall run, and the chain is pushed only when
    // it is complete.
    _steps->PushChain();
}

void HeadlessStart::OnUpdate() {
    // This goes on for as long as the component is updated, also after the last step has ended.
    if (ServiceManager::QuboClient().IsGSInitialized()) PlayerState::CheckServerUpdate();
}
