#pragma once
#include "board/model/mechanic.h"

class BoardFocalPointModel;

// The areas of a long level, which are played one after the other, and the boards of a path without end.
class Areas : public Mechanic {
public:
    using Mechanic::Mechanic;

    // The level's own list. There is none on a level of a single area.
    std::shared_ptr<std::vector<std::shared_ptr<BoardFocalPointModel>>> FocalPoints;

    // The one that a cell belongs to. None outside of them.
    const BoardFocalPointModel* At(Vector2Int cell) const;

    // The pieces that stand above the next area come into it, the lowest first, and after them what their spawner gives.
    void SendBlocksToNextArea(int next);

    // The view has arrived at the next area. Its animals emerge, and then the turn goes on.
    void StartArea();

    // Before the board is left, all snow on it breaks. Answers whether there was any: then the board settles again.
    bool ResolveIce();

    void StartNewInfinitePathBoard();
    void AddMoveForInfinitePathGoal();

    // For tutorials: which cells the player can touch.
    void DisableInteractionOnBlocks(const std::vector<Vector2Int>* except);
    void EnableInteractionOnAllBlocks();
};
