/*
 * Packs a token into bytes and those into Base64 text: two fingerprints of eight bytes each, then
 * the flags, eight to a byte with the first in the lowest bit. Decoding takes the same steps
 * backwards.
 */
#include "gs/data/config_token.h"
#include "gs/data/errors.h"
#include "gs/data/log.h"
#include "gs/data/numeric_utils.h"
#include <algorithm>

namespace gs::configurationv2 {

using util::Base64URLSafe;
using util::NumericUtils;

namespace {
constexpr std::size_t FlagsAt = 16;
}

std::string Token::Encode() const {
    // Even without a flag there is a byte for them.
    std::string bytes(FlagsAt + std::max<std::size_t>((BitSet.size() + 7) / 8, 1), '\0');
    NumericUtils::ToBytes(BaseFP, bytes, 0, 8);
    NumericUtils::ToBytes(XformsFP, bytes, 8, 8);
    // The ninth flag, for example, is bit 0 of byte 17.
    for (std::size_t i = 0; i < BitSet.size(); i++)
        if (BitSet[i]) bytes[FlagsAt + i / 8] |= char(1 << i % 8);
    return Base64URLSafe::Encode(bytes);
}

Token Token::Decode(const std::string& text) {
    try {
        std::string bytes = Base64URLSafe::Decode(text);
        Token token{NumericUtils::BytesToLong(bytes, 0), NumericUtils::BytesToLong(bytes, 8), {}};
        // The bytes don't tell how many flags there were. Nine come back as sixteen, the last
        // seven of them false.
        for (std::size_t i = 0; i < 8 * (bytes.size() - FlagsAt); i++)
            token.BitSet.push_back(bytes[FlagsAt + i / 8] >> i % 8 & 1);
        return token;
    } catch (const Error&) {
        LoggerFactory::GetLogger("gs.configurationv2.Token").Error("Error decoding {0}", text);
        return {};
    }
}
}
