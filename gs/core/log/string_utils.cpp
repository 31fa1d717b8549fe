#include "gs/core/log/string_utils.h"
#include "engine/base/text.h"
#include "gs/data/errors.h"
#include <openssl/evp.h>

namespace gs::log {

std::string StringUtils::MD5(std::string_view text) {
    // On a system that forbids MD5 these zeros stay, because a log line must not fail.
    unsigned char digest[EVP_MAX_MD_SIZE] = {};
    EVP_Digest(text.data(), text.size(), digest, nullptr, EVP_md5(), nullptr);
    std::string written;
    for (int i = 0; i < 16; ++i) written += {"0123456789abcdef"[digest[i] >> 4], "0123456789abcdef"[digest[i] & 15]};
    return written;
}

std::string StringUtils::Abbreviate(std::string_view text, int offset, int maxWidth) {
    if (maxWidth < 4) throw ArgumentError("Minimum abbreviation width is 4");
    if (text.size() <= std::size_t(maxWidth)) return std::string(text);
    int length = engine::CountCharacters(text);
    int shown = maxWidth - 3;
    if (length <= maxWidth) return std::string(text);
    auto from = [&](int first) { return text.substr(engine::FirstCharacters(text, first).size()); };

    offset = std::min(offset, length - shown);
    if (offset <= 4) return std::string(engine::FirstCharacters(text, shown)) + "...";
    if (maxWidth < 7) throw ArgumentError("Minimum abbreviation width with offset is 7");
    if (offset + shown < length) return "..." + Abbreviate(from(offset), 0, shown);
    return "..." + std::string(from(length - shown));
}
}
