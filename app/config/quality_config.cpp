/*
 * Chooses a tier of quality for the device and keeps a copy of it in one global, which the rest of
 * the game reads through Current(). The first call of Current() makes the choice; SetLowPower()
 * and Cycle() replace it later. Each choice goes through Choose(), which also sets the quality of
 * the screen.
 */
#include "app/config/quality_config.h"
#include "core/log/log.h"
#include "engine/platform/device.h"
#include "engine/render/screen.h"

static const engine::Register<QualityConfig> registered("QualityConfig");

namespace {
struct Chosen {
    QualityData data;
    bool isKnown = false, lowPower = false;
};
constinit engine::Global<Chosen> chosen;
}

void QualityData::Describe(engine::Fields& fields) {
    ENGINE_FIELDS(Name, UseLowModels, DisablePostScreenEffects, HalfRenderTextures, LeanMemory);
}

void QualityConfig::Describe(engine::Fields& fields) { ENGINE_FIELDS(UltraHigh, High, Medium, Low, Web); }

engine::Ref<QualityConfig> QualityConfig::instance() { return Shipped<QualityConfig>("QualityConfig", Missing::New); }

QualityData& QualityConfig::Current() {
    if (!chosen->isKnown) CreateInstance();
    return chosen->data;
}

static void Choose(const QualityData& tier) {
    chosen->data = tier;
    chosen->isKnown = true;
    auto level = engine::EnumOf<engine::QualityLevel>(tier.Name);
    if (!level) Log::Warning(nullptr, "Kivo quality level '" + tier.Name + "' not found.");
    // A tier whose name the engine doesn't know still applies its own switches, while the screen
    // is set to High.
    engine::Screen->SetQuality(level.value_or(engine::QualityLevel::High));
    Log::Info(typeid(QualityConfig), "Setting quality to " + tier.Name);
}

// Choose copies the tier, so the choice doesn't depend on how long the record lives.
void QualityConfig::CreateInstance() { Choose(instance()->ForThisDevice()); }

void QualityConfig::SetLowPower() {
    // Set before the new choice, because ForThisDevice reads it.
    chosen->lowPower = true;
    engine::Screen->SetFrameRate(30);
    CreateInstance();
}

void QualityConfig::Cycle() {
    auto config = instance();
    Log::Info(config, "Device: " + engine::Device->Model);
    const QualityData* tiers[] = {&config->Low, &config->Medium, &config->High, &config->UltraHigh};
    // Sought by name, since Current() is a copy and has another address than the tiers. From
    // UltraHigh, at 3, the next is 4 % 4 = 0, which is Low.
    auto current = std::ranges::find(tiers, Current().Name, &QualityData::Name);
    if (current == std::end(tiers)) return;
    std::size_t next = std::size_t(current - tiers + 1);
    Choose(*tiers[next % std::size(tiers)]);
}

const QualityData& QualityConfig::ForThisDevice() const {
    auto& device = *engine::Device;
    Log::Info(this, "Current device is " + device.Model);
    const std::pair<const QualityData&, std::vector<std::string_view>> models[] = {
        {Low, {"moto g(4)", "moto g(5)", "moto g(6)", "SM-A", "Sm-a", "SM-G92"}},
        {Medium, {"moto g(7)", "LG-D8", "LG-VS985", "LG-LS990", "LG-US990", "LG-AS985", "KFFOWI", "Pixel"}},
        {High, {"SM-G93", "Nexus 9", "KFTBWI", "KFGIWI"}},
        {UltraHigh, {"SM-G95"}}};
    // Part of the model's name is enough, and the first match wins, lower tiers first: "SM-A505F"
    // contains "SM-A" and gets Low.
    for (auto& [tier, names] : models)
        for (auto name : names)
            if (device.Model.find(name) != std::string::npos) return tier;

    constexpr int newSystem = 20;
    constexpr float denseScreen = 445, plainScreen = 220;
    bool isNew = device.ApiLevel > newSystem;
    Log::Info(this, "Android Version: {0}", device.ApiLevel);
    Log::Info(this, "DPI: {0} 64Bit:{1}", device.ScreenDensity, isNew ? "True" : "False");
    // For models that aren't listed. With ApiLevel 28, a density of 480 gives High, or Medium
    // under low power; 300 gives Medium and 160 Low. Both limits belong to the higher tier.
    if (isNew && device.ScreenDensity >= denseScreen && !chosen->lowPower) return High;
    return device.ScreenDensity >= plainScreen ? Medium : Low;
}
