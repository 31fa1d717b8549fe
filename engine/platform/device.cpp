/*
 * Answers questions about the device from Linux itself: locale, installation id, memory, storage
 * and network address. The locale is read once, at construction, while the getters return a value
 * that was set and otherwise work it out on each call. Failed system calls read as 0 or as an
 * empty string.
 */
#include "engine/platform/device.h"
#include "engine/platform/files.h"
#include "engine/platform/preferences.h"

#include <cstdio>
#include <cstdlib>
#include <fcntl.h>
#include <ifaddrs.h>
#include <netpacket/packet.h>
#include <random>
#include <sys/statvfs.h>
#include <unistd.h>

namespace engine {

namespace {
// The user's locale: "de_AT.UTF-8@euro" is "de_AT". A system without a language of its own reads as English.
std::string UserLocale() {
    for (const char* variable : {"LC_ALL", "LC_MESSAGES", "LANG"})
        if (const char* set = std::getenv(variable); set && *set) {
            std::string name = set;
            // Without a match the position is npos, and resizing to that would throw, so the
            // name's own length caps it.
            name.resize(std::min(name.find_first_of(".@"), name.size()));
            return name == "C" || name == "POSIX" ? "en_US" : name;
        }
    return "en_US";
}

// 32 hexadecimal digits.
std::string RandomId() {
    std::random_device random;
    char text[33];
    // Each pass writes eight digits and a zero byte, which the next pass overwrites; the last zero
    // lands in text[32].
    for (int i = 0; i < 4; i++) std::snprintf(text + i * 8, 9, "%08x", unsigned(random()));
    return text;
}
}

DeviceRecord::DeviceRecord() : Locale(UserLocale()) {}

Rect DeviceRecord::SafeArea() const { return _safeArea.value_or(Rect{0, 0, float(ScreenWidth), float(ScreenHeight)}); }

std::string DeviceRecord::UniqueId() const {
    if (!_uniqueId.empty()) return _uniqueId;
    // The first call stores the id, so later calls and later runs find the same one.
    if (Preferences->Text("device.id").empty()) Preferences->SetText("device.id", RandomId());
    return Preferences->Text("device.id");
}

std::int64_t DeviceRecord::MemoryInUse() const {
    if (_memoryInUse) return *_memoryInUse;
    // Some ask for it in each frame, so it allocates nothing.
    char text[128] = {};
    int file = open("/proc/self/statm", O_RDONLY | O_CLOEXEC);
    if (file < 0) return 0;
    // One byte stays unread, so the text still ends in zero for sscanf.
    ssize_t size = read(file, text, sizeof text - 1);
    close(file);
    long long total = 0, resident = 0;
    bool isRead = size > 0 && std::sscanf(text, "%lld %lld", &total, &resident) == 2;
    // The file counts pages: 5000 resident pages of 4096 bytes are 20480000 bytes.
    return isRead ? resident * sysconf(_SC_PAGESIZE) : 0;
}

std::int64_t DeviceRecord::StorageLeft() const {
    if (_storageLeft) return *_storageLeft;
    struct statvfs disk;
    return statvfs(Files->Persistent().c_str(), &disk) ? 0 : std::int64_t(disk.f_bavail) * std::int64_t(disk.f_frsize);
}

std::string HardwareAddress() {
    ifaddrs* found = nullptr;
    if (getifaddrs(&found)) return {};
    std::unique_ptr<ifaddrs, decltype(&freeifaddrs)> interfaces(found, &freeifaddrs);
    for (auto* each = found; each; each = each->ifa_next) {
        if (!each->ifa_addr || each->ifa_addr->sa_family != AF_PACKET) continue;
        auto* hardware = reinterpret_cast<const sockaddr_ll*>(each->ifa_addr);
        std::string text;
        // The reported length can exceed the eight bytes that the array holds.
        for (int i = 0; i < std::min<int>(hardware->sll_halen, sizeof hardware->sll_addr); i++)
            for (int digit : {hardware->sll_addr[i] >> 4, hardware->sll_addr[i] & 15})
                text += "0123456789ABCDEF"[digit];
        // The address of the loopback interface has only zeros.
        if (text.find_first_not_of('0') != std::string::npos) return text;
    }
    return {};
}
}
