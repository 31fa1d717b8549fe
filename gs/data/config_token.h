#pragma once
#include <cstdint>
#include <string>
#include <vector>

namespace gs::configurationv2 {

// Names a state of the configuration: which archive of changes belongs to which base. Devices only compare such texts
// and put them into addresses; servers read them.
struct Token {
    // Fingerprints.
    std::int64_t BaseFP = 0, XformsFP = 0;

    // Flags that travel along. They come back in whole bytes, so there may be a few more.
    std::vector<bool> BitSet;

    // A text that links and file names can hold.
    std::string Encode() const;

    // Any other text is logged and gives an empty token.
    static Token Decode(const std::string& text);
};
}
