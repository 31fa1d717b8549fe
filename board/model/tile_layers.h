#pragma once
#include "board/model/block_stack.h"
#include <span>

class GoldModel;
class PitfallModel;
class PopsicleModel;

// What the view of a cell hears. A delay is in seconds.
struct TileEvents {
    // The layer, the new block, the delay.
    BoardEvent<int, BlockModel*, float> ReplaceBlockEvent;
    BoardEvent<float> AddGrassEvent, AddCoverFromCannonEvent, AddIceFromZoomEvent, TileLightUpEvent;

    // Its piece changed in place.
    BoardEvent<> SwappableBlockChanged;
    BoardEvent<BlockModel*> GatewayWarpInEvent;

    // Whoever places the piece raises these.
    BoardEvent<float> SpawnBlockFromRainbowEvent, SpawnBlockFromBoosterRainbowEvent, SpawnBlockFromFlyingBonusEvent;
};

// The sixteen layers of a cell, with a block at most on each, and what else can lie there: gold, a flower, a pitfall. A
// cell that holds gold takes only what can lie with gold, unless forced.
class TileLayers : public engine::Owner {
public:
    enum Layer {
        // The piece: what matches, and what takes its place.
        SWAP_LAYER = 0,
        COMPANION_LAYER = 1,
        TRANSPORT_LAYER = 3,
        WAY_POINT_LAYER = 4,
        CONVEYOR_LAYER = 5,
        // What excludes a piece.
        STATIONARY_LAYER = 6,
        ICE_LAYER = 8,
        WAFFLE_LAYER = 9,
        // What lies around the piece.
        CONTAINER_LAYER = 11,
        POPSICLE_LAYER = 12,
        OBSTACLE_BUILDER_LAYER = 13,
        GRASS_LAYER = 14,
        LILY_LAYER = 15,
        LAYERS = BlockStack::Layers
    };

    Vector2Int BoardPos;
    int X() const { return BoardPos.x; }
    int Y() const { return BoardPos.y; }

    // The board that owns the cell.
    BoardModel* MyBoardModel = nullptr;

    // Puts the block on its own layer. A piece and a stationary block push each other out, unless it lies there only for
    // the moment.
    void AddBlock(BlockPtr block, bool tempPlacement = false, bool force = false);
    void SetBlockOnLayer(BlockPtr block, int layer);

    // These empty the layer if there is no block.
    void SetSwappableBlock(BlockPtr block);
    void SetCompanionBlock(BlockPtr block);
    void SetPopsicleBlock(std::shared_ptr<PopsicleModel> block);
    void SetTransportableBlock(BlockPtr block);

    // The view of the cell shows it after the delay.
    void ReplaceBlock(int layer, BlockPtr block, float delay);
    EventSet<TileEvents> Events;

    // Answers what lay there.
    BlockPtr RemoveBlockFromLayer(int layer);
    BlockPtr RemoveBlock() { return RemoveBlockFromLayer(SWAP_LAYER); }

    // Answers what a belt carries away.
    BlockPtr RemoveTransportableBlock();
    BlockQueue RemoveAllBlocks(std::span<const int> keep = {});

    // The pieces change places, as for a trial: gold doesn't count, and both are stamped with the frame.
    static void SwapPieces(TileLayers& a, TileLayers& b);

    // The piece goes on to a cell of the same board that is open for it.
    static void MovePiece(TileLayers& from, TileLayers& to);

    BlockModel* GetBlockFromLayer(int layer) const { return _blocks.Get(layer); }
    bool IsOccupied() const { return !_blocks.Empty(); }
    bool HasMoreThanPiece() const { return _blocks.HasMoreThanPiece(); }

    // Asks about each block, from the highest layer down, until the operation answers true. Answers whether it did.
    template <class F> bool AnyBlockFromTop(F&& op) const { return _blocks.AnyFromTop(op); }
    bool HasSameBlocks(const TileLayers* tile) const;

    BlockModel* SwappableBlock() const { return _blocks.Get(SWAP_LAYER); }

    // For whoever goes on with the piece after a hit.
    BlockPtr KeepPiece() const { return _blocks.Keep(SWAP_LAYER); }

    // Whether there is a piece that nothing contains.
    bool HasSwappableBlock() const { return _blocks.Has(SWAP_LAYER) && !_blocks.Has(CONTAINER_LAYER); }

    // Something has changed that falls, matches or moves ask about. The board has to know.
    void Tell() const;

    // Whether something lies around the piece so that it can't match.
    bool HidesPiece() const { return _lock == CellLock::Hidden; }

    // What a belt would carry away.
    BlockModel* TransportableBlock() const;

    void SetGold(std::shared_ptr<GoldModel> gold);
    void SetFlower(std::shared_ptr<GoldModel> flower);
    void SetPitFall(std::shared_ptr<PitfallModel> pitfall);
    const std::shared_ptr<GoldModel>& MyGold() const { return MyFinds().gold; }
    const std::shared_ptr<GoldModel>& MyFlower() const { return MyFinds().flower; }
    const std::shared_ptr<PitfallModel>& MyPitFall() const { return MyFinds().pitfall; }
    bool HasGold() const { return _finds && _finds->gold; }
    bool HasFlower() const { return _finds && _finds->flower; }

protected:
    explicit TileLayers(Vector2Int cell) : BoardPos(cell) {}
    TileLayers(const TileLayers& from) : Owner(from), BoardPos(from.BoardPos), _blocks(from._blocks) {}

    // The block of a layer, when it is a T.
    template <class T> T* On(int layer) const {
        auto* block = GetBlockFromLayer(layer);
        return block ? dynamic_cast<T*>(block) : nullptr;
    }
    void RemoveFromLayer(int layer, BlockTypes type);

private:
    // Every cell is a TileModel.
    const TileModel* Tile() const;
    bool hasGoldBlockingTile(const BlockModel& block) const;

    // Puts it there, tells it so and answers it.
    BlockModel& Take(BlockPtr taken, int layer);

    // Whether the block still stands here. Otherwise another cell has taken it already.
    bool IsHomeOf(const BlockModel& block) const;

    // A block has come there or gone.
    void LayerChanged(int layer);
    void UpdateLock();

    // The piece is here now.
    void Welcome(BlockModel& piece);

    // What can lie there besides. Few cells have any, so it takes room only where it does.
    struct Finds {
        std::shared_ptr<GoldModel> gold, flower;
        std::shared_ptr<PitfallModel> pitfall;
    };
    const Finds& MyFinds() const { return _finds ? *_finds : Nothing; }
    template <class T> void Lay(std::shared_ptr<T> Finds::*place, std::shared_ptr<T> find);
    static const Finds Nothing;
    std::unique_ptr<Finds> _finds;

protected:
    // What follows, here and in the classes below, lies in the room that it leaves.
    [[no_unique_address]] BlockStack _blocks;

    // The strictest lock of what lies around the piece.
    CellLock _lock = CellLock::None;
};
