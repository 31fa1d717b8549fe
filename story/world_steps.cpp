/*
 * Small steps for music, time, tiles and zones, registered by name. Each does its work in OnEnter
 * and ends there with ExitState, except ActionReloadGame, which resets the world in OnEnter and
 * stays until OnUpdate has pushed a new status banner. Those that need a world take
 * GameManager->CurrentWorld and go on without it where there is none, so that the flow isn't held
 * up.
 */
#include "story/world_steps.h"
#include "app/game/game_manager.h"
#include "app/player/player_manager.h"
#include "app/player/player_state.h"
#include "app/player/player_world.h"
#include "core/constants/menus.h"
#include "core/constants/state_keys.h"
#include "core/log/log.h"
#include "engine/base/clock.h"
#include "engine/base/text.h"
#include "engine/render/material.h"
#include "services/sound_manager.h"
#include "ui/menu_manager.h"
#include "ui/status_menu.h"
#include "world/camera_manager.h"
#include "world/world_manager.h"

static const engine::Register<ActionPlayMusic> playMusic("ActionPlayMusic");
static const engine::Register<ActionSetTimeScale> setTimeScale("ActionSetTimeScale");
static const engine::Register<ActionLockPlayButton> lockPlayButton("ActionLockPlayButton");
static const engine::Register<ActionReloadGame> reloadGame("ActionReloadGame");
static const engine::Register<ActionVerifyTileOrder> verifyTileOrder("ActionVerifyTileOrder");
static const engine::Register<ActionRevealTile> revealTile("ActionRevealTile");
static const engine::Register<ActionHighlightZone> highlightZone("ActionHighlightZone");
static const engine::Register<ActionZoneLock> zoneLock("ActionZoneLock");

void ActionPlayMusic::OnEnter() {
    constexpr float fade = 1;
    if (engine::EqualsIgnoringCase(_musicName, "world"))
        SoundManager::PlayWorldMusic();
    else
        SoundManager::PlayMusic(_musicName, fade, true, false);
    ExitState();
}

void ActionSetTimeScale::OnEnter() {
    engine::Time->SetTimeScale(_scale);
    ExitState();
}

void ActionLockPlayButton::OnEnter() {
    PlayerState::SetValue(GameConst::PLAY_BUTTON_LOCKED, _isLocked);
    ExitState();
}

// ---------------------------------------------------------------------- All of it

void ActionReloadGame::OnEnter() {
    if (auto world = GameManager->CurrentWorld) {
        world->Reset(true);
        // The new tiles lie under fog, all of them.
        world->ClearFog();
    }
    PlayerManager::RefreshLocalPlayer();
    CameraManager->UpdateCameraBounds(-1);
    engine::GlobalValues->SetFloat("_WorldSaturation", PlayerState::GetWorldSaturation());
    MenuManager->PopNow(GameConst::Menu_StatusBanner);
}
void ActionReloadGame::OnUpdate() {
    // The banner popped in OnEnter has to be gone before a new one is pushed, so the step waits
    // while StatusMenu still has an instance. If PushMenu gives no menu, the animation is skipped
    // and the step ends all the same.
    if (StatusMenu::instance()) return;
    auto menu = MenuManager->PushMenu(GameConst::Menu_StatusBanner, true);
    if (auto hud = menu ? menu->Find<StatusMenu>() : nullptr) hud->AnimateOnStart();
    ExitState();
}

// ---------------------------------------------------------------------- Tiles

void ActionVerifyTileOrder::OnEnter() {
    auto world = GameManager->CurrentWorld;
    if (!world) return ExitState();
    auto& state = world->State;
    int before = state.GetUnlockIndex();
    // The tile is asked for anew in each round, as the answer follows the index. If the two tiles
    // before index 5 aren't revealed, two rounds take it to 3, and since 3 differs from 5 a reload
    // is requested below.
    for (auto tile = state.GetPrevTile(); tile && !tile->IsRevealed(); tile = state.GetPrevTile()) {
        Log::Warning(this, "Current tile index is over incremented.");
        state.IncrementUnlockIndex(-1);
    }
    for (auto tile = state.GetNextTile(); tile && tile->IsRevealed(); tile = state.GetNextTile()) {
        Log::Warning(this, "Current tileindex is already revealed");
        state.IncrementUnlockIndex(1);
    }
    if (state.GetUnlockIndex() != before) GameManager->RequestReload();
    ExitState();
}

void ActionRevealTile::OnEnter() {
    auto world = GameManager->CurrentWorld;
    if (auto tile = world ? world->GetTileByNameOrID(_tileName) : nullptr) {
        world->State.RevealTile(tile->index, true);
        world->State.Save();
        world->Render.UpdateMeshes(0, false, false);
    }
    ExitState();
}

void ActionHighlightZone::OnEnter() {
    auto world = GameManager->CurrentWorld;
    auto tile = world ? world->GetTileByNameOrID(_zoneID) : nullptr;
    // A name that matches no tile falls back to the next tile, so the arrow still has somewhere to
    // point.
    if (world && !tile) tile = world->State.GetNextTile();
    if (tile)
        if (auto arrow = MenuManager->PushMenu(GameConst::Menu_NodeTutorialArrow, true))
            arrow->SetPosition(tile->position());
    ExitState();
}

ActionZoneLock::ActionZoneLock(std::string zoneName, bool doLock) : _zoneName(std::move(zoneName)), _doLock(doLock) {
    // This runs when the step is made, so a wrong name is in the log before the step's turn comes.
    // It is just logged, and OnEnter works with the name all the same.
    auto world = GameManager->CurrentWorld;
    if (!world || world->State.GetZoneIndex(_zoneName) == -1)
        Log::Error("ActionZoneLock", "Zone not found for ActionZoneLock (" + _zoneName + ")");
}
void ActionZoneLock::OnEnter() {
    if (auto world = GameManager->CurrentWorld) {
        // Taking the name out first keeps it in the list at most once, however often the zone is
        // locked, and is all that unlocking needs.
        std::erase(world->UI.ZoneLock, _zoneName);
        if (_doLock) world->UI.ZoneLock.push_back(_zoneName);
    }
    ExitState();
}
