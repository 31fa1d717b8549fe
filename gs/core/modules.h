#pragma once

namespace gs {

// The names of an app's code modules, as descriptors and messages use them.
struct Modules {
    static constexpr const char* Adapter = "GS-adapter";
    static constexpr const char* Plugins = "GS-Plugins";
    static constexpr const char* Json = "GS-json";
    static constexpr const char* Sdk = "GS";
    static constexpr const char* SdkFullName = "GS, Version=2.0";

    // The module that starts the SDK.
    static constexpr const char* Game = "Game";

    static constexpr const char* GamePlugins = "Game-Plugins";
};
}
