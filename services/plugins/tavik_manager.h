#pragma once
#include "engine/base/global.h"
#include "gs/core/tavik/internal_tavik_helper.h"
#include "gs/data/log.h"
#include <memory>
#include <string>

// The maker's library that gives each installation a lasting identifier.
class ITavik {
public:
    virtual ~ITavik() = default;
    virtual std::string GetID() = 0;

    // 0: it was known. 1: it is new. Anything else: it is new, because the old one couldn't be read.
    virtual int GetStatus() = 0;
};

// Keeps the identifier on the device, and asks for it anew after an update of the app.
class TavikManager : public gs::tavik::IdentityProvider {
public:
    static constexpr auto TAVIK_KEY = "gs.tavik";
    static constexpr auto VERSION_KEY = "gs.tavik.version";

    // The SDK asks through this.
    std::string GetTAVIK() override { return Get(); }
    static std::string Get();

private:
    static std::string GenerateTavik();
    static void logStatus(int status);
    static inline constinit engine::Global<std::string> TAVIK;
};
