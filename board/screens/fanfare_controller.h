#pragma once
#include "engine/base/recycled.h"
#include <functional>

class BlockModel;

// The reward for playing well: every move that is left flies onto the board as a special piece, then all of them go off,
// and whatever special pieces remain. One level at a time is celebrated.
//     FanfareController::SetFanFareCompleteCb([this] { CompleteGame(true, true); });
//     FanfareController::PlayBonusMoves();
class FanfareController {
public:
    using OnFanfareComplete = std::function<void()>;
    using Pieces = engine::RecycledVector<std::shared_ptr<BlockModel>>;

    // Called once, when the board is quiet or the player skips the rest.
    static void SetFanFareCompleteCb(OnFanfareComplete done);

    static void PlayBonusMoves();

    // Whoever skips has cancelled the steps on the level's menu before, which owns them.
    static void SkipCascade();

    // Marks the pieces that pay coins: those made from moves, or else what was left on the board.
    static void AddFanfareRewardVisual(const Pieces* fromMoves);
};
