#include "board/model/tile_layers.h"
#include "board/model/tile_model.h"
#include "board/obstacles/collectibles.h"
#include "board/obstacles/containers.h"
#include "board/obstacles/popsicles.h"
#include "board/rules/board_model.h"
#include "engine/base/clock.h"

using enum BlockTypes;

TileModel* TileLayers::Tile() { return static_cast<TileModel*>(this); }

BlockModel& TileLayers::Take(BlockPtr taken, int layer) {
    auto& place = _blocks[std::size_t(layer)];
    if (place && place != taken) RemoveBlockFromLayer(layer);
    place = std::move(taken);
    auto* block = place.get();
    block->BoardPos = BoardPos;
    block->SetMyBoardModel(MyBoardModel);
    block->SetMyTileModel(Tile());
    if (layer == SWAP_LAYER) block->_lock = _lock;
    if (block->Type() == DROP && MyBoardModel) MyBoardModel->Collectibles.ExpectsPets = true;
    if (layer == CONTAINER_LAYER || layer == OBSTACLE_BUILDER_LAYER) UpdateLock();
    Tell();
    return *block;
}

BlockPtr TileLayers::RemoveBlockFromLayer(int layer) {
    auto block = std::exchange(_blocks[std::size_t(layer)], nullptr);
    if (!block) return block;
    // Otherwise another cell has taken it already.
    if (layer == SWAP_LAYER && block->_myTileModel.Raw() == Tile()) block->_lock = CellLock::None;
    if (layer == CONTAINER_LAYER || layer == OBSTACLE_BUILDER_LAYER) UpdateLock();
    Tell();
    return block;
}

void TileLayers::Tell() const {
    if (MyBoardModel) MyBoardModel->Cells.Note(X(), Y(), IsGap());
}

void TileLayers::UpdateLock() {
    _lock = CellLock::None;
    for (int layer : {CONTAINER_LAYER, OBSTACLE_BUILDER_LAYER})
        if (auto* container = On<ContainerModel>(layer)) _lock = std::min(_lock, container->MyLockType());
    if (auto& piece = _blocks[SWAP_LAYER]; piece && piece->_myTileModel == Tile()) piece->_lock = _lock;
}

bool TileLayers::hasGoldBlockingTile(const BlockModel& block) const {
    return HasGold() && block.Type() != SPREADABLE && block.Type() != CONVEYOR_BELT && block.Type() != OBSTACLE_BUILDER;
}

void TileLayers::AddBlock(BlockPtr block, bool tempPlacement, bool force) {
    if (!block || (!force && hasGoldBlockingTile(*block))) return;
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

void TileLayers::SwapPieces(TileLayers& a, TileLayers& b) {
    std::swap(a._blocks[SWAP_LAYER], b._blocks[SWAP_LAYER]);
    for (auto* tile : {&a, &b}) {
        if (auto& piece = tile->_blocks[SWAP_LAYER]) tile->Welcome(*piece);
        tile->Tell();
    }
}

void TileLayers::MovePiece(TileLayers& from, TileLayers& to) {
    to._blocks[SWAP_LAYER] = std::move(from._blocks[SWAP_LAYER]);
    to.Welcome(*to.SwappableBlock());
    from.Tell();
    to.Tell();
}

void TileLayers::Welcome(BlockModel& piece) {
    piece.BoardPos = BoardPos;
    piece._myTileModel = Tile();
    piece._lock = _lock;
    piece.LastMove = int(engine::Time->Frame());
}

void TileLayers::SetCompanionBlock(BlockPtr block) {
    if (block) block->BoardPos = BoardPos;
    _blocks[COMPANION_LAYER] = std::move(block);
}

void TileLayers::SetPopsicleBlock(std::shared_ptr<PopsicleModel> block) {
    if (block) {
        block->BoardPos = BoardPos;
        block->LastMove = int(engine::Time->Frame());
    }
    _blocks[POPSICLE_LAYER] = std::move(block);
}

void TileLayers::SetTransportableBlock(BlockPtr block) {
    if (!block) return RemoveTransportableBlock();
    if (block->Swappable || block->Transportable) {
        Take(block, block->Swappable ? int(SWAP_LAYER) : block->TileLayer);
    } else {
        block->BoardPos = BoardPos;
        block->SetMyBoardModel(MyBoardModel);
        block->SetMyTileModel(Tile());
    }
    block->LastMove = int(engine::Time->Frame());
}

void TileLayers::RemoveTransportableBlock() {
    for (int layer : {SWAP_LAYER, STATIONARY_LAYER, TRANSPORT_LAYER}) RemoveBlockFromLayer(layer);
}

BlockModel* TileLayers::TransportableBlock() const {
    if (auto* piece = SwappableBlock()) return piece;
    auto* stationary = GetBlockFromLayer(STATIONARY_LAYER);
    bool rides = stationary && stationary->IsLayered() && stationary->Transportable;
    return rides ? stationary : GetBlockFromLayer(TRANSPORT_LAYER);
}

void TileLayers::ReplaceBlock(int layer, BlockPtr block, float delay) {
    RemoveBlockFromLayer(layer);
    AddBlock(block);
    ReplaceBlockEvent.Invoke(layer, block.get(), delay);
}

BlockQueue TileLayers::RemoveAllBlocks(std::span<const int> keep) {
    BlockQueue removed;
    for (int layer = 0; layer < LAYERS; layer++)
        if (std::find(keep.begin(), keep.end(), layer) == keep.end())
            if (auto block = RemoveBlockFromLayer(layer)) removed.push_back(std::move(block));
    _myFlower = nullptr;
    SetGold(nullptr);
    return removed;
}

void TileLayers::RemoveFromLayer(int layer, BlockTypes type) {
    if (auto& block = _blocks[std::size_t(layer)]; block && block->Type() == type) RemoveBlockFromLayer(layer);
}

bool TileLayers::IsOccupied() const {
    return std::any_of(_blocks.begin(), _blocks.end(), [](auto& block) { return block != nullptr; });
}

bool TileLayers::HasSameBlocks(const TileLayers* tile) const {
    return tile && std::equal(_blocks.begin(), _blocks.end(), tile->_blocks.begin(),
                              [](auto& a, auto& b) { return a ? a->Equals(b.get()) : !b; });
}
