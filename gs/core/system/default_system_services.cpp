#include "gs/core/system/default_system_services.h"
#include "engine/base/work.h"
#include "engine/platform/device.h"
#include "engine/platform/files.h"
#include "gs/core/system/default_time_service.h"
#include "gs/core/system/null_system_services.h"
#include "gs/core/tavik/internal_tavik_helper.h"
#include "gs/core/time_zone_utils.h"
#include "gs/data/data.h"
#include "gs/data/format.h"
#include <atomic>
#include <iostream>

namespace gs::system {

using data::Data;

namespace {
const di::Register<DefaultSystemServices, environment::Environment, SystemAdapter>
    registered("gs.system.DefaultSystemServices");
const di::Register<DefaultTimeService> registeredTime("gs.system.DefaultTimeService");
const di::Register<NullSystemServices> registeredNull("gs.system.NullSystemServices");
const di::Register<NullSystemAdapter> registeredAdapter("gs.system.NullSystemAdapter");

std::string GivenText(const environment::Environment& env, const char* name) {
    return Data::Opt<std::string>(env.StartupInfo(), name);
}
}

DefaultDeviceInfo::DefaultDeviceInfo(const environment::Environment& env, std::string tavik) {
    Facts.TimeZone = TimeZoneUtils::getTimeZone();
    Facts.OsVersion = engine::Device->System;
    Facts.DeviceIdentifier = Data::Opt<std::string>(env.StartupInfo(), "deviceIdentifier", GivenText(env, "socialId"));
    Facts.MacAddress = GivenText(env, "macAddress");
    Facts.Locale = engine::Device->Locale;
    Facts.Country = GivenText(env, "country");
    Facts.Store = GivenText(env, "store");
    Facts.Tavik = std::move(tavik);
    Facts.DeviceModel = GivenText(env, "deviceModel");
}

DefaultSystemServices::DefaultSystemServices(environment::Environment& env, SystemAdapter& adapter)
    : _adapter(adapter), _folder(env.QualifyPath(engine::Files->Temporary())),
      _appVersion(GivenText(env, "appVersion")), _deviceInfo(env, tavik::InternalTavikHelper(env, adapter).TAVIK()) {}

CancelAction DefaultSystemServices::DelayedExecution(engine::OwnerRef owner, int milliseconds,
                                                     engine::Callback<void()> call) {
    struct Timer {
        engine::OwnerRef owner;
        engine::Callback<void()> call;
        std::atomic<bool> isCanceled = false;
    };
    auto timer = std::make_shared<Timer>(owner, std::move(call));
    // The timers end with these services, whoever they belong to.
    auto run = [timer] {
        if (!timer->isCanceled && timer->owner.Alive()) timer->call();
    };
    engine::Post(this, run, (milliseconds ? milliseconds : DEFAULT_DELAY) / 1000.);
    return [timer] { timer->isCanceled = true; };
}

void DefaultSystemServices::SetGameLocale(const std::string& locale) {
    _deviceInfo.Facts.GameLocale = locale;
    OnChangeGameLocale.Invoke();
}

void DefaultSystemServices::LogInfo(const std::string& text) { std::cout << text << std::endl; }
void DefaultSystemServices::LogWarning(const std::string& text) { std::cerr << text << std::endl; }
void DefaultSystemServices::LogError(const std::string& text) { std::cerr << text << std::endl; }
void DefaultSystemServices::LogException(const std::exception_ptr& error) {
    LogError(data::Format("{0}: {1}", TypeName(error), MessageOf(error)));
}
}
