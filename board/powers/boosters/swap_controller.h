#pragma once
#include "board/rules/turn/swap_switch.h"
#include "board/view/tile_view.h"
#include "services/input_controller.h"
#include <map>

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

    struct Finger {
        // What it drags. None once that has broken, even if its view shows another piece by then.
        engine::SpawnRef<BlockView> piece;
        Ref<TileView> origin;

        // Where it went down, in pixels.
        Vector2 start;
        TapPairs taps;
    };
    void Press(Finger& finger, const engine::Touch& touch);

    // These answer whether the drag is over.
    bool Drag(const Finger& finger, const engine::Touch& touch);
    bool SwapByDistance(const Finger& finger, Vector2 place);
    bool SwapWithNeighbour(const Finger& finger, Vector2 place);

    void tryCachedSwap();
    bool canSwap() const;

    // By their numbers. One that rests somewhere holds up no other.
    std::map<int, Finger> _fingers;

    static inline constinit Global<double> _lastSwap;
};
