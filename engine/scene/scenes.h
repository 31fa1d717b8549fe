#pragma once
#include <source_location>
#include <string>
#include <string_view>

// Scenes that come beside the present one are in added_scene.h.

namespace engine {

// Replaces the present scene by the one at content/Scenes/NAME at the end of this frame: first the old objects go, with
// their hooks, then the new ones come. Persistent objects stay, with all below them, and so does what the old ones make
// while they go. Of several calls in a frame the last one counts. False, and the present scene stays: there is no such
// scene.
bool LoadScene(std::string_view name, std::source_location asker = std::source_location::current());

// The name of the present scene. It is empty before the first.
const std::string& SceneName();

// Its number in this run: the first one is 1.
int SceneNumber();
}
