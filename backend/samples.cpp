#include "backend/samples.h"
#include "backend/digest.h"
#include <algorithm>
#include <filesystem>
#include <fstream>
#include <iterator>

namespace backend {
namespace {

// The SHA-256 sums of earlier samples of the configuration, whose quests took the place of the game's own.
constexpr std::string_view OldSamples[] = {"97275b8d52fae4a12b292bbc373501630e1433f4b90da57d2e434cb505e839ef",
                                           "71270f63bc8a25eb949e3d46e7d4900f7cb16ae8d842decc841152bfd4dacb69",
                                           "18209afd14239678beb47865915d879752a92c0dfe62ed8b04e61d877a25fa2e"};

bool IsOldSample(const std::string& path) {
    if (!std::filesystem::is_regular_file(path)) return false;
    std::ifstream stream(path, std::ios::binary);
    std::string text{std::istreambuf_iterator<char>(stream), {}};
    return std::ranges::count(OldSamples, HexOf(DigestOf(text))) > 0;
}

// Copies what isn't there yet.
void Place(const std::filesystem::path& from, const std::filesystem::path& to) {
    if (std::filesystem::is_directory(from)) {
        std::filesystem::create_directories(to);
        for (auto& entry : std::filesystem::directory_iterator(from)) Place(entry.path(), to / entry.path().filename());
    } else if (!std::filesystem::exists(to)) {
        // A full disk may only take a part, which the next start would leave as it is.
        auto next = to;
        next += ".new";
        std::filesystem::copy_file(from, next, std::filesystem::copy_options::overwrite_existing);
        std::filesystem::rename(next, to);
    }
}
}

void PlaceSamples(const std::string& from, const std::string& folder) {
    for (std::string name : {"/campaigns.json", "/configuration.json", "/events.json", "/promotions.json",
                             "/segments.json", "/downloads"}) {
        if (!std::filesystem::exists(from + name)) continue;
        if (IsOldSample(folder + name)) std::filesystem::remove(folder + name);
        Place(from + name, folder + name);
    }
}
}
