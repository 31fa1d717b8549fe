#pragma once
#include <string_view>

// The place in GameConfig that a file of content/Configs stands for: "Cam" for "CameraConfig", "Events.Collection" for
// "CollectionConfig". Empty where it is no section.
std::string_view SectionOfConfigFile(std::string_view name);
