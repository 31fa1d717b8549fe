#include "app/player/state_key.h"

std::string SingleKey(std::string_view text) {
    std::string key;
    for (char letter : text) {
        if (letter == '\\') continue;
        // A path that ends in "<<" would add to a list.
        if (letter == '.' || letter == '[' || letter == '<') key += '\\';
        key += letter;
    }
    return key;
}
