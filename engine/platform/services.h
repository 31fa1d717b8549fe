#pragma once
#include "engine/base/enum.h"
#include "engine/base/global.h"
#include "engine/platform/partner.h"
#include "engine/platform/platform_classes.h"
#include <memory>
#include <string>
#include <string_view>
#include <vector>

// What the game asks of the platform beyond a window and files. Each service is an interface; a desktop's form only
// records its calls.

namespace engine {

class WebBrowser {
public:
    virtual ~WebBrowser() = default;
    virtual void Open(std::string_view address) = 0;
};

ENGINE_ENUM(HapticStyle, Light, Medium, Heavy)

class Haptics {
public:
    virtual ~Haptics() = default;

    // One short tap.
    virtual void Play(HapticStyle style) = 0;

    // The device's plain, longer buzz.
    virtual void Vibrate() = 0;
};

// The ways up in which the screen shows its picture. Automatic turns with the device.
ENGINE_ENUM(ScreenOrientation, Unknown, Portrait, PortraitUpsideDown, LandscapeLeft, LandscapeRight, Automatic)

class ScreenRotation {
public:
    virtual ~ScreenRotation() = default;
    virtual void Set(ScreenOrientation orientation) = 0;

    // The only ways up that an automatic screen turns to.
    virtual void Allow(const std::vector<ScreenOrientation>& orientations) = 0;
};

// All services of the platform. Its start-up code, or a test, puts its own forms in place.
class ServiceTable {
public:
    ServiceTable();

    std::unique_ptr<WebBrowser> Browser;
    std::unique_ptr<engine::Haptics> Haptics;
    std::unique_ptr<ScreenRotation> Rotation;
    std::unique_ptr<PlatformClasses> Classes;

    // Reports no profile, so players stay who they are.
    std::unique_ptr<PartnerService> Partner;

    // What the recording forms were asked for, in order, such as "Browser.Open https://...".
    std::vector<std::string> Calls;
};
inline constinit Global<ServiceTable> Services;
}
