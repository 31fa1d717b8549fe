/*
 * Puts pictures on the meshes of pieces and colours the shards of broken ones. For a line breaker,
 * type and colour lead to a cell of a shared texture, and the cell leads to the scale and offset
 * of the material; other pictures are handed to each renderer as they are. Shards get either a
 * plain start colour or a gradient on a copied material, both chosen by the colour of the piece.
 */
#include "board/view/effects/game_piece_model.h"
#include "core/util/display.h"
#include "effects/particle_manager.h"
#include "engine/render/particles.h"

static const Register<SpriteMeshTexture> spriteMeshTexture("SpriteMeshTexture");
static const Register<GamePieceModel> gamePieceModel("GamePieceModel");
static const Register<GamePieceBreakColorTint> gamePieceBreakColorTint("GamePieceBreakColorTint");

void SpriteMeshTexture::Describe(Fields& fields) { ENGINE_FIELDS(DefaultSprite); }

void SpriteMeshTexture::SetSprite(const std::shared_ptr<engine::Picture>& sprite) {
    CGUtil::AssignSpriteToMeshRenderer(Object().Find<engine::Renderer>(), sprite);
}

// ---------------------------------------------------------------------- Its place in the texture

void GamePieceModel::Describe(Fields& fields) { ENGINE_FIELDS(Renderers); }

std::optional<GamePieceModel::AtlasCell> GamePieceModel::GetAtlasCoordinates(BlockTypes type, BlockColors color) {
    // Without a cell, AssignAtlasTexture leaves the materials as they are.
    if (type != BlockTypes::COLUMN_BREAKER && type != BlockTypes::ROW_BREAKER) return {};
    // The row breaker of each colour stands to the right of its column breaker.
    int next = type == BlockTypes::ROW_BREAKER;
    // The cells in use span columns 3 to 6 and rows 0 to 2. A red row breaker gets {3 + 1, 0} =
    // {4, 0}, a yellow column breaker {5, 0}.
    switch (color) {
    case BlockColors::BLUE: return AtlasCell{3 + next, 2};
    case BlockColors::RED: return AtlasCell{3 + next, 0};
    case BlockColors::GREEN: return AtlasCell{5 + next, 2};
    case BlockColors::ORANGE: return AtlasCell{5 + next, 1};
    case BlockColors::PURPLE: return AtlasCell{3 + next, 1};
    case BlockColors::YELLOW: return AtlasCell{5 + next, 0};
    default: return {};
    }
}

void GamePieceModel::SetMaterialTiling(engine::Material& material, const std::optional<AtlasCell>& atlasCoords) {
    constexpr auto property = "_MainTex";
    auto texture = material.TextureOf(property);
    // Width and height are divisors below, so a texture without a size changes nothing.
    if (!atlasCoords || !texture || texture->Width() <= 0 || texture->Height() <= 0) return;
    constexpr float size = GAME_PIECE_RESOLUTION;
    float width = float(texture->Width()), height = float(texture->Height());
    auto [column, row] = *atlasCoords;
    material.SetTextureScale(property, {size / width, size / height});
    // Rows count from the top but the offset from the bottom, so row + 1 leads to the lower edge
    // of the cell. In a texture of 1024 by 512, cell {4, 2} begins at 544 / 1024 = 0.531 across
    // and (512 - 408) / 512 = 0.203 up.
    material.SetTextureOffset(property,
                              {float(column) * size / width, (ATLAS_HEIGHT - float(row + 1) * size) / height});
}

void GamePieceModel::AssignAtlasTexture(BlockTypes type, BlockColors color) {
    auto cell = GetAtlasCoordinates(type, color);
    for (auto& renderer : Renderers)
        if (cell && renderer && renderer->SharedMaterial()) SetMaterialTiling(renderer->OwnMaterial(), cell);
}

void GamePieceModel::AssignSpriteTexture(const std::shared_ptr<engine::Picture>& sprite) {
    for (auto& renderer : Renderers) CGUtil::AssignSpriteToMeshRenderer(renderer, sprite);
}

// ---------------------------------------------------------------------- Shards

void GamePieceBreakColorTint::Describe(Fields& fields) {
    ENGINE_FIELDS(BrokenPieces, LargeBrokenPieces, LargeBrokenPieceMaterial, EffectColorBlue, EffectColorRed,
                  EffectColorGreen, EffectColorYellow, EffectColorOrange, EffectColorPurple);
}

void GamePieceBreakColorTint::SetEffectsColor(BlockColors color) {
    for (auto& shards : BrokenPieces)
        if (shards) shards->StartColors = {GetEffectColor(color)};
    if (!LargeBrokenPieceMaterial) return;
    // The gradient is set on a copy, so the material in the field keeps its own. Each call copies
    // afresh from that field, never from an earlier tint.
    _largeBrokenPieceMaterial = LargeBrokenPieceMaterial->Copy();
    auto gradient = GetGradientTexture(color);
    // Without a gradient the large shards keep the material that they have, while the small ones
    // are tinted already.
    if (!gradient) return;
    _largeBrokenPieceMaterial->SetTexture("_GradientTex", gradient);
    for (auto& shards : LargeBrokenPieces)
        if (shards) shards->SetSharedMaterial(_largeBrokenPieceMaterial);
}

Color GamePieceBreakColorTint::GetEffectColor(BlockColors color) const {
    switch (color) {
    case BlockColors::BLUE: return EffectColorBlue;
    case BlockColors::RED: return EffectColorRed;
    case BlockColors::GREEN: return EffectColorGreen;
    case BlockColors::ORANGE: return EffectColorOrange;
    case BlockColors::PURPLE: return EffectColorPurple;
    case BlockColors::YELLOW: return EffectColorYellow;
    default: return {0, 0, 0, 1};
    }
}

std::shared_ptr<engine::Texture> GamePieceBreakColorTint::GetGradientTexture(BlockColors color) {
    auto manager = ParticleManager::instance();
    // The gradients belong to the particle manager; without it there is none for any colour.
    if (!manager) return {};
    switch (color) {
    case BlockColors::BLUE: return manager->BrokenGamePieceGradientBlue;
    case BlockColors::RED: return manager->BrokenGamePieceGradientRed;
    case BlockColors::GREEN: return manager->BrokenGamePieceGradientGreen;
    case BlockColors::ORANGE: return manager->BrokenGamePieceGradientOrange;
    case BlockColors::PURPLE: return manager->BrokenGamePieceGradientPurple;
    case BlockColors::YELLOW: return manager->BrokenGamePieceGradientYellow;
    default: return {};
    }
}
