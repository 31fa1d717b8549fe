#pragma once
#include "gs/core/device_info.h"
#include "gs/core/tavik/internal_tavik_helper.h"

namespace gs::system {

// Describes the device by what the engine, the platform and the start-up descriptor say when the SDK starts.
class KivoDeviceInfo : public engine::Owner, public DeviceInfo {
public:
    KivoDeviceInfo(const environment::Environment& env, SystemAdapter& adapter, std::string gameLocale,
                   std::string country, const tavik::InternalTavikHelper& tavik);
    std::string TimeZone() const override { return _timeZone; }
    std::string OsVersion() const override { return _osVersion; }
    std::string DeviceIdentifier() const override { return _deviceIdentifier; }
    std::string VendorIdentifier() const override { return _vendorIdentifier; }
    std::string MacAddress() const override { return _macAddress; }
    std::string Locale() const override { return _locale; }
    std::string Country() const override { return _country; }
    std::string Store() const override { return _store; }
    std::string Tavik() const override { return _tavik; }
    std::string AdvertisingIdentifier() const override { return _advertisingIdentifier; }
    std::string GameLocale() const override { return _gameLocale; }
    void SetGameLocale(std::string locale) { _gameLocale = std::move(locale); }
    std::string DeviceModel() const override;
    system::Platform Platform() const override { return _platform; }
    int ScreenWidth() const override { return _screenWidth; }
    int ScreenHeight() const override { return _screenHeight; }

private:
    void ReceiveAdvertisingId(const std::string& id, bool trackingEnabled, const std::string& error);
    const std::string _timeZone, _osVersion, _deviceIdentifier, _vendorIdentifier, _macAddress, _locale;
    std::string _gameLocale, _advertisingIdentifier;
    const std::string _country, _store, _tavik;
    const system::Platform _platform;
    const int _screenWidth, _screenHeight;
};
}
