#pragma once
#include "core/records/config.h"

// How much a device can show.
struct QualityData {
    // "Low", "Medium", "High" or "UltraHigh", which also is the quality level of the engine.
    std::string Name;

    // Shows animals that are made of few parts, and the simple form of an effect.
    bool UseLowModels = false;

    // Nothing that changes the whole screen.
    bool DisablePostScreenEffects = false;

    bool HalfRenderTextures = false;

    // Keeps no effects for later use.
    bool LeanMemory = false;

    void Describe(engine::Fields& fields);
};

// A record for each tier of devices. The start chooses this device's:
//     if (QualityConfig::Current().UseLowModels) ...
class QualityConfig : public CorvaneConfig {
public:
    static engine::Ref<QualityConfig> instance();
    static QualityData& Current();

    // Chooses the tier by the model, the version of the system and the density of the screen.
    static void CreateInstance();

    // For a device that is hot or nearly empty: at most the middle tier, and half the frames.
    static void SetLowPower();

    // For developers: the next higher tier, and after the highest the lowest.
    static void Cycle();

    void Describe(engine::Fields& fields) override;

    // That of the web is never chosen on a device.
    QualityData UltraHigh, High, Medium, Low, Web;

private:
    const QualityData& ForThisDevice() const;
};
