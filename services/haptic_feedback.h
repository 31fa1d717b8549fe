#pragma once

// The taps of the device, which a player can switch off.
class HapticFeedback {
public:
    static bool Enabled();

    // Does nothing on devices that can't vibrate.
    static void SetEnabled(bool enabled);
};
