#pragma once
#include "engine/base/handlers.h"
#include "gs/core/system/platform.h"
#include <string>

namespace gs {

// Describes the device and its player's settings, as the SDK tells them to the server. An empty text means that there
// is none.
class DeviceInfo {
public:
    virtual ~DeviceInfo() = default;

    // The short name of the time zone, such as "CEST".
    virtual std::string TimeZone() const = 0;

    virtual std::string OsVersion() const = 0;
    virtual std::string DeviceIdentifier() const = 0;
    virtual std::string VendorIdentifier() const = 0;
    virtual std::string MacAddress() const = 0;
    virtual std::string Locale() const = 0;
    virtual std::string Country() const = 0;

    // The store where the app was bought.
    virtual std::string Store() const = 0;

    // The maker's own identifier of the device.
    virtual std::string Tavik() const = 0;

    virtual std::string AdvertisingIdentifier() const = 0;

    // The language in which the game is played.
    virtual std::string GameLocale() const = 0;

    virtual std::string DeviceModel() const = 0;
    virtual system::Platform Platform() const = 0;
    virtual int ScreenWidth() const = 0;
    virtual int ScreenHeight() const = 0;

    // The identifier has arrived, or it is known that there is none.
    engine::Handlers<> OnAdvertisingIDReady;
};
}
