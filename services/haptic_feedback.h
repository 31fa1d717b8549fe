#pragma once

// The taps of the device, which a player can switch off.
class HapticFeedback {
public:
    static bool Enabled();
    // does nothing on devices that can't
    static void SetEnabled(bool enabled);
};
