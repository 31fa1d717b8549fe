#pragma once
#include <memory>
#include <string_view>

namespace engine {
class Picture;
}

// The level editor was the first to need it, and adds more to this namespace (tools/editors/level/editor_util.h). This
// works everywhere, without an editor or a level.
namespace LevelEditorUtil {
// The picture by which menus show a block or a marker: the one it has as a goal, else that of the hits in its name, such
// as "ice_2". An unknown name has none, and is logged.
std::shared_ptr<engine::Picture> GetSpriteForBlockType(std::string_view name);
}
