#pragma once
#include "board/model/tile_model.h"
#include <optional>

// Something on the board that acts by itself: belts, vines, cannons. The board owns one of each kind, as a member, and
// knows none of them further. To add one, write a class like Vines (board/obstacles/vines.h) and name it among the
// members of BoardModel; their order there is the order of their steps.
class Mechanic : public engine::Owner {
public:
    explicit Mechanic(BoardModel& board) : Board(board) {}
    Mechanic(const Mechanic&) = delete;
    virtual ~Mechanic() = default;

    // Before the level is played: forgets what it knew. Then TakeUp comes for each cell, column by column, upwards.
    virtual void SetUp() {}
    virtual void TakeUp(TileModel& tile) { (void)tile; }

    // Once per move, when its cascades have come to rest. Answers for how many seconds the step shows before the next
    // mechanic has its own, which may be zero; none when nothing happened.
    virtual std::optional<float> StepAfterMove() { return {}; }

    // The board is at rest, and the player has the next move.
    virtual void TurnEnded() {}

    // The block has gone from the board without a break: an animal came up where it lay.
    virtual void Remove(const BlockModel& gone) { (void)gone; }

protected:
    // Whether the block stands on the part of the board that is played now.
    bool IsPlayed(const BlockModel& block) const;

    BoardModel& Board;
};

// A mechanic of blocks that share a class and a layer. It knows all of them that lie on the board.
template <class Block, TileModel::Layer Layer> class MechanicOf : public Mechanic {
public:
    using Mechanic::Mechanic;

    std::vector<std::shared_ptr<Block>> OnBoard;

    void SetUp() override { OnBoard.clear(); }
    void TakeUp(TileModel& tile) override {
        auto* block = tile.GetBlockFromLayer(Layer);
        if (dynamic_cast<Block*>(block)) OnBoard.push_back(std::static_pointer_cast<Block>(block->Keep()));
    }
    void Remove(const BlockModel& gone) override {
        std::erase_if(OnBoard, [&](auto& block) { return block.get() == &gone; });
    }

protected:
    // For a walk in which some of them may end.
    auto AllOnBoard() const { return engine::RecycledVector<std::shared_ptr<Block>>(OnBoard.begin(), OnBoard.end()); }

    // For blocks that count the moves down: each that is played does so, and those at zero act. Whether any acted.
    template <class Act> bool TickAll(Act act) {
        bool acted = false;
        for (auto& block : AllOnBoard()) {
            if (!IsPlayed(*block)) continue;
            block->Tick();
            if (block->Ticks > 0) continue;
            act(*block);
            acted = true;
        }
        return acted;
    }
};
