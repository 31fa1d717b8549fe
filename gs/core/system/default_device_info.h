#pragma once
#include "gs/core/device_info.h"

namespace gs::environment {
class Environment;
}

namespace gs::system {

// Describes a device by what the start-up descriptor says. Whoever knows better sets it.
class DefaultDeviceInfo : public DeviceInfo {
public:
    DefaultDeviceInfo(const environment::Environment& env, std::string tavik);

    // All that can be set.
    struct {
        std::string TimeZone, OsVersion, DeviceIdentifier, VendorIdentifier, MacAddress, Locale, Country, Store, Tavik,
            GameLocale, DeviceModel;
    } Facts;

    std::string TimeZone() const override { return Facts.TimeZone; }
    std::string OsVersion() const override { return Facts.OsVersion; }
    std::string DeviceIdentifier() const override { return Facts.DeviceIdentifier; }
    std::string VendorIdentifier() const override { return Facts.VendorIdentifier; }
    std::string MacAddress() const override { return Facts.MacAddress; }
    std::string Locale() const override { return Facts.Locale; }
    std::string Country() const override { return Facts.Country; }
    std::string Store() const override { return Facts.Store; }
    std::string Tavik() const override { return Facts.Tavik; }
    std::string AdvertisingIdentifier() const override { return {}; }
    std::string GameLocale() const override { return Facts.GameLocale; }
    std::string DeviceModel() const override { return Facts.DeviceModel; }
    system::Platform Platform() const override { return Platform::iOS; }
    int ScreenWidth() const override { return 100; }
    int ScreenHeight() const override { return 100; }
};
}
