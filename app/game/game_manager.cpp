/*
 * Starts and ends the game's run, and keeps its state, its machines and the entry of the chosen
 * world. Init creates the machines and leaves LIMBO; Shutdown tears things down and goes back to
 * it, after which SetState does nothing until the next Init. The setters for the state and the
 * bars tell GlobalEvent of a change, and stay silent when the value is the same. Pushing or
 * clearing actions does nothing while ActionFSM is null.
 */
#include "app/game/game_manager.h"
#include "app/config/game_config.h"
#include "app/config/local_config.h"
#include "app/config/world/world_config.h"
#include "app/game/current_level.h"
#include "app/game/level_flow.h"
#include "app/game/start_flow.h"
#include "app/player/device/device_state.h"
#include "app/player/player_manager.h"
#include "app/player/player_state.h"
#include "core/constants/object_names.h"
#include "core/constants/state_keys.h"
#include "core/events/global_event.h"
#include "core/flow/fsm_manager.h"
#include "core/util/objects.h"
#include "services/crm.h"
#include "services/service_manager.h"

GameFlow::GameFlow() : _worldEntry(std::make_shared<WorldConfigEntry>()) {}

void GameFlow::Init() {
    // A repeated call ends here, and so does a first one after TestBoardEffect, which sets the
    // same flag.
    if (std::exchange(_initialized, true)) return;
    ServiceManager::StartFlow().OnInit();
    CurrentLevel = nullptr;
    // Written directly, because SetState refuses to leave LIMBO. So no GameStateChanged is raised
    // here.
    _state = GameState::TITLE;
    GameRoot = CGUtil::FindOrCreateObject(GameConst::UO_GAMEROOT);
    for (auto* machine : {&WorldFSM, &ActionFSM, &StoryFSM, &SoakFSM, &FullSoakFSM, &AnimalInteractFSM})
        *machine = FSMManager::CreateFSM();
}

void GameFlow::Shutdown() {
    if (!_initialized) return;
    ServiceManager::LevelFlow().ShutdownBoard(false);
    _initialized = false;
    ServiceManager::StartFlow().OnShutdown();
    for (auto* machine : {&ActionFSM, &WorldFSM, &StoryFSM, &AnimalInteractFSM, &FullSoakFSM})
        if (*machine) (*machine)->Shutdown();
    CutsceneCanSkip = false;
    CutsceneDidSkip = false;
    PlayerManager::Shutdown();
    if (GameRoot) {
        // With another name, the old root can't be taken for the new one when Init looks it up by
        // name.
        GameRoot->SetName("GameRoot_del");
        engine::Destroy(GameRoot);
        GameRoot = nullptr;
    }
    // Raises GameStateChanged a last time, unless the state is LIMBO already, as it is after
    // TestBoardEffect alone.
    SetState(GameState::LIMBO);
    _gameStarted = false;
}

void GameFlow::RequestReload() {
    if (_gameStarted && !LocalConfig::instance()->IgnoreConfigReloads) _requestReload = true;
}

void GameFlow::SetState(GameState state) {
    if (_state == GameState::LIMBO || _state == state) return;
    _state = state;
    GlobalEvent->GameStateChanged.Invoke();
}

void GameFlow::SetHUDState(::HUDState state) {
    if (_hudState == state) return;
    _hudState = state;
    GlobalEvent->HUDStateChanged.Invoke();
    if (_hudState == ::HUDState::NONE) ServiceManager::CRM().HideBadge();
}

void GameFlow::PushState(FSM::State state, bool popAll) {
    if (!ActionFSM) return;
    if (popAll) ActionFSM->PopAll();
    ActionFSM->PushState(std::move(state));
}
void GameFlow::ClearActions() {
    if (ActionFSM) ActionFSM->PopAll();
}
void GameFlow::ClearOtherActions() {
    if (ActionFSM) ActionFSM->PopOthers();
}

static bool HasState(const std::shared_ptr<FSM>& machine) { return machine && !machine->IsEmpty(); }
bool GameFlow::HasAction() const { return HasState(ActionFSM) || HasState(StoryFSM); }
std::string GameFlow::TopActionName() const { return HasState(ActionFSM) ? ActionFSM->GetState()->Name() : "Null"; }
std::string GameFlow::GetWorldStateName() const { return HasState(WorldFSM) ? WorldFSM->GetState()->Name() : ""; }

bool GameFlow::FastGameplay() {
    // The device is asked once, and the answer is kept. SetFastGameplay changes both, so a value
    // written to DeviceState by another way goes unnoticed after the first call.
    if (!_fastGameplayCached) _fastGameplayCached = DeviceState::GetValue<bool>(GameConst::PLAYER_FAST_GAMEPLAY);
    return *_fastGameplayCached;
}
void GameFlow::SetFastGameplay(bool fast) {
    _fastGameplayCached = fast;
    DeviceState::SetValue(GameConst::PLAYER_FAST_GAMEPLAY, fast);
}

int GameFlow::GetCurrentLevelNumber() const { return CurrentLevel ? CurrentLevel->Num : 0; }

bool GameFlow::CanJoinClan() const {
    return PlayerState::MaxLevelCompleted() >= GameConfig::instance().LevelToJoinClans;
}

void GameFlow::SetWorldEntry(const WorldConfigEntry& entry) {
    // The new copy replaces the old entry, so take WorldEntry() again after this call instead of
    // keeping its reference.
    _worldEntry = std::make_shared<const WorldConfigEntry>(entry);
}
// With 10 chapters, 12 becomes 10 and 0 becomes 1. The lower bound is applied last, so even a
// MaxChapter of 0 gives 1.
int GameFlow::ClampChapter(int chapter) { return std::max(1, std::min(chapter, GameConfig::MaxChapter())); }
