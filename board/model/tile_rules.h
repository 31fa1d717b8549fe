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
    // Whether no piece comes in, whatever falls: under a brick, a blanket or an egg, and where something lies around
    // the piece or in its place.
    bool IsClosed() const {
        return InvisibleBrick || _hasBlanket || HasGold() || _blocks.Has(CONTAINER_LAYER) ||
               (_blocks.Has(STATIONARY_LAYER) && (HasStationaryBlock() || HasLargeObstacle()));
    }

    // Whether there is room for a piece. It may also be a hole, through which pieces only fall.
    bool IsGap() const { return !_blocks.Has(SWAP_LAYER) && !IsClosed(); }
    bool IsOpenForFallIn() const;
    bool IsOpenForWarpIn() const;

    // Most cells that are asked are open.
    bool IsBlocked() const { return IsClosed() || !(IsOpen() || IsOpenForFallIn()); }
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
        return Active && !InvisibleBrick && !_hasBlanket && !_blocks.HasAny(COMPANION_LAYER, STATIONARY_LAYER) &&
               !HasSwappableBlock();
    }
    void SetInvisibleBrick(bool brick) {
        InvisibleBrick = brick;
        Tell();
    }
    bool _hasBlanket = false;
};
