#pragma once
#include "engine/base/global.h"
#include <cstdint>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

namespace engine {

// The bundles that were downloaded, kept on the device by their address and version. A version is a text of 32
// hexadecimal digits. Each lies in a folder that is named after the last part of its address, so that the game can clean
// up by these names:
//     .../Bundles/and_world.ab12/
// The player or the system may delete everything at any time.
class DownloadCache {
public:
    // Whether the device can keep anything.
    bool Ready() const;

    // Asked for a full address, it never answers for a namesake. It doesn't allocate when asked again.
    bool Holds(std::string_view address, std::string_view version);

    // The folders with what is kept.
    std::vector<std::string> Folders() const;

    // Deletes what is kept under the same name in other versions.
    void ClearOtherVersions(std::string_view address, std::string_view version);

    // Where it lies, or would lie.
    const std::string& FileOf(std::string_view address, std::string_view version);

private:
    // By address and version.
    std::unordered_map<std::uint64_t, std::string> _files;
};
inline constinit Global<DownloadCache> Downloads;
}
