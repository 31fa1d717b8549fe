#pragma once
#include "core/events/event.h"
#include "engine/platform/device.h"
#include "engine/platform/services.h"
#include "engine/scene/component.h"

// Facts about the device: its network, watched over the whole run, and the shape of its screen.
class DeviceManager : public engine::Component {
public:
    static engine::Ref<DeviceManager> instance();
    void OnCreated() override;
    void OnUpdate() override;

    OzmEvent<engine::Reachability> ReachabilityChangedEvent;

    // The game is played in landscape only, so the device never reports a turn.
    OzmEventStub<bool> DeviceOrientationChangedEvent, DevicePostOrientationChangedEvent;

    // The network as it was last looked at.
    engine::Reachability Reachability = engine::Reachability::None;

    bool IsConnectedToNetwork() const { return Reachability != engine::Reachability::None; }

    // Asks the device itself where there is no manager.
    static bool IsDeviceConnectedToNetwork();

    // Phones twice as long as wide, and tablets.
    static bool IsTallScreenRatio();
    static bool IsWideScreenRatio();
    static bool IsSquareScreenRatio();
    static bool CanRotateUpsideDown() { return !IsTallScreenRatio(); }

    // The game is held sideways, either way up.
    static constexpr bool PortraitOnly = false;
    static constexpr bool IsOnPortrait() { return false; }
    static constexpr engine::ScreenOrientation GetStartupOrientation() { return engine::ScreenOrientation::Automatic; }

    static constexpr bool IsPortrait(engine::ScreenOrientation orientation) {
        return orientation == engine::ScreenOrientation::Portrait ||
               orientation == engine::ScreenOrientation::PortraitUpsideDown;
    }

    // How the screen stands upright on a device that is held that way. One that lies flat doesn't say.
    static constexpr engine::ScreenOrientation DeviceToScreen(engine::Orientation device,
                                                              engine::ScreenOrientation lyingFlat) {
        return device == engine::Orientation::Unknown ? lyingFlat : engine::ScreenOrientation(device);
    }

    // The interface keeps clear of notches by itself.
    static constexpr bool HasNotch() { return false; }
    static constexpr bool IsIOSWithNotch() { return false; }
    static constexpr bool IsIOS103OrGreater() { return false; }

    // 0 for the longest screens, 1 for those of tablets.
    static float GetMagicNumberForAspectRatio();

    static bool CanPlayVideo();
    static std::string GetClientVersion() { return engine::Device->AppVersion; }
    static void PrintDeviceInfo();
};

struct Locale {
    // The language and the country that the device is set to, such as "en-US".
    static std::string GetLocale();
};
