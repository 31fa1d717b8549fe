#pragma once
#include "board/model/tile_model.h"
#include "board/view/block_view.h"
#include "engine/scene/spawn.h"

class BoardView;
class GoldView;
class PitfallView;
class SpawnerView;

// The views of one cell, one for each layer. A view that went back to its pool reads as none.
class BlockViewsPile {
public:
    BlockViewsPile(int layers, const TileView* tile);
    int Length() const { return int(_blocks.size()); }
    engine::SpawnRef<BlockView>& operator[](int layer) { return _blocks[std::size_t(layer)]; }

private:
    std::vector<engine::SpawnRef<BlockView>> _blocks;
};

// Shows one cell of the board: its ground, and the views of all that stands on it. It makes them from the model, and
// answers what the model of the cell tells.
class TileView : public Component {
public:
    static constexpr int Width = 1, Height = 1;

    void OnDestroyed() override;
    void InitFromTileModel(TileModel& tile, BoardView* board);

    // None once its board is gone.
    TileModel* MyTileModel() const { return _tile.Get(); }
    BoardView* Board() const { return _board.Get(); }
    int X() const { return _tile ? _tile->X() : -1; }
    int Y() const { return _tile ? _tile->Y() : -1; }

    // ------------------------------------------------------------------ Its views
    Ref<BlockView> GetBlockForLayer(int layer) const;
    Ref<BlockView> GetSwappableBlock() const { return GetBlockForLayer(TileModel::SWAP_LAYER); }
    bool HasSwappableBlock() const { return GetSwappableBlock() != nullptr; }
    Ref<BlockView> GetCompanionBlock() const { return GetBlockForLayer(TileModel::COMPANION_LAYER); }
    Ref<BlockView> GetLily() const { return GetBlockForLayer(TileModel::LILY_LAYER); }

    // What a belt carries.
    Ref<BlockView> GetTransportable() const;

    // The view stands on this cell from now on. None empties the layer.
    void SetBlockAtLayer(int layer, Ref<BlockView> view);

    // The same, but the view stays where it is, on its way to this cell.
    void SetSwappableBlock(Ref<BlockView> view);
    void SetTransportable(Ref<BlockView> view);
    void SetLily(Ref<BlockView> view);

    void ExpectBlockAtLayer(int layer, Ref<BlockView> view);

    // Empties the layer if it holds this view.
    void Release(int layer, const BlockView& view);

    // Gives the view back to its pool, and empties the layer.
    void RemoveBlockFromLayer(int layer);
    void RemoveSwappableBlock(float delay);

    // Gives all views and markers back.
    void CleanUp();

    // ------------------------------------------------------------------ Made anew from the model
    void UpdateTileWithBlocks();

    // One layer. A view that is about to break is left alone.
    void UpdateTileForLayer(int layer);
    void UpdateTileWithSwappableBlock(bool ignoreAttachments = false);

    // Its ground, which came or went while the level was made.
    void UpdateGround();

    // What lies around its piece, unless the right view is there already.
    void UpdateTileWithContainers();

    // ------------------------------------------------------------------ Pieces that come: pieces/tile_arrivals.cpp
    // From above, to fall in.
    void OnSpawn(BlockModel& block);
    void SpawnBlockFromRainbow(float delay);
    void SpawnBlockFromBoosterRainbow(float delay);
    void SpawnBlockFromFlyingBonus(float delay);

    // What was hidden on the cell comes out after a delay. It has its place there at once.
    void ShowUncoveredBlock(float delay);

    // A piece that was thrown here. The old one stays until it has landed. Answers the new one, unseen until then.
    Ref<BlockView> AwaitBlock();

    Ref<BlockView> CreateAndAnimateBlock(bool ignoreAttachment);

    // ------------------------------------------------------------------ How it looks: pieces/tile_looks.cpp
    void TileLightUp();

    // Its piece has another colour.
    void ColorChange();

    // Fades the cell with all that stands on it. Without hideTiles its ground and its border stay.
    void SetInactive(bool hideTiles, float alpha, bool animate);
    void SetActive(bool animate);

    // One text for each side. An empty one leaves the side open, others name the corners to add.
    void SetBorders(std::string_view top, std::string_view right, std::string_view bottom, std::string_view left);
    void RemoveBorders();
    void ToggleMatchProbability(bool show);

    // The eight around it, column by column.
    std::vector<Ref<TileView>> GetSurroundingTiles() const;

    const Ref<engine::Sprite>& MySpriteRenderer() const { return _ground; }
    engine::SpawnRef<GoldView> MyGold, MyFlower;
    engine::SpawnRef<PitfallView> MyPitFall;
    engine::SpawnRef<SpawnerView> SpawnerTop;
    engine::SpawnRef<SpriteObject> InvisibleBrick, NoShuffleIcon, NoReplaceIcon, CompanionTile;

private:
    void RegisterForEvents(bool on);
    Ref<BlockView> SpawnView(BlockModel& block);
    Ref<BlockView> SpawnSwappableBlock(bool ignoreAttachments);
    void ShowOnLayer(int layer, BlockModel& block);
    void ShrinkIntoGateway();
    void ShowMarkers();
    void RemoveLeftOvers();

    void OnReplaceBlock(int layer, BlockModel* block, float delay);
    void onGatewayWarpIn(BlockModel* block);
    void onCoverAddedFromCannon(float delay);
    void onIceFromZoomCloud(float delay);
    void OnSwappableBlockChanged() { UpdateTileWithSwappableBlock(); }
    void OnAddGrass(float delay);
    void OnTileLightUp(float delay);

    Ref<engine::Sprite> createBorder(const char* spriteName, Vector3 position, float angle);
    void CreateStraightBorder(std::string_view side, Vector3 position, float angle, std::string_view from,
                              std::string_view to);
    void FadeTo(float alpha, bool hideTiles, bool animate);

    Ref<TileModel> _tile;
    Ref<BoardView> _board;
    std::unique_ptr<BlockViewsPile> _blocks;
    Ref<engine::Sprite> _ground;
};
