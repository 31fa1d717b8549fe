#pragma once
#include "backend/shared_file.h"
#include <map>
#include <optional>

namespace backend {

// Settings for groups of players. They stand in the file segments.json of the backend's folder:
//     {
//         "roots": {"__gs": {}, "prices": {"apple": 3, "pear": 4}},
//         "segments": [
//             {"name": "France", "if": {"country": "FR"}, "overlay": {"prices": {"apple": 2}}},
//             {"name": "half of all", "share": 50, "overlay": {"=prices": {"apple": 1}}},
//             {"name": "testers", "devices": ["example-device"], "overlay": {"__gs": {"config": {"allowOverride": true}}}}
//         ]
//     }
// The roots are for everybody. Each segment changes them by an overlay (gs/data/overlay_utils.h) for those who belong to
// it: by what their device says of itself, by chance, or by the name of their device.
//
// Apps ship the roots as they were once, which is a base. From it devices make those of today by deltas. The backend
// keeps every base that it has seen.
class Segments {
public:
    static constexpr const char* FileName = "/segments.json";

    explicit Segments(const std::string& folder) : _folder(folder), _file(folder + FileName) {}

    // What a device has to apply to its base.
    struct Wanted {
        std::string token;
        gs::data::List labels;

        // Deltas for single devices, which come on top.
        std::string whitelist;
    };
    static constexpr const char* None = "AAAAAAAAAAA=";

    // None if there are no such settings.
    std::optional<Wanted> For(const gs::data::Dictionary& client);

    // The roots as a device has them in the end.
    gs::data::Dictionary RootsFor(const gs::data::Dictionary& client);

    // The name of today's base.
    std::string CurrentBase();

    // These archives are a Refusal if the names are wrong or out of date.
    std::string Base(const std::string& name);
    std::string Xforms(const std::string& base, const std::string& token);
    std::string WhitelistXforms(const std::string& token, const std::string& whitelist);

    // The archive of a base, and its name, from the text of such a file.
    static std::pair<std::string, std::string> MakeBase(const std::string& text);

private:
    using Flags = std::vector<bool>;

    // The segments of a device: those for single devices, or the others.
    Flags FlagsOf(const gs::data::Dictionary& client, bool isWhitelist);
    gs::data::Dictionary Changed(const gs::data::Dictionary& roots, const Flags& flags);
    gs::data::List All();
    std::int64_t Version();
    Flags Read(const std::string& token);
    gs::data::Dictionary KeptBase(const std::string& name);

    const std::string _folder;
    SharedFile _file;
};
}
