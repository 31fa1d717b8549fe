/*
 * Builds, searches, converts and parses texts, and hands web addresses to the browser. The
 * functions keep no state between calls. Unusable input is mostly answered with a result rather
 * than an exception: number parsing gives 0 or false, and a refused address only leaves a warning.
 * The number parser strips its marks from both ends with two small helpers before it looks at the
 * digits.
 */
#include "core/util/text.h"
#include "core/log/log.h"
#include "engine/base/text.h"
#include "engine/platform/services.h"
#include <openssl/evp.h>
#include <stdexcept>

namespace CGUtil {

std::string BuildString(std::initializer_list<std::string_view> parts) {
    std::string text;
    for (auto part : parts) text += part;
    // A text never has more characters than bytes, so the slower count is needed only for long
    // ones.
    if (text.size() > 4096 && engine::CountCharacters(text) > 4096)
        throw std::length_error("a text of more than 4096 characters");
    return text;
}

std::string ReplaceAll(std::string text, std::string_view what, std::string_view by) {
    std::string replaced;
    std::size_t from = 0;
    for (auto at = text.find(what); at != text.npos; at = text.find(what, from)) {
        // The result grows in a second string, so text that was put in is not searched again.
        replaced.append(text, from, at - from).append(by);
        from = at + what.size();
    }
    return replaced.append(text, from);
}

std::string FormatV0(std::string text, const std::vector<std::string>& replacements) {
    // Names of players may hold anything, so what was filled in is never looked at again.
    for (std::size_t at = text.find("%v"); at != text.npos; at = text.find("%v", at)) {
        // One digit is read, so "%v12" is replacement 1 followed by "2". A mark at the very end
        // counts as out of range, and a character below '0' wraps around to a huge number. Both
        // stay in the text as they are.
        std::size_t number = at + 2 < text.size() ? std::size_t(text[at + 2]) - '0' : replacements.size();
        if (number >= replacements.size() || number > 9) {
            at += 2;
            continue;
        }
        text.replace(at, 3, replacements[number]);
        at += replacements[number].size();
    }
    return text;
}

std::string MD5(std::string_view text) {
    unsigned char digest[EVP_MAX_MD_SIZE] = {};
    if (!EVP_Digest(text.data(), text.size(), digest, nullptr, EVP_md5(), nullptr))
        Log::Warning(nullptr, "MD5 is not available");
    std::string written;
    // Each byte becomes two lowercase digits, the high half first, which makes 32 in all.
    for (int i = 0; i < 16; i++) written += {"0123456789abcdef"[digest[i] >> 4], "0123456789abcdef"[digest[i] & 15]};
    return written;
}

int StringToInt(std::string_view text) {
    auto number = engine::ToInteger(engine::Trimmed(text));
    // A number that doesn't fit into an int is treated like a text that is no number.
    if (number && std::in_range<int>(*number)) return int(*number);
    Log::Warning("CGUtil", "Non-digit character found in a digit only field!");
    return 0;
}

namespace {
// Cuts the mark and the spaces next to it off the front. Without the mark the text stays
// untouched, so calls can be chained.
bool Take(std::string_view& text, std::string_view mark) {
    if (!text.starts_with(mark)) return false;
    text = engine::Trimmed(text.substr(mark.size()));
    return true;
}
bool TakeLast(std::string_view& text, std::string_view mark) {
    if (!text.ends_with(mark)) return false;
    text = engine::Trimmed(text.substr(0, text.size() - mark.size()));
    return true;
}
}

// On failure `value` is 0. "(¤1,234.5)" loses the bracket, the currency sign and the closing
// bracket in that order, then the comma, and gives -1234.5.
bool FloatTryParse(std::string_view text, float& value) {
    value = 0;
    constexpr std::string_view currency = "¤";
    text = engine::Trimmed(text);
    bool inBrackets = Take(text, "(");
    bool hasCurrency = Take(text, currency);
    if (inBrackets && !TakeLast(text, ")")) return false;
    bool isNegative = Take(text, "-");
    bool isSigned = isNegative || Take(text, "+");
    if (!isSigned) {
        isNegative = TakeLast(text, "-");
        isSigned = isNegative || TakeLast(text, "+");
    }
    if (isSigned && inBrackets) return false;
    // The sign may also follow the minus, as in "-¤5", or end the text. Only one is taken; a
    // second fails the character check below.
    if (!hasCurrency && !Take(text, currency)) TakeLast(text, currency);

    std::string plain;
    for (std::size_t i = 0; i < text.size(); i++) {
        // Commas count as separators only after the first character and before a point or
        // exponent: "1,2,3" is 123, but "1.5,0" keeps its comma and is refused.
        bool separates = text[i] == ',' && i > 0 && text.substr(0, i).find_first_of(".eE") == text.npos;
        if (!separates) plain += text[i];
    }
    // The sign is gone by now, so another in front, as in "--5", is refused. One inside, as in
    // "1e-3", belongs to the exponent.
    if (plain.empty() || plain.find_first_not_of("0123456789.eE+-") != plain.npos || plain[0] == '-' || plain[0] == '+')
        return false;
    auto number = engine::ToNumber(plain);
    if (!number || !std::isfinite(float(*number))) return false;
    value = float(isNegative || inBrackets ? -*number : *number);
    return true;
}

std::string ConvertIntToString(std::uint64_t value, std::string_view baseChars) {
    std::string text;
    // The lowest digit comes first, so each goes in front. The body runs once even for 0. With a
    // single character, dividing by 1 would never reach 0, so one digit ends it.
    do {
        text.insert(text.begin(), baseChars.at(value % baseChars.size()));
        value /= baseChars.size();
    } while (value && baseChars.size() > 1);
    return text;
}

bool Contains(std::string_view text, std::string_view value, engine::Case letters) {
    if (letters == engine::Case::Exact) return text.find(value) != text.npos;
    return engine::ToLower(text).find(engine::ToLower(value)) != std::string::npos;
}

std::vector<std::uint8_t> StringToBytes(std::string_view text) { return {text.begin(), text.end()}; }
std::string BytesToString(std::span<const std::uint8_t> bytes) {
    std::string text;
    for (auto byte : bytes) engine::AppendCharacter(text, byte);
    return text;
}

std::string AddPrefabExtension(std::string name) { return name.ends_with(".prefab") ? name : name + ".prefab"; }
std::string GetCDNFilename(std::string_view bundleName, std::string_view prefix) {
    return engine::ToLower(std::string(prefix) + std::string(bundleName) + ".assetbundle");
}

// What addresses can't hold becomes %XX. Escapes that are there already stay.
static std::string Escaped(std::string_view url) {
    auto isDigit = [&](std::size_t at) {
        return at < url.size() && std::isxdigit(static_cast<unsigned char>(url[at]));
    };
    auto isAllowed = [](unsigned char c) {
        // The test for zero is needed because strchr also finds the end of its string.
        return c && c < 0x80 && (std::isalnum(c) || std::strchr("-._~:/?#[]@!$&'()*+,;=", c));
    };
    std::string escaped;
    for (std::size_t i = 0; i < url.size(); i++) {
        auto c = static_cast<unsigned char>(url[i]);
        bool isEscape = c == '%' && isDigit(i + 1) && isDigit(i + 2);
        if (isEscape || isAllowed(c))
            escaped += char(c);
        else
            escaped += {'%', "0123456789ABCDEF"[c >> 4], "0123456789ABCDEF"[c & 15]};
    }
    return escaped;
}

void OpenUrl(std::string_view url) {
    // An empty address stands for a page that doesn't exist yet.
    if (url.empty()) return;
    // Without a colon, npos + 1 wraps to 0 and the scheme is empty, which is refused below. So is
    // a bare "https:".
    std::string scheme = engine::ToLower(url.substr(0, url.find(':') + 1));
    if ((scheme == "http:" || scheme == "https:" || scheme == "mailto:") && url.size() > scheme.size())
        engine::Services->Browser->Open(Escaped(url));
    else
        Log::Warning("CGUtil", "Not a web address: " + std::string(url));
}
}
