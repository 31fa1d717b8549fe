/*
 * Watches the network through one shared component and answers questions about the screen's shape.
 * The first component created becomes the shared one, and one that finds it taken destroys itself.
 * Listeners hear only of changes between two looks. The questions about the screen read the
 * device's record directly and need no component.
 */
#include "services/device_manager.h"
#include "core/log/log.h"
#include "engine/base/clock.h"
#include "engine/platform/network.h"
#include "services/environment.h"
#include "services/service_manager.h"

using engine::Device;

static const engine::Register<DeviceManager> registered("DeviceManager");
static constinit engine::Global<engine::Ref<DeviceManager>> current;

engine::Ref<DeviceManager> DeviceManager::instance() { return *current; }

// Without a server the game needs no network, and the device's record stays as it is set.
static engine::Reachability LookAtNetwork() {
    auto& environment = ServiceManager::Environment();
    if (!environment.GSEndpoint().empty()) Device->Reachability = engine::FindNetwork(environment.IsOnThisDevice());
    return Device->Reachability;
}

void DeviceManager::OnCreated() {
    Reachability = LookAtNetwork();
    if (*current)
        engine::Destroy(&Object());
    else
        *current = this;
}

void DeviceManager::OnUpdate() {
    constexpr int framesBetweenLooks = 128;
    // Looks at frames 127, 255 and so on; OnCreated has already taken the first look.
    if (engine::Time->Frame() % framesBetweenLooks != framesBetweenLooks - 1) return;
    // The field holds the new value before the event goes out, so listeners that ask
    // IsConnectedToNetwork get the present answer.
    auto before = std::exchange(Reachability, LookAtNetwork());
    if (Reachability != before) ReachabilityChangedEvent.Invoke(Reachability);
}

bool DeviceManager::IsDeviceConnectedToNetwork() {
    auto manager = instance();
    return manager ? manager->IsConnectedToNetwork() : LookAtNetwork() != engine::Reachability::None;
}

// How many times as long as the other side. 0 for a screen without a size.
static float Ratio(int side, int other) { return side > 0 && other > 0 ? float(side) / float(other) : 0; }
// 2400x1080 gives 2.22 and is wide, while 1920x1080 gives 1.78 and is not.
bool DeviceManager::IsTallScreenRatio() { return Ratio(Device->ScreenHeight, Device->ScreenWidth) >= 2; }
bool DeviceManager::IsWideScreenRatio() { return Ratio(Device->ScreenWidth, Device->ScreenHeight) >= 2; }
bool DeviceManager::IsSquareScreenRatio() {
    // Without a height Ratio gives 0, which would pass as square, hence the first check. 2048x1536
    // gives 1.33 and counts.
    return Device->ScreenHeight > 0 && Ratio(Device->ScreenWidth, Device->ScreenHeight) <= 1.5f;
}

float DeviceManager::GetMagicNumberForAspectRatio() {
    constexpr float longest = 0.46f, tablet = 0.75f;
    auto [shortSide, longSide] = std::minmax(Device->ScreenWidth, Device->ScreenHeight);
    // The shorter side comes first, so the way the device is held doesn't matter. 1920x1080 gives
    // 0.5625, and (0.5625 - 0.46) / 0.29 is about 0.35. A screen without a size ends below zero
    // and is clamped to 0.
    return std::clamp((Ratio(shortSide, longSide) - longest) / (tablet - longest), 0.f, 1.f);
}

bool DeviceManager::CanPlayVideo() { return Device->Model.find("Nexus 6P") == std::string::npos; }

void DeviceManager::PrintDeviceInfo() {
    Log::Info(typeid(DeviceManager), "Device: " + Device->Model);
    Log::Info(typeid(DeviceManager),
              "Resolution: " + std::to_string(Device->ScreenWidth) + "x" + std::to_string(Device->ScreenHeight));
}

std::string Locale::GetLocale() {
    std::string locale = Device->Locale;
    std::ranges::replace(locale, '_', '-');
    return locale;
}
