/*
 * Turns text into the number of an enumeration value, read as an integer or looked up name by
 * name, and logs text that fits none.
 */
#include "core/util/enum.h"
#include "core/log/log.h"
#include "engine/base/text.h"

std::optional<int> CGUtil::EnumNumber(const char* written, std::string_view text, engine::Case letters) {
    text = engine::Trimmed(text);
    // A leading sign or digit settles it: what then fails to read as an int is not tried as a
    // name.
    if (!text.empty() && (std::string_view("+-").find(text[0]) != text.npos || (text[0] >= '0' && text[0] <= '9'))) {
        auto number = engine::ToInteger(text);
        return number && std::in_range<int>(*number) ? std::optional(int(*number)) : std::nullopt;
    }
    int sum = 0;
    for (auto name : engine::Split(text, ',')) {
        auto value = engine::EnumValue(written, engine::Trimmed(name), letters);
        if (!value) return {};
        // Values 1 and 4 give 5, and a repeated name changes nothing.
        sum |= *value;
    }
    return sum;
}

void EnumUtil::WarnUnknown(std::string_view text, std::string_view names) {
    Log::Warning("EnumUtil", "'" + std::string(text) + "' is none of " + std::string(names));
}
