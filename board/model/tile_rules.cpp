/*
 * Answers what the rules ask of a cell: whether it can take a piece, grass, a vine, a hit or a
 * rocket. Each answer is worked out anew from the layers, the gold and the flags of the cell, and
 * nothing here changes them. IsOpenForFallIn also looks at the cells below, through the board.
 */
#include "board/model/tile_rules.h"
#include "board/obstacles/conveyors.h"
#include "board/obstacles/cover_cannons.h"
#include "board/obstacles/generators.h"
#include "board/obstacles/hiders.h"
#include "board/obstacles/large_obstacles.h"
#include "board/obstacles/popsicles.h"
#include "board/obstacles/timed_blocks.h"
#include "board/obstacles/vines.h"
#include "board/obstacles/waypoints.h"
#include "board/rules/board_model.h"

using enum BlockTypes;

namespace {
bool IsOf(const BlockModel* block, BlockTypes type) { return block && block->Type() == type; }
}

bool TileRules::IsSwapLayerExposed() const {
    return !HasStationaryBlock() && !HasFlanBlock() && !HasBlockHider() && !HasCage();
}
bool TileRules::CanHaveGrass() const { return Active && !InvisibleBrick && !HasConveyor() && !GetMagicHat(); }
bool TileRules::CanHaveVine() const {
    return HasWaffleLayer() && !ContainerBlock() && !HasStationaryBlock() && !HasBlockHider() && !HasFlanBlock() &&
           !HasGold() && !HasCompanionBlock();
}
bool TileRules::CanHaveRandomShade() const {
    auto* piece = SwappableBlock();
    auto* amulet = GetMiniAmulet();
    // NONE means that no colour has been chosen yet.
    return (piece && piece->Matchable() && piece->Color == BlockColors::NONE) ||
           (amulet && amulet->Color == BlockColors::NONE);
}

// A piece comes in from above when the cell can take one, or will be able to because something below is still to fall.
bool TileRules::IsOpenForFallIn() const {
    if (HasGold()) return false;
    if (IsOpen()) return true;
    // Inactive cells are passed over and don't end the search. If the cell at y = 5 is full and an
    // active one at y = 2 has no free piece, the answer is true. A contained piece isn't free for
    // HasSwappableBlock.
    for (int y = Y() - 1; MyBoardModel && y >= 0; y--) {
        auto* below = MyBoardModel->GetTile(X(), y);
        if (below && below->Active && !below->HasSwappableBlock()) return true;
    }
    return false;
}
bool TileRules::IsOpenForWarpIn() const {
    return !HasStationaryBlock() && !SwappableBlock() && !HasGold() && !HasCompanionBlock();
}
bool TileRules::CanHoldSwappableBlock() const {
    return Active && !InvisibleBrick && !HasCompanionBlock() && !HasStationaryBlock() && !HasGold();
}
bool TileRules::IsSwappable() const {
    if (IsInteractionDisabled || !Active || InvisibleBrick || HasGold() || _hasBlanket) return false;
    // An empty cell counts as well, as long as nothing else takes up the place.
    return HasMovablePiece() ||
           (!SwappableBlock() && !HasStationaryBlock() && !ContainerBlock() && !BuilderBlock() && !HasCompanionBlock());
}
bool TileRules::TakesHits() const {
    if (!Active || _hasBlanket) return false;
    // Keeps to the order in which TileModel::Break hands on a hit. A rainbow alone answers false,
    // a rainbow on ice true because of the ice.
    if (BuilderBlock() || ContainerBlock()) return true;
    // Only colours fill a pie.
    if (HasStationaryBlock()) return !HasColoredPie();
    // Neither a rainbow nor a pet breaks.
    bool hasPiece = SwappableBlock() && !SwappableBlock()->IsRainbow() && !HasDropBlock();
    return hasPiece || HasIceLayer() || HasWaffleLayer();
}
bool TileRules::IsPenetrable() const {
    // An empty cell is penetrable.
    return !AnyBlockFromTop([](BlockModel& block) { return !block.IsPenetrable(); });
}
bool TileRules::CanShuffleTile(const TileRules& tile) {
    return tile.Active && tile.CanShuffle && !tile._hasBlanket && !tile.HasGold();
}
bool TileRules::IsValidBuildTile(const TileRules* tile) {
    // An ordinary piece is no obstacle to building. Flan and hider are looked for on the piece
    // layer, apart from the stationary check.
    return tile && tile->Active && !tile->InvisibleBrick && !tile->HasCage() && !tile->HasStationaryBlock() &&
           !IsOf(tile->SwappableBlock(), FLAN) && !IsOf(tile->SwappableBlock(), BLOCK_HIDER);
}
bool TileRules::HasWaffleWithObstacle() const {
    return HasWaffleLayer() && (GetRocksBlock() || HasFlanBlock() || HasCage());
}
bool TileRules::HasCoverWithObstacle() const {
    return HasIceLayer() && (GetRocksBlock() || HasFlanBlock() || HasCage() || GetCoverCannon());
}
bool TileRules::IsTargetableByRocket() const {
    if (!Active || _hasBlanket) return false;
    // A broken block is already on its way out and draws no rocket.
    auto open = [](const BlockModel* block) { return block && !block->Broken; };
    auto* piece = SwappableBlock();
    if (open(piece) && piece->Breakable()) return true;
    if (HasDropBlock() || open(GetIceBlock()) || open(WaffleBlock()) || open(ContainerBlock())) return true;
    // What follows concerns the stationary layer, and the last line dereferences its block, so
    // this check must stay ahead of it.
    if (!_blocks.Has(STATIONARY_LAYER)) return false;
    if (HasGenerator() || GetMagicHat() || open(GetRocksBlock()) || open(GetBox()) || open(GetStatue())) return true;
    return HasLargeObstacle() && GetBlockFromLayer(STATIONARY_LAYER)->Type() != LARGE_AMULET;
}
