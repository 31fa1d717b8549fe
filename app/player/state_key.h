#pragma once
#include <string>
#include <string_view>

// A place in the player's state: StateKey("OutfitUnlock", 32) is "OutfitUnlock.32".
template <class... Parts> std::string StateKey(std::string_view first, const Parts&... parts) {
    std::string key(first);
    auto add = [&](const auto& part) {
        key += '.';
        if constexpr (requires { std::to_string(part); })
            key += std::to_string(part);
        else
            key += part;
    };
    (add(parts), ...);
    return key;
}
