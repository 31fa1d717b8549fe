/*
 * Keeps a switch in the player's state that counts as on until it is set, and that is off and
 * can't be changed except on Android and iPhone.
 */
#include "app/haptic_feedback.h"
#include "app/player_state.h"
#include "engine/platform/device.h"

static constexpr auto enabledKey = "haptic.flag"; // 1 or 0
static bool Available() { return engine::Device->Platform == engine::Platform::Android || engine::Device->Platform == engine::Platform::IPhone; }

bool HapticFeedback::Enabled() { return Available() && PlayerState::GetInt(enabledKey, 1) == 1; }
void HapticFeedback::SetEnabled(bool enabled) {
    if (Available()) PlayerState::SetValue(enabledKey, int(enabled));
}
