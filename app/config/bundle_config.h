#pragma once
#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

namespace engine {
class Fields;
}

struct BundleConfigEntry {
    std::string bundleName;
    int version = 1;

    // It ships with the app.
    bool resident = true;

    // The chapter of the story from which on it is needed.
    int chapter = 1;

    void Describe(engine::Fields& fields);
};

// The bundles that hold the game's content: content/BundleConfig.json. Without that text there are none.
struct BundleConfig {
    static const BundleConfig& config();

    // None for an unknown name.
    static const BundleConfigEntry* Get(std::string_view name);

    std::vector<BundleConfigEntry> bundles;
    void Describe(engine::Fields& fields);
};

// Has one version of the app load a bundle from another place.
struct BundleOTA {
    std::string Name, GameVersion, URL;
    std::uint32_t CRC = 0;
    std::string Hash;

    // The assets that the bundle provides.
    std::vector<std::string> AssetList;

    void Describe(engine::Fields& fields);
};
