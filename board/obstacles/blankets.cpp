/*
 * Shields rectangles of cells until enough fitting blocks broke. Blankets offers a broken block to
 * its unfinished cloths in order, the first that fits counts it, and a cloth that reaches its goal
 * uncovers its cells. The cover is a single flag per cell, so cloths that overlap share it.
 */
#include "board/obstacles/blankets.h"
#include "board/rules/areas/objective_progress.h"
#include "board/rules/board_model.h"

BlanketModel::BlanketModel(BoardModel& board, int x, int y, int width, int height, const struct Goal& goal)
    : X(x), Y(y), Width(width), Height(height), Goal(goal) {
    Init(board);
}

void BlanketModel::Init(BoardModel& board) {
    _board = board;
    Cover(true);
}

// Only where there are cells: a level may name any size.
void BlanketModel::Cover(bool cover) {
    if (auto* board = Board())
        board->ForAllTiles([&](TileModel& tile) {
            if (Covers(tile.BoardPos)) tile.SetBlanket(cover);
        });
}

bool BlanketModel::HandleBlockBreak(TileModel*, BlockModel* block, bool, float delay) {
    // Type and colour must both fit. With a goal of 3, the third fitting block finishes the
    // blanket.
    if (!block || _isComplete || !Goal || Goal->BlockType != block->Type() || Goal->Color != block->Color) return false;
    _collected++;
    CollectGoalEvent.Invoke(delay);
    if (_collected >= Goal->Value) {
        // Set before the loop below, which would otherwise cover these cells again.
        _isComplete = true;
        Cover(false);
        if (auto* board = Board()) {
            // Where they overlap, the next one still covers the cells.
            for (auto& other : board->Blankets.OnBoard)
                if (!other->IsComplete()) other->Cover(true);
            if (auto& weights = board->Objectives.ActiveWeightBalance) weights->UpdateProgressFromBlanket();
        }
        RemoveBlanketEvent.Invoke(delay);
    }
    return true;
}

void Blankets::HandleBlockBreak(TileModel* tile, BlockModel& block, bool ignoreEffect, float delay) {
    for (std::size_t i = 0; i < OnBoard.size(); i++) {
        if (OnBoard[i]->IsComplete()) continue;
        // The copied pointer keeps the blanket alive while its events run.
        auto blanket = OnBoard[i];
        if (blanket->HandleBlockBreak(tile, &block, ignoreEffect, delay)) return;
    }
}
