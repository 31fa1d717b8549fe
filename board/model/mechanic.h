#pragma once
#include "engine/base/owner.h"
#include <optional>

class BoardModel;
class TileModel;

// Something on the board that acts by itself: belts, vines, cannons. The board owns one of each kind, as a member, and
// knows none of them further. To add one, write a class like ConveyorSystem (board/obstacles/conveyors.h) and name it
// among the members of BoardModel; their order there is the order of their steps.
class Mechanic : public engine::Owner {
public:
    explicit Mechanic(BoardModel& board) : Board(board) {}
    Mechanic(const Mechanic&) = delete;
    virtual ~Mechanic() = default;

    // Before the level is played: forgets what it knew. Then TakeUp comes for each cell, column by column, upwards.
    virtual void SetUp() {}
    virtual void TakeUp(TileModel& tile) { (void)tile; }

    // Once per move, when its cascades have come to rest. Answers for how many seconds the step shows before the next
    // mechanic has its own; none when nothing happened.
    virtual std::optional<float> StepAfterMove() { return {}; }

    // The board is at rest, and the player has the next move.
    virtual void TurnEnded() {}

protected:
    BoardModel& Board;
};
