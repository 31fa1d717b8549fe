/*
 * Lays blocks on the layers of a cell and takes them off, while block, cell and board keep
 * agreeing. Take and RemoveBlockFromLayer both end in LayerChanged, which renews the lock if
 * something around the piece changed and notes the cell on the board where that matters. Swaps,
 * moves, companions and popsicles write to the stack directly and stamp the block themselves.
 * Gold, flower and pitfall lie outside the stack.
 */
#include "board/model/tile_layers.h"
#include "board/model/tile_model.h"
#include "board/obstacles/collectibles.h"
#include "board/obstacles/containers.h"
#include "board/obstacles/popsicles.h"
#include "board/rules/board_model.h"
#include "engine/base/clock.h"

using enum BlockTypes;

const TileModel* TileLayers::Tile() const { return static_cast<const TileModel*>(this); }

// The old block leaves through RemoveBlockFromLayer, so a piece that still belongs here loses its
// lock; laying the same block again skips that. The new one must be in the stack before
// LayerChanged, since UpdateLock reads containers from there.
BlockModel& TileLayers::Take(BlockPtr taken, int layer) {
    auto* block = taken.get();
    if (auto* before = GetBlockFromLayer(layer); before && before != block) RemoveBlockFromLayer(layer);
    _blocks.Set(layer, std::move(taken));
    block->BoardPos = BoardPos;
    block->_myBoardModel = MyBoardModel;
    if (layer == SWAP_LAYER) block->_lock = _lock;
    if (block->Type() == DROP && MyBoardModel) MyBoardModel->Collectibles.ExpectsPets = true;
    LayerChanged(layer);
    return *block;
}

bool TileLayers::IsHomeOf(const BlockModel& block) const {
    return block.BoardPos == BoardPos && block._myBoardModel.Raw() == MyBoardModel;
}

BlockPtr TileLayers::RemoveBlockFromLayer(int layer) {
    auto block = _blocks.Take(layer);
    if (!block) return block;
    // A piece that another cell has taken already carries that cell's lock, which must not be
    // cleared from here.
    if (layer == SWAP_LAYER && IsHomeOf(*block)) block->_lock = CellLock::None;
    LayerChanged(layer);
    return block;
}

void TileLayers::Tell() const {
    if (MyBoardModel) MyBoardModel->Cells.Note(X(), Y(), Tile()->IsGap());
}

void TileLayers::LayerChanged(int layer) {
    bool isAround = layer == CONTAINER_LAYER || layer == OBSTACLE_BUILDER_LAYER;
    if (isAround) UpdateLock();
    // On all others a block only lies there.
    if (isAround || layer == SWAP_LAYER || layer == STATIONARY_LAYER) Tell();
}

void TileLayers::UpdateLock() {
    _lock = CellLock::None;
    // std::min keeps the strictest lock, so stricter ones need lower values and None the highest.
    // Starting from None each time lifts the lock once the last container is gone.
    for (int layer : {CONTAINER_LAYER, OBSTACLE_BUILDER_LAYER})
        if (auto* container = On<ContainerModel>(layer)) _lock = std::min(_lock, container->MyLockType());
    if (auto* piece = SwappableBlock(); piece && IsHomeOf(*piece)) piece->_lock = _lock;
}

bool TileLayers::hasGoldBlockingTile(const BlockModel& block) const {
    return HasGold() && block.Type() != SPREADABLE && block.Type() != CONVEYOR_BELT && block.Type() != OBSTACLE_BUILDER;
}

void TileLayers::AddBlock(BlockPtr block, bool tempPlacement, bool force) {
    if (!block || (!force && hasGoldBlockingTile(*block))) return;
    // Read before the move empties the pointer.
    int layer = block->TileLayer;
    Take(std::move(block), layer);
    if (tempPlacement) return;
    if (layer == SWAP_LAYER) RemoveBlockFromLayer(STATIONARY_LAYER);
    if (layer == STATIONARY_LAYER) RemoveBlockFromLayer(SWAP_LAYER);
}

void TileLayers::SetBlockOnLayer(BlockPtr block, int layer) {
    if (!block || layer < 0 || layer >= LAYERS || hasGoldBlockingTile(*block)) return;
    Take(std::move(block), layer).LastMove = int(engine::Time->Frame());
}

void TileLayers::SetSwappableBlock(BlockPtr block) {
    if (HasGold()) return;
    if (!block) {
        RemoveBlock();
        return;
    }
    Take(std::move(block), SWAP_LAYER).LastMove = int(engine::Time->Frame());
}

constinit const TileLayers::Finds TileLayers::Nothing;

template <class T> void TileLayers::Lay(std::shared_ptr<T> Finds::*place, std::shared_ptr<T> find) {
    // Clearing a find where there never was one allocates nothing.
    if (!_finds && !find) return;
    if (!_finds) _finds = std::make_unique<Finds>();
    (*_finds).*place = std::move(find);
}
void TileLayers::SetGold(std::shared_ptr<GoldModel> gold) {
    Lay(&Finds::gold, std::move(gold));
    Tell();
}
void TileLayers::SetFlower(std::shared_ptr<GoldModel> flower) { Lay(&Finds::flower, std::move(flower)); }
void TileLayers::SetPitFall(std::shared_ptr<PitfallModel> pitfall) { Lay(&Finds::pitfall, std::move(pitfall)); }

void TileLayers::SwapPieces(TileLayers& a, TileLayers& b) {
    if (&a == &b) return;
    // This bypasses Take, so Welcome and Tell make up for it. Welcome doesn't set the board
    // pointer, so both cells must belong to one board.
    BlockStack::SwapPieces(a._blocks, b._blocks);
    for (auto* tile : {&a, &b}) {
        if (auto* piece = tile->SwappableBlock()) tile->Welcome(*piece);
        tile->Tell();
    }
}

inline void TileLayers::Welcome(BlockModel& piece) {
    piece.BoardPos = BoardPos;
    piece._lock = _lock;
    piece.LastMove = int(engine::Time->Frame());
}

// The source must hold a piece and the target none: the target's piece is dereferenced after the
// swap, and one that came back to the source would keep its old position and lock.
void TileLayers::MovePiece(TileLayers& from, TileLayers& to) {
    BlockStack::SwapPieces(from._blocks, to._blocks);
    to.Welcome(*to.SwappableBlock());
    auto& cells = to.MyBoardModel->Cells;
    cells.Note(from.X(), from.Y(), from.Tile()->IsGap());
    cells.Note(to.X(), to.Y(), false);
}

void TileLayers::SetCompanionBlock(BlockPtr block) {
    if (block) block->BoardPos = BoardPos;
    _blocks.Set(COMPANION_LAYER, std::move(block));
}

void TileLayers::SetPopsicleBlock(std::shared_ptr<PopsicleModel> block) {
    if (block) {
        block->BoardPos = BoardPos;
        block->LastMove = int(engine::Time->Frame());
    }
    _blocks.Set(POPSICLE_LAYER, std::move(block));
}

void TileLayers::SetTransportableBlock(BlockPtr block) {
    if (!block) {
        RemoveTransportableBlock();
        return;
    }
    // A swappable block goes to the piece layer whatever its own layer says. One that is neither
    // swappable nor transportable gets position and board, but lies on no layer.
    if (block->Swappable || block->Transportable) {
        Take(block, block->Swappable ? int(SWAP_LAYER) : block->TileLayer);
    } else {
        block->BoardPos = BoardPos;
        block->SetMyBoardModel(MyBoardModel);
    }
    block->LastMove = int(engine::Time->Frame());
}

BlockPtr TileLayers::RemoveTransportableBlock() {
    // Mostly there is only a piece.
    if (!_blocks.HasAny(STATIONARY_LAYER, TRANSPORT_LAYER)) return RemoveBlock();
    // Chosen before the loop, since emptying the layers changes the answer. The loop empties all
    // three but returns only this block: with a piece and a transport block there, the piece comes
    // back.
    auto* carried = TransportableBlock();
    BlockPtr taken;
    for (int layer : {SWAP_LAYER, STATIONARY_LAYER, TRANSPORT_LAYER})
        if (auto block = RemoveBlockFromLayer(layer); block.get() == carried) taken = std::move(block);
    return taken;
}

BlockModel* TileLayers::TransportableBlock() const {
    if (auto* piece = SwappableBlock()) return piece;
    auto* stationary = GetBlockFromLayer(STATIONARY_LAYER);
    bool rides = stationary && stationary->IsLayered() && stationary->Transportable;
    return rides ? stationary : GetBlockFromLayer(TRANSPORT_LAYER);
}

void TileLayers::ReplaceBlock(int layer, BlockPtr block, float delay) {
    RemoveBlockFromLayer(layer);
    // Passes a copy of the pointer, so the block is still alive for the event.
    AddBlock(block);
    Events.Invoke(&TileEvents::ReplaceBlockEvent, layer, block.get(), delay);
}

BlockQueue TileLayers::RemoveAllBlocks(std::span<const int> keep) {
    BlockQueue removed;
    for (int layer = 0; layer < LAYERS; layer++)
        if (std::find(keep.begin(), keep.end(), layer) == keep.end())
            if (auto block = RemoveBlockFromLayer(layer)) removed.push_back(std::move(block));
    // A pitfall stays.
    SetFlower(nullptr);
    SetGold(nullptr);
    return removed;
}

void TileLayers::RemoveFromLayer(int layer, BlockTypes type) {
    if (auto* block = GetBlockFromLayer(layer); block && block->Type() == type) RemoveBlockFromLayer(layer);
}

bool TileLayers::HasSameBlocks(const TileLayers* tile) const {
    for (int layer = 0; tile && layer < LAYERS; layer++) {
        auto *mine = GetBlockFromLayer(layer), *other = tile->GetBlockFromLayer(layer);
        if (mine ? !mine->Equals(other) : other != nullptr) return false;
    }
    // A null tile skips the loop and answers false here.
    return tile;
}
