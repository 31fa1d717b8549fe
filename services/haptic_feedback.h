#pragma once
#include "board/model/haptic_feedback_helper.h"
#include "engine/base/global.h"
#include "engine/scene/component.h"

// Drives the motor of a device. This one has none.
class HapticFeedbackManager {
public:
    virtual ~HapticFeedbackManager() = default;

    // Answers whether the device has tapped.
    virtual bool GenerateHapticFeedback(engine::HapticStyle) { return false; }

    void Enable(bool enabled) { mEnabled = enabled; }
    bool IsEnabled() const { return mEnabled; }

protected:
    bool mEnabled = true;
};
class HapticFeedbackAndroidManager : public HapticFeedbackManager {
public:
    bool GenerateHapticFeedback(engine::HapticStyle style) override;
};
class HapticFeedbackIosManager : public HapticFeedbackManager {};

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
    // None on devices that can't vibrate.
    static HapticFeedbackManager* Manager();
    static inline constinit engine::Global<std::unique_ptr<HapticFeedbackManager>> _manager;
    static inline constinit engine::Global<HapticFeedbackLevel> _requestedLevel;
};

// For buttons and animations, which call these by their names.
class HapticFeedbackScript : public engine::Component {
public:
    void Describe(engine::Fields& fields) override;
    void GenerateHeavyFeedback() { HapticFeedback::RequestHapticFeedback(HapticFeedbackLevel::Heavy); }
    void GenerateMediumFeedback() { HapticFeedback::RequestHapticFeedback(HapticFeedbackLevel::Medium); }
    void GenerateLightFeedback() { HapticFeedback::RequestHapticFeedback(HapticFeedbackLevel::Light); }
};
