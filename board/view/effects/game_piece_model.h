#pragma once
#include "core/constants/piece_kinds.h"
#include "core/engine.h"
#include <array>
#include <optional>

namespace engine {
class Emitter;
class Material;
class Picture;
class Renderer;
class Texture;
}

// Shows a picture on the mesh beside it.
class SpriteMeshTexture : public Component {
public:
    void Describe(Fields& fields) override;
    void OnCreated() override { SetSprite(DefaultSprite); }
    void SetSprite(const std::shared_ptr<engine::Picture>& sprite);
    std::shared_ptr<engine::Picture> DefaultSprite;
};

// The solid model of a piece. It takes its picture from a texture that holds all line breakers side by side.
class GamePieceModel : public Component {
public:
    // Of one piece in the texture, and of the texture, in pixels.
    static constexpr int GAME_PIECE_RESOLUTION = 136;
    static constexpr float ATLAS_HEIGHT = 512;

    void Describe(Fields& fields) override;

    // The column and the row, counted from the top. None for pieces that aren't line breakers of a colour.
    using AtlasCell = std::array<int, 2>;
    static std::optional<AtlasCell> GetAtlasCoordinates(BlockTypes type, BlockColors color);
    static void SetMaterialTiling(engine::Material& material, const std::optional<AtlasCell>& atlasCoords);

    void AssignAtlasTexture(BlockTypes type, BlockColors color);
    void AssignSpriteTexture(const std::shared_ptr<engine::Picture>& sprite);

    std::vector<Ref<engine::Renderer>> Renderers;
};

// Gives the shards of an effect the colour of the piece that breaks.
class GamePieceBreakColorTint : public Component {
public:
    void Describe(Fields& fields) override;
    void SetEffectsColor(BlockColors color);

    // Black for a piece without a colour.
    Color GetEffectColor(BlockColors color) const;
    static std::shared_ptr<engine::Texture> GetGradientTexture(BlockColors color);

    // Small shards are tinted. Large ones go through the colours of the piece from its edge to its light.
    std::vector<Ref<engine::Emitter>> BrokenPieces, LargeBrokenPieces;
    std::shared_ptr<engine::Material> LargeBrokenPieceMaterial;

    Color EffectColorBlue, EffectColorRed, EffectColorGreen, EffectColorYellow, EffectColorOrange, EffectColorPurple;

private:
    std::shared_ptr<engine::Material> _largeBrokenPieceMaterial;
};
