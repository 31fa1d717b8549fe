/*
 * Collects requests for vibration and plays at most one for each trigger. Requests only raise a
 * shared level; the trigger takes that level, resets it and plays the matching style through the
 * manager of the platform. Whether anything is felt depends on a setting in the player's state,
 * which is read anew for each vibration.
 */
#include "services/haptic_feedback.h"
#include "app/player/player_state.h"
#include "core/log/log.h"
#include "engine/platform/device.h"
#include "engine/platform/services.h"

static const engine::Register<HapticFeedback> registeredHapticFeedback("HapticFeedback");
static const engine::Register<HapticFeedbackScript> registeredScript("HapticFeedbackScript");

// Holds 1 or 0.
static constexpr auto enabledKey = "haptic.flag";

bool HapticFeedback::Available() {
    return engine::Device->Platform == engine::Platform::Android ||
           engine::Device->Platform == engine::Platform::IPhone;
}

// Only writes to the log. Nothing depends on it, since the manager is made on first use.
void HapticFeedback::Init() {
    if (!Available()) Log::Info(typeid(HapticFeedback), "Haptic not supported");
}

// Null on platforms without vibration. The pointer stays owned by the shared holder, so callers
// must not delete it.
HapticFeedbackManager* HapticFeedback::Manager() {
    if (!*_manager && engine::Device->Platform == engine::Platform::Android)
        *_manager = std::make_unique<HapticFeedbackAndroidManager>();
    if (!*_manager && engine::Device->Platform == engine::Platform::IPhone)
        *_manager = std::make_unique<HapticFeedbackIosManager>();
    return _manager->get();
}
bool HapticFeedbackAndroidManager::GenerateHapticFeedback(engine::HapticStyle style) {
    // The answer tells whether vibration is switched on, not whether the device has really played
    // it.
    if (mEnabled) engine::Services->Haptics->Play(style);
    return mEnabled;
}

// The highest level since the last trigger wins, so a weaker request after a stronger one changes
// nothing.
void HapticFeedback::RequestHapticFeedback(HapticFeedbackLevel level) {
    *_requestedLevel = std::max(*_requestedLevel, level);
}
void HapticFeedback::TriggerHapticFeedback() {
    // The level is reset even if nothing can be played, so an old request can't surface at a later
    // trigger.
    auto style = HapticFeedbackHelper::GetStyle(std::exchange(*_requestedLevel, HapticFeedbackLevel::None));
    auto* manager = style ? Manager() : nullptr;
    if (!manager) return;
    // The player's state may have come from elsewhere meanwhile.
    manager->Enable(Enabled());
    manager->GenerateHapticFeedback(*style);
}

// A player who has never chosen counts as 1, which is on.
bool HapticFeedback::Enabled() { return Available() && PlayerState::GetInt(enabledKey, 1) == 1; }
void HapticFeedback::SetEnabled(bool enabled) {
    // Elsewhere the stored choice is left untouched.
    if (Available()) PlayerState::SetValue(enabledKey, int(enabled));
}

void HapticFeedbackScript::Describe(engine::Fields& fields) {
    fields("GenerateHeavyFeedback", &HapticFeedbackScript::GenerateHeavyFeedback);
    fields("GenerateMediumFeedback", &HapticFeedbackScript::GenerateMediumFeedback);
    fields("GenerateLightFeedback", &HapticFeedbackScript::GenerateLightFeedback);
}
