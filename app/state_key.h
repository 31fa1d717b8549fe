#pragma once
#include <string>
#include <string_view>

// A place in the player's state: StateKey("main.tutDone", "Swap") is "main.tutDone.Swap".
template <class... Parts> std::string StateKey(std::string_view first, const Parts&... parts) {
    std::string key(first);
    ((key += '.', key += parts), ...);
    return key;
}
