#include "gs/core/system/kivo_device_info.h"
#include "engine/platform/device.h"
#include "gs/core/time_zone_utils.h"
#include "gs/data/data.h"

namespace gs::system {

using data::Data;

namespace {
std::string DeviceIdentifierOf(const environment::Environment& env) {
    auto startupInfo = env.StartupInfo();
    for (const char* given : {"deviceIdentifier", "socialId"})
        if (auto id = Data::GetProperty<std::string>(startupInfo, given)) return env.Qualify(*id);
    return env.Qualify(engine::Device->UniqueId());
}
}

KivoDeviceInfo::KivoDeviceInfo(const environment::Environment& env, SystemAdapter& adapter, std::string gameLocale,
                               std::string country, const tavik::InternalTavikHelper& tavik)
    : _timeZone(TimeZoneUtils::getTimeZone()), _osVersion(engine::Device->System),
      _deviceIdentifier(DeviceIdentifierOf(env)), _vendorIdentifier(adapter.GetVendorIdentifier()),
      _macAddress(env.Qualify(adapter.GetMACAddress())), _locale(Data::Get<std::string>(env.StartupInfo(), "locale")),
      _gameLocale(std::move(gameLocale)), _country(std::move(country)),
      _store(Data::Get<std::string>(env.StartupInfo(), "store")), _tavik(tavik.TAVIK()),
      _platform(adapter.GetPlatform()), _screenWidth(engine::Device->ScreenWidth),
      _screenHeight(engine::Device->ScreenHeight) {
    adapter.RequestAdvertisingId(this, [this](const std::string& id, bool trackingEnabled, const std::string& error) {
        ReceiveAdvertisingId(id, trackingEnabled, error);
    });
}

std::string KivoDeviceInfo::DeviceModel() const { return engine::Device->Model; }

void KivoDeviceInfo::ReceiveAdvertisingId(const std::string& id, bool trackingEnabled, const std::string& error) {
    if (error.empty())
        _advertisingIdentifier = trackingEnabled ? id : "";
    else
        LoggerFactory::GetLogger("gs.system.KivoDeviceInfo").Error("Error during Advertising ID request. {0}", error);
    OnAdvertisingIDReady.Invoke();
}
}
