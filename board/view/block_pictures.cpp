#include "board/view/block_pictures.h"
#include "board/model/game_resource_manager.h"
#include "board/obstacles/layered_blocks.h"
#include "board/view/block_view.h"
#include "core/log/assert.h"
#include "engine/base/text.h"
#include "engine/render/renderer.h"

using PicturePtr = std::shared_ptr<engine::Picture>;

static PicturePtr PictureOf(const GameResourceManager::Prefab& block, std::size_t place) {
    auto view = block ? block->Root().Find<BlockView>() : nullptr;
    if (!view) return {};
    if (view->SpriteForCollection) return view->SpriteForCollection;
    auto& pictures = view->SpritesFromAtlas;
    if (pictures.empty()) return {};
    return pictures[place < pictures.size() ? place : 0];
}

// "blue_rocket" is one of the pictures of "any_rocket".
static PicturePtr PictureOfGeneralPiece(const GameResourceManager& manager, std::string_view name) {
    auto end = std::min(name.find('_'), name.size());
    for (int color = 0; color < BlockColorCount; color++)
        if (engine::ToLower(engine::NameOf(BlockColors(color))) == name.substr(0, end))
            return PictureOf(manager.BlockTemplate("any" + std::string(name.substr(end))), std::size_t(color + 1));
    return PictureOf(manager.BlockTemplate("any_" + std::string(name)), 0);
}

PicturePtr LevelEditorUtil::GetSpriteForBlockType(std::string_view name) {
    auto* manager = GameResourceManager::instance();
    Assert::That(manager, "GameResource manager is null");
    if (!manager) return {};
    auto picture = PictureOf(manager->BlockTemplate(name), 0);
    if (auto layered = picture ? nullptr : LayeredBlockModel::FromStringName(name))
        picture =
            PictureOf(manager->BlockTemplate(layered->ShortName()), std::size_t(std::max(0, layered->Breaks - 1)));
    if (!picture) picture = PictureOfGeneralPiece(*manager, name);
    if (auto marker = picture ? nullptr : manager->GameObjectTemplate(name))
        if (auto sprite = marker->Root().Find<engine::Sprite>()) picture = sprite->Image();
    if (!picture) picture = manager->LoadSprite(name);
    Assert::That(picture != nullptr, "Could not get sprite for block named: " + std::string(name));
    return picture;
}
