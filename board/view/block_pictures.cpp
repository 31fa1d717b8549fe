/*
 * Finds the picture for a name by asking one source after another, and the first that has one
 * wins. It tries the template of that very name, the name read as a layered block, the general
 * "any" piece, a marker, the name taken apart without prototypes, and last a sprite loaded by
 * name. Catalogue hides where the templates come from: the running manager if it is ready, else
 * the resource file.
 */
#include "board/view/block_pictures.h"
#include "board/model/game_resource_manager.h"
#include "board/obstacles/layered_blocks.h"
#include "board/view/block_view.h"
#include "core/log/assert.h"
#include "engine/base/text.h"
#include "engine/render/renderer.h"

using Prefab = GameResourceManager::Prefab;
using PicturePtr = std::shared_ptr<engine::Picture>;

namespace {
// The templates of all that stands on boards. Outside of levels nobody can make it, but it can be read.
class Catalogue {
public:
    Catalogue() {
        auto* manager = GameResourceManager::instance();
        // With a ready manager _file stays empty, which is how Block and Marker know whom to ask.
        if (manager && manager->IsReady()) return;
        _file = engine::Resources->Load<Template>("Board/GameResources");
        _lists = _file ? _file->Root().Find<GameResourceManager>() : nullptr;
    }
    Prefab Block(std::string_view name) const {
        return _file ? Named(name, _lists->BlockList) : GameResourceManager::instance()->BlockTemplate(name);
    }
    Prefab Marker(std::string_view name) const {
        return _file ? Named(name, _lists->GameObjectList) : GameResourceManager::instance()->GameObjectTemplate(name);
    }

private:
    // Skips empty entries. Null means that no template has the name, and PictureOf turns that into
    // no picture.
    static Prefab Named(std::string_view name, const std::vector<Prefab>& list) {
        auto found = std::ranges::find_if(list, [&](auto& each) { return each && each->Name() == name; });
        return found == list.end() ? nullptr : *found;
    }
    std::shared_ptr<Template> _file;
    Ref<GameResourceManager> _lists;
};

// Its picture as a goal, or another one of its pictures.
PicturePtr PictureOf(const Prefab& block, int place) {
    // The goal picture wins whatever the place. A place outside the list, such as -1 or 5 of three
    // pictures, gives the first one.
    auto view = block ? block->Root().Find<BlockView>() : nullptr;
    if (!view) return {};
    if (view->SpriteForCollection) return view->SpriteForCollection;
    auto& pictures = view->SpritesFromAtlas;
    if (pictures.empty()) return {};
    return pictures[place >= 0 && place < int(pictures.size()) ? std::size_t(place) : 0];
}

// "blue_rocket" is one of the pictures of "any_rocket".
PicturePtr PictureOfGeneralPiece(const Catalogue& catalogue, std::string_view name) {
    // Without an underscore the whole name counts as the colour. "blue_rocket" is cut into "blue"
    // and "_rocket", which makes "any_rocket"; the place is the colour plus one, since the
    // colourless picture is at 0.
    auto end = std::min(name.find('_'), name.size());
    for (int color = 0; color < BlockColorCount; color++)
        if (engine::ToLower(engine::NameOf(BlockColors(color))) == name.substr(0, end))
            return PictureOf(catalogue.Block("any" + std::string(name.substr(end))), color + 1);
    // No colour in front: "rocket" becomes "any_rocket" with its colourless picture.
    return PictureOf(catalogue.Block("any_" + std::string(name)), 0);
}
}

PicturePtr LevelEditorUtil::GetSpriteForBlockType(std::string_view name) {
    // Events that collect count rows and columns alike. The others are goals, which are known by their types.
    constexpr std::pair<std::string_view, std::string_view> others[] = {{"line_breaker", "any_row_breaker"},
                                                                        {"spreadable", "cocoon"},
                                                                        {"obstacle_builder", "web_builder"},
                                                                        {"obstacle_carrier", "spider"}};
    // From here on the replaced name is used, in the message at the end as well.
    for (auto& [other, known] : others)
        if (name == other) name = known;
    Catalogue catalogue;
    auto picture = PictureOf(catalogue.Block(name), 0);
    // Pictures of layered blocks are counted from 0 and hits from 1, so 2 Breaks take the picture
    // at 1.
    if (auto layered = picture ? nullptr : LayeredBlockModel::FromStringName(name))
        picture = PictureOf(catalogue.Block(layered->ShortName()), layered->Breaks - 1);
    if (!picture) picture = PictureOfGeneralPiece(catalogue, name);
    // Markers are searched for a plain sprite, not for a BlockView.
    if (auto marker = picture ? nullptr : catalogue.Marker(name))
        if (auto sprite = marker->Root().Find<engine::Sprite>()) picture = sprite->Image();
    // Outside of levels there are no prototypes to ask.
    if (!picture)
        picture = PictureOf(catalogue.Block(LayeredBlockModel::TypeFromStringName(name)),
                            LayeredBlockModel::BreaksFromStringName(name) - 1);
    // There may be no manager at all, and then the picture stays empty and is reported.
    auto* manager = GameResourceManager::instance();
    if (!picture && manager) picture = manager->LoadSprite(name);
    Assert::That(picture != nullptr, "Could not get sprite for block named: " + std::string(name));
    return picture;
}
