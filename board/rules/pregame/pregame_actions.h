#pragma once
#include "core/constants/item_kinds.h"
#include <memory>

class BoardModel;
class TileModel;

// What an item does that the player brings along into a level. It is given a cell or chooses its own, and acts on it
// after a delay.
class IPregameStrategy {
public:
    virtual ~IPregameStrategy() = default;
    virtual void Execute(BoardModel& board, float delay) = 0;

    // Answers none if it needs no cell, or found none.
    virtual TileModel* ChooseTile(BoardModel& board) = 0;
    virtual void SetTile(TileModel* tile) { _tile = tile; }

protected:
    TileModel* _tile = nullptr;
};

struct PregameActionFactory {
    // Answers none for items that do nothing on a board.
    static std::shared_ptr<IPregameStrategy> Create(PregameItemType type, int moves = 1);

    // Whether it puts a piece on the board.
    static bool IsPlaceItem(PregameItemType type);
};
