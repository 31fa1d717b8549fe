#pragma once
#include "board/rules/turn/swap_switch.h"
#include "board/view/tile_view.h"

// Turns the player's touches into moves: a drag swaps a piece with its neighbour, a double tap fires a special one. A
// move that comes a moment too early is kept, and made as soon as the board takes it.
class SwapController : public Component {
public:
    struct SwapMove {
        // In seconds of game time. 0 once it was made.
        double timeStamp = 0;
        Vector2Int Start, End;
    };
    SwapMove CachedMove;

    static bool CanSwap() { return SwapSwitch::IsOn(); }
    static void SetCanSwap(bool canSwap) { SwapSwitch::Set(canSwap); }

    // When the player last tried to swap.
    static double LastSwap() { return *_lastSwap; }

    void OnCreated() override;
    void OnUpdate() override;
    void CacheSwap(int x1, int y1, int x2, int y2);

private:
    // How far a finger has to move for a swap, in shares of the screen, when its way decides and not the cell below it.
    static constexpr float SWAP_DISTANCE = 0.03f;

    void StartDrag(Vector2 place);

    // Whether a special piece stands there.
    bool FireAt(Vector2 place);

    void SwapByDistance();
    void SwapWithCellBelowFinger();
    void tryCachedSwap();
    bool canSwap() const;
    void AnswerTap();
    void EndDrag();

    // The cells at a place on the screen that can be touched.
    static std::vector<Ref<TileView>> TilesAt(Vector2 place);

    // None once it has broken, even if its view shows another piece by then.
    engine::SpawnRef<BlockView> _pieceToSwap;
    Ref<TileView> _tileOrigin;

    // Where the finger went down, and how far it has come since, in shares of the screen.
    Vector2 _downPlace, _moveDelta;

    bool _mouseDown = false;

    static inline constinit Global<double> _lastSwap;
};
