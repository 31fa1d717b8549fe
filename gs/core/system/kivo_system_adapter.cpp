#include "gs/core/system/kivo_system_adapter.h"
#include "engine/base/work.h"
#include "engine/platform/device.h"
#include "engine/platform/files.h"
#include <algorithm>
#include <filesystem>
#include <ifaddrs.h>
#include <memory>
#include <netpacket/packet.h>

namespace gs::system {
namespace {
const di::Register<KivoSystemAdapter> registered("gs.system.KivoSystemAdapter");
}

std::string KivoSystemAdapter::GetBundleId() const { return engine::Device->AppId; }

std::string KivoSystemAdapter::GetMACAddress() const {
    ifaddrs* found = nullptr;
    if (getifaddrs(&found)) return {};
    std::unique_ptr<ifaddrs, decltype(&freeifaddrs)> interfaces(found, &freeifaddrs);
    for (auto* each = found; each; each = each->ifa_next) {
        if (!each->ifa_addr || each->ifa_addr->sa_family != AF_PACKET) continue;
        auto* hardware = reinterpret_cast<const sockaddr_ll*>(each->ifa_addr);
        std::string text;
        for (int i = 0; i < std::min<int>(hardware->sll_halen, sizeof hardware->sll_addr); i++)
            for (int digit : {hardware->sll_addr[i] >> 4, hardware->sll_addr[i] & 15})
                text += "0123456789ABCDEF"[digit];
        // The address of the loopback interface has only zeros.
        if (text.find_first_not_of('0') != std::string::npos) return text;
    }
    return {};
}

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
