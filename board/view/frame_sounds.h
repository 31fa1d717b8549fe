#pragma once
#include <string_view>

// However many pieces land or break in one frame, it is one sound. Nine at once would only be louder, and take the
// sources of all others.
void PlayOnceAFrame(std::string_view sound);
