#include "services/haptic_feedback.h"
#include "app/player/player_state.h"
#include "core/log/log.h"
#include "engine/platform/device.h"
#include "engine/platform/services.h"

static const engine::Register<HapticFeedback> registeredHapticFeedback("HapticFeedback");

// Holds 1 or 0.
static constexpr auto enabledKey = "haptic.flag";

bool HapticFeedback::Available() {
    return engine::Device->Platform == engine::Platform::Android ||
           engine::Device->Platform == engine::Platform::IPhone;
}

void HapticFeedback::Init() {
    if (!Available()) Log::Info(typeid(HapticFeedback), "Haptic not supported");
}

void HapticFeedback::RequestHapticFeedback(HapticFeedbackLevel level) {
    *_requestedLevel = std::max(*_requestedLevel, level);
}
void HapticFeedback::TriggerHapticFeedback() {
    auto style = HapticFeedbackHelper::GetStyle(std::exchange(*_requestedLevel, HapticFeedbackLevel::None));
    if (style && Enabled()) engine::Services->Haptics->Play(*style);
}

bool HapticFeedback::Enabled() { return Available() && PlayerState::GetInt(enabledKey, 1) == 1; }
void HapticFeedback::SetEnabled(bool enabled) {
    if (Available()) PlayerState::SetValue(enabledKey, int(enabled));
}
