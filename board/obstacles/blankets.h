#pragma once
#include "board/level/goal.h"
#include "board/model/mechanic.h"

// A cloth over a rectangle of cells, which shields them until enough blocks of its goal broke anywhere on the board.
class BlanketModel : public engine::Owner {
public:
    int X = 0, Y = 0, Width = 0, Height = 0;
    std::optional<struct Goal> Goal;
    BoardEvent<float> RemoveBlanketEvent, CollectGoalEvent;

    BlanketModel() = default;
    BlanketModel(BoardModel& board, int x, int y, int width, int height, const struct Goal& goal);

    // Covers its cells.
    void Init(BoardModel& board);

    // True: it took the block.
    bool HandleBlockBreak(TileModel* tile, BlockModel* block, bool ignoreEffect, float delay);
    bool Covers(Vector2Int cell) const {
        return cell.x >= X && cell.x - Width < X && cell.y >= Y && cell.y - Height < Y;
    }
    BoardModel* Board() const { return _board.Get(); }
    int Collected() const { return _collected; }
    bool IsComplete() const { return _isComplete; }
    void ToJson(JsonWriter& writer) const;
    static std::shared_ptr<BlanketModel> FromJsonData(const engine::Json* json);

private:
    void Cover(bool cover);
    engine::Ref<BoardModel> _board;
    int _collected = 0;
    bool _isComplete = false;
};

// The blankets of a board.
class Blankets : public Mechanic {
public:
    using Mechanic::Mechanic;
    std::vector<std::shared_ptr<BlanketModel>> OnBoard;

    // Offers a broken block to one after the other, until one takes it.
    void HandleBlockBreak(TileModel* tile, BlockModel& block, bool ignoreEffect, float delay);
};
