#pragma once
#include "engine/base/enum.h"
#include "engine/base/global.h"
#include "engine/platform/partner.h"
#include "engine/platform/platform_classes.h"
#include <memory>
#include <string>
#include <string_view>
#include <vector>

// What the game asks of the platform beyond a window and files. Each service is an interface, whose usual form only
// records its calls. Where there is a window, the browser and the clipboard are the desktop's own.

namespace engine {

class WebBrowser {
public:
    virtual ~WebBrowser() = default;

    // A page, or a folder of this machine by its path.
    virtual void Open(std::string_view address) = 0;
};

class Clipboard {
public:
    virtual ~Clipboard() = default;
    virtual void Set(std::string_view text) = 0;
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

    // Puts the services of the desktop in place of those that only record.
    void UseDesktop();

    std::unique_ptr<WebBrowser> Browser;
    std::unique_ptr<engine::Clipboard> Clipboard;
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
