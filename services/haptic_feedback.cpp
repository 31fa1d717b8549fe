#include "services/haptic_feedback.h"
#include "app/player/player_state.h"
#include "engine/platform/device.h"

// Holds 1 or 0.
static constexpr auto enabledKey = "haptic.flag";
static bool Available() {
    return engine::Device->Platform == engine::Platform::Android ||
           engine::Device->Platform == engine::Platform::IPhone;
}

bool HapticFeedback::Enabled() { return Available() && PlayerState::GetInt(enabledKey, 1) == 1; }
void HapticFeedback::SetEnabled(bool enabled) {
    if (Available()) PlayerState::SetValue(enabledKey, int(enabled));
}
