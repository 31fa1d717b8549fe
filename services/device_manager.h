#pragma once
#include "core/events/event.h"
#include "engine/platform/device.h"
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

    // The game is held sideways, and its interface keeps clear of notches by itself.
    static constexpr bool IsOnPortrait() { return false; }
    static constexpr bool HasNotch() { return false; }

    // 0 for the longest screens, 1 for those of tablets.
    static float GetMagicNumberForAspectRatio();

    static bool CanPlayVideo();
    static std::string GetClientVersion() { return engine::Device->AppVersion; }
    static void PrintDeviceInfo();
};
