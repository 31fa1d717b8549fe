#pragma once
#include "board/model/haptic_feedback_helper.h"
#include "engine/base/global.h"

// The taps of the device, which a player can switch off. Of all that is asked for in a frame, the strongest is played.
class HapticFeedback {
public:
    // Whether this kind of device can vibrate.
    static bool Available();

    // The start-up calls it. Devices that can't vibrate say so in the log.
    static void Init();

    static void RequestHapticFeedback(HapticFeedbackLevel level);

    // Plays what was asked for. The input controller calls it once a frame.
    static void TriggerHapticFeedback();

    // Kept with the player's state. Both do nothing on devices that can't vibrate.
    static bool Enabled();
    static void SetEnabled(bool enabled);

private:
    static inline constinit engine::Global<HapticFeedbackLevel> _requestedLevel;
};
