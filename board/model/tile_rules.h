#pragma once
#include "board/model/tile_contents.h"

// What the rules ask of a cell: what it lets in, lets through and lets be done to it.
class TileRules : public TileContents {
public:
    // False for a hole or a brick. Whoever changes this or the next during play calls Tell.
    bool Active = true;
    // Nothing falls into a brick or through it.
    bool InvisibleBrick = false;
    void AddInvisibleBrick() { SetInvisibleBrick(true); }
    void RemoveInvisibleBrick() { SetInvisibleBrick(false); }
    bool CanShuffle = true;
    bool CanBeReplaced = true;
    bool IsInteractionDisabled = false;
    void SetBlanket(bool blanket) {
        _hasBlanket = blanket;
        Tell();
    }
    bool GetBlanket() const { return _hasBlanket; }

    // ------------------------------------------------------------------ Falls
    bool IsOpenForFallIn() const;
    bool IsOpenForWarpIn() const;
    // Most cells that are asked are open.
    bool IsBlocked() const { return !(IsOpen() && !ContainerBlock() && !HasGold()) && IsBlockedOtherwise(); }
    static bool IsBlocked(const TileRules* tile) { return !tile || tile->IsBlocked(); }
    bool IsFallThroughBlock() const { return IsEmptyBlock() || HasCompanionBlock(); }
    bool IsEmptyBlock() const { return !Active && !InvisibleBrick; }
    bool CanHoldSwappableBlock() const;
    static bool CanHoldSwappableBlock(const TileRules* tile) { return tile && tile->CanHoldSwappableBlock(); }

    // ------------------------------------------------------------------ The player and what replaces pieces
    // Whether its piece can change places with another one. Moves, hints and the search for moves that are left agree.
    bool HasMovablePiece() const {
        return Active && !InvisibleBrick && !_hasBlanket && !HasGold() && HasSwappableBlock() &&
               SwappableBlock()->Swappable;
    }
    // Whether a move may begin or end here now. It may end on an empty cell.
    bool IsSwappable() const;
    static bool CanShuffleTile(const TileRules& tile);
    static bool CanReplaceTile(const TileRules& tile) { return tile.Active && tile.CanBeReplaced && !tile.HasGold(); }

    // ------------------------------------------------------------------ Hits
    // Whether a hit of a special piece changes anything here.
    bool TakesHits() const;
    // Whether nothing lies over the piece or in its place.
    bool IsSwapLayerExposed() const;
    bool IsPenetrable() const;
    bool IsTargetableByRocket() const;
    bool HasBlockBreaksFromRaceChar() const { return GetRocksBlock(); }

    // ------------------------------------------------------------------ Obstacles that spread
    bool CanHaveGrass() const;
    bool CanHaveVine() const;
    bool CanHaveRandomShade() const;
    static bool IsValidBuildTile(const TileRules* tile);
    bool HasWaffleWithObstacle() const;
    bool HasCoverWithObstacle() const;

protected:
    using TileContents::TileContents;
    // Whether it takes a piece here and now, but for what lies around that or on the ground.
    bool IsOpen() const {
        return Active && !InvisibleBrick && !_hasBlanket && !HasCompanionBlock() &&
               !GetBlockFromLayer(STATIONARY_LAYER) && !HasSwappableBlock();
    }
    bool IsBlockedOtherwise() const;
    void SetInvisibleBrick(bool brick) {
        InvisibleBrick = brick;
        Tell();
    }
    bool _hasBlanket = false;
};
