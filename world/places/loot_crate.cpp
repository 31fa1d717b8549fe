/*
 * Opens a crate on a tap. The chest's animation starts at once, and timed steps bring the effect,
 * the coins and the counter. If the world has a lion, a chain of actions also takes the camera
 * there and back, and its last part sends the lion off and removes the crate. The timed steps and
 * the chain run side by side, tied only by the shared times, so changing one means checking the
 * other.
 */
#include "world/places/loot_crate.h"
#include "app/game/game_manager.h"
#include "effects/effect_controller.h"
#include "effects/point_attractor.h"
#include "engine/animation/animator.h"
#include "services/input_controller.h"
#include "ui/camera_manager.h"
#include "ui/resources_hud.h"
#include "ui/steps/common_steps.h"
#include "world/map_effect.h"
#include "world/objects/persisted_object.h"
#include "world/steps/view_steps.h"
#include "world/world_animal_animations.h"
#include "world/world_manager.h"

static const Register<LootCrate> registered("LootCrate");

static constexpr auto CHEST_ANIM = "CS_Open_01";

// Seconds from the tap: the lid is off, the coins leave, and they are counted.
static constexpr float Opened = 5, Flying = 7, Landed = 7.75f;

void LootCrate::Describe(Fields& fields) { fields("OnTouchUp", &LootCrate::OnTouchUp); }

void LootCrate::OnTouchUp() {
    // The tap check keeps the end of a drag over the crate from opening it.
    if (GameManager->IsInteractive() && InputController::Now->IsTap()) open();
}

void LootCrate::open() {
    if (auto chest = Object().FindBelow<engine::Animator>()) {
        chest->Play(CHEST_ANIM);
        // All three waits count from the tap, not from one another: the effect comes at 5 seconds,
        // the coins at 7 and the counter at 7.75.
        After(Opened, [this] { CreateMapEffect(EffectId::LootCrateOpenEffect, Object().Position()); });
        After(Flying, [this] { ShowCoins(); });
        After(Landed, [] { ResourcesHUD::ResumeCoinUpdate(); });
    }
    auto world = GameManager->CurrentWorld;
    _lion = world ? world->Animals.GetWorldAnimal("Lion") : nullptr;
    if (_lion) MoveCamera(Landed);
}

void LootCrate::ShowCoins() {
    auto coins = CreateMapEffect(EffectId::LootCrateCoinStreamEffect, Object().Position() + Vector3(0, 1.25f, 0));
    if (!coins) return;
    // The destination is set before the effect plays, so that the first coins already know where
    // to fly.
    if (auto pull = coins->Object().FindBelow<ParticleGravitateToPoint3D>())
        pull->setDestination(ResourcesHUD::GetHUDScreenPos(ResourceType::Coins));
    coins->PlayEffect();
}

void LootCrate::MoveCamera(float seconds) {
    constexpr float approach = 5, beside = 8;
    // A lion 6 units from the crate is looked at. One 20 units away is left out and the camera
    // looks at the crate.
    Vector3 crate = Object().Position(), lion = _lion->Object().Position();
    // It may be anywhere in the world.
    Vector3 seen = Distance(crate, lion) < beside ? lion : crate;
    // Taken now, because by the time the chain returns the camera it has long been moved.
    Vector3 before = CameraManager->GetCameraPosition(), close = crate + Vector3(-8, 10, 15),
            back = crate + Vector3(-13, 13, 20);
    auto& machine = GameManager->ActionFSM;
    machine->Chain(std::make_shared<ActionCameraLock>(true));
    machine->Chain(std::make_shared<ActionSetHUDState>(HUDState::NONE));
    machine->Chain(std::make_shared<ActionShowResourcesHUD>(false));
    // Zero seconds makes this a cut to the near view. The slow move is the one to the view further
    // back.
    machine->Chain(std::make_shared<ActionCameraMoveIn>(close, engine::LookRotation(seen - close), 0.f));
    machine->Chain(std::make_shared<ActionDelay>(1.f));
    machine->Chain(std::make_shared<ActionCameraMoveIn>(back, engine::LookRotation(seen - back), approach));
    machine->Chain(std::make_shared<ActionShowResourcesHUD>(true));
    machine->Chain(std::make_shared<ActionSetHUDState>(HUDState::TOP));
    // With 7.75 seconds given, this waits 7.75 - 5 + 0.5 = 3.25. Added to the 1 second of delay
    // and the 5 of the move, the camera returns 9.25 seconds after the chain begins, when the
    // coins have landed.
    machine->Chain(std::make_shared<ActionDelay>(seconds - approach + 0.5f));
    machine->Chain(std::make_shared<ActionCameraMoveIn>(before, CameraManager->GetCameraRotation(before.y), 0.f));
    // The chain may outlive the crate, so it holds a reference that is checked before use.
    machine->Chain(std::make_shared<ActionFunction>([crate = Ref<LootCrate>(this)] {
        if (crate) crate->finishCrate();
    }));
    machine->Chain(std::make_shared<ActionCameraLock>(false));
    machine->Chain(std::make_shared<ActionSetHUDState>(HUDState::ALL));
    machine->PushChain();
}

void LootCrate::finishCrate() {
    if (_lion) _lion->GoToAndStay(false);
    // A crate that belongs to a persisted object goes together with it. Otherwise its own object
    // is destroyed.
    if (auto kept = Object().FindAbove<PersistedObject>())
        kept->DestroyFromWorld();
    else
        engine::Destroy(&Object());
}

void LootCrate::OnDestroyed() {
    engine::CancelTweens(&Object());
    // The crate can go before its 7.75 seconds are over, so the counter is also resumed here and
    // doesn't depend on the timed step.
    ResourcesHUD::ResumeCoinUpdate();
}
