#pragma once
#include <string>
#include <string_view>

// A text as one part of a path, whatever it holds. Backslashes are lost.
std::string SingleKey(std::string_view text);

// A place in the player's state or in that of the device: StateKey("OutfitUnlock", 32) is "OutfitUnlock.32". All parts
// but the first are single keys, so ids from outside may hold dots and brackets.
template <class... Parts> std::string StateKey(std::string_view first, const Parts&... parts) {
    std::string key(first);
    auto add = [&](const auto& part) {
        key += '.';
        if constexpr (requires { std::to_string(part); })
            key += std::to_string(part);
        else
            key += SingleKey(part);
    };
    (add(parts), ...);
    return key;
}
