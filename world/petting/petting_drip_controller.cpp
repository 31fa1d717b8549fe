/*
 * Decides whether a touch brings a present: the tutorial must be complete, the cooldown over, the
 * draw won and the claim accepted, in this order. The tutorial sets overrideChance, which skips
 * the first and the third of these but not the cooldown.
 */
#include "world/petting/petting_drip_controller.h"
#include "core/log/log.h"
#include "engine/physics/colliders.h"
#include "world/petting/ftue_petting_drips.h"
#include "world/petting/petting_drips_extensions.h"
#include "world/petting/petting_drips_system.h"

static const Register<PettingDripController> registered("PettingDripController");

bool PettingDripController::TryReward(std::function<void()> callback) {
    std::string kind(engine::NameOf(type));
    if (!overrideChance && !FTUEPettingDrips::CheckTutorialCompleted(*this)) {
        Log::Info(this, "Petting drips tutorial for {0} isn't completed", kind);
        return false;
    }
    if (!CheckCooldown()) {
        Log::Info(this, "Petting drips for {0} are on cooldown", kind);
        return false;
    }
    if (!overrideChance && !PettingDripsSystem::CheckPercentage(type)) return false;
    if (!PettingDripsSystem::ClaimRewards(*this, std::move(callback))) return false;
    // Used up only by a claim that succeeded, so a try that fails keeps it for the next touch.
    overrideChance = false;
    return true;
}

bool PettingDripController::CheckCooldown() {
    PettingDripsExtensions::GetPettingCooldown(*this, type);
    return PettingDripsSystem::CheckCooldown(cooldownStart, type);
}

Vector3 PettingDripController::Center() const {
    if (type == PettingDripType::Characters) return Object().Position();
    // A place without a sphere falls back to its own position.
    auto around = Object().Find<engine::SphereCollider>();
    return Object().Position() + (around ? around->Offset : Vector3());
}
