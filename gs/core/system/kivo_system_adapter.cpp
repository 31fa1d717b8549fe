#include "gs/core/system/kivo_system_adapter.h"
#include "engine/base/work.h"
#include "engine/platform/device.h"
#include "engine/platform/files.h"
#include <filesystem>

namespace gs::system {
namespace {
const di::Register<KivoSystemAdapter> registered("gs.system.KivoSystemAdapter");
}

std::string KivoSystemAdapter::GetBundleId() const { return engine::Device->AppId; }

std::string KivoSystemAdapter::GetMACAddress() const { return engine::HardwareAddress(); }
std::string KivoSystemAdapter::GetUserId() const { return engine::Device->UniqueId(); }

std::int64_t KivoSystemAdapter::GetDriveTotalSize() const {
    std::error_code error;
    auto space = std::filesystem::space(engine::Files->Persistent(), error);
    return error ? 0 : std::int64_t(space.capacity);
}
std::int64_t KivoSystemAdapter::GetDriveAvailableFreeSpace() const { return engine::Device->StorageLeft(); }

bool KivoSystemAdapter::IsMobilePlatform() const { return engine::Device->IsMobile; }
bool KivoSystemAdapter::CanStoreFiles() const {
    return IsMobilePlatform() || engine::Device->Platform == engine::Platform::Windows;
}

void KivoSystemAdapter::RequestAdvertisingId(engine::OwnerRef owner, AdvertisingAnswer answer) {
    engine::Post(owner,
                 [answer = std::make_shared<AdvertisingAnswer>(std::move(answer))] { (*answer)({}, false, {}); });
}
}
