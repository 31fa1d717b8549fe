#pragma once
#include "engine/base/enum.h"
#include <string_view>

// Values of enumerations from text: a name, several joined by commas as flags are, or a number, which need not have a
// name.

namespace CGUtil {

std::optional<int> EnumNumber(const char* written, std::string_view text, engine::Case letters);

template <class E> E ParseEnum(std::string_view text, E otherwise, bool ignoreCase = false) {
    auto number = EnumNumber(NamesOf(E()), text, ignoreCase ? engine::Case::Ignored : engine::Case::Exact);
    return number ? E(*number) : otherwise;
}
}

struct EnumUtil {
    // False, with a warning, for what is no value; the value is then the one of number 0.
    template <class E> static bool TryParseEnum(std::string_view text, E& value) {
        auto number = CGUtil::EnumNumber(NamesOf(E()), text, engine::Case::Exact);
        value = E(number.value_or(0));
        if (!number) WarnUnknown(text, NamesOf(E()));
        return number.has_value();
    }

private:
    static void WarnUnknown(std::string_view text, std::string_view names);
};
