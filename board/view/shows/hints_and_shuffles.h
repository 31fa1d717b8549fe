#pragma once
#include "board/view/shows/board_show.h"
#include "engine/scene/spawn.h"

class EffectController;
class Hint;

// Shows the player a move: its pieces strain towards each other, and what would match lights up.
class HintShow : public BoardShow {
public:
    using BoardShow::BoardShow;
    void StopHintAnimation();

private:
    void Listen() override;
    void OnHintSwap(Hint* hint);

    // The pieces that move for the hint that shows, and what lights up their match.
    std::vector<engine::SpawnRef<BlockView>> _hintPieces;
    std::vector<Ref<EffectController>> _hintHighlights;
};

// The pieces fly into a new order, or shake their heads when none is left.
class ShuffleShow : public BoardShow {
public:
    using BoardShow::BoardShow;

    // No order leaves a move, and all pieces have shown it.
    OzmEvent<> OutOfShufflesEvent;

    // The power of the elephant has put the pieces of these cells into a new order. Answers how long that is seen.
    float ElephantRoarburstShuffleBoard(const BoardModel::Tiles& tiles);

private:
    void Listen() override { Hear(_board->ShuffleBoardEvent, &ShuffleShow::OnShuffle); }
    void OnShuffle(const BoardModel::Tiles* tiles);
    void shuffleBoard(const BoardModel::Tiles* tilesToShuffle, float shuffleTime, float baseDelay,
                      float totalCascadeDelay, float anticipationDuration, bool ccw);
    void ShowOutOfShuffles(float shakeTime, float delay);
};
