/*
 * Opens a crate on a tap, pays its coins and shows them flying to the counter. Payment is settled
 * at the tap, while the show runs on for seconds and pays nothing itself. If there is a lion, a
 * chain of actions moves the camera there and back and then clears the crate away. The derived
 * kinds supply the number of coins and what the lion does afterwards; the number also sets how
 * long the camera stays.
 */
#include "world/places/world_crate.h"
#include "app/game/game_manager.h"
#include "app/game/world_touch.h"
#include "app/player/player_change.h"
#include "app/store/player_rewards.h"
#include "app/store/redeemable_item.h"
#include "effects/effect_controller.h"
#include "engine/animation/animator.h"
#include "services/input_controller.h"
#include "services/service_manager.h"
#include "ui/camera_manager.h"
#include "ui/resources_hud.h"
#include "ui/steps/common_steps.h"
#include "world/map_effect.h"
#include "world/objects/persisted_object.h"
#include "world/places/world_reward_spawn.h"
#include "world/steps/view_steps.h"
#include "world/world_animal_animations.h"
#include "world/world_manager.h"

static const Register<LootCrate> lootCrate("LootCrate");
static const Register<GenericCrate> genericCrate("GenericCrate");

// Seconds from the tap: the lid is off, the coins leave, and the first has flown.
static constexpr float Opened = 5, Flying = 7, Landed = 7.75f;

void LootCrate::Release(WorldAnimalAnimations& lion) const { lion.GoToAndStay(false); }
void GenericCrate::Release(WorldAnimalAnimations& lion) const { lion.ResumeWander(); }

void WorldCrate::Describe(Fields& fields) { fields("OnTouchUp", &WorldCrate::OnTouchUp); }

// The land can also be dragged while a lesson or Looks is open. The camera is theirs then.
void WorldCrate::OnTouchUp() {
    auto& touch = ServiceManager::WorldTouch();
    if (touch.IsInteractive() && touch.IsWorldIdle() && InputController::Now->IsTap()) open();
}

void WorldCrate::open() {
    // Paying removes the record, so an opening that comes later finds none and just clears the
    // crate without paying again.
    auto kept = Object().FindAbove<PersistedObject>();
    // Another of the player's devices has opened it.
    if (kept && !PlayerState::GetWorldObject(kept->Id)) return finishCrate();
    auto world = GameManager->CurrentWorld;
    _animal = world ? world->Animals.GetWorldAnimal("Lion") : nullptr;
    if (_animal) moveCamera();
    pay();
    giveRewards();
}

// Its record goes with the payment: whenever the game ends, the coins come once.
void WorldCrate::pay() {
    auto kept = Object().FindAbove<PersistedObject>();
    if (!kept) return;
    // The counter tells of them once they have landed.
    ResourcesHUD::PauseCoinUpdate();
    // Declared before both calls and alive until the function returns, so the removal and the
    // bonus fall within the same change. Keep both inside its scope.
    PlayerChange opening;
    PlayerState::RemoveWorldObjectById(kept->Id);
    PlayerState::AddGameBonus(RedeemableItem::Create("Coins", Coins()), "LootCrate", false);
}

void WorldCrate::giveRewards() {
    constexpr auto CHEST_ANIM = "CS_Open_01";
    auto chest = Object().FindBelow<engine::Animator>();
    // Without an animator there is no show, but the payment has already been made by then.
    if (!chest) return;
    chest->Play(CHEST_ANIM);
    After(Opened, [this] { CreateMapEffect(EffectId::LootCrateOpenEffect, Object().Position()); });
    // The pile appears at 5 seconds and the first coin leaves at 7, with 7.75 - 7 = 0.75 seconds
    // for its flight. These steps aren't tied to the crate and go on if it is gone.
    WorldRewardSpawn::SpawnReward("Coins", Coins(), Object().Position() + Vector3(0, 1.25f, 0), Opened, Flying,
                                  Landed - Flying, WorldRewardSpawn::CollectionType::Stream, 1);
    // The counter moves again when the first coin lands, not the last, so it can run while the
    // others arrive.
    After(Landed, [] { ResourcesHUD::ResumeCoinUpdate(); });
}

void WorldCrate::moveCamera() {
    constexpr float start = 1, approach = 5, beside = 8;
    // The camera stays until the last coin is counted.
    float counted = Flying + WorldRewardSpawn::SecondsOfStream(Coins());
    // A lion 6 units away is looked at; one 20 units away is not, and the camera keeps to the
    // crate.
    Vector3 crate = Object().Position(), lion = _animal->Object().Position();
    // It may be anywhere in the world.
    Vector3 seen = Distance(crate, lion) < beside ? lion : crate;
    // Remembered now, since the chain moves the camera long before it has to bring it back.
    Vector3 before = CameraManager->GetCameraPosition(), close = crate + Vector3(-8, 10, 15),
            back = crate + Vector3(-13, 13, 20);
    auto& machine = GameManager->ActionFSM;
    machine->Chain(std::make_shared<ActionCameraLock>(true));
    machine->Chain(std::make_shared<ActionSetHUDState>(HUDState::NONE));
    machine->Chain(std::make_shared<ActionShowResourcesHUD>(false));
    machine->Chain(std::make_shared<ActionCameraMoveIn>(close, engine::LookRotation(seen - close), 0.f));
    machine->Chain(std::make_shared<ActionDelay>(start));
    machine->Chain(std::make_shared<ActionCameraMoveIn>(back, engine::LookRotation(seen - back), approach));
    machine->Chain(std::make_shared<ActionShowResourcesHUD>(true));
    machine->Chain(std::make_shared<ActionSetHUDState>(HUDState::TOP));
    // The earlier delay and move are taken off, so the whole wait follows the coins. For 6 coins
    // the stream lasts 5 * 0.2 + 0.6 = 1.6 seconds, counted is 8.6 and this waits 3.25. For 25 the
    // stream is capped at 15 coins, counted is 10.6 and this waits 5.25.
    machine->Chain(std::make_shared<ActionDelay>(counted - start - approach + 0.65f));
    machine->Chain(std::make_shared<ActionCameraMoveIn>(before, CameraManager->GetCameraRotation(before.y), 0.f));
    // onTrack is read while the chain is being built, before the camera moves. It is put back even
    // if the crate has gone in the meantime.
    machine->Chain(
        std::make_shared<ActionFunction>([crate = Ref<WorldCrate>(this), onTrack = CameraManager->OnTrack()] {
            CameraManager->SetOnTrack(onTrack);
            if (crate) crate->finishCrate();
        }));
    // Unlocked only after the camera is back in its old place and the crate is finished.
    machine->Chain(std::make_shared<ActionCameraLock>(false));
    machine->Chain(std::make_shared<ActionSetHUDState>(HUDState::ALL));
    machine->PushChain();
}

void WorldCrate::finishCrate() {
    // Empty when the crate is cleared without having been opened here. The lion is then left
    // alone.
    if (_animal) Release(*_animal);
    if (auto kept = Object().FindAbove<PersistedObject>())
        kept->DestroyFromWorld();
    else
        engine::Destroy(&Object());
}

// The counter may still be paused by the payment when the crate goes, and would otherwise wait for
// a timed step.
void WorldCrate::OnDestroyed() { ResourcesHUD::ResumeCoinUpdate(); }
