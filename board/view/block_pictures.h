#pragma once
#include <memory>
#include <string_view>

namespace engine {
class Picture;
}

namespace LevelEditorUtil {
// The picture by which menus show a block or a marker: the one it has as a goal, else that of the hits in its name, such
// as "ice_2". It needs neither an editor nor a level. An unknown name has none, and is logged.
std::shared_ptr<engine::Picture> GetSpriteForBlockType(std::string_view name);
}
