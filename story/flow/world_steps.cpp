/*
 * Story steps that change the world and its surroundings: music, time scale, tiles, zones, models,
 * the crane and a flight of leaves. Most do their work in OnEnter and leave in the same call,
 * testing first for a world, tile or object. The reload is the exception, as it takes down the
 * status banner in OnEnter and waits in OnUpdate until the old buttons are gone. The tile steps
 * share GameManager->CurrentWorld, and two of them find their target through TileOrNext.
 */
#include "story/flow/world_steps.h"
#include "app/config/config_sections.h"
#include "app/config/game_config.h"
#include "app/game/game_manager.h"
#include "app/player/player_manager.h"
#include "app/player/player_state.h"
#include "app/player/player_world.h"
#include "core/constants/menus.h"
#include "core/constants/state_keys.h"
#include "core/log/log.h"
#include "core/util/objects.h"
#include "effects/booster_icon_effect.h"
#include "effects/particle_manager.h"
#include "engine/base/clock.h"
#include "engine/base/text.h"
#include "engine/render/camera.h"
#include "engine/render/material.h"
#include "engine/render/particles.h"
#include "services/sound_manager.h"
#include "ui/camera_manager.h"
#include "ui/menu_manager.h"
#include "ui/resources_hud.h"
#include "ui/world_buttons.h"
#include "world/aardvark_crane.h"
#include "world/world_manager.h"
#include "world/world_object_visual.h"

static const engine::Register<ActionPlayMusic> playMusic("ActionPlayMusic");
static const engine::Register<ActionSetTimeScale> setTimeScale("ActionSetTimeScale");
static const engine::Register<ActionLockPlayButton> lockPlayButton("ActionLockPlayButton");
static const engine::Register<ActionReloadGame> reloadGame("ActionReloadGame");
static const engine::Register<ActionVerifyTileOrder> verifyTileOrder("ActionVerifyTileOrder");
static const engine::Register<ActionRevealTile> revealTile("ActionRevealTile");
static const engine::Register<ActionHighlightZone> highlightZone("ActionHighlightZone");
static const engine::Register<ActionZoneLock> zoneLock("ActionZoneLock");
static const engine::Register<ActionSelectZone> selectZone("ActionSelectZone");
static const engine::Register<ActionUpdateWorldObjectModel> updateWorldObjectModel("ActionUpdateWorldObjectModel");
static const engine::Register<ActionWorldLeafFly> worldLeafFly("ActionWorldLeafFly");
static const engine::Register<ActionUpdateCrane> updateCrane("ActionUpdateCrane");

void ActionPlayMusic::OnEnter() {
    constexpr float fade = 1;
    // The name is compared without regard to case, so "World" also means the world's own music and
    // isn't looked up as a piece.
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
    // A reload without a world still refreshes the player, the camera bounds, the saturation and
    // the banner.
    if (auto world = GameManager->CurrentWorld) {
        world->Reset(true);
        // The new tiles lie under fog, all of them.
        world->ClearFog();
    }
    PlayerManager::RefreshLocalPlayer();
    CameraManager->UpdateCameraBounds(-1);
    engine::GlobalValues->SetFloat("_WorldSaturation", PlayerState::GetWorldSaturation());
    // There is no ExitState here: the step has to live on into OnUpdate, which builds the banner
    // again.
    MenuManager->PopNow(GameConst::Menu_StatusBanner);
}
void ActionReloadGame::OnUpdate() {
    // WorldButtons is the sign that the old banner still exists. Pushing the new one earlier would
    // let the two overlap, so each update returns until the instance is gone.
    if (WorldButtons::instance()) return;
    auto menu = MenuManager->PushMenu(GameConst::Menu_StatusBanner, true);
    // The step ends even if the menu couldn't be opened or holds no WorldButtons; only the opening
    // animation is left out then.
    if (auto hud = menu ? menu->Find<WorldButtons>() : nullptr) hud->AnimateOnStart();
    ExitState();
}

// ---------------------------------------------------------------------- Tiles

void ActionVerifyTileOrder::OnEnter() {
    auto world = GameManager->CurrentWorld;
    if (!world) return ExitState();
    auto& state = world->State;
    // Kept to tell at the end whether the index has moved at all.
    int before = state.GetUnlockIndex();
    // Steps back while the tile before the index is still under fog. The tile is fetched anew
    // after each change, since it depends on the index: if the two tiles before index 7 are
    // unrevealed and the one before those is open, the index ends at 5. A null tile marks the end
    // of the order and stops the loop.
    for (auto tile = state.GetPrevTile(); tile && !tile->IsRevealed(); tile = state.GetPrevTile()) {
        Log::Warning(this, "Current tile index is over incremented.");
        state.IncrementUnlockIndex(-1);
    }
    // The opposite case: tiles ahead that are already open are passed over, so that the next one
    // to unlock is one under fog, or none at all.
    for (auto tile = state.GetNextTile(); tile && tile->IsRevealed(); tile = state.GetNextTile()) {
        Log::Warning(this, "Current tileindex is already revealed");
        state.IncrementUnlockIndex(1);
    }
    // A reload is costly to the player's view, so it is requested only when the index really
    // differs. With a correct order this step changes nothing.
    if (state.GetUnlockIndex() != before) GameManager->RequestReload();
    ExitState();
}

void ActionRevealTile::OnEnter() {
    auto world = GameManager->CurrentWorld;
    if (auto tile = world ? world->GetTileByNameOrID(_tileName) : nullptr) {
        // The state changes first, then it is saved, and the meshes are rebuilt last so that they
        // are drawn from the new state. An unknown tile skips all of it, the save included.
        world->State.RevealTile(tile->index, true);
        world->State.LiftFog(0);
        world->State.Save();
        world->Render.UpdateMeshes(0, false, false);
    }
    ExitState();
}

// Gives the named tile, or the next one to unlock if the name matches nothing. The result is null
// without a world, and may be null when no tile comes next, so callers test it.
static TilePtr TileOrNext(const std::string& nameOrID) {
    auto world = GameManager->CurrentWorld;
    if (!world) return nullptr;
    auto tile = world->GetTileByNameOrID(nameOrID);
    return tile ? tile : world->State.GetNextTile();
}

void ActionHighlightZone::OnEnter() {
    if (auto tile = TileOrNext(_zoneID))
        if (auto arrow = MenuManager->PushMenu(GameConst::Menu_NodeTutorialArrow, true))
            arrow->SetPosition(tile->position());
    ExitState();
}

ActionZoneLock::ActionZoneLock(std::string zoneName, bool doLock) : _zoneName(std::move(zoneName)), _doLock(doLock) {
    auto world = GameManager->CurrentWorld;
    // The check runs when the step is built, not when its turn comes, so a wrong name shows up in
    // the log early. It only logs: OnEnter still works with the name as given.
    if (!world || world->State.GetZoneIndex(_zoneName) == -1)
        Log::Error("ActionZoneLock", "Zone not found for ActionZoneLock (" + _zoneName + ")");
}
void ActionZoneLock::OnEnter() {
    if (auto world = GameManager->CurrentWorld) {
        // Removing the name first serves both cases. Unlocking is then done, and locking adds the
        // name back just once, so after two locks in a row a single unlock is enough.
        std::erase(world->UI.ZoneLock, _zoneName);
        if (_doLock) world->UI.ZoneLock.push_back(_zoneName);
    }
    ExitState();
}

void ActionSelectZone::OnEnter() {
    // CurrentWorld needs no test of its own here, because TileOrNext returns a tile only when
    // there is a world.
    if (auto tile = TileOrNext(_zoneID)) GameManager->CurrentWorld->UI.SelectTile(tile->index);
    ExitState();
}

// ---------------------------------------------------------------------- Things

void ActionUpdateWorldObjectModel::OnEnter() {
    auto object = _objectName.empty() ? nullptr : engine::FindObject(_objectName);
    if (auto visual = object ? object->Find<WorldObjectVisual>() : nullptr) {
        // This asks whether an index was given, not whether it is zero: look 0 is a valid choice
        // and goes on to the branches below.
        if (!_index)
            visual->UpdateModelWithProgress();
        else if (_showEffect)
            visual->PlayStateSwitch(*_index);
        else
            visual->UpdateModel(*_index);
    }
    ExitState();
}

void ActionUpdateCrane::OnEnter() {
    // With a crane in the scene the component takes the progress itself. Without one the progress
    // is written to the player's state under the crane's id, so it isn't lost.
    if (auto crane = engine::FindComponent<AardvarkCrane>())
        crane->UpdateProgress(_progress, _animate);
    else
        PlayerState::SetWorldObjectProgress(AardvarkCrane::Id, _progress);
    ExitState();
}

// They come one after the other, and the last one arrives in time.
static void SetFlight(const engine::Ref<engine::Emitter>& leaves, int count, float duration) {
    float rate = GameConfig::instance().UI->WorldLeafFlySpawnRate;
    // The last leaf starts rate * (count - 1) after the first, and each lives only for what is
    // left of the duration. With 5 leaves, a rate of 0.1 and a duration of 2, the life is 1.6: the
    // last one starts at 0.4 and arrives at 2.
    leaves->StartLife = duration - rate * float(count - 1);
    // The timing of the leaves is set on a single burst. With none or several, only the lifetime
    // above is changed and the template's bursts stay as they are.
    if (leaves->Bursts.size() != 1)
        return Log::Warning("ActionWorldLeafFly", "Leaf fly particle system should just have one burst {0}",
                            int(leaves->Bursts.size()));
    leaves->Bursts[0].cycles = count;
    leaves->Bursts[0].interval = rate;
}

void ActionWorldLeafFly::OnEnter() {
    auto hud = WorldButtons::instance();
    auto bar = hud ? hud->ResourcesHUD : nullptr;
    auto worldCamera = CameraManager->GetCamera(), uiCamera = CameraManager->GetUICamera();
    if (!_costMarker || !bar || !worldCamera || !uiCamera) return ExitState();
    // The marker is seen by the world camera but the leaves fly in the UI, so its position goes
    // through the viewport, which both cameras share, to become a point in the UI camera's space.
    auto end = uiCamera->ViewportToWorld(worldCamera->WorldToViewport(_costMarker->Position()));
    if (auto effect = ParticleManager::Play(EffectId::WorldLeafFlyEffect, bar->GetLeafIconPosition())) {
        auto leaves = effect->Object().FindBelow<engine::Emitter>();
        if (leaves) SetFlight(leaves, _count, _duration);
        CGUtil::SetLayerAll(&effect->Object(), "UI");
        if (auto way = leaves ? leaves->Object().Find<ParticleGravitateToPoint2D>() : nullptr) way->DestPoint = end;
        // Started only after the lifetime, bursts, layer and destination have been set.
        effect->PlayEffect();
    }
    ExitState();
}
