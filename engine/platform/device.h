#pragma once
#include "engine/base/enum.h"
#include "engine/base/global.h"
#include "engine/base/math.h"
#include <cstdint>
#include <optional>
#include <string>

namespace engine {

ENGINE_ENUM(Platform, Android, IPhone, Web, Windows, Mac, Linux)
ENGINE_ENUM(Reachability, None, Carrier, LocalNetwork)
ENGINE_ENUM(Orientation, Unknown, Portrait, PortraitUpsideDown, LandscapeLeft, LandscapeRight)

// What the game knows of the device that it runs on. Every value can be set, by the platform's start-up code, a test or
// a developer's tool. On a desktop it reads as what the game ships for: a phone held sideways.
class DeviceRecord {
public:
    DeviceRecord();

    engine::Platform Platform = engine::Platform::Android;
    bool IsMobile = true;
    std::string Model = "Phone";
    std::string System = "Android 13";

    // The number of the system's programming interface.
    int ApiLevel = 33;

    std::string AppId = "leafboard", AppName = "Leafboard";

    // A picture among the content.
    std::string AppIcon = "Pictures/Animals/Lion";
    std::string AppVersion = "1.0.0";

    // Such as "en_US".
    std::string Locale;

    // In pixels, and in pixels to an inch.
    int ScreenWidth = 1280, ScreenHeight = 720;
    float ScreenDensity = 480;

    engine::Orientation Orientation = engine::Orientation::LandscapeLeft;
    engine::Reachability Reachability = engine::Reachability::LocalNetwork;

    // The values below are found out at each call, until they are set.

    // The part of the screen that no notch or round corner cuts, in pixels.
    Rect SafeArea() const;
    void SetSafeArea(std::optional<Rect> area) { _safeArea = area; }

    // An id of this installation.
    std::string UniqueId() const;
    void SetUniqueId(std::string id) { _uniqueId = std::move(id); }

    // The bytes of memory that the app uses.
    std::int64_t MemoryInUse() const;
    void SetMemoryInUse(std::optional<std::int64_t> bytes) { _memoryInUse = bytes; }

    // The bytes that the app can still write to its persistent folder.
    std::int64_t StorageLeft() const;
    void SetStorageLeft(std::optional<std::int64_t> bytes) { _storageLeft = bytes; }

private:
    std::optional<Rect> _safeArea;
    std::string _uniqueId;
    std::optional<std::int64_t> _memoryInUse, _storageLeft;
};
inline constinit Global<DeviceRecord> Device;

// The address of the device's first network card, such as "0A1B2C3D4E5F". Empty without one.
std::string HardwareAddress();
}
